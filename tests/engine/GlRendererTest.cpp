// Draws small scenes offscreen and looks at the pixels.

#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/DataNode.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/desktop/GlRenderer.h"
#include "engine/desktop/Window.h"
#include "engine/graphics/Png.h"
#include "engine/graphics/Renderer.h"
#include "engine/io/Resources.h"
#include "engine/ui/Ui.h"
#include "engine/ui/WorldCover.h"
#include "testkit/Paths.h"
#include "testkit/StreetScene.h"

namespace {

// Gives each test a hidden window of 200 by 100 with its own renderer. A test builds a scene with
// put and camera, calls draw, and asks at for the colour of single pixels.
struct GlDrawing : testing::Test {
    std::unique_ptr<Window> window;
    std::shared_ptr<GlRenderer> renderer;
    std::vector<std::uint8_t> image;

    GlDrawing() {
        Resources::mountFolder(dataFolder());
        open();
    }
    void open() {
        // The old renderer goes before the window it draws into, and the new window is there
        // before its renderer. Turning this round would leave a renderer without the window it
        // works in.
        Renderer::use(nullptr);
        renderer = nullptr;
        window = nullptr;
        window = std::make_unique<Window>(Window::Options{.title = "test", .width = 200, .height = 100, .hidden = true});
        renderer = std::make_shared<GlRenderer>();
        Renderer::use(renderer);
    }
    // The scene is shut down while the renderer is still in use. The interface drawer is cleared
    // because it may refer to a test's local batch and must not reach the next test. After that
    // the members go in reverse order, the renderer before the window.
    ~GlDrawing() override {
        Engine::shutDown();
        Renderer::setInterfaceDrawer(nullptr);
        Renderer::use(nullptr);
    }
    void draw() {
        Engine::frame(0.02);
        image = renderer->pixels();
    }
    // The nearest of the colours that the scenes use, by letter.
    char at(int x, int y, const std::vector<std::uint8_t>& pixels, int width = 200) const {
        // Four bytes a pixel, and rows count from the bottom, so a larger y lies higher in the
        // picture.
        const std::uint8_t* p = &pixels[static_cast<std::size_t>((y * width + x) * 4)];
        // Each channel above half sets one bit: red 1, green 2, blue 4. Red with green is 3, the
        // 'y' in the row of letters; all three make 7, 'w'.
        char name = (p[0] > 128 ? 1 : 0) + (p[1] > 128 ? 2 : 0) + (p[2] > 128 ? 4 : 0);
        return "krgybmcw"[static_cast<int>(name)];
    }
    char at(int x, int y) const { return at(x, y, image); }

    static std::shared_ptr<Material> flat(Color color) {
        // An unlit material shows its colour as it is, so the letters do not depend on any light.
        auto material = Material::create("unlit");
        material->setColor(color);
        return material;
    }
    static SceneObject* put(MeshData mesh, Vec3 at, Color color) {
        auto* object = SceneObject::create();
        object->setPosition(at);
        auto* drawn = object->add<MeshRenderer>();
        drawn->mesh = Mesh::create(std::move(mesh));
        drawn->materials = {flat(color)};
        return object;
    }
    static Camera* camera() {
        auto* made = SceneObject::create("C")->add<Camera>();
        made->clear = Camera::Clear::Color;
        made->color = {0, 0, 0, 1};
        return made;
    }
};

MeshData triangle(bool clockwise) { // in the plane z = 0, seen from -z
    MeshData mesh;
    // Left, top, right is clockwise for a viewer who looks along +z, as the cameras here do; that
    // side is the front.
    mesh.positions = {{-1, -1, 0}, {0, 1, 0}, {1, -1, 0}};
    mesh.indices = clockwise ? std::vector<std::uint32_t>{0, 1, 2} : std::vector<std::uint32_t>{0, 2, 1};
    return mesh;
}

const Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1};

} // namespace

