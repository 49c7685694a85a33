/*
 * Tracks the server's clock, the country, the extra data and two kinds of gift in static fields
 * that the methods share. loadServer restores the saved values and then queues the first time
 * request. A valid time is stored and, once a season is configured, opens the events; without a
 * season, extra data is fetched and the request is repeated a few times. The extra data brings the
 * promotion addresses and the video gift, whose time window is checked against the stored server
 * time. Waits run through DelayInvoke, so one request is a chain of callbacks.
 */
#include "online/StoreServer.h"

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/helpers/LogUtil.h"
#include "core/helpers/Tools.h"
#include "core/services/VornSdk.h"
#include "core/store/StoreKeys.h"
#include "engine/Log.h"
#include "engine/graphics/Renderer.h"
#include "engine/io/Json.h"
#include "online/ZubCloud.h"

using namespace store;

// --- the server's clock

namespace {
// The flag is written before the reports go out, so a later call ends at the first line as long as
// the flag stays in the settings.
void reportGraphics() {
    if (read(keys::graphicsReport) > 0) return;
    write(keys::graphicsReport, 1);
    auto report = [](const std::string& name, const std::string& value) {
        XGlobal::TrackEvent_Pim("GraphicsInfo", name, value);
        XGlobal::TrackEvent_Firebase("GraphicsInfo", name + "," + value);
    };
    const Renderer* renderer = Renderer::current();
    // A version such as "OpenGL ES 3.2 build 7" is cut to "OpenGL ES 3.2", its first 13
    // characters.
    constexpr std::size_t longest = 13;
    report("GraphicsDeviceVersion", renderer ? renderer->version().substr(0, longest) : "");
    report("GraphicsShaderLevel", std::to_string(renderer ? renderer->shaderLevel() : 0));
}
} // namespace

// signing goes up here and comes down 3 s after the send: with a delay of 5 it stays up for about
// 8 s.
void StoreServer::requestTimeServer(float delayTime) {
    if (signing) return;
    signing = true;
    DelayInvoke::DelayDo(
        [] {
            ZubCloud::Instance().RequestServerSecTime(&takeServerTime, 10);
            checkCountryCode();
            DelayInvoke::DelayDo([] { signing = false; }, 3);
        },
        delayTime);
}

// An answer that is no positive number falls through to the retry. So does a valid time without a
// season: it is stored, but the events wait.
void StoreServer::takeServerTime(const std::string& reply) {
    const auto* season = XGameConfigs::season();
    LogUtil::LogStep("LocalDB RequestServerSecTime Complete : " + reply.substr(0, 20) +
                     " battlePassEvent:" + (season ? season->eventInfo.eventTag : ""));
    if (const std::int64_t time = text::parseInt<std::int64_t>(reply).value_or(0); time > 0) {
        updateServerTime(time);
        const auto openEvents = [] {
            eventSyncSuccess = true;
            XGlobal::queryEventReward();
            MsgFacade::sendMsg(MsgType::SyncServerSuccess);
        };
        if (season)
            XGlobal::updateExtraData();
        else // the game's own server answers before the services have told of the season
            XGlobal::requestExtraData(0, 0, [openEvents] {
                // A repeated request may have opened the events in the meantime; the flag keeps
                // this callback from opening them again.
                if (XGameConfigs::season() && !eventSyncSuccess) openEvents();
            });
        XGlobal::loginZubCloud();
        if (season) return openEvents();
    }
    // The counter is compared before it grows, so 0 to 4 pass: five repeats at most.
    if (retryRequestTimeTimes++ <= 4) DelayInvoke::DelayDo([] { requestTimeServer(0.5f); }, 1.5f);
}

void StoreServer::updateServerTime(std::int64_t time) {
    keep(keys::serverTime, serverTime, time);
    reportGraphics();
}

void StoreServer::checkCountryCode() {
    if (!XGlobal::instance) return;
    auto take = [](const std::string& reply) {
        const std::string code = json::getText(json::parseForeign(reply), "countryCode");
        // An empty code or one of more than 8 bytes is ignored, which leaves the country known so
        // far.
        constexpr std::size_t longest = 8;
        if (!code.empty() && code.size() <= longest) updateCountryCode(code);
    };
    XGlobal::instance->run(ZubCloud::Instance().RequestCountryCode("", take, 10));
}
void StoreServer::updateCountryCode(const std::string& cd) { keep(keys::country, countryCode, cd); }

// --- extra data

void StoreServer::requestExtraData(TextAction callBack, float delay1Time, float delay2Time) {
    // The callback waits in the shared list, not in the delayed steps: whichever request finishes
    // first answers those that wait by then.
    getExtraDataCallBack.push_back(std::move(callBack));
    DelayInvoke::DelayDo(
        [delay2Time] {
            const std::string first = VornSdk::GetExtraData();
            DelayInvoke::DelayDo(
                [first] {
                    // The service is asked again only if its first answer was empty; if both are,
                    // the last stored data takes their place.
                    const std::string data = first.empty() ? VornSdk::GetExtraData() : first;
                    initExtraDataServerResult(data.empty() ? extraData : data);
                },
                delay2Time);
        },
        delay1Time);
}

