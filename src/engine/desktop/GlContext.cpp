/*
 * Builds the renderer's programs from shader files and defines, and sets GL state where it differs
 * from what was set last. Programs are linked on first request and kept, failed ones included, so
 * a broken shader is not linked again with each draw. The private members mirror what GL holds;
 * whoever changes that state directly has to call forgetState before this class is used again.
 */
#include "engine/desktop/GlContext.h"

#include <string_view>

namespace gl {
namespace {

// Replaces the first occurrence and leaves a text without it unchanged.
void replace(std::string& text, std::string_view what, const std::string& with) {
    if (std::size_t at = text.find(what); at != text.npos) text.replace(at, what.size(), with);
}

} // namespace

// The bit moves on for unset textures too, so it stands for a place among the shader's textures.
// With the first and third of three set, the result is 16 + 64 = 80.
unsigned textureVariant(const Material& material) {
    unsigned variant = 0, bit = FirstTexture;
    for (const Shader::Property& p : material.shader()->properties) {
        if (!p.isTexture) continue;
        if (material.getTexture(p.name)) variant |= bit;
        bit <<= 1;
    }
    return variant;
}

Context::Context() {
    // A core profile draws nothing without a vertex array bound, even when the shader reads no
    // attributes.
    glGenVertexArrays(1, &emptyArray);
    // Set once here and not touched by state, so other code that changes the depth function or the
    // culled face has to put it back.
    glDepthFunc(GL_LEQUAL);
    glCullFace(GL_BACK);
}

// --- programs

GLuint Context::program(const std::string& name, const std::string& defines) {
    auto [entry, fresh] = programs_.try_emplace(name + defines, 0);
    if (!fresh) return entry->second;
    names.push_back(name + " " + defines);
    std::string fragment = defines + readShader("engine/hash.glsl") + readShader("engine/" + name + ".frag");
    // These programs take no material's surface, so the marker is emptied.
    replace(fragment, "SURFACE", "");
    return entry->second = link(name, defines + readShader("engine/" + name + ".vert"), fragment);
}

GLuint Context::screenProgram(const std::string& name, const std::string& defines, const std::string& common) {
    auto [entry, fresh] = programs_.try_emplace(name + defines, 0);
    if (fresh)
        entry->second = link(name, readShader("engine/screen.vert"),
                             defines + readShader("engine/hash.glsl") + (common.empty() ? "" : readShader(common)) +
                                 readShader("engine/" + name + ".frag"));
    return entry->second;
}

const Program& Context::surface(const std::shared_ptr<const Shader>& shader, unsigned variant) {
    // The key holds the shader itself, so it lives as long as its programs do. The Program keeps
    // its address, which set compares.
    auto& entry = surfaces_[{shader, variant}];
    if (entry) return *entry;
    entry = std::make_unique<Program>();
    std::string defines;
    if (shader->lit) defines += "#define LIT\n";
    if (shader->blend == Shader::Blend::Additive) defines += "#define ADDITIVE\n";
    if (variant & Mirrors) defines += "#define MIRRORS\n";
    if (variant & Beam) defines += "#define BEAM\n";
    if (variant & Shadows) defines += "#define SHADOWS\n";
    const std::string frameText = readShader("engine/frame.glsl"), worldFragment = readShader("engine/world.frag");
    std::string vertex, fragment;
    if (variant & OnControl) {
        defines += "#define OWN\n";
        vertex = defines + readShader("engine/interface.vert");
        // The frame text is left out here, so time becomes a plain uniform of this program.
        fragment = defines + "#define time now\nuniform float now;\n" + readShader("engine/interface.frag");
        // Takes the Surface struct out of the world shader, from its name to the first closing
        // "};", so both kinds of program share one definition. world.frag has to contain it, or
        // substr throws.
        std::string structure = worldFragment.substr(worldFragment.find("struct Surface"));
        replace(fragment, "SURFACE",
                structure.substr(0, structure.find("};") + 2) + "\n" + surfaceText(*shader, variant / FirstTexture));
    } else {
        vertex = defines + frameText + readShader("engine/world.vert");
        fragment = defines + frameText + worldFragment;
        // The division drops the four low flags: 80 / 16 = 5, binary 101, for the first and third
        // texture.
        replace(fragment, "SURFACE", surfaceText(*shader, variant / FirstTexture));
    }
    names.push_back(shader->name + " " + std::to_string(variant));
    Program& made = *entry;
    made.id = link(shader->name, vertex, fragment);
    if (!made.id) return made;
    // The block is missing when the linked program doesn't use it.
    if (GLuint block = glGetUniformBlockIndex(made.id, "Frame"); block != GL_INVALID_INDEX)
        glUniformBlockBinding(made.id, block, 0);
    auto at = [&](const char* name) { return glGetUniformLocation(made.id, name); };
    made.world = at("world");
    made.lampPlaces = at("lampPlaces");
    made.lampColors = at("lampColors");
    made.lampDirections = at("lampDirections");
    made.lampCount = at("lampCount");
    made.screen = at("screen");
    // glUniform writes to the program in use, so this has to come before the sampler units are
    // set.
    use(made.id);
    glUniform1i(at("surroundings"), kMirrorUnit);
    glUniform1i(at("shadowMap"), kShadowUnit);
    int unit = kFirstUnit;
    for (const Shader::Property& p : shader->properties) {
        Program::Value value{p.name, at(p.name.c_str()), -1, -1};
        // A property the program doesn't use takes no unit: if the second of three textures is
        // unused, the others get units 2 and 3.
        if (value.location < 0) continue;
        if (p.isTexture) {
            value.unit = unit++;
            value.scale = at((p.name + "_ST").c_str());
            glUniform1i(value.location, value.unit);
        }
        made.values.push_back(value);
    }
    return made;
}

GLint Context::place(GLuint program, const char* uniform) {
    auto [entry, fresh] = places_.try_emplace({program, uniform}, -1);
    // A missing uniform is kept as -1, which glUniform ignores.
    if (fresh) entry->second = glGetUniformLocation(program, uniform);
    return entry->second;
}

// --- state

void Context::use(GLuint program) {
    if (program_ != program) glUseProgram(program_ = program);
}

// The program has to be in use already, as the uniforms go to the current one.
void Context::set(const Program& to, const Material& from) {
    // Compares the material by address, hence forgetMaterial when one goes away.
    if (material_ == &from && materialVersion_ == from.version && materialProgram_ == &to) return;
    material_ = &from;
    materialVersion_ = from.version;
    materialProgram_ = &to;
    for (const Program::Value& value : to.values) {
        if (value.unit < 0) {
            Vec4 vector = from.getVector(value.name);
            glUniform4fv(value.location, 1, &vector.x);
            continue;
        }
        auto found = from.values().find(value.name);
        const Texture* texture = found != from.values().end() ? found->second.texture.get() : nullptr;
        // Prepared before the unit is chosen, since an upload may use another unit. An unset
        // texture becomes white.
        GLuint name = prepare(texture ? *texture : *Texture::white()).texture;
        glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(value.unit));
        glBindTexture(GL_TEXTURE_2D, name);
        Vec4 scale = from.getTextureScale(value.name);
        glUniform4fv(value.scale, 1, &scale.x);
    }
}

