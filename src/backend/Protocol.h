#pragma once
// What the game asks: the kinds of requests, their fields and their order, the encoded envelope, the token.

#include <cstdint>
#include <string>
#include <string_view>

#include "backend/HttpServer.h"

namespace backend {

enum class Form {
    Login,   // names a device; no token
    Player,  // signed for one player
    Service, // names the player only
    Probe,   // the size of a file
    Open     // without fields
};

// What a request must look like. `fields` are those of its kind in their order: "?" marks one that may be missing, "LIST" names a
// score list by its key, or by tag, period and date; what stands behind "|" closes the request.
struct Shape {
    std::string_view plain, encoded; // the paths of its two forms; "" for none
    Form form;
    std::string_view fields = {};
    bool isAskedAt(std::string_view path) const { return path == plain || path == encoded; }
};

// A request whose form, order of fields and token are right.
struct Call {
    const Request* http = nullptr;
    Fields fields = {}; // those of the envelope, if it came in one

    const std::string& operator[](std::string_view name) const; // "" when missing
    std::int64_t number(std::string_view name, std::int64_t fallback = 0) const;
    std::string rankKey() const; // of the list that it names in one of two ways
};

struct Keys {
    std::string appId, tokenWord;
};

// Reads the request into `call`. The fault of one that is not as it must be, else "".
std::string understand(const Request& request, const Shape& shape, const Keys& keys, Call& call);

} // namespace backend
