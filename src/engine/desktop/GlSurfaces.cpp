/*
 * Draws one item at a time: it finds the range of indices, picks the shader variant from material
 * and light, has the mesh uploaded, then sets state, program and uniforms before the call. For lit
 * shaders the nearest lamps are chosen here, item by item, because the shader takes four at the
 * most.
 */
#include "engine/desktop/GlSurfaces.h"

#include <cstddef>

namespace gl {
namespace {

constexpr int kMostLamps = 4; // as in data/Shaders/engine/world.frag

// The lamps that count most for a thing, the strongest first.
struct NearLamps {
    // These point into the list given to find(), so that list must stay unchanged until handTo()
    // has run. Entries from `count` on are not set.
    const Lamp* near[kMostLamps];
    int count = 0;

    void find(const std::vector<Lamp>& lamps, const DrawItem& item) {
        if (lamps.empty()) return;
        Vec3 low = item.mesh->minimum, high = item.mesh->maximum;
        if (item.renderer) item.renderer->bounds(low, high);
        float worth[kMostLamps];
        for (const Lamp& lamp : lamps) {
            // Measured to the nearest point of the item's box, so a lamp inside the box has
            // distance 0.
            float distance = glm::distance(lamp.position, glm::clamp(lamp.position, low, high));
            if (distance > lamp.range) continue;
            // Strength 2, range 10 and distance 5 give 2 * 0.5 + 0.01 = 1.01. The small last term
            // still gives a lamp at the very edge of its range some worth.
            float w = lamp.strength * (1 - distance / lamp.range) + 1e-3f * lamp.range;
            // An insertion sort that starts at the free place, or at 4, one past the end, when the
            // list is full. Weaker lamps move down and the fourth falls off; a lamp weaker than
            // all four stays at 4 and isn't stored.
            int at = count < kMostLamps ? count++ : kMostLamps;
            while (at > 0 && worth[at - 1] < w) {
                if (at < kMostLamps) worth[at] = worth[at - 1], near[at] = near[at - 1];
                --at;
            }
            if (at < kMostLamps) worth[at] = w, near[at] = &lamp;
        }
    }

    void handTo(const Program& with) const {
        glUniform1i(with.lampCount, count);
        if (!count) return;
        Vec4 places[kMostLamps], colors[kMostLamps], directions[kMostLamps];
        for (int i = 0; i < count; ++i)
            places[i] = near[i]->place, colors[i] = near[i]->color, directions[i] = near[i]->direction;
        glUniform4fv(with.lampPlaces, count, &places[0].x);
        glUniform4fv(with.lampColors, count, &colors[0].x);
        glUniform4fv(with.lampDirections, count, &directions[0].x);
    }
};

} // namespace

void Surfaces::draw(const DrawItem& item) {
    const std::shared_ptr<Shader>& shader = item.material->shader();
    if (!shader) return;
    MeshData::Part part;
    if (item.mesh->data.parts.empty())
        part.indexCount = static_cast<std::uint32_t>(item.mesh->data.indices.size());
    else
        part = item.mesh->data.parts[static_cast<std::size_t>(item.part)];
    if (!part.indexCount) return;

    unsigned variant = textureVariant(*item.material);
    NearLamps lamps;
    if (shader->lit) {
        if (item.material->getFloat("_Glossiness") > 0.45f || item.material->getFloat("_Metallic") > 0.1f) variant |= Mirrors;
        if (lighting_.shadowsOn) variant |= Shadows;
        lamps.find(lighting_.lamps, item);
    } else if (lighting_.beamOn() && shader->blend == Shader::Blend::Opaque)
        variant |= Beam;
    const Program& with = context_.surface(shader, variant);
    if (!with.id) return;
    const MeshDevice& mesh = prepare(*item.mesh);
    // A negative determinant means that the item is mirrored, which reverses the winding of its
    // triangles.
    context_.state(shader->blend, shader->writesDepth, shader->testsDepth, shader->twoSided,
                   glm::determinant(glm::mat3(item.world)) < 0);
    context_.use(with.id);
    context_.set(with, *item.material);
    if (shader->lit) lamps.handTo(with);
    glUniformMatrix4fv(with.world, 1, GL_FALSE, &item.world[0][0]);
    // Bound here as well, because prepare() returns without binding when the mesh is up to date.
    glBindVertexArray(mesh.array);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(part.indexCount), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(std::size_t(part.firstIndex) * 4));
}

} // namespace gl
