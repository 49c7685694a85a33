/*
 * Keeps what the server said in static fields paired with store keys. The update methods hand key,
 * field and new value to keep, and loadServer fills the same fields from the same keys at load.
 */
#include "core/LocalDB.h"
#include "core/StoreKeys.h"

using namespace store;

// NOT BUILT YET: requests, extra data and the update gift.
void StoreServer::requestTimeServer(float) {}
void StoreServer::updateServerTime(std::int64_t time) { keep(keys::serverTime, serverTime, time); }
void StoreServer::updateServerDay(int day) { keep(keys::serverDay, eventServerDay, day); }
void StoreServer::checkCountryCode() {}
void StoreServer::updateCountryCode(const std::string& cd) { keep(keys::country, countryCode, cd); }
// The callback runs before this returns, with the extraData held at that moment, so a caller must
// be ready for the answer before it asks.
void StoreServer::requestExtraData(TextAction callBack, float, float) { callIfSet(callBack, extraData); }
void StoreServer::initExtraDataServerResult(const std::string&) {}
void StoreServer::updatePromotionUrl(const std::string& url) { keep(keys::promotionUrl, promotionUrl, url); }
void StoreServer::updatePromotionImgUrl(const std::string& url) { keep(keys::promotionImage, promotionImgUrl, url); }
bool StoreServer::checkHasVersionGift() { return false; }
void StoreServer::updateVersionCode(bool) {}

void StoreServer::loadServer() {
    promotionUrl = read(keys::promotionUrl);
    promotionImgUrl = read(keys::promotionImage);
    extraData = read(keys::extraData);
    // Without a stored time the local clock stands in, so serverTime does not start at zero.
    serverTime = readOr(keys::serverTime, WallClock::localSeconds());
    eventServerDay = read(keys::serverDay);
    countryCode = read(keys::country);
    eventSyncSuccess = false;
    requestTimeServer(5);
}
