/*
 * Runs the whole user interface without a window: tests build controls under a canvas, push input
 * events and let Engine::frame() carry them out. The results are read from rectangles, from the
 * focus, from the faults that layoutFaults() reports, or from a text in which handlers write down
 * what reached them. Coordinates are screen pixels counted from the lower left corner, except in
 * the debug interface, which counts from the top. Input only takes effect in a frame, so the
 * helpers that act for a player end with one.
 */
#include <gtest/gtest.h>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Renderer.h"
#include "engine/ui/Check.h"
#include "engine/ui/Debug.h"
#include "engine/ui/Localization.h"
#include "engine/ui/Theme.h"
#include "engine/ui/Ui.h"
#include "testkit/Paths.h"

namespace {

// An empty screen of 1280x720 with a canvas and an event system.
struct Ui : testing::Test {
    Canvas* canvas = nullptr;
    EventSystem* events = nullptr;
    std::shared_ptr<RecordingRenderer> renderer = std::make_shared<RecordingRenderer>();

    // Shuts down first, so that nothing from an earlier test is left. The renderer is set before
    // the first objects exist, and the frame at the end lets canvas and event system start before
    // a test uses them.
    void SetUp() override {
        Engine::shutDown();
        Renderer::use(renderer);
        Screen::setSize(1280, 720);
        canvas = SceneObject::create("Canvas")->add<Canvas>();
        canvas->object()->add<HitTester>();
        events = SceneObject::create("EventSystem")->add<EventSystem>();
        Engine::frame(0.02);
    }
    // The engine goes first, so that its objects end while a renderer is still set.
    void TearDown() override {
        Engine::shutDown();
        Renderer::use(nullptr);
    }

    template <typename T>
    T* make(const char* name, Rect box, SceneObject* parent = nullptr) { // lower left corner in the parent's
        auto* object = SceneObject::create(name, parent ? parent : canvas->object());
        auto* rect = object->add<RectTransform>();
        // With anchors and pivot in the lower left corner, size and position are simply those of
        // the box. The component asked for is added last, when the rectangle is already complete.
        rect->setAnchors({0, 0}, {0, 0});
        rect->setPivot({0, 0});
        rect->setSize({box.width, box.height});
        rect->setAnchoredPosition({box.x, box.y});
        return object->add<T>();
    }
    // The image gives the control a surface that the pointer can hit. The object is then found
    // again by its name, so the name should be new under its parent.
    template <typename T> T* control(const char* name, Rect box, SceneObject* parent = nullptr) {
        make<Image>(name, box, parent);
        return (parent ? parent : canvas->object())->child(name)->template add<T>();
    }

    void pointer(InputEvent::Kind kind, Vec2 at, int id = 0) {
        InputEvent event;
        event.kind = kind;
        event.position = at;
        event.pointer = id;
        Input::push(event);
    }
    void tap(Vec2 at) { // press and release between two frames
        pointer(InputEvent::Kind::PointerDown, at);
        pointer(InputEvent::Kind::PointerUp, at);
        Engine::frame(0.02);
    }
    // Everything happens within one frame. The first point is pressed and also moved to, which is
    // a move of no distance; the last one is where the pointer lets go.
    void drag(std::initializer_list<Vec2> way) {
        pointer(InputEvent::Kind::PointerDown, *way.begin());
        for (Vec2 at : way) pointer(InputEvent::Kind::PointerMove, at);
        pointer(InputEvent::Kind::PointerUp, *(way.end() - 1));
        Engine::frame(0.02);
    }
    // Press and release come in the same frame, so a control must react to the event and not to a
    // key seen held down between frames.
    void key(Key k) {
        InputEvent event;
        event.key = k;
        event.kind = InputEvent::Kind::KeyDown;
        Input::push(event);
        event.kind = InputEvent::Kind::KeyUp;
        Input::push(event);
        Engine::frame(0.02);
    }
    void type(const char* text) {
        InputEvent event;
        event.kind = InputEvent::Kind::Text;
        event.text = text;
        Input::push(event);
        Engine::frame(0.02);
    }
};

void expectRect(const Rect& got, Rect want, const char* what) {
    EXPECT_NEAR(got.x, want.x, 0.01f) << what;
    EXPECT_NEAR(got.y, want.y, 0.01f) << what;
    EXPECT_NEAR(got.width, want.width, 0.01f) << what;
    EXPECT_NEAR(got.height, want.height, 0.01f) << what;
}

std::string story;
// Hands out what was told and empties it, so that each check sees only what is new. The text is
// shared by all tests of this file.
std::string told() { return std::exchange(story, {}); }

// Tells which events reach it.
struct Listener : Component, PointerDownHandler, PointerUpHandler, PointerClickHandler, PointerEnterHandler, PointerExitHandler {
    void tell(const char* what) { story += object()->name + what + " "; }
    void OnPointerDown(PointerData&) override { tell(".down"); }
    void OnPointerUp(PointerData&) override { tell(".up"); }
    void OnPointerClick(PointerData&) override { tell(".click"); }
    void OnPointerEnter(PointerData&) override { tell(".enter"); }
    void OnPointerExit(PointerData&) override { tell(".exit"); }
};
struct Dragged : Component, BeginDragHandler, DragHandler, EndDragHandler {
    // Adds up the steps, which shows from where the drag began to count.
    Vec2 moved{0};
    void OnBeginDrag(PointerData&) override { story += object()->name + ".begin "; }
    void OnDrag(PointerData& data) override { moved += data.delta; }
    void OnEndDrag(PointerData&) override { story += object()->name + ".end "; }
};
// Takes hits only to the right of x = 200 and lets all others through to what lies behind.
struct Hole : Component, HitFilter {
    bool IsRaycastLocationValid(Vec2 p, Camera*) override { return p.x > 200; }
};

} // namespace

