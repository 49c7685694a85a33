/*
 * Checks a request against its kind and leaves its fields in a Call. `understand` looks at the
 * outer fields, opens the envelope if the path asks for one, then checks the inner order, the game
 * and the token. The first fault ends it.
 */
#include "backend/Protocol.h"

#include <algorithm>
#include <charconv>

#include "engine/io/Hash.h"

namespace backend {
namespace {

// The fields in the envelope: a flat object of texts.
bool open(std::string_view ciphertext, Fields& inner) {
    std::optional<std::string> text = hash::decodeBase64(ciphertext);
    if (!text) return false;
    const Json object = flatObject(*text, 32);
    if (!object.is_object()) return false;
    for (const auto& [name, value] : object.items()) {
        if (!value.is_string()) return false;
        inner.emplace_back(name, value.get<std::string>());
    }
    return true;
}

} // namespace

Json flatObject(std::string_view text, int mostMembers) {
    struct Unfit {}; // the rest is not even read
    auto watch = [&](int depth, Json::parse_event_t event, Json&) {
        using enum Json::parse_event_t;
        // Depth 0 is the outermost object. With 32 members allowed, the 33rd key brings the count
        // to -1 and stops the parsing.
        if (event == array_start || (event == object_start && depth > 0) || (event == key && --mostMembers < 0)) throw Unfit();
        return true;
    };
    try {
        Json object = Json::parse(text, watch, false);
        return object.is_object() ? object : Json();
    } catch (const Unfit&) {
        return {};
    }
}

const std::string& Call::operator[](std::string_view name) const {
    static const std::string none;
    const std::string* value = wire::find(fields, name);
    return value ? *value : none;
}

std::int64_t Call::number(std::string_view name, std::int64_t fallback) const {
    const std::string& text = (*this)[name];
    std::int64_t value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text must be a number: "12a", an empty text or one too large gives the fallback.
    return error == std::errc() && end == text.data() + text.size() && !text.empty() ? value : fallback;
}

std::string Call::rankKey() const {
    const std::string& key = (*this)["rank_key"];
    return key.empty() ? (*this)["rank_tag"] + '/' + (*this)["rank_type"] + '/' + (*this)["date"] : key;
}

std::string understand(const Request& request, const wire::Kind& kind, const Keys& keys, Call& call) {
    call = {&request, request.fields};
    // Such a request is not checked at all, and its fields are as they came.
    if (kind.sender == wire::Sender::Anybody) return "";
    if (request.method != "POST") return "no form";

    const bool isSigned = kind.sender == wire::Sender::Player;
    const wire::Form form = request.path == kind.encoded ? wire::Form::Encoded : wire::Form::Plain;
    // Copies, taken before the envelope's fields replace the outer ones. The game is thus judged
    // by what stood outside, and the player inside must be the same as outside.
    const std::string appId = call[kind.sender == wire::Sender::Service ? "appid" : "app_id"], player = call["user_id"];
    if (form == wire::Form::Encoded) {
        if (const auto wrong = wire::firstMisplaced(wire::orderAroundEnvelope(kind), call.fields)) return "misplaced: " + *wrong;
        Fields inner;
        if (!open(call["ciphertext"], inner)) return "unreadable envelope";
        call.fields = std::move(inner);
        if (isSigned && call["user_id"] != player) return "two players";
    }
    if (const auto wrong = wire::firstMisplaced(wire::orderOf(kind, form, call.fields), call.fields))
        return "misplaced: " + *wrong;
    if (appId != keys.appId) return "another game";
    // Comes after the order is checked, and covers the inner fields where there was an envelope.
    if (isSigned && call["token"] != wire::token(call.fields, appId, keys.tokenWord)) return "wrong token";
    return "";
}

} // namespace backend
