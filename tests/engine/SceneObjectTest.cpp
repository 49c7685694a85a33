/*
 * Follows scene objects from creation to destruction: their callbacks, references and tasks, the
 * clock that drives them, and the templates and scenes they are read from. The Teller component
 * appends its word and the name of each callback to the shared string story. told() returns that
 * string and empties it, so a check covers what happened since the last call, and some tests call
 * it just to drop what came before. Files puts resource files where the engine finds them, and
 * Engine::frame moves everything on.
 */
#include <gtest/gtest.h>
#include <limits>

#include <filesystem>
#include <fstream>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/World.h"

namespace {

std::string story; // what the callbacks told, in order

struct Teller : Component {
    std::string word;
    // A Ref turns null once its target is destroyed, so it can be tested where a plain pointer
    // would dangle.
    Ref<SceneObject> friendObject;
    Ref<Teller> friendTeller;
    std::vector<Vec3> points;
    Color color{0};
    std::string heard;

    // Lists what XML attributes may set and which operation can be called by name. A member left
    // out, such as heard, is an unknown field to the reader.
    static void describe(Describe& d) {
        d.field("word", &Teller::word)
            .field("friendObject", &Teller::friendObject)
            .field("friendTeller", &Teller::friendTeller)
            .field("points", &Teller::points)
            .field("color", &Teller::color)
            .handler("OnClick", &Teller::OnClick);
    }
    void OnClick(SceneObject* pressed) { heard = pressed ? pressed->name : "nobody"; }
    void tell(const char* what) { story += word + what + " "; }
    void created() override { tell(".created"); }
    void onEnabled() override { tell(".on"); }
    void started() override { tell(".started"); }
    void frame() override { tell(".frame"); }
    void onDisabled() override { tell(".off"); }
    void destroyed() override { tell(".destroyed"); }

    // In frames of 0.02 s this tells "a " at once, "b c " in the next frame and "d e " when the
    // 0.05 s are over. inner() starts within the same frame, and count() goes on in the frame in
    // which inner() ends.
    Task count() {
        story += "a ";
        co_await nextFrame();
        story += "b ";
        co_await inner();
        story += "e ";
    }
    Task inner() {
        story += "c ";
        co_await seconds(0.05f);
        story += "d ";
    }
    Task failing() {
        co_await failingInner();
        story += "never ";
    }
    // Throws only after a wait, so the exception comes up inside a frame and has to pass through
    // failing(), which never gets to its last line.
    Task failingInner() {
        co_await nextFrame();
        throw std::runtime_error("on purpose");
    }
};
REGISTER_COMPONENT(Teller);

std::string told() { return std::exchange(story, {}); }

// Resource files for one test.
struct Files {
    // The process id keeps test programs that run at the same time out of each other's folder.
    std::filesystem::path root = std::filesystem::temp_directory_path() / ("racer_scene_" + std::to_string(getpid()));
    Files(std::initializer_list<std::pair<const char*, const char*>> files) {
        for (auto [path, text] : files) {
            std::filesystem::create_directories((root / path).parent_path());
            std::ofstream(root / path) << text;
        }
        Resources::mountFolder(root.string());
    }
    // The folder vanishes with this object, so a test has to keep it until its last read.
    ~Files() { std::filesystem::remove_all(root); }
};

} // namespace

TEST(SceneObject, CallbacksComeInOrder) {
    auto* parent = SceneObject::create("parent");
    parent->setActive(false);
    auto* child = SceneObject::create("child", parent);
    auto* t = child->add<Teller>();
    t->word = "t";
    EXPECT_EQ(told(), ""); // nothing before the object is active
    t->setEnabled(false);
    parent->setActive(true);
    EXPECT_EQ(told(), "t.created "); // also on a switched-off component
    t->setEnabled(true);
    Engine::frame(0.02);
    // started waits for the first frame in which the component is on, and frame follows in that
    // same one. After the object was off and on again, only on is repeated.
    EXPECT_EQ(told(), "t.on t.started t.frame ");
    parent->setActive(false);
    Engine::frame(0.02);
    parent->setActive(true);
    Engine::frame(0.02);
    EXPECT_EQ(told(), "t.off t.on t.frame ");
    Ref<Teller> held = t;
    destroy(parent);
    EXPECT_TRUE(held); // until the end of the frame
    Engine::frame(0.02);
    // destroy() leaves the object one more turn: its frame callback still runs before off and
    // destroyed.
    EXPECT_EQ(told(), "t.frame t.off t.destroyed ");
    EXPECT_FALSE(held);
}

