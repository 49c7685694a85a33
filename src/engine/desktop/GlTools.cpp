/*
 * Makes and keeps the renderer's GL objects: it uploads meshes and textures on demand, sets up
 * framebuffers, and compiles and links programs. Both prepare() functions compare versions, so
 * that unchanged things return early. Destructors delete nothing themselves but hand their names
 * to grave(), and Grave::empty() deletes them together. The devices of meshes and textures also
 * remember contextNumber, which tells names of the present context from those of an earlier one.
 */
#include "engine/desktop/GlTools.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "engine/DataNode.h"
#include "engine/Log.h"
#include "engine/graphics/PictureData.h"
#include "engine/io/Resources.h"

namespace gl {

int contextNumber = 0;

std::uint64_t newNumber() {
    // The first number given out is 1, so a field still at 0 matches none of them.
    static std::uint64_t last = 0;
    return ++last;
}

Grave& grave() {
    // Allocated and not destroyed, so owners that die while the program shuts down can still hand
    // in their names.
    static auto* g = new Grave;
    return *g;
}

void Grave::empty() {
    auto drop = [](std::vector<GLuint>& names, auto&& remove) {
        if (!names.empty()) remove(static_cast<GLsizei>(names.size()), names.data());
        names.clear();
    };
    drop(buffers, [](GLsizei n, const GLuint* p) { glDeleteBuffers(n, p); });
    drop(arrays, [](GLsizei n, const GLuint* p) { glDeleteVertexArrays(n, p); });
    drop(textures, [](GLsizei n, const GLuint* p) { glDeleteTextures(n, p); });
    drop(framebuffers, [](GLsizei n, const GLuint* p) { glDeleteFramebuffers(n, p); });
    drop(renderbuffers, [](GLsizei n, const GLuint* p) { glDeleteRenderbuffers(n, p); });
    drop(programs, [](GLsizei n, const GLuint* p) {
        for (GLsizei i = 0; i < n; ++i) glDeleteProgram(p[i]);
    });
}

std::uint32_t packColor(const Color& c) {
    // The added half rounds to the nearest step: 0.5 becomes 127.5 + 0.5 = 128. Clamping first
    // keeps a part within its byte, so it can't spill into its neighbour.
    auto part = [](float v) { return static_cast<std::uint32_t>(maths::clamp01(v) * 255.0f + 0.5f); };
    return part(c.r) | part(c.g) << 8 | part(c.b) << 16 | part(c.a) << 24;
}

// --- meshes

MeshDevice::~MeshDevice() {
    // After a change of context the same numbers may belong to other objects, and deleting them
    // would take those away.
    if (context != contextNumber) return;
    grave().buffers.insert(grave().buffers.end(), {vertices, indices});
    grave().arrays.push_back(array);
}

namespace {

// The layout that the attribute pointers in prepare() describe; a change here needs the same
// change there.
struct Vertex {
    Vec3 position;
    std::uint32_t normal; // 10 bits each, signed
    Vec2 uv;
    std::uint32_t color; // a byte each
};

std::uint32_t packNormal(Vec3 n) {
    auto part = [](float v) {
        // A negative part keeps its low ten bits in two's complement: -1 becomes -511, which is
        // 0x201. The mask keeps its sign bits out of the other parts. Straight up, (0, 1, 0),
        // packs to 511 << 10 = 0x7FC00.
        return static_cast<std::uint32_t>(static_cast<std::int32_t>(std::lround(maths::clamp(v, -1.0f, 1.0f) * 511.0f))) & 0x3FFu;
    };
    return part(n.x) | part(n.y) << 10 | part(n.z) << 20;
}

// Puts data into a buffer and keeps its storage while the data fits. `capacity` is the size of the
// storage, not of what is in use, and is updated when new storage is made.
void fill(GLenum target, GLuint buffer, std::size_t& capacity, const void* data, std::size_t bytes, bool again) {
    glBindBuffer(target, buffer);
    if (again && bytes <= capacity) {
        glBufferSubData(target, 0, static_cast<GLsizeiptr>(bytes), data);
        return;
    }
    // A refill of 100 bytes into room for 80 makes room for 200, so further growth up to 200 needs
    // no new storage. A first upload takes exactly what it needs.
    capacity = again ? bytes * 2 : bytes; // refilled ones tend to grow
    glBufferData(target, static_cast<GLsizeiptr>(capacity), nullptr, again ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW);
    glBufferSubData(target, 0, static_cast<GLsizeiptr>(bytes), data);
}

} // namespace

// Returns the mesh's GL objects, filling them first if the version has moved on. The vertex array
// is left bound after an upload but not after an early return, so callers bind it themselves.
const MeshDevice& prepare(const Mesh& mesh) {
    auto* device = static_cast<MeshDevice*>(mesh.device.data.get());
    // A device from an earlier context counts as none. Replacing it below drops the mesh's hold on
    // it, and its destructor then leaves the old names alone.
    if (device && device->context != contextNumber) device = nullptr;
    if (device && mesh.device.version == mesh.version) return *device;
    bool again = device;
    if (!device) {
        auto made = std::make_shared<MeshDevice>();
        glGenVertexArrays(1, &made->array);
        glGenBuffers(1, &made->vertices);
        glGenBuffers(1, &made->indices);
        device = made.get();
        mesh.device.data = made;
    }
    mesh.device.version = mesh.version;
    const MeshData& data = mesh.data;
    std::vector<Vertex> vertices(data.positions.size());
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        vertices[i].position = data.positions[i];
        // Shorter lists are allowed: missing normals point up, missing uvs are zero and missing
        // colors are white.
        vertices[i].normal = packNormal(i < data.normals.size() ? data.normals[i] : kUp);
        vertices[i].uv = i < data.uvs.size() ? data.uvs[i] : Vec2(0);
        vertices[i].color = i < data.colors.size() ? packColor(data.colors[i]) : 0xFFFFFFFFu;
    }
    // Must come before the index buffer is filled, because the element buffer binding is stored in
    // the vertex array that is bound at the time.
    glBindVertexArray(device->array);
    fill(GL_ARRAY_BUFFER, device->vertices, device->vertexBytes, vertices.data(), vertices.size() * sizeof(Vertex), again);
    // The array remembers buffer names and offsets, and a refill keeps both even when the storage
    // is new, so the attributes are described once.
    if (!again) {
        auto attribute = [](GLuint index, GLint size, GLenum type, GLboolean normalized, std::size_t offset) {
            glEnableVertexAttribArray(index);
            glVertexAttribPointer(index, size, type, normalized, sizeof(Vertex), reinterpret_cast<const void*>(offset));
        };
        attribute(0, 3, GL_FLOAT, GL_FALSE, offsetof(Vertex, position));
        // GL demands four components for this packed type, though the normal fills three; the two
        // highest bits stay 0.
        attribute(1, 4, GL_INT_2_10_10_10_REV, GL_TRUE, offsetof(Vertex, normal));
        attribute(2, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, uv));
        attribute(3, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, color));
    }
    fill(GL_ELEMENT_ARRAY_BUFFER, device->indices, device->indexBytes, data.indices.data(),
         data.indices.size() * sizeof(std::uint32_t), again);
    device->indexCount = static_cast<GLsizei>(data.indices.size());
    return *device;
}

