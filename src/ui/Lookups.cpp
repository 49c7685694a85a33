// From game data to pictures, sizes and texts.

#include <algorithm>

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/XGlobal.h"
#include "core/helpers/Amount.h"
#include "engine/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Resources.h"
#include "ui/GoodKind.h"

using GoodsType = Goods::NewGoodsType;
using Picture = UiState::Picture;

namespace {

// An empty path stands for no picture and gives null, which many of the lookups below rely on.
Picture sprite(const std::string& path) { return path.empty() ? nullptr : Resources::load<Sprite>(path); }

// Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole text is returned.
std::string fileName(const std::string& path) { return path.substr(path.rfind('/') + 1); }

// The first one for a position outside the list.
template <typename T> const T* entry(const std::vector<T>& list, int index) {
    // Null only for an empty list. In a list of 3, both -1 and 3 give the first entry; the sign is
    // tested before the cast, which would turn -1 into a huge number.
    if (list.empty()) return nullptr;
    return index >= 0 && index < static_cast<int>(list.size()) ? &list[static_cast<std::size_t>(index)] : &list.front();
}

Vec2 sizeFor(const std::vector<PictureTables::GoodIconSize>& table, GoodsType type, float otherwise) {
    // The first row for the type counts; a type without a row gets the size passed as otherwise.
    auto found = std::ranges::find(table, type, &PictureTables::GoodIconSize::newGoodsType);
    return found == table.end() ? Vec2(otherwise) : found->size;
}

struct Road {
    const PictureTables::SceneRoad* scene = nullptr;
    const PictureTables::RoadNameSprite* road = nullptr; // null when there is no such track
};
Road road(const std::string& sceneName, const std::string& suffix) {
    // Goes from the last entry to the first: i is compared, then lowered, so 3 entries are visited
    // as 2, 1, 0. When a scene lacks the suffix the search goes on, since an earlier entry may
    // bear the same name. The result points into roadPics and holds only while that list is
    // unchanged.
    for (std::size_t i = UiState::roadPics.size(); i-- > 0;) {
        const PictureTables::SceneRoad& scene = UiState::roadPics[i];
        if (scene.sceneName != sceneName) continue;
        auto found = std::ranges::find(scene.roadSprite, suffix, &PictureTables::RoadNameSprite::roadSuffix);
        if (found != scene.roadSprite.end()) return {&scene, &*found};
    }
    return {};
}

template <typename Icons> std::string keyOf(const Icons& icons, int number) { // 0 D .. 4 S
    const std::string* all[] = {&icons.dKey, &icons.cKey, &icons.bKey, &icons.aKey, &icons.sKey};
    // Any other number gives an empty path and so, through sprite, no picture.
    return number >= 0 && number < 5 ? *all[number] : "";
}

} // namespace

// --- pictures

Picture UiState::getCarRangeIcon(XGameConfigs::CarRange carRange) {
    // The order of this array must match the numbers of CarRange, as the value is used directly as
    // index.
    const std::string* all[] = {&carRangeIcon.d_sprite, &carRangeIcon.c_sprite, &carRangeIcon.b_sprite,
                                &carRangeIcon.a_sprite, &carRangeIcon.s_sprite, &carRangeIcon.none_sprite};
    int range = static_cast<int>(carRange);
    return range >= 0 && range < 6 ? sprite(*all[range]) : nullptr;
}

Picture UiState::getCarImg(int carIdx) {
    const XGameConfigs::Car* car = XGameConfigs::carAt(carIdx);
    return car ? sprite(car->carIconImg) : nullptr;
}

int UiState::getCountryIconIdx(const std::string& countryCode) {
    // Needed because every file name starts with an empty code, which would pick the first flag.
    if (countryCode.empty()) return -1;
    // Compares the start of the file name only, with case, and the first match in the list wins:
    // for a path ending in "/us.png" the code "us" fits.
    auto found =
        std::ranges::find_if(countryImgs, [&](const std::string& path) { return fileName(path).starts_with(countryCode); });
    return found == countryImgs.end() ? -1 : static_cast<int>(found - countryImgs.begin());
}

Picture UiState::getCountryIconSprite(const std::string& countryCode) {
    int index = getCountryIconIdx(countryCode);
    // An empty or unknown code falls back to the picture for no particular country.
    return sprite(index < 0 ? globalCountry : countryImgs[static_cast<std::size_t>(index)]);
}

Picture UiState::getEventLevelIcon(const std::string& levelType) {
    const EventLevelIcon& all = eventLevelIcon;
    // Looks for the league anywhere in the text. GrandChampion has to be asked before Champion,
    // because it contains that word too. A text with none of these names gets the lowest league's
    // icon.
    auto has = [&](const char* league) { return levelType.find(league) != levelType.npos; };
    const std::string& name = has("Silver")          ? all.silverName
                              : has("Gold")          ? all.goldName
                              : has("Platinum")      ? all.platinumName
                              : has("Diamond")       ? all.diamondName
                              : has("GrandChampion") ? all.grandChampionName
                              : has("Champion")      ? all.championName
                                                     : all.branzeName;
    return sprite(EventLevelIconFolder + name);
}

