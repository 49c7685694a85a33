#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "garage/CareerMap.h"
#include "playscript/Words.h"
#include "testkit/Garage.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/BaseUI.h"
#include "ui/UIManager.h"

namespace {

void awaitGarage(Step& step) {
    if (!CarView::Instance() && !XGameConfigs::instance) waitForGarage(step.game);
}

void track(Step& step) {
    awaitGarage(step);
    const std::string scene = step.text();
    std::string suffix;
    bool rain = false;
    for (std::string word; !(word = step.textOr("")).empty();)
        if (word == "rain")
            rain = true;
        else
            suffix = word;
    for (auto& level : XGameConfigs::instance->matchLevels)
        for (XGameConfigs::Match& match : level.matches) {
            match.scene = match.newShowSceneName = scene;
            match.roadNameSuffix = suffix;
            match.rainEffect = rain;
        }
}

void career(Step& step) {
    LocalDB::updateLastPlayBigLv(0);
    LocalDB::updateLastPlaySubLv(0, step.whole());
}

void stars(Step& step) {
    awaitGarage(step);
    for (int chapter = 0, left = step.whole(); chapter < careerMap::chapterCount(); ++chapter)
        for (int race = 0; race < careerMap::raceCount(chapter) && left > 0; ++race, --left) {
            LocalDB::updateSubLevelStar(chapter, race, 3, false);
            LocalDB::updateLevelBestTime(chapter, race, 60, false);
        }
}

void gold(Step& step) {
    const float amount = step.number();
    LocalDB::updateGold(amount);
    LocalDB::updateDiamond(amount / 10);
    MsgFacade::sendMsg(MsgType::UpdateNums);
}

void own(Step& step) {
    const std::string car = step.text();
    LocalDB::updateCarUnlocked(-1, car, true, false);
    if (CarView* view = CarView::Instance()) view->updateCurCar(XGlobal::getCarIdxByName(car, 0), true, false, false);
}

void tune(Step& step) {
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
    Step::must(windows && windows->GetUI(name));
    windows->ShowUI(windows->GetUI(name)->uIType, name);
}

void teach(Step& step) {
    const auto tour = step.member<XGlobal::UIGuideType>();
    Pim::UI_TutorManager::GetInstance()->RunTutorWithName(nameOf(tour));
    MsgFacade::sendMsg(MsgType::OnGuideTriggered, tour);
}

} // namespace

Words storeWords() {
    return {
        {"track", "SCENE [SUFFIX] [rain]", "where the career's races take place", track},
        {"career", "N", "race N of the first chapter is next", career},
        {"stars", "N", "the first N races of the career are won", stars},
        {"gold", "AMOUNT", "and a tenth in diamonds", gold},
        {"points", "AMOUNT", "of the season", [](Step& s) { LocalDB::updateEventScore(XGlobal::seasonTag(), s.whole()); }},
        {"own", "CAR", "and chooses it", own},
        {"wear", "AMOUNT", "of the chosen car",
         [](Step& s) { LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), s.number(), false); }},
        {"tune", "LEVELS", "of the chosen car", tune},
        {"mode", "Touch|Tilt|AutoDrive", "how the car is steered",
         [](Step& s) { LocalDB::updateControlMode(s.member<LocalDB::ControlMode>()); }},
        {"window", "NAME", "opens it", window},
        {"say", "MESSAGE", "on the bus", [](Step& s) { MsgFacade::sendMsg(s.member<MsgType>()); }},
        {"teach", "NAME", "starts that tour of the menus", teach},
    };
}
