#pragma once
// The game's log: every message goes to stderr and to all subscribers.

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

// `stack` is empty for Warning and Log. A handler may log, subscribe and unsubscribe; it does not hear what it logs itself.
using Handler = std::function<void(const std::string& message, const std::string& stack, LogType type)>;
int subscribe(Handler handler); // returns the number that unsubscribes it, never 0
void unsubscribe(int id);       // harmless for an unknown or used number

// Spare: nothing in the game calls these.
void assertion(std::string_view message);

} // namespace Log
