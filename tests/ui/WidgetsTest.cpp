/*
 * Puts small widgets on a canvas made in code and checks what a player would see or hear of them.
 * The fixture supplies the event system and the canvas; a test adds pictures, fills in the
 * widget's fields, pushes pointer events or lets frames pass, and reads colours, sizes, positions
 * or a written record. Several objects are kept inactive until their fields are filled in, so that
 * the widget starts with them in place.
 */
#include <gtest/gtest.h>

#include "core/AudioPlayer.h"
#include "core/MsgFacade.h"
#include "engine/Clock.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Ui.h"
#include "testkit/GameRun.h"
#include "ui/ButtonEx.h"
#include "ui/HighlightMasks.h"
#include "ui/HightLightUIItem.h"
#include "ui/SteadyTime.h"
#include "ui/UIProgressBar.h"
#include "ui/spare/DragRotate.h"
#include "ui/spare/PointerEvent.h"
#include "ui/spare/SnapScrollView.h"
#include "ui/spare/ToggleEx.h"
#include "ui/spare/UIButton.h"
#include "ui/spare/UIFadeImage.h"
#include "ui/spare/UISounds.h"

namespace {

struct Widgets : testing::Test {
    GameRun game{{.scene = ""}};
    SceneObject* canvas = SceneObject::create("Canvas");
    Widgets() {
        SceneObject::create("EventSystem")->add<EventSystem>();
        canvas->add<Canvas>();
        canvas->add<HitTester>();
    }
    // A picture with its middle there, from the middle of the screen.
    SceneObject* picture(const char* name, Vec2 at, Vec2 size, SceneObject* parent = nullptr) {
        SceneObject* object = SceneObject::create(name, parent ? parent : canvas);
        auto* rect = object->add<RectTransform>();
        rect->setSize(size);
        rect->setAnchoredPosition(at);
        object->add<Image>();
        return object;
    }
    // Tests count from the middle of a 1280 by 720 screen, Input from its corner: {} becomes (640,
    // 360). Each event has a frame of its own, so a press and its release are handled one after
    // the other.
    void pointer(InputEvent::Kind kind, Vec2 at) { // from the middle of the screen
        Input::push({.kind = kind, .position = at + Vec2(640, 360)});
        game.frame();
    }
    void down(Vec2 at) { pointer(InputEvent::Kind::PointerDown, at); }
    void move(Vec2 at) { pointer(InputEvent::Kind::PointerMove, at); }
    void up(Vec2 at) { pointer(InputEvent::Kind::PointerUp, at); }
};

TEST_F(Widgets, AHitchTakesNoTimeFromWhoReadsUnlessTheyComeAgainAndAgain) {
    SteadyTime time;
    auto step = [&](float seconds) {
        game.frame(seconds);
        return time.step();
    };
    EXPECT_FLOAT_EQ(step(0.02f), 0.02f);
    EXPECT_EQ(step(0.5f), 0);
    EXPECT_FLOAT_EQ(step(0.02f), 0.02f);
    // The second hitch comes too soon after the first to be forgiven, and counts as a tenth of a
    // second, not as the full half.
    EXPECT_FLOAT_EQ(step(0.5f), 0.1f);
    for (int i = 0; i < 60; ++i) step(0.02f);
    EXPECT_EQ(step(0.5f), 0) << "a single one again";
}

TEST_F(Widgets, ABarGlidesAndTakesColourByHowFullItIs) {
    SceneObject* fill = picture("Fill", {}, {200, 10});
    SceneObject* holder = SceneObject::create("Bar", canvas);
    holder->setActive(false);
    auto* bar = holder->add<UIProgressBar>();
    bar->imgFill = fill->get<Image>();
    bar->changeColor = true;
    holder->setActive(true);
    auto width = [&] { return fill->get<RectTransform>()->width(); };
    EXPECT_EQ(width(), 0);
    bar->setValue(7);
    EXPECT_EQ(bar->Value(), 1);
    game.run(0.34f); // all of it takes 0.7 s
    // 0.34 of 0.7 s is 49 percent of the way, about 97 of 200; the margin takes in the length of a
    // frame.
    EXPECT_NEAR(width(), 100, 8);
    bar->setValue(0.3f);
    // From about 0.49 down to 0.3 needs some 0.13 s, so the bar has come to rest at 0.3 * 200 =
    // 60.
    game.run(0.5f);
    EXPECT_NEAR(width(), 60, 0.01f);
    EXPECT_EQ(bar->imgFill->color, *UiTheme::color("bad"));
    holder->setActive(false);
    // A hidden bar does not glide: the fill stays at 60 until a value is set without a tween.
    bar->setValue(-3);
    EXPECT_NEAR(width(), 60, 0.01f);
    bar->setValueNoTween(0.5f);
    EXPECT_EQ(width(), 100);
    EXPECT_EQ(bar->imgFill->color, Color(1, 0.5f, 0, 1));
    // A maximum of 0 must give an empty bar, not a division by zero.
    bar->setMaxValue(0);
    bar->setValueNoTween(1);
    EXPECT_EQ(width(), 0);
}

TEST_F(Widgets, APictureFadesInEachTimeItIsShown) {
    SceneObject* object = picture("Picture", {}, {10, 10});
    auto* fade = object->add<UIFadeImage>();
    game.frame();
    // Each step covers a fifth of what is left to 1: 0.2, then 0.2 + 0.8 / 5 = 0.36.
    EXPECT_NEAR(fade->curValue, 0.36f, 0.01f); // two steps of a fifth
    game.run(1.5f);
    EXPECT_EQ(object->get<Image>()->alpha(), 1);
    EXPECT_FALSE(fade->isEnabled());
    // Nothing lies between start and end, so the alpha is set on enabling, before any frame.
    fade->start = fade->end = 0.5f;
    fade->setEnabled(true);
    EXPECT_EQ(object->get<Image>()->alpha(), 0.5f);
}

TEST_F(Widgets, ButtonsAndTogglesShowTheirState) {
    const Color red(1, 0, 0, 1), blue(0, 0, 1, 1), grey(0.5f, 0.5f, 0.5f, 1);
    SceneObject* object = picture("Button", {}, {100, 50});
    auto* button = object->add<Button>();
    auto* look = object->add<ButtonEx>();
    auto* label = SceneObject::create("Text", object)->add<Text>();
    look->btn = button;
    // The first colour is for the button at rest, the second for the pressed one; in the next list
    // the second is for a button that cannot be pressed.
    look->stateTxts = {{label, blue, red}};
    look->interactableTxts = {{label, blue, grey}};
    down({});
    EXPECT_EQ(label->color, Color(1)); // not switched on
    up({});
    look->useStateTxt = true;
    down({});
    EXPECT_EQ(label->color, red);
    up({});
    EXPECT_EQ(label->color, blue);
    button->interactable = false;
    look->updateBtnInteractiveState();
    EXPECT_EQ(label->color, grey);

    SceneObject* other = picture("Toggle", {200, 0}, {100, 50});
    SceneObject* mark = SceneObject::create("Mark", other);
    other->setActive(false);
    auto* toggle = other->add<Toggle>();
    auto* dress = other->add<ToggleEx>();
    dress->toggle = toggle;
    dress->useStateObj = true;
    dress->stateObjs[0].obj = mark;
    other->setActive(true);
    game.frame();
    EXPECT_FALSE(mark->activeSelf());
    game.tap("Canvas/Toggle");
    EXPECT_TRUE(mark->activeSelf());
    dress->toggleValueChange(false); // shows what is, not what it is told
    EXPECT_TRUE(mark->activeSelf());
}

TEST_F(Widgets, PressesLastPassOnAndPullTheirList) {
    std::string heard;
    SceneObject* below = picture("Below", {}, {200, 200});
    auto* lower = below->add<UIButton>();
    lower->bindData.intValue = 7;
    lower->onClick.add(below, [&](UIButton* button) { heard += "below" + std::to_string(button->bindData.intValue) + " "; });
    SceneObject* item = picture("Item", {}, {100, 100});
    // Icon covers the middle of Item and has no handler, so the tap on it has to reach the
    // PointerEvent of its parent.
    picture("Icon", {}, {50, 50}, item);
    auto* events = item->add<PointerEvent>();
    events->longPressEvent.add([&] { heard += "long "; });
    events->cancelLongPressEvent.add([&] { heard += "cancel "; });
    events->clickEvent.add([&] { heard += "click "; });

    game.frame();
    game.tap("Canvas/Item/Icon");
    // Letting go cancels the long press even when none was reported, and does so before the click.
    // Below hears nothing yet, since passEvent has not been set.
    EXPECT_EQ(heard, "cancel click ");
    heard.clear();
    events->passEvent = true;
    down({});
    game.run(0.4f);
    EXPECT_EQ(heard, "long ");
    up({});
    EXPECT_EQ(heard, "long cancel click below7 ");
    heard.clear();
    down({});
    // Item ends at 50 and Below at 100, so the pointer is off the one but still on the other. The
    // long press is called off and does not come later.
    move({80, 0}); // leaves it
    game.run(0.4f);
    EXPECT_EQ(heard, "cancel ");
    up({80, 0});

    SceneObject* list = picture("List", {0, -250}, {300, 100});
    auto* scroll = list->add<ScrollRect>();
    SceneObject* content = picture("Content", {}, {300, 400}, list);
    scroll->content = content->get<RectTransform>();
    // With false it keeps its offset of zero and so lies in the middle of the list, where the
    // pointer goes down next.
    item->setParent(content, false);
    events->scrollRect = scroll;
    heard.clear();
    game.run(0.1f);
    const float before = content->position().y;
    down({0, -250});
    for (int y = 1; y <= 8; ++y) move({0, -250 + 5.0f * static_cast<float>(y)});
    // The pointer goes 40 pixels up. The list has to follow although the press landed on Item, and
    // such a drag must not end as a click.
    EXPECT_GT(content->position().y, before + 20);
    up({0, -210});
    EXPECT_EQ(heard.find("click"), std::string::npos);
}

TEST_F(Widgets, MasksRaiseElementsAndLowerThemAgain) {
    SceneObject *panel = picture("Panel", {}, {100, 100}), *second = picture("Second", {}, {50, 50});
    SceneObject* shade = picture("Shade", {}, {4000, 4000});
    shade->setActive(false);
    auto* mask = SceneObject::create("Mask", canvas)->add<GlobalMask>();
    mask->mask = shade;
    // 0 stands for an object that is not raised: no Canvas, or one that does not override the
    // sorting.
    auto order = [](SceneObject* o) {
        auto* c = o->get<Canvas>();
        return c && c->overrideSorting ? c->sortingOrder : 0;
    };
    int sides = 0;
    auto raise = [&](SceneObject* o) {
        MsgFacade::sendMsg(MsgType::SetUIHightLight, GlobalMask::HighlightUIData{o->get<RectTransform>(), [&] { ++sides; }});
    };
    raise(panel);
    EXPECT_TRUE(shade->isActive());
    EXPECT_EQ(order(panel), 1000);
    mask->OnSideClick();
    mask->OnSideClick();
    EXPECT_EQ(sides, 1);
    raise(second);
    MsgFacade::sendMsg(MsgType::EndUIHightLight);
    // One end more than second needs: it must not reach back to panel, which was raised before.
    MsgFacade::sendMsg(MsgType::EndUIHightLight);
    EXPECT_FALSE(shade->isActive());
    EXPECT_EQ(order(panel), 1000); // only the latest is lowered
    EXPECT_EQ(second->get<Canvas>(), nullptr);

    SceneObject::create("Tutor", canvas)->add<TutorMask>();
    // This Canvas belongs to the object and was not added by a mask, so the end must bring back
    // its 5 and not remove it.
    auto* own = second->add<Canvas>();
    own->overrideSorting = true;
    own->sortingOrder = 5;
    panel->setActive(false);
    for (SceneObject* o : {panel, second}) MsgFacade::sendMsg(MsgType::SetTutorHighLight, o);
    MsgFacade::sendMsg(MsgType::SetTutorHighLight);
    EXPECT_EQ(order(second), 1001);
    EXPECT_EQ(order(panel), 1000); // rises when it is shown
    panel->setActive(true);
    EXPECT_EQ(order(panel), 1001);
    MsgFacade::sendMsg(MsgType::EndTutorHighLight);
    EXPECT_EQ(order(second), 5);
    EXPECT_EQ(order(panel), 1000);

    UI_RayIgnore* hole = picture("Hole", {}, {10, 10})->add<UI_RayIgnore>();
    hole->SetNotIgnoreScreenZone(100, 300, 500, 200);
    // Inside the zone the picture does not take the ray; x = 100, right on the edge, already
    // counts as outside.
    EXPECT_FALSE(hole->IsRaycastLocationValid({150, 250}, nullptr));
    EXPECT_TRUE(hole->IsRaycastLocationValid({100, 250}, nullptr));
    EXPECT_TRUE(hole->IsRaycastLocationValid({150, 500}, nullptr));
}

TEST_F(Widgets, ADraggedBodySpinsOnAndNeverStops) {
    SceneObject* region = picture("Region", {}, {600, 400});
    SceneObject* statue = SceneObject::create("Statue");
    statue->add<SphereCollider>();
    auto* body = statue->add<RigidBody>();
    auto* spin = statue->add<DragRotate>();
    spin->androidDragRegion = region->add<EventTrigger>();
    spin->minAngularSpeed = 1;
    game.run(0.1f);
    EXPECT_NEAR(body->angularVelocity().y, 1, 0.05f);

    down({});
    for (int i = 1; i <= 8; ++i) move({20.0f * static_cast<float>(i), 0});
    EXPECT_TRUE(spin->manualRot);
    up({160, 0});
    // 20 pixels a frame: 300 degrees a second, against the drag
    EXPECT_NEAR(spin->AngularSpeed(), -glm::radians(300.0f), 0.3f);
    // The drag left about -5.24, which is 300 degrees in radians; an infinite speed must not
    // replace it.
    spin->setAngularSpeed(INFINITY);
    EXPECT_LT(spin->AngularSpeed(), -4);
    // Slower than minAngularSpeed allows: it is brought up to 1 but keeps its direction, hence -1.
    spin->setAngularSpeed(-0.2f);
    game.run(0.1f);
    EXPECT_NEAR(spin->AngularSpeed(), -1, 0.05f);
}

TEST_F(Widgets, AListSnapsToItsMark) {
    SceneObject* list = picture("List", {}, {200, 300});
    list->setActive(false);
    picture("Checkmark", {0, 20}, {10, 10}, list);
    SceneObject* content = picture("Content", {}, {200, 500}, list);
    std::vector<SceneObject*> items;
    for (int i = 0; i < 5; ++i) {
        items.push_back(picture("Item", {0, 200 - 100.0f * static_cast<float>(i)}, {200, 90}, content));
        items.back()->add<Toggle>();
        items.back()->add<FirstItem>()->FirstItmeId = i;
    }
    auto* view = list->add<SnapScrollView>();
    view->content = content->get<RectTransform>();
    list->setActive(true);
    // Half of the 100 between two neighbours.
    EXPECT_EQ(view->ItemToItem_Dis, 50);
    auto away = [&](int item) {
        return items[static_cast<std::size_t>(item)]->position().y - list->child("Checkmark")->position().y;
    };

    // The mark is at 20: item 2 at 0 is 20 away, item 1 at 100 is 80 away.
    game.run(1);
    EXPECT_NEAR(away(2), 0, 0.2f); // the nearest one
    EXPECT_TRUE(items[2]->get<Toggle>()->isOn());
    items[4]->get<Toggle>()->setIsOn(true);
    game.run(1);
    EXPECT_NEAR(away(4), 0, 0.2f);
    content->setPosition(content->position() + Vec3(0, 400, 0)); // far beyond the last one
    game.run(1);
    EXPECT_NEAR(away(4), 0, 0.2f);
    // Item 1 stood at 20 + 300 = 320 and is now at 50, 30 above the mark; item 2 is 70 below it.
    content->setPosition(content->position() - Vec3(0, 270, 0));
    game.run(1);
    EXPECT_NEAR(away(1), 0, 0.2f);
}

TEST_F(Widgets, ShownObjectsSoundOnceTheirDelayIsOver) {
    SceneObject::create("Sounds")->add<AudioPlayer>();
    SceneObject* panel = SceneObject::create("Panel");
    panel->setActive(false);
    auto* sound = panel->add<UIActiveSound>();
    sound->activeSoundNames = {"a", "b"};
    panel->setActive(true);
    EXPECT_GE(sound->randSoundIdx, 0);
    panel->setActive(false);
    EXPECT_EQ(sound->randSoundIdx, -1);
    sound->delayTime = 0.5f;
    panel->setActive(true);
    game.run(0.4f);
    // 0.1 s before the sound is due. The second run goes on to 0.8 s, and an index still at -1
    // shows that none was picked.
    sound->setEnabled(false);
    game.run(0.4f);
    EXPECT_EQ(sound->randSoundIdx, -1);
}

} // namespace
