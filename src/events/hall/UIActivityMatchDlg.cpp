/*
 * Runs the screen of a series of matches from opening to the start of a race. takeSeries fetches
 * the running series and its current match, rebuild then draws levels, buttons and cars from them,
 * and StartRacing fills RaceState and sends RaceNow. Most methods use curActivityMatchData
 * unchecked, so the entry points test match_ or takeSeries first. The wins and losses last shown
 * are kept in the series itself, which lets the screen open with the old counts and then animate
 * the change. RefreshUI decides buttons by the series alone; UpdateRaceBtnState then narrows them
 * by the state of the current car.
 */
#include "events/hall/UIActivityMatchDlg.h"

#include <algorithm>

#include <fmt/format.h>

#include "content/ContentState.h"
#include "core/AudioPlayer.h"
#include "core/GameSounds.h"
#include "core/LocalDB.h"
#include "core/XUser.h"
#include "core/config/XGamePrefabs.h"
#include "core/services/Analytics.h"
#include "economy/shop/ShopDlg.h"
#include "engine/Describe.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "events/EventState.h"
#include "events/LadderRewards.h"
#include "events/hall/ActivityMatchRewardGoodIntro.h"
#include "events/hall/ActivityMatchRewardItem.h"
#include "garage/GarageState.h"
#include "garage/career/RaceLooks.h"
#include "garage/showroom/CarView.h"
#include "race/RaceState.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(UIActivityMatchDlg);

using Strength = RaceState::AiType;

void UIActivityMatchDlg::describe(Describe& d) {
    using A = UIActivityMatchDlg;
    BaseUI::describe(d);
    d.field("rewardItemContent", &A::rewardItemContent)
        .field("progressBarRect", &A::progressBarRect)
        .field("winCountTxt", &A::winCountTxt)
        .field("winCountProgressTxt", &A::winCountProgressTxt)
        .field("matchTypeTxtLoc", &A::matchTypeTxtLoc)
        .field("needTxt", &A::needTxt)
        .field("winCountTxtAnimator", &A::winCountTxtAnimator)
        .field("trackImg", &A::trackImg)
        .field("joinBtnContent", &A::joinBtnContent)
        .field("playBtnContent", &A::playBtnContent)
        .field("startRacingBtn", &A::startRacingBtn)
        .field("replayBtn", &A::replayBtn)
        .field("joinFreeBtnTrans", &A::joinFreeBtnTrans)
        .field("joinDiamondBtnTrans", &A::joinDiamondBtnTrans)
        .field("joinDiamond_BlackBtnTrans", &A::joinDiamond_BlackBtnTrans)
        .field("joinVipBtnTrans", &A::joinVipBtnTrans)
        .field("buyCarBtn", &A::buyCarBtn)
        .field("completeBtn", &A::completeBtn)
        .field("failedFlagContent", &A::failedFlagContent)
        .field("carItemContent", &A::carItemContent)
        .field("noCarFlag", &A::noCarFlag)
        .field("btnGotoTxtObj", &A::btnGotoTxtObj)
        .field("btnMaintainTxtObj", &A::btnMaintainTxtObj)
        .field("btnMaintainingTxtObj", &A::btnMaintainingTxtObj)
        .handler("OnClick", &A::OnClick);
}

// --- coming and going

bool UIActivityMatchDlg::takeSeries() {
    // The series and the match are taken together, because match_ comes out of this very series
    // and must not outlive a change of it. A null match, whether from no series or from one
    // without a current match, makes the result false.
    curActivityMatchData = EventState::activityMatchData;
    match_ = curActivityMatchData ? curActivityMatchData->GetCurMatch() : nullptr;
    return match_;
}

void UIActivityMatchDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    // Without a series nothing below may run, since all of it reads curActivityMatchData.
    // BaseUI::show has already run by then, so leave() has an open window to close.
    if (!takeSeries()) return leave();
    // Makes the next RefreshCars pick a car and scroll to it, as on the first opening; the later
    // refreshes keep what the player picked.
    carChosen_ = false;
    if (AudioPlayer* player = AudioPlayer::Instance()) player->playMusic(std::string(nameOf(GameSounds::GarageMusic::xuanguan)));
    rebuild();
    if (curActivityMatchData->CheckNeedBuyReplay() && curActivityMatchData->CheckActivityMatchFailedDotiingState())
        curActivityMatchData->FailedDotting();
    // The counters are refreshed here and not in rebuild(), because they start timers and mark the
    // counts as shown. Regaining focus therefore redraws the ladder without running these
    // animations.
    RefreshWinCountUI();
    RefreshFailedFlag();
    AnalyticsState::TrackEvent_Firebase("pvp_3rdPage_Activity_9levels");
}

// Without a ladder the player chooses anew, once this window has come up.
void UIActivityMatchDlg::leave() {
    // The window may have been closed before the timer fires, and then the event selection must
    // not pop up, hence the test of isShow.
    tween::timer(this, 0, [this] {
        if (!isShow) return;
        onBack();
        UIManager::Instance()->ShowUI(UIScreen::EventSelect);
    });
}

void UIActivityMatchDlg::GainFocus() {
    BaseUI::GainFocus();
    // The window can gain focus while leave() is still pending; there is nothing to draw then.
    if (!match_) return;
    rebuild();
}
void UIActivityMatchDlg::Occupied(const std::string& name) {
    BaseUI::Occupied(name);
    // Hides just the first child of the window's object, and ReleaseOccupied shows the same child
    // again, so both depend on the content staying at index 0.
    parts::show(object()->child(0), false);
}
void UIActivityMatchDlg::ReleaseOccupied() {
    BaseUI::ReleaseOccupied();
    parts::show(object()->child(0), true);
}

bool UIActivityMatchDlg::CanBack() {
    // An open reward intro takes the back press for itself: it is switched and the window stays.
    // At most one intro is handled per press, and the window may close once none is active.
    for (const ActivityMatchRewardItem* item : items)
        if (item->goodIntro && item->goodIntro->active) {
            item->goodIntro->switchState();
            return false;
        }
    return true;
}

void UIActivityMatchDlg::handleMsg(MsgType msgId, const MsgBody&, const Action&, const Action&) {
    // After a failed takeSeries match_ is null, so further messages are ignored until show() finds
    // a series again.
    if (!isShow || !match_) return;
    // New data may bring another series object, so both pointers are taken anew before drawing. If
    // the series is gone the screen closes instead.
    if (msgId == MsgType::GetExtraDataSuccess) takeSeries() ? rebuild() : leave();
    if (msgId == MsgType::PreDownloadComplete || msgId == MsgType::CarRangeABDownloadComplete) RefreshCars();
}

void UIActivityMatchDlg::rebuild() {
    // RefreshUI comes before RefreshCars, because it shows the start button without looking at the
    // car, and the car checks must be able to hide it afterwards.
    RefreshLadder();
    RefreshUI();
    RefreshCars();
    Focus::main({joinVipBtnTrans, startRacingBtn, buyCarBtn});
}

// --- the levels

void UIActivityMatchDlg::RefreshLadder() {
    const auto& levels = curActivityMatchData->activityLevels;
    const SceneObject* original = XGamePrefabs::instance ? XGamePrefabs::instance->ActivityMatchRewardItem.get() : nullptr;
    // Items are a pool that only grows. A series with fewer levels hides the surplus below, and a
    // later, longer one uses it again.
    while (original && rewardItemContent && items.size() < levels.size())
        items.emplace_back(clone(original, rewardItemContent->object())->get<ActivityMatchRewardItem>());
    for (std::size_t i = 0; i < items.size(); ++i) {
        items[i]->object()->setActive(i < levels.size());
        if (i >= levels.size()) continue;
        auto* place = items[i]->object()->get<RectTransform>();
        // Spreads the levels evenly with 50 units free at both ends. With content 1300 wide and
        // items 200 wide the room is 1000, so three levels lie at x = 150, 650 and 1150. A single
        // level gets share 0, which also avoids a division by zero.
        const float width = items[0]->object()->get<RectTransform>()->width(), room = rewardItemContent->width() - 100 - width;
        const float share = levels.size() > 1 ? static_cast<float>(i) / static_cast<float>(levels.size() - 1) : 0;
        place->setAnchoredPosition({width / 2 + 50 + room * share, place->anchoredPosition().y});
        items[i]->Init(curActivityMatchData, levels[i], static_cast<int>(i));
        RectTransform* intro = items[i]->goodIntro ? items[i]->goodIntro->panel() : nullptr;
        if (!intro) continue;
        // Moves the intro left by as much as it would stick out on the right, plus a margin of 10.
        // In content 1300 wide, an intro 400 wide at x = 1150 gives 1150 + 200 + 10 - 1300 = 60
        // and is set to -60; at x = 150 the value is negative and it stays at 0.
        const float beyond = place->anchoredPosition().x + intro->width() / 2 + 10 - rewardItemContent->width(); // of the screen
        intro->setAnchoredPosition({std::min(0.0f, -beyond), intro->anchoredPosition().y});
    }
}

