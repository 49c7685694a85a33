/*
 * Answers calls to the cloud, image and online-state classes without any traffic. The cloud and
 * image calls reply later with an empty text, or with an empty text and a null image. The social
 * login, logout and mail calls run their callback before they return, so callers must be ready for
 * it by then.
 */
#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "online/AsyncImageDownload.h"
#include "online/ZubCloud.h"

// NOT BUILT YET: no server is reached; every reply is empty and comes in the next frame.

namespace {
void replyNothing(const TextAction& listener) {
    // The lambda keeps its own copy of the listener, since the caller's reference may be gone when
    // the delay ends. An unset listener schedules nothing.
    if (listener) DelayInvoke::DelayDo([listener] { listener(""); }, 0.001f, true);
}
} // namespace

void ZubCloud::RequestServerSecTime(TextAction listener, int) { replyNothing(listener); }
void ZubCloud::SubmitFeedback(const std::string&, const std::string&, const std::string&, const TextAction& listener, int) {
    replyNothing(listener);
}
Task ZubCloud::RequestCountryCode(std::string, TextAction listener, int) {
    co_await nextFrame();
    callIfSet(listener, "");
}
Task AsyncImageDownload::downloadImage(std::string, Result completeEvent, int, int, int) {
    co_await nextFrame();
    callIfSet(completeEvent, "", nullptr);
}

void OnlineState::checkDailyRewardNoticeState() {}
void OnlineState::initMyFbData(bool) {}
void OnlineState::loginFB(Action action) { callIfSet(action); }
void OnlineState::logoutFB(Action action) { callIfSet(action); }
std::string OnlineState::getPlayerName() { return fbLoginState ? myFbName : LocalDB::playerChangedName; }
void OnlineState::loginZubCloud() {}
void OnlineState::onReceiveNotificationData(const std::string&) {}
void OnlineState::OnDeepLinkReceived(const std::string&) {}
void OnlineState::onSnsResult(VornSdk::SnsEventType, int) {}
void OnlineState::requestMailData(Action emailCallBack) {
    // Emptied before the callback runs, so whoever is told finds no old mails.
    mailDataList.clear();
    callIfSet(emailCallBack);
}
void OnlineState::requestNoticeData(Action) { noticeDataList.clear(); }
void OnlineState::requestReturnGift(const std::string&) {}
