#pragma once

#include <string>

// A player of the online events with the records that the backend keeps.
class ParsePlayer {
public:
    std::string name, carName, countryCode;
    int defAvatar = 0, brandIdx = 0;
};