void StoreServer::initExtraDataServerResult(const std::string& serverData) {
    LogUtil::LogStep("LocalDB initExtraDataServerResult : " + serverData);
    // serverData may refer to extraData itself, which is handed to keep below; the copy stays
    // unchanged for the error log.
    const std::string data = serverData.empty() ? VornSdk::GetExtraData() : serverData;
    try {
        Json read = Json::object();
        if (!data.empty()) {
            std::string error;
            read = json::parse(data, &error);
            if (!read.is_object()) throw std::runtime_error(error.empty() ? "not an object" : error);
            extraDataGetted = true;
            // Reached only after the text has parsed as an object, so a broken answer does not
            // replace the last good data.
            keep(keys::extraData, extraData, data);
        }
        auto address = [&](const char* key) { return text::replace(json::getText(read, key), "\\", ""); };
        updatePromotionImgUrl(address("PromotionImg"));
        updatePromotionUrl(address("PromotionUrl"));
        if (read.contains("VideoGift")) AnalyticalVideoGiftData(read["VideoGift"]);
        if (read.contains("ApkVersionCode")) ApkVersionCode = json::getInt(read, "ApkVersionCode");
    } catch (const std::exception& failure) {
        Log::error("initExtraDataServerResult error, serverData:::" + data + "\n" + failure.what());
    }
    // A callback may ask again.
    for (const TextAction& callBack : std::exchange(getExtraDataCallBack, {})) callIfSet(callBack, extraData);
}

// Builds the gift apart and publishes it when its goods are complete. A field missing for at()
// throws and ends with no gift.
void StoreServer::AnalyticalVideoGiftData(const Json& data) {
    try {
        auto textOf = [](const Json& object, const char* key) { return text::replace(json::textOf(object.at(key)), "\\", ""); };
        auto gift = std::make_shared<XGlobal::VideoGift>();
        gift->videoGiftStartTime = textOf(data, "StartTime");
        gift->videoGiftEndTime = textOf(data, "FinishTime");
        // Both ends are excluded: in a window from 1000 to 2000, the times 1001 to 1999 pass.
        if (serverTime <= Tools::convertDateTimeToSecond(gift->videoGiftStartTime) ||
            serverTime >= Tools::convertDateTimeToSecond(gift->videoGiftEndTime))
            return;
        gift->videoGiftId = textOf(data, "id");
        if (gift->videoGiftId.empty()) throw std::runtime_error(" no id");
        gift->totalCount = json::getInt(data, "count");
        gift->imgUrl = textOf(data, "img");
        for (const Json& good : data.at("goods")) {
            XGlobal::GoodsData& goods = gift->goodsList.emplace_back();
            goods.goodsType = XGlobal::getGoodsTypeByName(textOf(good, "goods_type"));
            goods.goodsId = XGlobal::getGoodsIdByName(textOf(good, "goods_id"));
            goods.goodsNum = json::getInt(good, "goods_num");
        }
        XGlobal::videoGift = gift;
        gift->InitState();
    } catch (const std::exception& failure) {
        XGlobal::videoGift = nullptr;
        Log::error(std::string("AnalyticalVideoGiftData") + failure.what());
    }
}

void StoreServer::updatePromotionUrl(const std::string& url) { keep(keys::promotionUrl, promotionUrl, url); }
void StoreServer::updatePromotionImgUrl(const std::string& url) { keep(keys::promotionImage, promotionImgUrl, url); }

// --- the gift of a new version

namespace {
int installedVersion() { return text::parseInt(VornSdk::GetConfig(VornSdk::CONFIG_KEY_VERSION_CODE)).value_or(0); }
} // namespace

// With 12 stored and 15 installed there is a gift; with nothing stored, as on a first start, there
// is none. An unreadable installed version counts as 0 and gives none either.
bool StoreServer::checkHasVersionGift() {
    nowVersionCode = installedVersion();
    const int known = read(keys::giftVersion);
    if (!Settings::hasKey(keys::giftVersion.text) || known >= nowVersionCode) return false;
    Log::routine("VersionRewardGet========>old:" + std::to_string(known) + "-----now:" + std::to_string(nowVersionCode),
                 LogType::Error);
    return true;
}

// Asks again every 0.5 s until the installed version is known. A stored 0 would make the next
// check take any version for an update.
void StoreServer::updateVersionCode(bool state) {
    if (state) return;
    nowVersionCode = installedVersion();
    if (nowVersionCode <= 0) {
        DelayInvoke::DelayDo([] { updateVersionCode(false); }, 0.5f);
        return;
    }
    write(keys::giftVersion, nowVersionCode);
    hasVersionGift = false;
}

// --- a gift for players who come back

void StoreServer::saveReturnGiftInfo(const std::string& info) { write(keys::returnGift, info); }
void StoreServer::initReturnGiftInfo() {
    if (Settings::hasKey(keys::returnGift.text))
        XGlobal::requestReturnGift(read(keys::returnGift));
    else {
        hasReturnGift = false;
        XGlobal::returnGift = nullptr;
    }
}
// The gift's id is marked first because it is read from the gift, which is then dropped.
void StoreServer::deleteReturnGift() {
    if (XGlobal::returnGift && !XGlobal::returnGift->giftID.empty()) Settings::setInt(foreignKey(XGlobal::returnGift->giftID), 1);
    hasReturnGift = false;
    XGlobal::returnGift = nullptr;
    Settings::deleteKey(keys::returnGift.text);
}

// Without a saved server time the device's clock stands in until an answer arrives.
void StoreServer::loadServer() {
    initReturnGiftInfo();
    promotionUrl = read(keys::promotionUrl);
    promotionImgUrl = read(keys::promotionImage);
    extraData = read(keys::extraData);
    serverTime = readOr(keys::serverTime, static_cast<std::int64_t>(WallClock::now()));
    eventServerDay = read(keys::serverDay);
    countryCode = read(keys::country);
    eventSyncSuccess = false;
    requestTimeServer(5);
}

// Spare: nothing in the game calls these.

void StoreServer::updateServerDay(int day) { keep(keys::serverDay, eventServerDay, day); }
