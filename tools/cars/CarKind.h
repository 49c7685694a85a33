#pragma once
// Cars/NAME.json becomes Cars/NAME/show.xml (garage), Cars/NAME/race.xml, their meshes, a picture and a shadow.
// CarWheels/NAME.json with a "set" becomes a wheel set that fits every car.

#include "Baker.h"
#include "CarBody.h"

BakeKind carKind();
BakeKind wheelKind();

// `slots`: the finishes that the mesh has parts for, in this order; empty: those it needs.
// `paint`: the material of the painted surfaces.
MeshData carMesh(const shapes::Surface& surface, bool race, const std::string& paint = "",
                 std::vector<carMaterials::Finish> slots = {});

// All in one part, for far away. What isn't paint keeps its colour in the vertices; the paint's shader knows it by uv.x:
// smoothness above this number. uv.y: 1 where it glows.
constexpr float kOwnColorUv = 8;
MeshData joinedCarMesh(const shapes::Surface& surface, carMaterials::Finish wears, const std::string& paint = "");
