#pragma once
// What the backend's answers have in common: {"status": 1, "data": ...}. They may be anything, also made to do harm.

#include <optional>
#include <string>

#include "engine/Text.h"
#include "engine/io/Json.h"

namespace reply {

// The status; none for an answer that is no answer.
inline std::optional<std::int64_t> status(const Json& answer) {
    const Json& status = json::member(answer, "status");
    return status.is_number_integer() ? std::optional(json::getInt64(answer, "status")) : std::nullopt;
}

// The "data" of a successful answer; null for any other.
inline Json data(const std::string& text) {
    const Json answer = json::parseForeign(text);
    return status(answer) == 1 ? json::member(answer, "data") : Json();
}
inline bool succeeded(const std::string& text) { return status(json::parseForeign(text)) == 1; }

inline std::optional<int> number(const Json& data) {
    return data.is_number_integer() ? text::parseInt(json::write(data)) : std::nullopt;
}

} // namespace reply
