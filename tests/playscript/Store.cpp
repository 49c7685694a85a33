/*
 * Brings the player's progress and the career's races into a wanted state without playing for it.
 * What the player has is written through LocalDB; track changes the table of matches in memory
 * instead, and window and teach work on the menus. stars and gold send UpdateNums once all their
 * values are written, so that listeners find the new ones. No handler here runs a frame, so what
 * needs frames to show comes with later steps.
 */
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "garage/CareerMap.h"
#include "playscript/Words.h"
#include "testkit/Garage.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/BaseUI.h"
#include "ui/UIManager.h"
#include "ui/UiState.h"

namespace {

void track(Step& step) {
    const std::string scene = step.text();
    std::string suffix;
    bool rain = false;
    // SUFFIX and rain may come in either order, and the loop ends when the words run out. Of
    // several suffixes the last one counts.
    for (std::string word; !(word = step.textOr("")).empty();)
        if (word == "rain")
            rain = true;
        else
            suffix = word;
    const auto known = std::ranges::find(UiState::roadPics, scene, &PictureTables::SceneRoad::sceneName);
    // Every race of every level is changed, whichever is next. Suffix and rain are written even if
    // they were not given, so a later 'track' undoes those of an earlier one.
    for (auto& level : XGameConfigs::instance->matchLevels)
        for (XGameConfigs::Match& match : level.matches) {
            match.scene = scene;
            // A scene that roadPics does not know is shown under its own name.
            match.newShowSceneName = known == UiState::roadPics.end() ? scene : known->sceneFolder; // of other hours, too
            match.roadNameSuffix = suffix;
            match.rainEffect = rain;
        }
}

void career(Step& step) {
    // The chapter is set as well, so that N counts in the first one, wherever the player was
    // before. N goes in as it is, without a shift.
    LocalDB::updateLastPlayBigLv(0);
    LocalDB::updateLastPlaySubLv(0, step.whole());
}

void stars(Step& step) {
    // left runs on across the chapters: if the first has 5 races, 7 wins all of them and two of
    // the second. With more than there are, the loop ends after the last chapter.
    for (int chapter = 0, left = step.whole(); chapter < careerMap::chapterCount(); ++chapter)
        for (int race = 0; race < careerMap::raceCount(chapter) && left > 0; ++race, --left) {
            LocalDB::updateSubLevelStar(chapter, race, 3, false);
            LocalDB::updateLevelBestTime(chapter, race, 60, false);
        }
    MsgFacade::sendMsg(MsgType::UpdateNums);
}

void gold(Step& step) {
    const float amount = step.number();
    LocalDB::updateGold(amount);
    LocalDB::updateDiamond(amount / 10);
    MsgFacade::sendMsg(MsgType::UpdateNums);
}

void own(Step& step) {
    const std::string car = step.text();
    const int idx = XGlobal::getCarIdxByName(car, -1);
    Step::must(idx >= 0, "there is no such car");
    // Both checks come before the unlocking, so a failed 'own' leaves the player's cars as they
    // were.
    Step::must(!XGameConfigs::instance->cars[static_cast<std::size_t>(idx)].lowpoly.empty(), "it is still to be fetched");
    LocalDB::updateCarUnlocked(-1, car, true, false);
    // Only a garage has the view; without it the car is unlocked but not chosen here.
    if (CarView* view = CarView::Instance()) view->updateCurCar(idx, true, false, false);
}

void licence(Step& step) {
    const auto license = step.member<DrivingLicense>();
    // The points are stored before they are counted: calculateAllGotExp comes last, when the
    // points, the upgrade step and the cleared licence are all in place.
    LocalDB::UpdateExtraExp(XGlobal::getDrivingLicenseNeedExp(license));
    LocalDB::updateDriverLicenseUpgradeStep(static_cast<int>(license)); // no window celebrates it
    XGlobal::curDrivingLicense = DrivingLicense::None;
    XGlobal::calculateAllGotExp(false, false);
}

void tune(Step& step) {
    // All four parts get the same level, and only on the car chosen now; for another one 'own'
    // goes first.
    const std::string car = XGlobal::getCurCarName();
    const int levels = step.whole();
    LocalDB::updateCarTopSpeedLevel(car, levels);
    LocalDB::updateCarAccLevel(car, levels);
    LocalDB::updateCarNosSpeedLevel(car, levels);
    LocalDB::updateCarHandleLevel(car, levels);
}

void window(Step& step) {
    const std::string name = step.text();
    UIManager* windows = UIManager::Instance();
    // GetUI is checked because its result is used for the type below, which ShowUI wants and the
    // script does not have to name.
    Step::must(windows && windows->GetUI(name), "there is no such window");
    windows->ShowUI(windows->GetUI(name)->uIType, name);
}

void teach(Step& step) {
    // An unknown name throws here, before a tour is started or the message is sent.
    const auto tour = step.member<XGlobal::UIGuideType>();
    Pim::UI_TutorManager::GetInstance()->RunTutorWithName(nameOf(tour));
    MsgFacade::sendMsg(MsgType::OnGuideTriggered, tour);
}

} // namespace

// 'mode' and 'say' have no Needs, so they work before the garage has come, for instance to choose
// the steering ahead of a first race.
Words storeWords() {
    return {
        {"track", "SCENE [SUFFIX] [rain]", "where the career's races take place", track, Needs::Game},
        {"career", "N", "race N of the first chapter is next", career, Needs::Game},
        {"stars", "N", "the first N races of the career are won", stars, Needs::Game},
        {"gold", "AMOUNT", "and a tenth in diamonds", gold, Needs::Game},
        {"points", "AMOUNT", "of the season", [](Step& s) { LocalDB::updateEventScore(XGlobal::seasonTag(), s.whole()); },
         Needs::Game},
        {"own", "CAR", "and chooses it", own, Needs::Game},
        {"licence", "D|C|B|A|S", "and may buy cars of that class", licence, Needs::Game},
        {"wear", "AMOUNT", "of the chosen car",
         [](Step& s) { LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), s.number(), false); }, Needs::Game},
        {"tune", "LEVELS", "of the chosen car", tune, Needs::Game},
        {"mode", "Touch|Tilt|AutoDrive", "how the car is steered",
         [](Step& s) { LocalDB::updateControlMode(s.member<LocalDB::ControlMode>()); }},
        {"window", "NAME", "opens it", window, Needs::Game},
        {"say", "MESSAGE", "on the bus", [](Step& s) { MsgFacade::sendMsg(s.member<MsgType>()); }},
        {"teach", "NAME", "starts that tour of the menus", teach, Needs::Game},
    };
}
