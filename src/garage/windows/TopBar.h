#pragma once

#include <string_view>
#include <vector>

#include "core/MsgFacade.h"
#include "engine/Component.h"
#include "tutorial/TutorialState.h"

class Animator;
class GarageBackBtnAnimatorHelper;
class Image;
class KeyDropdown;
class Text;
class UIProgressBar;

// The strip above every window of the garage: driver, keys or stars, money, ways to the pop-ups, the way back.
// A button appears once its window stands in the scene.
class TopBar : public Component, public MsgMediator {
public:
    static void describe(Describe& d);
    static inline Ref<TopBar> instance;      // null outside the garage
    static inline int inventoryNewCount = 0; // items of the inventory not yet seen
    static void setInventoryNewCount(int count);

    Ref<KeyDropdown> keyDropdown;
    Ref<Text> starNumTxt, goldNum, diamondNum; // stars: of the career
    // Each with a child "New" for what waits.
    Ref<SceneObject> missionBtn, mailBtn, dailyRewardBtn, inventoryBtn, driverInfoBtn, activityBtn;
    Ref<Image> avatarImg, expFillImg, drivingLicenseImg;
    Ref<Animator> topBarAniamtor; // "In": it stands in its place
    Ref<UIProgressBar> expFill;
    std::vector<Ref<SceneObject>> topBtnList; // the buttons; "Select" in them is lit while their window shows
    Ref<GarageBackBtnAnimatorHelper> backBtnHelper;
    Ref<SceneObject> backRoom; // keeps the bar's content clear of the way back
    Ref<SceneObject> garageBlur;
    bool keyShow = true; // false: the stars, in the place of the keys
    bool backCD = true;  // false: the button was pressed a moment ago

    void RefreshTopBarRedPointState();
    void SetTopBarActive(bool state); // slides in or out
    void SetTopBarKeyState(bool state);
    void SetTopBarStarState(bool state);
    void UpdateTopBarAvatarImg();
    void UpdateTopBarBackBtnState(bool state);
    void UpdateDrivingLicenseExpUI(bool lerp); // lerp: experience was won
    void OnClick(SceneObject* go);
    void OnBack();   // at most once in 0.7 s
    bool foldKeys(); // false: the list of keys was not open

    void created() override;
    void started() override;
    void frame() override;
    void destroyed() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

    // Spare: nothing in the game calls these.
    void RefreshTop(int refreshType);

private:
    // A balance on its way to the true one.
    struct Counter {
        Text* text = nullptr;
        float shown = 0, target = 0, change = 0; // change: from the balance before
    };
    Counter gold_, diamonds_;
    bool stands_ = false;         // before that, balances show at once
    float countLeft_ = 0;         // seconds
    double lastClickBtnTime = -1; // real time
    bool initDrivingLicenseExpUI = false;

    Task start();
    void showWhatIsThere();
    void showPlus(bool leadsOn);
    void InitInventoryNewCount();
    void UpdateGuideUIState();
    void SetGuideUI(TutorialState::UIGuideType guideType);
    Task unlock(Ref<SceneObject> button, Ref<SceneObject> lock);
    void updateNums();
    void updateNums_Final();
    void colourChange(const Counter& counter);
    void fly(const struct CoinsAnimationData& flight) const;
    void select(std::string_view window, bool shown);
};
