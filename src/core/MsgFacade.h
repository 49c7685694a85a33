#pragma once
// The message bus: everybody hears every message, the listener that registered last first.

#include <any>
#include <string>
#include <type_traits>

#include "core/Action.h"
#include "engine/Names.h"

// Numbers 9, 11, 27, 53 and 80 carry no message.
NAMED_ENUM(MsgType, None, ShowPauseDlg, HidePauseDlg, ShowRaceOverDlg, ShowRatingDlg, BackToGarage, RestartGame, ShowMaintainDlg,
           UpdateNums, ShowUpgradeCar = 10, ShowInnerShop = 12, ShowGuideScene, ShowChangeNameDlg, MaintainCarComplete,
           UpdateNewMissionRewardTip, HideCDKeyDlg, MissionDlgScrollToReward, ShowCarSaleDlg, GetFreeMoneySuccess, OnBack,
           GetFreeTrialCarSuccess, GetExtraDataSuccess, SyncServerSuccess, ShowEventRatingDlg, StartNewLap,
           ShowFullAdFreeCoinBtn = 28, HideFullAdFreeCoinBtn, FacebookLoginResult, UpdateQuality, FetchTrackFileComplete,
           UpdateOperateMenuBtn, ShowTipMaintain, GetSubscriptionReward, UpdateMailNoticeActivityState, ClaimVideoGift,
           CollideSnowManGuide, GoOhterPage, ShowSpinLotteryDlg, FBFollowClick, PlayCoinsAnimation, UpdateCameraMode,
           UpdateControlMode, HideSpinLotteryBtn, StartRace, ShowReturnGiftDlg, UpdateHasOnlineRewardState, ShowGuidePost,
           HideGuidePost, SetCanBackState, UpdateDrivingLicenseExp, RaceNow = 54, ShowUpgrade, CheckDrivingLicenseLevelUpAnima,
           SetInteractable, GetFreeModSuccess, SetGuideUI, CheckPopUpState, UpdateCarMaintainNum, CarRangeABDownloadComplete,
           SetSpolierAnimatorState, SceneDownloadComplete, UpdateTipsState, ApplyGood, UpdateBattlePassItemCanReveiveState,
           SetUIHightLight, EndUIHightLight, SetTutorHighLight, EndTutorHighLight, SwitchGarageUIKeyState, SetGarageBlurState,
           SetCarRangeUIActive, SetCarArgumentState, SetCarArgumentActive, SetCarABPanelActive, CarViewCarChange,
           RefreshCarMaintainState, OnHotPointValueChange = 81, OnGuideTriggered, OnGuideEnd, RefreshCarDetail, OnLanguageChange,
           RefreshCarMod, RefreshGiftState, OnUIShow, OnUIHide, SetMainitainCarState, PreDownloadStart, PreDownloadComplete)

// What travels with a message: nothing, or one value of any type. Texts travel as std::string.
class MsgBody {
public:
    MsgBody() = default;
    MsgBody(std::nullptr_t) {}
    MsgBody(const char* text) : value_(std::string(text)) {}
    template <typename T>
    requires(!std::is_same_v<std::decay_t<T>, MsgBody>) MsgBody(T&& value) : value_(std::forward<T>(value)) {}

    bool empty() const { return !value_.has_value(); }
    // Null without a body or for one of another type.
    template <typename T> const T* as() const { return std::any_cast<T>(&value_); }
    template <typename T> T valueOr(T fallback) const {
        const T* value = as<T>();
        return value ? *value : fallback;
    }

private:
    std::any value_;
};

// A listener ignores the messages that it does not know.
class MsgMediator {
public:
    virtual void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) = 0;

protected:
    virtual ~MsgMediator();
};

class MsgFacade {
public:
    static void registorMediator(MsgMediator* mediator); // a second time changes nothing
    static void removeMediator(MsgMediator* mediator);
    // Every listener has been called when this returns. One that throws ends the delivery; the sender never notices.
    static void sendMsg(MsgType msgId, const MsgBody& body = {}, const Action& action1 = {}, const Action& action2 = {});
    static void CleanEmptyMediator(); // forgets destroyed listeners
};