TEST_F(Ui, RectanglesFollowAnchorsOnEveryScreen) {
    struct Case {
        const char* what;
        UiAnchor anchor;
        Vec2 position, size;
        std::optional<Vec4> insets;
        // The corner case shows the reckoning: y grows upwards, so a top edge 10 below 720 and a
        // height of 50 give y = 660. On the second screen the same 60 units are 60 * s pixels
        // below 1200.
        Rect at1280x720, at1600x1200; // screen pixels; the second screen is 1152x864 units, 1.3889 pixels each
    };
    constexpr float s = 1600.0f / 1152;
    Case cases[] = {
        {"corner", UiAnchor::TopLeft, {20, -10}, {100, 50}, {}, {20, 660, 100, 50}, {20 * s, 1200 - 60 * s, 100 * s, 50 * s}},
        {"middle",
         UiAnchor::Center,
         {0, 100},
         {200, 80},
         {},
         {540, 420, 200, 80},
         {800 - 100 * s, 600 + 60 * s, 200 * s, 80 * s}},
        {"whole",
         UiAnchor::Stretch,
         {0, 0},
         {0, 0},
         Vec4(10, 20, 30, 40),
         {10, 40, 1240, 660},
         {10 * s, 40 * s, 1600 - 40 * s, 1200 - 60 * s}},
        {"top bar", UiAnchor::StretchTop, {0, 0}, {0, 64}, {}, {0, 656, 1280, 64}, {0, 1200 - 64 * s, 1600, 64 * s}},
        {"right edge",
         UiAnchor::Right,
         {-8, 0},
         {40, 40},
         {},
         {1232, 340, 40, 40},
         {1600 - 48 * s, 600 - 20 * s, 40 * s, 40 * s}},
    };
    for (Case& c : cases) {
        auto* rect = SceneObject::create(c.what, canvas->object())->add<RectTransform>();
        rect->setAnchor(c.anchor);
        rect->setSizeDelta(c.size);
        rect->setAnchoredPosition(c.position);
        // The order is left, top, right, bottom: 10 and 30 leave 1240 of the width, 20 and 40
        // leave 660 of the height.
        if (c.insets) rect->setInsets(c.insets->x, c.insets->y, c.insets->z, c.insets->w);
        Screen::setSize(1280, 720);
        expectRect(rect->screenRect(), c.at1280x720, c.what);
        Screen::setSize(1600, 1200);
        // Read without a frame since the new size was set, so the rectangle has to follow the
        // screen at once.
        expectRect(rect->screenRect(), c.at1600x1200, c.what);
    }
}

TEST_F(Ui, PlacesWrittenToTheObjectCount) {
    auto* panel = make<Image>("Panel", {100, 100, 400, 300})->rect();
    auto* dot = SceneObject::create("Dot", panel->object())->add<RectTransform>(); // anchored to the panel's middle
    Engine::frame(0.02);
    EXPECT_EQ(Vec2(dot->object()->position()), Vec2(300, 250)); // world places are screen pixels
    dot->object()->setPosition({150, 120, 0});
    // The middle of the panel is (300, 250), and (150, 120) lies 150 to its left and 130 below.
    EXPECT_EQ(dot->anchoredPosition(), Vec2(-150, -130));
    panel->setSize({800, 300}); // the middle moves by 200
    Engine::frame(0.02);
    // The anchored position is what lasts: the new middle at x = 500 less 150 gives 350.
    EXPECT_EQ(Vec2(dot->object()->position()), Vec2(350, 120));
    EXPECT_EQ(dot->toLocal({360, 100}), Vec2(10, -20));
}

TEST_F(Ui, ClicksGoToTheNearestHandlerOfTheFrontMost) {
    auto* panel = make<Image>("Panel", {0, 0, 600, 600})->object();
    panel->add<Listener>();
    auto* button = make<Image>("Button", {100, 100, 200, 100}, panel)->object();
    button->add<Listener>();
    make<Image>("Icon", {10, 10, 50, 50}, button); // has no handler: the button's
    tap({120, 120});
    // Entering is told to every handler up the line, the inner one first. Down, up and click go
    // only to the nearest one.
    EXPECT_EQ(told(), "Button.enter Panel.enter Button.down Button.up Button.click ");

    auto* cover = make<Image>("Cover", {0, 0, 400, 400});
    // The cover has no handler of its own and still takes the hit, so the two below only learn
    // that the pointer has left.
    tap({120, 120});
    EXPECT_EQ(told(), "Button.exit Panel.exit ");
    cover->object()->add<Hole>(); // lets the left 200 pixels through
    tap({120, 120});
    EXPECT_EQ(told(), "Button.enter Panel.enter Button.down Button.up Button.click ");
    cover->raycastTarget = false;
    // The group takes the button out of the hit test, so the press falls on the panel behind it.
    // The pointer had already entered the panel, which is why no second enter is told.
    button->getOrAdd<CanvasGroup>()->blocksRaycasts = false;
    tap({250, 150});
    EXPECT_EQ(told(), "Button.exit Panel.down Panel.up Panel.click ");

    events->object()->setActive(false); // nobody hears anything
    // Throws away whatever switching off the event system may have caused, because only the tap
    // matters here.
    told();
    tap({120, 120});
    EXPECT_EQ(told(), "");
}

