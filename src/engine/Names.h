#pragma once
// Enumerations whose member names are data: store keys, window and clip names, terms, log texts.
//
//     NAMED_ENUM(Weather, Clear, Rain = 5, Snow)                 // enum class Weather : int, outside classes
//     struct Race { NESTED_ENUM(Phase, None = -1, Grid, Run) };  // the same as a member: Race::Phase
//     nameOf(Weather::Snow) == "Snow";  valueOf<Race::Phase>("Grid") == Race::Phase::Grid;
//
// No comma after the last member. A member whose name is a C++ keyword takes an underscore (`new_`), its text does not.

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace names {

class Table {
public:
    // `members` is the text between the braces of the enumeration, `declare` creates one Recorder for each member.
    Table(std::string_view members, void (*declare)());
    std::string_view name(int value) const; // "" when no member has the value; the first of several members with one value
    std::optional<int> value(std::string_view name) const;
    std::span<const int> values() const { return values_; } // in order of declaration

    // Spare: nothing in the game calls these.
    std::span<const std::string_view> allNames() const { return names_; }

private:
    std::vector<int> values_;
    std::vector<std::string_view> names_;
    std::unordered_map<int, std::string_view> byValue_;
    std::unordered_map<std::string_view, int> byName_;
};

// Stands in for a member while a table is made: counts like an enumeration does, and notes its value.
struct [[maybe_unused]] Recorder {
    Recorder();
    Recorder(int explicitValue);
    Recorder(const Recorder& other) : Recorder(other.value) {}
    operator int() const { return value; }
    int value;
};

} // namespace names

#define NAMED_ENUM_WITH(linkage, Name, ...)                                                                                      \
    enum class Name : int { __VA_ARGS__ };                                                                                       \
    linkage const names::Table& namesOfEnum(Name) {                                                                              \
        static const names::Table table(#__VA_ARGS__, [] { names::Recorder __VA_ARGS__; });                                      \
        return table;                                                                                                            \
    }
#define NAMED_ENUM(Name, ...) NAMED_ENUM_WITH(inline, Name, __VA_ARGS__)
#define NESTED_ENUM(Name, ...) NAMED_ENUM_WITH(friend inline, Name, __VA_ARGS__)

template <class E> std::string_view nameOf(E value) { return namesOfEnum(value).name(static_cast<int>(value)); }

// The name, or the number in decimal for a value without one.
template <class E> std::string nameOrNumber(E value) {
    std::string_view name = nameOf(value);
    return name.empty() ? std::to_string(static_cast<int>(value)) : std::string(name);
}

template <class E> std::optional<E> valueOf(std::string_view name) {
    std::optional<int> value = namesOfEnum(E{}).value(name);
    return value ? std::optional<E>(static_cast<E>(*value)) : std::nullopt;
}

// All members in order of declaration.
template <class E> const std::vector<E>& allValues() {
    static const std::vector<E> all = [] {
        std::vector<E> list;
        for (int value : namesOfEnum(E{}).values()) list.push_back(static_cast<E>(value));
        return list;
    }();
    return all;
}
