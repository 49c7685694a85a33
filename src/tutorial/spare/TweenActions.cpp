/*
 * Turns actions described in data into tweens. ActionBase::make() picks the kind by its "action"
 * key and lets it read its fields; a sequence does this for each of its children.
 * GetAndLinkTween() then builds the tween, and link() places it in the parent sequence if there is
 * one. Waits, log lines, activation, destruction and scene changes have no tween: they add a pause
 * or a callback to the parent, return an empty Tween, and do nothing without a parent.
 */
#include "tutorial/spare/TweenActions.h"

#include <algorithm>

#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/World.h"
#include "engine/ui/Ui.h"

namespace Pim {

// --- every action

void ActionBase::describe(Describe& d) {
    using A = ActionBase;
    d.field("showParallelProperty_", &A::showParallelProperty_)
        .field("showEaseType_", &A::showEaseType_)
        .field("showDelayTime_", &A::showDelayTime_)
        .field("isParallel_", &A::isParallel_)
        .field("parallelTime_", &A::parallelTime_)
        .field("actionEaseType_", &A::actionEaseType_)
        .field("easeType_", &A::easeType_)
        .field("easeAnimationCurve_", &A::easeAnimationCurve_)
        .field("delayTime_", &A::delayTime_);
}

void ActionBase::read(const DataNode& node) { Describe::of<ActionBase>().read(this, node, {}, {"action"}); }

// Relies on fail() not returning, since the iterator is dereferenced right after it. read() is
// virtual, so a nested sequence comes back here for its own children.
std::unique_ptr<ActionBase> ActionBase::make(const DataNode& node) {
    const auto& kinds = GameProtoTypeActionManager::GetInstance()->GetRegistGameActionCreateDic();
    const auto kind = kinds.find(node.textOf("action"));
    if (kind == kinds.end()) node.fail("there is no action of the kind '" + std::string(node.textOf("action")) + "'");
    auto action = kind->second();
    action->read(node);
    return action;
}

// Ignores the tween that should follow; ActionSequence overrides this to play it.
Tween ActionBase::Run(SceneObject* obj, Tween) { return GetAndLinkTween(obj, nullptr); }

// Appends one line to the text, green if the action suits the object and red if not.
void ActionBase::GetDebugInfo(std::string& sb, const SceneObject* go) const {
    sb += std::string("<color=#") + (IsApplyToCreate(go) ? "00ff00" : "ff0000") + ">" + className() + "(" + typeName() +
          ")</color>\n";
}

// A parallel action is placed at parallelTime_ in the parent, any other at its end. If the parent
// already holds 0.5 seconds, an appended tween starts at 0.5, but a parallel one with
// parallelTime_ 0.2 starts at 0.2 and overlaps.
Tween ActionBase::link(Tween tween, Sequence* parent) const {
    if (!parent) return tween;
    if (isParallel_)
        parent->insert(parallelTime_, tween);
    else
        parent->append(tween);
    return tween;
}

template <typename Kind> void ActionOf<Kind>::read(const DataNode& node) {
    Describe::of<Kind>().read(static_cast<Kind*>(this), node, {}, {"action"});
}

// --- sequences

void ActionSequence::describe(Describe& d) {
    ActionBase::describe(d);
    d.field("loopTime_", &ActionSequence::loopTime_);
}

// The children are held by unique pointers, so each is cloned and the two sequences share none.
ActionSequence::ActionSequence(const ActionSequence& other)
    : ActionOf(other), loopTime_(other.loopTime_), loopType_(other.loopType_) {
    for (const auto& child : other.tweenList_) tweenList_.push_back(child->Clone());
}

// The copy is complete before anything here changes. A failed clone therefore leaves this sequence
// as it was, and assigning from one of its own descendants works, because the old children go
// last.
ActionSequence& ActionSequence::operator=(const ActionSequence& other) {
    if (this == &other) return *this;
    ActionSequence copy(other);
    ActionBase::operator=(copy);
    loopTime_ = copy.loopTime_;
    loopType_ = copy.loopType_;
    tweenList_ = std::move(copy.tweenList_);
    return *this;
}

void ActionSequence::read(const DataNode& node) {
    // loopType_ and tweenList_ are named here because describe() does not cover them; they are
    // read by hand below.
    Describe::of<ActionSequence>().read(this, node, {}, {"action", "loopType_", "tweenList_"});
    // The position is cast to Loop, so the order must match that enum: "Yoyo" becomes value 1.
    // Without the key loopType_ keeps its value.
    static constexpr std::string_view kinds[] = {"Restart", "Yoyo", "Incremental"};
    if (const DataNode* kind = node.find("loopType_")) {
        const auto found = std::ranges::find(kinds, kind->text);
        if (found == std::end(kinds)) kind->fail("'" + kind->text + "' is no way to loop");
        loopType_ = static_cast<Loop>(found - std::begin(kinds));
    }
    // Reading again replaces the children instead of adding to them.
    tweenList_.clear();
    if (const DataNode* list = node.find("tweenList_"))
        for (const DataNode& child : fields::entries(*list)) tweenList_.push_back(make(child));
}

// Each child links itself into the new sequence, which is why their returned tweens are not used.
// Ease and delay are set only when nested: with delayTime_ 2 a nested sequence is delayed by 2
// seconds, a top-level one is not.
Tween ActionSequence::GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) {
    if (!obj) return {};
    Sequence sequence(obj);
    // At the top level an empty sequence becomes a wait of 0.1 seconds, so the caller has
    // something to run. A nested one is killed and never linked, so it takes no time in its
    // parent.
    if (tweenList_.empty()) {
        if (!parentSequence)
            sequence.wait(0.1f);
        else
            sequence.kill();
        return sequence;
    }
    if (loopTime_ != 1) sequence.loops(loopTime_, loopType_);
    for (const auto& child : tweenList_) child->GetAndLinkTween(obj, &sequence);
    if (!parentSequence) return sequence;
    sequence.ease(static_cast<Ease>(easeType_));
    sequence.delay(delayTime_);
    return link(sequence, parentSequence);
}

