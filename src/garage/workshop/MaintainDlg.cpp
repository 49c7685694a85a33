/*
 * Runs the pop-up in which the current car is repaired, both in the garage and after a race.
 * show() picks one of three looks from the car's wear and the state of its repair: idle, running
 * or done. While a repair runs, frame() counts the time down and reprices the diamond finish; the
 * countdown, a message or a diamond purchase then leads to repairComplete(), which settles the
 * repair and shows the done look. The lasting state sits in repairs; the times held here are a
 * copy for display and are read anew on opening and on resuming. inRace() switches the parts that
 * differ between the two places.
 */
#include "garage/workshop/MaintainDlg.h"

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/config/XGameConfigs.h"
#include "core/config/XGamePrefabs.h"
#include "core/helpers/Amount.h"
#include "core/helpers/Tools.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "economy/RewardVideos.h"
#include "economy/Spending.h"
#include "economy/shop/ShopDlg.h"
#include "engine/Clock.h"
#include "engine/Engine.h"
#include "engine/Layers.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "garage/Repairs.h"
#include "garage/showroom/CarRenderHelper.h"
#include "garage/showroom/CarView.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "tutorial/TutorialState.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/ButtonEx.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UIProgressBar.h"

REGISTER_COMPONENT(MaintainDlg);

void MaintainDlg::describe(Describe& d) {
    using M = MaintainDlg;
    BasePopupUI::describe(d);
    describeFigures<M>(d);
    d.field("repairBtn", &M::repairBtn)
        .field("instantRepairBtn", &M::instantRepairBtn)
        .field("finishBtn", &M::finishBtn)
        .field("uiProgressBar", &M::uiProgressBar)
        .field("maintainTime", &M::maintainTime)
        .field("gold", &M::gold)
        .field("diamond", &M::diamond)
        .field("freeRepairBtn", &M::freeRepairBtn)
        .field("showGirlObj", &M::showGirlObj)
        .field("needRepairFlag", &M::needRepairFlag)
        .field("notNeedRepairFlag", &M::notNeedRepairFlag)
        .field("repairingFlag", &M::repairingFlag)
        .field("carRenderHelper", &M::carRenderHelper)
        .handler("onInstantRepair", &M::onInstantRepair)
        .handler("onGoldRepair", &M::onGoldRepair)
        .handler("onDiamondRepair", &M::onDiamondRepair)
        .handler("onVedioRepair", &M::onVedioRepair)
        .handler("onNext", &M::onNext)
        .handler("onGoUpgradeClick", &M::onGoUpgradeClick)
        .handler("OnReplay", &M::OnReplay);
}

namespace {

// Asked afresh at each use, so the dialog follows a change of the current car.
int car() { return LocalDB::curCarIdx; }
// Changes whether the control reacts, not whether it is seen. A null control or one without a
// Button is passed over.
void allow(SceneObject* control, bool state) {
    if (auto* button = control ? control->get<Button>() : nullptr) button->interactable = state;
}

} // namespace

// Both must exist; otherwise the dialog behaves as in the garage.
bool MaintainDlg::inRace() { return GameUI::instance && RaceScene::instance; }

// Paired with removeMediator() in destroyed(); in between, handleMsg() can be called even while
// the dialog is closed.
void MaintainDlg::registered() { MsgFacade::registorMediator(this); }

void MaintainDlg::created() {
    // The fill is handled as a share from 0 to 1 throughout.
    if (uiProgressBar) uiProgressBar->setMaxValue(1);
    if (diamond) diamondTxt = diamond->get<Text>("Num");
    // The countdown adds up frame times, which cannot be relied on across a stay in the
    // background, so on resuming the remaining time is taken from repairs again. The next frame
    // then shows it or completes the repair.
    lifecycle_ = Engine::onLifecycle([this](Engine::Lifecycle event) {
        if (event != Engine::Lifecycle::Resumed || !repairing) return;
        totalTime = repairs::duration(car());
        repairTime = repairs::remaining(car());
    });
}
void MaintainDlg::destroyed() {
    // The listener holds this, so it has to go before the dialog does.
    Engine::removeListener(lifecycle_);
    MsgFacade::removeMediator(this);
}

void MaintainDlg::handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) {
    // The body names the car; without one, -1 stands for the current car.
    if (msgId == MsgType::MaintainCarComplete)
        repairComplete(body.valueOr(-1));
    else if (msgId == MsgType::SetMainitainCarState)
        parts::show(carGo, body.valueOr(false));
}

// --- opening and closing

void MaintainDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    AnalyticsState::setUMPage(AnalyticsState::UM_PAGE::MaintainCar);
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    // The bar starts full and moveBar() lets it sink to the car's condition a moment later.
    curFillAmountValue = 1;
    if (uiProgressBar) uiProgressBar->setValueNoTween(1);
    // Hidden here because showIdle() does not touch it; showRunning() brings it back if a video
    // may end the repair.
    parts::show(freeRepairBtn, false);
    // Wear is asked first: an unworn car goes straight to the done look, whatever the repair state
    // says.
    if (repairs::wear(car()) <= 0)
        repairComplete(-1);
    else if (repairs::isRunning(car()))
        showRunning();
    else
        showIdle();
    after(0.05f, &MaintainDlg::moveBar);
    const auto guide = TutorialState::curDynamicGuideType;
    // The figure gives way during the two tutorial steps that deal with this dialog.
    parts::show(showGirlObj,
                guide != TutorialState::UIGuideType::MaintainOut && guide != TutorialState::UIGuideType::MaintainInner);
    if (inRace()) {
        updateCarProperty();
        showCarCopy(true);
    }
    MsgFacade::sendMsg(MsgType::SetCarRangeUIActive, false);
    MsgFacade::sendMsg(MsgType::SetCarArgumentActive, true);
    MsgFacade::sendMsg(MsgType::SetCarArgumentState, CarView::CarArgumentState::Upward);
    if (carRenderHelper) carRenderHelper->renderPlayersCar(car());
    // Undone in hide(), so the two calls have to stay a pair.
    CarView::makeRoom(true);
    nameMain();
}

void MaintainDlg::hide(const Action& hideCompleteEvent) {
    BasePopupUI::hide(hideCompleteEvent);
    if (inRace()) showCarCopy(false);
    CarView::makeRoom(false);
    MsgFacade::sendMsg(MsgType::SetCarRangeUIActive, false);
    MsgFacade::sendMsg(MsgType::SetCarArgumentActive, false);
}

void MaintainDlg::showIdle() {
    repairing = false;
    // Nothing is running, so the remaining time equals the whole duration and the clock tells how
    // long a repair would take.
    repairTime = totalTime = repairs::duration(car());
    parts::write(gold, "Num", amount(repairs::gold(car())));
    for (SceneObject* part : {gold.get(), repairBtn.get(), diamond.get(), finishBtn.get()}) parts::show(part, false);
    parts::show(instantRepairBtn, true);
    parts::show(instantRepairBtn, "Free", true);
    allow(repairBtn, true);
    allow(instantRepairBtn, true);
    parts::write(maintainTime, repairs::clockText(repairTime));
    // From 70 on, the car is marked as needing repair; at 69 it still gets the other mark, with
    // the text that showMarks() picks for a worn car.
    const bool badly = repairs::wear(car()) >= 70;
    showMarks(badly, false, !badly);
    // The ways on to an upgrade or a replay are closed while the car is worn; repairComplete() may
    // open the replay again.
    if (!inRace()) return;
    parts::show(object(), "Btnupgrade", false);
    parts::show(object(), "BtnReplay", false);
}

void MaintainDlg::showRunning() {
    // This sets frame() counting. The times come from repairs and not from a fresh start, so a
    // dialog reopened halfway goes on from there.
    repairing = true;
    totalTime = repairs::duration(car());
    repairTime = repairs::remaining(car());
    for (SceneObject* part : {gold.get(), repairBtn.get(), instantRepairBtn.get()}) parts::show(part, false);
    for (SceneObject* part : {diamond.get(), finishBtn.get()}) parts::show(part, true);
    showVideo();
    // Called at once so that bar, clock and price are right before the next frame.
    countDown();
    showMarks(false, true, false);
    if (!inRace()) return;
    parts::show(object(), "Btnupgrade", false);
    parts::show(object(), "BtnReplay", false);
}

void MaintainDlg::showVideo() {
    parts::show(freeRepairBtn, repairs::endsByVideo());
    // The button may be seen but dead while no video is ready. Its look is updated afterwards,
    // since it depends on the state set here.
    allow(freeRepairBtn, VornSdk::HasRewardAd());
    if (auto* look = freeRepairBtn ? freeRepairBtn->get<ButtonEx>() : nullptr) look->updateBtnInteractiveState();
}

// The parameter repairing hides the member of that name: callers choose the mark freely, and the
// running state is not read here.
void MaintainDlg::showMarks(bool needs, bool repairing, bool sound) {
    parts::show(needRepairFlag, needs);
    parts::show(repairingFlag, repairing);
    parts::show(notNeedRepairFlag, sound);
    if (auto* text = notNeedRepairFlag ? notNeedRepairFlag->get<Text>("Text") : nullptr)
        text->setTerm(repairs::wear(car()) > 0 ? "Repair_Fit" : "Repair_Sound");
}

