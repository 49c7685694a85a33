// The files beside a track's scene: materials and meshes.

#include <algorithm>
#include <utility>

#include "TrackMirror.h"
#include "TrackWriter.h"
#include "engine/io/Json.h"

namespace {

// Widening to double first keeps float noise out of the JSON: 0.42f times 1000 is about 419.99999,
// rounds to 420 and is written as 0.42.
double rounded(float value) { return std::round(static_cast<double>(value) * 1000) / 1000; }
Json rgb(Vec3 c) { return {rounded(c.r), rounded(c.g), rounded(c.b)}; }

void writeMaterial(BakeOutput& out, const std::string& path, const Json& material) {
    out.text(path + ".mat", json::write(material) + "\n");
}

} // namespace

// It mirrors this hour's sky.
void TrackWriter::waterMaterial() {
    // The name carries the scene, so each scene has its own water. Both sky colours are divided by
    // the daylight, so it must not be 0 in any channel.
    writeMaterial(out_, base_ + "water_" + scene_,
                  {{"shader", "water"},
                   {"_Deep", rgb(theme_.land.deep)},
                   {"_Shallow", rgb(theme_.land.shallow)},
                   {"_Top", rgb(theme_.sky.top / theme_.sky.daylight)},
                   {"_Horizon", rgb(theme_.sky.horizon / theme_.sky.daylight)}});
}

void TrackWriter::materials() {
    for (std::size_t i = 0; i < plan_.variants.size(); ++i) {
        Json road{{"shader", "road"},
                  {"_Grain", "Grains/Road"},
                  {"_Asphalt", rgb(glm::mix(theme_.asphalt, theme_.worn, 0.42f))},
                  {"_Verge", rgb(theme_.verge)},
                  {"_EdgeLine", rgb(theme_.edgeLine)},
                  {"_MiddleLine", rgb(theme_.middleLine)},
                  {"_KerbA", rgb(theme_.kerbA)},
                  {"_KerbB", rgb(theme_.kerbB)}};
        // `mirrors` is either empty or runs parallel to the variants, so index i means the same
        // road in both.
        if (i < world_.mirrors.size()) {
            const TrackPicture& picture = world_.mirrors[i];
            const std::string path = base_ + "mirror" + plan_.variants[i].suffix;
            out_.image(path + ".png", picture.width, picture.height, picture.rgba);
            road["texture"] = path;
            // The first number turns metres along this variant into 0 to 1 across the picture, the
            // same mapping by which Strip::add chose the column. The second is the height at which
            // the picture ends.
            road["_Mirror"] = {1 / plan_.variants[i].line.length(), TrackMirror::kReach, 0};
        }
        writeMaterial(out_, roadMaterial(i), road);
        // Without mirrors roadMaterial() gives the same path for each variant, so one pass writes
        // it.
        if (world_.mirrors.empty()) break; // all share it
    }
    for (const auto& [name, upright] : {std::pair("ground", 60), std::pair("sides", 9)})
        writeMaterial(out_, base_ + name,
                      {{"shader", "ground"}, {"texture", "Grains/Ground"}, {"_Grain", {theme_.paved ? 1 : 0, upright, 0}}});
    // Below a covered sky the road's shadows are hardly seen.
    const float sun = theme_.light.sun.g / (theme_.light.sun.g + theme_.light.sky.g);
    // The shade fades with the sun's share of the light: up to 0.4 it is invisible, at 0.5 its
    // alpha is 0.21, from 0.6 on it stays at 0.42.
    writeMaterial(out_, base_ + "Shade",
                  {{"shader", "fade"}, {"color", {0.09, 0.05, 0.12, rounded(0.42f * std::clamp(5 * sun - 2, 0.0f, 1.0f))}}});
    if (const auto& windows = theme_.windows; !theme_.houses.empty())
        writeMaterial(out_, base_ + "houses",
                      {{"shader", "houses"},
                       {"_Lit", {rounded(windows.lit), 0, 0}},
                       {"_Warm", rgb(windows.warm)},
                       {"_Cool", rgb(windows.cool)},
                       {"_Glass", rgb(windows.glass)}});
    signMaterial(world_.signSheet, "signs");
    signMaterial(items_.signs().picture, "itemsigns");
}

void TrackWriter::signMaterial(const TrackPicture& sheet, const std::string& name) {
    // A sheet without width means that there are no such signs; neither picture nor material is
    // written.
    if (!sheet.width) return;
    out_.image(base_ + name + ".png", sheet.width, sheet.height, sheet.rgba);
    writeMaterial(out_, base_ + name, {{"shader", "sign"}, {"texture", base_ + name}});
}

// Variants have their own where the road mirrors what stands beside it.
std::string TrackWriter::roadMaterial(std::size_t variant) const {
    // materials() writes under this same name, so meshes that ask here find their material.
    return base_ + "road" + (world_.mirrors.empty() ? "" : plan_.variants[variant].suffix);
}

// Returns the path without its ending, or "" for an empty mesh, which gets no file. A name that
// isNew() turns down yields the path alone, so two different meshes must not share a name.
std::string TrackWriter::mesh(const SceneryMesh& mesh, const std::string& name, const std::string& material, bool withUvs) {
    if (mesh.empty()) return "";
    if (!isNew(name)) return base_ + name;
    MeshData data = mesh.toMesh(material, withUvs);
    data.normals.clear(); // its light is in the colours
    out_.mesh(base_ + name + ".mesh", data);
    return base_ + name;
}

// Meshes whose colours depend on the scene. The first scene writes the whole mesh and notes a hash
// of its shape; a relit scene writes only its colours if the shape is still the same. Otherwise
// this is plain mesh().
std::string TrackWriter::litMesh(const SceneryMesh& mesh, const std::string& name, const std::string& material, bool withUvs) {
    if (mesh.empty() || (!first_ && !relit_)) return this->mesh(mesh, name, material, withUvs);
    MeshData data = mesh.toMesh(material, withUvs);
    data.normals.clear();
    // The colours are taken out before the hash, so that a change of light alone doesn't count as
    // another shape.
    const std::vector<Color> colors = std::exchange(data.colors, {});
    const std::string shape = contentHash(data.encode()), shared = base_ + name;
    if (first_) {
        shapes_[shared] = shape;
        return this->mesh(mesh, name, material, withUvs);
    }
    const std::string own = base_ + scene_ + "/" + name;
    // A second request for the same name in this scene gets the path and writes nothing.
    if (!written_.insert(own).second) return own;
    if (shapes_[shared] == shape)
        out_.bytes(own + ".paint", MeshData::encodePaint(shared, colors));
    else {
        // The shape differs from the shared one, so colours alone would not fit its vertices; the
        // whole mesh goes out with them put back.
        data.colors = colors;
        out_.mesh(own + ".mesh", data);
    }
    return own;
}

// Unlike mesh(), this keeps the normals and writes even empty data.
std::string TrackWriter::solid(const MeshData& data, const std::string& name) {
    if (isNew(name)) out_.mesh(base_ + name + ".mesh", data);
    return base_ + name;
}
