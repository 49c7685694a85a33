// Which season runs. It is chosen anew whenever the mobile services' data arrives, by the server's clock.

#include "events/SeasonState.h"

#include <fmt/format.h>

#include <stdexcept>

#include "core/LocalDB.h"
#include "core/helpers/LogUtil.h"
#include "core/helpers/Tools.h"
#include "core/services/VornJson.h"
#include "economy/EconomyState.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/io/Json.h"
#include "online/ParsePlayer.h"
#include "race/RaceState.h"

namespace {

using Season = XGameConfigs::BattlePassEvent;

// Returns a reference in both cases, so callers loop and write without asking whether the config
// is there. Before it is, they see the empty list, which must stay empty.
std::vector<Season>& seasons() {
    static std::vector<Season> none;
    return XGameConfigs::instance ? XGameConfigs::instance->battlePassEventDataConfig : none;
}

// The keys end in the season's tag: for a tag "S7" the start is under "StartTime_S7". A null value
// leaves what the config holds, so the data may name just the fields that change.
void retime(XGameConfigs::EventInfo& info, const Json& data) {
    if (const Json& start = json::member(data, "StartTime_" + info.eventTag); !start.is_null())
        info.startTime = SeasonState::foreignDate(json::textOf(start));
    if (const Json& finish = json::member(data, "FinishTime_" + info.eventTag); !finish.is_null())
        info.finishTime = SeasonState::foreignDate(json::textOf(finish));
    // get<bool> throws on anything but a boolean. setBattlePass catches that, and the seasons
    // after this one keep their times.
    if (const Json& enable = json::member(data, "Enable_" + info.eventTag); !enable.is_null()) info.enable = enable.get<bool>();
    if (const Json& picture = json::member(data, "ImgUrl_" + info.eventTag); !picture.is_null())
        info.imgUrl = json::textOf(picture);
}

void readSeasons(const Json& data) {
    int newest = 0;
    for (Season& season : seasons()) {
        retime(season.eventInfo, data);
        newest = std::max(newest, season.eventInfo.version);
    }
    const Json& announced = json::member(data, "Version");
    // get<int> would cut 4.7 down to 4 without a word, so the type is checked first. The throw
    // comes before the flag is written, which then keeps its old value.
    if (!announced.is_null() && !announced.is_number_integer()) throw std::invalid_argument("Version is no whole number");
    // With versions 3 and 4 in the list an announced 5 sets the flag, and a 4 clears it, as does
    // data without a version.
    SeasonState::hasNewVersionEvent = !announced.is_null() && newest < announced.get<int>();
}

// The races carry the season's window and leaderboard.
void SetBattlepassMatchData() {
    Season* season = XGameConfigs::season();
    if (!season) return Log::error("BP NotFound!! ");
    for (XGameConfigs::Match& match : season->eventMatches) {
        match.startTime = season->eventInfo.startTime;
        match.finishTime = season->eventInfo.finishTime;
    }
    season->OnEventMatchDataChange();
}

} // namespace

std::string SeasonState::foreignDate(const std::string& date) {
    try {
        // Called for its exception alone; the text goes back as it came.
        Tools::convertDateTimeToSecond(date);
        return date;
    } catch (const std::invalid_argument& failure) {
        Log::error(failure.what());
        return {};
    }
}

void SeasonState::parseEventData(const std::string& extraData) {
    LogUtil::LogStep("XGlobal parseEventData " + extraData);
    const Json data = VornJson::Deserialize(extraData);
    // A null or a value of another type is no object either, and leaves the season as it is.
    if (const Json& pass = json::member(data, "BattlePass"); pass.is_object()) setBattlePass(pass);
}

void SeasonState::setBattlePass(const Json& eventData) {
    LogUtil::LogStep("XGlobal setBattlePass " + VornJson::Serialize(eventData));
    try {
        readSeasons(eventData);
    } catch (const std::exception& failure) { // what was read before it stays
        Log::error(std::string("setBattlePass error, msg as follow:::\n") + failure.what());
    }
    // Runs after a failed reading too: the choice is then made from the times that stand. The
    // reward flag comes last, as it needs the season chosen here.
    setCurBattlePassData();
    setModConfigPrice_BattlePass();
    EconomyState::setAchievementCondition();
    updateHasCanReceiveBattlePassRewardState();
}

