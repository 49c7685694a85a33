/*
 * Shows the league the player reached and leads on to the leaderboard, the battle pass or the
 * game's update. show() opens the base pop-up, has init() fill the labels from the season's score,
 * and then asks for a score sync. onClick() tells the buttons apart by the names of their objects,
 * which therefore have to match the layout.
 */
#include "events/season/UIEventEndDlg.h"

#include "core/services/Analytics.h"
#include "engine/Describe.h"
#include "engine/ui/Ui.h"
#include "events/EventState.h"
#include "events/season/LeagueBadge.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "ui/Parts.h"
#include "ui/SmallTips.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(UIEventEndDlg);

void UIEventEndDlg::describe(Describe& d) {
    using E = UIEventEndDlg;
    BasePopupUI::describe(d);
    d.field("eventLevelImg", &E::eventLevelImg)
        .field("finalEventLevelTxt", &E::finalEventLevelTxt)
        .field("waitEventTip", &E::waitEventTip)
        .field("updateGameBtn", &E::updateGameBtn)
        .field("seasonLocalizationParams", &E::seasonLocalizationParams)
        .handler("onClick", &E::onClick);
}

void UIEventEndDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    init();
    const auto* season = XGameConfigs::season();
    // A configured version of 3 is written as "4"; without a season the text stays as it is.
    if (seasonLocalizationParams && season)
        seasonLocalizationParams->setParameter("VALUE", std::to_string(season->eventInfo.version + 1));
    EventState::eventType = EventState::EventType::BattlePassEvent;
    // init() has already read the score, and the callback given here is empty, so this call does
    // not itself rewrite the labels.
    if (OnlineState::myselfPlayer) OnlineState::myselfPlayer->syncEventTableScore({});
}

void UIEventEndDlg::init() {
    const int score = EventState::seasonScore();
    showLeague(eventLevelImg, eventLevelImg ? eventLevelImg->object()->get<Text>("Text") : nullptr, score);
    parts::write(finalEventLevelTxt, EventState::getEventLevelDescription(EventState::getEventLevelType(score)));
    // Both lines read the same flag, so the button and the waiting tip exclude each other.
    parts::show(updateGameBtn, EventState::hasNewVersionEvent);
    parts::show(waitEventTip, !EventState::hasNewVersionEvent);
}

void UIEventEndDlg::onClick(SceneObject* control) {
    UIManager* windows = UIManager::Instance();
    if (!windows) return;
    if (control->name == "Btn-Leaderboard") {
        // The pop-up closes before the next screen opens; the update tip further down opens
        // without closing it.
        onBack();
        windows->ShowUI(UIScreen::EventRank);
        AnalyticsState::TrackEvent_Pim("event", "event_1", "OpenLeaderboard");
    } else if (control->name == "Btn-BattlePass") {
        onBack();
        windows->ShowUI(UIScreen::EventBattlePass);
    } else if (control->name == "BtnUpdate")
        windows->ShowUI(UITip::UpdateApk, UpdateApkTip::UpdateApkType::Season);
}