void MaintainDlg::moveBar() { // shows the wear; a running repair moves it itself
    if (repairing) return;
    // No wear gives a full bar, a wear of 100 an empty one.
    curFillAmountValue = (100 - repairs::wear(car())) / 100;
    if (uiProgressBar) uiProgressBar->setValue(curFillAmountValue);
}

// Called again from showDone(), because the buttons on show are different by then. The finish
// button heads the list and is visible only during a running repair.
void MaintainDlg::nameMain() {
    Focus::main({finishBtn, instantRepairBtn, object()->child("BtnNext"), object()->child("Btn-Close"),
                 World::find("TopBar/Back/BtnBack")}); // the last: nothing is left to do here
}

// --- the running repair

void MaintainDlg::frame() {
    // Nothing is counted while the dialog is closed; showRunning() fetches the true remaining time
    // on the next opening.
    if (!repairing || !isShow) return;
    repairTime -= Clock::delta();
    countDown();
    // The done look clears repairing, so this fires once for each repair.
    if (repairTime < 0.01f) repairComplete(-1);
}

void MaintainDlg::countDown() {
    // With 600 seconds in all and 450 left the bar stands at 0.25. A duration of zero counts as
    // finished, which also avoids dividing by it.
    curFillAmountValue = totalTime > 0 ? maths::clamp01((totalTime - repairTime) / totalTime) : 1;
    if (uiProgressBar) uiProgressBar->setValueNoTween(curFillAmountValue);
    // The price follows the time left, so it is worked out again at each step.
    needDiamond = repairs::diamonds(repairTime);
    parts::write(maintainTime, repairs::clockText(repairTime));
    parts::write(diamondTxt, amount(needDiamond));
}

void MaintainDlg::repairComplete(int carIdx) {
    const int repaired = carIdx < 0 ? car() : carIdx;
    // Settled before the look changes, because showMarks() reads the wear again. The result tells
    // whether there was anything to repair; if not, no refresh is sent out.
    const bool worn = repairs::finish(repaired);
    if (worn) after(0.05f, &MaintainDlg::refreshMarks);
    // A repair can also end while the dialog is closed; then the car is settled without touching
    // the look.
    if (isShow) showDone();
    if (!inRace()) return;
    updateCarProperty();
    // A replay is offered only after a normal race that was not part of an event.
    parts::show(object(), "BtnReplay", PlayState::gameType == PlayState::GameType::Normal && !PlayState::eventRacing);
    parts::show(smoke, false);
}
void MaintainDlg::refreshMarks() { MsgFacade::sendMsg(MsgType::RefreshCarMaintainState); }

void MaintainDlg::showDone() {
    // Stops frame() and lets moveBar() through, should its delayed call still be on the way.
    repairing = false;
    parts::write(maintainTime, "00:00:00");
    parts::write(gold, "Num", "0");
    parts::show(gold, !inRace());
    for (SceneObject* part : {diamond.get(), repairBtn.get(), finishBtn.get(), freeRepairBtn.get()}) parts::show(part, false);
    // The button stays in view but is disabled below, so the finished dialog keeps its shape.
    parts::show(instantRepairBtn, true);
    parts::show(instantRepairBtn, "Free", false); // there is nothing to give
    allow(repairBtn, false);
    allow(instantRepairBtn, false);
    curFillAmountValue = 1;
    if (uiProgressBar) uiProgressBar->setValue(1);
    showMarks(false, false, true);
    nameMain();
}

// --- buttons

void MaintainDlg::onInstantRepair() { after(0.01f, &MaintainDlg::finishNow); }

void MaintainDlg::onGoldRepair() {
    // Neither an unworn car nor one already under repair can be paid for, so a second press costs
    // nothing.
    if (repairs::wear(car()) <= 0 || repairs::isRunning(car())) return;
    // In the tutorial the repair is started directly and no gold is asked for.
    if (isTutoring()) {
        repairs::start(car());
        startGoldRepair();
    } else if (repairs::payGold(car()))
        startGoldRepair();
    else
        shopForGold();
    showMarks(false, true, false);
    AnalyticsState::TrackEvent_Firebase("repair_car");
}
void MaintainDlg::startGoldRepair() { showRunning(); }

