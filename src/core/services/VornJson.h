#pragma once
// The JSON texts that go to the mobile services and come from them.

#include "engine/io/Json.h"

struct VornJson {
    static Json Deserialize(std::string_view text) { return json::parseForeign(text); } // null for an invalid text
    static std::string Serialize(const Json& value) { return json::write(value); }      // in one line
};
