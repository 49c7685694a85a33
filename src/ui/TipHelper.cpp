/*
 * Answers a press on a locked control with a notice. The text is the control's own term if it has
 * one, otherwise that of its lock type, with a general one for None. After a press `enable` stays
 * false until a timer sets it back, so quick presses do not pile up notices.
 */
#include "ui/TipHelper.h"

#include "engine/Describe.h"
#include "engine/Text.h"
#include "engine/motion/Tween.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"

REGISTER_COMPONENT(TipHelper);

void TipHelper::describe(Describe& d) {
    d.field("enable", &TipHelper::enable)
        .field("lockType", &TipHelper::lockType)
        .field("value", &TipHelper::value)
        .field("term", &TipHelper::term);
}

static LanguageTerm termOf(TipHelper::LockType type) {
    using enum TipHelper::LockType;
    switch (type) {
    case Level1Lock:
        return LanguageTerm::解锁提示3;
    case Level2Lock:
        return LanguageTerm::解锁提示5;
    case BattlepassLock:
        return LanguageTerm::解锁提示4;
    case LeaderboardLock:
        return LanguageTerm::解锁提示2;
    case None:
        break;
    }
    return LanguageTerm::尚未达到解锁条件;
}

void TipHelper::OnPointerClick(PointerData&) {
    if (!enable) return;
    enable = false;
    tween::timer(this, 2, [this] { enable = true; }); // ends with this component
    std::string text = term.empty() ? translate(termOf(lockType)) : Localization::translate(term);
    // Applies to a control's own term too: with a value of 12, "{tmp}" becomes "12".
    if (lockType == LockType::Level1Lock || lockType == LockType::Level2Lock)
        text = text::replace(text, "{tmp}", std::to_string(value));
    NoticeManager::SetNotice(UINoticeType::Normal, text);
}
