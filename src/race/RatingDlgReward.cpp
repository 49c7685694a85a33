// What a race was worth, and all that is booked for it.

#include <algorithm>
#include <cmath>

#include "core/DelayInvoke.h"
#include "core/Amount.h"
#include "core/LocalDB.h"
#include "core/Tools.h"
#include "core/XGlobal.h"
#include "engine/Text.h"
#include "engine/Ui.h"
#include "race/GameUI.h"
#include "race/RacePlace.h"
#include "race/RaceScene.h"
#include "race/RatingDlg.h"
#include "vehicle/XPlayerCar.h"

using MatchType = XGameConfigs::MatchType;
using MissionType = XGameConfigs::MissionType;

// A race's basic unit of pay grows by 5 with its number: race 0 gives 30, race 10 gives 80. Both
// the star reward and the new-record bonus are multiples of it.
static int rewardUnit(int number) { return number * 5 + 30; }

// Pays only for stars that are new: star 1 is worth 2 units, star 2 is worth 3 and star 3 is worth
// 4. With curSubLvIndex 4 a unit is 50, so going from one star to three pays (3 + 4) * 50 = 350.
// If nowStar is not above gotStar, the loop doesn't run and the reward is 0.
int RatingDlg::getCareerReward(int curSubLvIndex, int gotStar, int nowStar) {
    int units = 0;
    for (int star = gotStar + 1; star <= nowStar; ++star) units += star + 1;
    return units * rewardUnit(curSubLvIndex);
}

// Turns the place into stars, the stars into coins, and then books them. The order matters:
// addRows() needs careerCoinNum and fills getExp and totalScoreNum, which are read right after it,
// and book() needs the star count from before this race.
void RatingDlg::init() {
    const XCarController* player = RaceScene::player();
    const MatchType type = XGlobal::curCfgMatch ? XGlobal::curCfgMatch->type : MatchType::Classic;
    // Without a player the race counts as fourth place, which gives no stars.
    int place = player ? racePlace(*player) : 4;
    if (type == MatchType::OneVsOne || type == MatchType::TestDrive) {
        setRankTextUI(std::min(place, 2));
        // The text has already been set to 2 at most; from here on the place only serves to count
        // stars. A duel has no consolation prize, so second place becomes 4 and earns none.
        if (place > 1) place = 4; // second of two: lost
    } else
        setRankTextUI(place);
    win = place == 1;
    if (win) XGlobal::countMission(MissionType::Rank1st);

    // First place gives 3 stars, second 2, third 1 and fourth 0. A place beyond the fourth would
    // go below zero, which is why the value is clamped before it becomes lastGameState.
    curLevelStarNum = 3 - place + 1;
    // The counter moves on only for stars that exist, so a null entry doesn't use up an earned
    // star. For second place the limit is 1, which lights the stars counted 0 and 1.
    for (int i = 0; SceneObject * star : stars)
        if (star) star->setActive(i++ <= 3 - place);
    if (curLevelStarNum == 3) LocalDB::updateGet1stCount(1);
    if (player) LocalDB::updateDrivingTime(maths::truncToInt(player->totalRunTime));
    XGlobal::lastGameState = static_cast<XGlobal::LastGameState>(std::clamp(curLevelStarNum, 0, 4));

    // Must be read before book() stores the new stars. Afterwards the old count could no longer
    // tell which stars are new, and both the reward and the first-time check depend on that.
    const int starsBefore = LocalDB::getSubLevelStar(XGlobal::curBigLv, XGlobal::curSubLv);
    careerCoinNum = getCareerReward(XGlobal::careerRaceNumber(), starsBefore, curLevelStarNum);
    addRows();
    if (totalExp) {
        totalExp->object()->setActive(getExp >= 1);
        totalExp->text = "+" + amount(getExp);
    }
    // During the forced guide a fixed 500 replaces the sum that the rows have built up; the rows
    // and rewardList keep their own amounts.
    if (LocalDB::hasInnerGameForceGuide) totalScoreNum = 500;
    totalCoinNum = totalScoreNum;

    // A guided race stores no stars, charges no wear and counts none of the missions in
    // bookMissions(); it sends just one fixed level report.
    if (!LocalDB::hasInnerGameForceGuide)
        book(curLevelStarNum, starsBefore);
    else
        XGlobal::TrackLevel_Success_Pim("10001");
    // Two stars take at least second place, or a win in a duel or test drive, where second place
    // has been turned into 4 above.
    if (!XGlobal::eventRacing && XGlobal::gameType == XGlobal::GameType::Normal && curLevelStarNum >= 2) {
        LocalDB::UpdateMaxLv(XGlobal::curlv);
        LocalDB::updateCurMaxBigLv(XGlobal::curBigLv);
    }
}

