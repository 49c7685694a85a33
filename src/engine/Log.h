#pragma once
// The game's log: every message goes to all subscribers and to the terminal, which may be told to show faults alone.

#include <exception>
#include <functional>
#include <string>
#include <string_view>

#include "engine/Names.h"

NAMED_ENUM(LogType, Error, Assert, Warning, Log, Exception)

namespace Log {

void info(std::string_view message);
void warning(std::string_view message);
void error(std::string_view message);
void exception(const std::exception& failure, std::string_view context = {}); // "context: what"
void routine(std::string_view message, LogType type); // a warning or an error by its kind, though nothing is wrong

void showOnlyFaults(bool only); // on the terminal: neither infos nor routine

// `stack` is empty for Warning and Log. A handler may log, subscribe and unsubscribe; it does not hear what it logs itself.
using Handler = std::function<void(const std::string& message, const std::string& stack, LogType type)>;
int subscribe(Handler handler); // returns the number that unsubscribes it, never 0
void unsubscribe(int id);       // harmless for an unknown or used number

// Spare: nothing in the game calls these.
void assertion(std::string_view message);

} // namespace Log
