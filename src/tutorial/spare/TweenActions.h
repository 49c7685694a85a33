/*
 * Holds a tree of animation steps as plain settings and declares how each step becomes a tween.
 * ActionBase carries the timing and easing that the kinds share, ActionOf gives each kind its
 * copying and naming through the derived type passed to it, and GlidingAction adds duration and
 * direction. Run starts from an object alone, while GetAndLinkTween also takes the parent sequence
 * that a nested step belongs to. An ActionSequence owns its children, so copying a tree means
 * cloning every node. GameProtoTypeActionManager maps names to factories for the kinds.
 */
#pragma once
// Small animations as data: a tree of actions becomes one tween sequence on the object that it is run on.

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/DataNode.h"
#include "engine/Maths.h"
#include "engine/Names.h"
#include "engine/motion/Tween.h"

// Forward declarations are enough, since these types appear here just as references, pointers or
// the argument of Ref. They stand outside Pim because they belong to the global namespace.
class Describe;
class SceneObject;
struct ReadContext;

namespace Pim {

// A concrete class, not an abstract one: it can be created and cloned, and then plays nothing
// through GetAndLinkTween. The static names are hidden by those of a kind, not overridden, so code
// that holds an ActionBase pointer must ask typeName() and className() instead.
class ActionBase {
public:
    NESTED_ENUM(ActionEaseType, eDefault, eAnimationCurve)
    static void describe(Describe& d);
    static const char* GetActionTypeName() { return "GameActionBase"; }
    static std::unique_ptr<ActionBase> Create() { return std::make_unique<ActionBase>(); }

    // What an author is shown.
    bool showParallelProperty_ = true, showEaseType_ = true, showDelayTime_ = true;
    bool isParallel_ = false; // begins at `parallelTime_` of the sequence instead of after the action before
    float parallelTime_ = 0;  // seconds
    ActionEaseType actionEaseType_ = ActionEaseType::eDefault;
    int easeType_ = 0; // as Ease
    Curve easeAnimationCurve_;
    float delayTime_ = 0; // seconds

    ActionBase() = default;
    // Explicit, so that a bool is not silently turned into an action.
    explicit ActionBase(bool showPP) : showParallelProperty_(showPP) {}
    // Declaring the copy operations and the destructor leaves the class without move operations,
    // so std::move on an ActionBase copies it.
    ActionBase(const ActionBase&) = default;
    ActionBase& operator=(const ActionBase&) = default;
    // Must stay virtual, because children are held and deleted as unique_ptr<ActionBase>.
    virtual ~ActionBase() = default;

    // Each returns a handle without state when there is nothing to play.
    virtual Tween Run(SceneObject* obj, Tween LastAppendTween = {});
    // A kind that does not override this leaves the parent sequence untouched and returns an empty
    // handle. The window kinds below rely on that.
    virtual Tween GetAndLinkTween(SceneObject* /*obj*/, Sequence* /*parentSequence*/) { return {}; }
    void GetDebugInfo(std::string& sb, const SceneObject* go) const;
    // The base accepts every object, null included, because it does not look at it. Kinds that
    // depend on the object override this.
    virtual bool IsApplyToCreate(const SceneObject*) const { return true; }
    // Copies the base part alone. A kind reached through a base pointer would lose its own fields
    // here, which is why ActionOf overrides it.
    virtual std::unique_ptr<ActionBase> Clone() const { return std::make_unique<ActionBase>(*this); }
    virtual const char* typeName() const { return GetActionTypeName(); }
    virtual const char* className() const { return "Pim.ActionBase"; }
    virtual void read(const DataNode& node);
    static std::unique_ptr<ActionBase> make(const DataNode& node); // its member "action" names the kind

    // At most one of these two is true, by the chosen ease type. Both are false once showEaseType_
    // is off, as for a delay. They steer what is shown; the ease number and the curve both stay
    // stored.
    bool ShowDefaultEaseType() const { return showEaseType_ && actionEaseType_ == ActionEaseType::eDefault; }
    bool ShowAnimationCurveEaseType() const { return showEaseType_ && actionEaseType_ == ActionEaseType::eAnimationCurve; }

protected:
    Tween link(Tween tween, Sequence* parent) const;
};

// A kind of action: copies, reads and names itself.
template <typename Kind> class ActionOf : public ActionBase {
public:
    using ActionBase::ActionBase;
    // Needs a default constructor in Kind. The body is compiled on first use, when Kind is already
    // complete.
    static std::unique_ptr<ActionBase> Create() { return std::make_unique<Kind>(); }
    // The cast holds because Kind derives from ActionOf<Kind>. A class derived further from a kind
    // would be cut back to that kind unless it overrides Clone again.
    std::unique_ptr<ActionBase> Clone() const override { return std::make_unique<Kind>(static_cast<const Kind&>(*this)); }
    // A kind without its own static name would report that of ActionBase, whereas a missing kClass
    // fails to compile once className() is needed.
    const char* typeName() const override { return Kind::GetActionTypeName(); }
    const char* className() const override { return Kind::kClass; }
    void read(const DataNode& node) override;
};

// Being an action itself, a sequence can sit in the list of another one, to any depth.
class ActionSequence : public ActionOf<ActionSequence> {
public:
    static constexpr const char* kClass = "Pim.ActionSequence";
    static const char* GetActionTypeName() { return "序列行为"; }
    static void describe(Describe& d);
    int loopTime_ = 1; // -1: endless
    Loop loopType_ = Loop::Restart;
    // Owns the children. The unique_ptr elements make the implicit copy operations unavailable,
    // hence the two written by hand below.
    std::vector<std::unique_ptr<ActionBase>> tweenList_;

