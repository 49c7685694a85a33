/*
 * Plays the part of the mobile services on a computer: values come from a JSON text of settings,
 * and calls without effect are written to the log. `provider` holds the settings and is also the
 * switch, for without it values fall back to "0", "" or 0 and no videos are offered. A rewarded
 * video starts in ShowRewardAd, and its outcome comes back as a text to
 * VornSdkListener::onReceiveReward, which sets the pause and raises OnAdEvent. When the pause is
 * over, onAdLoaded tells the game that the next one is ready.
 */
#include "core/services/VornSdk.h"

#include <algorithm>
#include <optional>

#include "core/DelayInvoke.h"
#include "core/RoomCalls.h"
#include "core/store/StoreKeys.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Hash.h"
#include "engine/io/Json.h"
#include "engine/ui/Localization.h"

REGISTER_COMPONENT(VornSdkListener);

namespace {

constexpr const char* kProviderFile = "Data/Services.json";

// Empty before Init, after use("") and after a text that use() could not read. Whoever
// dereferences it must have tested it first.
std::optional<Json> provider;
// Measured by WallClock::passed(), while the end kept in the store is measured by
// WallClock::now(). The two must not be compared without converting.
std::optional<double> nextVideo; // real seconds: it is ready then; none: the store has not been asked yet
// Taken to be up until onNetworkStatusChanged says otherwise.
bool networkUp = true;

// What has no effect on a computer is only noted.
template <typename... A> void note(const char* method, const A&... arguments) {
    if (!provider) return;
    std::string line = std::string("Services: ") + method;
    const char* separator = " ";
    // Puts a space before the first argument and a comma before later ones: "Services: trackEvent
    // a, b". A call without arguments never uses it, hence the attribute.
    [[maybe_unused]] auto add = [&](const auto& value) {
        line += separator;
        separator = ", ";
        // Texts are sorted out first because std::to_string does not take them, and bool before
        // the numbers because it would come out as 1 or 0.
        if constexpr (std::is_convertible_v<decltype(value), std::string>)
            line += value;
        else if constexpr (std::is_same_v<std::decay_t<decltype(value)>, bool>)
            line += value ? "true" : "false";
        else
            line += std::to_string(value);
    };
    (add(arguments), ...);
    Log::info(line);
}

Json remote(const std::string& key) { return provider ? json::member(json::member(*provider, "remote"), key) : Json(); }

// "de_DE": language and country.
std::string localePart(std::size_t index) {
    const auto parts = text::split(Device::locale(), "_");
    // A locale without a country, such as "de", gives "" for index 1.
    return index < parts.size() ? parts[index] : "";
}

void take(Json read) {
    // Checked before the move, so `provider` never holds anything but an object.
    if (!read.is_object()) throw std::runtime_error("not an object");
    provider = std::move(read);
}
void open(const std::string& text) {
    // Dropped first, so that a text that fails leaves the services off rather than running on with
    // the old settings. An empty text switches them off on purpose.
    provider.reset();
    // A set value also keeps secondsToNextVideo from reading the stored pause: with new settings a
    // video is ready at once.
    nextVideo = 0;
    if (text.empty()) return;
    std::string error;
    Json read = json::parse(text, &error);
    if (!error.empty()) throw std::runtime_error(error);
    take(std::move(read));
}

void pauseVideos(double seconds) {
    // With 0 seconds the next video is ready now and nothing is announced. Otherwise the delayed
    // call reports it: onAdLoaded reads "2|Default" as a rewarded video that has loaded.
    nextVideo = WallClock::passed() + seconds;
    if (seconds > 0)
        DelayInvoke::DelayDo([] { VornSdkListener::Instance()->onAdLoaded("2|Default"); }, static_cast<float>(seconds), true);
}

// The pause outlasts the game. An end further ahead than a whole pause was noted by a clock that was wrong.
double secondsToNextVideo() {
    // Needs `provider`; HasRewardAd and NextRewardAd make sure of it through OffersRewardAds. The
    // store is read once, on the first question. With a pause of 60 and 970 on the clock, a stored
    // end of 1000 leaves 30 seconds to wait, one of 5000 would leave 4030 and counts as 0, and one
    // of 900 is past and gives 0 too.
    if (!nextVideo) {
        const double left = static_cast<double>(store::read(keys::nextRewardClip)) - WallClock::now();
        pauseVideos(left > json::getFloat(*provider, "rewardVideoPause") ? 0 : std::max(0.0, left));
    }
    return std::max(0.0, *nextVideo - WallClock::passed());
}

// Only one that has paid is followed by a pause.
void endVideo(bool paid) {
    // Lifts the block that ShowRewardAd set for the running video, so after one that failed or was
    // closed the next is ready at once.
    nextVideo = 0;
    if (!paid || !provider) return;
    const float pause = json::getFloat(*provider, "rewardVideoPause");
    pauseVideos(pause);
    // Kept as a time of day and not as seconds left, so that the pause goes on running while the
    // game is closed.
    store::write(keys::nextRewardClip, static_cast<std::int64_t>(WallClock::now() + pause));
}

void logInitError(const std::exception& failure) { Log::error(std::string("VornSdk Init Error:::\n") + failure.what()); }

} // namespace

