/*
 * Lists the asset kinds that the builder knows and ties each to the beginnings of the tool source
 * paths whose change bakes it again.
 */
#include "Baker.h"
#include "CarKind.h"
#include "CarPoster.h"
#include "DecalKind.h"
#include "GrainKind.h"
#include "SoundBake.h"
#include "SpriteBake.h"
#include "StageKind.h"
#include "TrackKind.h"

namespace {
BakeKind madeBy(std::vector<std::string> sources, BakeKind kind) {
    kind.sources = std::move(sources);
    return kind;
}
} // namespace

// The order counts: where two kinds match the same folder and extension, bakeAll gives the file to
// the one that comes first here.
std::vector<BakeKind> bakeKinds() {
    const std::vector<std::string> sounds = {"sound/"}, cars = {"cars/", "shapes/", "scenery/SceneryText"};
    return {madeBy(sounds, soundKind()),
            madeBy(sounds, musicKind()),
            madeBy({"tracks/", "scenery/"}, trackKind()),
            madeBy(cars, carKind()),
            madeBy(cars, wheelKind()),
            madeBy(cars, decalKind()),
            madeBy(cars, plateKind()),
            madeBy(cars, posterKind()),
            madeBy({"pictures/Grain", "scenery/SceneryMesh"}, grainKind()),
            madeBy({"pictures/Sprite"}, spriteKind()),
            madeBy({"stage/", "shapes/"}, stageKind())};
}
