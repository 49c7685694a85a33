/*
 * Describes how a track is baked: the plan names a theme, the theme names its props, and all of
 * them go to writeTrack. Files are opened through dependsOn, so that they are noted as what the
 * track depends on.
 */
#include "TrackKind.h"

#include "TrackScene.h"

BakeKind trackKind() {
    auto bake = [](const Description& from, BakeOutput& out) {
        TrackPlan plan = TrackPlan::read(from);
        auto read = [&out](const std::string& path) {
            return Description::read(out.dependsOn(path + ".json"), "data/" + path + ".json");
        };
        auto named = [&](const Description& by, const char* key, const std::string& path) {
            // Checked before reading so that the message points at the field that names the file.
            if (!std::filesystem::exists(out.dependsOn(path + ".json"))) by.fail(key, "there is no data/" + path + ".json");
            return read(path);
        };
        Description look = named(from, "theme", "Themes/" + plan.theme);
        Theme theme = Theme::read(look);
        SceneryProps props(named(look, "props", theme.props), plan.seed), items(read("Themes/Items.props"), plan.seed);
        writeTrack(
            plan, theme, items, [&](const Theme& lit) { return TrackWorld::build(plan, lit, props); }, out);
    };
    return {.name = "track",
            .folder = "Tracks",
            .extension = ".json",
            .bake = bake,
            .inMenus = {"RaceFieldTextures/", "TransferedPictures/MiniMap/"}};
}