// Without sorting, the later sibling lies in front. A canvas of its own can lift an object above
// that, but the pointer follows only when a hit tester stands beside it. Once both are gone the
// order of siblings counts again.
TEST_F(Ui, SortingDecidesWhatLiesInFront) {
    auto* low = make<Image>("Low", {0, 0, 100, 100})->object();
    make<Image>("High", {0, 0, 100, 100});
    Engine::frame(0.02);
    ASSERT_EQ(events->hits({50, 50}).size(), 2u);
    EXPECT_EQ(events->hits({50, 50}).front().object->name, "High");
    auto* lift = low->add<Canvas>();
    lift->overrideSorting = true;
    lift->sortingOrder = 1000;
    EXPECT_EQ(events->hits({50, 50}).front().object->name, "High"); // drawn in front, but without a hit tester
    low->add<HitTester>();
    EXPECT_EQ(events->hits({50, 50}).front().object->name, "Low");
    destroyNow(lift);
    destroyNow(low->get<HitTester>());
    EXPECT_EQ(events->hits({50, 50}).front().object->name, "High");
}

TEST_F(Ui, DragsStartAfterAFewPixelsAndTakeTheClickFromButtonsInside) {
    auto* list = make<Image>("List", {0, 0, 400, 400})->object();
    auto* dragged = list->add<Dragged>();
    make<Image>("Row", {0, 0, 400, 100}, list)->object()->add<Listener>();
    // Three pixels are still a click.
    drag({{50, 50}, {53, 50}});
    EXPECT_EQ(told(), "Row.enter Row.down Row.up Row.click ");
    // Five pixels start the drag. The row below the pointer then gets its up without a click, so a
    // list can be dragged by its buttons.
    drag({{50, 50}, {55, 50}, {80, 60}, {90, 90}});
    EXPECT_EQ(told(), "Row.down List.begin Row.up List.end ");
    // The way to the starting point is not counted: from (55, 50) to (90, 90) it is 35 and 40.
    EXPECT_EQ(dragged->moved, Vec2(35, 40));
}

TEST_F(Ui, ButtonsCallCodeAndData) {
    struct Window : Component {
        std::string heard;
        // Makes the method known by name, so that data can refer to it.
        static void describe(Describe& d) { d.handler("OnRace", &Window::OnRace); }
        void OnRace(SceneObject* pressed) { heard += pressed->name + " "; }
        void plain() { heard += "plain "; }
    };
    // Static, so that the type is registered once, before the first window is added.
    static const bool known [[maybe_unused]] = ComponentType::add(ComponentType::of<Window>(), "TestWindow");
    auto* window = canvas->object()->add<Window>();
    auto* button = control<Button>("Race", {0, 0, 100, 50});
    DataNode binding;
    binding.kind = DataNode::Kind::Text;
    binding.text = "OnRace";
    // The binding holds only the name of a handler, as scene data would. Its target is found on
    // the canvas above the button, and it receives the pressed object, hence "Race". Listeners run
    // in the order in which they were added.
    button->onClick.readFrom(binding, {});
    button->onClick.add(window, &Window::plain);
    tap({50, 20});
    EXPECT_EQ(std::exchange(window->heard, {}), "Race plain ");

    // A group on a parent is enough to disable the button, though its own setting has not changed.
    canvas->object()->add<CanvasGroup>()->interactable = false;
    tap({50, 20});
    EXPECT_EQ(window->heard, "");
    EXPECT_FALSE(button->isUsable());
    destroyNow(canvas->object()->get<CanvasGroup>());
    destroyNow(window); // its listener goes with it
    // The button is usable again, but the window it called no longer exists. The tap must not
    // reach the destroyed object.
    tap({50, 20});
}

TEST_F(Ui, TogglesAndSlidersTellOnlyRealChanges) {
    canvas->object()->add<ToggleGroup>();
    auto* a = control<Toggle>("A", {0, 0, 50, 50});
    auto* b = control<Toggle>("B", {100, 0, 50, 50});
    for (Toggle* t : {a, b}) t->onValueChanged.add([t](bool on) { story += t->object()->name + (on ? "+ " : "- "); });
    a->setIsOn(true);
    // Setting the value it already has tells nothing.
    a->setIsOn(true);
    EXPECT_EQ(told(), "A+ ");
    tap({120, 20});
    // The old one goes off before the new one goes on, so a listener never hears of two at a time.
    EXPECT_EQ(told(), "A- B+ ");
    tap({120, 20}); // one stays on
    EXPECT_EQ(told(), "");
    EXPECT_EQ(canvas->object()->get<ToggleGroup>()->active(), b);

    auto* slider = control<Slider>("Volume", {200, 0, 100, 20});
    slider->onValueChanged.add([](float v) { story += std::to_string(static_cast<int>(std::lround(v * 100))) + " "; });
    slider->setValue(0.5f);
    slider->setValue(0.5f);
    // 7 is held at the upper end and told as 100; the 1 that follows is then no change.
    slider->setValue(7);
    slider->setValue(1);
    EXPECT_EQ(told(), "50 100 ");
    drag({{225, 10}, {250, 10}, {900, 10}});
    // The slider begins at x = 200 and is 100 wide: 225 gives 25 already at the press, 250 gives
    // 50, and 900 lies far outside and stops at 100.
    EXPECT_EQ(told(), "25 50 100 ");
}

