/*
 * Draws the login calendar and turns clicks on it into a claim or a look at a car. The rewards,
 * today() and claim() are inherited, and LocalDB::hasLoginReward tells whether something waits.
 * Opening the dialog and claiming both redraw it through updateRewardState(). The plain and the
 * VIP way of claiming meet in getNormalReward(), which closes the dialog after a short wait.
 */
#include "garage/windows/LoginRewardDlg.h"

#include "core/Action.h"
#include "core/AudioPlayer.h"
#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/config/CarCatalogue.h"
#include "core/config/RemoteConfig.h"
#include "core/services/Analytics.h"
#include "economy/Granting.h"
#include "economy/rewards/GoodsFlight.h"
#include "economy/rewards/RewardCell.h"
#include "engine/Describe.h"
#include "engine/Text.h"
#include "engine/ui/Ui.h"
#include "garage/showroom/CarView.h"
#include "garage/windows/TopBar.h"
#include "ui/GoodKind.h"
#include "ui/LanguageTerm.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(LoginRewardDlg);

using Good = Goods::NewGoodsType;

void LoginRewardDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("days", &LoginRewardDlg::days)
        .field("claimBtn", &LoginRewardDlg::claimBtn)
        .field("vipPanel", &LoginRewardDlg::vipPanel)
        .field("comeBack", &LoginRewardDlg::comeBack)
        .handler("getNormalReward", &LoginRewardDlg::getNormalReward)
        .handler("commonClick", &LoginRewardDlg::commonClick)
        .handler("onDay", &LoginRewardDlg::onDay);
}

void LoginRewardDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    updateRewardState();
    Focus::main({claimBtn, object()->child("Frame/Btn-Close")});
}

// A car that was won is the current one now.
void LoginRewardDlg::hide(const Action& hideCompleteEvent) {
    BasePopupUI::hide(hideCompleteEvent);
    CarView* view = CarView::Instance();
    if (view && view->curCarIdx != LocalDB::curCarIdx) view->updateCurCar(LocalDB::curCarIdx, true, false, false);
}

// Days count from 0 in the code and from 1 in the scene: day 0 is "Day1". Gives null when `days`
// is not set.
SceneObject* LoginRewardDlg::cellOf(int day) const { return days ? days->child("Day" + std::to_string(day + 1)) : nullptr; }

void LoginRewardDlg::updateRewardState() {
    const bool waits = LocalDB::hasLoginReward;
    for (int day = 0; day < static_cast<int>(rewardSet.size()); ++day) {
        const SceneObject* cell = cellOf(day);
        if (!cell) continue;
        const auto& [base, substitute] = rewardSet[static_cast<std::size_t>(day)];
        // With nothing waiting, the cell of today() is neither past nor today's and is drawn like
        // a coming one.
        const bool past = day < today(), isToday = day == today() && waits;
        const bool gotBase = GoodKind::of(base).counted || LocalDB::loginRewardCar(day); // amounts have no substitute
        // A past day shows what was given then: the base reward if it is a counted good or its car
        // was recorded for that day, else the substitute. For today and later days
        // goodOrSubstitute() makes the choice.
        const Goods::NewGoodsData good = !past ? Granting::goodOrSubstitute(base, substitute) : gotBase ? base : substitute;
        rewardCell::show(cell, good);
        parts::write(cell, "Day",
                     text::replace(Localization::translate("Daily_Text_Day"), "{[VALUE]}", std::to_string(dayNumber(day))));
        parts::show(cell, "Received", past);
        parts::show(cell, "Select", isToday);
        // With today() at 2 and a reward waiting, cells 0 and 1 are dead, 2 can be claimed, and 3
        // to 6 answer only if they show a car. The test takes the good on show, so a car replaced
        // by its substitute cannot be clicked.
        if (auto* button = cell->get<Button>()) button->interactable = isToday || (!past && good.newGoodsType == Good::Car);
    }
    parts::show(claimBtn, waits);
    parts::show(comeBack, !waits);
    if (auto* button = vipPanel ? vipPanel->get<Button>("VipClaimBtn") : nullptr) button->interactable = waits;
}

