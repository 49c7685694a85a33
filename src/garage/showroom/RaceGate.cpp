// From the garage into a race.

#include <fmt/format.h>

#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/XGlobal.h"
#include "core/XUser.h"
#include "core/config/CarCatalogue.h"
#include "engine/Log.h"
#include "garage/career/RecommendCarTip.h"
#include "garage/showroom/CarView.h"
#include "garage/windows/CarABPanel.h"
#include "garage/windows/DownloadABDlg.h"
#include "online/ParsePlayer.h"
#include "ui/UIManager.h"

using Match = XGameConfigs::Match;
using Offer = RecommendCarTip::RecommendCarTipData;

namespace {

float realPerformance(int carIdx) {
    // The reference leads to the player's own record, which is recalculated first so that
    // Performance() takes in the parts fitted by now.
    XUser::CarData& data = XUser::instance->GetCarData(carIdx);
    data.updateCarProperty();
    return data.Performance();
}

bool admits(const Match& match, int carIdx) {
    // A match that names a car takes no other, and its class is then not looked at. Class None
    // admits every car.
    if (match.needCarIdx >= 0) return carIdx == match.needCarIdx;
    return match.needCarRange == XGameConfigs::CarRange::None ||
           XUser::instance->GetCarData(carIdx).carRange == match.needCarRange;
}

enum class Place { Career, Event, Activity };

Place placeOfRace() {
    // eventRacing goes first, so gameType has no say while it is set.
    if (XGlobal::eventRacing) return Place::Event;
    return XGlobal::gameType == XGlobal::GameType::Activity ? Place::Activity : Place::Career;
}

void reportRefusal(const char* event, const char* activity) { // the career reports none
    const Place place = placeOfRace();
    // An empty name means that events report nothing for this refusal, as with a car in need of
    // repair.
    if (place == Place::Event && *event) XGlobal::TrackEvent_Firebase(event);
    if (place == Place::Activity) XGlobal::TrackEvent_Firebase(activity);
}

// Finds the match from the global choice of event, activity or career. The result points into the
// configuration's lists, so it holds as long as these are not rebuilt.
Match* chosenMatch() {
    Match* match = nullptr;
    auto entry = [](auto& list, int idx) -> Match* {
        return idx >= 0 && idx < static_cast<int>(list.size()) ? &list[static_cast<std::size_t>(idx)] : nullptr;
    };
    if (XGlobal::eventRacing) {
        if (auto* season = XGameConfigs::season(); season && XGlobal::eventType == XGlobal::EventType::BattlePassEvent)
            match = entry(season->eventMatches, XGlobal::curEventMatchIdx);
        else if (XGlobal::eventType == XGlobal::EventType::Casino)
            match = entry(XGlobal::casinoMatchList, XGlobal::curCasinoIdx);
    } else if (XGlobal::gameType == XGlobal::GameType::Activity && XGlobal::activityMatchData)
        match = XGlobal::activityMatchData->GetCurMatch();
    // When an event or activity yields no match, for instance by an index past the end of its
    // list, the career takes over. Both flags are reset with it, so placeOfRace() must be asked
    // after this function.
    if (match) return match;
    XGlobal::eventRacing = false;
    XGlobal::gameType = XGlobal::GameType::Normal;
    return XGlobal::careerMatch();
}

// What to say of a car that is too weak or not admitted: upgrade it, or take another one. Type None: nothing.
Offer adviceFor(const Match& match, int carIdx, float need) {
    Offer offer;
    const bool fits = admits(match, carIdx);
    // Ten points of weakness are forgiven: for a need of 500, a car with 490 passes and one with
    // 489 gets advice.
    if (fits && need <= realPerformance(carIdx) + 10) return offer;
    offer.strength = realPerformance(carIdx), offer.strengthAsked = need;
    // Upgrading is advised for an admitted car that the player owns and whose best possible
    // performance reaches the need. Otherwise another car is looked for.
    const bool upgradeHelps = fits && XGlobal::ownsCurCar() && need <= XGlobal::CalcCarMaxPerformance(carIdx);
    const XGameConfigs::Car* other = upgradeHelps ? nullptr : XGlobal::GetRecommendCar(match, need);
    // Recommending the car that the player already sits in would be no help, so that result is
    // dropped if the car is admitted.
    if (other && !(fits && XGlobal::getCarIdx(*other) == carIdx)) offer.recomendCar = XGlobal::getCarIdx(*other);
    // An admitted car that is too weak, with neither remedy at hand, keeps type None, and the race
    // starts without a tip.
    if (upgradeHelps || offer.recomendCar >= 0)
        offer.type = fits ? RecommendCarTip::RecommendCarType::PerformanceLow : RecommendCarTip::RecommendCarType::CarNotSuitable;
    if (!fits) offer.match = &match;
    return offer;
}

} // namespace