TEST_F(Ui, EditingEndsBeforeTheClickThatEndsIt) {
    auto* field = control<InputField>("Name", {0, 0, 200, 40});
    // The limit counts characters and not bytes, so the sixth of those typed below is dropped
    // whole.
    field->characterLimit = 5;
    field->onEndEdit.add([](const std::string& text) { story += "end:" + text + " "; });
    control<Button>("Ok", {300, 0, 100, 40})->onClick.add([] { story += "ok "; });
    tap({50, 20});
    EXPECT_TRUE(field->isFocused());
    type("Zoë漢字多");
    EXPECT_EQ(field->text(), "Zoë漢字");
    // The cursor moves in front of the last character, so Backspace removes the one before it, all
    // three bytes at once.
    key(Key::Left);
    key(Key::Backspace);
    EXPECT_EQ(field->text(), "Zoë字");
    EXPECT_TRUE(EventSystem::isTyping());
    tap({350, 20});
    // The button must find the finished text when it is pressed, so the end of editing has to be
    // told before the click.
    EXPECT_EQ(told(), "end:Zoë字 ok ");
    EXPECT_FALSE(field->isFocused());

    tap({50, 20});
    type("!");
    key(Key::Escape); // takes back what was typed
    // Escape also ends the editing, but tells the text as it was before the exclamation mark.
    EXPECT_EQ(told(), "end:Zoë字 ");

    type("s"); // the focus is still there: no Enter is needed first
    key(Key::Enter);
    EXPECT_EQ(told(), "end:Zoë字s ");
}

TEST_F(Ui, KeysReachEveryControlThatThePointerCould) {
    // Three columns, a slider below, and a button behind a cover.
    std::vector<std::string> pressed;
    // The name is captured by value, since the lambda is called long after add() has returned.
    auto add = [&](const char* name, Rect box) {
        control<Button>(name, box)->onClick.add([&pressed, name] { pressed.push_back(name); });
    };
    add("Hidden", {1000, 300, 100, 50});
    // Made after Hidden and therefore in front of it. The keys must not reach what the pointer
    // could not press.
    make<Image>("Cover", {900, 200, 300, 300});
    add("Left", {100, 300, 100, 50});
    add("Middle", {300, 310, 100, 50});
    add("Right", {500, 300, 100, 50});
    auto* slider = control<Slider>("Slider", {100, 100, 500, 30});
    key(Key::Right); // the first key only shows where the focus is
    EXPECT_EQ(events->focus()->name, "Left");
    EXPECT_TRUE(events->focusShows());
    key(Key::Right);
    key(Key::Right);
    key(Key::Right); // nothing further that is free
    key(Key::Enter);
    EXPECT_EQ(pressed, (std::vector<std::string>{"Right"}));
    key(Key::Down);
    EXPECT_EQ(events->focus()->name, "Slider");
    key(Key::Right);
    // Along its own direction the slider uses the key to change its value by a tenth; only Up and
    // Down lead away from it.
    EXPECT_FLOAT_EQ(slider->value(), 0.1f);
    key(Key::Up);
    // Middle has the same centre as the slider, x = 350. That it sits 10 pixels higher than its
    // neighbours does not matter.
    EXPECT_EQ(events->focus()->name, "Middle");
    pointer(InputEvent::Kind::PointerMove, {10, 10});
    Engine::frame(0.02);
    EXPECT_FALSE(events->focusShows());
    key(Key::Space); // does not press what is not seen
    EXPECT_EQ(pressed.size(), 1u);

    // Enter after the pointer: the main button, else it only shows the focus.
    auto enterAfterClick = [&] {
        pressed.clear();
        // Presses Left with the pointer, so its name comes first in each result.
        tap({110, 310});
        key(Key::Enter);
        return pressed;
    };
    EXPECT_EQ(enterAfterClick(), (std::vector<std::string>{"Left"}));
    EXPECT_TRUE(events->focusShows());
    // With a main button on the screen, Enter works at once after the pointer instead of only
    // showing the focus.
    World::find("Canvas")->child("Right")->get<Button>()->firstFocus = true;
    EXPECT_EQ(enterAfterClick(), (std::vector<std::string>{"Left", "Right"}));
    events->showFocus(World::find("Canvas")->child("Middle")); // by a window
    pointer(InputEvent::Kind::PointerMove, {20, 20});
    Engine::frame(0.02);
    // Enter goes to Middle, although the pointer has moved since and Right is marked as the main
    // button.
    key(Key::Enter);
    EXPECT_EQ(pressed.back(), "Middle");
}

