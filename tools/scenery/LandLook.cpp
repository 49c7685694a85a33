/*
 * Reads a theme's colours in an order that lets each fall back on the one before: a region's
 * ground on the general ground, shore and quay on its roadside colour. Only then does the water
 * part, where there is one, replace shore and quay.
 */
#include "LandLook.h"

LandLook::Ground LandLook::Ground::read(const Description& from, const Ground& fallback) {
    return {from.color("open", fallback.open), from.color("roadside", fallback.roadside), from.color("slope", fallback.slope),
            from.color("patch", fallback.patch)};
}

LandLook LandLook::read(const Description& theme) {
    LandLook look;
    look.ground = Ground::read(theme.part("ground"), {});
    look.shore = look.quay = look.ground.roadside;
    if (theme.has("regions"))
        for (const auto& [name, d] : theme.part("regions").members()) look.regions[name] = Ground::read(d, look.ground);
    if (theme.has("water")) {
        Description water = theme.part("water");
        look.shore = water.color("shore", look.shore);
        look.quay = water.color("quay", look.quay);
        // Read without a fallback, unlike shore and quay.
        look.deep = water.color("deep");
        look.shallow = water.color("shallow");
    }
    return look;
}
