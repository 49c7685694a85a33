#pragma once
// JSON with its members in order. For .cpp files; headers that only name the type include <nlohmann/json_fwd.hpp>.
// A number with a point reads as a double, any other as a 64-bit integer.

#include <cstdint>
#include <string>
#include <string_view>

#include <nlohmann/json.hpp>

using Json = nlohmann::ordered_json;

namespace json {

// Null for invalid text; `error` then says line, column and what is wrong.
Json parse(std::string_view text, std::string* error = nullptr);
// For texts from outside: null also for one that is nested so deeply, or has so many members, that working on it would harm.
Json parseForeign(std::string_view text);
Json readResource(const std::string& pathWithExtension); // DataError, with file and line, when absent or broken
std::string write(const Json& value, int indent = -1);   // -1: one line. Never throws, broken UTF-8 becomes U+FFFD

// The member, or a null value when `object` is no object or has no such member.
const Json& member(const Json& object, std::string_view key);

// Members by kind; `fallback` when missing or of another kind. Integers take doubles too, cut to a whole number.
std::int64_t getInt64(const Json& object, std::string_view key, std::int64_t fallback = 0);
int getInt(const Json& object, std::string_view key, int fallback = 0);
float getFloat(const Json& object, std::string_view key, float fallback = 0);
bool getBool(const Json& object, std::string_view key, bool fallback = false);
std::string getText(const Json& object, std::string_view key, std::string_view fallback = {});

// A text as it is, null as "", anything else as JSON writes it.
std::string textOf(const Json& value);

// Spare: nothing in the game calls these.
double getDouble(const Json& object, std::string_view key, double fallback = 0);

} // namespace json
