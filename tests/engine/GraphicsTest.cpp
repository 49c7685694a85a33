/*
 * Stages small scenes and judges the engine by the list of draws that reaches a recording
 * renderer. The scene tests build objects, play a frame, and then read the recorded views, one for
 * each enabled camera. Material tests mostly question the material itself, or the error that
 * loading its file raises. The input test at the end does without the renderer: it queues events
 * and looks at the state after the following frames.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "engine/World.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/Renderer.h"
#include "testkit/Paths.h"
#include "testkit/StreetScene.h"

namespace {

// The renderer in use is global, so the destructor takes the recorder out again. The screen size
// matters to the tests below: its middle, 400 by 200, is where a point straight ahead must land.
struct Graphics : testing::Test {
    std::shared_ptr<RecordingRenderer> renderer = std::make_shared<RecordingRenderer>();
    Graphics() {
        Resources::mountFolder(dataFolder());
        Screen::setSize(800, 400);
        Renderer::use(renderer);
    }
    ~Graphics() override { Renderer::use(nullptr); }

    // The mesh reaches half a unit to each side of its origin, so the given position is the cube's
    // centre.
    static MeshRenderer* cube(const char* name, Vec3 at, const char* shader = "lit") {
        auto* object = SceneObject::create(name);
        object->setPosition(at);
        auto* drawn = object->add<MeshRenderer>();
        drawn->mesh = Mesh::create(street::box(Vec3(-0.5f), Vec3(0.5f)));
        drawn->materials = {Material::create(shader)};
        return drawn;
    }
    static Camera* camera(const char* name, float order = 0) {
        auto* made = SceneObject::create(name)->add<Camera>();
        made->order = order;
        return made;
    }
    // A space follows each name, the last one too, so expected strings end in a space. A draw
    // without a renderer shows as "?", and a view that was not recorded makes at() throw.
    std::string drawn(std::size_t view = 0) const { // names in order of drawing
        std::string names;
        for (const DrawItem& item : renderer->views.at(view).draws)
            names += (item.renderer ? item.renderer->object()->name : "?") + " ";
        return names;
    }
};

} // namespace

// The camera with order 5 is created first but must come second, which shows that order decides
// and not creation.
TEST_F(Graphics, CamerasDrawWhatTheySeeInOrder) {
    Layers::define(8, "Vehicle");
    Camera* second = camera("Second", 5);
    second->layers.bits = Layers::mask("Vehicle");
    camera("First");
    cube("Near", {0, 0, 5});
    cube("Far", {0, 0, 50});
    // Glass is nearest at 3 and still comes last, because it is blended over what is already
    // there. The solid cubes go by distance: 5, 10, 50.
    cube("Glass", {0, 0, 3}, "glass");
    cube("Behind", {0, 0, -5});
    // In front of the camera by depth but 40 to the side, so outside its view.
    cube("Beside", {40, 0, 5});
    // Two ways to vanish: the whole object is inactive here, while the next line switches off just
    // the renderer.
    cube("Hidden", {0, 0, 6})->object()->setActive(false);
    cube("SwitchedOff", {0, 0, 6})->setEnabled(false);
    MeshRenderer* car = cube("Car", {0, 0, 10});
    car->object()->setLayer(8);
    Engine::frame(0.02);
    ASSERT_EQ(renderer->views.size(), 2u);
    EXPECT_EQ(renderer->views[0].camera, "First");
    EXPECT_EQ(drawn(0), "Near Car Far Glass "); // solid ones front to back, then the blended one
    EXPECT_EQ(drawn(1), "Car ");
    EXPECT_TRUE(car->wasVisible());

    second->setEnabled(false);
    car->farMesh = Mesh::create(street::ball(0.5f, 3));
    car->farDistance = 20;
    car->hideDistance = 60;
    // With limits of 20 and 60, distance 10 shows the full mesh, 40 the far one and 90 none at
    // all.
    const std::pair<float, const Mesh*> steps[] = {{10, car->mesh.get()}, {40, car->farMesh.get()}, {90, nullptr}};
    for (auto [distance, mesh] : steps) {
        car->object()->setPosition({0, 0, distance});
        Engine::frame(0.02);
        ASSERT_EQ(renderer->views.size(), 1u);
        // A car that is not drawn has no item here, which the next line turns into a null mesh to
        // match the last step.
        const DrawItem* item = renderer->views[0].find("Car");
        EXPECT_EQ(item ? item->mesh.get() : nullptr, mesh) << distance;
    }

    // Two parts near by; the only one far away wears the last material, and a layer above them stays one.
    MeshData parts = car->mesh->data;
    parts.parts = {{"", 0, 3}, {"", 3, 3}};
    car->mesh = Mesh::create(parts);
    const auto trim = Material::create("lit"), paint = Material::create("lit"), layer = Material::create("lit");
    // Two parts take the first two materials, so the third is a layer over them. At 40 the car is
    // past farDistance, and its far mesh must wear paint, the last material that belongs to a
    // part, with the layer on top; trim is not drawn.
    car->setMaterials({trim, paint, layer});
    car->object()->setPosition({0, 0, 40});
    Engine::frame(0.02);
    std::vector<const Material*> worn;
    for (const DrawItem& item : renderer->views[0].draws)
        if (item.renderer == car) worn.push_back(item.material.get());
    EXPECT_EQ(worn, (std::vector<const Material*>{paint.get(), layer.get()}));
}

TEST_F(Graphics, WorldAndScreenPointsAgree) {
    Camera* c = camera("C");
    c->object()->setPosition({10, 2, 3});
    c->object()->setEuler({0, 90, 0}); // looks along +x; its right is -z
    // The point lies 10 ahead of the camera, so it lands mid-screen, and the third value is that
    // depth in world units.
    EXPECT_NEAR(glm::distance(c->worldToScreen({20, 2, 3}), Vec3(400, 200, 10)), 0, 1e-3f);
    EXPECT_GT(c->worldToScreen({20, 2, 1}).x, 400.0f);
    EXPECT_GT(c->worldToScreen({20, 3, 3}).y, 200.0f); // upwards
    EXPECT_LT(c->worldToScreen({0, 2, 3}).z, 0.0f);    // behind
    // The way there and back must hold for both sizes, on the full screen and in a part of it. The
    // second viewport covers 400 to 720 across and 100 to 300 in height, so a conversion that
    // forgot the viewport's offset or scale would miss.
    for (float size : {0.0f, 7.0f})
        for (Rect viewport : {Rect{0, 0, 1, 1}, Rect{0.5f, 0.25f, 0.4f, 0.5f}}) {
            c->orthographicSize = size;
            c->viewport = viewport;
            Vec3 point(25, 4, 1), screen = c->worldToScreen(point);
            // The screen point still carries its depth, without which one pixel would stand for a
            // whole line of world points.
            EXPECT_NEAR(glm::distance(c->screenToWorld(screen), point), 0, 1e-3f);
            // The ray gets the pixel without a depth. Going along it by the distance from its
            // origin to the point arrives there only if the ray passes through the point and its
            // direction has length one.
            Ray ray = c->screenToRay({screen.x, screen.y});
            EXPECT_NEAR(glm::distance(ray.origin + ray.direction * glm::distance(ray.origin, point), point), 0, 1e-2f);
        }
}

// A car that brakes or climbs tilts its shadow's card into the road.
TEST_F(Graphics, ShadowsStayInSight) {
    Camera* view = camera("View");
    view->object()->setPosition({0, 2, -6});
    for (float pitch : {-1.5f, 1.5f}) {
        auto* car = SceneObject::create("Car");
        car->setEuler({pitch, 0, 0});
        car->add<ProjectedShadow>();
        // Draws straight away, without playing a whole frame of the engine.
        Renderer::drawFrame();
        ASSERT_EQ(renderer->views.at(0).draws.size(), 1u);
        // Strictly above zero: a corner at or below the road's height would be lost in the road.
        // Tilting both ways puts either end of the card at risk.
        for (const auto& corner : renderer->views[0].draws[0].mesh->data.positions) EXPECT_GT(corner.y, 0) << pitch;
        // The car must be gone before the next pitch, or its shadow would be a second draw and
        // break the count of one.
        destroyNow(car);
    }
}

TEST_F(Graphics, MaterialsKnowTheirProperties) {
    auto material = Material::create("paint");
    ASSERT_TRUE(material);
    // An unknown shader gives a null material, so callers have to check what they get.
    EXPECT_FALSE(Material::create("no such shader"));
    EXPECT_TRUE(material->has("_Color0"));
    EXPECT_FALSE(material->has("_TintColor"));
    material->setFloat("_TintColor", 1); // ignored
    // Reading a property the shader lacks gives zero, also after an attempt to set it.
    EXPECT_EQ(material->getFloat("_TintColor"), 0);
    EXPECT_GT(material->getFloat("_Glossiness"), 0.5f); // the shader's default
    material->setFloat("_Glossiness", 0.25f);
    EXPECT_EQ(material->getFloat("_Glossiness"), 0.25f);
    // A refused shader is reported by the result. A successful change brings the new shader's
    // properties, so _TintColor exists from then on.
    EXPECT_FALSE(material->setShader("no such shader"));
    EXPECT_TRUE(material->setShader("ghost"));
    EXPECT_TRUE(material->has("_TintColor"));

    // A renderer's own copy leaves the shared one alone.
    MeshRenderer *a = cube("A", {0, 0, 5}), *b = cube("B", {0, 0, 6});
    // Both renderers now share one material.
    b->materials = a->materials;
    // The first call to material() gives A a copy of its own, and later calls return that same
    // copy. B keeps the shared one, which is still white.
    a->material()->setColor({1, 0, 0, 1});
    EXPECT_EQ(a->material(), a->material());
    EXPECT_EQ(b->sharedMaterial()->color(), Color(1));
    camera("C");
    Engine::frame(0.02);
    // The draw must carry the private copy, not the shared material it was made from.
    EXPECT_EQ(renderer->views[0].find("A")->material->color(), Color(1, 0, 0, 1));
}

TEST_F(Graphics, MaterialFilesNameTheirFaults) {
    // The process id keeps test runs that happen side by side out of each other's folder.
    std::filesystem::path folder = std::filesystem::temp_directory_path() / ("racer_material_" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    Resources::mountFolder(folder.string());
    // The stream is a temporary, so the file is flushed and closed before the call returns and can
    // be loaded at once.
    auto write = [&](const char* text) { std::ofstream(folder / "m.mat") << text; };
    write(R"({"shader": "paint", "color": [0.5, 0, 0, 1], "smoothness": 0.8})");
    auto good = Material::load("m");
    EXPECT_EQ(good->getColor("_Color0"), Color(0.5f, 0, 0, 1));
    EXPECT_EQ(good->getFloat("_Glossiness"), 0.8f);
    for (auto [text, fault] : {std::pair("{\n\"shader\": \"tin\"}", "m.mat:2: there is no shader 'tin'"),
                               std::pair("{\"shine\": 1}", "m.mat:1: the shader 'lit' has no 'shine'"),
                               std::pair("{\"texture\": \"Nowhere\"}", "there is no picture 'Nowhere'")}) {
        write(text);
        try {
            Material::load("m");
            // Reached only when load() accepts a broken file.
            ADD_FAILURE() << text;
        } catch (const DataError& error) {
            EXPECT_NE(std::string(error.what()).find(fault), std::string::npos) << error.what();
        }
    }
    // A file that is not there is no fault: the result is null and nothing is thrown.
    EXPECT_EQ(Material::load("missing"), nullptr);
    std::filesystem::remove_all(folder);
}

TEST_F(Graphics, ParticlesComeAndGo) {
    Camera* c = camera("C");
    auto* smoke = SceneObject::create("Smoke")->add<ParticleSystem>();
    smoke->object()->setPosition({0, 0, 5});
    smoke->looping = false;
    smoke->duration = 0.5f;
    smoke->rate = 100;
    smoke->lifetime = {0.2f, 0.3f};
    // Twenty frames make 0.4 seconds, still inside the duration of 0.5 and longer than the longest
    // life of 0.3, so births and deaths are in balance: 100 x 0.25 = 25.
    for (int i = 0; i < 20; ++i) Engine::frame(0.02);
    EXPECT_NEAR(smoke->count(), 25, 8); // rate x mean lifetime
    ASSERT_EQ(renderer->views[0].draws.size(), 1u);
    // The camera stops seeing the smoke, yet the system must go on ageing unseen.
    c->layers.bits = 2;
    for (int i = 0; i < 10; ++i) Engine::frame(0.02);
    EXPECT_TRUE(renderer->views[0].draws.empty());
    // At 0.6 seconds nothing new is born, but a particle born just before 0.5 lives until 0.7 at
    // least. Playing and being alive therefore differ here.
    EXPECT_FALSE(smoke->isPlaying());
    EXPECT_TRUE(smoke->isAlive());
    for (int i = 0; i < 20; ++i) Engine::frame(0.02);
    // At 1.0 second even the last particle is dead, since 0.5 + 0.3 = 0.8.
    EXPECT_FALSE(smoke->isAlive());
    smoke->play();
    EXPECT_TRUE(smoke->isPlaying());
}

TEST(Input, PressAndReleaseBetweenTwoFramesBothCount) {
    using Kind = InputEvent::Kind;
    Input::push({.kind = Kind::KeyDown, .key = Key::Space});
    Input::push({.kind = Kind::KeyUp, .key = Key::Space});
    Input::push({.kind = Kind::PointerDown, .position = {10, 20}});
    Input::push({.kind = Kind::PointerMove, .position = {15, 20}});
    Input::push({.kind = Kind::PointerDown, .pointer = 1, .position = {100, 20}});
    // Pushed events wait in a queue until a frame takes them in.
    EXPECT_FALSE(Input::wasPressed(Key::Space)); // only from the next frame on
    Engine::frame(0.02);
    EXPECT_TRUE(Input::wasPressed(Key::Space));
    EXPECT_TRUE(Input::wasReleased(Key::Space));
    EXPECT_FALSE(Input::isHeld(Key::Space));
    ASSERT_EQ(Input::touches().size(), 2u);
    // Down and move fall into one frame: the touch still counts as begun, and its movement is
    // already 15 - 10 = 5.
    EXPECT_EQ(Input::touches()[0].phase, Touch::Phase::Began);
    EXPECT_EQ(Input::touches()[0].movement, Vec2(5, 0));
    EXPECT_EQ(Input::touches()[1].id, 1);
    Input::releaseAll(); // the window lost the focus
    Engine::frame(0.02);
    // Touches cut off this way are reported as canceled for one frame, so that their users can let
    // go, and are gone in the frame after.
    EXPECT_EQ(Input::touches()[0].phase, Touch::Phase::Canceled);
    EXPECT_FALSE(Input::mouseHeld());
    Engine::frame(0.02);
    EXPECT_FALSE(Input::anyTouch());
    EXPECT_FALSE(Input::wasReleased(Key::Space));
}
