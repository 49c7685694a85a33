#pragma once
// Player store: the server's clock, the country, the extra data of the mobile services, the update gift.

#include <cstdint>
#include <string>
#include <vector>

#include <nlohmann/json_fwd.hpp>

#include "core/Action.h"
#include "core/services/ServerFacts.h"

struct StoreServer : ServerFacts {
    static inline int eventServerDay = 0;
    static inline bool signing = false; // a request waits or was sent less than 3 s ago: further ones are dropped
    static inline int retryRequestTimeTimes = 0;
    static inline bool eventSyncSuccess = false; // a server time came while a season is configured
    static void requestTimeServer(float delayTime);
    static void takeServerTime(const std::string& reply); // seconds in decimal; anything else is asked for again
    static void updateServerTime(std::int64_t time);

    static inline std::string countryCode = "NONE";
    static void checkCountryCode();
    static void updateCountryCode(const std::string& cd);

    static inline std::string extraData; // JSON
    static inline bool extraDataGetted = false;
    static inline std::vector<TextAction> getExtraDataCallBack; // those that wait, in order
    static void requestExtraData(TextAction callBack, float delay1Time, float delay2Time);
    static void initExtraDataServerResult(const std::string& serverData);
    static void AnalyticalVideoGiftData(const nlohmann::ordered_json& data);
    static inline std::string promotionUrl, promotionImgUrl;
    static void updatePromotionUrl(const std::string& url);
    static void updatePromotionImgUrl(const std::string& url);

    static inline int nowVersionCode = 0;
    static inline bool hasVersionGift = false;
    static bool checkHasVersionGift();
    static void updateVersionCode(bool state); // false: the gift of this version is settled

    static inline bool hasReturnGift = false;
    static void saveReturnGiftInfo(const std::string& info);
    static void initReturnGiftInfo();
    static void deleteReturnGift(); // marks it as claimed

    // Spare: nothing in the game calls these.
    static void updateServerDay(int day);

protected:
    static void loadServer(); // part of the first init
};
