#pragma once

#include "core/MsgFacade.h"
#include "core/config/XGameConfigs.h"
#include "economy/shop/ShopDlg.h"
#include "engine/graphics/Graphics.h"
#include "online/OnlineState.h"
#include "tutorial/TutorialState.h"
#include "ui/BaseUI.h"

class Animator;
class Button;
class Text;
class UIProgressBar;

// The garage's main screen, over the car that CarView shows: choice of the car, what can be done with it, and the ways on. What
// meets the player when the screen comes to the top stands in GarageEntry.cpp.
class GarageScene : public BaseUI, public MsgMediator {
public:
    NESTED_ENUM(GarageState, Normal, FreePerspective) // FreePerspective: the player turns round the car
    static void describe(Describe& d);

    // --- set in the layout; each may be missing
    Ref<SceneObject> operateCarTrans; // all that belongs to the car
    Ref<Button> carChangeLeft, carChangeRight;
    Ref<Camera> Maincamera;
    Ref<SceneObject> carLockContent, iconLock, testDrive;           // of a car that the player does not own
    Ref<SceneObject> menuList, gameBtnParent;                       // of one that he may use
    Ref<SceneObject> upgradeNew, maintainNew, modNew, needMaintain; // red dots, and the mark of a car for the workshop
    Ref<Button> careerBtn_, eventBtn_;
    Ref<SceneObject> battlePassBtn;
    Ref<UIProgressBar> battlepassBar;
    LayerMask showCarLayer;
    Ref<Button> colorBtn, upgradeBtn, maintainBtn; // beside them "ColorLock", "UpgradeLock", "ManitainLock"
    Ref<SceneObject> freeCoinBtn;
    Ref<Button> videoMainChestBtn;
    Ref<Text> videoMainChestResetTimeTxt;
    Ref<SceneObject> videoMainChestMask, onlineRewardBtn, updateBtn;

    // --- state
    GarageState curGarageState = GarageState::Normal;
    bool garageInteractable = true; // false while the view changes
    int skipFlag = 0;               // frames
    bool videoMainChest_coolDownOver = false;
    bool rewardAdsFreeCoinCountingDown = false;
    Ref<Text> rewardAdsFreeCoinTimeTxt;
    // Once for each return to the garage.
    bool backToChapter = true, autoEnterEventOrActivityState = true, mailPushed = false, showVideoMainDlg = false,
         showRate = false;
    // Once for each start of the game.
    static inline bool ratePushed = false, loginRewardPushed = false, returnGiftPushed = false, newVersionEventTipPushed = false,
                       newVersionApkTipPushed = false, videoMainPushed = false;

    // --- the window; `data`: the car to show
    void created() override;
    void started() override;
    void frame() override;
    void destroyed() override;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void Occupied(const std::string& uiName) override;
    void ReleaseOccupied() override;
    bool CanBack() override; // false: left the free view instead
    void GainFocus() override;
    void LoseFocus() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

    void OnClick(SceneObject* go);
    void OnBuyCar();
    void onTestDriveClick(SceneObject* go);
    void SetChangeCarInteractable(bool state);
    void UpdateCarDetail(); // what can be done with the shown car
    void checkCarMaintainState(int carIdx);
    void updateBottomBtnState(bool freePlay);
    void checkRewardAdsFreeCoinState();
    void updateVideoMainChestState();
    void showTimePlayed(); // and how long it is to its next reward
    void InitBattlepassBtnUI();
    void RefreshBattlepassBtnState();
    void setOtherState(GarageState state, const MsgBody& data);
    void SetAllUIState(bool state);
    void DisableGarageInteractable(float seconds);
    void onFreeView(); // by key: the car has the focus

    // --- what meets the player
    bool CheckGuide();
    bool CheckDeepLink();
    static bool openLink(OnlineState::DeepLinkType link); // false: it leads nowhere
    bool AutoEnterEventOrActivity();
    bool CheckBackToChapter();
    void CheckPopUp();
    bool CheckDriverLevelUpAnimation();
    bool CheckCarSale();
    void SetGuideUI(TutorialState::UIGuideType type);
    void initRatePage();
    void initVideoMainDlgPopupState();

private:
    int carBelow_ = -1; // shown when another window took the focus
    void initLater();
    void setCarPanels(bool state); // of the showcase
    void changeCar(bool left);
    void watchForDiamonds(SceneObject* pressed);
    void openBattlePass();
    void fillLockPanel(const XGameConfigs::Car& car, int carIdx);
    void checkEnterRotateState();
    Task popUps();
    void popUp();
    bool startGuide(TutorialState::UIGuideType type);
    void nameMain();
};

// Slides the top bar's back button in and out, also when it was told while hidden.
class GarageBackBtnAnimatorHelper : public Component {
public:
    static void describe(Describe& d);
    Ref<Animator> backBtnAnimator;
    bool btnState = false;
    void SetState(bool state);
    void onEnabled() override;
};