// The following tween goes into an outer sequence, so the loops apply to the actions alone: with
// loopTime_ 3 and one second of children it starts at second 3, once. An empty tween needs no
// outer sequence.
Tween ActionSequence::Run(SceneObject* obj, Tween LastAppendTween) {
    if (!obj) return {};
    if (!LastAppendTween.state()) return GetAndLinkTween(obj, nullptr);
    Sequence all(obj);
    all.append(GetAndLinkTween(obj, nullptr));
    all.append(LastAppendTween);
    return all;
}

// One unsuitable child rules out the whole sequence; an empty sequence suits every object.
bool ActionSequence::IsApplyToCreate(const SceneObject* obj) const {
    return std::ranges::all_of(tweenList_, [obj](const auto& child) { return child->IsApplyToCreate(obj); });
}

// --- gliding

template <typename Kind> static void describeGlide(Describe& d) {
    // The shared fields come first, then those that each gliding kind has under the same names.
    ActionBase::describe(d);
    d.field("duration_", &Kind::duration_).field("relative_", &Kind::relative_).field("from_", &Kind::from_);
}

// Fading always takes easeType_, whatever actionEaseType_ says. The others use the curve if that
// is chosen, and a curve without keys leaves the ease untouched. All settings are made before
// link() hands the tween to the parent.
template <typename Kind> Tween GlidingAction<Kind>::glide(Tween tween, Sequence* parent) const {
    constexpr bool alwaysByNumber = std::is_same_v<Kind, Action_CanvasGroup_Fade>;
    if (alwaysByNumber || this->actionEaseType_ == ActionBase::ActionEaseType::eDefault)
        tween.ease(static_cast<Ease>(this->easeType_));
    else if (!this->easeAnimationCurve_.keys.empty())
        tween.ease(this->easeAnimationCurve_);
    tween.delay(this->delayTime_);
    if (relative_) tween.relative();
    if (from_) tween.from();
    return this->link(tween, parent);
}