void UIActivityMatchDlg::RefreshWinCountUI() {
    // The old count must be read before UpdateWinCount_Show overwrites it. Since the new one is
    // stored at once and not after the animation, a second call finds both equal and does not
    // animate again.
    const int shown = curActivityMatchData->GetWinCount_Show(), wins = curActivityMatchData->GetWinCount();
    curActivityMatchData->UpdateWinCount_Show(wins);
    parts::write(winCountTxt, std::to_string(shown));
    if (shown < wins) {
        tween::timer(this, 0.5f, [this] {
            if (winCountTxtAnimator) winCountTxtAnimator->play("WinNum_In");
        });
        // The number changes 0.6 seconds after the animation has started, so the old count is
        // still seen at its beginning. The count is read again at that time, not captured here.
        tween::timer(this, 1.1f, [this] { showWins(); });
    } else
        showWins();
    tween::timer(this, 0.02f, [this] { showProgress(); });
}
void UIActivityMatchDlg::showWins() { parts::write(winCountTxt, std::to_string(curActivityMatchData->GetWinCount())); }

// The bar ends at the item of the last level won, so it relies on the positions RefreshLadder has
// set: with items at 150, 650 and 1150, two wins give a width of 650. No wins, or more wins than
// items, give 0 and hide the bar, unless the series is complete, which fills the whole road.
void UIActivityMatchDlg::showProgress() {
    const RectTransform* road = progressBarRect ? progressBarRect->parentRect() : nullptr;
    if (!road) return;
    const int wins = curActivityMatchData->GetWinCount();
    const bool onLevel = wins >= 1 && wins <= static_cast<int>(items.size());
    float width = onLevel ? items[static_cast<std::size_t>(wins) - 1]->object()->get<RectTransform>()->anchoredPosition().x : 0;
    if (curActivityMatchData->CheckActivityIsComplete()) width = road->width();
    progressBarRect->setWidth(width);
    progressBarRect->object()->setActive(width > 0);
}

// --- lost races

void UIActivityMatchDlg::RefreshFailedFlag() {
    // Draws the losses already known to the player first and leaves new ones to showLosses. With 1
    // shown and 2 lost, one mark is there at once and the second follows after 0.6 seconds.
    const int shown = curActivityMatchData->GetFailedCount_Show(), losses = curActivityMatchData->GetFailedCount();
    for (int i = 0; failedFlagContent && i < static_cast<int>(failedFlagContent->children().size()); ++i)
        parts::show(failedFlagContent->child(i)->child(0), i < shown);
    if (shown >= losses) return;
    curActivityMatchData->UpdateFailedCount_Show(losses);
    tween::timer(this, 0.6f, [this] { showLosses(); });
}

void UIActivityMatchDlg::showLosses() {
    const int losses = curActivityMatchData->GetFailedCount();
    for (int i = 0; failedFlagContent && i < static_cast<int>(failedFlagContent->children().size()); ++i) {
        SceneObject* mark = failedFlagContent->child(i)->child(0);
        // Must be read before setActive below: a mark counts as new only while it is still hidden,
        // and marks already visible do not play their animation again.
        const bool isNew = i < losses && !mark->activeSelf();
        mark->setActive(i < losses);
        if (auto* animator = isNew ? mark->get<Animator>() : nullptr) animator->play("X_In");
    }
}

