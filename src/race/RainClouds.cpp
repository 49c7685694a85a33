/*
 * Turns the current scene's weather from sunny to rainy in one pass over its Environment, its
 * first directional light and its renderers. The old colours feed the new ones, so each is read
 * before it is overwritten.
 */
#include "race/RainClouds.h"

#include "engine/World.h"
#include "engine/graphics/Graphics.h"

namespace {

constexpr float kFaintSun = 0.2f; // scenes made for rain have a smaller one

// The weights add up to 1, so a grey keeps its value.
float brightness(Color c) { return glm::dot(Vec3(c), Vec3(0.3f, 0.59f, 0.11f)); }

Color greyer(Color c, float share, float strength) {
    return Color(glm::mix(Vec3(c), Vec3(brightness(c)), share) * strength, c.a);
}

} // namespace

void bringRainClouds() {
    Environment* around = Environment::current();
    if (!around || around->sunSize <= kFaintSun) return;

    // Taken from the old horizon, which turns white below.
    const Color clouds(Vec3(0.94f, 0.99f, 1.06f) * (brightness(around->skyHorizon) * 0.72f), 1);
    around->skyTint = clouds;
    around->skyTop = Color(0.62f, 0.64f, 0.68f, 1);
    around->skyHorizon = Color(1);
    around->skyGround = Color(0.6f, 0.6f, 0.6f, 1);
    around->haze = clouds;
    around->hazeDensity *= 1.8f;
    around->clouds = 0.8f;
    // With sunSize at 0, a second call on this scene returns at the top and darkens nothing twice.
    around->sunSize = around->stars = around->aurora = 0;
    for (Color* light : {&around->ambientSky, &around->ambientEquator, &around->ambientGround})
        *light = greyer(*light, 0.7f, 0.95f);

    for (Light* light : Light::all()) {
        // The floor of 0.2 keeps the division below from blowing up on a channel near 0.
        if (light->kind != Light::Kind::Directional) continue;
        // The sun's colour lies in the land's: take most of it out again.
        const Vec3 sun = glm::max(Vec3(light->color), Vec3(0.2f));
        // Needs the light's old colour, so it goes before greyer(). White light gives a factor of
        // 0.74 on all channels.
        around->daylight =
            Color(Vec3(around->daylight) * glm::mix(Vec3(1), Vec3(brightness(light->color)) / sun, 0.7f) * 0.74f, 1);
        light->color = greyer(light->color, 0.8f, 1);
        light->intensity *= 0.35f;
        break;
    }

    const auto drawn = MeshRenderer::all(); // a copy: switching one off changes the list
    for (MeshRenderer* renderer : drawn) {
        const auto material = renderer->sharedMaterial();
        if (material && material->name == "Shade") renderer->setEnabled(false);
    }
}
