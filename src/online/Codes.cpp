// Redeem codes: the backend checks one, then marks it as used by this player, and only then its goods are given.

#include <memory>
#include <set>
#include <stdexcept>

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "engine/Log.h"
#include "online/DueGoods.h"
#include "online/OnlineState.h"
#include "online/Reply.h"
#include "online/ZubCloud.h"

namespace {

using Result = OnlineState::CodeResult;

std::set<std::string> running; // codes whose answer is awaited, in capitals

// The backend may take a code in any spelling, but only once.
std::string capitals(std::string code) {
    std::erase(code, ' ');
    for (char& c : code)
        if (c >= 'a' && c <= 'z') c = static_cast<char>(c - 'a' + 'A');
    return code;
}
// As it was spelled when its goods were promised, if they were.
std::string asPromised(const std::string& code) {
    for (const std::string& earlier : due::idsOf("code:"))
        if (capitals(earlier) == capitals(code)) return earlier;
    return code;
}

// One code on its way. Its outcome is told once; what comes later still counts for the goods.
struct Redeeming : std::enable_shared_from_this<Redeeming> {
    std::string code, key = "code:" + code;
    std::function<void(Result)> done;
    TaskHandle timeOut;

    Redeeming(std::string text, std::function<void(Result)> listener) : code(std::move(text)), done(std::move(listener)) {}

    void begin() {
        running.insert(capitals(code));
        timeOut = DelayInvoke::DelayDo([self = shared_from_this()] { self->tell(Result::Rejected); }, 15);
        ZubCloud::Instance().VerifyCDKey(
            LocalDB::uniqueCloudUid, code, true,
            [self = shared_from_this()](const std::string& answer) { self->end(self->check(answer)); });
    }

    // None: it goes on with the mark.
    std::optional<Result> check(const std::string& text) {
        const Json answer = json::parseForeign(text);
        const auto status = reply::status(answer);
        if (status == 202) return pay() ? Result::Given : Result::Used; // by this player, who never heard of it
        if (status == 201) {
            due::forget(key);
            return Result::Invalid;
        }
        if (status != 200) return Result::NoAnswer;
        if (told_) return Result::Rejected; // the player was told that it failed: nothing is spent behind his back
        try {
            const auto goods = due::readGoods(json::member(answer, "data"));
            const auto place = reply::number(json::member(answer, "id"));
            if (goods.empty() || !place) return Result::Empty;
            if (!due::promise(key, goods)) return Result::Rejected;
            ZubCloud::Instance().DeleteCDKey(
                LocalDB::uniqueCloudUid, code, *place,
                [self = shared_from_this()](const std::string& reply) { self->end(self->mark(reply)); });
            return std::nullopt;
        } catch (const std::invalid_argument& failure) {
            Log::error(std::string("a redeem code's goods: ") + failure.what());
            return Result::NoAnswer;
        }
    }

    Result mark(const std::string& text) {
        if (!reply::succeeded(text)) return Result::NotMarked; // the next check tells whether the player has spent it after all
        pay();
        return Result::Given;
    }

    void end(std::optional<Result> result) {
        if (!result) return;
        running.erase(capitals(code));
        tell(*result);
    }

private:
    bool pay() const {
        const bool paid = due::pay(key, Goods::GoodSource::CDK);
        LocalDB::save();
        return paid;
    }
    void tell(Result result) {
        if (std::exchange(told_, true)) return;
        DelayInvoke::StopDelayCoroutine(timeOut);
        callIfSet(std::exchange(done, {}), result);
    }
    bool told_ = false;
};

} // namespace

void OnlineState::redeemCode(const std::string& code, std::function<void(CodeResult)> done) {
    constexpr std::size_t longestWrong = 2; // characters
    if (text::characters(code) <= longestWrong || running.contains(capitals(code))) return callIfSet(done, Result::Rejected);
    std::make_shared<Redeeming>(asPromised(code), std::move(done))->begin();
}

void OnlineState::settleDueCodes() {
    for (const std::string& code : due::idsOf("code:")) redeemCode(code, {});
}
