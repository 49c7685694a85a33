// What the mobile services bring from outside: a gift for a player who was away. And the one reminder that the game asks for.

#include <optional>
#include <stdexcept>

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/helpers/Tools.h"
#include "core/store/StoreKeys.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/io/Json.h"

namespace {

// "type:1,id:2,num:50" counts by its values alone. None: not three fields.
std::optional<Goods::GoodsData> readGood(const std::string& entry) {
    const std::vector<std::string> fields = text::split(entry, ",");
    // An entry with more or fewer fields is only skipped by the caller. One with three fields and
    // a bad value throws, which costs the whole gift.
    if (fields.size() != 3) return std::nullopt;
    int values[3];
    for (std::size_t i = 0; i < 3; ++i) {
        const std::vector<std::string> words = text::split(fields[i], ":");
        // A field without a colon, such as "50", has no second word and counts as a bad value.
        const auto value = words.size() > 1 ? text::parseInt(words[1]) : std::nullopt;
        if (!value || *value < 0) throw std::invalid_argument("not a good: " + entry);
        values[i] = *value;
    }
    // The lookups go by name, so the checked numbers are turned back into texts for them.
    return Goods::GoodsData{.goodsType = XGlobal::getGoodsTypeByName(std::to_string(values[0])),
                            .goodsId = XGlobal::getGoodsIdByName(std::to_string(values[1])),
                            .goodsNum = values[2]};
}

} // namespace

void OnlineState::onReceiveNotificationData(const std::string& data) {
    const Json push = json::parseForeign(data);
    if (!push.is_object()) return Log::error("onReceiveNotificationData: not an object");
    // A missing or unreadable type gives an empty optional, which never equals 0, so only a
    // readable 0 goes on.
    if (text::parseInt(json::textOf(json::member(push, "mType"))) != 0) return; // none, or for others
    // The text is stored as it came, before anything in it is judged.
    LocalDB::saveReturnGiftInfo(data);
    requestReturnGift(data);
    // requestReturnGift raises this flag only for a gift that was read whole and is not yet
    // claimed.
    if (LocalDB::hasReturnGift) MsgFacade::sendMsg(MsgType::ShowReturnGiftDlg);
}

void OnlineState::requestReturnGift(const std::string& data) {
    const Json push = json::parseForeign(data);
    const std::string id = json::getText(push, "mID");
    if (id.empty()) return;
    // A gift is there whole or not at all: no old one stands in for a text that cannot be read.
    returnGift = nullptr;
    // Flag and pointer change together, and both are reset ahead of the checks, so each return
    // below leaves no gift.
    LocalDB::hasReturnGift = false;
    // The mere presence of the key marks the gift as claimed; its value is not read.
    if (Settings::hasKey(store::foreignKey(id))) return; // claimed
    // Built apart and published only at the end, so a bad entry halfway leaves no partial gift
    // behind.
    auto gift = std::make_shared<ReturnGift>();
    gift->giftID = id;
    try {
        for (const std::string& entry : text::split(json::getText(push, "goods"), ";"))
            if (const auto good = readGood(entry)) gift->goods.push_back(*good);
    } catch (const std::invalid_argument& failure) {
        return Log::error(std::string("requestReturnGift: ") + failure.what());
    }
    // When all entries were skipped there is nothing to give, so no gift is announced.
    if (gift->goods.empty()) return;
    returnGift = gift;
    LocalDB::hasReturnGift = true;
}

// The state is set only inside the delayed action. If the game ends before that runs, the next
// call starts over.
void OnlineState::checkDailyRewardNoticeState() {
    if (LocalDB::GetFirstPushNotificationState()) return;
    // Fixed now and captured by value, so the delay cannot carry the reminder past midnight into
    // another day.
    const std::int64_t time = static_cast<std::int64_t>(WallClock::now()) + WallClock::untilMidnight(1);
    // Withdraws a reminder set earlier under this key, so that it does not appear beside the new
    // one.
    CancelLocalMessage("LoginReward");
    DelayInvoke::DelayDo(
        [time] {
            LocalDB::UpdatFirstPushNotificationState(true);
            PushLocalNotification("LoginReward", "Hey racer! A new gift for you!", " Claim it right now!", static_cast<int>(time),
                                  0, false, "", "");
        },
        5);
}

void OnlineState::PushLocalNotification(const std::string& key, const std::string& title, const std::string& content,
                                        int pushTime, int interval, bool useSound, const std::string& soundName,
                                        const std::string& userInfo) {
    // Neighbouring arguments share their types, so two that are swapped would still compile. Keep
    // the order.
    VornSdk::PushLocalNotification(key, title, content, pushTime, interval, useSound, soundName, userInfo);
}
void OnlineState::CancelLocalMessage(const std::string& key) { VornSdk::cancelLocalMessage(key); }

// Spare: nothing in the game calls these.

void OnlineState::PushNotification(const std::string& key, const std::string& title, const std::string& content, int pushTime,
                                   bool localTimeZone, const std::string& fbIds, const std::string& uuids,
                                   const std::string& topics, int iosBadge, bool useSound, const std::string& soundName,
                                   const std::string& userInfo) {
    VornSdk::PushNotification(key, title, content, pushTime, localTimeZone, fbIds, uuids, topics, iosBadge, useSound, soundName,
                              userInfo);
}
