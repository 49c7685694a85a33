/*
 * Folds what a camera is about to draw into one number, so that a view with the same number as
 * before can count as the same picture. Light and camera go in first, then the lamps, then the
 * draws in their order. Where sameness can't be promised, newNumber() is used instead and makes
 * the result differ.
 */
#include "engine/desktop/GlStill.h"

#include "engine/Clock.h"

namespace gl {

void Print::picture(const Texture* texture) {
    const auto* device = texture ? static_cast<const TextureDevice*>(texture->device.data.get()) : nullptr;
    // `shows` stands for what was drawn into a render target. A texture without a device has no
    // such number yet, so a fresh one makes the view count as changed.
    if (texture) values(texture->version, device ? device->shows : newNumber());
}

void Print::material(const Material& material) {
    values(material.shader().get());
    if (material.shader() && material.shader()->moves) values(Clock::time()); // stands while the game is paused
    for (const auto& [name, value] : material.values()) {
        bytes(name.data(), name.size());
        values(value.vector, value.scale, value.isSet);
        picture(value.texture.get());
    }
}

std::uint64_t fingerprint(const CameraView& view, const Lighting& lighting, std::uint64_t sky) {
    const Camera& camera = *view.camera;
    if (camera.clear != Camera::Clear::Sky && camera.clear != Camera::Clear::Color) return newNumber(); // over what is there
    Frame light = lighting.frame();
    light.viewProjection = camera.projection() * camera.view();
    light.sunView = Mat4(0), light.eyeTime = Vec4(0); // of whichever camera drew last
    Print print;
    print.values(light, lighting.shadowsOn, sky, camera.clear, camera.color, camera.viewport);
    print.list(lighting.lamps);
    for (const DrawItem& item : view.draws) {
        const auto* device = static_cast<const MeshDevice*>(item.mesh->device.data.get());
        const MeshData& data = item.mesh->data;
        // A mesh with a renderer is known by its version and device number, which is cheaper than
        // hashing its vertices.
        if (item.renderer)
            print.values(item.mesh->version, device ? device->number : newNumber(), item.renderer->castsShadow);
        else // cards are filled anew for every frame
            print.list(data.positions), print.list(data.colors), print.list(data.uvs);
        print.values(item.part, item.world);
        print.material(*item.material);
    }
    return print.sum;
}

} // namespace gl
