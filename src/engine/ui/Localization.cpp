/*
 * Keeps one table of texts for the whole program and looks terms up in the current language.
 * load() reads a comma-separated table into a local copy and takes it over only when every row is
 * right, so a bad file leaves the old texts in place. A new table or another language calls the
 * handlers left with onChange().
 */
#include "engine/ui/Localization.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include <fmt/format.h>

#include "engine/Log.h"
#include "engine/Text.h"

namespace Localization {
namespace {

using Row = std::vector<std::string>;

// Each row in `texts` is as long as `languages`, since load() pads short ones; translate() relies
// on this when it indexes with `current`.
struct Terms {
    Row languages;
    std::unordered_map<std::string, Row> texts; // by key, one text for each language
};

Terms terms;
std::size_t current = 0; // index into the languages
std::vector<std::pair<int, std::function<void()>>> handlers;
int lastHandler = 0;

void tellChange() {
    // Walks a copy, so a handler may add or remove entries meanwhile. One removed by an earlier
    // handler is skipped by its id; one added now waits for the next change.
    auto listeners = handlers;
    for (auto& [id, handler] : listeners)
        if (std::ranges::any_of(handlers, [id = id](const auto& kept) { return kept.first == id; })) handler();
}

// Reads one row of cells and leaves `table` behind its line break. A quoted cell may hold commas, line breaks and "".
// Returns what is wrong, or nothing.
std::string readRow(std::string_view& table, Row& row, int& line) {
    row.assign(1, "");
    std::size_t i = 0;
    bool quoted = false, closed = false;
    for (; i < table.size(); ++i) {
        char c = table[i];
        // Line breaks inside quotes count too, so later messages name the right line.
        if (c == '\n') ++line;
        if (quoted) {
            if (c != '"')
                row.back() += c;
            else if (i + 1 < table.size() && table[i + 1] == '"')
                row.back() += table[++i];
            else
                quoted = false, closed = true;
        } else if (c == ',') {
            row.emplace_back();
            closed = false;
        } else if (c == '\n') {
            break;
        } else if (c == '"' && row.back().empty() && !closed) {
            // A quote opens a cell just at its start; in 5" it is an ordinary character.
            quoted = true;
        } else if (c != '\r') {
            if (closed) return "text after a closing quote";
            row.back() += c;
        }
    }
    table.remove_prefix(std::min(i + 1, table.size()));
    return quoted ? "a quote is never closed" : "";
}

} // namespace

bool load(std::string_view table, std::string_view fileName) {
    Terms loaded;
    // A byte order mark would otherwise stick to the first cell, or hide a "#" there.
    if (table.starts_with("\xEF\xBB\xBF")) table.remove_prefix(3);
    for (int line = 1; !table.empty();) {
        int first = line;
        bool comment = table.starts_with('#');
        Row row;
        if (comment) {
            // Without a line break find() gives npos, and the smaller value then removes the whole
            // rest.
            table.remove_prefix(std::min(table.find('\n'), table.size() - 1) + 1);
            ++line;
            continue;
        }
        std::string wrong = readRow(table, row, line);
        if (wrong.empty() && row.size() == 1 && text::trim(row[0]).empty()) continue;
        std::string key = row[0];
        row.erase(row.begin());
        if (!wrong.empty()) {
        } else if (loaded.languages.empty()) {
            loaded.languages = row;
            if (row.empty()) wrong = "the first line names no language";
        } else if (row.size() > loaded.languages.size()) {
            wrong = fmt::format("{} texts for {} languages", row.size(), loaded.languages.size());
        } else {
            // A missing translation becomes an empty text, for which translate() falls back.
            row.resize(loaded.languages.size());
            if (!loaded.texts.emplace(key, std::move(row)).second) wrong = fmt::format("the term \"{}\" stands twice", key);
        }
        if (!wrong.empty()) {
            Log::error(fmt::format("{}:{}: {}", fileName, first, wrong));
            return false;
        }
    }
    // A copy, as language() refers into the table that is about to be replaced. The choice is
    // found again by name, because its column may have moved; if it is gone, the first language
    // applies.
    std::string before = language();
    terms = std::move(loaded);
    current = 0;
    for (std::size_t i = 0; i < terms.languages.size(); ++i)
        if (terms.languages[i] == before) current = i;
    tellChange();
    return true;
}

std::string translate(std::string_view term) {
    auto found = terms.texts.find(std::string(term));
    if (found == terms.texts.end()) return std::string(term);
    const Row& texts = found->second;
    // With "Play" in the first language and nothing in the second, the second shows "Play" too; if
    // both are empty, the term itself appears.
    return !texts[current].empty() ? texts[current] : !texts[0].empty() ? texts[0] : std::string(term);
}

bool hasLanguage(std::string_view name) { return std::ranges::find(terms.languages, name) != terms.languages.end(); }

bool setLanguage(std::string_view name) {
    auto found = std::ranges::find(terms.languages, name);
    if (found == terms.languages.end()) return false;
    std::size_t index = found - terms.languages.begin();
    // Choosing the current language again succeeds without calling the handlers.
    if (std::exchange(current, index) != index) tellChange();
    return true;
}

// The reference holds until the next load(); copy the name to keep it longer.
const std::string& language() {
    static const std::string none;
    return terms.languages.empty() ? none : terms.languages[current];
}

int onChange(std::function<void()> handler) {
    handlers.emplace_back(++lastHandler, std::move(handler));
    return lastHandler;
}

std::string fill(std::string_view text, std::initializer_list<std::pair<std::string_view, std::string_view>> values) {
    std::string result(text);
    // The doubled braces stand for single ones: the name VALUE looks for "{[VALUE]}". Pairs work
    // one after another, so a value filled in early is itself searched for later names.
    for (const auto& [name, value] : values) result = text::replace(result, fmt::format("{{[{}]}}", name), value);
    return result;
}

// Spare: nothing in the game calls these.

bool hasTerm(std::string_view term) { return terms.texts.contains(std::string(term)); }

void removeOnChange(int id) {
    std::erase_if(handlers, [id](const auto& entry) { return entry.first == id; });
}

} // namespace Localization
