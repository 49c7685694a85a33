/*
 * Shows the player's season standing as it was before a race and, two seconds later, as it is
 * after. show() takes both scores from its data, fills the texts, badge and bar from the earlier
 * one and starts a timer that ends in showNow() for the later one. The texts and badge go through
 * showScore() both times, and "Continue" leaves the popup.
 */
#include "events/duels/EventRatingLevelUp.h"

#include <algorithm>

#include "engine/Describe.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "events/EventState.h"
#include "ui/Parts.h"
#include "ui/UIProgressBar.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(EventRatingLevelUp);

void EventRatingLevelUp::describe(Describe& d) {
    using E = EventRatingLevelUp;
    BasePopupUI::describe(d);
    d.field("levelTypeImg", &E::levelTypeImg)
        .field("levelNumTxt", &E::levelNumTxt)
        .field("needScoreTxt", &E::needScoreTxt)
        .field("bar", &E::bar)
        .handler("onClick", &E::onClick);
}

void EventRatingLevelUp::created() {
    if (bar) bar->setMaxValue(1);
}

void EventRatingLevelUp::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    if (auto* info = data.as<LevelUpInfo>()) levelUpInfo = *info;
    // At least 1, because the bar's value below is divided by it. With a step of 200 points and 50
    // still needed, the bar stands at 150 / 200 = 0.75.
    const int score = levelUpInfo.lastScore, step = std::max(1, EventState::getNextEventLevelNeedAllScore(score, false));
    showScore(score, step);
    if (bar)
        bar->setValueNoTween(static_cast<float>(step - EventState::getNextEventLevelNeedScore(score, false)) /
                             static_cast<float>(step));
    // Drops the timer of an earlier show(), which would otherwise still fire and replace the old
    // score too soon.
    tween::kill(this);
    tween::timer(this, 2, [this] { showNow(); }).unscaled();
}

void EventRatingLevelUp::showNow() {
    showScore(levelUpInfo.nowScore, EventState::getNextEventLevelNeedAllScore(levelUpInfo.nowScore, false));
}

void EventRatingLevelUp::showScore(int score, int step) {
    const int got = step - EventState::getNextEventLevelNeedScore(score, false);
    parts::write(needScoreTxt, std::to_string(got) + "/" + std::to_string(step));
    parts::write(levelNumTxt, std::to_string(EventState::getEventTotalLevel(score, false)));
    if (levelTypeImg) levelTypeImg->sprite = UiState::getEventLevelIcon_Big(EventState::getEventLevelType(score));
}

void EventRatingLevelUp::onClick(SceneObject* go) {
    if (go->name != "Continue") return;
    if (bar) tween::kill(bar);
    onBack();
}
