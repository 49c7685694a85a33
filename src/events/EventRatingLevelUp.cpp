/*
 * A popup that first shows the level and progress of the old score and switches its texts and icon
 * to the new score after two seconds. show stores the scores that showNow reads later.
 */
#include "events/EventRatingLevelUp.h"

#include <algorithm>

#include "core/XGlobal.h"
#include "engine/Describe.h"
#include "engine/Tween.h"
#include "engine/Ui.h"
#include "ui/Parts.h"
#include "ui/UIProgressBar.h"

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
    // The bar is given fractions of a level, so its full value is 1.
    if (bar) bar->setMaxValue(1);
}

void EventRatingLevelUp::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    if (auto* info = data.as<LevelUpInfo>()) levelUpInfo = *info;
    // At least 1, because the bar's value is divided by step.
    const int score = levelUpInfo.lastScore, step = std::max(1, XGlobal::getNextEventLevelNeedAllScore(score, false));
    showScore(score, step);
    if (bar)
        bar->setValueNoTween(static_cast<float>(step - XGlobal::getNextEventLevelNeedScore(score, false)) /
                             static_cast<float>(step));
    // Ends a timer left from an earlier show, which would otherwise switch the texts too soon.
    tween::kill(this);
    tween::timer(this, 2, [this] { showNow(); }).unscaled();
}

void EventRatingLevelUp::showNow() {
    showScore(levelUpInfo.nowScore, XGlobal::getNextEventLevelNeedAllScore(levelUpInfo.nowScore, false));
}

void EventRatingLevelUp::showScore(int score, int step) {
    // What is still missing is turned into what is reached: a step of 100 with 30 to go reads
    // 70/100.
    const int got = step - XGlobal::getNextEventLevelNeedScore(score, false);
    parts::write(needScoreTxt, std::to_string(got) + "/" + std::to_string(step));
    parts::write(levelNumTxt, std::to_string(XGlobal::getEventTotalLevel(score, false)));
    if (levelTypeImg) levelTypeImg->sprite = XGlobal::getEventLevelIcon_Big(XGlobal::getEventLevelType(score));
}

void EventRatingLevelUp::onClick(SceneObject* go) {
    if (go->name != "Continue") return;
    if (bar) tween::kill(bar);
    onBack();
}