TEST_F(Ui, TheFocusWaitsWhereThePlayerPutIt) {
    std::string pressed;
    for (float x : {100, 300, 500}) {
        auto* button = control<Button>(x == 100 ? "Buy" : x == 300 ? "Own" : "Last", {x, 300, 100, 50});
        button->buys = x == 100;
        button->onClick.add([&pressed, button] {
            pressed += button->object()->name + " ";
            // Each button disables itself when pressed, which makes the focus stand on something
            // that can no longer be used.
            button->interactable = false; // for a moment, or for good
        });
    }
    std::vector<SceneObject*> above;
    // Two windows, the second above the first. Each covers the whole screen, so that only its own
    // Close can be reached while it is open.
    for (int height : {10, 20}) {
        auto* window = SceneObject::create("Window")->add<Canvas>();
        window->sortingOrder = height;
        window->object()->add<HitTester>();
        make<Image>("Cover", {0, 0, 1280, 720}, window->object());
        control<Button>("Close", {0, 0, 100, 50}, window->object());
        above.push_back(window->object());
        window->object()->setActive(false);
    }
    const auto focus = [&] { return events->focus() ? events->focus()->name : ""; };
    key(Key::Right); // the first key only shows where the focus is
    // The focus does not begin on the leftmost button, because that one buys and should not be
    // pressed by chance.
    EXPECT_EQ(focus(), "Own");
    key(Key::Right);
    tap({1200, 700}); // beside everything
    Engine::frame(0.1);
    // A tap on an empty place hides the focus but does not forget it.
    EXPECT_EQ(focus(), "Last");
    for (int i = 0; i < 2; ++i) key(Key::Left); // the first one shows it again
    EXPECT_EQ(focus(), "Own");
    for (SceneObject* window : above) {
        window->setActive(true);
        Engine::frame(0.1);
        // What a newly opened window covers cannot keep the focus, so it goes to the only control
        // that is free.
        EXPECT_EQ(focus(), "Close");
    }
    for (SceneObject* window : above) window->setActive(false); // both at once
    Engine::frame(0.1);
    // With both windows gone it has to find its way back past two places, to the button the player
    // had chosen before.
    EXPECT_EQ(focus(), "Own");
    events->object()->setActive(false); // as windows rest the input
    Engine::frame(0.1);
    events->object()->setActive(true);
    Engine::frame(0.1);
    EXPECT_EQ(focus(), "Own");

    // The first press disables Own and the other two find nothing to press. The focus must not
    // jump on by itself, or they would hit its neighbour.
    for (int i = 0; i < 3; ++i) key(Key::Enter);
    EXPECT_EQ(pressed, "Own ") << "a hasty press falls on nothing else";
    EXPECT_EQ(focus(), "Own");
    key(Key::Right);
    EXPECT_EQ(focus(), "Last") << "from there on";
    key(Key::Enter);
    // Even after four seconds the focus does not go to the buying button on its own; only the
    // player's key takes it there.
    Engine::frame(4);
    key(Key::Enter);
    EXPECT_EQ(focus(), "Last") << "only what buys is left, and nobody went there";
    key(Key::Left);
    key(Key::Enter);
    EXPECT_EQ(pressed, "Own Last Buy ");
}

TEST_F(Ui, TheFocusFollowsTheMainControlUntilThePlayerMovesIt) {
    std::map<std::string, SceneObject*> at;
    const auto add = [&](const char* name, float x, SceneObject* parent = nullptr) {
        at[name] = control<Button>(name, {x, 300, 100, 50}, parent)->object();
    };
    // std::exchange hands out the old x and moves it on: 100, 250, 400.
    for (float x = 100; const char* name : {"A", "B", "C"}) add(name, std::exchange(x, x + 150));
    const auto focus = [&] {
        Engine::frame(0.1);
        return events->focus() ? events->focus()->name : "";
    };
    // The first of the list that can take the focus gets it, and the rest are substitutes in their
    // order.
    Focus::main({at["B"], at["C"]});
    EXPECT_EQ(focus(), "B");
    at["B"]->get<Button>()->interactable = false;
    EXPECT_EQ(focus(), "B") << "perhaps only for a moment";
    // An inactive control is really gone, unlike one that is only disabled, so the next of the
    // list takes over.
    at["B"]->setActive(false);
    EXPECT_EQ(focus(), "C");
    Focus::main(at["A"]);
    EXPECT_EQ(focus(), "A");
    // B is inactive at this moment, so Right leads from A to C. From here on the place is the
    // player's, and a new main control may not take it away.
    key(Key::Right);
    at["B"]->setActive(true);
    Focus::main(at["B"]);
    EXPECT_EQ(focus(), "C") << "where the player put it";

    // A window beside it, open on its second page.
    SceneObject* window = make<Image>("Window", {640, 0, 640, 720})->object();
    window->add<ToggleGroup>();
    for (float x = 50; const char* name : {"Page 1", "Page 2"}) {
        auto* tab = control<Toggle>(name, {std::exchange(x, x + 200), 600, 100, 50}, window);
        tab->group = window->get<ToggleGroup>();
        // Set without telling, as the page was already open before anyone listened.
        tab->setIsOnWithoutNotify(tab->object()->name == "Page 2");
    }
    Focus::opened(*window);
    EXPECT_EQ(focus(), "Page 2") << "Enter must not turn the page";
    add("Buy", 50, window);
    // Marked as the first focus and as buying at once, so the two rules compete.
    at["Buy"]->get<Button>()->buys = at["Buy"]->get<Button>()->firstFocus = true;
    EXPECT_EQ(focus(), "Page 2") << "it opened by itself";
    {
        // Holds for this scope and says that the player asked for the window. Only then may the
        // focus start on a button that buys.
        const Focus::Asking asking(true);
        Focus::opened(*window);
    }
    EXPECT_EQ(focus(), "Buy");
    // Told before the window is switched off; the focus then returns to the place it had outside.
    Focus::closed(*window);
    window->setActive(false);
    EXPECT_EQ(focus(), "C");
}

