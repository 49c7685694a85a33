/*
 * Bakes a track: the plan names the theme and the theme names its props, so they are read in that
 * order, each noted as a dependency of the output, before writeTrack builds and writes the scenes.
 */
#include "TrackKind.h"

#include "TrackScene.h"

BakeKind trackKind() {
    return {"track", "Tracks", ".json", [](const Description& from, BakeOutput& out) {
                TrackPlan plan = TrackPlan::read(from);
                auto read = [&out](const std::string& path) {
                    return Description::read(out.dependsOn(path + ".json"), "data/" + path + ".json");
                };
                Theme theme = Theme::read(read("Themes/" + plan.theme));
                SceneryProps props(read(theme.props), plan.seed), items(read("Themes/Items.props"), plan.seed);
                writeTrack(plan, theme, items, TrackWorld::build(plan, theme, props), out);
            }};
}