TEST_F(GlDrawing, SidesDepthAndFrontFaces) {
    camera();
    put(street::box(Vec3(-0.5f), Vec3(0.5f)), {3, 0, 6}, red);   // right
    put(street::box(Vec3(-0.5f), Vec3(0.5f)), {-3, 0, 6}, blue); // left
    put(street::box(Vec3(-0.5f), Vec3(0.5f)), {0, 2, 6}, green); // up
    put(street::box(Vec3(-1), Vec3(1)), {3, 0, 12}, green);      // hidden behind the red one in the middle
    draw();
    EXPECT_EQ(at(145, 50), 'r');
    EXPECT_EQ(at(55, 50), 'b');
    EXPECT_EQ(at(100, 80), 'g');
    EXPECT_EQ(at(100, 20), 'k');
    // Nothing that the first renderer had set up for these objects is left, so the second has to
    // take them over anew.
    open(); // the same things in a second window
    draw();
    EXPECT_EQ(at(145, 50), 'r');

    // Works on a copy of the list, since destroying an object takes it out of the roots while the
    // loop runs. The camera stays.
    for (SceneObject* object : std::vector<SceneObject*>(World::roots()))
        if (object->get<MeshRenderer>()) destroyNow(object);
    put(triangle(true), {-1.5f, 0, 4}, red);
    put(triangle(false), {1.5f, 0, 4}, red); // its back
    SceneObject* mirrored = put(triangle(true), {0, 0, 4}, blue);
    // A negative scale on one axis turns the corners round on the screen. A renderer that ignored
    // this would take the front for a back and leave the middle black.
    mirrored->setLocalScale({-0.5f, 0.5f, 0.5f}); // a mirrored object keeps its front
    draw();
    EXPECT_EQ(at(68, 45), 'r');
    EXPECT_EQ(at(132, 45), 'k');
    EXPECT_EQ(at(100, 48), 'b');
}

// Their pixels go when the renderer has them, and come back for those who read them and for a new window.
TEST_F(GlDrawing, StoredPicturesAreHeldOnce) {
    const std::string folder = testing::TempDir() + "pictures" + std::to_string(getpid());
    std::filesystem::create_directory(folder);
    std::vector<std::uint8_t> rgba; // red above, blue below
    // The first 1024 pixels are 16 of the 32 rows. A PNG stores its top row first, so red comes
    // out above.
    for (int i = 0; i < 64 * 32; ++i)
        rgba.insert(rgba.end(), {std::uint8_t(i < 1024 ? 255 : 0), 0, std::uint8_t(i < 1024 ? 0 : 255), 255});
    const std::vector<std::byte> png = encodePng(64, 32, rgba);
    std::ofstream(folder + "/flag.png")
        .write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size()));
    Resources::mountFolder(folder);
    const auto flag = Resources::load<Texture>("flag");
    ASSERT_TRUE(flag && flag->width == 64 && flag->height == 32);
    EXPECT_TRUE(flag->pixels.empty()) << "before anyone needs them";

    SceneObject* canvas = SceneObject::create("Canvas");
    canvas->add<Canvas>();
    SceneObject* shown = SceneObject::create("Flag", canvas);
    shown->add<RectTransform>()->setAnchor(UiAnchor::Stretch);
    shown->add<Image>()->sprite = Sprite::create(flag);
    // The second round begins with a new window, whose renderer has never had the picture, while
    // the pixels have already been let go.
    for (int window = 0; window < 2; ++window) {
        if (window) open();
        draw();
        EXPECT_EQ(at(100, 75), 'r');
        EXPECT_EQ(at(100, 25), 'b');
        EXPECT_TRUE(flag->pixels.empty());
    }
    // Scaling needs the pixels that were let go, so they have to be fetched again. In a picture
    // two wide, (0, 1) is the upper left pixel.
    EXPECT_EQ(at(0, 1, flag->scaled(2, 2)->pixels, 2), 'r');

    std::ofstream(folder + "/torn.png")
        .write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size() / 2));
    // Loading does not decode the picture, so half a file gets this far; the damage comes to light
    // in draw, and the message has to begin with the path of the file.
    shown->get<Image>()->sprite = Sprite::create(Resources::load<Texture>("torn"));
    try {
        draw();
        ADD_FAILURE() << "a damaged picture was drawn";
    } catch (const DataError& fault) {
        EXPECT_TRUE(std::string(fault.what()).starts_with(folder + "/torn.png: ")) << fault.what();
    }
    std::filesystem::remove_all(folder);
}

