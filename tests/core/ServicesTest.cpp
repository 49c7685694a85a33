/*
 * Checks how the game deals with the services around it: ad and login callbacks, remote settings,
 * reports, server time, extra data, version gifts and the log console. Most tests hand JSON text
 * to VornSdk::use, trigger a request or let the game run, and then read the outcome from the
 * static fields of XGlobal and LocalDB, from the stored settings or from the game's log. A
 * provider has to be in place before the request that is meant to see it. The fixture is built
 * anew for each test, so every test begins with a freshly started garage.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/VornSdk.h"
#include "core/spare/ULog.h"
#include "engine/Clock.h"
#include "engine/Log.h"
#include "engine/io/Files.h"
#include "engine/io/Json.h"
#include "engine/io/Settings.h"
#include "testkit/GameRun.h"

namespace {

// The garage right after its start-up, with a provider of the test's own.
struct Services : testing::Test {
    Services() { game.run(0.5f); }
    // Replaces the whole provider text and requests at once, so a key left out of this call is
    // absent from the answer, not carried over from an earlier call. The config entry 8 goes along
    // each time because the version test reads it.
    void remote(std::initializer_list<std::pair<const char*, Json>> values) {
        Json all = Json::object();
        for (auto& [key, value] : values) all[key] = value;
        VornSdk::use(json::write({{"remote", all}, {"config", {{"8", "151"}}}}));
        XGlobal::requestRemoteConfig();
    }
    // Looks the car up again on each call, so a price is read as it stands after the latest
    // request. A lookup that answers -1 becomes the largest size_t, and at() throws instead of
    // reading outside the list.
    XGameConfigs::Car& car(const char* name) {
        return XGameConfigs::instance->cars.at(static_cast<std::size_t>(XGlobal::getCarIdxByName(name, -1)));
    }
    GameRun game;
};

TEST_F(Services, CallbacksByNameBecomeEvents) {
    std::string heard;
    VornSdkListener* listener = VornSdkListener::Instance();
    // All four arguments go into one string, so a single comparison per row covers type, id, tag
    // and kind.
    listener->OnAdEvent.add([&](VornSdk::AdEventType type, int id, std::string tag, int kind) {
        heard = nameOrNumber(type) + " " + std::to_string(id) + " " + tag + " " + std::to_string(kind);
    });
    listener->OnSNSEvent.add([&](VornSdk::SnsEventType type, int) { heard = nameOrNumber(type); });
    listener->OnNetworkStatusChanged.add([&](VornSdk::NetworkStatus status) { heard = nameOrNumber(status); });
    listener->OnDeepLinkReceived.add([&](std::string link) { heard = link; });
    // Parts are split at the bar. For a reward they are result, id and tag: "0|100|shop" succeeds,
    // while "0" without an id fails with -1 and Default. For a closed video the first part is the
    // tag and the rest is ignored. For a loaded ad the first part is the kind: "2|shop" keeps kind
    // 2, a lone "2" turns into a full ad of kind 1, and "x" reads as 0.
    struct {
        const char *callback, *text, *event;
    } cases[] = {
        {"onReceiveReward", "0|100|shop", "RewardAdShowFinished 100 shop 2"},
        {"onReceiveReward", "1|100", "RewardAdShowFailed 100 Default 2"},
        {"onReceiveReward", "", "RewardAdShowFailed -1 Default 2"},
        {"onReceiveReward", "0", "RewardAdShowFailed -1 Default 2"},
        {"onVideoAdClosed", "", "RewardAdClosed -1 Default 2"},
        {"onVideoAdClosed", "shop|x", "RewardAdClosed -1 shop 2"},
        {"onAdLoaded", "2|shop", "RewardAdLoadCompleted -1 shop 2"},
        {"onAdLoaded", "2", "FullAdLoadCompleted -1 Default 1"},
        {"onAdLoaded", "x|shop", "FullAdClicked -1 shop 0"},
        {"onAdLoaded", "9|shop", "FullAdClicked -1 shop 9"},
        {"onReceiveLoginResult", "0", "LoginSuccess"},
        {"onReceiveLoginResult", "7", "LoginFailed"},
        {"onNetworkStatusChanged", "0", "Offline"},
        {"onNetworkStatusChanged", "", "Online"},
        {"onDeepLinkReceived", "BattlePass", "BattlePass"},
    };
    for (auto& c : cases) {
        // Neighbouring rows can expect the same text, so without clearing, a callback that raised
        // no event would pass on the answer of the row before.
        heard.clear();
        EXPECT_TRUE(listener->call(c.callback, std::string(c.text)));
        EXPECT_EQ(heard, c.event) << c.callback << " " << c.text;
    }
}

TEST_F(Services, WithoutAProviderTheGameGoesOn) {
    VornSdk::use("");
    EXPECT_EQ(VornSdk::GetConfig(8), "0");
    EXPECT_TRUE(VornSdk::IsNetworkConnected());
    EXPECT_FALSE(VornSdk::HasRewardAd());
    // Text that cannot be parsed is logged as an init error, and the request that follows must
    // still go through and leave usable values.
    VornSdk::use("{broken");
    EXPECT_TRUE(game.logged("VornSdk Init Error:::"));
    XGlobal::requestRemoteConfig();
    EXPECT_FALSE(XGlobal::firebase_dotting_config || XGlobal::spin_lottery_config);
    EXPECT_EQ(XGlobal::nomoney_gold_video_config, 100);
    EXPECT_EQ(XGlobal::video_main_chest_config->Value, 28800);
}

TEST_F(Services, AVideoPaysOutAfterAMoment) {
    VornSdk::use(R"({"rewardVideos": true})");
    int paid = 0;
    // Counts payouts instead of setting a flag, so a second one would show as 2. An event of
    // another type or for another id adds 0.
    VornSdkListener::Instance()->OnAdEvent.add([&](VornSdk::AdEventType type, int id, std::string, int) {
        paid += type == VornSdk::AdEventType::RewardAdShowFinished && id == 100;
    });
    ASSERT_TRUE(VornSdk::HasRewardAd());
    // With the scale at 0, game time stands still, so the payout has to be timed by something
    // other than scaled time to arrive within the second run below.
    Clock::setScale(0); // offers also come in a pause
    VornSdk::ShowRewardAd(100);
    game.run(1);
    EXPECT_EQ(paid, 1);
}

// --- remote values

TEST_F(Services, RemoteValuesReplaceTheBuiltInOnesWholeOrNotAtAll) {
    // State left by the fixture's start. The 500 differs from the 100 that a request against a
    // broken provider ends with, so start-up values and fallbacks can be told apart.
    EXPECT_TRUE(XGlobal::firebase_dotting_config && XGlobal::event_casino_enable_config);
    EXPECT_EQ(XGlobal::nomoney_gold_video_config, 500);

    // Each entry is judged by itself. "False" is understood despite its capital, and the surplus
    // "extra" does no harm. An "x" among the task rates leaves bLicenseRate at 3, four base scores
    // change none of the five held, and six factors leave five.
    remote({{"video_main_config", "true,5,2,60"},
            {"garage_diamond_video_config", "False,3,300,5,extra"},
            {"daily_task_reward", "true,1,2,x,4,5"},
            {"video_main_chest_config", "true,60"},
            {"ai_adjust_argument_interval_config", "1,1,1,1"},
            {"level_base_score_config", "100,110,120,130"},
            {"level_factor_config", "1,2,3,4,5,6"},
            {"event_casino_max_bet_config", 50},
            {"nomoney_diamond_video_config", 20},
            {"defalut_camera_config", 2}});
    EXPECT_EQ(XGlobal::video_main_config->count, 10);
    EXPECT_FLOAT_EQ(XGlobal::video_main_config->probability, 0.3f);
    EXPECT_FALSE(XGlobal::garage_diamond_video_config->enable);
    EXPECT_EQ(XGlobal::garage_diamond_video_config->diamonds, 5);
    EXPECT_EQ(XGlobal::taskRewardRateConfig->bLicenseRate, 3);
    EXPECT_EQ(XGlobal::video_main_chest_config->Value, 60);
    EXPECT_THAT(XGlobal::levelBaseScore, testing::ElementsAre(200, 230, 260, 300, 350));
    EXPECT_THAT(XGlobal::levelFactor, testing::ElementsAre(1, 2, 3, 4, 5));
    // Neither number sent arrives: 50 ends as 20, and 20 ends as 10.
    EXPECT_EQ(XGlobal::event_casino_max_bet_config, 20);
    EXPECT_EQ(XGlobal::nomoney_diamond_video_config, 10);
    EXPECT_EQ(LocalDB::camMode, 2);

    // Once the player has picked a camera, the remote default no longer applies: the 2 taken over
    // above gives way to 1, and the same remote 2 then changes nothing. This request names only
    // the camera, so the chest value falls back from 60.
    LocalDB::updateCamMode(1);
    remote({{"defalut_camera_config", 2}});
    EXPECT_EQ(XGlobal::video_main_chest_config->Value, 28800) << "built in again";
    EXPECT_EQ(LocalDB::camMode, 1) << "the player's choice";
}

TEST_F(Services, AMalformedPriceChargesNobody) {
    using PriceType = XGameConfigs::PriceType;
    // Read before the first request, as the price that every malformed one has to leave in place.
    const float usual = car("Golf").unlockPrice.price;
    // Type and price are checked together, since taking over half of "Diamond,abc" would charge
    // the old amount in the wrong currency. Refused are amounts that are no number, negative,
    // infinite or NaN, an unknown type name, the type number 2, and a price without a type.
    for (const char* bad : {"Diamond,abc", "Diamond,-5", "Diamond,inf", "Diamond,nan", "2,300", "Pearl,300", "300"}) {
        remote({{"Golf_price", bad}});
        EXPECT_EQ(car("Golf").unlockPrice.priceType, PriceType::Gold) << bad;
        EXPECT_EQ(car("Golf").unlockPrice.price, usual) << bad;
    }
    EXPECT_TRUE(game.logged("requestRemoteConfig ERROR:::"));
    // A type may also be a number, as in "0,900". A price for a car that does not exist is passed
    // over and does not stop the entries beside it.
    remote({{"Golf_price", "Diamond,300"}, {"Camaro_price", "0,900"}, {"Nobody_price", "Gold,1"}});
    EXPECT_EQ(car("Golf").unlockPrice.priceType, PriceType::Diamond);
    EXPECT_EQ(car("Golf").unlockPrice.price, 300);
    EXPECT_EQ(car("Camaro").unlockPrice.price, 900);
    XGlobal::RequestCarPrice_Firebase("Nobody");
    EXPECT_EQ(car("Golf").unlockPrice.price, 300);
}

TEST_F(Services, TheFirstTracksAreShortOnesWhileTheSwitchIsOn) {
    auto suffix = [] { return XGameConfigs::instance->matchLevels.at(0).matches.at(1).roadNameSuffix; };
    // The name with the switch off is the baseline. It must hold no "s" of its own, or the check
    // for the added one would prove nothing.
    const std::string whole = [&] {
        remote({{"first3levels_short_path_config", false}});
        return suffix();
    }();
    EXPECT_EQ(whole.find('s'), std::string::npos);
    // The second request must not lengthen the name again: the result stays whole + "s" and never
    // becomes whole + "ss".
    for (int i = 0; i < 2; ++i) {
        remote({{"first3levels_short_path_config", true}});
        EXPECT_EQ(suffix(), whole + "s");
    }
}

// --- reports

TEST_F(Services, ReportsFollowTheirSwitchesAndComeOnce) {
    // Compares whole log lines, so parameters and their order count too. An event without
    // parameters still ends in a comma and a space.
    auto reported = [&](const std::string& line) { return std::ranges::count(game.log(), "Services: trackEvent " + line); };
    XGlobal::TrackEvent_Spend_Money(XGameConfigs::PriceType::Diamond, "car", 120);
    EXPECT_EQ(reported("spend_virtual_currency, virtual_currency_name,diamond,item_name,car,value,120"), 1);
    // Nothing is reported while the switch is off, and the gold earned meanwhile is not reported
    // later. With the switch back on, spending a DKey still stays out of the log.
    XGlobal::firebase_dotting_config = false;
    XGlobal::TrackEvent_Earn_Gold("race", 5);
    XGlobal::firebase_dotting_config = true;
    XGlobal::TrackEvent_Spend_Money(XGameConfigs::PriceType::DKey, "car", 1);
    EXPECT_FALSE(game.logged("item_name,race") || game.logged("DKey"));

    LocalDB::controlMode = LocalDB::ControlMode::Tilt;
    // Levels count from 0 here and from 1 in the report, so 2 becomes career_level_3. The second
    // call, made with curBigLv at 2, must not add that line again.
    XGlobal::curlv = 2;
    XGlobal::TrackEvent_Career_Control();
    XGlobal::curBigLv = 2;
    XGlobal::TrackEvent_Career_Control();
    EXPECT_EQ(reported("career_level_3, action1,tilt"), 1);
    EXPECT_FALSE(game.logged("action3"));

    // Two days on, 1200 points pass 500 and 1000 but not 1500, so one call reports two thresholds
    // and the repeat adds none. After two more days the three-day window is closed: 2500 points
    // bring no 1500 report, but the five-day one for 2000 still counts.
    WallClock::set(WallClock::now() + 2 * 86400.0);
    XGlobal::allGotExp = 1200;
    for (int i = 0; i < 2; ++i) XGlobal::ExpDoting();
    EXPECT_EQ(reported("XP500_in3days, "), 1);
    EXPECT_EQ(reported("XP1000_in3days, "), 1);
    EXPECT_FALSE(game.logged("XP1500_in3days"));
    WallClock::set(WallClock::now() + 2 * 86400.0);
    XGlobal::allGotExp = 2500;
    XGlobal::ExpDoting();
    EXPECT_FALSE(game.logged("XP1500_in3days"));
    EXPECT_EQ(reported("XP2000_in5days, "), 1);
}

// --- server time and extra data

TEST_F(Services, TheServersTimeIsKeptOrAskedForAgain) {
    const std::int64_t before = LocalDB::serverTime;
    // Zero, negative numbers, words and digits followed by a letter are all refused, and the time
    // held before stays.
    for (const char* bad : {"", "soon", "-5", "0", "12x"}) LocalDB::takeServerTime(bad);
    EXPECT_EQ(LocalDB::serverTime, before);
    EXPECT_EQ(LocalDB::retryRequestTimeTimes, 5);
    EXPECT_TRUE(LocalDB::signing) << "the first request goes out 5 s after the start";

    // The later answer replaces the earlier. Both fall on the same day, so the device report that
    // goes with a new day appears once.
    LocalDB::takeServerTime("1790000000");
    LocalDB::takeServerTime("1790000001");
    EXPECT_EQ(LocalDB::serverTime, 1790000001);
    EXPECT_EQ(std::ranges::count_if(game.log(), [](auto& line) { return line.find("GraphicsDeviceVersion") != line.npos; }), 1)
        << "once a day";
}

TEST_F(Services, EverybodyWhoAsksForExtraDataIsAnsweredOnceInOrder) {
    // After JSON decoding the address still has a backslash before each slash, which LocalDB has
    // to strip. The version code comes as 12.0 and must end up as the integer 12.
    VornSdk::use(R"({"extraData": {"PromotionUrl": "https:\\/\\/example.org", "ApkVersionCode": 12.0, "Own": 1}})");
    game.run(1.5f);
    std::string order;
    // The second caller asks 0.3 s later, while the first still waits out its 0.5 s. Each callback
    // appends to the same string, so a double answer or a swapped order would break "a1b".
    LocalDB::requestExtraData([&](const std::string& data) { order += "a" + json::textOf(json::parse(data)["Own"]); }, 0.5f,
                              0.5f);
    game.run(0.3f);
    LocalDB::requestExtraData([&](const std::string&) { order += "b"; }, 0.5f, 0.5f);
    game.run(3);
    EXPECT_EQ(order, "a1b");
    EXPECT_EQ(LocalDB::promotionUrl, "https://example.org");
    EXPECT_EQ(LocalDB::ApkVersionCode, 12);
    EXPECT_TRUE(XGlobal::hasNewApkVersion());

    VornSdk::use("");
    LocalDB::requestExtraData([&](const std::string& data) { order = json::textOf(json::parse(data)["Own"]); }, 0.5f, 0.5f);
    game.run(1.2f);
    EXPECT_EQ(order, "1") << "the last known data stands in";
    // JSON that breaks off is logged, and the address taken from the last good answer stays.
    LocalDB::initExtraDataServerResult("{\"PromotionUrl\": ");
    EXPECT_TRUE(game.logged("initExtraDataServerResult error, serverData:::"));
    EXPECT_EQ(LocalDB::promotionUrl, "https://example.org");
}

TEST_F(Services, AVideoGiftCountsOnlyWithinItsTime) {
    auto offer = [](const char* id, const char* finish) {
        // Cleared first, so a refused offer shows as null and not as the gift of the call before.
        XGlobal::videoGift = nullptr;
        LocalDB::AnalyticalVideoGiftData({{"StartTime", "2026-1-1-0-0-0"},
                                          {"FinishTime", finish},
                                          {"id", id},
                                          {"count", 3},
                                          {"img", "https:\\/\\/example.org/a.png"},
                                          {"goods", {{{"goods_type", "1"}, {"goods_id", "2"}, {"goods_num", 5.0}}}}});
        return XGlobal::videoGift;
    };
    // Offers are measured against the server's time, here midnight on 2 January. A finish at that
    // very moment already counts as over, so the end is exclusive.
    LocalDB::serverTime = *WallClock::localSeconds({.year = 2026, .month = 1, .day = 2});
    auto gift = offer("gift7", "2026-1-3-0-0-0");
    ASSERT_TRUE(gift);
    EXPECT_EQ(gift->imgUrl, "https://example.org/a.png");
    ASSERT_EQ(gift->goodsList.size(), 1u);
    EXPECT_EQ(gift->goodsList[0].goodsId, XGlobal::GoodsId::Diamond);
    EXPECT_EQ(gift->goodsList[0].goodsNum, 5);
    EXPECT_FALSE(offer("gift7", "2026-1-2-0-0-0")) << "over";
    EXPECT_FALSE(offer("", "2026-1-3-0-0-0"));
    EXPECT_FALSE(offer("gift7", "tomorrow"));
}

TEST_F(Services, ANewVersionBringsAGiftToKnownPlayers) {
    remote({});
    // No stored version means a new player. A stored 150 against the provider's 151 means an
    // update and a gift, until updateVersionCode stores the new number.
    Settings::deleteKey("VersionCodeNew");
    EXPECT_FALSE(LocalDB::checkHasVersionGift()) << "a new player";
    Settings::setInt("VersionCodeNew", 150);
    EXPECT_TRUE(LocalDB::checkHasVersionGift());
    LocalDB::updateVersionCode(false);
    EXPECT_FALSE(LocalDB::checkHasVersionGift());

    // The services may name the version late.
    Settings::setInt("VersionCodeNew", 150);
    // With no version to be had, the stored 150 must stay. Once the provider names 151, the
    // waiting update stores it without a second call.
    VornSdk::use("");
    LocalDB::updateVersionCode(false);
    game.run(1);
    EXPECT_EQ(Settings::getInt("VersionCodeNew"), 150);
    remote({});
    game.run(1);
    EXPECT_EQ(Settings::getInt("VersionCodeNew"), 151);
}

// --- the developer's console

TEST_F(Services, TheConsoleKeepsTheLogInAFileAndTheLastLinesOnScreen) {
    game.run(3); // the title screen has nothing more to say
    // Old content that the console must replace, not append to, when it starts.
    Files::persistent().write(ULog::kFile, "an earlier start");
    SceneObject* console = SceneObject::create("Console");
    console->add<ULog>();
    game.frame();
    // Thirty errors against 26 lines on screen: the oldest drop out and the newest stays. Warnings
    // go to the file alone.
    for (int i = 0; i < 30; ++i) Log::error("fault " + std::to_string(i));
    Log::warning("only in the file");
    game.frame();
    const std::string file = Files::persistent().read(ULog::kFile).value_or("");
    EXPECT_EQ(file.find("an earlier start"), file.npos);
    EXPECT_LT(file.find("   Error : fault 0"), file.find("   Warning : only in the file"));
    EXPECT_EQ(ULog::mLines.size(), 26u);
    EXPECT_THAT(ULog::mLines, testing::Contains("fault 29"));
    EXPECT_THAT(ULog::mLines, testing::Not(testing::Contains("only in the file")));

    // A file that cannot be written does not feed itself.
    Files::persistent().remove(ULog::kFile);
    // A folder of the same name makes every write fail. If each failure logged a line of its own,
    // the queue would grow with every frame.
    Files::persistent().createFolder(ULog::kFile);
    Log::warning("waits");
    game.run(0.5f);
    EXPECT_LT(ULog::mWriteTxt.size(), 10u) << "after 25 frames";
    // More lines than the queue may hold, so it has to stop at kMostWaiting even though nothing
    // can be written.
    for (int i = 0; i < 3000; ++i) Log::warning("more");
    EXPECT_EQ(ULog::mWriteTxt.size(), ULog::kMostWaiting);

    destroyNow(console);
    // Emptied after the console is gone, so any line found afterwards could only come from a log
    // hook left behind.
    ULog::mWriteTxt.clear();
    Log::warning("nobody listens");
    EXPECT_TRUE(ULog::mWriteTxt.empty());
}

} // namespace
