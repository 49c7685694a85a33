// From the garage into a race.

#include <cstdlib>

#include <fmt/format.h>

#include "content/AssetBundleTool.h"
#include "core/CarCatalogue.h"
#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/XGlobal.h"
#include "core/XUser.h"
#include "engine/Log.h"
#include "garage/CarView.h"
#include "garage/RecommendCarTip.h"
#include "race/UIMatchDetail.h"
#include "race/UISelectLevel.h"
#include "ui/NoticeManager.h"
#include "ui/UIManager.h"

using Match = XGameConfigs::Match;
using Offer = RecommendCarTip::RecommendCarTipData;

namespace {

// The update has to come before the read, because Performance() is asked for the state after it.
// Needs XUser::instance.
float realPerformance(int carIdx) {
    XUser::CarData& data = XUser::instance->GetCarData(carIdx);
    data.updateCarProperty();
    return data.Performance();
}

// A required car outranks a required class: with needCarIdx at 0 or above, the class is not looked
// at. A match that asks for neither admits every car.
bool admits(const Match& match, int carIdx) {
    if (match.needCarIdx >= 0) return carIdx == match.needCarIdx;
    return match.needCarRange == XGameConfigs::CarRange::None ||
           XUser::instance->GetCarData(carIdx).carRange == match.needCarRange;
}

// False as well when there is no UI manager, so after a true result the manager's pointer can be
// used without another test.
bool hasWindow(std::string_view name) {
    const UIManager* windows = UIManager::Instance();
    return windows && windows->GetUI(std::string(name));
}

} // namespace

// NOT BUILT YET: the career's screens let the player choose race and car.
void CarView::chooseNextMatch() {
    int chapter = LocalDB::lastPlayBigLv;
    std::string race = LocalDB::lastPlaySubLv;
    UISelectLevel::autoCheckNextLevel(chapter, race, LocalDB::isBigLevelForceUnlocked(chapter));
    XGlobal::curBigLv = chapter;
    // The first character of the race's name is skipped and the rest read as its number: "x3"
    // gives 3, and an empty name gives 0.
    XGlobal::curSubLv = race.empty() ? 0 : std::atoi(race.c_str() + 1);
    const Match* match = XGlobal::careerMatch();
    if (!match) {
        // The stored place may name a race that the catalogue lacks; then chapter 0, race 0 is
        // tried, and if that is missing too, nothing is stored.
        XGlobal::curBigLv = XGlobal::curSubLv = 0;
        match = XGlobal::careerMatch();
    }
    if (!match) return;
    LocalDB::updateLastPlayBigLv(XGlobal::curBigLv); // the choice stands even when the race does not come about
    LocalDB::updateLastPlaySubLv(XGlobal::curBigLv, XGlobal::curSubLv);

    const bool lent = match->kind().lendsCar;
    auto usable = [&](int carIdx) {
        return LocalDB::isCarUnlocked(carIdx, XGlobal::getCarNameByIdx(carIdx)) && admits(*match, carIdx);
    };
    // A car that is owned and admitted is kept, even if the player has a stronger one. A race that
    // lends its car needs no choice here, since OnRaceNow puts that car in place.
    if (!lent && !usable(LocalDB::curCarIdx)) {
        int best = -1;
        // The strict comparison lets the lower index win a tie: with 500, 620 and 620 the second
        // car is taken. If no car is usable, best stays -1 and the current car remains.
        for (int i = 0; i < catalogue::carCount(); ++i)
            if (usable(i) && (best < 0 || realPerformance(i) > realPerformance(best))) best = i;
        if (best >= 0) LocalDB::updateCurCarIdx(best);
    }
    UIMatchDetail::judgeCurrentCar();
}

// The lock on the start button opens by time and not by outcome, so the many early returns of
// OnRaceNow need not reset it.
Task CarView::rearm() {
    co_await realSeconds(0.5f);
    startRace = false;
}