TEST_F(GlDrawing, SunLightsTheSideThatFacesIt) {
    Camera* c = camera();
    // With all three ambient colours at zero, the side turned away from the sun is truly black.
    SceneObject::create()->add<Environment>()->ambientSky = Color(0);
    Environment::current()->ambientEquator = Environment::current()->ambientGround = Color(0);
    auto* sun = SceneObject::create()->add<Light>();
    // The small part along z also points away from the camera, so light falls on the visible left
    // of the ball.
    sun->object()->setForward({1, 0, 0.3f}); // shines to the right: lights the left side
    sun->intensity = 3;
    SceneObject* ball = put(street::ball(1, 16), {0, 0, 4}, Color(1));
    // put gives an unlit material, which the sun would not change.
    ball->get<MeshRenderer>()->materials = {Material::create("lit")};
    for (bool scaled : {false, true}) { // also through the scaled, smoothed image of the world
        if (scaled) {
            // The world is now drawn at 160 by 80 and enlarged to the window, so the same points
            // must show the same things. Black and white also pass the gray filter unchanged.
            Screen::setResolution(160, 80);
            Screen::setAntiAliasing(2);
            c->object()->add<Grayscale>()->amount = 1;
        }
        draw();
        EXPECT_EQ(at(84, 50), 'w');
        EXPECT_EQ(at(117, 50), 'k');
        EXPECT_EQ(at(20, 50), 'k');
    }
}

TEST_F(GlDrawing, CamerasFillTexturesAndPartsOfTheWindow) {
    Camera* c = camera();
    c->color = {0, 0, 1, 1};
    // The right half and the lower half: x from 100 to 200, y from 0 to 50. Its middle is (150,
    // 25), so the raised box shows at (150, 40).
    c->viewport = {0.5f, 0, 0.5f, 0.5f};
    Camera* map = camera();
    map->color = {1, 1, 1, 0};
    // A camera with a target draws into that and not into the window, which is why the rest of the
    // window stays black.
    map->target = RenderTexture::create(40, 20);
    put(street::box(Vec3(-0.5f), Vec3(0.5f)), {0, 1.2f, 4}, red);
    draw();
    EXPECT_EQ(at(190, 5), 'b');
    EXPECT_EQ(at(190, 95), 'k');
    EXPECT_EQ(at(5, 5), 'k');
    EXPECT_EQ(at(150, 40), 'r'); // above the middle
    // The texture's pixels are not here until they are read back.
    ASSERT_TRUE(map->target->readBack());
    EXPECT_EQ(at(20, 16, map->target->pixels, 40), 'r');
    EXPECT_EQ(at(20, 3, map->target->pixels, 40), 'w');
    // The fourth byte is the alpha of the first pixel: the background is white but its alpha is 0.
    EXPECT_EQ(map->target->pixels[3], 0); // stays transparent
}

TEST_F(GlDrawing, BehindACoverTheWorldIsMadeReadyUnseen) {
    camera();
    // Wide enough to fill the view, so whatever the cover lets through would be red.
    put(street::box({-9, -9, 5}, {9, 9, 6}), Vec3(0), {1, 0, 0, 1});
    auto* canvas = SceneObject::create("Canvas");
    canvas->add<Canvas>();
    auto* cover = SceneObject::create("Cover", canvas);
    cover->add<RectTransform>()->setAnchor(UiAnchor::Stretch);
    cover->add<Image>()->color = Color(0, 0, 1, 1);
    cover->add<WorldCover>();
    draw();
    EXPECT_FALSE(WorldCover::isWorldReady());
    // The limit of 500 frames makes the test fail instead of hang if the world never gets ready.
    // Until then each frame may show only the cover.
    for (int i = 0; i < 500 && !WorldCover::isWorldReady(); ++i) {
        draw();
        ASSERT_EQ(at(100, 50), 'b') << "in frame " << i;
    }
    EXPECT_TRUE(WorldCover::isWorldReady());
    canvas->get<Canvas>()->setEnabled(false); // hidden, not gone
    draw();
    EXPECT_EQ(at(100, 50), 'r');
}

