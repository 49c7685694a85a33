#pragma once
// Online players, login, mail, codes, ranks, extra data. Used as XGlobal::myselfPlayer and so on.

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/Action.h"
#include "core/Enums.h"
#include "core/Goods.h"
#include "core/config/XGameConfigs.h"
#include "core/services/ServerFacts.h"
#include "core/services/VornSdk.h"

class ParsePlayer;

struct OnlineState : ServerMark {
    static inline std::shared_ptr<ParsePlayer> myselfPlayer;   // null before the first login
    static inline std::shared_ptr<ParsePlayer> opponentPlayer; // of the event race, null for none

    // --- login to the backend
    static void loginZubCloud(); // unless one runs or has succeeded
    static inline bool userSigning = false, userSigned = false;

    // --- login to the social network
    static inline bool fbLoginState = false;
    static inline std::vector<std::string> friendList; // ids there
    static inline std::string myRealFbUid, myFbName, myFbImgUrl;
    static void loginFB(Action action);
    static void logoutFB(Action action);
    static void onSnsResult(VornSdk::SnsEventType type, int count);
    static void initMyFbData(bool asyncPlayer); // true: also into the own record
    static void checkFriends(bool savePlayer);
    static void useTouristInfo();
    static std::string getPlayerName(); // as the player sees it

    // --- mail. The list is empty while an answer is awaited; UpdateMailNoticeActivityState says that it is there.
    struct MailData {
        std::string mailId;
        std::string mailTitle, mailContent, mailFrom;
        std::vector<Goods::NewGoodsData> goodsList;
        std::int64_t mailStartTime = 0, mailEndTime = 0; // Unix seconds
        bool hasRead = false;                            // with goods: they were claimed
        void initReadState();
        void updateReadState(bool state); // also in the store
    };
    static inline std::vector<MailData> mailDataList;
    static void requestMailData(Action emailCallBack);
    static bool checkHasUnreadMail();
    static MailData* findMail(const std::string& mailId); // in the present list; null when it is gone

    // Has the server delete the mail, then gives its goods (XGlobal::giveGoods shows them) and marks it read. Pays once, however
    // often it is called and however late the answer comes; when the answer is lost, the next list settles it. `done` hears
    // whether the player has the goods now.
    static void claimMail(const std::string& mailId, BoolAction done);

    // --- redeem codes: checks the code, marks it as used, gives its goods. `done` hears the outcome once, within 15 s. Pays
    // once; goods whose answer comes later or is lost are given as soon as the backend says that they are the player's.
    enum class CodeResult {
        Given = 200,
        Invalid = 201,
        Used = 202,
        Empty = 0,     // it brings nothing
        NoAnswer = -1, // or one that cannot be read
        Rejected = -2, // too short, being redeemed already, or no answer in time
        NotMarked = -3 // the backend knows it and would not give it
    };
    static void redeemCode(const std::string& code, std::function<void(CodeResult)> done);
    static void settleDueCodes(); // those whose answer was lost; part of the login

    // --- notices
    struct NoticeData {
        std::string noticeId, bigTitle, content, date, startDate, endDate;
    };
    static inline std::vector<NoticeData> noticeDataList;
    static void requestNoticeData(Action noticeCallBack); // nobody sends any: empties the list

    // --- ranks, names, likes
    static void queryMyselfRankIdx(const std::string& rankTag, std::function<void(int)> callBack); // from 1; -1: not known
    static inline std::vector<std::string> likedPlayerList;                                        // until the game ends
    static void likePlayer(const std::string& playerTag); // the event's tag and the player's uid
    static bool isPlayerLiked(const std::string& playerTag);
    static bool isDummyParsePlayer(const std::shared_ptr<ParsePlayer>& player);
    static std::string decodeUserName(const std::string& nameStr); // broken characters become U+FFFD
    static int GetPimLanguageID(LanguageId id);                    // the backend's number of a language

    // --- what comes from outside: a gift for a player who was away, a link that opens a window, a reminder
    struct ReturnGift {
        std::string giftID;
        std::vector<Goods::GoodsData> goods;
    };
    static inline std::shared_ptr<ReturnGift> returnGift; // null when no gift waits
    static void onReceiveNotificationData(const std::string& data);
    static void requestReturnGift(const std::string& data);
    NESTED_ENUM(DeepLinkType, None, LoginReward, Mail, ActivityMatch, EventBattle)
    static inline DeepLinkType DeepLinkData = DeepLinkType::None; // waits for the garage screen
    static void OnDeepLinkReceived(const std::string& link);
    static bool CheckCanJumpToTargetPageAtNow();
    static bool CheckCanJumpFromMainMenu();
    static void checkDailyRewardNoticeState();
    static void PushLocalNotification(const std::string& key, const std::string& title, const std::string& content, int pushTime,
                                      int interval, bool useSound, const std::string& soundName, const std::string& userInfo);
    static void CancelLocalMessage(const std::string& key);

    // --- what the mobile services know of seasons, activities and content
    static inline bool aiGenerated = false; // the career's opponents are made
    static void requestExtraData(float delay1Time, float delay2Time, Action completeAction);
    static void initExtraData();   // at each garage entry
    static void updateExtraData(); // after the server's time has come

    // Spare: nothing in the game calls these.
    static inline bool initChatSuccess = false;
    static void onVornChatSdkInit(const std::string& state);
    // What the player's rank in the match's leaderboard earns: gold and diamonds, rank, score. Heard only when he is ranked.
    static void queryEventRewardMailGoods(const XGameConfigs::Match& match,
                                          std::function<void(std::vector<Goods::GoodsData>, int, int)> successCallBack);
    static std::string makeRankUserInfo(const std::string& countryCode, const std::string& carName, const std::string& userName,
                                        const std::string& rankTag); // merged into LocalDB::rankUserInfo
    static std::string makeRankUserInfo(const std::string& infoData, const std::string& rankTag);
    static void PushNotification(const std::string& key, const std::string& title, const std::string& content, int pushTime,
                                 bool localTimeZone, const std::string& fbIds, const std::string& uuids,
                                 const std::string& topics, int iosBadge, bool useSound, const std::string& soundName,
                                 const std::string& userInfo);
    // The keys of the three records by number. "uid" is none in a record, and behind "trackFile" stands the match.
    NESTED_ENUM(ParseUserData, uid, fbUid, name, avatarUrl, defAvatar, brand, country, subscribed, friendList, battlePassVip)
    NESTED_ENUM(ParseEventData, uid, dataTag, carName, time, accLv, handleLv, topSpdLv, nosSpdLv, colorIdx, tailIdx, wheelIdx,
                bumpersFIdx, bumpersRIdx, decalIdx, exhaustIdx, hoodIdx, licenseIdx, sideSkirtsIdx, trackFile, curEvtMchIdx,
                likeNum, score)
    NESTED_ENUM(ParseRevengeData, uid, dataTag, revengeList)
};
