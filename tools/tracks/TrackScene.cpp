/*
 * Writes a built track out as files. For one look of the track, write() fills a scene document:
 * its helpers store meshes and hang nodes under it that name those meshes, and the text is saved
 * when the last helper is done. writeTrack() runs this for the theme itself and then for each hour
 * of the plan, adds the loading pictures, and finishes with the mini maps. The writers of one
 * track share a Shapes object, so they have to run one after another.
 */
#include "TrackScene.h"

#include <algorithm>

#include "TrackPictures.h"
#include "TrackWriter.h"

namespace {

// Whether some road passes within so many metres of the box around a mesh, as the renderer measures.
bool comesClose(const TrackPlan& plan, const SceneryMesh& mesh, float reach) {
    // The box starts inside out, so that the first vertex sets both corners. Without vertices it
    // stays so, the clamp below lands a billion metres away, and the answer is false.
    Vec3 low(1e9f), high(-1e9f);
    for (const SceneryMesh::Vertex& v : mesh.vertices) low = glm::min(low, v.position), high = glm::max(high, v.position);
    for (const TrackPlan::Variant& road : plan.variants)
        for (float d = 0; d < road.line.length(); d += 10) {
            const TrackLine::Sample s = road.line.at(d);
            // The clamp gives the box's point nearest to the road's middle. Half the width is
            // added because the reach counts from the edge: on a road 24 m wide, the middle may be
            // up to reach + 12 away.
            if (glm::distance(s.position, glm::clamp(s.position, low, high)) < reach + s.width / 2) return true;
        }
    return false;
}

} // namespace

void TrackWriter::write() {
    if (first_) materials();
    // land() names this material with the scene's name in it, so each scene writes its own,
    // whereas materials() runs only for a writer with first_ set.
    waterMaterial();
    pugi::xml_document document;
    const SceneXml scene = SceneXml(document).add("scene");
    surroundings(scene);
    land(scene);
    for (std::size_t i = 0; i < plan_.variants.size(); ++i) road(scene, i);
    // A reversed road goes over the meshes of the variant it is the reverse of; only its
    // direction, name and what depends on them come from back.road.
    for (const TrackPlan::Reversed& back : plan_.reversed) road(scene, back.of, &back.road);
    items(scene);
    lessons(scene);
    race(scene);
    // The cameras, which glare towards this track's sun.
    scene.add("object", {{"use", "Tracks/Rig"}})
        .object("LensFlaresFixed")
        .object(scene_, {{"pos", theme_.light.toSun * 1000.0f}})
        .add("OnRenderFlare", {{"minBloom", 0}, {"maxBloom", 2}});
    out_.text("Scenes/" + scene_ + ".xml", SceneXml::text(document));
}

SceneXml TrackWriter::renderer(SceneXml object, const std::string& mesh) {
    // Returns the new node, so that callers can add distances or materials to it. Light and shade
    // are baked into the colours, hence no cast shadows.
    return object.add("MeshRenderer", {{"mesh", mesh}, {"castsShadow", false}});
}

void TrackWriter::drawn(SceneXml parent, const std::string& name, const std::string& near, const std::string& far,
                        float farDistance, float hideDistance, const std::string& material) {
    // No near mesh means no object at all, even if there is a far one. So callers can pass parts
    // that a place lacks without asking first.
    if (near.empty()) return;
    const SceneXml drawing = renderer(parent.object(name), near);
    if (!material.empty()) drawing.set({{"materials", material}});
    if (!far.empty()) drawing.set({{"farMesh", far}, {"farDistance", farDistance}});
    if (hideDistance > 0) drawing.set({{"hideDistance", hideDistance}});
}

