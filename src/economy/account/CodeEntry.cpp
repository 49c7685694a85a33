/*
 * Sends a redeem code and holds back a second one until the first is answered. sendCode() hands
 * the typed text to verifyCDKey(), which locks the button and puts up the wait mask; the answer
 * undoes both and then reaches the window through codeAnswered().
 */
#include "economy/account/CodeEntry.h"

#include "core/services/VornSdk.h"
#include "engine/Input.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"

void CodeEntry::sendCode() {
    if (codeInput && !cdKeyRequesting) verifyCDKey(codeInput->text());
}

void CodeEntry::sendByEnter() {
    if (Input::wasPressed(Key::Enter) && requestCDKeyBtn && !codeInput->text().empty()) requestCDKeyBtn->press();
}

void CodeEntry::verifyCDKey(const std::string& keyStr) {
    cdKeyRequesting = true;
    if (requestCDKeyBtn) requestCDKeyBtn->interactable = false;
    NoticeManager::SetNotice(UINoticeType::WaitMask, true);
    OnlineState::redeemCode(keyStr, [this, alive = Ref<Component>(window())](Result result) {
        // Comes before the check, or the mask would stay up when the window has gone.
        NoticeManager::SetNotice(UINoticeType::WaitMask, false);
        // alive follows the window's component; once that is gone, this must not be touched.
        if (!alive) return;
        // Reset first, because codeAnswered() may close the window.
        resetCDKeyRequestState();
        codeAnswered(result);
    });
}

void CodeEntry::resetCDKeyRequestState() {
    cdKeyRequesting = false;
    if (codeInput) codeInput->setText("");
    if (requestCDKeyBtn) requestCDKeyBtn->interactable = true;
}

void CodeEntry::showCodeEntry() {
    // While a request is still running the button stays locked, even when the window is shown
    // anew.
    if (requestCDKeyBtn) requestCDKeyBtn->interactable = !cdKeyRequesting;
    if (!codeInput) return;
    codeInput->setText("");
    Focus::main(codeInput->object());
}

bool CodeEntry::hasSocialPage() { return !VornSdk::GetServer("socialPage").empty(); }
void CodeEntry::openSocialPage() { VornSdk::openWebPage(VornSdk::GetServer("socialPage")); }