TEST_F(GlDrawing, ALargePictureComesAFrameLateUnlessItIsACovers) {
    const std::vector<std::byte> png = encodePng(1024, 512, std::vector<std::uint8_t>(1024 * 512 * 4, 255));
    SceneObject* canvas = SceneObject::create("Canvas");
    canvas->add<Canvas>();
    SceneObject* cover = SceneObject::create("Cover", canvas);
    cover->add<RectTransform>()->setAnchor(UiAnchor::Stretch);
    cover->add<Image>()->color = blue;
    cover->add<WorldCover>();
    SceneObject* card = SceneObject::create("Card", cover);
    card->add<RectTransform>();
    // Gives the image a new texture each time, since one already taken over could not come late
    // again. Returns the middle of the window in three frames, one letter each.
    auto framesWith = [&](Image* shown) {
        auto picture = std::make_shared<Texture>();
        picture->width = 1024, picture->height = 512;
        // No keeper goes with the bytes, so png has to live for as long as they may be decoded.
        picture->stored = std::make_shared<ResourceBytes>(ResourceBytes{png, nullptr, "white.png"});
        shown->sprite = Sprite::create(picture);
        std::string seen;
        for (int i = 0; i < 3; ++i) draw(), seen += at(100, 50);
        return seen;
    };
    draw();
    // In the first frame the card is missing and the blue cover shows through; from the second on
    // it is white.
    EXPECT_EQ(framesWith(card->add<Image>()), "bww");
    card->setActive(false);
    // The cover's image tints the white picture with its own blue, so 'b' in the very first frame
    // means that it did not wait.
    EXPECT_EQ(framesWith(cover->get<Image>()), "bbb");
}

TEST_F(GlDrawing, AGlowComesAndGoesWithWhatShines) {
    auto* bloom = camera()->object()->add<Bloom>();
    bloom->amount = 8, bloom->threshold = 0.5f;
    // The edge at x = 0 falls on the middle of the window, column 100. Whatever green is seen at
    // 104 can only be glow, and 195 is too far off for it.
    SceneObject* lamp = put(street::box({-9, -9, 5}, {0, 9, 5.1f}), Vec3(0), green); // the left half
    for (bool shines : {true, false, true}) {
        lamp->setActive(shines);
        // Many frames leave the glow time to settle after each switch. The third round checks that
        // it returns after having been gone.
        for (int frame = 0; frame < 40; ++frame) draw();
        EXPECT_EQ(at(104, 50), shines ? 'g' : 'k');
        EXPECT_EQ(at(195, 50), 'k');
    }
}

