/*
 * Runs the popup that stops a player before a race and offers him ways on. show takes over the
 * message's data, UpdateUI derives from it which buttons and texts are visible, and OnClick acts
 * on the same data by the name of the pressed object. The first time the upgrade button is on
 * offer while the upgrade guide is pending, show also starts that lesson.
 */
#include "garage/career/RecommendCarTip.h"

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/helpers/Amount.h"
#include "core/services/Analytics.h"
#include "engine/Describe.h"
#include "engine/Text.h"
#include "engine/ui/Localization.h"
#include "engine/ui/Ui.h"
#include "garage/showroom/CarView.h"
#include "garage/workshop/UpgradeDlg.h"
#include "tutorial/TutorialState.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(RecommendCarTip);

void RecommendCarTip::describe(Describe& d) {
    using R = RecommendCarTip;
    BaseUI::describe(d);
    d.field("performanceTipLowTitle", &R::performanceTipLowTitle)
        .field("nocarTitle", &R::nocarTitle)
        .field("continueBtn", &R::continueBtn)
        .field("goBuyBtn", &R::goBuyBtn)
        .field("upgradeBtn", &R::upgradeBtn)
        .field("upgradeContent", &R::upgradeContent)
        .field("buyCarContent", &R::buyCarContent)
        .field("carLimitContent", &R::carLimitContent)
        .handler("OnClick", &R::OnClick);
}

void RecommendCarTip::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    // A message without such data keeps what the tip held before.
    tipData = data.valueOr(tipData);
    UpdateUI();
    // Must come after UpdateUI, which decides whether the upgrade button is active; without it the
    // lesson would have nothing to point at and stays pending.
    if (LocalDB::upgradeGuideState && upgradeBtn && upgradeBtn->activeSelf()) teachUpgrades();
    AnalyticsState::TrackEvent_Firebase("upgrade_car", "action,upgrade_popup");
}

// From here on the garage's button for upgrades is open.
void RecommendCarTip::teachUpgrades() {
    using Guide = TutorialState::UIGuideType;
    // Clearing the saved flag makes the lesson run once, as show tests it before coming here.
    LocalDB::updateUpgradeGuideState(false);
    if (auto* tutor = Pim::UI_TutorManager::GetInstance()) tutor->RunTutorWithName(nameOf(Guide::UpgradeCar));
    MsgFacade::sendMsg(MsgType::OnGuideTriggered, Guide::UpgradeCar);
    AnalyticsState::TrackGuideOnce("UpgradeTip", "tutorial_upgrade_button_click");
}

// A weak car with no other to recommend gets the upgrade button and advice; with one, the buying
// advice and the button to that car. A car that is not admitted gets the rule's text, plus the
// same button if a car is recommended. Continuing depends on the action alone, whatever the
// reason.
void RecommendCarTip::UpdateUI() {
    const bool weak = tipData.type == RecommendCarType::PerformanceLow, closed = tipData.type == RecommendCarType::CarNotSuitable;
    const bool other = tipData.recomendCar >= 0;
    parts::show(continueBtn, static_cast<bool>(tipData.continueAction));
    parts::show(goBuyBtn, other);
    parts::show(upgradeBtn, weak && !other);
    parts::show(upgradeContent, weak && !other);
    parts::show(buyCarContent, weak && other);
    // One choice serves both advice panels, which share the placeholders for the strength asked
    // and the strength at hand. If the car is not too weak, the words go into a panel that stays
    // hidden.
    if (SceneObject* advice = other ? buyCarContent.get() : upgradeContent.get()) {
        std::string words = Localization::translate(other ? "Recommend_Buy" : "Recommend_Upgrade");
        words = text::replace(words, "{asked}", amount(tipData.strengthAsked));
        words = text::replace(words, "{has}", amount(tipData.strength));
        // The extra sentence is for players who steer themselves; with AutoDrive it is left out.
        if (LocalDB::controlMode != LocalDB::ControlMode::AutoDrive) words += " " + Localization::translate("Recommend_Steering");
        parts::write(advice->get<Text>(), words);
    }
    parts::show(performanceTipLowTitle, weak);
    parts::show(nocarTitle, closed);
    if (carLimitContent) {
        carLimitContent->object()->setActive(closed);
        if (closed && tipData.match) carLimitContent->text = UiState::getMatchLimitCarInfo(*tipData.match);
    }
}

void RecommendCarTip::OnClick(SceneObject* pressed) {
    UIManager* windows = UIManager::Instance();
    if (!windows) return;
    if (pressed->name == "BtnGoto") {
        onBack();
        // The index is copied into the callback, because it may run after this method has returned
        // and the tip's data may have changed by then.
        auto showCar = [car = tipData.recomendCar] {
            if (CarView* view = CarView::Instance()) view->updateCurCar(car, true, false, false);
        };
        // With the garage already on top the car can be shown at once; otherwise the call is
        // handed to ShowUI together with the request for the garage.
        if (windows->GetTopScreenName() == nameOf(UIScreen::Garage))
            showCar();
        else
            windows->ShowUI(UIScreen::Garage, {}, showCar);
    } else if (pressed->name == "BtnUpgrade") {
        onBack();
        // Set before the window is asked for, so it is already true when that opens.
        UpgradeDlg::fromRecommend = true;
        windows->ShowUI(UIPopup::Upgrade);
    } else if (pressed->name == "BtnContinue") {
        AnalyticsState::TrackEvent_Firebase("upgrade_car", "action,upgrade_popup_close");
        // Does not go back by itself, unlike the other three buttons; what happens to the tip is
        // up to the action.
        callIfSet(tipData.continueAction);
    } else if (pressed->name == "CloseBtn") {
        AnalyticsState::TrackEvent_Firebase("upgrade_car", "action,upgrade_popup_close");
        onBack();
    }
}
