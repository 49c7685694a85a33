// The player's mails on the backend, and the goods that come with them.

#include <algorithm>
#include <optional>
#include <set>
#include <stdexcept>

#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/config/RemoteConfig.h"
#include "core/store/StoreKeys.h"
#include "engine/Log.h"
#include "online/DueGoods.h"
#include "online/OnlineState.h"
#include "online/Reply.h"
#include "online/ZubCloud.h"

namespace {

using Mail = OnlineState::MailData;
constexpr std::string_view kEvent = "Event_", kNormal = "Normal_", kChurn = "Event_churn_reward"; // senders

std::multiset<std::string> deleting; // mails whose deletion was asked for and not answered yet

std::string dueKey(const std::string& mailId) { return "mail:" + mailId; }

bool isWanted(const std::string& sender) {
    if (sender == kChurn) return RemoteConfigState::Event_churn_reward;
    return sender.starts_with(kEvent) || (sender.starts_with(kNormal) && RemoteConfigState::normal_mail_enable_config);
}

const Json& need(const Json& object, const char* name) {
    if (!object.is_object() || !object.contains(name)) throw std::invalid_argument(std::string("no ") + name);
    return object[name];
}
std::int64_t seconds(const Json& value) {
    const auto number = text::parseInt<std::int64_t>(json::textOf(value));
    if (!number) throw std::invalid_argument("no time: " + json::textOf(value));
    constexpr std::int64_t last = 253402300799; // of the year 9999: dates are made of it
    return std::clamp<std::int64_t>(*number, 0, last);
}

// A text of any length: what is longer than anybody reads would hold the game up while its lines are set.
std::string readable(const Json& text, std::size_t characters) {
    const std::string whole = json::textOf(text);
    const std::string_view beginning = text::cut(whole, characters);
    return std::string(beginning) + (beginning.size() < whole.size() ? " [...]" : "");
}

// None: the mail is not for this game. Throws std::invalid_argument.
std::optional<Mail> readMail(const std::string& id, const Json& value) {
    Mail mail;
    mail.mailId = id;
    mail.initReadState();
    mail.mailFrom = json::textOf(need(value, "efrom"));
    mail.mailStartTime = seconds(need(value, "start_time"));
    mail.mailEndTime = seconds(need(value, "end_time"));
    if (const Json& texts = need(value, "emails"); !texts.is_null()) {
        if (!isWanted(mail.mailFrom)) return std::nullopt;
        mail.mailTitle = readable(need(texts, "eTitle"), 200);
        mail.mailContent = readable(need(texts, "eContent"), 20000); // a dozen printed pages
    }
    if (const Json& goods = need(value, "goods"); !goods.is_boolean()) mail.goodsList = due::readGoods(goods);
    return mail;
}

bool payMail(const std::string& mailId) {
    const std::string mark = store::foreignKey(mailId);
    if (Settings::getInt(mark) > 0) {
        due::forget(dueKey(mailId));
        return true;
    }
    {
        const Settings::Group together;
        if (!due::pay(dueKey(mailId), Goods::GoodSource::Mail)) return false;
        Settings::setInt(mark, 1);
    }
    LocalDB::save();
    if (Mail* mail = OnlineState::findMail(mailId)) mail->updateReadState(true);
    MsgFacade::sendMsg(MsgType::UpdateMailNoticeActivityState);
    return true;
}

// A claimed mail that the backend no longer has was deleted for this player, although no answer said so.
void settleDueMails(const Json& mails) {
    for (const std::string& id : due::idsOf("mail:"))
        if (!mails.contains(id))
            payMail(id);
        else if (!deleting.contains(id)) // else the list may be older than the deletion, whose answer may still get lost
            due::forget(dueKey(id));
}

void takeMails(const std::string& answer) {
    const Json data = reply::data(answer);
    const bool isList = data.is_object() || (data.is_array() && data.empty());
    std::vector<Mail> mails;
    if (data.is_object())
        for (const auto& [id, value] : data.items()) try {
                if (id.empty() || value.is_null()) continue;
                if (auto mail = readMail(id, value)) mails.push_back(std::move(*mail));
            } catch (const std::invalid_argument& failure) { // this one alone is lost
                Log::error(std::string("XGlobal, requestMailData, parse mail data error: \n") + failure.what());
            }
    OnlineState::mailDataList = std::move(mails);
    if (isList && OnlineState::userSigned) settleDueMails(data);        // else it may be the list of nobody
    MsgFacade::sendMsg(MsgType::UpdateMailNoticeActivityState, isList); // false: there was no answer
}

} // namespace

void OnlineState::MailData::initReadState() { hasRead = Settings::getInt(store::foreignKey(mailId)) > 0; }
void OnlineState::MailData::updateReadState(bool state) {
    hasRead = state;
    Settings::setInt(store::foreignKey(mailId), state ? 1 : 0);
    if (state && mailFrom.starts_with(kEvent)) LocalDB::updateRewardReceivedState(text::replace(mailFrom, kEvent, ""), true);
}

void OnlineState::requestMailData(Action emailCallBack) {
    mailDataList.clear();
    auto take = [emailCallBack](const std::string& answer) {
        takeMails(answer);
        callIfSet(emailCallBack);
    };
    ZubCloud::Instance().RequestMail(LocalDB::uniqueCloudUid, GetPimLanguageID(LocalDB::localLanguage), take);
}

bool OnlineState::checkHasUnreadMail() {
    return std::ranges::any_of(mailDataList, [](const MailData& mail) { return !mail.hasRead; });
}
OnlineState::MailData* OnlineState::findMail(const std::string& mailId) {
    const auto found = std::ranges::find(mailDataList, mailId, &MailData::mailId);
    return found == mailDataList.end() ? nullptr : &*found;
}

void OnlineState::claimMail(const std::string& mailId, BoolAction done) {
    MailData* mail = findMail(mailId);
    if (!mail) return callIfSet(done, false);
    if (mail->goodsList.empty()) mail->updateReadState(true);
    if (mail->hasRead) return callIfSet(done, true);
    const auto goods = mail->goodsList;
    if (!due::promise(dueKey(mailId), goods)) return callIfSet(done, false);
    deleting.insert(mailId);
    auto take = [mailId, goods, done](const std::string& answer) {
        if (const auto ended = deleting.find(mailId); ended != deleting.end()) deleting.erase(ended);
        // An earlier press may have brought them already.
        if (!reply::succeeded(answer)) return callIfSet(done, Settings::getInt(store::foreignKey(mailId)) > 0);
        if (!due::isPromised(dueKey(mailId))) due::promise(dueKey(mailId), goods); // a list from before the deletion came between
        callIfSet(done, payMail(mailId));
    };
    ZubCloud::Instance().DeleteMail(LocalDB::uniqueCloudUid, mailId, take);
}

int OnlineState::GetPimLanguageID(LanguageId id) {
    static constexpr int ids[] = {1, 1, 2, 3, 4, 7, 15, 5, 17, 35, 6, 27, 16, 30, 20}; // by LanguageId
    const auto at = static_cast<std::size_t>(id);
    return at < std::size(ids) ? ids[at] : 1;
}

void OnlineState::requestNoticeData(Action) { noticeDataList.clear(); }
