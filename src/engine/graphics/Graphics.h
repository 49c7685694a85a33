#pragma once
// What is drawn: pictures, meshes and materials, and the components that put them into the scene.
// Plain data; a Renderer (engine/graphics/Renderer.h) turns it into an image.
//
// Materials that look best (data/**/NAME.mat; fields not given take the shader's default):
//   car paint   {"shader":"paint", "color":[0.75,0.05,0.06,1], "metallic":0.3, "smoothness":0.9}   clear coat over the colour
//   glass       {"shader":"glass", "color":[0.05,0.07,0.09,0.75]}                                  drawn after solid things
//   chrome      {"shader":"lit", "color":[0.9,0.9,0.92,1], "metallic":1, "smoothness":0.9}
//   plastic     {"shader":"lit", "color":[0.05,0.05,0.06,1], "smoothness":0.4}                      rubber 0.15, asphalt 0.25
//   lamps       {"shader":"lit", "emission":[2,1.8,1.5]}                                            above 1 they bloom
//   signs, sky cards {"shader":"unlit"}, fire and glows {"shader":"additive"}, blended flat things {"shader":"fade"},
//   a ghost car {"shader":"ghost"}, a disturbed picture {"shader":"glitch"}; from a smoothness of 0.45 on things mirror, which
//   costs
// Vertex colours multiply the colour (their alpha too): shade corners and undersides darker there, it costs nothing.
// Normals must be smooth over curved panels and split at creases: paint shows every fault of them. Colours are as seen on screen
// (sRGB). Fewer triangles and fewer, longer parts draw faster; a renderer's far mesh is drawn beyond its far distance.

#include <array>
#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Component.h"
#include "engine/Layers.h"
#include "engine/Maths.h"
#include "engine/Names.h"
#include "engine/graphics/MeshData.h"

struct ResourceBytes;

// What a renderer keeps for a picture, mesh or shader; it follows `version`.
struct DeviceSlot {
    std::shared_ptr<void> data;
    std::uint32_t version = 0;
};

class Texture {
public:
    enum class Format { RGBA, Alpha };                             // Alpha: white with that opacity, for glyphs
    static std::shared_ptr<Texture> load(const std::string& path); // .png, .jpg, else a render target of that name
    static std::shared_ptr<Texture> create(int width, int height, Format format = Format::RGBA,
                                           std::vector<std::uint8_t> pixels = {});
    // PNG or JPEG; null when damaged or larger. Also on another thread.
    static std::shared_ptr<Texture> decode(std::span<const std::byte> file, int largestSide = 8192);
    static std::shared_ptr<Texture> white(); // one white pixel
    virtual ~Texture() = default;

    std::string name;
    int width = 0, height = 0; // pixels
    Format format = Format::RGBA;
    mutable std::vector<std::uint8_t> pixels; // row 0 is the picture's lower edge, there v = 0
    // A stored picture has pixels only from the moment when someone needs them until the renderer has taken them over.
    void recallPixels() const; // before reading
    void dropPixels() const;
    bool repeats = true; // beyond 0..1
    bool smooth = true;
    bool mipmaps = true;
    void changed() { changedRows(0, height); } // after writing pixels
    void changedRows(int from, int to);        // only these rows; cheaper for an atlas that grows
    std::shared_ptr<Texture> scaled(int width, int height) const;

    std::uint32_t version = 1;
    std::shared_ptr<const ResourceBytes> stored;   // the file of a stored picture
    mutable int firstChanged = 0, lastChanged = 0; // rows since the renderer last looked
    mutable DeviceSlot device;
};

// A picture that cameras draw into.
class RenderTexture final : public Texture {
public:
    NESTED_ENUM(Kind, Default, ARGB32, ARGB4444, ARGB1555, ARGB64)
    static std::shared_ptr<RenderTexture> load(const std::string& path); // {"width":256, "height":256} in PATH.target.json
    static std::shared_ptr<RenderTexture> create(int width, int height, Kind kind = Kind::ARGB32);
    static bool isSupported(Kind kind) { return kind == Kind::ARGB32 || kind == Kind::ARGB64; }
    Kind kind = Kind::ARGB32;
    int antiAliasing = 0;
    bool readBack(); // the drawn image into `pixels`; false without a renderer that draws
};

