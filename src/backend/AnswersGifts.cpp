// Mails and redeem codes. Both pay each player once. They are authored in data/Backend/Gifts.json:
//
//   "mails": {"ID": {"from": "Normal_...", "days": 30, "texts": {"LANGUAGE": {"title": "", "content": ""}}, "goods": [...]}}
//   "codes": {"CODE": {"goods": [...], "until": "2030-12-31", "players": 100}}
//
// LANGUAGE is the number that the game sends: 4 is English, which stands for those that are missing. A mail stays for "days" from
// the player's first visit on. One to everybody says when it is sent, "sent": "2030-12-01", and stays for "days" from then on.
// "until" is a code's last day. Without it the code holds for ever, without "players" for everybody. Dates are those of this
// computer's calendar.

#include "backend/Answers.h"

#include <algorithm>
#include <cctype>
#include <ctime>

#include <fmt/format.h>

#include "engine/WallClock.h"

namespace backend {
namespace {

constexpr int kInvalid = 201, kUsed = 202;

std::string textIn(const Json& texts, const std::string& language, std::string_view what) {
    const Json& own = json::member(texts, language);
    return json::getText(own.is_object() ? own : json::member(texts, "4"), what);
}

// As players type them: small letters and blanks around do not matter.
std::string plain(std::string code) {
    std::erase_if(code, [](unsigned char c) { return std::isspace(c); });
    std::ranges::transform(code, code.begin(), [](unsigned char c) { return static_cast<char>(std::toupper(c)); });
    return code;
}

std::string today(std::int64_t now) {
    const WallClock::Date date = WallClock::local(static_cast<double>(now));
    return fmt::format("{:04}-{:02}-{:02}", date.year, date.month, date.day);
}

// So many days after it: some nights are an hour longer.
std::int64_t startOf(const std::string& day, int later) {
    std::tm date{};
    strptime(day.c_str(), "%Y-%m-%d", &date);
    date.tm_mday += later;
    date.tm_isdst = -1; // as it is then
    return std::mktime(&date);
}

} // namespace

Reply Answers::mail(const Call& call) {
    const std::string& uid = call["uid"];
    if (!isAddressee(call)) return status(0);
    Json box = Json::object();
    const std::int64_t joined = records_.joined(uid);
    for (const auto& [id, mail] : json::member(gifts_, "mails").items()) {
        const std::string day = json::getText(mail, "sent");
        if (day > today(now())) continue;
        const int days = json::getInt(mail, "days", 30);
        const std::int64_t sent = day.empty() ? joined : startOf(day, 0);
        const std::int64_t ends = day.empty() ? joined + days * std::int64_t{86400} : startOf(day, days);
        if (now() > ends || records_.isMarked(uid, "mail " + id)) continue;
        const Json& goods = json::member(mail, "goods");
        const Json& texts = json::member(mail, "texts");
        Json& entry = box[id];
        entry["efrom"] = json::getText(mail, "from");
        entry["start_time"] = sent;
        entry["end_time"] = ends;
        entry["emails"] = {{"eTitle", textIn(texts, call["lid"], "title")}, {"eContent", textIn(texts, call["lid"], "content")}};
        entry["goods"] = goods.is_array() && !goods.empty() ? goods : Json(false);
    }
    return data(std::move(box));
}

// Only the first time is a success: whoever hears it takes the goods.
Reply Answers::deleteMail(const Call& call) {
    const std::string& id = call["id"];
    if (!isAddressee(call) || !json::member(json::member(gifts_, "mails"), id).is_object()) return status(0);
    return status(records_.markOnce(call["uid"], "mail " + id));
}

Reply Answers::checkCode(const Call& call) {
    const std::string code = plain(call["redcode"]);
    const Json& codes = json::member(gifts_, "codes");
    const Json& gift = json::member(codes, code);
    if (!isAddressee(call)) return status(0);
    // Whoever guesses too much hears nothing of the right ones either.
    const std::string& address = call.http->address;
    if (options_.open && !(gift.is_object() ? codes_.allows(address) : codes_.allow(address))) return status(0);
    if (!gift.is_object()) return status(kInvalid);
    if (records_.isMarked(call["uid"], "code " + code)) return status(kUsed);
    const std::string until = json::getText(gift, "until");
    if (!until.empty() && today(now()) > until) return status(kInvalid);
    if (const int most = json::getInt(gift, "players"); most > 0 && records_.countOf("code " + code) >= most)
        return status(kInvalid); // "used" would say: by this player, who may still be owed the goods
    Json answer;
    answer["status"] = 200;
    answer["data"] = json::member(gift, "goods");
    answer["id"] = std::distance(codes.begin(), codes.find(code)) + 1;
    return {.body = json::write(answer)};
}

Reply Answers::markCode(const Call& call) {
    const std::string code = plain(call["redcode"]);
    if (json::parse(checkCode(call).body)["status"] != 200) return status(0);
    return status(records_.markOnce(call["uid"], "code " + code));
}

} // namespace backend
