#pragma once
// Reads a request as Wire.h describes it: the order of its fields, the envelope, the token.

#include <cstdint>
#include <string>
#include <string_view>

#include "backend/HttpServer.h"
#include "engine/io/Json.h"

namespace backend {

// A request whose form, order of fields and token are right.
struct Call {
    const Request* http = nullptr;
    Fields fields = {}; // those of the envelope, if it came in one

    const std::string& operator[](std::string_view name) const; // "" when missing
    std::int64_t number(std::string_view name, std::int64_t fallback = 0) const;
    std::string rankKey() const; // of the list that it names in one of two ways
};

Json flatObject(std::string_view text, int mostMembers); // null for anything but an object of so many plain values

struct Keys {
    std::string appId, tokenWord;
};

// Reads the request into `call`. The fault of one that is not as it must be, else "".
std::string understand(const Request& request, const wire::Kind& kind, const Keys& keys, Call& call);

} // namespace backend
