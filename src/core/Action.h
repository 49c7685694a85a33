/*
 * Names the common callback types and skips the call of an empty std::function, which would throw
 * std::bad_function_call.
 */
#pragma once

#include <functional>
#include <string>

using Action = std::function<void()>;
using TextAction = std::function<void(const std::string&)>;
using BoolAction = std::function<void(bool)>;

// Empty actions may be passed everywhere.
template <typename F, typename... A> void callIfSet(const F& action, A&&... arguments) {
    if (action) action(std::forward<A>(arguments)...);
}