// Takes the career race through its checks in turn: the car's strength and admission, its model,
// ownership, repair, and the track. The offer of a better car is prepared first but shown last, so
// that a car or track that cannot be used stops the race before the player is asked anything.
void CarView::OnRaceNow() {
    if (startRace || !XUser::instance) return;
    startRace = true;
    run(rearm());

    // NOT BUILT YET: matches of events and activities.
    XGlobal::eventRacing = false;
    XGlobal::gameType = XGlobal::GameType::Normal;
    Match* match = XGlobal::curCfgMatch = XGlobal::careerMatch();
    if (!match) return;

    int carIdx = LocalDB::curCarIdx;
    const bool testDrive = match->kind().lendsCar;
    // Sets the local index and the stored one together, so that the checks below and whatever
    // reads LocalDB::curCarIdx mean the lent car.
    if (testDrive && match->needCarIdx >= 0) LocalDB::updateCurCarIdx(carIdx = match->needCarIdx);
    updateCurCar(carIdx, false, false, false);
    const XGameConfigs::Car* car = catalogue::carAt(carIdx);
    if (!car) return;

    // Too weak, or not admitted: another car, or an upgrade, is recommended.
    const auto need = static_cast<float>(XGlobal::getMatchPerformance(XGlobal::curBigLv, XGlobal::curSubLv));
    const bool fits = admits(*match, carIdx);
    Offer offer;
    // A shortfall of up to 10 is let pass: for a need of 300, a car with 290 races without an
    // offer, while one with 289 gets here.
    if (!fits || need > realPerformance(carIdx) + 10) {
        // If upgrades can bring this car up to the need, no other car is looked for; recomendCar
        // then stays -1 and the offer is about upgrading.
        const bool upgradeHelps = fits && need <= XGlobal::CalcCarMaxPerformance(carIdx);
        const XGameConfigs::Car* other = upgradeHelps ? nullptr : XGlobal::GetRecommendCar(*match, need);
        // An admitted car is not recommended in place of itself. The offer then keeps the type
        // None, and the race starts without a tip.
        if (other && !(fits && other == car)) offer.recomendCar = XGlobal::getCarIdx(*other);
        if (upgradeHelps || offer.recomendCar >= 0) {
            offer.type =
                fits ? RecommendCarTip::RecommendCarType::PerformanceLow : RecommendCarTip::RecommendCarType::CarNotSuitable;
            // A weak car may still race, so its offer carries the start as an action. The view is
            // tested when the action runs, because it may be gone by the time the player answers.
            if (fits)
                offer.continueAction = [view = Ref<CarView>(this)] {
                    if (view) view->StartRacing();
                };
            else
                offer.match = match;
        }
    }

    UIManager* windows = UIManager::Instance();
    if (car->standard.empty()) { // NOT BUILT YET: the tip that fetches the cars of its class
        Log::error("the model of " + car->name + " is not on this device");
        return;
    }
    if (!testDrive && !LocalDB::isCarUnlocked(carIdx, car->name)) {
        if (windows) windows->ShowUI(UIScreen::Garage);
        return;
    }
    LocalDB::updateCurCarIdx(carIdx);

    const bool repairing = LocalDB::getCarStartMaintainTime(car->name) > 0;
    // A start time above 0 means that a repair has begun, and then only its completion counts;
    // without one, the wear decides.
    if (repairing ? !XGlobal::isCarMaintainComplete(carIdx) : XGlobal::CheckCarMustMaintain(carIdx)) {
        if (hasWindow(nameOf(UIPopup::Maintain))) {
            windows->ShowUI(UIPopup::Maintain);
            return;
        }
        LocalDB::updateCarReducedMaintainNum(car->name, -100); // NOT BUILT YET: until the workshop opens repairs are free
    }

    if (!XGlobal::CheckSceneHasDownloaded(match->scene)) { // NOT BUILT YET: the tip that fetches the track
        Log::error("sceneABName is  Null!!!!" + match->scene);
        return;
    }
    curCarIdx = carIdx;
    LocalDB::updateCurCarIdx(carIdx);
    // Where the tip has no window, a car that is merely weak races at once, while one that is not
    // admitted gets a notice and stays in the garage.
    if (offer.type != RecommendCarTip::RecommendCarType::None && hasWindow(nameOf(UITip::RecommendCarTip)))
        windows->ShowUI(UITip::RecommendCarTip, offer);
    else if (offer.type == RecommendCarTip::RecommendCarType::CarNotSuitable)
        NoticeManager::SetNotice(UINoticeType::Normal, XGlobal::getMatchLimitCarInfo(*match));
    else
        StartRacing();
}

// Goes straight to the track: neither the checks of OnRaceNow nor the counting in StartRacing
// apply, and the start is reported under fixed names.
void CarView::startGuideRace() {
    XGameConfigs::Match* match = XGlobal::guideMatch;
    if (!match) return;
    XGlobal::curCfgMatch = match;
    if (match->needCarIdx > 0) LocalDB::updateCurCarIdx(match->needCarIdx);
    XGlobal::TrackLevel_Start_Pim("10001", "guide");
    XGlobal::LoadGameLevel(match->scene);
}

// NOT BUILT YET: reports of event races.
void CarView::StartRacing() {
    // Read again from XGlobal instead of being passed in, since the tip's action may call this
    // long after OnRaceNow has returned.
    const Match* match = XGlobal::curCfgMatch;
    if (!match) return;
    const int chapter = XGlobal::curBigLv, race = XGlobal::curSubLv;
    XGlobal::curlv = XGlobal::careerRaceNumber();
    const std::string number = std::to_string(XGlobal::curlv + 1);
    // Races count from 0 in the code and from 1 in reports, while the chapter goes out unchanged:
    // chapter 2, race 0 is reported as "2_1".
    XGlobal::TrackLevel_Start_Pim(number, fmt::format("{}_{}", chapter, race + 1));
    XGlobal::TrackEvent_Firebase("player_level");
    if (!LocalDB::hasInnerGameForceGuide) XGlobal::TrackEvent_Career_Action("start");
    XGlobal::reportSecondDay("career_level_" + number + "_start");

    XGlobal::curFreeTrialCarIdx = -1;
    const std::string car = XGlobal::getCurCarName();
    std::string label = car;
    std::erase(label, ' ');
    XGlobal::TrackEvent_Pim("prop", "car", label);
    LocalDB::updatePlayGameCount();
    XGlobal::TrackEvent_Car(LocalDB::curCarIdx, car, "Play", 1);
    // Saved before the level loads, so that the raised game count and the chosen car are handed to
    // the store first.
    LocalDB::save();
    XGlobal::LoadGameLevel(match->scene);
    MsgFacade::removeMediator(this); // nothing more reaches the garage's car
}