// --- rows

void RatingDlg::addRow(const std::string& title, const std::string& number, int coins, bool isRecord) {
    RectTransform* original = itemPanel ? itemPanel->get<RectTransform>("Content/Item") : nullptr;
    if (!original) return;
    const Vec2 first = original->anchoredPosition();
    RectTransform* row = Tools::InstantiateRectTransform(original, original->object()->parent(),
                                                         {first.x, first.y - itemDisY * static_cast<float>(tipItems.size())},
                                                         original->object()->localScale());
    SceneObject* object = row->object();
    auto write = [object](const char* name, const std::string& text) {
        auto* label = object->get<Text>(name);
        if (!label) return;
        // An empty text hides the label, so one template serves rows with and without a number or
        // experience.
        label->object()->setActive(!text.empty());
        label->term.clear();
        label->text = text;
    };
    if (!title.empty()) write("Lab-ShowItems", title); // else the template's own
    write("Lab-ShowItemsValue", number);
    write("Rewardbg/Lab-ShowAddScore", "+ " + amount(coins));
    write("Rewardbg/Lab-ShowAddExp", "");
    if (SceneObject* mark = object->child("NewRecord")) mark->setActive(isRecord);
    // The row starts hidden, although its coins are already part of the total.
    object->setActive(false);
    tipItems.push_back(object);
    rewardList.push_back(coins);
    totalScoreNum += coins;
}

void RatingDlg::addRows() {
    // There is a reward only when this race brought new stars, so repeating an old result adds no
    // row for the place.
    if (careerCoinNum >= 1) {
        // Undoes the conversion made in init(): 3 stars become place 1 again, 1 star becomes place
        // 3.
        const std::string place = XGlobal::getStarRankDetail(4 - curLevelStarNum);
        addRow(text::replace(translate(LanguageTerm::完成比赛名次), "{tmp}", place), "", careerCoinNum);
        // Three stars together with a reward mean that the third star is new, so experience is
        // given just for the first full result. addRow() has hidden the experience label, so it
        // has to be shown again here. The list can still be empty if the template was not found.
        if (curLevelStarNum == 3 && !tipItems.empty()) {
            getExp = XGlobal::getMatchExp(XGlobal::curBigLv, XGlobal::curSubLv);
            if (auto* label = tipItems.back()->get<Text>("Rewardbg/Lab-ShowAddExp")) {
                label->object()->setActive(true);
                label->text = "+" + amount(getExp);
            }
        }
    }
    const GameUI* ui = GameUI::instance;
    if (!ui) return;
    // Rounded to one decimal first, so that the coins match the number shown: 2.34 becomes 2.3,
    // and 2.3 * 5 = 11.5 is cut to 11 coins. A value that rounds to 0.1 gets no row.
    const float flown = static_cast<float>(std::nearbyint(static_cast<double>(ui->totalFlyTime) * 10) / 10);
    if (flown > 0.1f) addRow(translate(LanguageTerm::飞行时间), "x " + GameUI::shortDecimal(flown), maths::truncToInt(flown * 5));
    struct Feat {
        int count, worth;
        std::string title;
    };
    // Each feat pays its count times its worth, so three cars knocked down bring 60. The entry
    // without a title keeps the wording of the template.
    for (const Feat& feat : {Feat{ui->knockDownCount, 20, translate(LanguageTerm::撞翻)},
                             Feat{ui->flatSpinCount, 50, translate(LanguageTerm::水平螺旋)},
                             Feat{ui->barrelRollCount, 50, translate(LanguageTerm::桶滚)}, Feat{ui->perfectDrift, 10, ""},
                             Feat{ui->perfectNitroCount, 10, translate(LanguageTerm::完美氮气)},
                             Feat{ui->cityBreakCount, 10, translate(LanguageTerm::城市破坏)},
                             Feat{ui->safeDriveCount, 10, translate(LanguageTerm::安全行驶)},
                             Feat{ui->brushPastCount, 10, translate(LanguageTerm::惊险超车)}})
        if (feat.count > 0) addRow(feat.title, "x " + std::to_string(feat.count), feat.count * feat.worth);
    // A record pays a tenth of what all three stars of this race are worth, 2 + 3 + 4 = 9 units.
    // For race 0 that is 30 * 9 * 0.1 = 27 coins.
    if (ui->newRecording)
        addRow(translate(LanguageTerm::新记录), "",
               maths::truncToInt(static_cast<float>(rewardUnit(XGlobal::careerRaceNumber()) * 9) * 0.1f), true);
}

