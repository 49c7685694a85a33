/*
 * Puts single widgets on bare objects, lets game time pass and checks what they did to their
 * object. The fixture offers an empty scene with one object; each test adds the components it
 * needs and the partners they look for. The waits are chosen just past the delay under test, so
 * changing a delay in a widget means changing the run beside it.
 */
#include <gtest/gtest.h>

#include "core/XGlobal.h"
#include "devtools/InterfaceHooks.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Particles.h"
#include "engine/motion/Animator.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Ui.h"
#include "testkit/GameRun.h"
#include "ui/NoticeManager.h"
#include "ui/SceneWidgets.h"
#include "ui/TipHelper.h"
#include "ui/spare/AnimatorControler.h"
#include "ui/spare/TransformExtension.h"

namespace {

// The game is declared first because members are initialised in order, and the object needs a
// running game to be created in.
struct SceneWidgets : testing::Test {
    GameRun game{{.scene = ""}};
    SceneObject* object = SceneObject::create("Object");
};

TEST_F(SceneWidgets, ChildrenAreFoundDepthFirst) {
    // One B lies directly below the object and another below A. The deep search enters A before it
    // looks at the second child, so it finds the deeper B first.
    SceneObject *first = SceneObject::create("A", object), *second = SceneObject::create("B", object);
    SceneObject* deep = SceneObject::create("B", first);
    using T = TransformExtension;
    EXPECT_EQ(T::GetChildByName(object, "B", true), deep);
    EXPECT_EQ(T::GetChildByName(object, "B", false), second);
    EXPECT_EQ(T::GetChildByName(nullptr, "B", true), nullptr);
    EXPECT_EQ(T::GetChildrenByName(object, "B", true), (std::vector<SceneObject*>{deep, second}));
    // Only A passes the filter. It goes after 0.1 seconds and takes its own child with it, so one
    // child is left.
    T::DestoryAllChildren(object, 0.1f, [&](SceneObject* child) { return child == first; });
    game.run(0.2f);
    EXPECT_EQ(object->childCount(), 1);
}

TEST_F(SceneWidgets, AnEffectEndsWithItsParticles) {
    for (auto action : {FxAutoDestruct::ActionWhenFinish::Destroy, FxAutoDestruct::ActionWhenFinish::Deactivate}) {
        // A Ref turns empty when its object is destroyed, so it can still be asked afterwards. A
        // plain pointer would dangle in the Destroy round.
        Ref<SceneObject> effect = SceneObject::create("Effect");
        auto* particles = SceneObject::create("Sparks", effect)->add<ParticleSystem>();
        effect->add<FxAutoDestruct>()->finishAction = action;
        game.run(0.8f);
        EXPECT_TRUE(effect && effect->isActive());
        particles->stop();
        // Stopping alone leaves the living particles in the air; clearing removes them, so the
        // effect counts as finished.
        particles->clear();
        game.run(0.6f);
        // After Destroy the reference is empty. After Deactivate the object still exists but is
        // switched off.
        EXPECT_EQ(static_cast<bool>(effect), action == FxAutoDestruct::ActionWhenFinish::Deactivate);
        EXPECT_FALSE(effect && effect->isActive());
    }
}

TEST_F(SceneWidgets, RotationIsKeptOrGoesOn) {
    SceneObject* child = SceneObject::create("Child", object);
    child->setEuler({0, 30, 0});
    child->add<FixedAxisY>();
    // One second at 90 degrees per second turns the parent to 90. The child would be carried along
    // to 120 if its axis were not held at 30.
    object->add<AutoRotate>()->angularSpeed = 90;
    game.run(1);
    EXPECT_NEAR(object->euler().y, 90, 2);
    EXPECT_NEAR(child->euler().y, 30, 2);
}

TEST_F(SceneWidgets, AnElementEntersRestsAndIsSelected) {
    using State = AnimatorControler::动画状态;
    auto* collider = object->add<SphereCollider>();
    auto* control = object->add<AnimatorControler>();
    auto* animator = object->add<Animator>();
    control->Show();
    EXPECT_EQ(control->当前状态, State::进场状态);
    EXPECT_EQ(animator->integer("State"), 1);
    EXPECT_TRUE(collider->isEnabled());
    control->选中动画时长 = 0.5f;
    // A press during the entrance must not select: the element comes to rest first, and only the
    // next press sets state 3.
    control->OnPress(true); // still entering
    EXPECT_TRUE(control->动画延时中());
    game.run(1.1f);
    EXPECT_EQ(control->当前状态, State::普通状态);
    control->OnPress(true);
    EXPECT_EQ(animator->integer("State"), 3);
    game.run(0.6f);
    EXPECT_EQ(control->当前状态, State::普通状态);
    control->播放出场动画(); // switched off
    control->出场动画延时 = 0.5f;
    control->播放出场动画();
    game.run(0.3f);
    // Switching the control off after 0.3 of the 0.5 seconds drops the waiting exit, so the state
    // stays normal when its time has passed.
    control->setEnabled(false);
    game.run(0.5f);
    EXPECT_EQ(control->当前状态, State::普通状态);
}

TEST_F(SceneWidgets, ALockedControlTellsWhyOnceInTwoSeconds) {
    SceneObject* notices = SceneObject::create("Notices");
    auto* manager = notices->add<NoticeManager>();
    SceneObject* toast = SceneObject::create("Toast", notices);
    auto* text = SceneObject::create("Text", toast)->add<Text>();
    manager->normalNotice = toast;
    auto* lock = object->add<TipHelper>();
    lock->lockType = TipHelper::LockType::Level1Lock;
    lock->value = 4;
    game.frame();
    PointerData press;
    lock->OnPointerClick(press);
    // The spaces around the number keep 14 or 40 from passing as 4.
    EXPECT_NE(text->text.find(" 4 "), std::string::npos) << text->text;
    game.run(1);
    lock->OnPointerClick(press);
    // Only one second has passed, so the second click must not line up another notice. At 2.1
    // seconds the lock may speak again.
    EXPECT_TRUE(manager->normalTipList.empty());
    game.run(1.1f);
    EXPECT_TRUE(lock->enable);
}

TEST_F(SceneWidgets, FrostedGlassTakesOnePicture) {
    auto* glass = object->add<FrostedGlassPanel>();
    auto* image = object->add<Image>();
    auto* camera = SceneObject::create("Camera")->add<Camera>();
    // The picture is taken when the panel is enabled, so the panel is switched off until its
    // camera is set.
    glass->setEnabled(false);
    glass->cam = camera;
    glass->setEnabled(true);
    ASSERT_TRUE(image->sprite);
    EXPECT_EQ(image->sprite->size(), Vec2(40, 22));
    // The camera draws into a texture only for this one picture and must return to the screen
    // afterwards.
    EXPECT_EQ(camera->target, nullptr);
    auto first = image->sprite;
    glass->setEnabled(false);
    glass->setEnabled(true);
    EXPECT_EQ(image->sprite, first);
}

TEST_F(SceneWidgets, ChatAndFrameRate) {
    auto* chat = object->add<ControlChatRoom>();
    chat->chatInput = SceneObject::create("Input")->add<InputField>();
    chat->chatText = SceneObject::create("Chat")->add<Text>();
    game.press(Key::Enter);
    EXPECT_EQ(chat->chatText->text, "");
    chat->chatInput->setText("hello");
    game.press(Key::Enter);
    EXPECT_EQ(chat->chatText->text, "\n  <color=red>Racer</color>: hello");
    EXPECT_EQ(chat->chatInput->text(), "");

    SceneObject* rate = SceneObject::create("Rate");
    auto* text = rate->add<Text>();
    rate->add<FPSHUD>();
    game.run(0.6f);
    // The runner advances in even steps of a fiftieth of a second, so the rate does not depend on
    // the speed of the machine.
    EXPECT_EQ(text->text, "50.00 FPS");
    auto* lonely = SceneObject::create("Lonely")->add<FPSHUD>();
    game.frame();
    // Without a Text beside it the counter has nowhere to write and switches itself off.
    EXPECT_FALSE(lonely->isEnabled());
}

} // namespace