Picture UiState::getEventLevelIcon_Big(XGameConfigs::EventLevelType levelType) {
    const EventLevelIcon& all = eventLevelIcon_Big;
    const std::string* names[] = {&all.branzeName,  &all.silverName,   &all.goldName,         &all.platinumName,
                                  &all.diamondName, &all.championName, &all.grandChampionName};
    int level = static_cast<int>(levelType);
    // A level outside 0 to 6 is shown as the first league, so there is always a name to put behind
    // the folder.
    return sprite(EventLevelIconFolder + *names[level >= 0 && level < 7 ? level : 0]);
}

Picture UiState::getKey_UnlockCarSprite(XGameConfigs::PriceType priceType) {
    // Counting from DKey turns the price types into 0 for D up to 4 for S. Prices that are not
    // keys fall outside that range and give null.
    return sprite(keyOf(keyIcon_UnlockCar, static_cast<int>(priceType) - static_cast<int>(XGameConfigs::PriceType::DKey)));
}

Picture UiState::getGoodSprite(const Goods::NewGoodsData& good) { return GoodKind::of(good).picture(good); }

// --- tracks

Picture UiState::getRoadSprite(const std::string& sceneName, const std::string& roadSuffixName) {
    // Runs before the new map is loaded, and also when no track is found.
    Resources::releaseUnused(); // earlier mini-maps
    Road found = road(sceneName, roadSuffixName);
    return found.road ? sprite("TransferedPictures/MiniMap/" + found.scene->sceneFolder + "/" + found.road->spriteName) : nullptr;
}

std::string UiState::getSceneImgByMatch(const std::string& sceneName, const std::string& roadSuffixName) {
    Road found = road(sceneName, roadSuffixName);
    return found.road ? found.road->roadImgName : "";
}

std::vector<PictureTables::RoadNameSprite> UiState::getRoadsBySceneName(const std::string& sceneName, bool includeReverseRoad) {
    auto scene = std::ranges::find(roadPics, sceneName, &SceneRoad::sceneName);
    if (scene == roadPics.end()) return {};
    // A copy, so that erasing below leaves roadPics as it is.
    std::vector<RoadNameSprite> roads = scene->roadSprite;
    // find_first_of looks for either letter, not for the word "as": the suffixes "1a" and "1s" are
    // both dropped, "1" stays.
    if (!includeReverseRoad)
        std::erase_if(roads, [](const RoadNameSprite& r) { return r.roadSuffix.find_first_of("as") != r.roadSuffix.npos; });
    return roads;
}

// --- avatars and brands

Picture UiState::getDefAvatar(int avatarIdx) {
    // An index outside the list shows the first avatar, and the result is null only if the list is
    // empty or that avatar has no path.
    const AvatarInfo* avatar = entry(defAvatarSpriteList, avatarIdx);
    return avatar ? sprite(avatar->sprite) : nullptr;
}
Picture UiState::getBrandIcon(int brandIdx) {
    const BrandInfo* brand = entry(brandList, brandIdx);
    return brand ? sprite(brand->icon) : nullptr;
}
Picture UiState::getBrand(int brandIdx) {
    const BrandInfo* brand = entry(brandList, brandIdx);
    return brand ? sprite(brand->sprite) : nullptr;
}
Picture UiState::getPlayerLocalAvatar() { return getDefAvatar(LocalDB::defAvatarIdx); }

int UiState::getAvatarOrBrandIdxBySaveKey(GoodsType type, int saveKey) {
    // Serves both lists, as a brand passes for an AvatarInfo as well. An unknown key and any other
    // type of good give 0, which can't be told apart from a match in the first place.
    auto position = [saveKey](const auto& list) {
        auto found = std::ranges::find_if(list, [saveKey](const AvatarInfo& info) { return info.saveKey == saveKey; });
        return found == list.end() ? 0 : static_cast<int>(found - list.begin());
    };
    return type == GoodsType::Brand ? position(brandList) : type == GoodsType::Avatar ? position(defAvatarSpriteList) : 0;
}

// --- sizes

Vec2 UiState::getGoodIconSize(const Goods::NewGoodsData& good) {
    // Type None alone doesn't make a chest: only with a chest type set does the size come from the
    // chest table.
    bool isChest = good.newGoodsType == GoodsType::None && good.chestType != XGameConfigs::ChestType::None;
    return isChest ? getChestIconSize(good.chestType) : sizeFor(goodIconSize, good.newGoodsType, 100);
}
Vec2 UiState::getChestIconSize(XGameConfigs::ChestType type) {
    auto found = std::ranges::find(chestIconSize, type, &ChestIconSize::chestType);
    return found == chestIconSize.end() ? Vec2(100) : found->size;
}
Vec2 UiState::getGoodIconSize_getChest(GoodsType type) { return sizeFor(goodIconSize_getChest, type, 100); }
Vec2 UiState::getGoodIconSize_BattlePassIntro(GoodsType type) { return sizeFor(goodIconSize_BattlePassIntro, type, 100); }
// The fallback is 56 here, not the 100 of the lookups above.
Vec2 UiState::getAvtivityMatchRewardIcon(GoodsType type) { return sizeFor(goodIconSize_ActivityReward, type, 56); }

