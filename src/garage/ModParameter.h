#pragma once

#include <string>

class SceneObject;

// The fitted parts of one car, by save key, as screens pass them on.
struct ModParameter {
    int colorIdx = 0, wheelIdx = 0, bumpersFIdx = 0, bumpersRIdx = 0, exhaustIdx = 0, hoodIdx = 0, sideSkirtsIdx = 0, tailIdx = 0,
        decalIdx = 0, licenseIdx = 0, nitroFxIdx = 0;
    std::string licenseStr; // on the plate: the owner's name

    void initPlayerMod(const std::string& carName);
    void dress(SceneObject* showModel, const std::string& carName, bool withNitro) const;
    bool operator==(const ModParameter&) const = default;
};
