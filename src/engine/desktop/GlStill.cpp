#include "engine/desktop/GlStill.h"

#include <string_view>

namespace gl {
namespace {

struct Print {
    std::uint64_t sum = 0;

    void bytes(const void* data, std::size_t size) {
        sum = sum * 1099511628211u + std::hash<std::string_view>()({static_cast<const char*>(data), size});
    }
    template <typename... T> void values(const T&... value) { (bytes(&value, sizeof value), ...); }
    template <typename T> void list(const std::vector<T>& all) { bytes(all.data(), all.size() * sizeof(T)); }

    void picture(const Texture* texture) {
        const auto* device = texture ? static_cast<const TextureDevice*>(texture->device.data.get()) : nullptr;
        if (texture) values(texture->version, device ? device->shows : newNumber());
    }
    void item(const DrawItem& item) {
        const auto* device = static_cast<const MeshDevice*>(item.mesh->device.data.get());
        const MeshData& data = item.mesh->data;
        if (item.renderer)
            values(item.mesh->version, device ? device->number : newNumber(), item.renderer->castsShadow);
        else // cards are filled anew for every frame
            list(data.positions), list(data.colors), list(data.uvs);
        values(item.part, item.world, item.material->shader().get());
        for (const auto& [name, value] : item.material->values()) {
            bytes(name.data(), name.size());
            values(value.vector, value.scale, value.isSet);
            picture(value.texture.get());
        }
    }
};

} // namespace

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
        const Shader* shader = item.material->shader().get();
        if (shader && shader->moves) return newNumber();
        print.item(item);
    }
    return print.sum;
}

} // namespace gl