void VornSdk::Init() {
    // Settings that are already there stay, also those that came through use().
    if (provider) return;
    VornSdkListener::Instance();
    Json read = json::readResource(kProviderFile);
    // A bad file of the game's own is thrown to the caller as a DataError, whereas a bad text
    // given to use() is just logged.
    if (!read.is_object()) throw DataError(std::string(kProviderFile) + ":1: not an object");
    provider = std::move(read);
}

// Changes the settings while the game runs. After an error the services are off, since open() has
// already dropped the old ones.
void VornSdk::use(const std::string& text) {
    try {
        open(text);
    } catch (const std::exception& failure) {
        logInitError(failure);
    }
}

// --- rewarded videos

bool VornSdk::OffersRewardAds() { return provider && json::getBool(*provider, "rewardVideos"); }
// The order matters: secondsToNextVideo dereferences `provider`. The first question also has an
// effect, for it takes up the stored pause and plans the announcement of its end.
bool VornSdk::HasRewardAd() { return OffersRewardAds() && secondsToNextVideo() == 0; }

// Also 0 where no videos are offered, so a 0 does not say that one is ready; that is for
// HasRewardAd to answer.
float VornSdk::NextRewardAd() { return OffersRewardAds() ? static_cast<float>(secondsToNextVideo()) : 0; }

void VornSdk::ShowRewardAd(int rewardId) {
    note("showRewardAd", rewardId);
    // Nothing is raised in this case. A caller that waits for an ad event has to ask HasRewardAd
    // beforehand.
    if (!HasRewardAd()) return;
    nextVideo = WallClock::passed() + json::getFloat(*provider, "rewardVideoPause"); // none beside this one
    const bool fails = json::getBool(*provider, "rewardVideosFail");
    const float length = json::getFloat(*provider, "rewardVideoLength");
    // A clip of some length is handed to whoever listens to clipAsked, and the outcome is then
    // left to them. Without a length or a listener, or where videos are set to fail, the outcome
    // below follows after half a second.
    if (length > 0 && !fails && RoomCalls::clipAsked.listener) return RoomCalls::clipAsked(rewardId, length);
    // The form that onReceiveReward takes apart: for reward 7 it becomes "0|7|Default" when
    // watched and "1|7|Default" when failed.
    const std::string outcome = fails ? "1|" : "0|";
    DelayInvoke::DelayDo(
        [rewardId, outcome] { VornSdkListener::Instance()->onReceiveReward(outcome + std::to_string(rewardId) + "|Default"); },
        0.5f, true);
}

// --- the program

