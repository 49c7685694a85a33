#pragma once
// What all parts of the GL renderer share: the programs, and state that is only set when it changes.

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/desktop/GlTools.h"

namespace gl {

constexpr int kMirrorUnit = 0, kShadowUnit = 1, kFirstUnit = 2; // texture units; 0 is also used for uploads

// A surface shader is made once for each mixture of these. From `FirstTexture` on, a bit for each of its textures that is set.
enum Variant : unsigned { Mirrors = 1, Beam = 2, Shadows = 4, OnControl = 8, FirstTexture = 16 };
unsigned textureVariant(const Material& material);

class Context {
public:
    Context();
    const bool software = isSoftware();
    GLuint emptyArray = 0; // for shaders that make their corners themselves

    // Programs are made when first asked for; 0, or one without an id, when they don't compile.
    GLuint program(const std::string& name, const std::string& defines = ""); // engine/NAME.vert and .frag
    // engine/NAME.frag over a whole target, after the shader file `common`.
    GLuint screenProgram(const std::string& name, const std::string& defines = "", const std::string& common = "");
    const Program& surface(const std::shared_ptr<const Shader>& shader, unsigned variant);
    std::vector<std::string> names; // of the programs so far
    GLint place(GLuint program, const char* uniform);

    void use(GLuint program);
    void set(const Program& program, const Material& material);
    void state(Shader::Blend blend, bool writesDepth, bool testsDepth, bool twoSided, bool mirrored);
    void flatState() { state(Shader::Blend::Opaque, false, false, true, false); }
    void full(GLuint program);                     // draws over the whole viewport
    void forgetState();                            // somebody else has set it
    void forgetMaterial() { material_ = nullptr; } // it goes, and another may take its address

private:
    std::map<std::pair<std::shared_ptr<const Shader>, unsigned>, std::unique_ptr<Program>> surfaces_;
    std::map<std::string, GLuint> programs_;
    std::map<std::pair<GLuint, std::string>, GLint> places_;

    GLuint program_ = 0;
    int blend_ = -1, cull_ = -1, front_ = -1, depthWrite_ = -1, depthTest_ = -1;
    const Material* material_ = nullptr;
    std::uint32_t materialVersion_ = 0;
    const Program* materialProgram_ = nullptr;
};

} // namespace gl
