#pragma once
// Writes the scene of one hour of a track. TrackScene.cpp has the whole and the world, TrackMaterials.cpp its files,
// TrackSceneRoad.cpp what each road has of its own, TrackSceneItems.cpp what lies on the roads.

#include <functional>
#include <map>
#include <set>

#include "SceneXml.h"
#include "TrackScene.h"

class TrackWriter {
public:
    using Shapes = std::map<std::string, std::string>; // of the track's meshes, as hashes, by path

    // `relit`: the world was lit anew for this scene, whose meshes are those of `shapes` in other colours.
    TrackWriter(const TrackPlan& plan, const Theme& theme, const SceneryProps& items, const TrackWorld& world, BakeOutput& out,
                const std::string& scene, Shapes& shapes, bool relit)
        : plan_(plan), theme_(theme), items_(items), world_(world), out_(out), scene_(scene), shapes_(shapes),
          first_(scene == plan.name), relit_(relit), base_("Tracks/" + plan.name + "/"), open_(theme.light, {}) {}

    void write();

private:
    // --- files
    void materials();
    void signMaterial(const TrackPicture& sheet, const std::string& name);
    void waterMaterial();
    std::string roadMaterial(std::size_t variant) const;
    bool isNew(const std::string& name) {
        return first_ && written_.insert(name).second;
    } // hours and reversed roads share meshes
    // These write the mesh and give its path; "" when it is empty. `litMesh` is for what was lit with the world.
    std::string mesh(const SceneryMesh& mesh, const std::string& name, const std::string& material, bool withUvs = false);
    std::string litMesh(const SceneryMesh& mesh, const std::string& name, const std::string& material, bool withUvs = false);
    std::string solid(const MeshData& data, const std::string& name);

    // --- the world
    static void drawn(SceneXml parent, const std::string& name, const std::string& near, const std::string& far,
                      float farDistance, float hideDistance, const std::string& material = "");
    static SceneXml renderer(SceneXml object, const std::string& mesh);
    void surroundings(SceneXml scene);
    void land(SceneXml scene);
    void lessons(SceneXml scene);
    void race(SceneXml scene);

    // --- a road
    static float slotDistance(int slot);
    void road(SceneXml scene, std::size_t index, const TrackPlan::Variant* back = nullptr);
    void pieces(SceneXml road, std::size_t index, const std::string& tag);
    void colliders(SceneXml road, std::size_t index, const std::string& tag);
    void verges(SceneXml system, std::size_t index);
    void shelters(SceneXml road, std::size_t index);
    void closedBranches(SceneXml road, std::size_t index, const std::string& tag);
    void traffic(SceneXml road, const TrackLine& line);
    void roadBlocks(SceneXml road, const TrackLine& line, const std::vector<TrackMouth>& mouths, const std::string& tag);
    void startShow(SceneXml road, SceneXml system, const TrackLine& line);
    void guidePosts(SceneXml road, const TrackPlan::Variant& variant);
    void mapLine(SceneXml road, const TrackLine& line, const std::string& tag);

    // --- items
    struct Model { // the meshes of a pick-up or gate; written once
        std::string solid, signs;
    };
    using Choice = std::function<bool(const TrackPlan::Item&)>;
    const Model& model(const std::string& name);
    void show(SceneXml object, const std::string& name, float hideDistance = 0);
    void paint(SceneXml scene, const TrackLine& line, const std::string& name, bool chequered);
    void items(SceneXml scene);
    void ownItems(SceneXml road, std::size_t index);
    void layers(SceneXml parent, const char* others, const Choice& chosen);
    void group(SceneXml parent, const Choice& chosen);
    void jumpBoards(SceneXml road, const TrackLine& driven, bool isBack);

    const TrackPlan& plan_;
    const Theme& theme_;
    const SceneryProps& items_;
    const TrackWorld& world_;
    BakeOutput& out_;
    std::string scene_;
    Shapes& shapes_;
    bool first_; // the track's own hour, which writes the meshes
    bool relit_;
    std::set<std::string> written_;
    std::string base_;
    SceneryLight open_; // sun and sky, nothing in the way
    std::map<std::string, Model> models_;
};
