// The login to the backend, once in each run of the game, and the social network that stands beside it.

#include <fmt/format.h>

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/helpers/LogUtil.h"
#include "core/services/Analytics.h"
#include "core/services/ZubHttpHelper.h"
#include "engine/Log.h"
#include "engine/io/Json.h"
#include "online/LateServer.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "online/ZubCloud.h"

namespace {

constexpr std::size_t kShortestId = 5; // characters; what is shorter means "none"

std::string seasonKey() {
    const std::string tag = XGameConfigs::seasonTag();
    return tag.empty() ? "" : ZubEventTable::dataKey(tag);
}

void reportOutcomeOnce() {
    static bool reported = false;
    if (std::exchange(reported, true)) return;
    // The outcome is read when the ten seconds are over, not when the request leaves, so an answer
    // within that time counts as a success. Later logins of the same run are not reported.
    DelayInvoke::DelayDo(
        [] { AnalyticsState::TrackEvent_Pim("event", "InEventsButton", OnlineState::myselfPlayer ? "Success" : "Failed", 0); },
        10);
}

bool isNewStore = false;                          // it has never signed in before; until the server has told of its player
bool profileOnItsWay = false, profileDue = false; // due: the server lacks something of it

void takeProfile(const std::string& answer) {
    LogUtil::LogStep("query myself user data back");
    if (ZubUserTable* own = OnlineState::myselfPlayer->userTable.get()) {
        own->updateUserData(answer);
        // A known player with a new store: the name that he had before, not the one just drawn.
        const std::string& drawn = LocalDB::playerChangedName;
        if (isNewStore && drawn.starts_with("Player") && !own->name.empty()) LocalDB::updatePlayerChangedName(own->name);
    }
    // Must be cleared before the next call: while it is set, initMyFbData returns ahead of the
    // upload, which keeps a freshly drawn name from replacing the one that the server knows.
    isNewStore = false;
    OnlineState::initMyFbData(true);
}

// The first good answer creates the player and starts the requests that depend on him; a later one
// finds him there and just renews his uid and profile.
void takeLogin(const std::string& answer) {
    LogUtil::LogStep("XGlobal ZubCloud UserLogin Complete ：" + answer.substr(0, ZubHttpHelper::longestLogged));
    auto& me = OnlineState::myselfPlayer;
    if (me) { // again, for instance with a social network
        me->updateUid(answer);
        // A bad answer sets serverCrashed, and then the login does not count. userSigning is left
        // as it is in that case, and the timer from sendLogin clears it.
        OnlineState::userSigned = !OnlineState::serverCrashed;
        if (OnlineState::userSigned) OnlineState::userSigning = false;
        return OnlineState::initMyFbData(true);
    }
    // Taken before the answer is worked into a user table, so it tells how the store stood before
    // this login.
    isNewStore = LocalDB::uniqueCloudUid.empty();
    auto profile = ZubUserTable::createMyselfUserTable(answer);
    if (!profile) return;
    OnlineState::userSigned = true;
    OnlineState::userSigning = false;
    // "me" refers to OnlineState::myselfPlayer, so this makes the player known everywhere. It has
    // to come before the requests below, as takeProfile uses him without a check.
    me = std::make_shared<ParsePlayer>(profile, 0, true, false);
    const std::string season = seasonKey();
    if (!season.empty())
        if (ZubEventTable* record = me->changeEvent()) record->score = LocalDB::getEventScore(record->dataTag); // or a duel's
    ZubCloud::Instance().RequestAllJsonDataAES(&takeProfile, LocalDB::uniqueCloudUid, ZubUserTable::dataKey);
    DelayInvoke::DelayDo(
        [] {
            OnlineState::requestMailData({});
            // Codes whose goods are still promised are checked with the backend again, and are
            // then paid or forgotten according to its answer.
            OnlineState::settleDueCodes();
        },
        2.5f);
    MsgFacade::sendMsg(MsgType::SyncServerSuccess);
    if (season.empty()) return;
    // The rank is asked for after the score has been synchronised, since it depends on that score.
    me->syncEventTableScore([season] {
        OnlineState::queryMyselfRankIdx(season, [](int rank) {
            if (ZubEventTable* record = OnlineState::myselfPlayer->changeEvent()) record->rankIdx = rank;
        });
    });
}

void sendLogin() {
    if (!VornSdk::IsNetworkConnected()) {
        // The connection may have gone in the second since loginZubCloud. Without this reset the
        // flag would stay set and turn away each later login.
        OnlineState::userSigning = false;
        return;
    }
    // Ends the attempt even if no answer comes, so that another can start. An answer that arrives
    // later is still taken by takeLogin.
    DelayInvoke::DelayDo([] { OnlineState::userSigning = false; }, 5);
    OnlineState::serverCrashed = false; // else this request would be refused too; a bad answer marks it again
    using Platform = ZubCloud::PlatFormType;
    const bool social = OnlineState::fbLoginState && !OnlineState::myRealFbUid.empty();
    ZubCloud::Instance().UserLoginAES(&takeLogin, social ? Platform::facebook : Platform::none,
                                      social ? OnlineState::myRealFbUid : "");
    reportOutcomeOnce();
}

void rememberFbLogin(bool state) {
    OnlineState::fbLoginState = state;
    LocalDB::updateFbUserState(state);
}

Action loginFBCallBack; // of the pending social login

} // namespace