// --- books

void RatingDlg::book(int placeStars, int starsBefore) {
    DelayInvoke::DelayDo(
        [level = std::to_string(XGlobal::careerRaceNumber() + 1), failed = placeStars < 1] { reportLevel(level, failed); }, 5);
    LocalDB::updateSubLevelStar(XGlobal::curBigLv, XGlobal::curSubLv, placeStars, false);
    // True only when the third star is won for the first time. The new stars are already stored
    // when the experience is calculated, and the licence is read after that.
    if (starsBefore <= 2 && placeStars == 3) {
        XGlobal::calculateAllGotExp(false, true);
        getExpFlag = XGlobal::curDrivingLicense != DrivingLicense::S;
    }
    if (XGlobal::ownsCurCar()) LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), 5, false);
    bookMissions();
}

// A success sends one report, a failure two. The second sorts the failure by the strength of the
// rivals, which judgeCurrentCar() derives from the car: Crazy rivals mean a car far below what the
// race asks for, hence Low.
void RatingDlg::reportLevel(const std::string& level, bool failed) {
    using Ai = XGlobal::AiType;
    using Score = XGlobal::ScoreType;
    if (!failed) return XGlobal::TrackLevel_Success_Pim(level);
    const Ai rivals = XGlobal::curMatchAiType;
    XGlobal::TrackLevel_Failed_Pim(level);
    XGlobal::TrackLevel_Failed_LevelScoreHighLow_Pim(level, rivals == Ai::Crazy    ? Score::Low
                                                            : rivals == Ai::Normal ? Score::Middle
                                                                                   : Score::High);
}

void RatingDlg::bookMissions() {
    XGlobal::countMission(MissionType::TotalMatch);
    XGlobal::countMission(MissionType::TotalCareer);
    const GameUI* ui = GameUI::instance;
    if (!ui) return;
    // Only what exceeds the stored best is counted. With a best of 4 and 6 cars knocked down, the
    // mission moves on by 2 and the best becomes 6; a later race with 5 adds nothing.
    if (const int more = ui->knockDownCount - LocalDB::oneLevelMaxKnockDownCar; more > 0) {
        XGlobal::countMission(MissionType::OneLevelKnockDownCar, more);
        LocalDB::updateOneLevelMaxKnockDownCar(ui->knockDownCount);
    }
    if (ui->knockDownCount > 2) XGlobal::countMission(MissionType::OneLevelKnockDown3Car);
    // Without a match the type falls back to DriftMode, which counts for no mission of its own.
    switch (XGlobal::curCfgMatch ? XGlobal::curCfgMatch->type : MatchType::DriftMode) {
    case MatchType::Classic:
        XGlobal::countMission(MissionType::Classic);
        break;
    case MatchType::Elimination:
        XGlobal::countMission(MissionType::Elimination);
        break;
    case MatchType::OneVsOne:
        XGlobal::countMission(MissionType::Vs);
        break;
    case MatchType::TimeTrail:
        XGlobal::countMission(MissionType::Timer);
        break;
    case MatchType::TestDrive:
        XGlobal::countMission(MissionType::TestDrive);
        break;
    case MatchType::DriftMode:
        break;
    }
    XGlobal::countMission(MissionType::DriftDistance, maths::truncToInt(ui->totalDriftDis));
    XGlobal::countMission(MissionType::FlyTime, maths::truncToInt(ui->totalFlyTime));
    XGlobal::countMission(MissionType::BrushPast, ui->brushPastCount);
    XGlobal::countMission(MissionType::SafeDrive, ui->safeDriveCount);
    XGlobal::countMission(MissionType::PerfectNitro, ui->perfectNitroCount);
}

