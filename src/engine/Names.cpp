/*
 * Builds lookup tables between the values and the names of an enumeration's members. A table gets
 * the member list twice: as text, which is cut into names, and as a function that declares the
 * same members as Recorder variables, whose constructors note the values the enumeration would
 * give them. The two lists are then joined by position.
 */
#include "engine/Names.h"

#include <algorithm>
#include <cassert>
#include <utility>

namespace names {
namespace {

// Where Recorders put their values. It is set only while the declare() of a Table runs; a Recorder
// made at another time would have no list to write to.
thread_local std::vector<int>* recording = nullptr;

constexpr std::string_view kKeywords[] = {
    "and",    "auto",     "break",  "case",     "catch",    "char",    "class",  "const",    "continue", "default", "delete",
    "do",     "double",   "else",   "enum",     "explicit", "export",  "extern", "false",    "float",    "for",     "friend",
    "goto",   "if",       "inline", "int",      "long",     "new",     "not",    "operator", "or",       "private", "protected",
    "public", "register", "return", "short",    "signed",   "static",  "struct", "switch",   "template", "this",    "throw",
    "true",   "try",      "union",  "unsigned", "using",    "virtual", "void",   "while",    "xor"};

// "Run = 5" -> "Run"; "new_" -> "new".
std::string_view memberName(std::string_view text) {
    constexpr std::string_view kBlank = " \t\n";
    text.remove_prefix(std::min(text.find_first_not_of(kBlank), text.size()));
    text = text.substr(0, text.find_first_of(" \t\n="));
    if (text.ends_with('_') && std::ranges::find(kKeywords, text.substr(0, text.size() - 1)) != std::end(kKeywords))
        text.remove_suffix(1);
    return text;
}

} // namespace

Recorder::Recorder() : Recorder(recording->empty() ? 0 : recording->back() + 1) {}
Recorder::Recorder(int explicitValue) : value(explicitValue) { recording->push_back(value); }

Table::Table(std::string_view members, void (*declare)()) {
    // The outer list is put back afterwards, as declare() may itself cause another table to be
    // made.
    std::vector<int>* outer = std::exchange(recording, &values_);
    declare();
    recording = outer;

    int depth = 0; // commas inside a value's parentheses separate nothing
    size_t start = 0;
    for (size_t i = 0; i <= members.size(); ++i) {
        // A comma made up at the end closes the last member.
        char c = i < members.size() ? members[i] : ',';
        depth += (c == '(') - (c == ')');
        if (c != ',' || depth != 0) continue;
        // The names are views into `members`, so that text must outlive the table; the macro
        // passes a literal.
        names_.push_back(memberName(members.substr(start, i - start)));
        start = i + 1;
    }
    assert(names_.size() == values_.size());
    for (size_t i = 0; i < names_.size(); ++i) {
        byValue_.try_emplace(values_[i], names_[i]);
        byName_.try_emplace(names_[i], values_[i]);
    }
}

std::string_view Table::name(int value) const {
    auto found = byValue_.find(value);
    return found == byValue_.end() ? std::string_view() : found->second;
}

std::optional<int> Table::value(std::string_view name) const {
    auto found = byName_.find(name);
    return found == byName_.end() ? std::nullopt : std::optional<int>(found->second);
}

} // namespace names
