/*
 * Answers the game's calls for ads, login, sharing, tracking and notifications with fixed values,
 * so callers take their paths for no ad and no login. Apart from the MD5 helper, the static calls
 * neither compute nor remember anything. Init creates the listener, a component on its own scene
 * object whose on... methods take their data as one string and leave it unused.
 */
#include "core/VornSdk.h"

#include "engine/Describe.h"
#include "engine/Hash.h"

REGISTER_COMPONENT(VornSdkListener);

// NOT BUILT YET: a provider. Every operation answers as without one.
void VornSdk::Init() { VornSdkListener::Instance(); }
// Agrees with ShowRewardAd, which shows nothing and reports no reward: a caller that asks here
// first does not wait for one.
bool VornSdk::HasRewardAd() { return false; }
void VornSdk::ShowRewardAd(int) {}
void VornSdk::OnExit() {}
void VornSdk::ForceQuit() {}
void VornSdk::Share() {}
void VornSdk::Rate() {}
std::string VornSdk::GetExtraData() { return ""; }
void VornSdk::TrackEvent(const std::string&, const std::string&, const std::string&, int) {}
void VornSdk::TrackEvent(const std::string&, const std::string&) {}
void VornSdk::Login() {}
bool VornSdk::IsLogin() { return false; }
void VornSdk::Logout() {}
std::string VornSdk::Me() { return ""; }
std::string VornSdk::GetFriends() { return ""; }
std::string VornSdk::GetMePictureURL() { return ""; }
// Text, but a number: a caller that parses the result gets 0, where an empty string would not
// parse.
std::string VornSdk::GetConfig(int) { return "0"; }
void VornSdk::GetApp(const std::string&) {}
void VornSdk::Toast(const std::string&) {}
// A constant, not a measurement: callers go on as if online, and a failed connection has to be
// noticed elsewhere.
bool VornSdk::IsNetworkConnected() { return true; }
void VornSdk::PushNotification(const std::string&, const std::string&, const std::string&, int, bool, const std::string&,
                               const std::string&, const std::string&, int, bool, const std::string&, const std::string&) {}
void VornSdk::PushLocalNotification(const std::string&, const std::string&, const std::string&, int, int, bool,
                                    const std::string&, const std::string&) {}
void VornSdk::cancelLocalMessage(const std::string&) {}
std::string VornSdk::EncodeParams(const std::string&) { return ""; }
int VornSdk::GetRemoteConfigInt(const std::string&) { return 0; }
bool VornSdk::GetRemoteConfigBoolean(const std::string&) { return false; }
std::string VornSdk::GetRemoteConfigString(const std::string&) { return ""; }
void VornSdk::SetUserProperty(const std::string&, const std::string&) {}
void VornSdk::UM_onEvent(const std::string&) {}
// Does real work, unlike its neighbours: the result depends on the input alone and needs no Init.
std::string VornSdk::CalculateMD5Hash(const std::string& input) { return hash::md5(input); }

void VornSdkListener::describe(Describe&) {}
// Creates the listener on first use and returns the same one afterwards. The static is a Ref,
// which tests false once its object is destroyed, so a later call builds a new listener instead of
// returning a dead one.
VornSdkListener* VornSdkListener::Instance() {
    static Ref<VornSdkListener> instance;
    if (!instance) {
        SceneObject* object = SceneObject::create("VornSdkListener");
        // Without this the object would go with the scene in which Init happened to run.
        object->keepAcrossScenes();
        instance = object->add<VornSdkListener>();
    }
    return instance;
}
void VornSdkListener::onReceiveLoginResult(std::string) {}
void VornSdkListener::onReceiveNotificationData(std::string) {}
void VornSdkListener::onDeepLinkReceived(std::string) {}
void VornSdkListener::onReceiveReward(std::string) {}
void VornSdkListener::onVideoAdClosed(std::string) {}
void VornSdkListener::onAdLoaded(std::string) {}
void VornSdkListener::onNetworkStatusChanged(std::string) {}
void VornSdkListener::created() {}
void VornSdkListener::destroyed() {}
