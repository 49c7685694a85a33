#pragma once
// Colours the parts of an opponent's car.

#include <string>

#include "engine/Maths.h"

class MeshRenderer;
class SceneObject;

namespace cartint {

// All its materials; a shader that doesn't exist leaves theirs. A ghost's become as solid as the colour's alpha says.
void paint(MeshRenderer* renderer, Color color, const std::string& shaderName = "");
void paintPart(MeshRenderer* renderer, Color color, const std::string& shaderName = ""); // but trim ("..._Misc") turns white

// White with that alpha: the wheels and the spoiler that the car wears.
void whitenWheels(const SceneObject& car, float alpha, const std::string& shaderName = "");
void whitenTail(const SceneObject& car, float alpha, const std::string& shaderName = "");

} // namespace cartint