// --- textures

TextureDevice::~TextureDevice() {
    if (context != contextNumber) return;
    grave().textures.push_back(texture);
    if (framebuffer) grave().framebuffers.push_back(framebuffer);
    if (depth) grave().renderbuffers.push_back(depth);
}

// Returns the texture's GL objects, sending pixels when it is new or its version has changed. It
// uses texture unit 0, and for a new render target it leaves that target's framebuffer bound, so
// callers must bind their own again.
const TextureDevice& prepare(const Texture& texture) {
    auto* device = static_cast<TextureDevice*>(texture.device.data.get());
    if (device && device->context != contextNumber) device = nullptr;
    if (device && texture.device.version == texture.version) return *device;
    bool made = !device;
    if (made) {
        auto fresh = std::make_shared<TextureDevice>();
        glGenTextures(1, &fresh->texture);
        device = fresh.get();
        texture.device.data = fresh;
    }
    texture.device.version = texture.version;
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, device->texture);
    // Rows are packed without gaps. With GL's default of 4, a one-byte texture 5 wide would be
    // read as if its rows were 8 bytes long.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    auto* target = dynamic_cast<const RenderTexture*>(&texture);
    // Render targets go without mipmaps, whatever the texture asks for, as no pixels are uploaded
    // for them.
    bool alpha = texture.format == Texture::Format::Alpha, mipmaps = texture.mipmaps && !target;
    GLenum format = alpha ? GL_RED : GL_RGBA;
    if (made) {
        // First: the driver reserves room for the mipmaps when it knows that they are wanted, and else moves everything later.
        GLint wrap = texture.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, texture.smooth ? GL_LINEAR : GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                        mipmaps          ? GL_LINEAR_MIPMAP_NEAREST
                        : texture.smooth ? GL_LINEAR
                                         : GL_NEAREST);
        if (alpha) {
            // The single stored channel is read as alpha and the others as 1, so shaders see white
            // with varying opacity and need no case of their own.
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
            for (GLenum channel : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B})
                glTexParameteri(GL_TEXTURE_2D, channel, GL_ONE);
        }
        texture.recallPixels();
        glTexImage2D(GL_TEXTURE_2D, 0, alpha ? GL_R8 : GL_RGBA8, texture.width, texture.height, 0, format, GL_UNSIGNED_BYTE,
                     target ? nullptr : texture.pixels.data());
    } else if (!target && texture.lastChanged > texture.firstChanged) {
        std::size_t row = static_cast<std::size_t>(texture.width) * (alpha ? 1 : 4);
        // Sends the changed rows alone, with lastChanged not included. For rows 10 to 20 of an
        // RGBA texture 256 wide, that is ten rows from byte 10 * 1024 = 10240.
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, texture.firstChanged, texture.width, texture.lastChanged - texture.firstChanged,
                        format, GL_UNSIGNED_BYTE, texture.pixels.data() + static_cast<std::size_t>(texture.firstChanged) * row);
    }
    texture.firstChanged = texture.lastChanged = 0;
    // Stored pictures bring theirs, behind their pixels. The card makes them after changes only: for that, a software rasteriser
    // first builds itself a program, and the frame stands still.
    const std::size_t own = static_cast<std::size_t>(texture.width) * static_cast<std::size_t>(texture.height) * (alpha ? 1 : 4);
    // One-channel textures and later changes leave the smaller levels to GL; the first upload of
    // an RGBA texture takes them from memory.
    if (mipmaps && (alpha || !made))
        glGenerateMipmap(GL_TEXTURE_2D);
    else if (mipmaps) {
        const std::span<const std::uint8_t> pixels(texture.pixels);
        std::vector<std::uint8_t> fresh;
        // Levels that came with the pixels are used if there is something behind the full picture
        // and the version is still 1. After a change they would no longer match it, so they are
        // computed.
        if (pixels.size() <= own || texture.version != 1) fresh = PictureData::mipmapsOf(texture.width, texture.height, pixels);
        const std::uint8_t* level = fresh.empty() ? pixels.data() + own : fresh.data();
        // Halves each side down to 1 until both are 1: 256 by 64 gives 128 by 32 and so on to 4 by
        // 1, 2 by 1 and 1 by 1, eight levels. `level` moves on by the bytes of the one just sent,
        // so they must lie largest first without gaps.
        for (int i = 1, w = texture.width, h = texture.height; w > 1 || h > 1; ++i) {
            w = std::max(w / 2, 1);
            h = std::max(h / 2, 1);
            glTexImage2D(GL_TEXTURE_2D, i, GL_RGBA8, w, h, 0, GL_RGBA, GL_UNSIGNED_BYTE, level);
            level += static_cast<std::size_t>(w) * static_cast<std::size_t>(h) * 4;
        }
    }
    texture.dropPixels();
    // Made once per device; later calls keep the framebuffer, which goes on pointing at the same
    // texture.
    if (target && !device->framebuffer) {
        glGenFramebuffers(1, &device->framebuffer);
        glGenRenderbuffers(1, &device->depth);
        glBindRenderbuffer(GL_RENDERBUFFER, device->depth);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, texture.width, texture.height);
        glBindFramebuffer(GL_FRAMEBUFFER, device->framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, device->texture, 0);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, device->depth);
        glClearColor(0, 0, 0, 0); // until something is drawn
        glClear(GL_COLOR_BUFFER_BIT);
    }
    return *device;
}

