// Reads the ladder that the mobile services announce.

#include <algorithm>
#include <cctype>
#include <cmath>
#include <stdexcept>

#include "core/MatchKind.h"
#include "core/XGlobal.h"
#include "core/services/VornJson.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/io/Json.h"

namespace {

using Ladder = ActivityMatchData;

// Anything that isn't an object gives false. The readers below call this before they look names up
// with [].
bool hasAll(const Json& object, std::initializer_list<const char*> names) {
    return object.is_object() && std::ranges::all_of(names, [&](const char* name) { return object.contains(name); });
}

// Takes JSON integers only; 3.5 or "3" throws. A throw here ends the reading of the whole ladder,
// not just of one level.
int whole(const Json& object, const char* name) {
    const Json& value = json::member(object, name);
    if (!value.is_number_integer()) throw std::invalid_argument(std::string("no whole number: ") + name);
    return static_cast<int>(value.get<std::int64_t>()); // the low 32 bits
}
// Goes by the value's text, and refuses infinity and NaN along with what doesn't parse, so neither
// gets into the performance or the star times.
float number(const Json& object, const char* name) {
    const auto value = text::parseFloat(json::textOf(json::member(object, name)));
    if (!value || !std::isfinite(*value)) throw std::invalid_argument(std::string("no number: ") + name);
    return *value;
}
// Upper and lower case count the same, so "True" passes, while "1" throws. The unsigned char
// matters, as tolower isn't defined for negative values. The trimmed view points into word, which
// therefore has to stay alive.
bool flag(const Json& value) {
    std::string word = json::textOf(value);
    std::ranges::transform(word, word.begin(), [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
    const std::string_view trimmed = text::trim(word);
    if (trimmed != "true" && trimmed != "false") throw std::invalid_argument("neither true nor false: " + word);
    return trimmed == "true";
}

// False: the level is left out.
bool readLevel(const Json& data, Ladder::ActivityLevel& level) {
    // Two kinds of failure are kept apart: missing members return false and cost this level alone,
    // while a value of the wrong kind throws and stops the list.
    if (!hasAll(data, {"Scene", "RoadNameSuffix", "Lap", "AntiClockwise", "Performance", "Rain", "MatchType", "Reward"}))
        return false;
    level.scene = json::textOf(data["Scene"]);
    level.lap = whole(data, "Lap");
    level.antiClockwise = whole(data, "AntiClockwise") > 0;
    level.performance = number(data, "Performance");
    level.rainEffect = whole(data, "Rain") > 0;
    level.roadNameSuffix = json::textOf(data["RoadNameSuffix"]);
    level.matchType = static_cast<XGameConfigs::MatchType>(whole(data, "MatchType"));
    level.aiCount = whole(data, "AICount");
    // Other kinds of match don't need the times and keep the zeros of the struct.
    if (MatchKind::of(level.matchType).byTheClock) {
        const Json& time = json::member(data, "Time");
        if (!hasAll(time, {"Num1", "Num2", "Num3"})) return false;
        // Stored in reverse: Num1 = 60, Num2 = 70 and Num3 = 80 become {80, 70, 60}.
        level.timeStar = {number(time, "Num3"), number(time, "Num2"), number(time, "Num1")};
    }
    const Json& reward = data["Reward"];
    if (!hasAll(reward, {"GoodType", "Int", "ChestType", "Str"})) return false;
    level.reward = {.newGoodsType = static_cast<Goods::NewGoodsType>(whole(reward, "GoodType")),
                    .chestType = static_cast<XGameConfigs::ChestType>(whole(reward, "ChestType")),
                    .goods_Value_Int = whole(reward, "Int"),
                    .goods_Value_Str = json::textOf(reward["Str"])};
    return true;
}

// Fills the ladder step by step, and the order matters, since a throw leaves in place what was
// read before it. A bad price, for example, leaves title, tag and times set, but enable still
// false and the levels empty.
void readLadder(const Json& data, Ladder& ladder) {
    ladder.title = json::textOf(data["Title"]);
    ladder.tag = json::textOf(data["Tag"]);
    ladder.startTime = EventState::foreignDate(json::textOf(data["StartTime"]));
    ladder.finishTime = EventState::foreignDate(json::textOf(data["FinishTime"]));
    const auto diamonds = text::parseInt(json::textOf(data["ReplayDiamond"]));
    if (!diamonds || *diamonds < 0) throw std::invalid_argument("no price: ReplayDiamond");
    ladder.replayDiamond = *diamonds;
    ladder.enable = flag(data["Enable"]);
    ladder.imgUrl = json::textOf(json::member(data, "ImgUrl"));
    if (const std::string names = json::textOf(json::member(data, "NeedCars")); !names.empty())
        for (const std::string& name : text::split(names, ",")) {
            const int car = XGlobal::getCarIdxByName(name, 0);
            // Keeps the first of equal cars and their order. GetActivityAICar() divides the levels
            // by the length of this list, so a double would shift every share.
            if (std::ranges::find(ladder.needCars, car) == ladder.needCars.end()) ladder.needCars.push_back(car);
        }
    const Json& levels = data["ActivityLevels"];
    if (!levels.is_array()) throw std::invalid_argument("no list: ActivityLevels");
    // A level left out moves the later ones up: if the second of three is incomplete, the third
    // gets index 1 and is raced after one win.
    for (const Json& entry : levels)
        if (Ladder::ActivityLevel level; readLevel(entry, level)) ladder.activityLevels.push_back(std::move(level));
}

} // namespace

// Null means that there is no ladder: empty text, no JSON object, or a main member missing, the
// last without a log entry. Wrong values inside still give a ladder, filled as far as the reading
// got.
std::shared_ptr<ActivityMatchData> ActivityMatchData::read(const std::string& extraData) {
    const auto none = [](const char* why) {
        Log::error(why);
        return nullptr;
    };
    if (extraData.empty()) return none("ParseActivityMatch Error,data is Null!!!");
    const Json all = VornJson::Deserialize(extraData);
    if (!all.is_object()) return none("ParseActivityMatch error:::\nno JSON object");
    const Json& data = json::member(all, "ActivityMatchData");
    if (!hasAll(data, {"Title", "Tag", "StartTime", "FinishTime", "ReplayDiamond", "ActivityLevels", "Enable"})) return nullptr;
    auto ladder = std::make_shared<ActivityMatchData>();
    try {
        readLadder(data, *ladder);
    } catch (const std::exception& failure) { // what was read before it stays
        Log::error(std::string("XGlobal, ParseActivityMatch error:::\n") + failure.what());
    }
    return ladder;
}

void EventState::ParseActivityMatch(const std::string& allData) {
    // A race of the ladder keeps it; the garage asks again.
    if (XGlobal::loadingGameScene && !XGlobal::eventRacing && XGlobal::gameType == XGlobal::GameType::Activity) return;
    // Null replaces the old ladder too, so an announcement without one removes it.
    activityMatchData = ActivityMatchData::read(allData);
}
