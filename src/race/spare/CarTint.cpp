/*
 * Colours renderers through their materials, and builds the colouring of car parts on that. Every
 * function here ends in paint(), which sets the shader, the colour and, where the material has it,
 * the opacity. The wheels and the spoiler are found by fixed paths below the car, and a car
 * without one of them is left as it is there.
 */
#include "race/spare/CarTint.h"

#include "engine/SceneObject.h"
#include "engine/graphics/Graphics.h"

namespace cartint {

void paint(MeshRenderer* renderer, Color color, const std::string& shaderName) {
    // A null renderer ends the loop before its first round, and empty material slots are skipped.
    for (int i = 0; renderer && i < renderer->materialCount(); ++i)
        if (const auto material = renderer->material(i)) {
            // The shader has to be set first, because the has() checks below choose the properties
            // to write by what the material then offers.
            if (!shaderName.empty()) material->setShader(shaderName);
            material->setColor(material->has("_TintColor") ? "_TintColor" : "_Color", color);
            if (material->has("_Opacity")) material->setFloat("_Opacity", color.a);
        }
}

void paintPart(MeshRenderer* renderer, Color color, const std::string& shaderName) {
    // Trim keeps the alpha of the colour, so it fades together with the painted parts.
    if (renderer) paint(renderer, renderer->object()->name.ends_with("_Misc") ? Color(1, 1, 1, color.a) : color, shaderName);
}

static void whiten(const SceneObject* holder, float alpha, const std::string& shaderName) {
    if (!holder) return;
    for (MeshRenderer* renderer : holder->getAllInChildren<MeshRenderer>(false)) paint(renderer, {1, 1, 1, alpha}, shaderName);
}

void whitenWheels(const SceneObject& car, float alpha, const std::string& shaderName) {
    whiten(car.child("CarBody/Wheels"), alpha, shaderName);
}
void whitenTail(const SceneObject& car, float alpha, const std::string& shaderName) {
    whiten(car.child("CarBody/Mod/Mod_Spoiler"), alpha, shaderName);
}

} // namespace cartint
