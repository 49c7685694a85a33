#pragma once
// What the game asks: the kinds of requests, their fields and their order, the encoded envelope, the token.

#include <cstdint>
#include <optional>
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

enum class Kind {
    Login,
    SetText,
    SetFields,
    GetText,
    GetField,
    GetFields,
    SetScore,
    RanksAround,
    Ranks,
    RankPage,
    Score,
    Place,
    Upload,
    FileUrl,
    FriendRanks,
    SetScoreOfFew,
    LeaveRanks,
    RanksWithScore,
    RankReward,
    CheckCode,
    Clock,
    Mail,
    DeleteMail,
    Nothing,
    FileSize,
    MarkCode,
    Country
};

// A request whose form, order of fields and token are right.
struct Call {
    Kind kind = Kind::Nothing;
    Form form = Form::Open;
    Fields fields; // all, those of the envelope included
    const Request* http = nullptr;

    const std::string& operator[](std::string_view name) const; // "" when missing
    std::int64_t number(std::string_view name, std::int64_t fallback = 0) const;
    std::string rankKey() const; // of the list that it names in one of two ways
};

struct Keys {
    std::string appId, tokenWord;
};

// None for an unknown path. A request that is not as it must be has its fault in `refusal`.
std::optional<Call> understand(const Request& request, const Keys& keys, std::string& refusal);

} // namespace backend
