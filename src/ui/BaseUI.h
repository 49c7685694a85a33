#pragma once

#include <string>

#include "core/Action.h"
#include "core/MsgFacade.h"
#include "engine/Component.h"
#include "ui/UITypes.h"

// A window. It waits in its scene, closed, until its manager or owner shows it.
//
// A window with an opening or closing animation overrides PlayShowAnimation or PlayHideAnimation and calls ShowAnimationEnd or
// HideAnimationEnd, once, when the animation is over.
class BaseUI : public Component {
public:
    static void describe(Describe& d);

    bool isShow = false;     // until it has gone, closing animation included
    bool isOccupied = false; // a monopolistic window covers it
    bool hasFocus = false;
    Ref<SceneObject> trans;
    std::string uiName; // member of UIScreen, UIPopup or UITip
    UIType uIType = UIType::None;
    bool monopolistic = false; // marks the window below it as occupied
    Action hideEvent, showEvent;

    // An empty callback keeps the one that is stored. After the window below was closed `data` is empty: the window then keeps
    // what it showed.
    virtual void registered() {} // the window manager knows it now; it may never have been shown
    virtual void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data);
    virtual void hide(const Action& hideCompleteEvent);
    virtual void PlayShowAnimation();
    virtual void ShowAnimationEnd();
    virtual void PlayHideAnimation();
    virtual void HideAnimationEnd(); // ignored when the window was shown again meanwhile
    virtual void setHideEvent(const Action& hideCompleteEvent) { hideEvent = hideCompleteEvent; }
    virtual void onBack(); // closes it
    virtual void Occupied(const std::string& /*uiName*/) { isOccupied = true; }
    virtual void ReleaseOccupied() { isOccupied = false; }
    virtual void GainFocus() { hasFocus = true; }
    virtual void LoseFocus() { hasFocus = false; }
    virtual bool CanBack() { return true; } // false refuses, perhaps after a step back of its own

    bool isHiding() const { return hiding_; } // its closing animation runs

    // Spare: nothing in the game calls these.
    virtual void setShowEvent(const Action& showCompleteEvent) { showEvent = showCompleteEvent; }
    virtual Action getShowEvent() { return showEvent; }
    virtual Action getHideEvent() { return hideEvent; }

private:
    bool hiding_ = false;
};

// A pop-up: darkens what lies behind it, and may blur the garage.
class BasePopupUI : public BaseUI {
public:
    static void describe(Describe& d);
    bool enableGarageBlur = false;
    Ref<SceneObject> maskBg, maskButton; // optional

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
};

// A tip. All tips of a layer share its child "Mask".
class BaseTip : public BaseUI {
public:
    static void describe(Describe& d);
    Ref<SceneObject> mask;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
};
