/*
 * Turns JSON text into ordered values and takes typed members out of them. Text enters through
 * parse(), which answers bad input with null, through parseForeign(), which also bounds depth and
 * size, or through readResource(), which throws. The getters all look their key up with member(),
 * so a missing key, a value of another kind and an `object` that is none end alike in the
 * fallback.
 */
#include "engine/io/Json.h"

#include <limits>

#include "engine/DataNode.h"
#include "engine/io/Resources.h"

namespace json {
namespace {

// Saturates: what does not fit gives the nearest value, NaN gives 0.
template <class Int> Int wholeNumber(const Json& value) {
    using Limits = std::numeric_limits<Int>;
    // Unsigned comes first because is_number_integer() is true for it too, and a value above the
    // signed 64-bit range would turn negative there. 3000000000 asked for as int gives 2147483647.
    if (value.is_number_unsigned())
        return static_cast<Int>(std::min(value.get<std::uint64_t>(), static_cast<std::uint64_t>(Limits::max())));
    if (value.is_number_integer())
        return static_cast<Int>(std::clamp<std::int64_t>(value.get<std::int64_t>(), Limits::min(), Limits::max()));
    double number = value.get<double>();
    // As a double the 64-bit maximum rounds up to 2^63, so >= also catches 2^63 itself, which the
    // cast below could not represent.
    if (number >= static_cast<double>(Limits::max())) return Limits::max();
    if (number <= static_cast<double>(Limits::min())) return Limits::min();
    return number == number ? static_cast<Int>(number) : 0;
}

} // namespace

Json parse(std::string_view text, std::string* error) {
    try {
        return Json::parse(text);
    } catch (const Json::exception& failure) {
        // "[json.exception.parse_error.101] parse error at line 2, column 5: ..." without the tag
        std::string_view message = failure.what();
        if (error) *error = message.substr(std::min(message.find("] ") + 2, message.size()));
        return nullptr;
    }
}

// The parser looks at all members before it for each key, and at the end of each object in an array.
Json parseForeign(std::string_view text) {
    constexpr int deepest = 16, mostMembers = 4096; // of all objects and arrays together
    struct TooMuch {};
    int members = 0;
    auto watch = [&](int depth, Json::parse_event_t event, Json&) {
        using enum Json::parse_event_t;
        // Counts values and containers below the root, not keys: {"a":[1,2]} makes 3, the array
        // and its two numbers.
        members += depth > 0 && (event == value || event == object_start || event == array_start);
        // Throwing ends the parse at once; returning false would only drop this value and read on.
        if (depth > deepest || members > mostMembers) throw TooMuch();
        return true;
    };
    try {
        // With exceptions off, a syntax error comes back as a discarded value, which the next line
        // turns into null.
        Json parsed = Json::parse(text, watch, false);
        return parsed.is_discarded() ? Json() : parsed;
    } catch (const TooMuch&) {
        return {};
    }
}

Json readResource(const std::string& path) {
    auto file = Resources::read(path);
    if (!file) throw DataError(path + ": there is no such file");
    std::string error;
    Json value = parse(file->text(), &error);
    // Success is told by the empty error, not by the value: a file that holds just null is valid.
    if (error.empty()) return value;
    DataNode::parseJson(file->text(), file->file); // names the line
    throw DataError(file->file + ": " + error);
}

std::string write(const Json& value, int indent) { return value.dump(indent, ' ', false, Json::error_handler_t::replace); }

const Json& member(const Json& object, std::string_view key) {
    // Static, so that the returned reference outlives the call; a reference to a found member
    // lives only as long as `object`.
    static const Json missing;
    if (!object.is_object()) return missing;
    for (const auto& item : object.get_ref<const Json::object_t&>())
        if (item.first == key) return item.second;
    return missing;
}

std::int64_t getInt64(const Json& object, std::string_view key, std::int64_t fallback) {
    const Json& value = member(object, key);
    return value.is_number() ? wholeNumber<std::int64_t>(value) : fallback;
}

int getInt(const Json& object, std::string_view key, int fallback) {
    const Json& value = member(object, key);
    return value.is_number() ? wholeNumber<int>(value) : fallback;
}

float getFloat(const Json& object, std::string_view key, float fallback) {
    const Json& value = member(object, key);
    return value.is_number() ? value.get<float>() : fallback;
}

bool getBool(const Json& object, std::string_view key, bool fallback) {
    const Json& value = member(object, key);
    return value.is_boolean() ? value.get<bool>() : fallback;
}

std::string getText(const Json& object, std::string_view key, std::string_view fallback) {
    const Json& value = member(object, key);
    return value.is_string() ? value.get<std::string>() : std::string(fallback);
}

// Strings are taken out directly, since write() would add quotes and escapes.
std::string textOf(const Json& value) {
    return value.is_string() ? value.get<std::string>() : value.is_null() ? std::string() : write(value);
}

// Spare: nothing in the game calls these.

double getDouble(const Json& object, std::string_view key, double fallback) {
    const Json& value = member(object, key);
    return value.is_number() ? value.get<double>() : fallback;
}

} // namespace json