void ActionScale::describe(Describe& d) {
    describeGlide<ActionScale>(d);
    d.field("scale_", &ActionScale::scale_);
}
Tween ActionScale::GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) {
    return obj ? glide(tween::scale(obj, scale_, duration_), parentSequence) : Tween();
}

void Action_Transform_Move::describe(Describe& d) {
    using A = Action_Transform_Move;
    describeGlide<A>(d);
    d.field("useWorldCoordinate", &A::useWorldCoordinate)
        .field("position_", &A::position_)
        .field("separateAxisValue_", &A::separateAxisValue_)
        .field("separateCoordinateAxis_", &A::separateCoordinateAxis_)
        .field("axisType_", &A::axisType_);
}
// With separateCoordinateAxis_ only one axis moves, and position_ is ignored: axisType_ value 1
// and separateAxisValue_ 50 bring axis 1 to 50. useWorldCoordinate chooses between world and local
// in both cases.
Tween Action_Transform_Move::GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) {
    if (!obj) return {};
    const int axis = static_cast<int>(axisType_);
    return glide(separateCoordinateAxis_ ? (useWorldCoordinate ? tween::moveAxis(obj, axis, separateAxisValue_, duration_)
                                                               : tween::moveLocalAxis(obj, axis, separateAxisValue_, duration_))
                 : useWorldCoordinate    ? tween::move(obj, position_, duration_)
                                         : tween::moveLocal(obj, position_, duration_),
                 parentSequence);
}

void Action_Transform_Rotate::describe(Describe& d) {
    using A = Action_Transform_Rotate;
    describeGlide<A>(d);
    d.field("useWorldCoordinate", &A::useWorldCoordinate).field("rotation_", &A::rotation_);
}
Tween Action_Transform_Rotate::GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) {
    if (!obj) return {};
    return glide(useWorldCoordinate ? tween::rotate(obj, rotation_, duration_) : tween::rotateLocal(obj, rotation_, duration_),
                 parentSequence);
}

void Action_CanvasGroup_Fade::describe(Describe& d) {
    describeGlide<Action_CanvasGroup_Fade>(d);
    d.field("opacity_", &Action_CanvasGroup_Fade::opacity_);
}
// Without a CanvasGroup nothing is linked, so the next appended action starts where this one would
// have. IsApplyToCreate() tests the same condition.
Tween Action_CanvasGroup_Fade::GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) {
    auto* group = obj ? obj->get<CanvasGroup>() : nullptr;
    return group ? glide(tween::to(group, &CanvasGroup::alpha, opacity_, duration_), parentSequence) : Tween();
}
bool Action_CanvasGroup_Fade::IsApplyToCreate(const SceneObject* obj) const { return obj && obj->get<CanvasGroup>(); }

// --- steps without a tween of their own

void Action_Common_DelayTime::describe(Describe& d) { ActionBase::describe(d); }
// Always waits at the end of the parent, as isParallel_ is not consulted. After 0.5 seconds of
// tweens, a delayTime_ of 1 lets the next appended action start at 1.5.
Tween Action_Common_DelayTime::GetAndLinkTween(SceneObject*, Sequence* parentSequence) {
    if (parentSequence) parentSequence->wait(delayTime_);
    return {};
}

void Action_Common_CustomLog::describe(Describe& d) {
    ActionBase::describe(d);
    d.field("logInfo", &Action_Common_CustomLog::logInfo);
}
Tween Action_Common_CustomLog::GetAndLinkTween(SceneObject*, Sequence* parentSequence) {
    // Holds a copy of the text, so the callback does not depend on this action still existing.
    const auto write = [line = logInfo] { Log::info(line); };
    if (parentSequence && isParallel_)
        parentSequence->callAt(parallelTime_, write);
    else if (parentSequence)
        parentSequence->call(write);
    return {};
}