void Context::forgetState() {
    program_ = 0;
    // No wanted value equals -1, so the next call to state sets everything afresh.
    blend_ = cull_ = front_ = depthWrite_ = depthTest_ = -1;
    material_ = nullptr;
}

void Context::state(Shader::Blend newBlend, bool writesDepth, bool testsDepth, bool twoSided, bool mirrored) {
    if (blend_ != static_cast<int>(newBlend)) {
        blend_ = static_cast<int>(newBlend);
        if (newBlend == Shader::Blend::Opaque)
            glDisable(GL_BLEND);
        else
            glEnable(GL_BLEND);
        if (newBlend == Shader::Blend::Alpha)
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        if (newBlend == Shader::Blend::Additive) glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
        if (newBlend == Shader::Blend::Multiply) glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
    }
    auto toggle = [](int& now, bool wanted, GLenum what) {
        if (now == static_cast<int>(wanted)) return;
        now = wanted;
        if (wanted)
            glEnable(what);
        else
            glDisable(what);
    };
    toggle(cull_, !twoSided, GL_CULL_FACE);
    // With the depth test off, GL writes no depth either, whatever the mask says.
    toggle(depthTest_, testsDepth, GL_DEPTH_TEST);
    if (depthWrite_ != static_cast<int>(writesDepth)) glDepthMask(static_cast<GLboolean>(depthWrite_ = writesDepth));
    // Triangles run clockwise seen from the front_; a mirrored object turns them round.
    if (front_ != static_cast<int>(mirrored)) glFrontFace((front_ = mirrored) ? GL_CCW : GL_CW);
}

// Draws one triangle whose corners the vertex shader makes. Blending, depth and culling stay as
// they are, so the caller sets them first.
void Context::full(GLuint id) {
    use(id);
    glBindVertexArray(emptyArray);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

} // namespace gl
