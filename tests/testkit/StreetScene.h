#pragma once
// A street with houses, trees and cars, made in code: something to draw for tests and benchmarks.

#include "engine/SceneObject.h"
#include "engine/graphics/Graphics.h"

namespace street {

MeshData box(Vec3 minimum, Vec3 maximum, Color color = Color(1));
MeshData ball(float radius, int rings, Color color = Color(1));
MeshData car(bool far = false); // low-poly; parts "paint", "glass", "dark", "lamp"

// About 60 objects and 30,000 triangles; the camera stands on the road and looks along it.
Camera* build();

} // namespace street