bool isStillStored(const Texture& texture) { return texture.stored && !texture.device.data; }

// Does one of the two slow steps per call, so a caller can look at the clock in between. The
// pixels are read first; once they are there, prepare() uploads them and the texture is no longer
// still stored.
void bringNearer(const Texture& texture) {
    if (texture.pixels.empty())
        texture.recallPixels();
    else
        prepare(texture);
}

// --- targets

void Target::free() {
    // Handing over the names needs no current context. The reset then clears the sizes and `shows`
    // too, so the next resize() builds anew and no old fingerprint is matched.
    if (framebuffer) grave().framebuffers.push_back(framebuffer);
    if (texture) grave().textures.push_back(texture);
    for (GLuint buffer : {color, depth})
        if (buffer) grave().renderbuffers.push_back(buffer);
    *this = {};
}

void Target::resize(int newWidth, int newHeight, int newSamples, bool withDepth) {
    // Nothing is bound in this case, while a rebuild leaves the new framebuffer bound. `withDepth`
    // is not compared, so a target should be asked for with the same value each time.
    if (width == newWidth && height == newHeight && samples == newSamples) return;
    free();
    width = newWidth;
    height = newHeight;
    samples = newSamples;
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    // A multisampled image lives in a renderbuffer, which shaders can't read: `texture` stays 0
    // and the picture must be copied out by a blit.
    if (samples) {
        glGenRenderbuffers(1, &color);
        glBindRenderbuffer(GL_RENDERBUFFER, color);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
    } else {
        glGenTextures(1, &texture);
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
        // The default filter for shrinking wants mipmaps, and without them the texture would be
        // incomplete and read as black.
        for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
        for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    }
    if (withDepth) {
        glGenRenderbuffers(1, &depth);
        glBindRenderbuffer(GL_RENDERBUFFER, depth);
        if (samples)
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH_COMPONENT24, width, height);
        else
            glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth);
    }
}

