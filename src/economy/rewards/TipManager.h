#pragma once
// Panels of the garage that lie outside of the windows' stacks: rewards to claim, the video gift, the snow store, and older
// messages. A panel is open when its object is active; those that the scene leaves out are skipped.

#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "core/Action.h"
#include "core/Goods.h"
#include "core/MsgFacade.h"
#include "core/config/XGameConfigs.h"
#include "engine/Component.h"

class Animator;
class BaseUI;

class TipManager : public Component {
public:
    NESTED_ENUM(TipMode, None, Normal, GetCar, RatePush = 4, NoMoney, NetError, ClaimReward, CDKeyError, EventClosed,
                EventServerCrashed = 11, VideoGift, SnowStore, FBFollow, LicenseTip = 16, RecommendTip = 18, GetExp, NoCar,
                DownloadCarAB, DownloadCancelTip, QuitGame, EventEnd, NeedUpdateGame, FeedbackTip, GetGoods, NetWorkError,
                GetChest, SeasonLimitedTip, NotEnoughKeys)
    NESTED_ENUM(UpdateGameType, None, APK, BattlePass) // a newer program, or one that a season needs
    struct RecommendTipValue {
        bool showContinueBtn = false;
        Action continueAction;
        bool showUpgradeBtn = false;
        Action upgradeContinue;
        bool showGotoBtn = false;
        Action gotoAction, closeAction;
    };
    static void describe(Describe& d);
    static inline Ref<TipManager> instance;

    // Nothing happens outside the garage. What the modes take:
    //   Normal text (a notice, see NoticeManager); GetCar int car, text its name; NoMoney PriceType; GetExp int; NoCar text;
    //   RecommendTip RecommendTipValue; NeedUpdateGame UpdateGameType; GetChest ChestType, GoodSource or BattlePassPlace;
    //   GetGoods vector<NewGoodsData>, vector<Action>: run as each is shown;
    //   ClaimReward vector<GoodsData>, bool: a video doubles it; actions that run when it is claimed, the second one not if
    //   doubled
    static void showTip(TipMode type, const MsgBody& obj = {}, const MsgBody& obj2 = {}, const Action& action = {},
                        const Action& action1 = {}, const Action& action2 = {});
    static void hideTip(TipMode tipType, const MsgBody& data1 = {}, const MsgBody& data2 = {}, const Action& hideAction = {});
    static bool isActive(); // the background is dark

    using Panel = Ref<SceneObject>;
    Panel claimRewardTip, videoGiftTip, snowStoreTip;
    Ref<BaseUI> feedbackTipDlg;
    Panel maskBg, emptyMaskBtn; // children "MaskBg" and "MaskBtn"

    bool setMaskBgShown(); // by what is open; true: dark
    bool findTipShown() const;
    bool onBack(); // closes what can be closed; true when something was open

    void setFeedbackTip(bool show);

    // --- rewards of gold and diamonds, claimed one list after the other
    struct ClaimList {
        int id = 0;
        std::vector<Goods::GoodsData> goods;
        bool offersDouble = false;
        Action freeDoublSuccessAction, normalAction;
        bool paid = false; // the single reward is the player's already
    };
    Ref<SceneObject> freeDoubleRewardBtn, rewardItem; // the item: a template with "Coins", "Diamonds" and "Text"
    std::deque<ClaimList> goodsDataList;              // the first one shows
    std::vector<Ref<SceneObject>> rewardTransList;    // its items, one for each good that is money
    void setClaimRewardTip(bool show, const std::vector<Goods::GoodsData>* goods = nullptr, bool freeDoubleReward = false,
                           const Action& freeDoublAction = {}, const Action& getNormalRewardCallback = {});
    void onClaimReward();
    void onClaimFreeDoubleReward();
    void recycleRewardTrans();

    // --- a gift for watched videos
    void setVideoGiftTip(bool show);
    void updateVideoGiftTipState();
    void onVideoGiftButtonClick(SceneObject* btn);
    void onCloseVideoGift();

    // --- diamonds for snowballs
    void setSnowStoreTip(bool show);
    void updateSnowStoreTipInfo();
    void onSnowStoreButtonClick(int snowBallLevel); // 1..5
    void onSnowStorePageClick(SceneObject* btn);
    void onSnowStoreCloseButtonClick();

    void started() override;
    void frame() override;
    void destroyed() override; // pays what waits to be claimed