// A region of a texture, for the interface.
class Sprite {
public:
    static std::shared_ptr<Sprite>
    load(const std::string& path); // PATH.sprite.json {"texture","region","border","pivot"}, else the whole texture PATH
    static std::shared_ptr<Sprite> create(std::shared_ptr<Texture> texture, Vec2 pivot = Vec2(0.5f));

    std::string name;
    std::shared_ptr<Texture> texture;
    Rect region;      // pixels from the lower left
    Vec4 border{0};   // pixels that don't stretch: left, bottom, right, top
    Vec2 pivot{0.5f}; // 0..1
    Vec2 size() const { return {region.width, region.height}; }
    Rect uv() const; // region in 0..1
};

class Mesh {
public:
    static std::shared_ptr<Mesh> load(const std::string& path); // .mesh
    static std::shared_ptr<Mesh> create(MeshData data = {});

    std::string name;
    MeshData data;  // refill at will, then call changed()
    void changed(); // new bounds; drawn anew from the next frame on
    int partCount() const { return data.parts.empty() ? 1 : static_cast<int>(data.parts.size()); }
    Vec3 minimum{0}, maximum{0};

    std::uint32_t version = 1;
    mutable DeviceSlot device;
};

// Shaders/NAME.glsl: one function `surface`; the comment lines at its top name its properties and how it is blended:
// "property NAME DEFAULT", "texture NAME", "blend alpha|additive|multiply", "twosided", "nodepth", "unlit", "queue N",
// "interface" (see Shader::forInterface).
class Shader {
public:
    enum class Blend { Opaque, Alpha, Additive, Multiply };
    struct Property {
        std::string name;
        Vec4 value{0};
        bool isTexture = false;
    };
    static std::shared_ptr<Shader> load(const std::string& name); // "lit"; null when missing
    std::string name, source;
    std::vector<Property> properties;
    Blend blend = Blend::Opaque;
    bool lit = true, twoSided = false, writesDepth = true, testsDepth = true;
    bool forInterface = false; // controls wear it, nothing in the world does
    bool moves = false;        // with the time, which it reads
    int queue = 0;             // higher ones are drawn later; blended shaders start at 100
    const Property* find(std::string_view property) const;

    mutable DeviceSlot device;
};

// A shader with values. Properties that the shader doesn't have are ignored when set and read as nothing.
// In .mat files "color", "texture", "metallic", "smoothness", "emission" stand for "_Color", "_MainTex", "_Metallic",
// "_Glossiness",
// "_EmissionColor"; other properties are written with their own names.
class Material {
public:
    static std::shared_ptr<Material> load(const std::string& path); // .mat
    static std::shared_ptr<Material> create(const std::string& shader);
    std::shared_ptr<Material> copy() const { return std::make_shared<Material>(*this); }
    // Loaded since the last call. A renderer prepares them before they are seen: making a shader ready takes long.
    static std::vector<std::shared_ptr<Material>> takeLoaded();

    std::string name; // of the file, without folder; a copy keeps it
    const std::shared_ptr<Shader>& shader() const { return shader_; }
    bool setShader(const std::string& name); // keeps the values; false when there is no such shader, which changes nothing

    bool has(std::string_view property) const;
    void setFloat(std::string_view property, float value) { setVector(property, Vec4(value, 0, 0, 0)); }
    void setColor(std::string_view property, Color value) { setVector(property, value); }
    void setVector(std::string_view property, Vec4 value);
    void setTexture(std::string_view property, std::shared_ptr<Texture> texture); // null clears
    void setTextureScale(std::string_view property, Vec2 scale, Vec2 offset = Vec2(0));
    float getFloat(std::string_view property) const { return getVector(property).x; }
    Color getColor(std::string_view property) const { return getVector(property); }
    Vec4 getVector(std::string_view property) const; // the shader's default when never set
    std::shared_ptr<Texture> getTexture(std::string_view property) const;
    Vec4 getTextureScale(std::string_view property) const; // scale x, y, offset x, y
    Color color() const { return getColor("_Color"); }
    void setColor(Color value) { setColor("_Color", value); }
    std::shared_ptr<Texture> texture() const { return getTexture("_MainTex"); }
    void setTexture(std::shared_ptr<Texture> texture) { setTexture("_MainTex", std::move(texture)); }