void TrackWriter::surroundings(SceneXml scene) {
    const TrackSky& sky = theme_.sky;
    const auto color = SceneXml::color;
    // Light is reckoned in linear values; it has to go through screenColor before it can stand
    // beside the sky's colours.
    const auto ambient = [&](Vec3 light) { return color(Vec3(screenColor(light))); };
    const Vec3 above(theme_.light.sky), below(theme_.light.ground), sun(theme_.light.sun);
    scene.object("Environment")
        .add("Environment", {{"skyTop", color(sky.top)},
                             {"skyHorizon", color(sky.horizon)},
                             {"skyGround", color(sky.ground)},
                             {"haze", color(sky.haze)},
                             {"hazeDensity", std::to_string(sky.hazeDensity)},
                             {"sunSize", sky.sunSize},
                             {"clouds", sky.clouds},
                             {"stars", sky.stars},
                             {"aurora", sky.aurora},
                             {"daylight", color(sky.daylight)},
                             {"ambientSky", ambient(above)},
                             {"ambientEquator", ambient((above + below) * 0.5f)},
                             {"ambientGround", ambient(below)}});
    // The sun is split into a tint and an intensity. The floor of 0.01 keeps a black sun from
    // dividing by zero.
    const float strongest = std::max({sun.r, sun.g, sun.b, 0.01f});
    // Dividing by the screen colour of the same 0.7 makes a white sun exactly white: (3, 3, 3)
    // gives intensity 3 and tint (1, 1, 1).
    const Vec3 tint = Vec3(screenColor(sun / strongest * 0.7f)) / Vec3(screenColor(Vec3(0.7f)));
    // A light shines along its forward direction, so the direction to the sun is turned round.
    scene.object("Sun", {{"rot", maths::eulerAngles(maths::lookRotation(-theme_.light.toSun))}})
        .add("Light", {{"color", color(tint)}, {"intensity", strongest}});
}

void TrackWriter::land(SceneXml scene) {
    const std::string baked = "Tracks/Land";
    const SceneXml world = scene.object("World");
    for (std::size_t i = 0; i < world_.land.size(); ++i) {
        std::string n = std::to_string(i);
        drawn(world, "Land " + n, litMesh(world_.land[i].near, "land_" + n, base_ + "ground"),
              litMesh(world_.land[i].far, "landfar_" + n, base_ + "ground"), TrackWorld::kLandFar, 0);
    }
    for (std::size_t i = 0; i < world_.details.size(); ++i) {
        // For a detail far from the roads, the far mesh takes the place of the near one and keeps
        // its file name; the full mesh is then not written.
        const TrackWorld::Detail& d = world_.details[i];
        std::string n = std::to_string(i);
        // Cameras keep to the roads: what they never come close to needs no close look.
        if (!d.propsFar.empty() && !comesClose(plan_, d.props, TrackWorld::kPropsFar))
            drawn(world, "Props " + n, litMesh(d.propsFar, "propsfar_" + n, baked), "", 0, TrackWorld::kPropsHide);
        else
            drawn(world, "Props " + n, litMesh(d.props, "props_" + n, baked), litMesh(d.propsFar, "propsfar_" + n, baked),
                  TrackWorld::kPropsFar, TrackWorld::kPropsHide);
        drawn(world, "Signs " + n, litMesh(d.signs, "signs_" + n, base_ + "signs", true), "", 0, TrackWorld::kPropsHide);
        drawn(world, "Small " + n, litMesh(d.small, "small_" + n, baked), "", 0, TrackWorld::kSmallHide);
        // The key serves three times: in the object's name, in the mesh's file name and as the
        // material under Tracks/. A new kind of sheet therefore needs a material of that name.
        for (const auto& [material, sheet] : d.sheets)
            drawn(world, material + " " + n, litMesh(sheet, material + "_" + n, "Tracks/" + material, true), "", 0,
                  material == "Crowd" ? TrackWorld::kCrowdHide : TrackWorld::kSheetsHide);
    }
    // A hide distance of 0 sets no attribute, so houses, horizon and water are not hidden by
    // distance.
    for (std::size_t i = 0; i < world_.houses.size(); ++i)
        drawn(world, "Houses " + std::to_string(i),
              litMesh(world_.houses[i], "houses_" + std::to_string(i), base_ + "houses", true), "", 0, 0);
    for (std::size_t i = 0; i < world_.horizon.size(); ++i)
        drawn(world, "Horizon " + std::to_string(i), litMesh(world_.horizon[i], "horizon_" + std::to_string(i), baked), "", 0, 0);
    // The mesh itself names no material; the renderer gets the one of this scene, so the water can
    // change with the hour while its shape stays.
    for (std::size_t i = 0; i < world_.water.size(); ++i)
        drawn(world, "Water " + std::to_string(i), mesh(world_.water[i], "water_" + std::to_string(i), "", true), "", 0, 0,
              base_ + "water_" + scene_);
}

