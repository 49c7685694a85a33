#pragma once
// Turns what the scene holds into images. Two makes: desktop/GlRenderer.h, and RecordingRenderer for tests.

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/graphics/Graphics.h"

// One rectangle of the interface: a panel, bar, ring, glow, picture or glyph, drawn by one shader from these numbers.
struct UiQuad {
    Rect rect;               // pixels before `transform`, y up
    Vec4 radii{0};           // of the corners: lower left, lower right, upper right, upper left
    float slant = 0;         // pixels by which the upper edge leans to the right of the lower one; the rect is the middle
    Color bottom{1}, top{1}; // gradient; multiplies the texture
    float border = 0;        // width inside the edge
    Color borderColor{0};
    float softness = 0; // pixels over which the edge fades outwards: shadows and glows
    const Texture* texture =
        nullptr; // kept alive by the caller until the frame is drawn; glyph atlases are Texture::Format::Alpha
    Rect uv{0, 0, 1, 1};
    enum class Fill : std::uint8_t { Right, Left, Up, Down, Clockwise, Counterclockwise }; // the last two start at the top
    Fill fillTo = Fill::Right;
    float fill = 1;                          // share that shows, 0..1
    float grayscale = 0;                     // 0..1, of texture and colours
    glm::mat3x2 transform{1, 0, 0, 1, 0, 0}; // pixels -> screen pixels: columns x axis, y axis, offset
    Rect clip{-1e6f, -1e6f, 2e6f, 2e6f};     // screen pixels
    const Material* material = nullptr;      // an own shader instead; the quad's texture and colours go in too
};

struct UiBatch {
    std::vector<UiQuad> quads; // in order, later ones over earlier ones
};

// One part of a mesh as a camera sees it.
struct DrawItem {
    const MeshRenderer* renderer = nullptr; // null for what the engine adds itself
    std::shared_ptr<const Mesh> mesh;
    int part = 0;
    std::shared_ptr<const Material> material;
    Mat4 world{1};
    float distance = 0; // metres in front of the camera
};

struct CameraView {
    const Camera* camera = nullptr;
    std::vector<DrawItem> draws; // visible ones, in the order to draw them
};

// Whether some of the box lies inside all the planes of Camera::frustum().
bool isInside(const std::array<Vec4, 6>& planes, Vec3 minimum, Vec3 maximum);

class Renderer {
public:
    virtual ~Renderer() = default;
    static Renderer* current(); // null: nothing is drawn
    static void use(std::shared_ptr<Renderer> renderer);

    virtual void beginFrame() {}
    virtual void drawCamera(const CameraView& view) = 0;
    virtual void drawInterface(const UiBatch& batch, const RenderTexture* target = nullptr) = 0;
    virtual void endFrame() {}
    virtual bool readBack(RenderTexture&) { return false; }
    virtual std::string version() const { return "none"; } // of the graphics device: "OpenGL ES 3.0 ..."
    virtual int shaderLevel() const { return 0; }          // of its shading language: 300 for 3.00

    // Who draws the interface: called after each camera, for what is bound to it, and at the end with null, for what lies over
    // all.
    using InterfaceDrawer = std::function<void(Renderer&, const Camera*)>;
    static void setInterfaceDrawer(InterfaceDrawer drawer);
    static CameraView collect(Camera& camera); // what it sees now
    static void drawFrame();                   // all cameras in order and the interface; the engine calls it once a frame
};

// Keeps what would be drawn, the last frame at a time.
class RecordingRenderer final : public Renderer {
public:
    struct View {
        std::string camera; // path of its object
        std::vector<DrawItem> draws;
        const DrawItem* find(std::string_view objectName) const; // null when not drawn
    };
    std::vector<View> views;
    std::vector<UiQuad> interface; // textures may be gone by the time you look
    int frames = 0;

    void beginFrame() override;
    void drawCamera(const CameraView& view) override;
    void drawInterface(const UiBatch& batch, const RenderTexture* target = nullptr) override;
};
