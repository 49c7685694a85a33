#pragma once
// Online players, mail, extra data, social login. Used as XGlobal::myselfPlayer and so on.

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/Action.h"
#include "core/Enums.h"
#include "core/Goods.h"
#include "core/VornSdk.h"
#include "online/ParsePlayer.h"

struct OnlineState {
    static inline std::shared_ptr<ParsePlayer> myselfPlayer;   // null before the first login
    static inline std::shared_ptr<ParsePlayer> opponentPlayer; // of the event race, null for none

    static inline bool fbLoginState = false, serverCrashed = false, initChatSuccess = false;
    static inline std::vector<std::string> likedPlayerList, friendList;
    static inline std::string myRealFbUid, myFbName, myFbImgUrl;

    NESTED_ENUM(DeepLinkType, None, LoginReward, Mail, ActivityMatch, EventBattle)
    static inline DeepLinkType DeepLinkData = DeepLinkType::None; // waits for the garage screen

    struct MailData {
        std::string mailId; // also the store key of the read mark
        std::string mailTitle, mailContent, mailFrom;
        std::vector<Goods::NewGoodsData> goodsList;
        std::int64_t mailStartTime = 0, mailEndTime = 0; // Unix seconds
        bool hasRead = false;
    };
    struct NoticeData {
        std::string noticeId, bigTitle, content, date, startDate, endDate;
    };
    static inline std::vector<MailData> mailDataList;
    static inline std::vector<NoticeData> noticeDataList;

    struct ReturnGift {
        std::string giftID;
        std::vector<Goods::GoodsData> goods;
    };
    static inline std::shared_ptr<ReturnGift> returnGift; // null when no gift waits

    // What the mobile services know of seasons, activities and content.
    static inline bool aiGenerated = false; // the career's opponents are made
    static void requestExtraData(float delay1Time, float delay2Time, Action completeAction);
    static void initExtraData();   // at each garage entry
    static void updateExtraData(); // after the server's time has come

    static void checkDailyRewardNoticeState();
    static void initMyFbData(bool asyncPlayer);
    static void loginFB(Action action);
    static void logoutFB(Action action);
    static std::string getPlayerName(); // as the player sees it
    static void loginZubCloud();
    static void onReceiveNotificationData(const std::string& data);
    static void OnDeepLinkReceived(const std::string& link);
    static void onSnsResult(VornSdk::SnsEventType type, int count);
    static bool checkHasUnreadMail() { return false; } // NOT BUILT YET
    static void requestMailData(Action emailCallBack);
    static void requestNoticeData(Action noticeCallBack);
    static void requestReturnGift(const std::string& data);
};