void VornSdk::OnExit() {
    if (provider) RoomCalls::quitAsked();
}
void VornSdk::ForceQuit() {
    if (provider) World::quit();
}
void VornSdk::Toast(const std::string& message) {
    if (provider) RoomCalls::toast(message);
}
void VornSdk::onStart() { note("onStart"); }
void VornSdk::onPause() { note("onPause"); }
void VornSdk::onResume() { note("onResume"); }
void VornSdk::onStop() { note("onStop"); }
void VornSdk::onDestroy() { note("onDestroy"); }

// --- values

std::string VornSdk::GetConfig(int configId) {
    if (!provider) return "0";
    // The settings go before what the device says, so they can override even the screen size or
    // the language. JSON keys are text, hence the id as a string.
    const Json& value = json::member(json::member(*provider, "config"), std::to_string(configId));
    if (!value.is_null()) return json::textOf(value);
    switch (configId) {
    case CONFIG_KEY_SCREEN_WIDTH:
        return std::to_string(Screen::width());
    case CONFIG_KEY_SCREEN_HEIGHT:
        return std::to_string(Screen::height());
    case CONFIG_KEY_LANGUAGE:
        return localePart(0);
    case CONFIG_KEY_COUNTRY:
        return localePart(1);
    case CONFIG_KEY_UUID:
        return Device::id();
    default:
        return "0";
    }
}

std::string VornSdk::GetServer(const std::string& name) {
    // Without settings this is "" and not "0" as in GetConfig: Servers::url takes "" for a server
    // that is left out and falls back to the shared one.
    return provider ? json::textOf(json::member(json::member(*provider, "servers"), name)) : "";
}

// The month begins when its events do: their dates know no summer time.
std::string VornSdk::GetExtraData() {
    return GetExtraData(WallClock::date(static_cast<std::int64_t>(WallClock::now()) + WallClock::zoneOffset1970()));
}
std::string VornSdk::GetExtraData(const WallClock::Date& month) {
    if (!provider) return "";
    const Json& data = json::member(*provider, "extraData");
    if (data.empty()) return "";
    auto name = [&](int ahead) {
        // Months are counted through from year 0, so that December carries over: 2024-12 is 24299,
        // and one ahead is 24300, which gives "2025-1". The month has no leading zero.
        const int number = month.year * 12 + month.month - 1 + ahead;
        return std::to_string(number / 12) + '-' + std::to_string(number % 12 + 1);
    };
    return text::replace(text::replace(json::textOf(data), "{month}", name(0)), "{nextMonth}", name(1));
}

int VornSdk::GetRemoteConfigInt(const std::string& remoteKey) {
    // remote() is null without settings, so the test for a number also guards the dereference. A
    // number written as text counts as 0.
    return remote(remoteKey).is_number() ? json::getInt(json::member(*provider, "remote"), remoteKey) : 0;
}
bool VornSdk::GetRemoteConfigBoolean(const std::string& remoteKey) {
    const Json value = remote(remoteKey);
    // Just a real true counts; 1 or "true" gives false.
    return value.is_boolean() && value.get<bool>();
}
std::string VornSdk::GetRemoteConfigString(const std::string& remoteKey) { return json::textOf(remote(remoteKey)); }

bool VornSdk::IsNetworkConnected() { return networkUp; }
std::string VornSdk::EncodeParams(const std::string& dataStr) { return hash::base64(dataStr); }
std::string VornSdk::CalculateMD5Hash(const std::string& input) { return hash::md5(input); }

// --- reports

void VornSdk::TrackEvent(const std::string& category, const std::string& action, const std::string& label, int value) {
    note("trackEvent", category, action, label, value);
}
void VornSdk::TrackEvent(const std::string& category, const std::string& keyValueData) {
    note("trackEvent", category, keyValueData);
}
void VornSdk::SetUserProperty(const std::string& key, const std::string& value) { note("setUserProperty", key, value); }
void VornSdk::UM_onEvent(const std::string& eventId) { note("UM_onEvent", eventId); }