    ActionSequence() = default;
    // Hides the delay from authors without changing delayTime_, while the default constructor
    // leaves it shown. ActionSequence(false) hides the parallel setting too.
    explicit ActionSequence(bool showPP) : ActionOf(showPP) { showDelayTime_ = false; }
    // Clone in ActionOf copies through this constructor, so nested sequences depend on it as well.
    ActionSequence(const ActionSequence& other);
    // Counts direct children: a nested sequence is one, however many actions it holds.
    int getActionCount() const { return static_cast<int>(tweenList_.size()); }
    // How to repeat matters once there is a repeat: true for -1 or 3, false for 1.
    bool showLoopType() const { return loopTime_ != 1; }

    Tween Run(SceneObject* obj, Tween LastAppendTween = {}) override;
    Tween GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) override;
    bool IsApplyToCreate(const SceneObject* obj) const override;
    void read(const DataNode& node) override;

    // As a field of a component.
    void readFrom(const DataNode& node, const ReadContext&) { read(node); }
    // The map of objects is not used; this is the plain assignment below.
    void copyFrom(const ActionSequence& from, const std::unordered_map<const Object*, Object*>&) { *this = from; }
    ActionSequence& operator=(const ActionSequence& other);
};

// Those that glide to a value.
template <typename Kind> class GlidingAction : public ActionOf<Kind> {
public:
    float duration_ = 1;
    bool relative_ = true; // the value counts from where the object stands
    bool from_ = false;    // runs from the value instead of to it

protected:
    Tween glide(Tween tween, Sequence* parent) const;
};

// The kind passes through GlidingAction to ActionOf, so Create and Clone yield an ActionScale and
// not one of the layers between.
class ActionScale : public GlidingAction<ActionScale> {
public:
    static constexpr const char* kClass = "Pim.ActionScale";
    static const char* GetActionTypeName() { return "Transform/缩放行为"; }
    static void describe(Describe& d);
    // One number fills all three components: {1} means (1, 1, 1).
    Vec3 scale_{1};
    Tween GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) override;
};

NAMED_ENUM(AxisType, X, Y, Z)

class Action_Transform_Move : public GlidingAction<Action_Transform_Move> {
public:
    static constexpr const char* kClass = "Pim.Action_Transform_Move";
    static const char* GetActionTypeName() { return "Transform/移动行为(世界或本地坐标系)"; }
    static void describe(Describe& d);
    bool useWorldCoordinate = false;
    Vec3 position_{0};
    float separateAxisValue_ = 0;
    bool separateCoordinateAxis_ = false; // moves along `axisType_` alone
    AxisType axisType_ = AxisType::X;
    Tween GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) override;
};

class Action_Transform_Rotate : public GlidingAction<Action_Transform_Rotate> {
public:
    static constexpr const char* kClass = "Pim.Action_Transform_Rotate";
    static const char* GetActionTypeName() { return "Transform/旋转行为(世界或本地坐标系)"; }
    static void describe(Describe& d);
    // Other gliding kinds begin with from_ false; a new rotation runs from its value. It is set in
    // the body because an inherited member cannot stand in the initialiser list.
    Action_Transform_Rotate() { from_ = true; }
    bool useWorldCoordinate = false;
    Vec3 rotation_{0}; // degrees
    Tween GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) override;
};

class Action_CanvasGroup_Fade : public GlidingAction<Action_CanvasGroup_Fade> {
public:
    static constexpr const char* kClass = "Pim.Action_CanvasGroup_Fade";
    static const char* GetActionTypeName() { return "CanvasGroup/透明度"; }
    static void describe(Describe& d);
    float opacity_ = 1;
    Tween GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) override;
    bool IsApplyToCreate(const SceneObject* obj) const override;
};