// --- the coming race, and the way to it

void UIActivityMatchDlg::RefreshUI() {
    ActivityMatchData& series = *curActivityMatchData;
    // A free entry goes before a paid one: when the series is both free and stopped, the free
    // button shows and the diamond button does not. A complete series hides the join content
    // whatever the other two say, and shows the play content with the complete button.
    const bool free = series.CheckFreePlayState(), stopped = series.CheckNeedBuyReplay(),
               complete = series.CheckActivityIsComplete();
    if (matchTypeTxtLoc) {
        matchTypeTxtLoc->setTerm(match_->kind().nameTerm);
        matchTypeTxtLoc->object()->parent()->setActive(!complete);
    }
    raceLooks::showTrack(trackImg, *match_, false);
    parts::show(joinBtnContent, !complete && (stopped || free));
    parts::show(playBtnContent, complete || (!stopped && !free));
    parts::show(joinFreeBtnTrans, free);
    parts::show(joinVipBtnTrans, stopped || free);
    parts::show(joinDiamond_BlackBtnTrans, stopped && !free);
    parts::show(joinDiamondBtnTrans, false);
    for (const SceneObject* price : {joinDiamondBtnTrans.get(), joinDiamond_BlackBtnTrans.get()})
        parts::write(price, "Num_Text", std::to_string(series.replayDiamond));
    parts::write(winCountProgressTxt, fmt::format("{}/{}", series.GetWinCount(), series.activityLevels.size()));
    // Provisional, as the car is not considered here. UpdateRaceBtnState must run afterwards, or
    // the button would show for a car that is not owned, lacks its model or needs maintenance.
    parts::show(startRacingBtn, !complete && !stopped);
    parts::show(completeBtn, complete);
}

static bool lacksModel(const XGameConfigs::Car& car) { return car.standard.empty() || car.lowpoly.empty(); }
static float realPerformance(int carIdx) {
    // The properties are recalculated before each reading, so upgrades made since the last call
    // count in the result.
    XUser::CarData& data = XUser::instance->GetCarData(carIdx);
    data.updateCarProperty();
    return data.Performance();
}

// Decides what the current car allows, checking in a fixed order: the series must be open, the car
// owned, its model present, and its maintenance in order. If all hold, the start button shows;
// otherwise the car button takes its place. The argument is not used, so both overloads act alike.
void UIActivityMatchDlg::UpdateRaceBtnState(bool) {
    const int carIdx = LocalDB::curCarIdx;
    const XGameConfigs::Car* car = catalogue::carAt(carIdx);
    if (!car || !match_) return;
    const float need = needPerformance();
    RaceState::curCarPerformance = realPerformance(carIdx);
    RaceState::curCarMaxPerformance = GarageState::CalcCarMaxPerformance(carIdx);
    parts::write(needTxt, fmt::format("{}", need));
    if (needTxt) needTxt->color = raceLooks::strengthColor(RaceState::curCarPerformance, need);

    const bool blocked = curActivityMatchData->CheckNeedBuyReplay() || curActivityMatchData->CheckActivityIsComplete();
    const bool owned = GarageState::mayRace(carIdx), missing = lacksModel(*car),
               fit = GarageState::CheckCarCanUse_Maintain(carIdx);
    const bool started = LocalDB::getCarStartMaintainTime(car->name) > 0;
    const bool ready = !blocked && owned && !missing && fit;
    // Repair is offered only when it is the sole obstacle. A car that is not owned or has no model
    // gets the goto label even if it is worn, and openCar follows the same order when choosing the
    // window.
    const bool showsRepair = !blocked && owned && !missing && !fit;
    parts::show(startRacingBtn, ready);
    parts::show(buyCarBtn, !blocked && !ready);
    parts::show(btnMaintainTxtObj, showsRepair && !started);
    parts::show(btnMaintainingTxtObj, showsRepair && started);
    parts::show(btnGotoTxtObj, !blocked && !showsRepair);
    // The answer may come after the window has closed or gone, so the callback holds a Ref and
    // tests isShow. It also tests the model again: RefreshCars can lead back to this method, and
    // refreshing while the model is still missing would only repeat the request.
    if (missing && !car->abName.empty()) // it may be on this device already
        ContentState::checkCarRangeABExist(
            car->abName, {catalogue::carAt(carIdx)}, {}, {},
            [self = Ref<UIActivityMatchDlg>(this), car] {
                if (self && self->isShow && !lacksModel(*car)) self->RefreshCars();
            },
            false);
}