// --- programs

bool isSoftware() {
    // Needs a current context, as GL has no name to give without one. Both words belong to Mesa's
    // software rasterisers.
    const std::string_view device = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return device.find("llvmpipe") != device.npos || device.find("softpipe") != device.npos;
}

bool isDesktop() {
    static const bool desktop = epoxy_is_desktop_gl(); // it looks for libraries each time
    return desktop;
}

std::string versionLine() {
    return isDesktop() ? "#version 330 core\n"
                       : "#version 300 es\nprecision highp float;\nprecision highp int;\nprecision highp sampler2DShadow;\n";
}

std::string readShader(const std::string& path) {
    auto bytes = Resources::read("Shaders/" + path);
    if (!bytes) throw DataError("the shader file 'Shaders/" + path + "' is missing");
    return std::string(bytes->text());
}

GLuint link(const std::string& name, const std::string& vertex, const std::string& fragment) {
    GLuint program = glCreateProgram();
    bool sound = true;
    // The second shader is compiled even if the first has failed, so that one run logs the errors
    // of both.
    for (auto [kind, text] : {std::pair(GL_VERTEX_SHADER, &vertex), std::pair(GL_FRAGMENT_SHADER, &fragment)}) {
        GLuint shader = glCreateShader(static_cast<GLenum>(kind));
        // GLSL wants the version before all other code, so the texts must not bring one of their
        // own.
        std::string whole = versionLine() + *text;
        const char* source = whole.c_str();
        glShaderSource(shader, 1, &source, nullptr);
        glCompileShader(shader);
        GLint good = 0;
        glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
        if (!good) {
            char message[2000] = "";
            glGetShaderInfoLog(shader, sizeof message, nullptr, message);
            Log::error("shader '" + name + "': " + message);
            sound = false;
        }
        glAttachShader(program, shader);
        // Only marks it: GL keeps an attached shader until its program goes, so no separate
        // cleanup is needed on either way out.
        glDeleteShader(shader);
    }
    if (sound) {
        glLinkProgram(program);
        GLint good = 0;
        glGetProgramiv(program, GL_LINK_STATUS, &good);
        if (good) return program;
        char message[2000] = "";
        glGetProgramInfoLog(program, sizeof message, nullptr, message);
        Log::error("shader '" + name + "': " + message);
    }
    glDeleteProgram(program);
    return 0;
}

std::string surfaceText(const Shader& shader, unsigned textures) {
    std::string text;
    unsigned texture = 0;
    for (const Shader::Property& p : shader.properties) {
        if (!p.isTexture) {
            text += "uniform vec4 " + p.name + ";\n";
            continue;
        }
        // Bits are counted over the textures alone, in the order of the properties. With a color,
        // then _A, then _B, and `textures` 2, _A reads as white and _B gets its sampler.
        if (textures >> texture++ & 1)
            text += "#define HAS" + p.name + "\nuniform sampler2D " + p.name + ";\nuniform vec4 " + p.name +
                    "_ST;\n#define sample" + p.name + "(uv) texture(" + p.name + ", (uv) * " + p.name + "_ST.xy + " + p.name +
                    "_ST.zw)\n";
        else
            text += "#define sample" + p.name + "(uv) vec4(1.0)\n";
    }
    // Restarts the count, so that line numbers in compile errors are those of the shader's own
    // source and not shifted by the text above.
    return text + "#line 1\n" + shader.source;
}

Program::~Program() {
    if (id) grave().programs.push_back(id);
}

} // namespace gl