    // Spare: nothing in the game calls these.
    // Their panels stand in no layout: windows of their own show these things.
    Panel getCarTip, ratePushTip, suggestion, notEnoughMoneyTip, netErrorTip, netWorkErrorTip, cdkeyErrorTip, eventClosedTip,
        fBFollowTip, licenseTip, upgradeTip, getExpTip, nocarTip, eventServerCrashedTip, quitGameTip, needUpdateGameTip,
        seasonLimitedTip, downloadingCancelTip, notEnoughKeys;
    Panel getGoodTip, getChestTip;
    Ref<BaseUI> downloadCarABDlg;

    // --- messages
    std::optional<RecommendTipValue> recommendTipValue;
    std::string pim_dottingEvent; // label of the last recommendation in reports
    std::string curGetCarName;
    int selectedRateStarCount = 5;
    void setGetCarTip(bool show, int carIdx, const std::string& carName);
    void onGetCarTipOk();
    void onGetDoubleExpBtnClick();
    void setRatePushTip(bool show);
    void setRateTipStarsState(int) {}
    void onRatePushTipClick(SceneObject* btn);
    void submitSuggestion();
    void setNoMoneyTip(bool show, XGameConfigs::PriceType type);
    void closeNoMoney();
    void gotoShopGetMoney();
    void gotoShopGetGold();
    void gotoShopGetDiamond();
    void getFreeCoins();
    void getFreeDiamonds();
    void setNetErrorTip(bool show);
    void setNetWorkErrorTip(bool show);
    void onNetWorkErrorClick(SceneObject* btn);
    void setCDKeyErrorTip(bool show);
    void onCloseCDKeyTip();
    void setEventClosedTip(bool show);
    void onCloseEventTip();
    void setEventServerCrashedTip(bool show);
    void onCloseEventServerCrashedTip();
    void setFBFollow(bool show);
    void onFollowBtnClick();
    void onFBFollowExitClick();
    void setLicenseTipState(bool show);
    void onLicenseTipClick(SceneObject* btn);
    void setUpgradeTipState(bool state);
    void onUpgradeTipClick(SceneObject* btn);
    void setGetExpState(int exp);
    void setNoCarTipState(bool state, const std::string& carName);
    void onNocarTipClick(SceneObject* btn);
    void setDownloadCarABTip(bool show, const MsgBody& data1);
    void setDownloadingCancelTip(bool show);
    void onDownloadingCancelTipWait() {}
    void onDownloadingCancelTipContinue() {}
    void setQuitTipState(bool state);
    void onQuitTipBtnsClick(SceneObject* btn);
    void setNeedUpdateGameTipState(bool state, UpdateGameType type);
    void onNeedUpdateGameCommonClick(SceneObject* btn);
    void setSeasonLimitedTipState(bool state);
    void onSeasonLimitedTipClick(SceneObject* btn);
    void setNotEnoughKeysTipState(bool state);
    void onNotEnoughKeysTipBtnClick(SceneObject* btn);

    // --- a good that the player got
    std::deque<Goods::NewGoodsData> curGoods;
    std::optional<Goods::NewGoodsData> _curNewGoods;
    std::deque<Action> showOverActionList;
    Action curShowOverAction;
    void setGetGoodTipState(bool state, const std::vector<Goods::NewGoodsData>& goods = {},
                            const std::vector<Action>& showOverActions = {});
    void handleGoods();
    void initGoodTipPage(const Goods::NewGoodsData& good);
    void onGetRewardTipCommonClick(SceneObject* btn);

    // --- a chest; what is in it is granted as it opens
    Ref<Animator> curChestAnimator;
    bool showPreviewBtn = false;
    std::optional<Goods::NewGoodsData> _chestNewGoods;
    void setGetChestTipState(bool state, XGameConfigs::ChestType chestType = {}, const MsgBody& source = {});
    void onGetChestClick(SceneObject* btn);

private:
    static bool isOpen(const Panel& panel);
    void setPanel(const Panel& panel, bool state, bool announce = false);
    std::vector<Vec3> rewardPlaces() const;
    static void flyMoney(const ClaimList& list, const std::vector<Vec3>& places);
    void claimDoubled(int id, const std::vector<Vec3>& places);
    void showChest(XGameConfigs::ChestType chestType, const MsgBody& source);
    void updateVideoGiftCountDown();

    int skipFlag = 0; // frames since the count-down was last looked at
    int lastClaimId = 0;
};