void Action_GameObject_ActivateOrDeActivate::describe(Describe& d) {
    using A = Action_GameObject_ActivateOrDeActivate;
    ActionBase::describe(d);
    d.field("activate", &A::activate).field("reverseSet", &A::reverseSet);
}
// reverseSet outranks activate. The flip looks at the object's state when the callback runs, so in
// a looping sequence it toggles each time. The Ref is tested then, too, as the object may have
// been destroyed.
Tween Action_GameObject_ActivateOrDeActivate::GetAndLinkTween(SceneObject* obj, Sequence* parentSequence) {
    if (parentSequence)
        parentSequence->call([target = Ref<SceneObject>(obj), flip = reverseSet, state = activate] {
            if (target) target->setActive(flip ? !target->activeSelf() : state);
        });
    return {};
}

void Action_GameObject_Destory::describe(Describe& d) { ActionBase::describe(d); }
// Destroys WillDestoryGameObject_, not the object the sequence runs on. The delay is a separate
// timer that the sequence does not wait for: reached at second 1 with delayTime_ 2, the target
// goes at second 3, while the next action may start at second 1.
Tween Action_GameObject_Destory::GetAndLinkTween(SceneObject*, Sequence* parentSequence) {
    if (parentSequence && WillDestoryGameObject_)
        parentSequence->call([target = WillDestoryGameObject_, wait = delayTime_] {
            if (target) tween::timer(target.get(), wait, [target] { destroy(target.get()); });
        });
    return {};
}

void Action_Common_ChangeScene::describe(Describe& d) {
    ActionBase::describe(d);
    d.field("scenePath_", &Action_Common_ChangeScene::scenePath_);
}
Tween Action_Common_ChangeScene::GetAndLinkTween(SceneObject*, Sequence* parentSequence) {
    // The scene is loaded when the sequence gets here, not while it is being built.
    if (parentSequence) parentSequence->call([scene = scenePath_] { World::load(scene); });
    return {};
}

template <typename Kind> void WindowAction<Kind>::describe(Describe& d) {
    // Goes through Kind, so every window action has its fields described by this one function.
    ActionBase::describe(d);
    d.field("layerName_", &Kind::layerName_).field("windowName_", &Kind::windowName_);
}

// --- all kinds

GameProtoTypeActionManager* GameProtoTypeActionManager::GetInstance() {
    // Filled once, on first use, and never deleted. The strings are the values that make() looks
    // up under "action"; a kind without a line here cannot be read from data.
    static GameProtoTypeActionManager* instance = [] {
        auto* kinds = new GameProtoTypeActionManager;
        kinds->RegistGameAction("ActionSequence", &ActionSequence::Create);
        kinds->RegistGameAction("ActionScale", &ActionScale::Create);
        kinds->RegistGameAction("Action_Transform_Move", &Action_Transform_Move::Create);
        kinds->RegistGameAction("Action_Transform_Rotate", &Action_Transform_Rotate::Create);
        kinds->RegistGameAction("Action_CanvasGroup_Fade", &Action_CanvasGroup_Fade::Create);
        kinds->RegistGameAction("Action_Common_DelayTime", &Action_Common_DelayTime::Create);
        kinds->RegistGameAction("Action_Common_CustomLog", &Action_Common_CustomLog::Create);
        kinds->RegistGameAction("Action_GameObject_ActivateOrDeActivate", &Action_GameObject_ActivateOrDeActivate::Create);
        kinds->RegistGameAction("Action_GameObject_Destory", &Action_GameObject_Destory::Create);
        kinds->RegistGameAction("Action_Common_ChangeScene", &Action_Common_ChangeScene::Create);
        kinds->RegistGameAction("Action_Common_CreateWindow", &Action_Common_CreateWindow::Create);
        kinds->RegistGameAction("Action_Common_RemoveWindow", &Action_Common_RemoveWindow::Create);
        kinds->RegistGameAction("Action_Common_NotifyWindowRunOutAction", &Action_Common_NotifyWindowRunOutAction::Create);
        return kinds;
    }();
    return instance;
}

} // namespace Pim
