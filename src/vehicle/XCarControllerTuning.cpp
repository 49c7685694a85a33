// Keeps computer racers in reach of the player.

#include <cmath>

#include "core/PlayState.h"
#include "core/XUser.h"
#include "core/config/RemoteConfig.h"
#include "core/store/StoreCareer.h"
#include "vehicle/RaceCars.h"
#include "vehicle/TrackGap.h"
#include "vehicle/VehicleState.h"
#include "vehicle/XCar.h"
#include "vehicle/XCarController.h"

// The match's difficulty picks the table and the role picks the column. Role None, or a table that
// isn't loaded, leaves the former limits in place.
void XCarController::setAIType(RacerRole type) {
    AiType = type;
    const auto& counts =
        PlayState::curMatchAiType == PlayState::AiType::Crazy    ? RemoteConfigState::ai_adjust_arugment_count_crazy_config
        : PlayState::curMatchAiType == PlayState::AiType::Normal ? RemoteConfigState::ai_adjust_arugment_count_normal_config
                                                                 : RemoteConfigState::ai_adjust_arugment_count_fool_config;
    // Member pointers let one body copy the same role's entry from both tables.
    auto take = [&](int RemoteConfigState::AiAdjustArugmentCountInfo::*count,
                    float RemoteConfigState::AiAdjustArgumentIntervalInfo::*interval) {
        if (counts) adjustArugmentCount = (*counts).*count;
        if (RemoteConfigState::ai_adjust_arugment_interval_config)
            adjustArugmentInterval = (*RemoteConfigState::ai_adjust_arugment_interval_config).*interval;
    };
    using Count = RemoteConfigState::AiAdjustArugmentCountInfo;
    using Interval = RemoteConfigState::AiAdjustArgumentIntervalInfo;
    switch (type) {
    case RacerRole::Advanced:
        return take(&Count::advancedValue, &Interval::advancedValue);
    case RacerRole::Middle:
        return take(&Count::middleValue, &Interval::middleValue);
    case RacerRole::Lowest:
        return take(&Count::lowestValue, &Interval::lowestValue);
    case RacerRole::Follower:
        return take(&Count::followerValue, &Interval::followerValue);
    case RacerRole::None:
        return;
    }
}

// Rivals hold back only for a player who takes part.
static bool waitsFor(const XCarController& player) { return !player.car || !player.car->isLeftAlone(); }

// --- small steps up and down

void XCarController::stepArguments(int level) {
    // The count stays between the limit and its negative when stepping by one. With a limit of 3,
    // three steps up give extraSpeed 9 and extraAcceleration 0.75, and a fourth is refused.
    if (level > 0 ? adjustCount >= adjustArugmentCount : adjustCount <= -adjustArugmentCount) return;
    float by = static_cast<float>(level);
    adjustCount += level;
    extraSpeed += 3 * by;
    extraNitroAddMaxSpeed += by;
    extraAcceleration += 0.25f * by;
    extraSteerAngle += by;
}

void XCarController::resetArguments() {
    // stepArguments moves the count and the extras together, so at 0 there is nothing to undo.
    if (adjustCount == 0) return;
    adjustCount = 0;
    extraSpeed = extraNitroAddMaxSpeed = extraAcceleration = extraSteerAngle = 0;
}

// Each call moves the racer by at most one step, so its extras build up or fade over several calls
// instead of jumping.
void XCarController::dynamticAdjustAIArguments() {
    const XCarController* player = RaceCars::player();
    if (!isAI || !player || player == this) return;
    Vec3 away = player->trans->position() - trans->position();
    // Squared, to compare with 150 * 150 without taking a root.
    distanceSqr = glm::dot(away, away);
    constexpr float kFar = 22500; // 150 m
    const bool ahead = rankIdx < player->rankIdx;
    const bool behind = rankIdx > player->rankIdx;
    if (ahead && !waitsFor(*player)) return resetArguments();
    switch (AiType) {
    case RacerRole::Advanced:
        // The strongest racer slows when a lap up or over 150 m ahead, drives on its plain stats
        // when ahead by less, and otherwise speeds up to catch the player.
        if (player->curLap < curLap || (ahead && distanceSqr > kFar))
            stepArguments(-1);
        else if (ahead && distanceSqr > 0)
            resetArguments();
        else
            stepArguments(1);
        break;
    case RacerRole::Lowest:
        // The mirror image: the weakest speeds up only when a lap down or over 150 m behind, has
        // plain stats when closer behind, and otherwise slows to let the player pass.
        if (curLap < player->curLap || (behind && distanceSqr > kFar))
            stepArguments(1);
        else if (behind && distanceSqr > 0)
            resetArguments();
        else
            stepArguments(-1);
        break;
    case RacerRole::Middle:
    case RacerRole::Follower:
        // These have no neutral zone. An equal rank counts as not behind and so steps down.
        stepArguments(behind ? 1 : -1);
        break;
    case RacerRole::None:
        break;
    }
}

