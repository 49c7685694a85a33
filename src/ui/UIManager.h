#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/Action.h"
#include "core/MsgFacade.h"
#include "engine/Component.h"
#include "engine/motion/Tween.h"
#include "ui/UITypes.h"

class BaseUI;
class Camera;
class Canvas;
class EventSystem;

// Opens and closes the garage's windows by name. They lie in the scene as children of three layers.
//
// Screens replace one another, and closing one brings back the one before. One pop-up is open at a time. Tips lie over
// everything, also over one another. Only the window that nothing covers has the focus.
class UIManager : public Component, public MsgMediator {
public:
    static void describe(Describe& d);
    static inline Ref<UIManager> mInstance;
    static UIManager* Instance(); // null outside the garage

    Ref<SceneObject> stateUIParent, popupUIParent, tipUIParent; // each carries the canvas of its layer
    Ref<Camera> uicamera;
    std::map<std::string, Ref<BaseUI>> mAllUI;
    std::vector<std::string> stateStack, popupStack, tipStatck; // names, the last one lies on top
    bool hasInit = false, canBack = true;

    // `data` goes to the window's show(). Nothing happens when the window is on top of its kind already.
    void ShowUI(UIType uIType, const std::string& uiName, const MsgBody& data = {}, const Action& showAction = {},
                const Action& hideAction = {});
    void HideUI(UIType uiType, const std::string& uiName, const Action& hideAction = {});
    // ShowUI(UITip::NoMoneyTip, data)
    template <typename Name>
    requires(!std::is_same_v<Name, UIType>) void ShowUI(Name window, const MsgBody& data = {}, const Action& showAction = {},
                                                        const Action& hideAction = {}) {
        ShowUI(kindOf(window), std::string(nameOf(window)), data, showAction, hideAction);
    }
    template <typename Name>
    requires(!std::is_same_v<Name, UIType>) void HideUI(Name window, const Action& hideAction = {}) {
        HideUI(kindOf(window), std::string(nameOf(window)), hideAction);
    }

    BaseUI* GetUI(const std::string& uiName) const; // null for an unknown one
    std::string GetTopUIName() const;               // "" when nothing is open
    std::string GetTopUIName(UIType uIType) const { return PeekUI(uIType); }
    std::string GetTopScreenName() const { return PeekUI(UIType::Screen); }
    UIType GetTopUIType() const;
    std::string PeekUI(UIType uIType) const;
    void PushUI(UIType uIType, const std::string& uiName);
    std::string PopUI(UIType uIType);
    std::vector<std::string>* GetStack(UIType uIType);
    const std::vector<std::string>* GetStack(UIType uIType) const { return const_cast<UIManager*>(this)->GetStack(uIType); }
    bool ClearUIStack(UIType uIType); // false when one of the pop-ups or tips refuses to close

    void OnBack(bool isClickBtn);                 // false: the key, which does nothing during a menu tutorial
    void CheckBackBtn();                          // shows or hides the top bar's back button
    void DisableUIInteractable(float resumeTime); // scaled seconds

    SceneObject* GetUIRoot() const { return object(); }
    SceneObject* GetTutorAnimatorRoot();

    void created() override;
    void destroyed() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

    // Spare: nothing in the game calls these.
    void SetUIInteractable(bool state);
    Canvas* GetScreenCanvas() const;
    Canvas* GetPopupCanvas() const;
    Canvas* GetTipCanvas() const;
    Camera* GetUICamera() const { return uicamera; }

private:
    static UIType kindOf(UIScreen) { return UIType::Screen; }
    static UIType kindOf(UIPopup) { return UIType::Popup; }
    static UIType kindOf(UITip) { return UIType::Tip; }
    struct Opening {
        const MsgBody& data;
        const Action &showAction, &hideAction;
    };
    void registerWindows();
    BaseUI* find(UIType kind, const std::string& uiName) const;
    void openScreen(BaseUI& target, const Opening& how);
    void openPopup(BaseUI& target, const Opening& how);
    void openTip(BaseUI& target, const Opening& how);
    void settle(BaseUI& opened, const BaseUI* cover);
    EventSystem* input();

    Ref<EventSystem> eventSystem;
    Tween UIInteractableTween; // switches the input on again
    Ref<SceneObject> tutorialAnimRoot;
};
