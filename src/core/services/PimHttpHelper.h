#pragma once

#include "core/services/ZubHttpHelper.h"

// The way to the statistics and to the older leaderboard service: that of the backend, but an answer counts whatever its code.
struct PimHttpHelper {
    static PimHttpHelper* Instance() {
        static PimHttpHelper helper;
        return &helper;
    }
    void MakeRequest(const std::string& url, TextAction callback, WebRequest::Fields param,
                     std::optional<std::string> binaryData = {}) {
        ZubHttpHelper::Instance()->MakeRequest(url, std::move(callback), std::move(param), std::move(binaryData), 10,
                                               ZubHttpHelper::Accept::AnyCode);
    }
};