TEST_F(GlDrawing, InterfaceShapes) {
    auto picture =
        Texture::create(2, 2, Texture::Format::RGBA, {255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 255, 255, 255, 255});
    // Without smoothing and smaller copies each of the four pixels stays a sharp square of 20 by
    // 20.
    picture->smooth = picture->mipmaps = false;
    UiBatch batch;
    UiQuad q;
    q.rect = {10, 10, 40, 40};
    // A radius of 20 is half of each side, which turns the square into a disc.
    q.radii = Vec4(20);
    batch.quads.push_back(q); // a disc
    // Starting from an empty quad keeps the radii, borders and clips of one shape out of the next.
    q = {};
    q.rect = {60, 10, 40, 40};
    // The quad holds a bare pointer, so picture must live until the drawing is done.
    q.texture = picture.get();
    batch.quads.push_back(q);
    q = {};
    q.rect = {110, 10, 40, 40};
    q.bottom = q.top = red;
    q.border = 5;
    q.borderColor = blue;
    // Half of 40 leaves the panel visible from x = 110 to 130; the point at 140 is beyond it.
    q.fill = 0.5f;
    batch.quads.push_back(q); // the left half of a framed panel
    q = {};
    q.rect = {10, 60, 40, 30};
    q.slant = 30;
    q.bottom = q.top = green;
    q.clip = {0, 0, 200, 80};
    batch.quads.push_back(q);
    q = {};
    q.rect = {0, 0, 20, 10};
    // A point (x, y) goes to (150 - y, 60 + x), so the quad covers x from 140 to 150 and y from 60
    // to 80. If it were only moved and not turned, it would cover (155, 65), which has to stay
    // black.
    q.transform = glm::mat3x2(0, 1, -1, 0, 150, 60); // a quarter turn to the left
    batch.quads.push_back(q);
    auto own = Material::create("glitch"); // undisturbed it shows the quad's picture
    q = {};
    q.rect = {160, 10, 30, 30};
    q.texture = picture.get();
    q.material = own.get();
    batch.quads.push_back(q);
    Renderer::setInterfaceDrawer([&](Renderer& r, const Camera* camera) {
        // Draws the batch only when the drawer is called without a camera.
        if (!camera) r.drawInterface(batch);
    });
    draw();
    // The leaning quad begins at x = 10, yet (5, 62) is green and (42, 62) black: its lower part
    // is pushed to the left.
    const struct {
        int x, y;
        char color;
    } points[] = {{30, 30, 'w'},  {12, 12, 'k'},  {48, 48, 'k'},                 // disc and its corners
                  {65, 15, 'r'},  {95, 15, 'g'},  {65, 45, 'b'},  {95, 45, 'w'}, // row 0 of a picture lies below
                  {112, 30, 'b'}, {120, 30, 'r'}, {140, 30, 'k'},                // frame, inside, beyond the fill
                  {42, 62, 'k'},  {5, 62, 'g'},   {48, 78, 'g'},  {48, 82, 'k'}, // leans to the right, clipped above 80
                  {145, 75, 'w'}, {155, 65, 'k'},                                // turned
                  {165, 15, 'r'}, {185, 35, 'w'}};
    for (auto [x, y, color] : points) EXPECT_EQ(at(x, y), color) << x << ", " << y;
}

// A camera that sees what it saw before keeps its picture; whatever changes must show all the same.
TEST_F(GlDrawing, AStillViewShowsEveryChange) {
    Camera* eye = camera();
    eye->object()->add<EdgeSmoothing>()->amount = 1; // with an effect the world has an image of its own, which can be kept
    SceneObject* box = put(street::box(Vec3(-1), Vec3(1)), {0, 0, 6}, red);
    MeshRenderer* drawn = box->get<MeshRenderer>();
    const auto picture = Texture::create(1, 1, Texture::Format::RGBA, {0, 255, 0, 255});
    // The steps build on each other and their order matters. The white colour lets the picture
    // show its own green, the box moves aside and uncovers the background, and the camera then
    // follows it by the same 2.5, so the blue box is back in the middle. The last mesh lies off
    // its object's centre and leaves the red background.
    const struct {
        const char* what;
        std::function<void()> change;
        char middle;
    } changes[] = {
        {"nothing", [] {}, 'r'},
        {"a colour", [&] { drawn->materials[0]->setColor(Color(1)); }, 'w'},
        {"a picture", [&] { drawn->materials[0]->setTexture(picture); }, 'g'},
        {"its pixels",
         [&] {
             // Writing into pixels alone tells nobody; changed announces it.
             picture->pixels = {0, 0, 255, 255}, picture->changed();
         },
         'b'},
        {"a place",
         [&] {
             box->setPosition({2.5f, 0, 6});
         },
         'k'},
        {"the background", [&] { eye->color = red; }, 'r'},
        {"the camera",
         [&] {
             eye->object()->setPosition({2.5f, 0, 0});
         },
         'b'},
        {"a mesh", [&] { drawn->mesh = Mesh::create(street::box(Vec3(1), Vec3(2))); }, 'r'},
    };
    for (const auto& [what, change, middle] : changes) {
        change();
        // The first frame must show the change at once, and the next two, which may use the kept
        // picture, must not fall back to an older one.
        for (int frame = 0; frame < 3; ++frame) {
            draw();
            EXPECT_EQ(at(100, 50), middle) << what << ", frame " << frame;
        }
    }
}

