#pragma once
// The kinds of steps that tours are made of. Times are scaled seconds.

#include "tutorial/UI_TutorData.h"
#include "ui/UITypes.h"

class Describe;
class SceneObject;

namespace Pim {

template <typename Step> class TutorStep : public UI_TutorAtomBaseData {
public:
    std::unique_ptr<UI_TutorAtomBaseData> Clone() const override {
        return std::make_unique<Step>(static_cast<const Step&>(*this));
    }
    static std::unique_ptr<UI_TutorAtomBaseData> Create() { return std::make_unique<Step>(); }
    void read(const DataNode& node) override;
};

// Darkens the interface.
class UI_TutorStart : public TutorStep<UI_TutorStart> {
public:
    static void describe(Describe& d);
    static const char* GetShowInMenuName() { return "遮挡层控制"; }
    float FadeInTime_ = 0.5f;
    bool KeepStartAlpha_ = false; // starts from the present alpha
    float StartAlpha_ = 0, EndAlpha_ = 0.8f;
    float GoNextTutorTime_ = 0; // after the fade
    void OnBeginTutor(UI_TutorLayer* l, Animator* animator) override;
    std::optional<std::string> fault() const override;
};

// Shows for a while, or until a tap anywhere.
class UI_TutorShowTips : public TutorStep<UI_TutorShowTips> {
public:
    static void describe(Describe& d);
    static const char* GetShowInMenuName() { return "教学纯展示"; }
    float AutoGoNextTutorTime = 0.5f; // 0: only a tap ends it
    bool CanTouchGoNextTutor = true;
    float TouchGoNextTutorDelayTime = 0;
    void OnBeginTutor(UI_TutorLayer* l, Animator* animator) override;
    void OnEndTutor(UI_TutorLayer* l) override;
    std::optional<std::string> fault() const override;
};

// Lifts a control until the player has pressed it.
class UI_TutorTouchUIObjet : public TutorStep<UI_TutorTouchUIObjet> {
public:
    static void describe(Describe& d);
    static const char* GetShowInMenuName() { return "点击UI控件"; }
    std::string ControlName_; // path below the window manager
    float controlDelay = 0;   // before it is lifted
    int animatorState = -1;   // of the presenter; below 0 it keeps its own
    void OnBeginTutor(UI_TutorLayer* l, Animator* animator) override;
    void OnEndTutor(UI_TutorLayer* l) override;
    std::optional<std::string> fault() const override;
    bool canGoOn() const override;

private:
    struct Found {
        Found() = default;
        Found(const Found&) {}
        Found& operator=(const Found&) { return *this; }
        Ref<SceneObject> control;
    } found_;
};

class UI_TutorDelayTime : public TutorStep<UI_TutorDelayTime> {
public:
    static void describe(Describe& d);
    static const char* GetShowInMenuName() { return "延迟"; }
    float DelayTime_ = 0.5f;
    void OnBeginTutor(UI_TutorLayer* l, Animator* animator) override;
    std::optional<std::string> fault() const override;
};

// Gives the interface back. Nothing after it runs.
class UI_TutorEnd : public TutorStep<UI_TutorEnd> {
public:
    static void describe(Describe& d);
    static const char* GetShowInMenuName() { return "结束教学"; }
    float FadeInTime_ = 0.5f;
    float EndAlpha_ = 0.8f;
    void OnBeginTutor(UI_TutorLayer* l, Animator* animator) override;
    std::optional<std::string> fault() const override;
};

} // namespace Pim

// The presenter speaks until it is tapped.
class UI_TutorAnimation : public Pim::TutorStep<UI_TutorAnimation> {
public:
    static void describe(Describe& d);
    static const char* GetShowInMenuName() { return "播放动画"; }
    int animatorState = 0;
    void OnBeginTutor(Pim::UI_TutorLayer* l, Animator* animator) override;
    bool canGoOn() const override;
};

// Lifts a panel until a control, or without one the presenter, is tapped.
class UI_TutorPanelView : public Pim::TutorStep<UI_TutorPanelView> {
public:
    static void describe(Describe& d);
    static const char* GetShowInMenuName() { return "页面展示教程"; }
    std::string PanelName;
    float panelDelay = 0;
    std::string controlName;
    int animatorState = -1;
    void OnBeginTutor(Pim::UI_TutorLayer* l, Animator* animator) override;
    void OnEndTutor(Pim::UI_TutorLayer* l) override;
    bool canGoOn() const override;
};

// Opens a window.
class UI_TutorShowPanel : public Pim::TutorStep<UI_TutorShowPanel> {
public:
    static void describe(Describe& d);
    static const char* GetShowInMenuName() { return "打开UI窗口"; }
    UIType uiType = UIType::None;
    std::string PanelName;
    float delayTime = 0;
    int animatorState = 0;
    void OnBeginTutor(Pim::UI_TutorLayer* l, Animator* animator) override;
};
