/*
 * Tells the player about a new step of the season and offers the way to the rewards. show() brings
 * the flag for claimable rewards up to date, has fill() write badge, number and league, and then
 * sets the battle-pass button by that flag. onClick() closes the pop-up before it opens the battle
 * pass.
 */
#include "events/season/BattlePassLevelUp.h"

#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "engine/Describe.h"
#include "engine/Text.h"
#include "engine/ui/Ui.h"
#include "events/EventState.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(BattlePassLevelUp);

void BattlePassLevelUp::describe(Describe& d) {
    using B = BattlePassLevelUp;
    BasePopupUI::describe(d);
    d.field("iconContent", &B::iconContent)
        .field("levelTxtParent", &B::levelTxtParent)
        .field("levelTxt", &B::levelTxt)
        .field("levelNumTxt", &B::levelNumTxt)
        .field("battlePassBtn", &B::battlePassBtn)
        .handler("onClick", &B::onClick);
}

void BattlePassLevelUp::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    // Has to come before the flag is read below, or the button would follow an outdated state.
    EventState::updateHasCanReceiveBattlePassRewardState();
    fill();
    const bool waits = EventState::hasCanReceiveBattlePassReward;
    parts::show(battlePassBtn, waits && !LocalDB::battlePassGuideState);
    parts::show(battlePassBtn, "CanReceive", waits);
}

void BattlePassLevelUp::fill() {
    AudioPlayer::play("DivisionUp");
    const int score = EventState::seasonScore(), level = EventState::getEventTotalLevel(score, false);
    const auto league = EventState::getEventLevelType(score);
    // Compares the league with that of the step before. If steps 1 to 5 share a league, reaching 6
    // is a BigLevelUp and reaching 7 a plain LevelUp.
    curLevelUpType =
        league == EventState::getEventLevelTypeByTotalLevel(level - 1) ? LevelUpType::LevelUp : LevelUpType::BigLevelUp;
    parts::show(levelTxtParent, curLevelUpType == LevelUpType::BigLevelUp);
    if (curLevelUpType == LevelUpType::BigLevelUp) parts::write(levelTxt, EventState::getEventLevelDescription(league));
    if (iconContent) iconContent->sprite = UiState::getEventLevelIcon_Big(league);
    parts::write(levelNumTxt, text::padded(level, 2));
}

void BattlePassLevelUp::onClick(SceneObject* go) {
    const bool toRewards = go->name == "Btn-ReceiveRewards" || go->name == "Btn-BattlePass";
    if (!toRewards && go->name != "Btn-Later") return;
    // All three buttons close the pop-up; only two of them lead on.
    onBack();
    if (UIManager* windows = toRewards ? UIManager::Instance() : nullptr) windows->ShowUI(UIScreen::EventBattlePass);
}