// --- another car's stats, in the early part of the race

void XCarController::aiSpeedChange() {
    // Until the race has reached a set progress, the racer gets stats built from the player's own
    // car: weaker ones when ahead, stronger ones when behind. After that it gets its own car's
    // data back, once.
    RaceCars* race = RaceCars::current;
    const XCarController* player = RaceCars::player();
    if (!race || race->aiCtrlList.empty() || !player || !XUser::instance) return;
    using Type = PlayState::AiType;
    const bool easy = PlayState::inFirstRaces();
    float end = PlayState::curMatchAiType == Type::Crazy    ? VehicleState::AIRatardProgressCrazy
                : PlayState::curMatchAiType == Type::Normal ? VehicleState::AIRatardProgressNormal
                                                            : VehicleState::AIRatardProgressFool;
    // Later assignments win: first the limit by difficulty, then this one, then the limit of the
    // match kind, which the Advanced role ignores.
    if (easy) end = 0.5f;
    // In a knock-out, too, the strongest keeps good drivers company.
    if (const float until = PlayState::matchKind().rivalsAdaptUntil; until >= 0 && AiType != RacerRole::Advanced) end = until;

    const XUser::CarData& playerData = XUser::instance->GetCarData(StoreCareer::curCarIdx);
    if (!waitsFor(*player)) {
        adjustAiSpeedEnd = false; // decided anew when the player is back
        return AssignCarArguments(this, playerData, rankIdx < player->rankIdx ? Type::Normal : Type::Crazy);
    }
    if (adjustAiSpeedEnd) return;
    // Both must still be below the limit, so the first of the two to reach it ends this part for
    // the racer.
    if (getRunProgress() < end && player->getRunProgress() < end) {
        if (rankIdx < player->rankIdx) {
            if (easy) {
                float lead = calcFrontCarDis(*player);
                // The bigger the lead, the harder the brake. AssignCarArguments raises any count
                // but 5 once more, so a lead of 170 m gives 8, then 9: 90 km/h below the player's
                // top speed and a share of 0.25. At 150 m or less the count stays 5 and the share
                // is 0.45.
                adjustAiSpeedDownCount = lead > 400 ? 12 : lead > 200 ? 9 : lead > 150 ? 8 : 5;
            }
            AssignCarArguments(this, playerData, Type::Fool);
        } else
            AssignCarArguments(this, playerData, Type::Crazy);
        return;
    }
    adjustAiSpeedEnd = true;
    // The counts must be set before the assignment below, which reads and changes them.
    adjustAiSpeedDownCount = easy ? 8 : 3;
    adjustAiSpeedUpCount = 5;
    // This changes the difficulty for the whole match, so setAIType also picks its tables by it
    // from then on.
    if (easy) PlayState::curMatchAiType = Type::Fool;
    // The lists run in parallel: the racer's place among the computer cars finds its data. The
    // second bound covers a data list that is shorter.
    for (int i = 0; i < race->getAICarsCount() && i < static_cast<int>(race->aiCarDataList.size()); ++i)
        if (race->getAICarControl(i) == this)
            AssignCarArguments(this, race->aiCarDataList[static_cast<std::size_t>(i)], PlayState::curMatchAiType);
}

// Overwrites the stats from the data each time, so what AssignCarArguments adds on top doesn't
// pile up from call to call.
void XCarController::takeStats(const XUser::CarData& data) {
    if (isAI) { // of the acceleration so far
        nitro1Acceleration = 0.1f * maxAcceleration;
        nitro2Acceleration = 0.2f * maxAcceleration;
    }
    // In a test drive the player's car gets the maximum figures of its data; computer cars keep
    // the real ones.
    const bool lent = PlayState::testDriveFlag && !isAI;
    topSpeedKPH = lent ? data.MaxTopSpeed() : data.RealTopSpeed();
    // The figure is a divisor, so a smaller one means a stronger acceleration.
    maxAcceleration = kHundred / (lent ? data.MaxAcc() : data.RealAcc());
    maxSteerAngle = lent ? data.MaxHandle() : data.RealHandle();
    nitroAddMaxSpeed = lent ? data.MaxNosSpeed() : data.RealNosSpeed();
}

