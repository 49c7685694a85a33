#pragma once
// The one seam to the mobile services: adverts, analytics, remote values, notifications, social login.
// The provider is a file, data/Data/Services.json; what it leaves out answers the fallback that the operation's comment names.
//
//   "config": {"8": "1"}             by the CONFIG_KEY numbers; screen, language, country and device answer for themselves
//   "remote": {"KEY": value}         tuning values: a flag, a number or a text
//   "servers": {"backend": "https://..."}  where the game's servers are, see core/services/Servers.h
//   "extraData": {...}               what a server would announce: seasons, gifts, versions. In its texts "{month}" and
//                                    "{nextMonth}" are this month and the next one, as "2026-12"
//   "rewardVideos": false            true: videos can be watched for rewards; false hides what only they pay for
//   "rewardVideoLength": 0           seconds of the game's own clip that stands for a video; 0: none shows, it is over at once
//   "rewardVideoPause": 0            seconds from a video that paid until the next one is ready
//   "rewardVideosFail": false        true: it breaks off instead

#include <functional>
#include <string>

#include "core/Enums.h"
#include "engine/Component.h"
#include "engine/WallClock.h"

class VornSdk {
public:
    NESTED_ENUM(AdEventType, FullAdLoadCompleted = 1, FullAdLoadFailed, RewardAdLoadFailed, RewardAdLoadCompleted,
                RewardAdShowStart, RewardAdShowFinished, RewardAdShowFailed, RewardAdClosed, VideoAdClicked, FullAdClosed,
                FullAdShown, FullAdClicked, BannerAdClicked, CrossAdClicked, AdLoadCompleted, AdLoadFailed, AdShown, AdClosed,
                AdClicked, IconAdClicked, NativeAdClicked, NativeAdLoadCompleted, IconAdLoadCompleted)
    NESTED_ENUM(SnsEventType, LoginSuccess = 1, LoginFailed, InviteSuccess, InviteFailed, ChallengeSuccess, ChallengeFailed,
                LikeSuccess, LikeFailed, ShareSuccess, ShareFailed, ShareCancel)
    NESTED_ENUM(NetworkStatus, Offline, Online)

    static constexpr int CONFIG_KEY_APP_ID = 1, CONFIG_KEY_LEADER_BOARD_URL = 2, CONFIG_KEY_API_VERSION = 3,
                         CONFIG_KEY_SCREEN_WIDTH = 4, CONFIG_KEY_SCREEN_HEIGHT = 5, CONFIG_KEY_LANGUAGE = 6,
                         CONFIG_KEY_COUNTRY = 7, CONFIG_KEY_VERSION_CODE = 8, CONFIG_KEY_VERSION_NAME = 9,
                         CONFIG_KEY_PACKAGE_NAME = 10, CONFIG_KEY_UUID = 11;

    static void Init(); // opens the provider and the listener; a second call does nothing
    // Another provider, for tests: a text of the form above; "" for none.
    static void use(const std::string& provider);

    static bool OffersRewardAds();          // the game has such videos at all; false
    static bool HasRewardAd();              // one is ready; false
    static float NextRewardAd();            // seconds until one is ready; 0: it is, or there are none
    static void ShowRewardAd(int rewardId); // the outcome arrives as OnAdEvent
    static void OnExit();                   // asks the player whether to leave
    static void ForceQuit();
    static void Share();
    static void Rate();
    static std::string GetExtraData();                             // JSON; ""
    static std::string GetExtraData(const WallClock::Date& month); // as in that month
    static void TrackEvent(const std::string& category, const std::string& action, const std::string& label, int value);
    static void TrackEvent(const std::string& category, const std::string& keyValueData = {});
    static void Login();   // the result arrives as OnSNSEvent
    static bool IsLogin(); // false
    static void Logout();
    static std::string Me();                               // always ""
    static std::string GetFriends();                       // ""
    static std::string GetMePictureURL();                  // always ""
    static std::string GetConfig(int configId);            // "0"
    static std::string GetServer(const std::string& name); // "": it names none
    static void GetApp(const std::string& packageName);
    static void openWebPage(const std::string& address); // with the desktop's browser; only http and https
    static void Toast(const std::string& message);
    static bool IsNetworkConnected(); // true, until the listener hears otherwise
    static void PushLocalNotification(const std::string& key, const std::string& title, const std::string& content, int pushTime,
                                      int interval, bool useSound, const std::string& soundName, const std::string& userInfo);
    static void cancelLocalMessage(const std::string& key);
    // What the backend's requests travel in: Base64, for the line itself is encrypted. A backend that wants a cipher gets it
    // here.
    static std::string EncodeParams(const std::string& dataStr);
    static int GetRemoteConfigInt(const std::string& remoteKey);            // 0
    static bool GetRemoteConfigBoolean(const std::string& remoteKey);       // false
    static std::string GetRemoteConfigString(const std::string& remoteKey); // ""
    static void SetUserProperty(const std::string& key, const std::string& value);
    static void UM_onEvent(const std::string& eventId);

    static std::string CalculateMD5Hash(const std::string& input); // 32 lower-case hexadecimal digits

    // Spare: nothing in the game calls these.
    static void PushNotification(const std::string& key, const std::string& title, const std::string& content, int pushTime,
                                 bool localTimeZone, const std::string& fbIds, const std::string& uuids,
                                 const std::string& topics, int iosBadge, bool useSound, const std::string& soundName,
                                 const std::string& userInfo);

private:
    friend class VornSdkListener;
    static void onStart();
    static void onPause();
    static void onResume();
    static void onStop();
    static void onDestroy();
};

// Handlers of one event, each under a number of its own. Handlers may add and remove while the event is raised.
template <typename... A> class SdkEvent {
public:
    int add(std::function<void(A...)> handler) {
        handlers_.emplace_back(++last_, std::move(handler));
        return last_;
    }
    void remove(int id) {
        std::erase_if(handlers_, [id](const auto& entry) { return entry.first == id; });
    }
    bool empty() const { return handlers_.empty(); }
    void raise(A... arguments) {
        for (auto& entry : std::vector(handlers_)) entry.second(arguments...);
    }

private:
    int last_ = 0;
    std::vector<std::pair<int, std::function<void(A...)>>> handlers_;
};

// Receives the services' callbacks by name and passes them on. Survives scene changes.
class VornSdkListener : public Component {
public:
    static void describe(Describe& d);
    static VornSdkListener* Instance(); // made on first use

    SdkEvent<VornSdk::NetworkStatus> OnNetworkStatusChanged;
    SdkEvent<VornSdk::SnsEventType, int> OnSNSEvent;
    SdkEvent<std::string> OnReceiveNotificationData, OnDeepLinkReceived;
    SdkEvent<VornSdk::AdEventType, int, std::string, int> OnAdEvent; // type, reward id, tag, kind of advert

    // Numbers are decimal, fields are separated by "|".
    void onReceiveLoginResult(std::string code); // 0: logged in
    void onReceiveNotificationData(std::string data);
    void onDeepLinkReceived(std::string link);
    void onReceiveReward(std::string fields); // result, reward id, tag
    void onVideoAdClosed(std::string fields); // tag
    void onAdLoaded(std::string fields);      // kind, tag
    void onNetworkStatusChanged(std::string status);

    void created() override;
    void destroyed() override;

private:
    int lifecycle_ = 0;
};
