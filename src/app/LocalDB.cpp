/*
 * Loads the player's stored state at the start of the program and keeps a few of its values up to
 * date. init() runs in full once per process: it first moves old records to new keys, then settles
 * the language, then loads settings, cars, money and career into static members, and saves at the
 * end. Later calls only look for a new day. The stored values are reached through the keys of
 * StoreKeys.
 */
#include "core/LocalDB.h"
#include "core/DelayInvoke.h"
#include "core/MsgFacade.h"
#include "core/helpers/LogUtil.h"
#include "core/services/VornSdk.h"
#include "core/store/StoreKeys.h"
#include "engine/Device.h"
#include "engine/Log.h"
#include "engine/ui/Localization.h"
#include "events/CasinoStake.h"

using namespace store;

// Cars of old games, which stored their values by index.
const std::array<const char*, 20> LocalDB::lastVersionCarNameList = {
    "A45", "Evo",        "G.T.500", "M3",        "Camaro",   "911",    "GolfDV-GTI", "GTR",  "GT350R",  "GT2005",
    "C7",  "Carrera-GT", "C-X75",   "LaFerrari", "Asterion", "Veneno", "Lykan",      "Onyx", "Zonda R", "FXX K"};

namespace {

// The language of the very first start; English for all others.
LanguageId languageOf(const std::string& locale) {
    // The first match wins, so the longer Chinese prefixes must stand before "zh": "zh_TW" gives
    // ChineseTrad, while "zh_CN" falls through to "zh" and gives ChineseSimp.
    static const std::pair<std::string_view, LanguageId> known[] = {
        {"zh_TW", LanguageId::ChineseTrad}, {"zh_HK", LanguageId::ChineseTrad}, {"zh_MO", LanguageId::ChineseTrad},
        {"zh", LanguageId::ChineseSimp},    {"id", LanguageId::Indonesian},     {"ja", LanguageId::Japanese},
        {"ko", LanguageId::Korean},         {"pt", LanguageId::Portuguese},     {"es", LanguageId::Spanish},
    };
    for (auto& [prefix, language] : known)
        if (locale.starts_with(prefix)) return language;
    return LanguageId::English;
}

} // namespace

void LocalDB::save() { Settings::save(); }
void LocalDB::clear() { Settings::deleteAll(); }

void LocalDB::init() {
    if (hasInit) {
        checkNewDay();
        return;
    }
    LogUtil::LogStep("LocalDB Init");
    hasInit = true;
    // Before any loading, because the loaders below read the keys that this may still have to
    // fill.
    migrate();
    followCarOrder();
    if (!Settings::hasKey(keys::opened.text)) chooseFirstLanguage();
    // Read back after chooseFirstLanguage(), which has written this key on a first start.
    localLanguage = static_cast<LanguageId>(read(keys::localLanguage));
    Localization::setLanguage(nameOf(localLanguage));
    SaveFirstOpenGameTime();

    loadSettings();
    loadCars();
    loadMoney();
    loadCareer();
    if (totalStar > 0 || getTotalUnlockedCarCount() > 0) hasInnerGameForceGuide = false; // has raced before the lessons came
    loadEvents();
    videoMainWatchCount = read(keys::chestVideos);
    videoMainEnable = read(keys::chestVideosEnabled);
    nextCanWatchVideoMainTime = read(keys::nextChestVideo);
    rewardADCount = read(keys::videosWatched);
    initOnlineRewardState();
    loginDay = read(keys::loginDay);
    // Day 0 or day 8 goes back to 1, so the rest of the game can count on 1 to 7.
    if (loginDay < 1 || loginDay > 7) loginDay = 1;
    DelayInvoke::DelayDo([] { hasVersionGift = checkHasVersionGift(); }, 0.4f);
    loadDaily();
    loadProfile();
    loadServer();
    updateOpenGameCount();
    popupQueue = read(keys::popupQueue);
    updatePopupQueue();
    // Uses the count that updateOpenGameCount() has just raised: 1 on the first start, which is
    // below 2, and 2 on the second, where eventGuideState alone decides.
    noviceState = openGameCount < 2 || eventGuideState;
    if (!statisticsDataHasInit()) initStatisticsData();
    payUnclaimedGold();
    CasinoStake::giveBack();
    save();
    MsgFacade::sendMsg(MsgType::UpdateNums); // windows that came up before showed an empty purse
}

// Copies each old car's values from keys with an index to keys with its name. The position in
// lastVersionCarNameList is that index, so the list must keep its order.
void LocalDB::migrate() {
    if (read(keys::storeVersion) >= VersionCode) return;
    const Settings::Group together; // an end in between must not lose a car
    for (int i = 0; const std::string name : lastVersionCarNameList) {
        updateCarTopSpeedLevel(name, read(keys::topSpeedLevel, i));
        updateCarAccLevel(name, read(keys::accLevel, i));
        updateCarNosSpeedLevel(name, read(keys::nosSpeedLevel, i));
        updateCarHandleLevel(name, read(keys::handleLevel, i));
        updateCarFullLv(name, read(keys::fullyUpgraded, i), false);
        write(keys::repairStart, read(keys::repairStart, i), name);
        write(keys::wear, static_cast<float>(Settings::getInt(keyText(keys::wear.text, i))), name);
        ++i;
    }
    // Written last: only a finished move counts as done.
    write(keys::storeVersion, VersionCode);
}

void LocalDB::chooseFirstLanguage() {
    firstOpen = true;
    write(keys::opened, 1);
    const std::string system = Device::locale();
    Log::routine("Auto set playerLanguage:" + system, LogType::Error);
    localLanguage = languageOf(system);
    write(keys::localLanguage, static_cast<int>(localLanguage));
    DelayInvoke::DelayDo(
        [] {
            // languageOf() has no entry for Hindi, so the services' configuration is what can
            // choose it, half a second later.
            if (VornSdk::GetConfig(VornSdk::CONFIG_KEY_LANGUAGE) != "hi") return;
            localLanguage = LanguageId::Hindi; // the texts follow at the next start
            write(keys::localLanguage, static_cast<int>(localLanguage));
        },
        0.5f);
}

void LocalDB::updateLocalLanguage(LanguageId languageId) {
    if (languageId == localLanguage || !Localization::hasLanguage(nameOf(languageId))) return;
    localLanguage = languageId;
    write(keys::localLanguage, static_cast<int>(languageId));
    Localization::setLanguage(nameOf(languageId));
}

void LocalDB::updateOpenGameCount() { keep(keys::starts, openGameCount, plus(read(keys::starts), 1)); }
// Flips between 0 and 1 at each start; any other stored value becomes 0.
void LocalDB::updatePopupQueue() { keep(keys::popupQueue, popupQueue, popupQueue == 0 ? 1 : 0); }