void OnlineState::loginZubCloud() {
    // For a player who is signed in, the next line returns, so this is where a failed profile
    // upload gets its new chance.
    if (userSigned && !serverCrashed && profileDue) initMyFbData(true);
    if (userSigning || (userSigned && !serverCrashed)) return;
    LogUtil::LogStep(fmt::format("XGlobal loginZubCloud ：{}  {}", userSigning, VornSdk::IsNetworkConnected()));
    if (!VornSdk::IsNetworkConnected() || ZubCloud::GetUrlAES(ZubCloud::RequestCommand::GetUniqueUid).empty()) return;
    // Set before the delay, so that further calls within that second do not start a second login.
    // The returns above leave it unset, and the next call can try again.
    userSigning = true;
    // Refreshes the social id that sendLogin will read; false, because nothing is to be uploaded
    // yet.
    initMyFbData(false);
    DelayInvoke::DelayDo(&sendLogin, 1);
}

// Being called in every frame, it relies on flags to avoid piling up requests: LocalDB::signing
// here, and userSigning inside loginZubCloud.
void lookForServer() {
    if (LocalDB::signing || !VornSdk::IsNetworkConnected()) return;
    if (OnlineState::serverCrashed)
        OnlineState::loginZubCloud(); // nothing else would reach it
    else if (!OnlineState::myselfPlayer || !LocalDB::eventSyncSuccess || profileDue)
        LocalDB::requestTimeServer(0); // its answer leads to the login
}

// --- social network

void OnlineState::loginFB(Action action) {
    loginFBCallBack = std::move(action);
    if (VornSdk::IsLogin())
        rememberFbLogin(true);
    else
        VornSdk::Login();
}

void OnlineState::onSnsResult(VornSdk::SnsEventType type, int) {
    if (type == VornSdk::SnsEventType::LoginFailed) rememberFbLogin(false);
    if (type == VornSdk::SnsEventType::LoginSuccess) {
        rememberFbLogin(true);
        // Both flags would make loginZubCloud return at once. The new login has to go out with the
        // social id, even though the player may be signed in already.
        userSigning = userSigned = false;
        loginZubCloud();
    }
    initMyFbData(false);
    DelayInvoke::DelayDo(
        [] {
            // Runs after a failure too, so the listener has to look at fbLoginState. The action is
            // taken out before it is called, which lets it start another loginFB without its new
            // action being lost.
            callIfSet(std::exchange(loginFBCallBack, {}));
            MsgFacade::sendMsg(MsgType::FacebookLoginResult);
        },
        0.5f);
}

void OnlineState::logoutFB(Action action) {
    // Comes first because initMyFbData goes by this state: with it off, the guest's name and an
    // empty picture are put in place, and a signed player's record is updated with them.
    rememberFbLogin(false);
    VornSdk::Logout();
    DelayInvoke::DelayDo(
        [action] {
            initMyFbData(userSigned);
            callIfSet(action);
            MsgFacade::sendMsg(MsgType::FacebookLoginResult);
        },
        0.5f);
}

