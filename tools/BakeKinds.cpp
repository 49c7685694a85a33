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

std::vector<BakeKind> bakeKinds() {
    const std::vector<std::string> sounds = {"Sound", "Music"}, cars = {"Car", "Decal", "Mesh", "SceneryText"};
    return {madeBy(sounds, soundKind()),
            madeBy(sounds, musicKind()),
            madeBy({"Track", "Scene", "Theme", "Mesh", "House", "Land"}, trackKind()),
            madeBy(cars, carKind()),
            madeBy(cars, wheelKind()),
            madeBy(cars, decalKind()),
            madeBy(cars, plateKind()),
            madeBy(cars, posterKind()),
            madeBy({"Grain", "SceneryMesh"}, grainKind()),
            madeBy({"Sprite"}, spriteKind()),
            madeBy({"Stage", "Mesh"}, stageKind())};
}