// The stats go to the target, but the up and down counts and the role are read from this object.
// The callers here pass themselves as the target.
void XCarController::AssignCarArguments(XCarController* target, const XUser::CarData& data, PlayState::AiType aiType) {
    const XUser::CarData& player = XUser::instance->GetCarData(StoreCareer::curCarIdx);
    target->takeStats(data);
    if (PlayState::testDriveFlag && !target->isAI) return;
    float &top = target->topSpeedKPH, &acceleration = target->maxAcceleration, &handling = target->maxSteerAngle;
    float playerAcceleration = kHundred / player.RealAcc();
    // Acceleration and handling take the top speed's figure and so always end at their upper bounds.
    if (aiType == PlayState::AiType::Fool) {
        // A count below 5 climbs by one with each call and then rests at 5, so the racer weakens
        // gradually.
        if (adjustAiSpeedDownCount != 5) ++adjustAiSpeedDownCount;
        adjustAiSpeedUpCount = 0;
        float down = static_cast<float>(adjustAiSpeedDownCount), share = 0.7f - 0.05f * down;
        // With a player's top speed of 200 and a count of 5, the upper bound is 150. The outer
        // maximum keeps 20 km/h even when the subtraction leaves less.
        top = std::max(maths::clamp(top, 80.0f, player.RealTopSpeed() - 10 * down), 20.0f);
        acceleration = std::max(maths::clamp(top, 0.0f, playerAcceleration * share), 0.0f);
        handling = std::max(maths::clamp(top, 0.0f, player.RealHandle() * share), 0.0f);
        target->nitro1Acceleration = 0.3f * acceleration;
        target->nitro2Acceleration = 0.5f * acceleration;
    } else if (aiType == PlayState::AiType::Normal || AiType == RacerRole::Lowest) {
        // The player's own figures are the ceiling here. The Lowest role lands here even in a
        // Crazy call, so it never gets the boost below.
        top = maths::clamp(top, 0.0f, player.RealTopSpeed());
        acceleration = maths::clamp(top, 0.0f, playerAcceleration);
        handling = maths::clamp(top, 0.0f, player.RealHandle());
    } else {
        adjustAiSpeedDownCount = 0;
        // The boost grows over five calls: the third adds 30 km/h to the top speed and 6 each to
        // acceleration and handling, the fifth and later ones 50 and 10.
        adjustAiSpeedUpCount = std::min(adjustAiSpeedUpCount + 1, 5);
        float up = static_cast<float>(adjustAiSpeedUpCount);
        top += 10 * up;
        acceleration += 2 * up;
        handling += 2 * up;
        if (acceleration <= 0) acceleration = maths::clamp(top, 0.0f, playerAcceleration);
    }
    // Comes last because it converts the final top speed to metres per second.
    target->originTopSpeed_ = top * kKphToMs;
}

// Metres that this racer is ahead of the player along the track; at least 1.
float XCarController::calcFrontCarDis(const XCarController& player) const {
    if (!roadSystem || roadSystem->pathNodes.empty()) return 1;
    const TrackGap gap(*roadSystem, player, *this);
    int laps = gap.laps;
    float ahead;
    // A lap ahead by count but with fewer nodes passed in its lap, this racer leads by less than a
    // full round. So only the part between the cars is measured and one lap is taken off, leaving
    // 0 of 1.
    if (laps > 0 && curLapDetectList.size() + 2 < player.curLapDetectList.size()) {
        ahead = gap.frontNode == gap.backNode ? std::abs(gap.backPast - gap.frontPast)
                                              : -(gap.against() + gap.backPast - gap.frontPast);
        --laps;
    } else if (static_cast<float>(std::abs(gap.frontNode - gap.backNode)) < 0.3f * static_cast<float>(totalPathNodeCount))
        ahead = gap.straight;
    else
        ahead = std::abs(gap.along() - gap.backPast + gap.frontPast);
    // Whole laps between the cars count with the full length of the track.
    ahead += roadSystem->splineLength * static_cast<float>(laps);
    return ahead < 0 ? 1 : ahead;
}

// Spare: nothing in the game calls these.

void XCarController::adjustAIArugment(int level, bool reset) {
    // A reset wins over the level, which is then ignored; with nothing to reset, the level is
    // applied as usual.
    if (reset && adjustCount != 0)
        resetArguments();
    else if (level != 0)
        stepArguments(level);
}

// Takes km/h but stores metres per second; topSpeedKPH keeps its value.
void XCarController::resetProperty(float maxSpeedKPH, float maxAcc, float steerAngleMax) {
    maxAcceleration = maxAcc;
    steerAngleMaxLimit = steerAngleMax;
    originTopSpeed_ = maxSpeedKPH * kKphToMs;
}
