#include "backend/Protocol.h"

#include <algorithm>
#include <charconv>

#include "engine/io/Hash.h"
#include "engine/io/Json.h"

namespace backend {
namespace {

// The first field that stands where another should; "" when all are as the words say.
std::string firstMisplaced(const Fields& fields, const std::string& words) {
    std::size_t at = 0;
    for (std::size_t begin = 0; begin < words.size();) {
        std::size_t end = std::min(words.find(' ', begin), words.size());
        std::string_view word(words.data() + begin, end - begin);
        begin = end + 1;
        if (word.empty()) continue;
        const bool optional = word.ends_with('?');
        if (optional) word.remove_suffix(1);
        if (at < fields.size() && fields[at].first == word)
            ++at;
        else if (!optional)
            return std::string(word);
    }
    return at < fields.size() ? "an unknown field" : "";
}

std::string orderOf(const Shape& shape, const Fields& fields, bool encoded) {
    if (shape.form == Form::Service) return std::string(shape.fields);
    if (shape.form == Form::Probe) return "url";
    if (shape.form == Form::Login)
        return encoded ? "uuid plat? plat_id? version v_api?" : "app_id uuid plat? plat_id? version debug";
    const std::size_t bar = std::min(shape.fields.find('|'), shape.fields.size());
    std::string words = encoded ? "" : "app_id ";
    words += "user_id uuid stamp token ";
    words += shape.fields.substr(0, bar);
    words += encoded ? " version v_api? " : " version debug ";
    if (bar < shape.fields.size()) words += shape.fields.substr(bar + 1);
    if (const std::size_t list = words.find("LIST"); list != words.npos) {
        const bool byTag = std::ranges::any_of(fields, [](const auto& field) { return field.first == "rank_tag"; });
        words.replace(list, 4, byTag ? "rank_tag rank_type date" : "rank_key");
    }
    return words;
}

// The fields in the envelope: a flat object of texts.
bool open(std::string_view ciphertext, Fields& inner) {
    std::optional<std::string> text = hash::decodeBase64(ciphertext);
    if (!text) return false;
    bool fine = true;
    int keys = 0;
    auto flat = [&](int depth, nlohmann::detail::parse_event_t event, Json&) {
        using Event = nlohmann::detail::parse_event_t;
        if (depth > 1 || event == Event::array_start || (event == Event::key && ++keys > 32)) fine = false;
        return fine;
    };
    Json object = Json::parse(*text, flat, false);
    if (!fine || !object.is_object()) return false;
    for (const auto& [name, value] : object.items()) {
        if (!value.is_string()) return false;
        inner.emplace_back(name, value.get<std::string>());
    }
    return true;
}

} // namespace

const std::string& Call::operator[](std::string_view name) const {
    static const std::string none;
    auto found = std::ranges::find(fields, name, [](const auto& field) -> std::string_view { return field.first; });
    return found == fields.end() ? none : found->second;
}

std::int64_t Call::number(std::string_view name, std::int64_t fallback) const {
    const std::string& text = (*this)[name];
    std::int64_t value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() && !text.empty() ? value : fallback;
}

std::string Call::rankKey() const {
    const std::string& key = (*this)["rank_key"];
    return key.empty() ? (*this)["rank_tag"] + '/' + (*this)["rank_type"] + '/' + (*this)["date"] : key;
}

std::string understand(const Request& request, const Shape& shape, const Keys& keys, Call& call) {
    call = {&request, request.fields};
    if (shape.form == Form::Open) return "";
    if (request.method != "POST") return "no form";

    const bool encoded = request.path == shape.encoded;
    const std::string appId = call[shape.form == Form::Service ? "appid" : "app_id"], player = call["user_id"];
    if (encoded) {
        const char* outer = shape.form == Form::Probe   ? "app_id ciphertext"
                            : shape.form == Form::Login ? "app_id version ciphertext"
                                                        : "app_id version user_id ciphertext";
        if (const std::string wrong = firstMisplaced(request.fields, outer); !wrong.empty()) return "misplaced: " + wrong;
        Fields inner;
        if (!open(call["ciphertext"], inner)) return "unreadable envelope";
        call.fields = std::move(inner);
        if (shape.form == Form::Player && call["user_id"] != player) return "two players";
    }
    if (const std::string wrong = firstMisplaced(call.fields, orderOf(shape, call.fields, encoded)); !wrong.empty())
        return "misplaced: " + wrong;
    if (appId != keys.appId) return "another game";
    if (shape.form == Form::Player &&
        call["token"] != hash::md5(call["user_id"] + keys.tokenWord + appId + call["uuid"] + call["stamp"]))
        return "wrong token";
    return "";
}

} // namespace backend