// A window that would show what it shows is neither drawn nor shown; whatever changes must be there in that very frame.
TEST_F(GlDrawing, AStillWindowIsLeftAloneUntilSomethingChanges) {
    renderer->restsWhenStill = true;
    Camera* eye = camera();
    eye->object()->add<EdgeSmoothing>()->amount = 1;
    SceneObject* box = put(street::box(Vec3(-1), Vec3(1)), {0, 0, 6}, red);
    Camera* portrait = camera();
    portrait->target = RenderTexture::create(8, 8);
    portrait->color = green;
    SceneObject* canvas = SceneObject::create("Canvas");
    canvas->add<Canvas>();
    auto control = [&](Vec2 place) {
        SceneObject* made = SceneObject::create("", canvas);
        auto* rect = made->add<RectTransform>();
        rect->setAnchor(UiAnchor::BottomLeft);
        rect->setSize({200, 200});
        rect->setAnchoredPosition(place);
        return made;
    };
    Image* panel = control({0, 0})->add<Image>();
    RawImage* picture = control({400, 0})->add<RawImage>();
    picture->texture = portrait->target;
    const auto late = Texture::create(1, 1, Texture::Format::RGBA, {0, 0, 255, 255});
    // Draws until the renderer reports a still window, for 100 further frames at most, and returns
    // false if that never happens.
    auto rest = [&] {
        draw();
        for (int frame = 0; frame < 100 && !renderer->isStill(); ++frame) draw();
        return renderer->isStill();
    };
    ASSERT_TRUE(rest());
    window->show(); // whatever the next image is drawn over
    // Here too each step starts from what the last one left, so the letters change one at a time:
    // "gwg" has the new green box, the still white panel and the green portrait.
    const struct {
        const char* what;
        std::function<void()> change;
        const char* seen; // box, panel, picture
    } changes[] = {
        {"the world", [&] { box->get<MeshRenderer>()->materials[0]->setColor(green); }, "gwg"},
        {"a control", [&] { panel->color = blue; }, "gbg"},
        {"what a camera draws into a picture", [&] { portrait->color = red; }, "gbr"},
        {"another picture", [&] { picture->texture = late; }, "gbb"},
        {"its pixels",
         [&] {
             late->pixels = {255, 0, 0, 255}, late->changed();
         },
         "gbr"},
        {"an effect", [&] { eye->object()->add<PhotoFilter>()->color = red, eye->object()->get<PhotoFilter>()->amount = 1; }, ""},
        {"the window's size", [&] { Screen::setSize(160, 100); }, ""},
        {"what the system did to the window", [&] { renderer->drawAnew(); }, ""},
    };
    for (const auto& [what, change, seen] : changes) {
        change();
        draw();
        // The change must end the rest in its first frame; only then are the points worth reading.
        EXPECT_FALSE(renderer->isStill()) << what;
        // An empty text marks changes that tint the whole view, alter its size or leave the
        // colours as they were; for these only waking and resting again are checked.
        if (*seen) {
            EXPECT_EQ((std::string{at(100, 50), at(10, 10), at(70, 2)}), seen) << what;
        }
        // The window has to settle again, otherwise the next change would not start from rest.
        EXPECT_TRUE(rest()) << what;
    }
    eye->object()->add<NoiseEffect>()->amount = 1; // moves by itself
    // With noise that moves, each frame differs from the last, so rest runs through all its frames
    // and gives up.
    EXPECT_FALSE(rest());
}
