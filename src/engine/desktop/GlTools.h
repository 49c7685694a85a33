#pragma once
// Inside the GL renderer: its shader programs and what it keeps for textures and meshes.

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include <epoxy/gl.h>

#include "engine/graphics/Graphics.h"

namespace gl {

// Names of objects whose owners are gone; deleted at the next frame, when the context is surely current.
struct Grave {
    std::vector<GLuint> buffers, arrays, textures, framebuffers, renderbuffers, programs;
    void empty();
};
Grave& grave();

// Names of one context mean nothing in the next: raised with every renderer.
extern int contextNumber;
std::uint64_t newNumber(); // never the same twice

std::uint32_t packColor(const Color& color); // a byte each, red first

struct MeshDevice {
    GLuint array = 0, vertices = 0, indices = 0;
    std::size_t vertexBytes = 0, indexBytes = 0;
    GLsizei indexCount = 0;
    std::uint64_t number = newNumber();
    int context = contextNumber;
    ~MeshDevice();
};
const MeshDevice& prepare(const Mesh& mesh);

struct TextureDevice {
    GLuint texture = 0, framebuffer = 0, depth = 0; // the last two of render targets
    mutable std::uint64_t shows = newNumber();      // another number when something else was drawn into it
    int context = contextNumber;
    ~TextureDevice();
};
const TextureDevice& prepare(const Texture& texture);
// A large stored picture takes too long for one frame: one call reads it, the next hands it over.
bool isStillStored(const Texture& texture);
void bringNearer(const Texture& texture);

// A framebuffer of the renderer itself.
struct Target {
    int width = 0, height = 0, samples = 0;
    GLuint framebuffer = 0, texture = 0, color = 0, depth = 0;
    std::uint64_t shows = 0; // the fingerprint of the view in it
    void resize(int width, int height, int samples, bool withDepth);
    void free();
};

bool isSoftware(); // the processor draws
bool isDesktop();  // else the smaller language of phones
std::string versionLine();
// 0 when it doesn't compile; the log then says why. `name` is for that message.
GLuint link(const std::string& name, const std::string& vertex, const std::string& fragment);
std::string readShader(const std::string& path); // below Shaders/; throws DataError when missing

// Uniforms for the shader's properties, and `sample_Name(uv)` for its textures: white where none is set.
// Each bit of `textures` stands for one that is set.
std::string surfaceText(const Shader& shader, unsigned textures);

// A surface shader made for one combination of set textures, lights and shadows.
struct Program {
    GLuint id = 0;
    GLint world = -1, lampPlaces = -1, lampColors = -1, lampDirections = -1, lampCount = -1, screen = -1;
    struct Value {
        std::string name;
        GLint location = -1, scale = -1; // scale: of a texture
        int unit = -1;
    };
    std::vector<Value> values;
    ~Program();
};

} // namespace gl