// --- what a computer has no counterpart for

void VornSdk::Share() { note("share"); }
void VornSdk::Rate() { // there is no store to write it in
    note("rate");
    Toast(Localization::translate("Rate_Thanks"));
}
void VornSdk::GetApp(const std::string& packageName) { note("getApp", packageName); }
void VornSdk::openWebPage(const std::string& address) {
    note("openWebPage", address);
    // Opens the page with or without settings; just the note depends on them.
    Device::openWebPage(address);
}
void VornSdk::Login() { note("login"); }
bool VornSdk::IsLogin() { return false; }
void VornSdk::Logout() { note("logout"); }
std::string VornSdk::Me() { return ""; }
std::string VornSdk::GetFriends() { return ""; }
std::string VornSdk::GetMePictureURL() { return json::getText(json::parse(Me()), "picture"); }
void VornSdk::PushLocalNotification(const std::string& key, const std::string& title, const std::string& content, int pushTime,
                                    int interval, bool useSound, const std::string& soundName, const std::string& userInfo) {
    note("pushLocalMessage", key, title, content, pushTime, interval, useSound, soundName, userInfo);
}
void VornSdk::cancelLocalMessage(const std::string& key) { note("cancelLocalMessage", key); }

// --- the listener

void VornSdkListener::describe(Describe& d) {
    // These handlers each take a single text. Where several values belong together they are joined
    // by "|" and taken apart by Fields.
    d.handler("onReceiveLoginResult", &VornSdkListener::onReceiveLoginResult)
        .handler("onReceiveNotificationData", &VornSdkListener::onReceiveNotificationData)
        .handler("onDeepLinkReceived", &VornSdkListener::onDeepLinkReceived)
        .handler("onReceiveReward", &VornSdkListener::onReceiveReward)
        .handler("onVideoAdClosed", &VornSdkListener::onVideoAdClosed)
        .handler("onAdLoaded", &VornSdkListener::onAdLoaded)
        .handler("onNetworkStatusChanged", &VornSdkListener::onNetworkStatusChanged);
}

VornSdkListener* VornSdkListener::Instance() {
    static Ref<VornSdkListener> instance;
    if (!instance) {
        SceneObject* object = SceneObject::create("VornSdkListener");
        // Delayed outcomes and the subscribers to its events depend on this object, so it must
        // outlive the scene in which it was first asked for.
        object->keepAcrossScenes();
        instance = object->add<VornSdkListener>();
    }
    return instance;
}

void VornSdkListener::created() {
    VornSdk::onStart();
    // The handle is kept so that destroyed() can take the listener off again. Quit reports both
    // stop and destroy, in that order.
    lifecycle_ = Engine::onLifecycle([](Engine::Lifecycle event) {
        if (event == Engine::Lifecycle::Paused) VornSdk::onPause();
        if (event == Engine::Lifecycle::Resumed) VornSdk::onResume();
        if (event == Engine::Lifecycle::Quit) {
            VornSdk::onStop();
            VornSdk::onDestroy();
        }
    });
}
void VornSdkListener::destroyed() { Engine::removeListener(lifecycle_); }

namespace {

using Ad = VornSdk::AdEventType;

// Must agree with the place of RewardAdLoadCompleted in onAdLoaded's table and with the
// "2|Default" that pauseVideos sends.
constexpr int kRewardVideo = 2; // kind of advert

// Forgiving access to the parts of "a|b|c": for "0|7", number(1, -1) is 7 and tag(2), which is
// absent, is "Default". A part that is no number gives the fallback.
struct Fields {
    explicit Fields(const std::string& text) : parts(text::split(text, "|")) {}
    std::string tag(std::size_t index) const { return index < parts.size() && !parts[index].empty() ? parts[index] : "Default"; }
    int number(std::size_t index, int fallback) const {
        return index < parts.size() ? text::parseInt(parts[index]).value_or(fallback) : fallback;
    }
    std::vector<std::string> parts;
};

} // namespace