TEST_F(Ui, KeysOfTheRacePressNothingPastItsEnd) {
    int pressed = 0;
    auto* button = control<Button>("Next", {100, 100, 100, 50});
    button->firstFocus = true;
    button->onClick.add([&] { ++pressed; });
    key(Key::Right);
    button->object()->setActive(false);
    const auto hammer = [&] {
        // Each key takes about 0.22 seconds, which is too short a pause to count as letting go.
        for (Key k : {Key::Down, Key::Space, Key::Down, Key::Space}) {
            key(k);
            Engine::frame(0.2);
        }
    };
    hammer();
    // The button appears in the middle of the hammering, as a result screen does when a race ends.
    // Presses meant for what came before must not reach it.
    button->object()->setActive(true);
    hammer();
    EXPECT_EQ(pressed, 0);
    // Together with the 0.2 seconds after the last key, this is pause enough for the next press to
    // be meant.
    Engine::frame(0.5);
    key(Key::Space);
    EXPECT_EQ(pressed, 1);
}

TEST_F(Ui, TheFocusStaysInSightWhereAListRollsOn) {
    auto* list = make<ScrollRect>("List", {100, 100, 300, 300});
    make<Image>("View", {0, 0, 300, 300}, list->object());
    // The rows are 1000 high in a view of 300, and y = -700 puts their upper end at the top of the
    // view. Claim, at 920, therefore stands at 220 and is visible.
    auto* rows = make<Image>("Rows", {0, -700, 280, 1000}, list->object()->child("View"));
    list->viewport = list->object()->get<RectTransform>("View");
    list->content = rows->rect();
    list->bar = control<Slider>("Bar", {280, 0, 20, 300}, list->object());
    list->bar->vertical = true;
    list->bar->focusable = false;
    // The component was added before its viewport, content and bar were known, so it is set up
    // here, after them.
    list->created();
    int claimed = 0;
    control<Button>("Claim", {20, 920, 100, 50}, rows->object())->onClick.add([&] { ++claimed; });
    key(Key::Down);
    ASSERT_EQ(events->focus()->name, "Claim");
    // Nothing lies below Claim, so the key rolls the list instead. When the button has left the
    // view the focus moves to the bar, even though the bar is not focusable otherwise.
    for (int i = 0; i < 5; ++i) key(Key::Down);
    EXPECT_LT(list->verticalNormalizedPosition(), 0.6f) << "the rest of the list can be read";
    EXPECT_EQ(events->focus()->name, "Bar");
    key(Key::Enter);
    EXPECT_EQ(claimed, 0) << "out of sight";
    key(Key::Left);
    // Going back rolls the list until the button is visible again.
    EXPECT_EQ(events->focus()->name, "Claim");
    key(Key::Enter);
    EXPECT_EQ(claimed, 1);
    Input::push({.kind = InputEvent::Kind::Wheel, .position = {200, 200}, .wheel = {0, -9}});
    Engine::frame(0.1);
    key(Key::Enter);
    // The first Enter only brings the button back into view, and the second one presses it.
    // Nothing is pressed that the player cannot see.
    EXPECT_EQ(claimed, 1) << "the wheel has rolled it away";
    key(Key::Enter);
    EXPECT_EQ(claimed, 2) << "it shows again";
}

TEST_F(Ui, GroupsPlaceTheirChildren) {
    auto* row = make<HorizontalGroup>("Row", {0, 0, 400, 100});
    row->padding = {10, 5, 10, 5};
    row->spacing = Vec2(20);
    row->align = {0, 0.5f};
    row->expandHeight = true;
    make<Image>("A", {0, 0, 50, 10}, row->object());
    make<Image>("Gone", {0, 0, 50, 10}, row->object())->object()->setActive(false);
    make<Image>("B", {0, 0, 50, 10}, row->object())->object()->add<LayoutElement>()->flexible = 1;
    Canvas::updateAll();
    // The height is 100 less a padding of 5 on either side. B starts at 10 + 50 + 20 = 80 and
    // takes all that is left, 400 - 10 - 80 = 310. The inactive child uses neither width nor
    // spacing.
    expectRect(row->object()->get<RectTransform>("A")->screenRect(), {10, 5, 50, 90}, "A");
    expectRect(row->object()->get<RectTransform>("B")->screenRect(), {80, 5, 310, 90}, "B");

    auto* grid = make<GridGroup>("Grid", {500, 0, 230, 300});
    grid->cellSize = {100, 50};
    grid->spacing = {10, 10};
    for (int i = 0; i < 5; ++i) make<Image>("Cell", {}, grid->object());
    auto* fitter = grid->object()->add<ContentSizeFitter>();
    Canvas::updateAll();
    // Two cells and a gap need 210 of the 230; a third would need 320. Five cells thus make three
    // rows, 3 * 50 + 2 * 10 = 170 high.
    EXPECT_EQ(fitter->object()->get<RectTransform>()->size(), Vec2(230, 170));
    // Index 3 is the second cell of the second row: x = 500 + 110, y = 170 - 50 - 10 - 50 = 60.
    expectRect(grid->object()->child(3)->get<RectTransform>()->screenRect(), {610, 60, 100, 50}, "fourth cell");
}