Task CarView::rearm() {
    // Real seconds, so the wait does not depend on the game's own clock.
    co_await realSeconds(0.5f);
    startRace = false;
}

void CarView::OnRaceNow() {
    UIManager* windows = UIManager::Instance();
    if (startRace || !XUser::instance || !windows) return;
    // Further taps are ignored for half a second, whether this one leads to a race, a window or
    // nothing.
    startRace = true;
    run(rearm());

    // Stored globally as well, because StartRacing() reads it from there, perhaps much later from
    // the tip's button.
    Match* match = XGlobal::curCfgMatch = chosenMatch();
    if (!match) return;
    const bool career = placeOfRace() == Place::Career, lent = career && match->kind().lendsCar;
    if (lent && match->needCarIdx >= 0) XGlobal::lendCar(match->needCarIdx);
    const int carIdx = LocalDB::curCarIdx;
    // Not forced, so a car that already stands there is left as it is.
    updateCurCar(carIdx, false, false, false);
    const XGameConfigs::Car* car = catalogue::carAt(carIdx);
    if (!car) return;
    // Outside the career the need is 0, so there the advice turns on whether the car is admitted.
    const int need = career ? XGlobal::getMatchPerformance(XGlobal::curBigLv, XGlobal::curSubLv) : 0;
    // Worked out here but shown last: a missing model, a locked car, a due repair and a missing
    // track each end the call before it.
    Offer offer = adviceFor(*match, carIdx, static_cast<float>(need));

    if (car->standard.empty()) {
        reportRefusal("pvp_3rdPage_BP_match_racing_cardownload", "pvp_3rdPage_Activity_9levels_cardownload");
        CarABPanel::offerDownload(*car);
        return;
    }
    // One of three is enough to go on: the match lends the car, the player may race it, or a test
    // drive is allowed.
    if (!lent && !XGlobal::mayRace(carIdx) && !XGlobal::canTestDrive) {
        reportRefusal("pvp_3rdPage_BP_match_racing_carlocked", "pvp_3rdPage_Activity_9levels_carlocked");
        return windows->ShowUI(UIScreen::Garage, carIdx);
    }
    XGlobal::lendCar(carIdx);

    if (!XGlobal::CheckCarCanUse_Maintain(carIdx)) {
        reportRefusal("", "pvp_3rdPage_Activity_9levels_carrepair");
        return windows->ShowUI(UIPopup::Maintain);
    }

    if (!XGlobal::CheckSceneHasDownloaded(match->scene)) {
        const std::string* bundle = XGameConfigs::instance->getSceneABName(match->scene);
        if (!bundle || bundle->empty()) return Log::error("sceneABName is  Null!!!!" + match->scene);
        // The match goes along with the bundle's name, so the download window knows which race it
        // is for.
        return windows->ShowUI(UITip::AssetBundleTip, DownloadABDlg::DownloadData{{*bundle}, match});
    }
    curCarIdx = carIdx;
    XGlobal::lendCar(carIdx);
    if (offer.type == RecommendCarTip::RecommendCarType::None) return StartRacing();
    // A weak car may race all the same, so the tip gets an action to go on. A car that is not
    // admitted gets none.
    if (offer.type == RecommendCarTip::RecommendCarType::PerformanceLow)
        offer.continueAction = [view = Ref<CarView>(this)] {
            if (view) view->StartRacing();
        };
    windows->ShowUI(UITip::RecommendCarTip, offer);
}