    struct Value {
        Vec4 vector{0};
        std::shared_ptr<Texture> texture;
        Vec4 scale{1, 1, 0, 0};
        bool isSet = false; // vector was set
    };
    const std::map<std::string, Value, std::less<>>& values() const { return values_; }
    std::uint32_t version = 1; // raised by every change

private:
    Value* edit(std::string_view property);
    std::shared_ptr<Shader> shader_;
    std::map<std::string, Value, std::less<>> values_;
};

// --- components

// Components of a kind that are on, in the order they came up.
template <typename T> class Listed : public Component {
public:
    static const std::vector<T*>& all() { return list(); }
    void onEnabled() override { list().push_back(static_cast<T*>(this)); }
    void onDisabled() override { std::erase(list(), static_cast<T*>(this)); }

private:
    static std::vector<T*>& list() {
        static std::vector<T*> components;
        return components;
    }
};

class MeshRenderer : public Listed<MeshRenderer> {
public:
    static void describe(Describe& d);
    std::shared_ptr<Mesh> mesh;
    std::shared_ptr<Mesh> farMesh; // drawn instead beyond `farDistance`; with fewer parts it wears the last materials
    float farDistance = 0;         // metres; 0: never
    float hideDistance = 0;        // metres; 0: never
    bool castsShadow = true;
    bool receivesShadow = true, mirrorsProbes = true; // held values: all surfaces mirror the surroundings
    int lightmapIndex = -1;                           // held value
    Vec4 lightmapScaleOffset{1, 1, 0, 0};

    // One for each part of the mesh; where none is given, the one that the part names.
    std::vector<std::shared_ptr<Material>> materials;              // as given; shared with others
    std::shared_ptr<Material> sharedMaterial(int index = 0) const; // as drawn; null when there is none
    std::shared_ptr<Material> material(int index = 0);             // this renderer's own copy from the first call on
    int materialCount() const;
    void setMaterials(std::vector<std::shared_ptr<Material>> list); // shared

    bool wasVisible() const;                         // drawn by some camera in the last frame
    std::int64_t lastDrawn = -10;                    // frame
    void bounds(Vec3& minimum, Vec3& maximum) const; // in the world, parallel to its axes

private:
    std::vector<std::shared_ptr<Material>> own_;           // copies that material() made
    mutable std::vector<std::shared_ptr<Material>> named_; // from the mesh's parts
    mutable std::weak_ptr<Mesh> namedFor_;
    mutable Vec3 minimum_{0}, maximum_{0};
    mutable std::uint32_t boundsPlace_ = 0, boundsMesh_ = 0;
    mutable const Mesh* boundsFor_ = nullptr;
};

class Camera : public Listed<Camera> {
public:
    NESTED_ENUM(Clear, Sky, Color, Depth, Nothing)
    static void describe(Describe& d);
    static Camera* main(); // the first active one on an object tagged "MainCamera"; null when there is none

    LayerMask layers; // what it sees; everything but the interface when not set
    Clear clear = Clear::Sky;
    Color color{0, 0, 0, 1};                 // of Clear::Color; may be transparent
    float nearPlane = 0.3f, farPlane = 1000; // metres
    float fieldOfView = 60;                  // degrees, vertical
    float orthographicSize = 0;              // half the visible height in metres; 0: perspective
    Rect viewport{0, 0, 1, 1};               // share of the target, from the lower left
    float order = 0;                         // lower ones are drawn first
    std::shared_ptr<RenderTexture> target;   // null: the window

    Vec2 pixelSize() const; // of its viewport
    float aspect() const;
    Mat4 view() const;       // world -> camera, z forward
    Mat4 projection() const; // camera -> clip space of the renderer
    // Screen: pixels from the lower left; viewport: 0..1. z = metres in front of the camera, negative behind it.
    Vec3 worldToScreen(Vec3 world) const;
    Vec3 worldToViewport(Vec3 world) const;
    Vec3 screenToWorld(Vec3 screen) const;
    Vec3 viewportToWorld(Vec3 viewport) const;
    Ray screenToRay(Vec2 screen) const;
    std::array<Vec4, 6> frustum() const; // planes, inside where dot(plane, (p, 1)) >= 0
    bool sees(Vec3 minimum, Vec3 maximum) const;
    void render(); // now, into its target, also when switched off
};