void UIActivityMatchDlg::OnClick(SceneObject* pressed) {
    const std::string& name = pressed->name;
    if (!match_) return;
    if (name == "Btn_JoinFree" || name == "Btn_JoinBPRree") {
        ladder::rejoin(*curActivityMatchData);
        curActivityMatchData->JoinActivity();
        // This order matters: RefreshUI sets the start button by the series, then
        // UpdateRaceBtnState corrects it for the car.
        RefreshUI();
        UpdateRaceBtnState();
        RefreshFailedFlag();
    } else if (name == "Btn_JoinDiamond" || name == "Button_replay")
        BuyReplay();
    else if (name == "Button_play" || name == "Button_Unlock")
        StartRacing();
    else if (name == "Btn_Car")
        openCar();
}

void UIActivityMatchDlg::BuyReplay() {
    // A failed purchase leads to the shop and leaves the screen as it was. Only after a successful
    // one are the numbers, buttons and loss marks brought up to date.
    if (!ladder::buyReplay(*curActivityMatchData))
        return UIManager::Instance()->ShowUI(UIPopup::Shop, ShopDlg::ShopTabState::NoDiamond);
    MsgFacade::sendMsg(MsgType::UpdateNums);
    RefreshUI();
    UpdateRaceBtnState();
    RefreshFailedFlag();
}

void UIActivityMatchDlg::StartRacing() {
    AnalyticsState::TrackEvent_Firebase("pvp_3rdPage_Activity_9levels_challenge");
    const float has = RaceState::curCarPerformance = realPerformance(LocalDB::curCarIdx), need = needPerformance();
    RaceState::curMatchNeedPerformance = need;
    // The opponent's strength follows the gap between need and car. For a need of 300, a car with
    // 300 or more meets Fool, one from 290 up to just under 300 meets Normal, and one with 289
    // meets Crazy.
    RaceState::curMatchAiType = has >= need ? Strength::Fool : need <= has + 10 ? Strength::Normal : Strength::Crazy;
    RaceState::eventRacing = false;
    RaceState::gameType = RaceState::GameType::Activity;
    MsgFacade::sendMsg(MsgType::RaceNow);
}

// --- cars

const XGameConfigs::Car* UIActivityMatchDlg::GetCarCfg(int itemIdx) const {
    return itemIdx >= 0 && itemIdx < static_cast<int>(canUseCarDataList.size())
               ? canUseCarDataList[static_cast<std::size_t>(itemIdx)]
               : nullptr;
}

// Allows the same shortfall of 10 that StartRacing still answers with Normal: for a need of 300, a
// car with 290 passes and one with 289 does not. Needing more power does not block the start
// button, it only affects which car is proposed.
bool UIActivityMatchDlg::CheckCarCanUse(const XGameConfigs::Car& car) const {
    const int carIdx = GarageState::getCarIdx(car);
    return !lacksModel(car) && LocalDB::isCarUnlocked(carIdx, car.name) && GarageState::CheckCarCanUse_Maintain(carIdx) &&
           realPerformance(carIdx) + 10 >= needPerformance();
}

// Keeps the current choice if it fits, otherwise takes the first car that does. If none fits, a
// chosen car that may race stays, and failing that the last in the list is taken. The list must
// not be empty, because end() - 1 is formed; RefreshCars returns before calling this on an empty
// one.
int UIActivityMatchDlg::GetCanSelectCarItemIdx() const {
    const XGameConfigs::Car* chosen = GetCarCfg(curSelectItemIdx);
    if (chosen && CheckCarCanUse(*chosen)) return curSelectItemIdx;
    const auto fits = std::ranges::find_if(canUseCarDataList, [this](const auto* car) { return CheckCarCanUse(*car); });
    // None is strong enough: the player's own car stays.
    if (fits == canUseCarDataList.end() && chosen && GarageState::mayRace(GarageState::getCarIdx(*chosen)))
        return curSelectItemIdx;
    return static_cast<int>(std::min(fits, canUseCarDataList.end() - 1) - canUseCarDataList.begin());
}