class Action_Common_DelayTime : public ActionOf<Action_Common_DelayTime> {
public:
    static constexpr const char* kClass = "Pim.Action_Common_DelayTime";
    static const char* GetActionTypeName() { return "延时行为"; }
    static void describe(Describe& d);
    // The delay stays visible, as the one timing setting that this kind offers.
    Action_Common_DelayTime() { showParallelProperty_ = showEaseType_ = false; }
    Tween GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) override;
};

class Action_Common_CustomLog : public ActionOf<Action_Common_CustomLog> {
public:
    static constexpr const char* kClass = "Pim.Action_Common_CustomLog";
    static const char* GetActionTypeName() { return "自定义LOG行为"; }
    static void describe(Describe& d);
    // The parallel setting stays visible, so a message can be placed at a given second of the
    // sequence.
    Action_Common_CustomLog() { showEaseType_ = showDelayTime_ = false; }
    std::string logInfo;
    Tween GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) override;
};

class Action_GameObject_ActivateOrDeActivate : public ActionOf<Action_GameObject_ActivateOrDeActivate> {
public:
    static constexpr const char* kClass = "Pim.Action_GameObject_ActivateOrDeActivate";
    static const char* GetActionTypeName() { return "GameObject/激活与解除激活"; }
    static void describe(Describe& d);
    Action_GameObject_ActivateOrDeActivate() { showParallelProperty_ = showEaseType_ = showDelayTime_ = false; }
    bool activate = true, reverseSet = false;
    Tween GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) override;
};

class Action_GameObject_Destory : public ActionOf<Action_GameObject_Destory> {
public:
    static constexpr const char* kClass = "Pim.Action_GameObject_Destory";
    static const char* GetActionTypeName() { return "GameObject/销毁"; }
    static void describe(Describe& d);
    // The delay stays visible because it decides when the object goes.
    Action_GameObject_Destory() { showParallelProperty_ = showEaseType_ = false; }
    Ref<SceneObject> WillDestoryGameObject_; // after `delayTime_`
    Tween GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) override;
};

class Action_Common_ChangeScene : public ActionOf<Action_Common_ChangeScene> {
public:
    static constexpr const char* kClass = "Pim.Action_Common_ChangeScene";
    static const char* GetActionTypeName() { return "场景跳转行为"; }
    static void describe(Describe& d);
    Action_Common_ChangeScene() { showParallelProperty_ = showEaseType_ = showDelayTime_ = false; }
    std::string scenePath_;
    Tween GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) override;
};

// These three name a window, and add nothing to a sequence.
template <typename Kind> class WindowAction : public ActionOf<Kind> {
public:
    static void describe(Describe& d);
    // The flags live in a base that depends on Kind, so without this-> the compiler would not find
    // them.
    WindowAction() { this->showParallelProperty_ = this->showEaseType_ = this->showDelayTime_ = false; }
    // Static members of a template exist once for each Kind: the create, remove and notify kinds
    // each have their own two lists, and filling one leaves the others empty.
    static inline std::vector<std::string> UILayerNameList_, UIWindowNameList_; // offered to authors
    std::string layerName_, windowName_;
};
class Action_Common_CreateWindow : public WindowAction<Action_Common_CreateWindow> {
public:
    static constexpr const char* kClass = "Pim.Action_Common_CreateWindow";
    static const char* GetActionTypeName() { return "UI相关/创建窗体行为"; }
};
class Action_Common_RemoveWindow : public WindowAction<Action_Common_RemoveWindow> {
public:
    static constexpr const char* kClass = "Pim.Action_Common_RemoveWindow";
    static const char* GetActionTypeName() { return "UI相关/释放窗体行为"; }
};
class Action_Common_NotifyWindowRunOutAction : public WindowAction<Action_Common_NotifyWindowRunOutAction> {
public:
    static constexpr const char* kClass = "Pim.Action_Common_NotifyWindowRunOutAction";
    static const char* GetActionTypeName() { return "UI相关/通知窗体离场行为"; }
};

// The kinds by name.
class GameProtoTypeActionManager {
public:
    using createActionDelegate = std::function<std::unique_ptr<ActionBase>()>;
    using Kinds = std::map<std::string, createActionDelegate, std::less<>>;
    static GameProtoTypeActionManager* GetInstance();
    // Registering a name again replaces the earlier factory.
    void RegistGameAction(const std::string& actionName, createActionDelegate delegateFunc) {
        registGameActionCreateDic_[actionName] = std::move(delegateFunc);
    }
    // A reference to the live map, so kinds registered later show up in it too.
    const Kinds& GetRegistGameActionCreateDic() const { return registGameActionCreateDic_; }

private:
    // Sorted by name. The transparent comparison lets find() take a character pointer without
    // building a string first.
    Kinds registGameActionCreateDic_;
};

} // namespace Pim