class Light : public Listed<Light> {
public:
    // Beam: headlights; they light what holds its light in its colours. One counts.
    NESTED_ENUM(Kind, Directional, Point, Spot, Beam)
    static void describe(Describe& d);
    Kind kind = Kind::Directional; // shines along the object's forward
    Color color{1};
    float intensity = 1;
    float range = 10;     // metres
    float spotAngle = 40; // degrees, whole cone
    bool shadows = false; // of the sun only; for the garage
};

// The surroundings: sky, haze and light from all sides. The first active one of the scene counts.
class Environment : public Listed<Environment> {
public:
    static void describe(Describe& d);
    static Environment* current(); // null when the scene has none
    Color skyTop{0.10f, 0.25f, 0.55f, 1}, skyHorizon{0.65f, 0.75f, 0.85f, 1}, skyGround{0.25f, 0.25f, 0.27f, 1};
    Color skyTint{1};
    float sunSize = 1;                  // of the disc and its glow; 0: none
    float stars = 0;                    // 0..1
    float clouds = 0;                   // 0..1
    float cityGlow = 0;                 // 0..1, warm light above the horizon at night
    float aurora = 0;                   // 0..1, northern lights
    Color haze{0.65f, 0.75f, 0.85f, 1}; // should match skyHorizon
    float hazeDensity = 0.0015f;        // per metre
    Color ambientSky{0.55f, 0.62f, 0.75f, 1}, ambientEquator{0.45f, 0.45f, 0.48f, 1}, ambientGround{0.2f, 0.19f, 0.18f, 1};
    Color daylight{1}; // tints what has its light in its colours: the same track at another hour
    float exposure = 1;
    float studio = 0;  // 0..1: paint mirrors soft studio lamps instead of the sky
    float wetness = 0; // 0..1: rain on the road, mirrors more
};

// The glow of a lamp: a light disc that always faces the camera and hides behind things.
class LensFlare : public Listed<LensFlare> {
public:
    static void describe(Describe& d);
    Color color{1};
    float brightness = 1;
    float size = 0.6f;    // metres
    float maxAngle = 180; // degrees between the object's forward and the direction to the camera; fades towards it
};

// Holds the picture that surfaces near it mirror; a held value, the surroundings are mirrored everywhere.
class ReflectionProbe : public Listed<ReflectionProbe> {
public:
    static void describe(Describe& d);
    std::shared_ptr<Texture> customBakedTexture;
};

// A soft dark patch on the ground below an object.
class ProjectedShadow : public Listed<ProjectedShadow> {
public:
    static void describe(Describe& d);
    std::shared_ptr<Texture> texture; // opacity in alpha; null: a rounded box
    Vec2 size{2.1f, 4.7f};            // metres, across and along
    float opacity = 0.75f;
    float height = 0;    // of the ground, metres above the object's origin
    bool cutOff = false; // hidden beyond cutOffDistance
    float cutOffDistance = 100;
};

// --- effects over a camera's image; on the camera's object

class CameraEffect : public Component {
public:
    static void describe(Describe& d);
    float amount = 0; // 0 changes nothing
};
class RadialBlur : public CameraEffect { // 0.2 is strong
public:
    static void describe(Describe& d);
    Vec2 center{0.5f};
};
class Grayscale : public CameraEffect {}; // 0..1
class PhotoFilter : public CameraEffect { // 0..1
public:
    static void describe(Describe& d);
    Color color{0.1f, 0.45f, 0.9f, 1};
};
class Bloom : public CameraEffect { // 0..1
public:
    static void describe(Describe& d);
    float threshold = 0.85f; // brightness from which things glow
    float lensDirt = 0;      // 0..2
};
class NoiseEffect : public CameraEffect {};   // 0..1, a disturbed screen
class EdgeSmoothing : public CameraEffect {}; // 0 or 1; for quiet scenes: it takes a third of a software rasteriser's frame

// The window as the game sees it.
struct Screen {
    static int width();
    static int height();                        // pixels
    static void setSize(int width, int height); // told by the window or a test
    // Size of the image that cameras draw; it is stretched over the window, the interface keeps the window's pixels.
    static void setResolution(int width, int height);
    static float worldScale(); // that size / window size, at most 1
    static int antiAliasing(); // 0 or 2
    static void setAntiAliasing(int samples);
    static std::string deviceText; // "OpenGL ES 3.2 ..."; of the renderer, "" without one
};