TEST_F(Ui, ListsScrollAndReuseTheirRows) {
    auto* list = control<RecyclingList>("List", {0, 0, 200, 300});
    list->object()->add<Mask>();
    auto* content = make<Image>("Content", {0, 0, 200, 300}, list->object())->rect();
    auto* row = make<Image>("Row", {0, 0, 200, 50}, list->object())->object();
    // Serves only as the pattern for the rows and must not be seen itself.
    row->setActive(false);
    list->content = content;
    list->row = row;
    list->totalCount = 1000;
    list->fill = [](SceneObject* object, int index) { object->name = std::to_string(index); };
    // Called when pattern, count and fill function are all set, because it builds the first rows
    // from them.
    list->RefillCells();
    EXPECT_FLOAT_EQ(list->verticalNormalizedPosition(), 1);
    expectRect(list->rowAt(0)->get<RectTransform>()->screenRect(), {0, 250, 200, 50}, "first row");
    drag({{100, 50}, {100, 150}, {100, 160}}); // pulls the content up
    // Row 4 began at 300 - 5 * 50 = 50, so it has followed the drag by more than 50 pixels.
    EXPECT_GT(list->rowAt(4)->get<RectTransform>()->screenRect().y, 100);
    list->setVerticalNormalizedPosition(0);
    Engine::frame(0.02);
    ASSERT_TRUE(list->rowAt(999));
    expectRect(list->rowAt(999)->get<RectTransform>()->screenRect(), {0, 0, 200, 50}, "last row");
    EXPECT_FALSE(list->rowAt(0));
    // Six rows fill the view. However long the list is, only a few more objects may exist, and
    // they are filled again for other indices.
    EXPECT_LE(content->object()->childCount(), 10);
    // The list shrinks while it stands at its far end, so it has to find its way back to rows that
    // still exist.
    list->totalCount = 3;
    list->RefreshCells();
    EXPECT_TRUE(list->rowAt(0));
    EXPECT_FALSE(list->rowAt(3));
}

TEST_F(Ui, TextsFollowTheLanguageUntilCodeWritesOverThem) {
    ASSERT_TRUE(Localization::load("Key,English,German\nhello,Hello {[VALUE]},Hallo {[VALUE]}\n"));
    auto* text = make<Text>("Text", {0, 0, 200, 50});
    text->setTerm("hello");
    text->setParameter("VALUE", "Ann");
    EXPECT_EQ(text->text, "Hello Ann");
    Localization::setLanguage("German");
    Engine::frame(0.02);
    EXPECT_EQ(text->text, "Hallo Ann");
    // Writing the text directly cuts its tie to the term, so a later change of language must leave
    // it alone.
    text->text = "own";
    Localization::setLanguage("English");
    Engine::frame(0.02);
    EXPECT_EQ(text->text, "own");
}

TEST_F(Ui, TheCheckFindsWhatAPlayerWouldStumbleOver) {
    auto text = [&](const char* name, Rect box, const char* words) { make<Text>(name, box)->text = words; };
    text("Fine", {0, 0, 300, 40}, "Fine");
    // Text and button lie apart and inside the screen, so the check must stay silent before the
    // faults are added.
    control<Button>("Good", {0, 600, 100, 50});
    EXPECT_EQ(layoutFaults(), std::vector<std::string>{});
    text("Long", {0, 100, 60, 30}, "Much too long for its place");
    text("Over", {10, 5, 300, 40}, "Over");
    // Reaches from 1230 to 1330 on a screen that ends at 1280.
    control<Button>("Half", {1230, 300, 100, 50});
    // Begins at 60, while Good reaches to 100, so part of the area belongs to two buttons.
    control<Button>("Upon", {60, 600, 100, 50});
    std::vector<std::string> faults = layoutFaults();
    ASSERT_EQ(faults.size(), 4u) << testing::PrintToString(faults);
    EXPECT_NE(faults[0].find("Canvas/Long"), std::string::npos);
    EXPECT_NE(faults[1].find("Canvas/Fine and Canvas/Over"), std::string::npos);
    EXPECT_NE(faults[2].find("Canvas/Half"), std::string::npos);
    EXPECT_NE(faults[3].find("Canvas/Good and Canvas/Upon"), std::string::npos);
    // Made last and as large as the screen, it hides all four faults from the player.
    make<Image>("Window", {0, 0, 1280, 720}); // what is covered counts no more
    EXPECT_EQ(layoutFaults(), std::vector<std::string>{});
}