void MaintainDlg::shopForGold() {
    // In a race the shop is reached by a message that carries ShowMaintainDlg along; in the garage
    // it is a pop-up opened on the tab for missing gold.
    if (inRace())
        MsgFacade::sendMsg(MsgType::ShowInnerShop, MsgType::ShowMaintainDlg);
    else if (UIManager* windows = UIManager::Instance())
        windows->ShowUI(UIPopup::Shop, ShopDlg::ShopTabState::NoGold);
}
void MaintainDlg::shopForDiamonds() {
    if (inRace()) {
        // Unlike the way to the shop for gold, this one closes the dialog first when in a race.
        hide({});
        MsgFacade::sendMsg(MsgType::ShowInnerShop, MsgType::ShowMaintainDlg);
    } else if (UIManager* windows = UIManager::Instance())
        windows->ShowUI(UIPopup::Shop, ShopDlg::ShopTabState::NoDiamond);
}

void MaintainDlg::onDiamondRepair() {
    if (!repairing) return;
    // Priced once more at the press, so the player pays for the time left now.
    needDiamond = repairs::diamonds(repairTime);
    // The tutorial finishes the repair without a purchase. Otherwise it is completed in the first
    // callback, and the second leads to the shop.
    if (isTutoring())
        repairComplete(-1);
    else
        Spending::DoBuy(
            XGameConfigs::PriceType::Diamond, needDiamond,
            [this] {
                AnalyticsState::TrackEvent_Spend_Diamonds("RepairFinish", needDiamond);
                repairComplete(-1);
            },
            [this] { shopForDiamonds(); });
    MsgFacade::sendMsg(MsgType::RefreshCarMaintainState);
}

void MaintainDlg::onVedioRepair() {
    if (!repairing) return;
    // Readiness is checked again, since it may have changed after showVideo() set the button.
    if (!VornSdk::HasRewardAd()) return NoticeManager::SetNotice(UINoticeType::NetWorking);
    // The car is handed over here; this method does not complete the repair itself.
    RewardVideos::getFreeRepair(car());
    AnalyticsState::TrackEvent_Pim("AD_Video", inRace() ? "RaceOver_Maintain_Finish" : "Maintain_Finish", "Success");
    AnalyticsState::TrackEvent_Firebase("video_repair_car");
}

void MaintainDlg::onNext() {
    hide({});
    // In the garage there is no GameUI, and the button merely closes the dialog.
    if (GameUI::instance) GameUI::instance->gameSettle("Maintain_Next", false);
}
// In a race, going back means going on: the step is refused here and onNext() closes the dialog
// and settles the race instead.
bool MaintainDlg::CanBack() {
    if (!inRace()) return true;
    onNext();
    return false;
}
void MaintainDlg::OnReplay() {
    // Closed before the restart, so that the car copy and its light are switched off while the
    // race still stands.
    hide({});
    MsgFacade::sendMsg(MsgType::RestartGame);
}

// --- in a race

void MaintainDlg::updateCarProperty() { showFigures(car()); }

void MaintainDlg::showCarCopy(bool state) {
    // The copy and the light on the interface camera go on and off together, as the light is there
    // for the copy.
    parts::show(carGo, state);
    if (const Camera* camera = GameUI::instance ? GameUI::instance->uiCamera.get() : nullptr)
        parts::show(camera->object(), "light", state);
}

// Spare: nothing in the game calls these.

void MaintainDlg::generateCarForMaintain() {
    const XCarController* player = RaceScene::player();
    const Camera* camera = GameUI::instance ? GameUI::instance->uiCamera.get() : nullptr;
    SceneObject* body = player ? player->trans->child("CarBody") : nullptr;
    // An existing copy is kept, so repeated calls do not pile up cars.
    if (carGo || !camera || !body) return;
    // Hung beneath the interface camera, so the position and the turn are relative to its view.
    carGo = Tools::Instantiate(body, camera->object(), {1.8f, 0.4f, 7}, maths::euler(7.5f, -120, 10));
    if (XGamePrefabs::instance && XGamePrefabs::instance->maintainSmoke && repairs::wear(car()) > 0)
        smoke = Tools::Instantiate(XGamePrefabs::instance->maintainSmoke.get(), carGo, {0, 1, 1.5f});
    // Done last, so that smoke hung beneath the copy is moved to the interface layer along with
    // it.
    carGo->setLayerInTree(Layers::kInterface);
}

void MaintainDlg::checkState() {
    // An unworn car has no time to bring up to date; for a worn one the times are reread and a
    // repair that has run out is completed.
    if (repairs::wear(car()) <= 0) return;
    totalTime = repairs::duration(car());
    repairTime = repairs::remaining(car());
    if (repairTime < 0.01f) repairComplete(-1);
}

void MaintainDlg::onGoUpgradeClick() { MsgFacade::sendMsg(MsgType::ShowUpgradeCar); }