// Once, from the third race on, a video brings diamonds.
void RatingDlg::offerDiamonds() {
    const auto& offer = XGlobal::level_over_free_diamond_double_config;
    if (LocalDB::getLevelOverDiamondVideoEnableState())
        diamondVideoState = LocalDB::getLevelOverDiamondVideoState(1, 1) && offer && offer->enable;
    else if (XGlobal::curlv >= 2) {
        LocalDB::updateLevelOverDiamondVideoEnableState(true);
        diamondVideoState = true;
    }
}

// Everything else that is kept of a race when its result opens.
void RatingDlg::bookRace() {
    LocalDB::save();
    offerDiamonds();
    // Leaves the mark that UISelectLevel::autoCheckNextLevel() looks for and clears when it moves
    // on to the next race.
    LocalDB::updateAutoNextLevel(XGlobal::curBigLv, XGlobal::curSubLv, true);
    const std::string car = XGlobal::getCurCarName();
    // A car that is driven without being owned uses up its free play with this race.
    if (!XGlobal::ownsCurCar() && LocalDB::getCarCanFreePlayState(car)) {
        LocalDB::updateCarCanFreePlayState(car, false);
        LocalDB::updateCarWatchVideoCount(car, 1);
    }
    reportRace();
    if (LocalDB::dynamicMaintainGuideState) LocalDB::updateCarReducedMaintainNum(car, -100, false); // wear starts with its lesson
}

// --- reports

void RatingDlg::reportRace() {
    const bool tutorial = LocalDB::hasInnerGameForceGuide;
    if (XGlobal::gameType == XGlobal::GameType::Normal) {
        if (!tutorial)
            XGlobal::TrackEvent_Firebase("race_career_all_over_today", "action,level_" + std::to_string(XGlobal::curlv + 1));
        static constexpr const char* tags[] = {"FirstLevelOver", "Level2Over", "Level3Over"};
        // The range check protects the index into the three tags. curlv counts from 0, the
        // reported names from 1.
        if (XGlobal::curlv >= 0 && XGlobal::curlv < 3)
            XGlobal::TrackGuideOnce(tags[XGlobal::curlv], "tutorial_first_level_" + std::to_string(XGlobal::curlv + 1) + "_over");
        if (XGlobal::curBigLv <= 1 && !tutorial) {
            if (win)
                GameUI::trackChapterAction("win");
            else
                reportFailure();
            const XCarController* player = RaceScene::player();
            // Reported twice, once plainly and once with the controls in use, so that both can be
            // counted.
            if (player && player->trackEventDriftCount == 0) {
                GameUI::trackChapterAction("no_drift");
                GameUI::trackChapterAction(std::string("no_drift_") + XGlobal::controlName());
            }
            if (GameUI::instance && GameUI::instance->trackEventNitroCount == 0) GameUI::trackChapterAction("no_nitro");
            if (XGlobal::curlv == 3) XGlobal::TrackGuideOnce("first_level_4_over", "first_level_4_over");
        }
    }
    XGlobal::TrackEvent_Firebase("race_over_daily");
}

void RatingDlg::reportFailure() {
    // Fool is the strength judgeCurrentCar() sets for a car that meets the race's demand, so a
    // loss against such rivals goes under the higher rank.
    const std::string rank = XGlobal::curMatchAiType == XGlobal::AiType::Fool ? "fail_rank_higher" : "fail_rank_lower";
    GameUI::trackChapterAction("fail");
    GameUI::trackChapterAction(rank);
    GameUI::trackChapterAction(rank + "_" + XGlobal::controlName());
    const RaceScene* race = RaceScene::instance;
    if (!race || !race->playerCarEngine || !GameUI::instance) return;
    // The counts are whole numbers, so at most 2 means fewer than three, and at least 4 below
    // means more than three.
    if (race->playerCarEngine->trackEventDriftCount <= 2) GameUI::trackChapterAction("fail_drift_less_3_times");
    if (GameUI::instance->trackEventNitroCount <= 2) GameUI::trackChapterAction("fail_nitro_less_3_times");
    if (race->playerCar && race->playerCar->trackEventCollisionRoadSideCount >= 4)
        GameUI::trackChapterAction("fail_crash_over_3_times");
}