// Goes straight to the track without the checks of OnRaceNow(). Without a guide match the garage
// opens instead.
void CarView::startGuideRace() {
    XGameConfigs::Match* match = XGlobal::guideMatch;
    if (!match) return UIManager::Instance()->ShowUI(UIScreen::Garage);
    XGlobal::curCfgMatch = match;
    if (match->needCarIdx > 0) XGlobal::lendCar(match->needCarIdx);
    XGlobal::TrackLevel_Start_Pim("10001", "guide");
    XGlobal::LoadGameLevel(match->scene);
}

static void reportEventStart() {
    XGlobal::TrackEvent_Pim("event", "event_1", "EventRacing");
    if (XGlobal::opponentPlayer) {
        XGlobal::TrackEvent_Pim("event", "event_1", XGlobal::opponentPlayer->isRevenge ? "RevengeRacing" : "ChallengeRacing");
        if (XGlobal::eventType == XGlobal::EventType::Casino)
            XGlobal::TrackLevel_Start_Pim(std::to_string(XGlobal::curCasinoIdx + 20000),
                                          "casino" + std::to_string(XGlobal::curCasinoIdx));
    }
    XGlobal::TrackEvent_Firebase("player_pvp");
    XGlobal::reportSecondDay("BP_level_" + std::to_string(XGlobal::getEventTotalLevel(XGlobal::seasonScore(), false)));
}

static void reportCareerStart() {
    // curlv and curSubLv count from 0, the reports from 1: curlv 4 gives "5", and curBigLv 1 with
    // curSubLv 4 gives "1_5". StartRacing() has to set curlv before this runs.
    const std::string number = std::to_string(XGlobal::curlv + 1);
    XGlobal::TrackLevel_Start_Pim(number, fmt::format("{}_{}", XGlobal::curBigLv, XGlobal::curSubLv + 1));
    XGlobal::TrackEvent_Firebase("player_level");
    if (!LocalDB::hasInnerGameForceGuide) XGlobal::TrackEvent_Career_Action("start");
    XGlobal::reportSecondDay("career_level_" + number + "_start");
}

// Called by OnRaceNow() at once or later by the tip's action, with the match left in curCfgMatch.
// It checks nothing again beyond that the match is there.
void CarView::StartRacing() {
    const Match* match = XGlobal::curCfgMatch;
    if (!match) return;
    // Event races have no career number and are marked by -1. The reports below read this value,
    // so it is set before them.
    XGlobal::curlv = XGlobal::eventRacing ? -1 : XGlobal::careerRaceNumber();
    // An opponent is an equal, whichever career race was looked at before.
    if (XGlobal::eventRacing) XGlobal::curMatchAiType = XGlobal::AiType::Normal;
    XGlobal::eventRacing ? reportEventStart() : reportCareerStart();

    XGlobal::curFreeTrialCarIdx = -1;
    const std::string car = XGlobal::getCurCarName();
    std::string label = car;
    // One report takes the name without blanks, so "Red Fox" would become "RedFox"; the car report
    // below gets it unchanged.
    std::erase(label, ' ');
    XGlobal::TrackEvent_Pim("prop", "car", label);
    LocalDB::updatePlayGameCount();
    XGlobal::TrackEvent_Car(LocalDB::curCarIdx, car, "Play", 1);
    // Saved before the level loads, so the raised play count is kept even if the race is never
    // finished.
    LocalDB::save();
    XGlobal::LoadGameLevel(match->scene);
    MsgFacade::removeMediator(this); // nothing more reaches the garage's car
}
