#pragma once
// Terms in the player's language. The terms file is one table:
//
//     Key,English,German          # the first line names the languages
//     # a comment
//     正在加载,Loading,Lädt
//     Price,"Costs {tmp}, now ""half""",    an empty cell reads as the first language

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

namespace Localization {

// Replaces all terms. False, and an error in the log that names the line, when the table is broken; the old terms stay.
bool load(std::string_view table, std::string_view fileName = "terms");

std::string translate(std::string_view term); // the term itself when there is no text for it

bool hasLanguage(std::string_view name);
bool setLanguage(std::string_view name); // false, and no change, for an unknown one
const std::string& language();           // "" before anything is loaded

// Called after the language or the terms changed; returns the number that takes the handler off again.
int onChange(std::function<void()> handler);

// Puts values in place of "{[NAME]}".
std::string fill(std::string_view text, std::initializer_list<std::pair<std::string_view, std::string_view>> values);

// Spare: nothing in the game calls these.
bool hasTerm(std::string_view term);
void removeOnChange(int id);

} // namespace Localization