void LoginRewardDlg::getNormalReward() {
    UIManager* windows = UIManager::Instance();
    // Also stops a second click in the wait before closing, as soon as the flag is down.
    if (!LocalDB::hasLoginReward || !windows) return;
    if (LocalDB::upgradeGuideState && RemoteConfigState::back_2_chapter_first3levels && windows->GetUI("SelectMatch"))
        windows->ShowUI(UIScreen::SelectMatch);
    const auto claimed = claim();
    if (!claimed) return;
    // The cell comes from the claim's own result, as today() need not be the same after claiming.
    SceneObject* cell = cellOf(claimed->cell);
    updateRewardState();
    parts::show(cell, "Get", true);
    AudioPlayer::play("LevelUP");
    if (windows->PeekUI(UIType::Tip).empty()) { // else that shows the reward, and lets its own icons fly
        flyToCounter(claimed->good, cell);
        if (claimed->good.newGoodsType == Good::Car) rewardCell::fly(fly_type::exp, cell);
    }
    if (TopBar::instance) TopBar::instance->RefreshTopBarRedPointState();
    after(0.8f, &LoginRewardDlg::onBack); // the stamp is seen first
}

void LoginRewardDlg::commonClick(SceneObject* btn) {
    if (btn->name == "Btn-Close" || btn->name == "CloseBtn") onBack();
    if (btn->name == "VipClaimBtn") claimAsVip();
}

// Open to everybody. It claims the day's reward: VIP levels themselves make things cheaper, they pay nothing.
void LoginRewardDlg::claimAsVip() {
    // Checked here as well, so that the event and the message go out only when there is something
    // to claim.
    if (!LocalDB::hasLoginReward) return;
    AnalyticsState::TrackEvent_Pim("Subscribe", "Garage", "ClaimBtn");
    MsgFacade::sendMsg(MsgType::GetSubscriptionReward);
    getNormalReward();
}

void LoginRewardDlg::onDay(SceneObject* cell) {
    // Reads the last character: "Day1" gives 0, "Day7" gives 6. The cells must therefore end in a
    // single digit.
    const int day = cell->name.back() - '1';
    if (day == today()) return getNormalReward();
    if (day > today() && day < static_cast<int>(rewardSet.size())) {
        const Goods::NewGoodsData& good = rewardSet[static_cast<std::size_t>(day)].baseReward;
        if (good.newGoodsType == Good::Car) OnCarInfoClick(good.goods_Value_Str);
    }
}

void LoginRewardDlg::OnCarInfoClick(const std::string& carName) {
    // Closing goes first: hide() sets the view to the current car, and would replace the one to be
    // looked at if it ran later.
    onBack();
    if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UIScreen::Garage);
    if (CarView* view = CarView::Instance()) view->updateCurCar(CarCatalogue::getCarIdxByName(carName, 0), true, false, false);
}

// Spare: nothing in the game calls these.

void LoginRewardDlg::SetGreyState(Image* targetImage, bool state) {
    if (targetImage) targetImage->grayscale = state ? 1 : 0;
}

void LoginRewardDlg::scrollToCurDay() {
    if (LocalDB::hasLoginReward) after(0.4f, &LoginRewardDlg::scrollNow);
}
void LoginRewardDlg::scrollNow() {
    const SceneObject* scroll = object()->descendant("Scroll");
    const ScrollRect* list = scroll ? scroll->get<ScrollRect>() : nullptr;
    // Moves the content left by a seventh of its width per day, three at most: a width of 1400
    // with today() at 5 gives -600.
    if (RectTransform* content = list ? list->content.get() : nullptr)
        content->setAnchoredPosition(
            {-content->size().x / 7 * static_cast<float>(std::min(today(), 3)), content->anchoredPosition().y});
}