void SeasonState::setCurBattlePassData() {
    if (!XGameConfigs::instance) return;
    std::vector<std::string> tags;
    for (const Season& season : seasons()) tags.push_back(season.eventInfo.eventTag);
    LogUtil::LogStep("XGlobal setCurBattlePassData  battlePassEventDataConfig ： " + text::join(tags, ", "));
    Season *running = nullptr, *ended = nullptr; // the last in the list of each
    for (Season& season : seasons()) {
        const std::int64_t finish = Tools::convertDateTimeToSecond(season.eventInfo.finishTime);
        // A season whose finish is exactly now still counts as running, as it does in
        // eventBattlePassTimeIsLegal.
        if (finish < LocalDB::serverTime)
            ended = &season;
        else if (Tools::convertDateTimeToSecond(season.eventInfo.startTime) <= LocalDB::serverTime)
            running = &season;
    }
    // Say two seasons finished at 100 and 200, a third starts at 260, and it is 250: none runs, so
    // the second is chosen. From 260 on it is the third.
    Season* chosen = running ? running : ended;
    // All seasons are still to come. The first of the list is taken, and
    // eventBattlePassTimeIsLegal refuses races until it starts.
    if (!chosen && !seasons().empty()) {
        chosen = &seasons().front();
        LogUtil::LogStep("XGlobal setCurBattlePassData  ： " + chosen->eventInfo.eventTag);
    }
    // Points into the config's own list, so it holds only as long as that list is not rebuilt.
    // With an empty list it is null.
    XGameConfigs::instance->battlePassEvent = chosen;
    // Who has been chosen stays the same person: the season is chosen anew whenever the server tells the time.
    if (const auto& dummy = RaceState::dummyAIParsePlayer_New; !dummy || dummy->event().dataTag != seasonTag())
        RaceState::generateEventDummyPlayer();
    // Copies the window of the season into its races, so it has to follow the choice.
    SetBattlepassMatchData();
    setBattlePassGuide();
}

// The lesson ends with the first reward.
void SeasonState::setBattlePassGuide() {
    // The first reward is the one for 5 points in Branze on the base track, and 5 points are what
    // a single won race brings.
    if (LocalDB::battlePassGuideState && XGameConfigs::season() &&
        !LocalDB::hasBattlePassReward(EventLevelType::Branze, 5, false))
        LocalDB::updateBattlePassGuideState(false);
}

void SeasonState::setModConfigPrice_BattlePass() {
    // Goes through all seasons, not just the chosen one, and hands on each good with the version
    // of its own season.
    for (const Season& season : seasons())
        for (const auto& league : season.eventLevels)
            for (const auto& step : league.lowLevels) {
                EconomyState::setGoodModConfig(step.baseReward, season.eventInfo.version);
                EconomyState::setGoodModConfig(step.advancedReward, season.eventInfo.version);
            }
}

bool SeasonState::hasEventBattlePass() {
    const Season* season = XGameConfigs::season();
    return season && !season->eventInfo.eventTag.empty() && season->eventInfo.enable;
}

bool SeasonState::eventBattlePassTimeIsLegal() {
    // A chosen season is not enough for a race: it may be over or not yet begun, so the clock is
    // asked below, with both ends included.
    if (!hasEventBattlePass()) return false;
    const XGameConfigs::EventInfo& info = XGameConfigs::season()->eventInfo;
    const std::int64_t start = Tools::convertDateTimeToSecond(info.startTime),
                       finish = Tools::convertDateTimeToSecond(info.finishTime);
    LogUtil::LogStep(fmt::format("Check eventBattlePassTimeIsLegal: startSeconds:{}, endSeconds:{}, nowSeconds:{}", start, finish,
                                 LocalDB::serverTime));
    return start <= LocalDB::serverTime && LocalDB::serverTime <= finish;
}