TEST(SceneObject, DestroyNowIsNullForEverybodyEvenFromItsOwnCallback) {
    struct Suicidal : Component {
        // The object is active, so created() runs inside add(). The object is gone before add()
        // returns, and its result must not be used.
        void created() override { destroyNow(object()); }
        void started() override { story += "started "; }
    };
    auto* object = SceneObject::create("o");
    Ref<SceneObject> held = object;
    object->add<Suicidal>();
    EXPECT_FALSE(held);
    Engine::frame(0.02);
    EXPECT_EQ(told(), "");
    EXPECT_EQ(World::find("o"), nullptr);
}

TEST(SceneObject, PlacesFollowParents) {
    auto* car = SceneObject::create("car");
    car->setPosition({10, 0, 5});
    car->setEuler({0, 90, 0});
    auto* wheel = SceneObject::create("wheel", car);
    wheel->setLocalPosition({0, 0, 2});
    EXPECT_NEAR(glm::distance(wheel->position(), Vec3(12, 0, 5)), 0, 1e-5f); // yaw +90 turns z to x
    wheel->setParent(nullptr);
    // Leaving the parent keeps place and direction in the world.
    EXPECT_NEAR(glm::distance(wheel->position(), Vec3(12, 0, 5)), 0, 1e-5f);
    EXPECT_NEAR(wheel->euler().y, 90, 1e-3f);
    wheel->setParent(car, false);
    EXPECT_NEAR(glm::distance(car->toLocal(wheel->position()), wheel->localPosition()), 0, 1e-4f);
}

TEST(Tasks, RunOverFramesAndEndWithTheirObject) {
    auto* object = SceneObject::create("o");
    auto* t = object->add<Teller>();
    t->setEnabled(false); // a switched-off component keeps its tasks
    told();
    // run() carries the task to its first wait at once, before any frame.
    TaskHandle task = t->run(t->count());
    EXPECT_EQ(told(), "a ");
    Engine::frame(0.02);
    EXPECT_EQ(told(), "b c ");
    for (int i = 0; i < 3; ++i) Engine::frame(0.02);
    EXPECT_EQ(told(), "d e ");
    EXPECT_FALSE(task.isRunning());

    TaskHandle failing = t->run(t->failing());
    // The exception ends the task but does not come out of Engine::frame.
    Engine::frame(0.02);
    EXPECT_FALSE(failing.isRunning());

    task = t->run(t->count());
    // Switching the object off ends its tasks for good; switching it on again does not revive
    // them, so no "b " follows.
    object->setActive(false);
    object->setActive(true);
    Engine::frame(0.02);
    EXPECT_EQ(told(), "a ");
    EXPECT_FALSE(task.isRunning());
}

TEST(Tasks, AfterAWhileAPartsOperationIsCalledLikeOnesOwn) {
    struct Bell {
        int rung = 0;
        void ring() { ++rung; }
    };
    // ring() comes from Bell, a base that is no Component, so after() has to accept the members of
    // such a base too.
    struct Door : Component, Bell {
        bool isOpen = false;
        void open() { isOpen = true; }
    };
    auto* door = SceneObject::create("o")->add<Door>();
    door->after(0.05f, &Door::open);
    door->after(0.05f, &Door::ring);
    Engine::frame(0.02);
    EXPECT_FALSE(door->isOpen || door->rung);
    for (int i = 0; i < 3; ++i) Engine::frame(0.02);
    EXPECT_TRUE(door->isOpen);
    EXPECT_EQ(door->rung, 1);
}

