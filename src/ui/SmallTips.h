#pragma once
// Tips that tell the player of one situation each. Their buttons call OnClick, which goes by the button's name.

#include "core/Enums.h"
#include "ui/BaseUI.h"

class Text;

// Tips that only close: "BtnClose" (network, server, season, event) or "Confirm" (keys).
class NetworkErrorTip : public BaseTip {
public:
    static void describe(Describe& d);
    void OnClick(SceneObject* pressed);
};
class ServerCrashTip : public BaseTip {
public:
    static void describe(Describe& d);
    void OnClick(SceneObject* pressed);
};
class SeasonLimitedTip : public BaseTip {
public:
    static void describe(Describe& d);
    void OnClick(SceneObject* pressed);
};
class EventCloseTip : public BaseTip {
public:
    static void describe(Describe& d);
    void OnClick(SceneObject* pressed);
};
class NoEnoughKeyTip : public BaseTip {
public:
    static void describe(Describe& d);
    void OnClick(SceneObject* pressed);
};

class QuitGameTip : public BaseTip {
public:
    static void describe(Describe& d);
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void frame() override;
    void OnClick(SceneObject* pressed); // "YesBtn", "NoBtn"
};

// Data: an UpdateApkType.
class UpdateApkTip : public BaseTip {
public:
    NESTED_ENUM(UpdateApkType, Normal, Season)
    static void describe(Describe& d);
    Ref<SceneObject> seasonContent, normalContent;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void UpdateUI(UpdateApkType type);
    void OnClick(SceneObject* pressed); // "BtnUpdate", "BtnLater", "CloseBtn"
};

// Spare: nothing in the game calls these.

// The social page. Only the back key closes it.
class FBFollowTip : public BaseTip {
public:
    static void describe(Describe& d);
    void OnClick(SceneObject*) {}
};

// Data: the name of the car that is needed.
class NeedCarTip : public BaseTip {
public:
    static void describe(Describe& d);
    Ref<Text> carNameTxt;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void UpdateUI(const std::string& carName);
    void OnClick(SceneObject* pressed); // "CloseBtn"
};

// Too little gold or diamonds; a video pays some. Data: a ConfigEnums::PriceType.
class NoMoneyTip : public BaseTip {
public:
    static void describe(Describe& d);
    Ref<SceneObject> diamondLow, coinsLow;
    Ref<Text> diamondNumTxt, coinsTxt; // coinsTxt's object is the switch of the gold part
    ConfigEnums::PriceType noMoneyType = ConfigEnums::PriceType::Gold;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void OnClick(SceneObject* pressed); // "VideoBtn", "BtnClose"
};
