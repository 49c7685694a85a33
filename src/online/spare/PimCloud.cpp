/*
 * Sends the requests of a leaderboard service as forms through PimHttpHelper. The public methods
 * only choose the value of "a" and their own fields; asPlayer adds who is asking, and command adds
 * the common fields and sends the form. SignIn goes straight to command, because asPlayer itself
 * relies on it for a device without a uid. The uid is kept in StorePlayer, so later requests skip
 * that step.
 */
#include "online/spare/PimCloud.h"

#include <algorithm>
#include <cctype>

#include "core/services/PimCloudNew.h"
#include "core/services/PimHttpHelper.h"
#include "core/store/StorePlayer.h"
#include "engine/Device.h"
#include "engine/Text.h"

namespace {

void command(const std::string& name, const wire::Fields& identity, const wire::Fields& more, const TextAction& listener) {
    wire::Fields form = {{"v", "1"}, {"a", name}, {"appid", PimCloudNew::GetAppid()}};
    for (const wire::Fields* part : {&identity, &more}) form.insert(form.end(), part->begin(), part->end());
    PimHttpHelper::Instance()->MakeRequest(PimCloudNew::LeaderBoardUrl(), listener, std::move(form));
}

// The device's uid proves the player to the backend too: an error page must not become it.
bool isUid(const std::string& answer) {
    // An answer such as "ab-12.c" passes, while "<html>" fails at its first character. The
    // characters are taken as unsigned because std::isalnum is undefined for negative values.
    return !answer.empty() && answer.size() <= 200 &&
           std::ranges::all_of(answer, [](unsigned char c) { return std::isalnum(c) || c == '.' || c == '-' || c == '_'; });
}

// Repeats itself at most once: the second call is made only when a uid is stored and sns is false,
// so it ends at the hasDeviceUid line.
void asPlayer(const std::string& name, const wire::Fields& more, bool sns, const TextAction& listener) {
    if (sns) return command(name, {{"uid", StorePlayer::facebookUid}, {"sns", "1"}}, more, listener);
    if (StorePlayer::hasDeviceUid()) return command(name, {{"uid", StorePlayer::deviceCloudUid}}, more, listener);
    // The answer may come after this function has returned, so the lambda holds copies of name,
    // more and listener.
    PimCloud::Instance().SignIn([=](const std::string& answer) {
        // One that was made meanwhile stays: the backend may know the player by it already.
        const std::string uid(text::trim(answer));
        if (!StorePlayer::hasDeviceUid() && isUid(uid)) StorePlayer::updateDeviceCloudUid(uid);
        // Asks the store, not the answer: a uid made meanwhile serves even when this sign-in
        // failed.
        if (StorePlayer::hasDeviceUid())
            asPlayer(name, more, false, listener);
        else
            callIfSet(listener, "");
    });
}

} // namespace

void PimCloud::SignIn(const TextAction& listener) { command("uid", {{"unicode", Device::id()}}, {}, listener); }

void PimCloud::RequestRank(const std::string& tag, int start, int end, bool asc, const std::string& friends, bool sns,
                           const TextAction& listener) {
    wire::Fields more = {{"tag", tag}, {"start", std::to_string(start)}, {"end", std::to_string(end)}, {"asc", asc ? "1" : "0"}};
    // An empty friends is left out here, while RequestUserData sends its field even when empty.
    if (!friends.empty()) more.emplace_back("friends", friends);
    asPlayer("rank", more, sns, listener);
}
void PimCloud::SubmitScore(const std::string& tag, int score, const std::string& info, bool sns, const TextAction& listener) {
    asPlayer("submit", {{"tag", tag}, {"score", std::to_string(score)}, {"info", info}}, sns, listener);
}
void PimCloud::SubmitName(const std::string& name, bool sns, const TextAction& listener) {
    asPlayer("name", {{"name", name}}, sns, listener);
}
// Shares "name" with SubmitName; the absence of the name field tells the read from the write.
void PimCloud::RequestName(bool sns, const TextAction& listener) { asPlayer("name", {}, sns, listener); }
void PimCloud::SubmitUserData(const std::string& data, bool sns, const TextAction& listener) {
    asPlayer("userdata", {{"data", data}}, sns, listener);
}
void PimCloud::RequestUserData(const std::string& friends, bool sns, const TextAction& listener) {
    asPlayer("userdata", {{"friends", friends}}, sns, listener);
}
void PimCloud::RequestNotice(bool sns, const TextAction& listener) { asPlayer("notice", {}, sns, listener); }
void PimCloud::VerifyCode(const std::string& code, bool sns, const TextAction& listener) {
    asPlayer("verify", {{"code", code}}, sns, listener);
}
void PimCloud::RequestServerMsecTime(bool sns, const TextAction& listener) { asPlayer("msectime", {}, sns, listener); }
void PimCloud::RequestMail(const std::string& mid, bool sns, const TextAction& listener) {
    asPlayer("mail_get", {{"mid", mid}}, sns, listener);
}