TEST(Clock, StandsStillAtScaleZeroAndStepsByTime) {
    // Static because a local class cannot use the ordinary local variables of the function around
    // it.
    static int steps;
    struct Counter : Component {
        void physicsStep() override { ++steps; }
    };
    SceneObject::create("o")->add<Counter>();
    for (int i = 0; i < 50; ++i) Engine::frame(0.02);
    EXPECT_EQ(steps, 50);
    Clock::setScale(0.1f);
    steps = 0;
    for (int i = 0; i < 50; ++i) Engine::frame(0.02);
    // Fifty frames of 0.02 s at a tenth of the speed make 0.1 s, which is five steps; rounding may
    // shift one in or out.
    EXPECT_NEAR(steps, 5, 1);
    Clock::setScale(0);
    steps = 0;
    for (int i = 0; i < 50; ++i) Engine::frame(0.02);
    EXPECT_EQ(steps, 0);
    EXPECT_EQ(Clock::delta(), 0);
    EXPECT_FLOAT_EQ(Clock::unscaledDelta(), 0.02f);
}

TEST(Templates, AreReadWithReferencesAndPieces) {
    // "box.small" means the object small in Pieces/box.xml. Its ${label|none} is filled from
    // label="hi" at the place of use, with none as the fallback.
    Files files({{"Pieces/box.xml",
                  R"(<pieces><object name="small"><Teller word="${label|none}"/><object name="In"/></object></pieces>)"},
                 {"T.xml", R"(<object name="T" pos="1 2 3">
                       <Teller word="t" friendObject="A/B" friendTeller="Box" points="1 2 3; 4 5 6" color="#ff0000"/>
                       <object name="A"><object name="B"/></object>
                       <object use="box.small" name="Box" label="hi"><object name="In"><Teller word="in" enabled="false"/></object></object>
                     </object>)"}});
    SceneObject* original = Resources::loadTemplate("T");
    ASSERT_TRUE(original);
    EXPECT_EQ(told(), ""); // a template never comes to life
    SceneObject* copy = clone(original);
    auto* t = copy->get<Teller>();
    EXPECT_EQ(t->friendObject.get(), copy->child("A/B")); // the copy's own, not the original's
    ASSERT_TRUE(t->friendTeller);
    EXPECT_EQ(t->friendTeller->word, "hi");
    EXPECT_EQ(t->friendTeller->object(), copy->child("Box"));
    EXPECT_EQ(t->points, (std::vector<Vec3>{{1, 2, 3}, {4, 5, 6}}));
    EXPECT_EQ(t->color, Color(1, 0, 0, 1));
    EXPECT_EQ(copy->localPosition(), Vec3(1, 2, 3));
    // The object In written at the place of use joins the piece's own In and does not become a
    // second child.
    EXPECT_EQ(copy->child("Box")->childCount(), 1);
    EXPECT_TRUE(copy->call("OnClick", copy->child("A")));
    EXPECT_EQ(t->heard, "A");
    // clone() alone brings this about, without a frame. All three are created, in the order of the
    // tree, before the first is switched on; the disabled one gets created but no on.
    EXPECT_EQ(told(), "t.created hi.created in.created t.on hi.on ");
}

TEST(Templates, FaultsNameFileAndLine) {
    struct {
        const char *xml, *message;
    } cases[] = {
        {"<object>\n<Teller\n wrod='x'/></object>", "F0.xml:2: unknown field 'wrod' of Teller; known: word"},
        {"<object>\n<Nothing/></object>", "F1.xml:2: there is no component 'Nothing'"},
        {"<object>\n\n<Teller friendObject='Gone'/></object>", "F2.xml:3: 'friendObject' names 'Gone', which is not there"},
        {"<object pos='1 x 3'/>", "F3.xml:1: 'x' of 'pos' is no number"},
        {"<object>\n<open></object>", "F4.xml:2"},
        {"<object>\n<object use='one.dot' at='x 0 0'/></object>", "F5.xml:2: 'x' of 'pos' is no number"}, // not in the piece
        {"<object>\n<object use='one.dot'/></object>", "F6.xml:2: the piece 'one.dot' needs 'at'"},
        {"<object>\n<object use='F7'/></object>", "F7.xml:2: objects lie in one another without end"},
        {"<object use='F8'/>", "F8.xml:1: objects lie in one another without end"},
    };
    // The place in the list makes the file name, and the messages above contain it, so a case put
    // in the middle shifts the names of those after it.
    int i = 0;
    for (auto& c : cases) {
        std::string name = "F" + std::to_string(i++);
        // The piece has its pos on the third line. A message that gave the piece's place and not
        // that of its user would therefore be noticed.
        Files files(
            {{(name + ".xml").c_str(), c.xml}, {"Pieces/one.xml", "<pieces><object name='dot'\n\n pos='${at}'/></pieces>"}});
        try {
            Resources::loadTemplate(name);
            ADD_FAILURE() << name << " was accepted";
        } catch (const DataError& error) {
            EXPECT_NE(std::string(error.what()).find(c.message), std::string::npos) << error.what();
        }
    }
}

TEST(Scenes, TheOldOneIsGoneBeforeTheNewOneComes) {
    Files files({{"Scenes/One.xml",
                  "<scene><object name='a'><Teller word='a'/></object><object name='b'><Teller word='b'/></object></scene>"},
                 {"Scenes/Two.xml", "<scene><object name='c'><Teller word='c'/></object></scene>"}});
    // Ends what earlier tests left in the world, whose callbacks would otherwise mix into the
    // story.
    Engine::shutDown();
    told();
    auto* kept = SceneObject::create("kept");
    kept->keepAcrossScenes();
    World::load("One");
    // load() only asks for the scene; this frame makes it. Both objects are created before either
    // is switched on, so onEnabled may rely on its neighbours.
    Engine::frame(0.02);
    EXPECT_EQ(told(), "a.created b.created a.on b.on ");
    Engine::frame(0.02);
    told();
    auto loading = World::loadAsync("Two");
    EXPECT_FALSE(loading->done);
    while (!loading->done) Engine::frame(0.02);
    std::string s = told();
    // The old objects may have had frames while the new scene was loading, so only the end of the
    // story is fixed.
    EXPECT_TRUE(s.ends_with("a.off a.destroyed b.off b.destroyed c.created c.on ")) << s;
    EXPECT_EQ(World::sceneName(), "Two");
    EXPECT_TRUE(World::find("kept"));
    EXPECT_FALSE(World::hasScene("Three"));
}

TEST(Scenes, OneThatIsMadeOverSeveralFramesLeavesTheOldOneAliveUntilItIsWhole) {
    Files files({{"Scenes/Old.xml", "<scene><object name='old'><Teller word='old'/></object></scene>"},
                 {"Scenes/New.xml", "<scene><object name='a'><Teller word='a'/></object><object name='b'/></scene>"}});
    Engine::shutDown();
    World::load("Old");
    Engine::frame(0.02);
    told();
    Engine::spreadLoading(0); // one step a frame
    World::loadAsync("New");
    for (int i = 0; i < 3; ++i) Engine::frame(0.02);
    // After three frames New is still being made, and neither its objects nor its callbacks may
    // show.
    EXPECT_TRUE(World::find("old") && !World::find("a"));
    World::loadAsync("Old"); // overtakes it: nobody hears of the first
    auto loading = World::loadAsync("New");
    int frames = 0;
    for (; !loading->done && frames < 50; ++frames) Engine::frame(0.02);
    EXPECT_GT(frames, 4);
    EXPECT_TRUE(told().ends_with("old.off old.destroyed a.created a.on "));
    World::loadAsync("Old");
    for (int i = 0; i < 3; ++i) Engine::frame(0.02);
    // The half-made scene must go too: the frame after this may not bring it or anything else into
    // the world.
    Engine::shutDown(); // in the midst of it
    Engine::frame(0.02);
    EXPECT_TRUE(World::roots().empty());
    // The setting outlasts the test. With no limit, later tests again get a scene within one
    // frame.
    Engine::spreadLoading(std::numeric_limits<double>::infinity());
}

TEST(Scenes, AnExpectedOneIsMadeAheadAndOutlastsTheSceneBetween) {
    Files files({{"Scenes/Between.xml", "<scene><object name='between'/></scene>"},
                 {"Scenes/Other.xml", "<scene><object name='other'/></scene>"},
                 {"Scenes/New.xml", "<scene><object name='a'><Teller word='a'/></object><object name='b'/></scene>"}});
    Engine::spreadLoading(0); // one step a frame
    // Announces one scene, allows some frames for making it ahead, goes through Between and then
    // counts the frames until the scene really asked for is there.
    auto framesTo = [](const char* scene, const char* expected, int ahead) {
        World::expect(expected);
        for (int i = 0; i < ahead; ++i) Engine::frame(0.02);
        World::load("Between");
        Engine::frame(0.02);
        EXPECT_TRUE(World::find("between") && !World::find("a"));
        told();
        int frames = 0;
        for (auto loading = World::loadAsync(scene); !loading->done && frames < 50; ++frames) Engine::frame(0.02);
        return frames;
    };
    // The measure for the rest: nothing useful is made ahead, and announcing a scene that does not
    // exist does no harm.
    const int unexpected = framesTo("New", "Missing", 20);
    EXPECT_EQ(framesTo("New", "New", 3), unexpected - 2) << "half made";
    // With the whole scene ready, one frame is enough to put it in place.
    EXPECT_EQ(framesTo("New", "New", 20), 1);
    EXPECT_EQ(told(), "a.created a.on ");
    framesTo("Other", "New", 20); // it comes otherwise
    EXPECT_TRUE(World::find("other") && !World::find("a"));
    // The scene made ahead in vain is dropped without a single callback.
    EXPECT_EQ(told(), "");
    Engine::spreadLoading(std::numeric_limits<double>::infinity());
}

TEST(Scenes, AButtonWhoseOperationNobodyHasIsAFaultWithFileAndLine) {
    Files files({{"Scenes/Typo.xml", "<scene>\n<object><Button onClick='OnClik'/></object></scene>"}});
    World::load("Typo");
    try {
        // The fault comes up in the frame that makes the scene, which is why load() stands outside
        // the try.
        Engine::frame(0.02);
        ADD_FAILURE() << "accepted";
    } catch (const DataError& error) {
        EXPECT_NE(std::string(error.what()).find("Typo.xml:2: nobody above has the operation 'OnClik'"), std::string::npos)
            << error.what();
    }
}

TEST(SceneObject, DestroyedComesOnceAlsoWhenACallbackDestroysAgain) {
    struct Again : Component {
        void onDisabled() override {
            story += "off ";
            destroyNow(object());
        }
        void destroyed() override {
            story += "destroyed ";
            destroyNow(object());
        }
    };
    auto* object = SceneObject::create("o");
    object->add<Again>();
    object->add<Teller>()->word = "t";
    Ref<SceneObject> held = object;
    told();
    // onDisabled destroys the object while setActive is still at work on it, and destroyed() does
    // so once more. Neither may repeat a callback or cost the second component its own.
    object->setActive(false);
    EXPECT_EQ(told(), "off t.off destroyed t.destroyed ");
    EXPECT_FALSE(held);
    Engine::frame(0.02);
}

TEST(SceneObject, BrokenDataThatACallbackReadsEndsTheGameWithFileAndLine) {
    Files files{{"Lamps/broken.xml", "<object name='a'>\n<Teller wrod='x'/></object>"}};
    struct Reader : Component {
        // A DataError passes out of Engine::frame, whereas the runtime_error of a failing task
        // ends just that task.
        void frame() override { Resources::loadTemplate("Lamps/broken"); }
    };
    SceneObject::create("reader")->add<Reader>();
    try {
        Engine::frame(0.02);
        FAIL() << "the game went on";
    } catch (const DataError& error) {
        EXPECT_NE(std::string(error.what()).find("Lamps/broken.xml:2: unknown field 'wrod'"), std::string::npos) << error.what();
    }
}

TEST(Resources, ReadInTheBackgroundTheyComeInALaterFrameAndAnAbsentOneIsNone) {
    Files files{{"Runs/one.txt", "1:23"}};
    // One file that exists, one that does not, and one path that leads out of the folder. The last
    // two finish as well, with null bytes and no exception.
    auto run = Resources::readAsync("Runs/one.txt"), absent = Resources::readAsync("Runs/two.txt"),
         outside = Resources::readAsync("../one.txt");
    int told = 0;
    // May be set after the call, since a request is not finished before a later frame. This told
    // is a counter and hides the function of that name.
    run->completed = [&] { ++told; };
    EXPECT_FALSE(run->done);
    Engine::frame(0.02);
    Engine::frame(0.02);
    ASSERT_TRUE(run->done && absent->done && outside->done);
    EXPECT_EQ(run->bytes->text(), "1:23");
    EXPECT_FALSE(absent->bytes || outside->bytes);
    EXPECT_EQ(told, 1);
}