TEST_F(Ui, DebugButtonsWorkWithinScrolledContent) {
    struct Panel : Component, DebugPanel {
        int clicks = 0;
        Vec2 scroll{0, 1000};
        void drawDebug(DebugGui& gui) override {
            // The content is 300 high and the view 100, so the greatest scroll is 200 and the 1000
            // is brought down to it. The button at 250 then appears 50 to 100 pixels below the top
            // edge.
            scroll = gui.beginScroll({0, 0, 200, 100}, scroll, {180, 300}); // shows the last 100 pixels
            clicks += gui.button({0, 250, 100, 50}, "Low");
            gui.endScroll();
        }
    };
    auto* panel = SceneObject::create("Panel")->add<Panel>();
    Engine::frame(0.02);
    EXPECT_EQ(panel->scroll, Vec2(0, 200));
    // The debug interface counts from the top, the pointer from the bottom: 720 - 75 is the middle
    // of the button.
    tap({50, 720 - 75});
    EXPECT_EQ(panel->clicks, 1);
    tap({50, 720 - 125}); // below the view
    // An inactive panel draws nothing, so its button must not take the last tap either.
    panel->object()->setActive(false);
    tap({50, 720 - 75});
    EXPECT_EQ(panel->clicks, 1);
}

TEST_F(Ui, AWindowMustHoldItsPartsAndBeClosable) {
    Resources::mountFolder(dataFolder());
    UiTheme::load();
    make<Image>("Shade", {0, 0, 1280, 720})->color = Color(0, 0, 0, 0.5f);
    auto* window = make<Shape>("Window", {340, 160, 600, 400});
    window->shape = "panel";
    SceneObject* frame = window->object();
    control<Button>("Close", {540, 340, 40, 40}, frame);
    auto* card = make<Image>("Card", {20, 20, 100, 100}, frame);
    auto* label = make<Text>("Text", {200, 100, 300, 40}, frame);
    label->text = "Ready";
    struct Case {
        const char* fault;
        std::function<void()> breaks, mends;
    };
    // Every round begins with a clean window, adds one fault, looks for its message and takes it
    // back. A fault that was not fully mended shows up at the start of the next round.
    for (auto& [fault, breaks, mends] :
         std::vector<Case>{{"spills out of its window: Canvas/Window/Card",
                            [&] {
                                // 540 + 100 = 640, which is more than the window's width of 600.
                                card->rect()->setAnchoredPosition({540, 20});
                            },
                            [&] {
                                card->rect()->setAnchoredPosition({20, 20});
                            }},
                           {"hard to read", [&] { label->fontSize = 9; }, [&] { label->fontSize = 20; }},
                           {"edge cuts off the window",
                            [&] {
                                // 760 + 600 = 1360, which is 80 pixels beyond the right edge of
                                // the screen.
                                window->rect()->setAnchoredPosition({760, 160});
                            },
                            [&] {
                                window->rect()->setAnchoredPosition({340, 160});
                            }},
                           {"closes the window", [&] { frame->child("Close")->setActive(false); },
                            [&] { frame->child("Close")->setActive(true); }}}) {
        Engine::frame(0.02);
        EXPECT_EQ(layoutFaults(), std::vector<std::string>{}) << "before " << fault;
        breaks();
        // The check looks at the layout as it stands, so a frame has to carry the change into it
        // first.
        Engine::frame(0.02);
        EXPECT_NE(text::join(layoutFaults(), "; ").find(fault), std::string::npos)
            << fault << ": " << text::join(layoutFaults(), "; ");
        mends();
    }
}

TEST_F(Ui, AllPiecesFitEveryScreen) {
    Resources::mountFolder(dataFolder());
    UiTheme::load();
    struct {
        const char *scene, *tab = nullptr;
    } sheets[] = {{"RaceSheet"},           {"PieceSheet"},         {"PieceSheet", "Rewards"}, {"PieceSheet", "Cards"},
                  {"PieceSheet", "Ranks"}, {"PieceSheet", "Mail"}, {"PieceSheet", "Popup"}};
    for (auto [scene, tab] : sheets) {
        World::load(scene);
        if (tab) {
            // Lets the freshly loaded scene start before its toggle is used; the frame after it
            // lets the page open.
            Engine::frame(0.02);
            World::find("Canvas")->get<Toggle>(std::string("Pages/") + tab)->setIsOn(true);
            Engine::frame(0.02);
            EXPECT_TRUE(World::find("Canvas")->child(tab)->isActive()) << tab;
        }
        for (Vec2 size : {Vec2(1280, 720), Vec2(1920, 1080), Vec2(1280, 800), Vec2(1024, 768)}) {
            Screen::setSize(static_cast<int>(size.x), static_cast<int>(size.y));
            // Two frames, so that whatever only reacts to the new size in the first one has
            // settled in the second.
            Engine::frame(0.02);
            Engine::frame(0.02);
            // An empty screen would have no faults either, so this makes sure that the scene has
            // really been drawn.
            EXPECT_GT(renderer->interface.size(), 100u) << scene;
            EXPECT_EQ(layoutFaults(), std::vector<std::string>{})
                << scene << " " << (tab ? tab : "") << " at " << size.x << "x" << size.y;
        }
    }
}