void OnlineState::useTouristInfo() {
    myRealFbUid.clear();
    myFbName = LocalDB::playerChangedName;
    myFbImgUrl.clear();
}

// Works in two halves: it first refreshes the name, id and picture held here, and then, if
// asyncPlayer is set, uploads the profile when it differs from the player's record.
void OnlineState::initMyFbData(bool asyncPlayer) {
    checkFriends(false);
    const Json profile = fbLoginState ? json::parseForeign(VornSdk::Me()) : Json();
    if (profile.is_object()) {
        if (profile.contains("id")) myRealFbUid = json::textOf(profile["id"]);
        if (myRealFbUid.size() < kShortestId) myRealFbUid.clear();
        myFbName = profile.contains("name") ? json::textOf(profile["name"]) : LocalDB::playerChangedName;
        myFbImgUrl = json::textOf(json::member(profile, "picture"));
    } else
        useTouristInfo();
    if (!asyncPlayer || isNewStore || !myselfPlayer || !myselfPlayer->userTable) return;
    if (profileOnItsWay) { // two at once could arrive in any order
        profileDue = true;
        return;
    }

    ZubUserTable& own = *myselfPlayer->userTable;
    // A guest has no id, and that alone is no reason to upload, even if the record still has one.
    const bool sameId = myRealFbUid.empty() || myRealFbUid == own.fbUid;
    const bool samePictures =
        own.avatarUrl == myFbImgUrl && own.defAvatar == LocalDB::defAvatarIdx && own.brandIdx == LocalDB::brandIdx;
    // profileDue must be asked as well: a failed upload has already changed the record below, so a
    // comparison alone would find no difference. Friends are not compared, so a list that is not
    // empty leads to an upload each time.
    if (!profileDue && sameId && samePictures && own.name == myFbName && own.country == LocalDB::countryCode &&
        friendList.empty())
        return;
    own.fbUid = myRealFbUid;
    own.name = myFbName;
    own.avatarUrl = myFbImgUrl;
    own.defAvatar = LocalDB::defAvatarIdx;
    own.brandIdx = LocalDB::brandIdx;
    own.country = LocalDB::countryCode;
    own.subscribed = own.battlePassVip = true; // open to everybody
    profileOnItsWay = true;
    // Cleared at the start, so that finding it set on completion means that another call came in
    // meanwhile; the upload is then repeated with the newer values.
    profileDue = false;
    myselfPlayer->saveAllUserInfo(
        [] {
            profileOnItsWay = false;
            LogUtil::LogStep("XGlobal, myself user data upload completed, uid: " + myselfPlayer->uid() +
                             ", fbUid: " + myRealFbUid);
            if (profileDue) initMyFbData(true);
        },
        [] {
            profileOnItsWay = false;
            // Not repeated from here, which would loop while the server is away; loginZubCloud and
            // lookForServer look at this flag.
            profileDue = true; // until the server answers again
        });
}

void OnlineState::checkFriends(bool savePlayer) {
    if (!fbLoginState)
        friendList.clear();
    else if (const Json friends = json::parseForeign(VornSdk::GetFriends()); friends.is_array() && !friends.empty()) {
        // Emptied only once a usable list has come, so an unreadable or empty answer leaves the
        // former friends in place.
        friendList.clear();
        for (const Json& person : friends)
            if (std::string id = json::textOf(json::member(person, "id")); id.size() > kShortestId) friendList.push_back(id);
    }
    if (friendList.empty() || !myselfPlayer || !myselfPlayer->userTable) return;
    myselfPlayer->userTable->friendList = friendList;
    if (savePlayer) myselfPlayer->saveUserFriendList({});
}

// While the social login stands, myFbName is shown; initMyFbData fills it with the local name when
// the profile has none.
std::string OnlineState::getPlayerName() { return fbLoginState ? myFbName : LocalDB::playerChangedName; }

// Spare: nothing in the game calls these.

void OnlineState::onVornChatSdkInit(const std::string& state) {
    initChatSuccess = state == "0";
    Log::error("VornChat::::::::::::::::::::::::::::::::::::::::::::" + state);
}