void UIActivityMatchDlg::RefreshCars() {
    canUseCarDataList.clear();
    // The series may name its cars; indices the catalogue does not know are dropped. If no car
    // remains, the cars from getCanUseCars are offered instead.
    for (int carIdx : curActivityMatchData->needCars)
        if (const XGameConfigs::Car* car = catalogue::carAt(carIdx)) canUseCarDataList.push_back(car);
    if (canUseCarDataList.empty())
        for (const XGameConfigs::Car* car : GarageState::getCanUseCars(nullptr, false, false, false))
            canUseCarDataList.push_back(car);

    const SceneObject* original = XGamePrefabs::instance ? XGamePrefabs::instance->uiMatchDetailCarItem.get() : nullptr;
    while (original && carItemContent && carItems.size() < canUseCarDataList.size())
        carItems.emplace_back(clone(original, carItemContent)->get<UIMatchDetailCarItem>());
    // Surplus cells from a longer list are also updated, as unused, so that they do not keep
    // showing an earlier car.
    for (std::size_t i = 0; i < carItems.size(); ++i) {
        const bool used = i < canUseCarDataList.size();
        carItems[i]->UpdateState(used, used ? GarageState::getCarIdx(*canUseCarDataList[i]) : 0, static_cast<int>(i), this, true);
    }
    parts::show(noCarFlag, canUseCarDataList.empty());
    if (canUseCarDataList.empty()) return UpdateRaceBtnState();
    // Compares pointers, which works for needCars because those entries come from the same carAt
    // lookup. The player's car becomes the current choice first, so GetCanSelectCarItemIdx prefers
    // it on opening.
    const auto own = std::ranges::find(canUseCarDataList, catalogue::carAt(LocalDB::curCarIdx)); // as chosen before
    if (own != canUseCarDataList.end()) curSelectItemIdx = static_cast<int>(own - canUseCarDataList.begin());
    // On later refreshes the player's car is kept without asking whether it fits, so a finished
    // download or regained focus neither switches the car nor scrolls the list. Only if it is no
    // longer in the list is a new one chosen.
    if (carChosen_ && own != canUseCarDataList.end()) return SelectItem(curSelectItemIdx);
    carChosen_ = true;
    SelectItem(GetCanSelectCarItemIdx());
    scrollToCar();
}

void UIActivityMatchDlg::scrollToCar() {
    const auto chosen = static_cast<std::size_t>(curSelectItemIdx);
    Canvas::updateAll(); // the card's place is needed now
    auto* card = chosen < carItems.size() ? carItems[chosen]->object()->get<RectTransform>() : nullptr;
    if (auto* list = card ? card->object()->getInParents<ScrollRect>() : nullptr) list->scrollTo(*card);
}

void UIActivityMatchDlg::SelectItem(int idx) {
    curSelectItemIdx = idx;
    // Every cell is told, not just the chosen one, so that the former choice loses its mark.
    for (int i = 0; UIMatchDetailCarItem * cell : carItems) cell->UpdateSelectState(i++ == idx);
}

// To what the chosen car lacks.
void UIActivityMatchDlg::openCar() {
    const int carIdx = LocalDB::curCarIdx;
    const XGameConfigs::Car* car = catalogue::carAt(carIdx);
    if (!car) return;
    // The showroom is set to this car before either window opens.
    if (CarView* view = CarView::Instance()) view->updateCurCar(carIdx, false, false, false);
    const bool worn = GarageState::mayRace(carIdx) && !lacksModel(*car) && !GarageState::CheckCarCanUse_Maintain(carIdx);
    if (worn)
        UIManager::Instance()->ShowUI(UIPopup::Maintain);
    else
        UIManager::Instance()->ShowUI(UIScreen::Garage, carIdx);
}
