#pragma once
// Cars/NAME.json becomes Cars/NAME/show.xml (garage), Cars/NAME/race.xml, their meshes, a picture and a shadow.
// CarWheels/NAME.json with a "set" becomes a wheel set that fits every car.

#include "Baker.h"
#include "CarBody.h"

BakeKind carKind();
BakeKind wheelKind();

// `slots`: the finishes that the mesh has parts for, in this order; empty: those it needs.
MeshData carMesh(const shapes::Surface& surface, bool race, std::vector<carMaterials::Finish> slots = {});
