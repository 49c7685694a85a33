#pragma once

#include <string>

#include "core/Action.h"
#include "engine/Task.h"

// The game's backend. NOT BUILT YET: every reply is empty, as from a server that cannot be reached.
class ZubCloud {
public:
    static ZubCloud& Instance() {
        static ZubCloud cloud;
        return cloud;
    }
    void RequestServerSecTime(TextAction listener, int timeoutSecond); // Unix seconds in decimal
    Task RequestCountryCode(std::string ipStr, TextAction listener,
                            int timeoutSecond); // JSON with "countryCode"; "": own address
    void SubmitFeedback(const std::string& uniqueUid, const std::string& nickName, const std::string& feedbackData,
                        const TextAction& listener, int timeoutSecond);
};
