/*
 * Takes a redeem code in one of two windows and tells the player how it went. Both windows leave
 * typing, sending and waiting to CodeEntry and differ in codeAnswered(): CDKTip passes a failure
 * on as a number, CDKeyDlg mostly answers with short notices. CDKErrorTip turns such a number back
 * into a result and picks the panel for it. CDKeyDlg also listens for messages from show() until
 * hide() or destroyed().
 */
#include "economy/account/CDKTip.h"

#include "core/Action.h"
#include "engine/Describe.h"
#include "engine/Text.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(CDKTip);
REGISTER_COMPONENT(CDKErrorTip);
REGISTER_COMPONENT(CDKeyDlg);

using Result = CodeEntry::Result;

static void say(LanguageTerm term) { NoticeManager::SetNotice(UINoticeType::Normal, translate(term)); }

// --- the tip

void CDKTip::describe(Describe& d) {
    BaseTip::describe(d);
    describeEntry<CDKTip>(d);
    d.handler("OnClick", &CDKTip::OnClick);
}

void CDKTip::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseTip::show(showCompleteEvent, hideCompleteEvent, data);
    parts::show(object(), "Frame/Buttons/Btn-FB", hasSocialPage());
}
void CDKTip::GainFocus() {
    BaseTip::GainFocus();
    // Runs at each gain of focus, not just at opening, so text that was typed but not sent is
    // dropped then.
    showCodeEntry();
}

void CDKTip::OnClick(SceneObject* go) {
    if (go->name == "CloseBtn") onBack();
    if (go->name == "Btn-CDKey") sendCode();
    if (go->name == "Btn-FB") openSocialPage();
}

void CDKTip::codeAnswered(Result result) {
    UIManager* windows = UIManager::Instance();
    if (!windows || result == Result::Empty) return;
    if (result == Result::NotMarked) return windows->ShowUI(UITip::NetworkError);
    // NotMarked and Empty are dealt with above; the remaining failures travel as a number, which
    // CDKErrorTip::show() casts back.
    if (result != Result::Given) return windows->ShowUI(UITip::CDKError, static_cast<int>(result));
    say(LanguageTerm::认证成功);
    onBack(); // below the tip that shows the goods
}

// --- why it failed

void CDKErrorTip::describe(Describe& d) {
    BaseTip::describe(d);
    d.field("cdkError", &CDKErrorTip::cdkError)
        .field("cdkUsed", &CDKErrorTip::cdkUsed)
        .field("cdkExpired", &CDKErrorTip::cdkExpired)
        .field("cdkNetError", &CDKErrorTip::cdkNetError)
        .handler("OnClick", &CDKErrorTip::OnClick);
}

void CDKErrorTip::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseTip::show(showCompleteEvent, hideCompleteEvent, data);
    // Opened without data, the tip behaves as if no answer had come.
    const auto result = static_cast<Result>(data.valueOr(static_cast<int>(Result::NoAnswer)));
    parts::show(cdkError, result == Result::Invalid);
    parts::show(cdkUsed, result == Result::Used);
    parts::show(cdkExpired, false);
    // Takes every result but Invalid and Used, even a number that names none, so some panel is
    // chosen in each case.
    parts::show(cdkNetError, result != Result::Invalid && result != Result::Used);
}

void CDKErrorTip::OnClick(SceneObject* go) {
    if (go->name == "CloseCDKeyTip") onBack();
}

// --- the older pop-up

void CDKeyDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    // This window's data calls the field "inputTxt", so the usual name "codeInput" is replaced.
    describeEntry<CDKeyDlg>(d, "inputTxt");
    d.handler("onClick", &CDKeyDlg::onClick);
}

void CDKeyDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    MsgFacade::registorMediator(this);
    parts::show(object(), "Frame/Body/Buttons/FaceBook", hasSocialPage());
    showCodeEntry();
}
void CDKeyDlg::hide(const Action& hideCompleteEvent) {
    MsgFacade::removeMediator(this);
    BasePopupUI::hide(hideCompleteEvent);
}
// Covers a window that is destroyed without hide(), which would otherwise stay registered.
void CDKeyDlg::destroyed() { MsgFacade::removeMediator(this); }

void CDKeyDlg::handleMsg(MsgType msgId, const MsgBody&, const Action&, const Action&) {
    if (msgId == MsgType::HideCDKeyDlg) onBack();
}

void CDKeyDlg::onClick(SceneObject* btn) {
    if (btn->name == "FaceBook") openSocialPage();
    // A code of up to two characters is turned down here without a request: "AB" gets the notice,
    // "ABC" is sent.
    if (btn->name == "Confirm" && codeInput && text::characters(codeInput->text()) <= 2)
        say(LanguageTerm::无效的兑换码);
    else if (btn->name == "Confirm")
        sendCode();
    // Closes by way of the message, which handleMsg() answers with onBack(), so the button and any
    // other sender of it take the same path.
    if (btn->name == "Btn-Close") MsgFacade::sendMsg(MsgType::HideCDKeyDlg);
}

void CDKeyDlg::codeAnswered(Result result) {
    if (result == Result::Given) return say(LanguageTerm::认证成功);
    if (result == Result::Used) return say(LanguageTerm::兑换码提示1);
    if (result == Result::Invalid) return say(LanguageTerm::兑换码错误提示);
    // Left for NotMarked and NoAnswer; an Empty result is passed over in silence.
    if (UIManager* windows = UIManager::Instance(); windows && result != Result::Empty) windows->ShowUI(UITip::NetworkError);
}
