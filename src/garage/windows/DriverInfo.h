#pragma once

#include <vector>

#include "core/MsgFacade.h"
#include "core/config/XGameConfigs.h"
#include "ui/BaseUI.h"

class Image;
class InputField;
class Sprite;
class Text;
class Toggle;
class UIProgressBar;

// The driver's profile: name, picture, licence and what he has reached. It also pays for each new licence, one after the other.
class DriverInfo : public BasePopupUI, public MsgMediator {
public:
    using License = DrivingLicense;
    struct LicenseReward : XGameConfigs::Reward {
        static void describe(Describe& d);
    };
    static void describe(Describe& d);

    // --- set in the layout
    Ref<SceneObject> bg;                                       // the profile itself
    Ref<SceneObject> avatarPanel, avatarContent, brandContent; // choice of picture and badge
    Ref<Toggle> avatarToggle, brandToggle;
    Ref<InputField> inputTxt; // the name
    Ref<Image> avatarImg, brandImg, licenseImg;
    Ref<UIProgressBar> expFill;
    Ref<Text> careerTxt, starTxt, carTxt, achieveTxt, drivingTimeTxt, get1stTxt, expText;
    std::vector<Ref<Text>> colorChangeTextList; // take the licence's colour
    Ref<SceneObject> DrivingLicenseUpgradePanel;
    LicenseReward DrivingLicenseReward_C, DrivingLicenseReward_B, DrivingLicenseReward_A, DrivingLicenseReward_S;

    // --- state
    std::vector<Ref<SceneObject>> avatarItemList, brandItemList;
    bool playAnimation = false; // a new licence is celebrated: no way back until it is paid
    int curMatch = 0, totalMatch = 0, curStar = 0, totalStar = 0;

    void created() override;
    void destroyed() override;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    bool CanBack() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

    void commonClick(SceneObject* control);
    void onAvatarClick(int idx);
    void onBrandClick(int idx);
    void startInputName();
    void onEndEdit();
    void onClaimBtnClick();
    void onDoubleRewradClick();
    const LicenseReward* getDrivingLicenseReward(int step) const;          // 0 for C to 3 for S; else null
    static std::shared_ptr<Sprite> getDrivingLicenseUpgradeIcon(int step); // 0 for D to 4 for S; else null

private:
    void updateFBState();
    void switchSocialLogin();
    Task wearSocialPicture();
    void countCareer();
    void fillPage();
    void fillLicense();
    void refreshItems();
    void setAvatarOrBrandPanelState(bool on);
    void CheckDrivingLicenseGuide();
    void startLevelUp();
    void hideBackBtn();
    void claim(int times);
    std::string lastAvatarUrl_;
};

// Spare: nothing in the game calls these.

// Puts the driver's licence in place of "{tmp}" in the text on its object.
class DynamicDriverLicenseTxt : public Component {
public:
    static void describe(Describe& d);
    Ref<Text> driverLicenseTxt;
    bool delaySet = true;
    float delaySettingTime = 0.02f; // real seconds
    void onEnabled() override;

private:
    Task setLater();
    void set();
};