// Where the lessons of the first race put cars: on the main straight, and before the first bend that asks for a drift.
void TrackWriter::lessons(SceneXml scene) {
    const TrackLine& line = plan_.variants[0].line;
    std::vector<TrackBend> bends = plan_.variants[0].bends();
    std::erase_if(bends, [](const TrackBend& bend) { return !bend.asksForDrift(); });
    // The bend that starts soonest after the finish. The first variant must have one that asks for
    // a drift, for min needs a range that is not empty.
    const TrackBend first = std::ranges::min(bends, {}, &TrackBend::from);
    const SceneXml places = scene.object("Lessons");
    // Places stand 10 cm above the road and look along it. Sideways counts from the middle, to the
    // right.
    const auto place = [&](const char* name, float along, float side) {
        places.object(name).at(line.point(along, side, 0.1f), line.at(along).forward);
    };
    place("AutoDriftReset", first.from - 130, 0);
    place("AfterDriftLookAt", first.to + 80, 0);
    // Metres after the finish: CrashRacer stands 35 m behind CrashReset, and the look-at point
    // lies 120 m ahead of it. The straight must be long enough for all of them.
    place("CrashReset", 350, -1);
    place("CrashRacer", 315, 0);
    place("CrashLookAt", 470, -1);
    place("AutoCrashRacer", 430, 2);
}

void TrackWriter::race(SceneXml scene) {
    // The values with a slash are paths of objects in the same scene. Whoever renames a child in
    // lessons() or a group in layers() must change it here too.
    const SceneXml control = scene.object("RaceScene")
                                 .add("RaceScene", {{"isNight", theme_.night},
                                                    {"NosItem", "/NosItem"},
                                                    {"SpeedUpItem", "/SpeedUpItem"},
                                                    {"mapCamera", "/Rig/MapCamera"},
                                                    {"autoDriftGuidePlayerResetPoint", "/Lessons/AutoDriftReset"},
                                                    {"afterAutoDriftGuideLookAtPoint", "/Lessons/AfterDriftLookAt"},
                                                    {"crashAIGuideResetPoint", "/Lessons/CrashReset"},
                                                    {"crashAIGuideAIGeneratePoint", "/Lessons/CrashRacer"},
                                                    {"playerCrashingAILookAtPoint", "/Lessons/CrashLookAt"},
                                                    {"autoCrashAIGuideAIGeneratePoint", "/Lessons/AutoCrashRacer"},
                                                    {"touchMediaPlayer", "/Rig/TouchClip"},
                                                    {"tiltMediaPlayer", "/Rig/TiltClip"}});
    std::vector<std::string> cars;
    for (const std::string& car : plan_.trafficCars) cars.push_back("@Cars/" + car + "/race");
    // Without traffic cars the attribute is left out instead of being written as an empty list.
    if (!cars.empty()) control.set({{"trafficCars", cars}});
}

void writeTrack(const TrackPlan& plan, const Theme& theme, const SceneryProps& items,
                const std::function<TrackWorld(const Theme&)>& build, BakeOutput& out) {
    // Built once and used for the theme's own scene and for each hour that leaves the shadows
    // where they are.
    const TrackWorld world = build(theme);
    TrackWriter::Shapes shapes;
    auto write = [&](const Theme& look, const std::string& scene, const TrackWorld& lit) {
        // The last argument compares addresses: it is true just for a world that was built anew
        // for an hour.
        TrackWriter(plan, look, items, lit, out, scene, shapes, &lit != &world).write();
        for (const TrackPlan::Picture& from : plan.pictures) {
            const TrackPicture loading = drawLoadingPicture(plan, look, lit, from);
            // Pictures of the first variant carry the scene's name alone; those of the others add
            // the variant's suffix.
            const std::string ending = from.variant > 0 ? "_" + plan.variants[from.variant].suffix : "";
            out.photo("RaceFieldTextures/" + scene + ending + ".jpg", loading.width, loading.height, loading.rgba);
        }
    };
    write(theme, plan.name, world);
    for (const TrackHour& hour : plan.hours) {
        Theme look = theme;
        look.night = hour.night;
        look.sky = hour.sky;
        look.light = hour.light;
        // Moved shadows are baked into the meshes, so they need a new world. It is built with the
        // theme's colours under the hour's sun, while the scene is written with the hour's look.
        // The temporary world lives until write() returns.
        if (hour.movesShadows(theme.light)) {
            Theme sunlit = theme; // the scene's tint makes the hour's colours of the theme's
            sunlit.light = hour.sunlight(theme.light);
            write(look, hour.scene, build(sunlit));
        } else
            write(look, hour.scene, world);
    }
    // The maps show the variants and not the light, so they are drawn once for all hours. With the
    // suffix "b", a track "T" gets T/T_b.png beside T/T.png.
    for (std::size_t i = 0; i < plan.variants.size(); ++i) {
        TrackPicture map = drawMiniMap(plan, i);
        const std::string& suffix = plan.variants[i].suffix;
        out.image("TransferedPictures/MiniMap/" + plan.name + "/" + plan.name + (suffix.empty() ? "" : "_" + suffix) + ".png",
                  map.width, map.height, map.rgba);
    }
}