// --- texts

std::string UiState::getMatchLimitCarInfo(const XGameConfigs::Match& match) {
    // One required car outweighs a required range. Index 0 is a real car, so a negative index
    // means that none is required.
    if (match.needCarIdx >= 0) return translate(LanguageTerm::仅仅) + " \"" + XGameConfigs::carShowName(match.needCarIdx) + "\"";
    if (match.needCarRange == XGameConfigs::CarRange::None) return translate(LanguageTerm::任意车);
    // The translated sentence carries the placeholder {tmp}, which becomes the name of the range;
    // a translation without it would not show the range.
    return text::replace(translate(LanguageTerm::仅限该等级车), "{tmp}", nameOf(match.needCarRange));
}

std::string UiState::getGoodTitle(const Goods::NewGoodsData& good) { return GoodKind::of(good).title(good); }

std::string UiState::getNewGoodsDescription(const Goods::NewGoodsData& good) {
    const GoodKind kind = GoodKind::of(good);
    // Counted goods show their amount. Others show a detail if their kind has one; the test is
    // needed because an empty std::function must not be called, and a wheel, for example, has
    // none.
    return kind.counted ? amount(good.goods_Value_Int) : kind.detail ? kind.detail(good) : "";
}

std::string UiState::getSceneNameKey(const XGameConfigs::Match& cfgMatch) {
    static constexpr std::pair<const char*, LanguageTerm> tracks[] = {
        {"Tokyo", LanguageTerm::东京},  {"Rio", LanguageTerm::里约},       {"NewYork", LanguageTerm::纽约},
        {"London", LanguageTerm::伦敦}, {"Route66", LanguageTerm::公路66}, {"Iceland", LanguageTerm::冰岛}};
    // The result is a key for the text, not the text: "Tokyo" gives 东京, which the caller has to
    // translate.
    for (auto& [name, term] : tracks)
        if (cfgMatch.newShowSceneName == name) return std::string(nameOf(term));
    const std::string& own = cfgMatch.newShowSceneName; // later tracks go by their own name
    // A name without a term comes back as the key "Null".
    return Localization::hasTerm(own) ? own : "Null";
}

std::string UiState::getStarRankDetail(int rank) { return rank == 1 ? "1st" : rank == 2 ? "2nd" : rank == 3 ? "3rd" : ""; }

std::string UiState::generateTips() {
    // Yields a key such as 加载界面Tips7. The range has to stay in step with the numbered tips in the
    // table of terms.
    return std::string(nameOf(LanguageTerm::加载界面Tips)) + std::to_string(rng::range(1, 22));
}

// Spare: nothing in the game calls these.

std::vector<Picture> UiState::getCanUseAvatar() {
    std::vector<Picture> pictures;
    // Follows the order of getCanUseAvatarIdx, so both lists can be read side by side.
    for (int index : getCanUseAvatarIdx()) pictures.push_back(getDefAvatar(index));
    return pictures;
}

int UiState::getAvatarOrBrandSaveKeyByIdx(GoodsType type, int idx) {
    // The reverse of getAvatarOrBrandIdxBySaveKey. A position outside the list gives the first
    // entry's key; another type or an empty list gives 0.
    const AvatarInfo* found = type == GoodsType::Brand    ? entry(brandList, idx)
                              : type == GoodsType::Avatar ? entry(defAvatarSpriteList, idx)
                                                          : nullptr;
    return found ? found->saveKey : 0;
}

Vec2 UiState::getMailRewardIcon(GoodsType type) { return sizeFor(goodIconSize_Mail, type, 56); }

LanguageTerm UiState::GetMatchLanguageTerm(XGameConfigs::MatchType type) {
    // The match kind holds the term as text; one that names no LanguageTerm falls back to the
    // first match type.
    return valueOf<LanguageTerm>(MatchKind::of(type).nameTerm).value_or(LanguageTerm::关卡类型1);
}

std::string UiState::getStarDetailKey(const XGameConfigs::Match&) { return std::string(nameOf(LanguageTerm::完成比赛名次)); }

bool UiState::IsNumAndEn(const std::string& input) {
    // Plain comparisons don't depend on the locale, and the bytes of letters outside ASCII fail
    // them. Empty input is refused beforehand, since all_of would accept it.
    return !input.empty() && std::ranges::all_of(input, [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
    });
}

std::vector<int> UiState::getCanUseAvatarIdx() {
    std::vector<int> usable;
    for (int i = 0; const AvatarInfo& avatar : defAvatarSpriteList) {
        // Any one of three is enough: save key 0, an unlock in LocalDB, or a driving licence that
        // has reached the needed level.
        if (avatar.saveKey == 0 || LocalDB::isAvatarUnlocked(avatar.saveKey) ||
            avatar.needDrivingLicenseLevel <= XGlobal::curDrivingLicense)
            usable.push_back(i);
        // Counts the avatars passed over too, because the results are positions in the full list.
        // A continue above this line would shift the positions that follow.
        ++i;
    }
    return usable;
}