void VornSdkListener::onReceiveLoginResult(std::string code) {
    // Just a readable 0 is success; a text without a number compares unequal and counts as a
    // failed login.
    const bool success = text::parseInt(code) == 0;
    OnSNSEvent.raise(success ? VornSdk::SnsEventType::LoginSuccess : VornSdk::SnsEventType::LoginFailed, 0);
}
void VornSdkListener::onReceiveNotificationData(std::string data) { OnReceiveNotificationData.raise(data); }
void VornSdkListener::onDeepLinkReceived(std::string link) { OnDeepLinkReceived.raise(link); }

void VornSdkListener::onReceiveReward(std::string text) {
    const Fields fields(text);
    // Without a second part there is no reward id, so this is reported as a failure with -1 and
    // the pause stays as it is.
    if (fields.parts.size() < 2) {
        OnAdEvent.raise(Ad::RewardAdShowFailed, -1, "Default", kRewardVideo);
        return;
    }
    // The fallback -1 makes an unreadable code count as not watched, so nothing is paid for it.
    const bool watched = fields.number(0, -1) == 0;
    // Has to last until OnAdEvent has been raised, because its listeners hand out the reward
    // there, while endVideo stores the pause. Ending the group earlier would part the two.
    const Settings::Group together; // no reward is kept without its pause
    // Comes before the event, so that a listener that asks HasRewardAd already hears of the new
    // pause.
    endVideo(watched);
    OnAdEvent.raise(watched ? Ad::RewardAdShowFinished : Ad::RewardAdShowFailed, fields.number(1, -1), fields.tag(2),
                    kRewardVideo);
}
void VornSdkListener::onVideoAdClosed(std::string text) {
    // Closing pays nothing and so brings no pause. The text has just the tag, in first place.
    endVideo(false);
    OnAdEvent.raise(Ad::RewardAdClosed, -1, Fields(text).tag(0), kRewardVideo);
}
void VornSdkListener::onAdLoaded(std::string text) {
    const Fields fields(text);
    // A text with a single part means kind 1, a full ad that has loaded; an unreadable number in a
    // longer one means 0. "2|Default" gives kind 2 with the tag "Default".
    const int kind = fields.parts.size() < 2 ? 1 : fields.number(0, 0);
    // The kind is the index here, so the order of the entries is fixed.
    static constexpr Ad types[] = {Ad::FullAdClicked, Ad::FullAdLoadCompleted, Ad::RewardAdLoadCompleted,
                                   Ad::FullAdClicked, Ad::IconAdLoadCompleted, Ad::NativeAdLoadCompleted};
    // Checked before the table is read. An unknown kind is raised as FullAdClicked, but its own
    // number still goes along.
    const bool known = kind >= 0 && kind < static_cast<int>(std::size(types));
    OnAdEvent.raise(known ? types[kind] : Ad::FullAdClicked, -1, fields.tag(1), kind);
}
void VornSdkListener::onNetworkStatusChanged(std::string status) {
    // An empty text means online; "0" or something that is no number means offline.
    const bool online = status.empty() || text::parseInt(status).value_or(0) != 0;
    // Set before the event, so that listeners who ask IsNetworkConnected get the new state.
    networkUp = online;
    OnNetworkStatusChanged.raise(online ? VornSdk::NetworkStatus::Online : VornSdk::NetworkStatus::Offline);
}

// Spare: nothing in the game calls these.

void VornSdk::PushNotification(const std::string& key, const std::string& title, const std::string& content, int pushTime,
                               bool localTimeZone, const std::string& fbIds, const std::string& uuids, const std::string& topics,
                               int iosBadge, bool useSound, const std::string& soundName, const std::string& userInfo) {
    note("pushMessage", key, title, content, pushTime, localTimeZone, fbIds, uuids, topics, iosBadge, useSound, soundName,
         userInfo);
}
