/*
 * Models the track in two ways: a ring of numbered nodes that gives the order of travel, and a
 * spline that gives places and headings between them. On creation each variant compares its name
 * with the match, and the one that fits becomes `instance` while the others remove themselves. The
 * heights and lengths are measured later, in `started`, so they hold no real values before that.
 * `vergeAt` joins both models by turning a share of the spline into a node number.
 */
#include "vehicle/XRoadSystem.h"

#include <algorithm>
#include <limits>

#include "core/PlayState.h"
#include "core/config/XGamePrefabs.h"
#include "engine/Describe.h"
#include "vehicle/spare/XNodeHandle.h"

REGISTER_COMPONENT(XRoadSystem);
REGISTER_COMPONENT(XRoadPathNode);

void XRoadSystem::RoadBlockInfo::describe(Describe& d) {
    d.field("roadBlock", &RoadBlockInfo::roadBlock).field("isForward", &RoadBlockInfo::isForward);
}

void XRoadSystem::Verge::describe(Describe& d) {
    d.field("from", &Verge::from).field("to", &Verge::to).field("edge", &Verge::edge).field("dust", &Verge::dust);
}

void XRoadSystem::describe(Describe& d) {
    d.field("pathNodes", &XRoadSystem::pathNodes)
        .field("startingPoints", &XRoadSystem::startingPoints)
        .field("antiClockwise", &XRoadSystem::antiClockwise)
        .field("obstacleAiCarPoints", &XRoadSystem::obstacleAiCarPoints)
        .field("roadRenderList", &XRoadSystem::roadRenderList)
        .field("startCamPath", &XRoadSystem::startCamPath)
        .field("startCamPath_OneVsOne", &XRoadSystem::startCamPath_OneVsOne)
        .field("roadBlocks", &XRoadSystem::roadBlocks)
        .field("verges", &XRoadSystem::verges)
        .field("pathRoot", &XRoadSystem::pathRoot)
        .field("startingPointRoot", &XRoadSystem::startingPointRoot);
}

void XRoadSystem::created() {
    std::string suffix, wanted = PlayState::curCfgMatch ? PlayState::curCfgMatch->roadNameSuffix : "";
    std::size_t at = object()->name.rfind('@');
    if (at != std::string::npos) suffix = object()->name.substr(at + 1);
    // A name without "@" fits only a match that asks for no suffix; "X@night" fits only one that
    // asks for "night". Without a match no suffix is wanted.
    if (at == std::string::npos ? !wanted.empty() : suffix != wanted) {
        object()->setActive(false);
        setEnabled(false);
        destroyNow(object()->get<Spline>());
        // Has to be the last step, as no member may be used after it.
        destroyNow(this);
        return;
    }
    instance = this;
    roadSpline = object()->get<Spline>();
    if (!PlayState::eventRacing) showRoadBlock();
}

void XRoadSystem::started() {
    splineLength = roadSpline ? roadSpline->length() : 0;
    halfSplineLength = splineLength * 0.5f;
    // Starting from the opposite extremes, the first node replaces both values.
    float low = std::numeric_limits<float>::max(), high = -low;
    for (int i = 0; i < static_cast<int>(pathNodes.size()); ++i) {
        low = std::min(low, nodePosition(i).y);
        high = std::max(high, nodePosition(i).y);
    }
    if (!pathNodes.empty()) lowestPosY = low;
    // Nodes between 3 and 10 metres give 7, and a flat track gives 2. Without nodes the difference
    // is hugely negative, so the result is 2 as well.
    findPointDisY = std::max(high - low, 2.0f);
    // Everything here is measured once, so the component needs no further updates.
    setEnabled(false);
}

void XRoadSystem::setRain(bool rain, float smoothness) {
    for (MeshRenderer* renderer : roadRenderList) {
        if (!renderer) continue;
        renderer->mirrorsProbes = rain;
        for (int i = 0; i < renderer->materialCount(); ++i)
            if (auto material = renderer->material(i)) material->setFloat("_Glossiness", smoothness);
    }
}

static int step(int i, int by, std::size_t count) {
    int nodes = static_cast<int>(count);
    // The remainder of a negative number is negative in C++, hence the second round: with 10
    // nodes, one back from 0 is -1, then 9. An empty ring gives 0.
    return nodes > 0 ? ((i + by) % nodes + nodes) % nodes : 0;
}
// Against the node numbering, "next" counts down, so callers can follow the race without knowing
// its direction.
int XRoadSystem::GetNextIndex(int i) const { return step(i, antiClockwise ? -1 : 1, pathNodes.size()); }
int XRoadSystem::GetPrevIndex(int i) const { return step(i, antiClockwise ? 1 : -1, pathNodes.size()); }

// An index outside the ring or a deleted node gives the origin, not an error.
Vec3 XRoadSystem::nodePosition(int i) const {
    const SceneObject* node =
        i >= 0 && i < static_cast<int>(pathNodes.size()) ? pathNodes[static_cast<std::size_t>(i)].get() : nullptr;
    return node ? node->position() : Vec3(0);
}

int XRoadSystem::GetNearestPathNode(Vec3 pos, float maxY) const {
    int best = -1;
    float bestDistance = std::numeric_limits<float>::max();
    for (int i = 0; i < static_cast<int>(pathNodes.size()); ++i) {
        Vec3 away = nodePosition(i) - pos;
        // The height limit keeps apart roads that cross above each other: with `maxY` at 2, a node
        // 6 metres below is passed over however near it is on the map. Of two nodes equally far
        // away the lower index wins.
        if (std::abs(away.y) >= maxY || glm::dot(away, away) >= bestDistance) continue;
        bestDistance = glm::dot(away, away);
        best = i;
    }
    return best;
}

Vec3 XRoadSystem::GetPathNodeDirection(int i) const { return nodePosition(GetNextIndex(i)) - nodePosition(i); }

// Without a spline these queries fall back to 0, no rotation and the origin.
float XRoadSystem::getPassedTimeOnSpline(Vec3 pos, int iterations) const {
    return roadSpline ? roadSpline->nearest(pos, iterations) : 0;
}
Quat XRoadSystem::getRotationOnSpline(float passedTime) const {
    return roadSpline ? roadSpline->rotation(passedTime) : Quat(1, 0, 0, 0);
}
Vec3 XRoadSystem::getPositionOnSpline(float passedTime) const { return roadSpline ? roadSpline->position(passedTime) : Vec3(0); }

const XRoadSystem::Verge* XRoadSystem::vergeAt(Vec3 pos, int near) const {
    if (verges.empty() || pathNodes.empty() || !roadSpline) return nullptr;
    // The search starts from the share that belongs to the node: 25 of 100 nodes gives 0.25. This
    // takes the nodes to be spread evenly over the spline.
    const float passed = roadSpline->nearestFrom(static_cast<float>(near) / static_cast<float>(pathNodes.size()), pos);
    const Vec3 aside = pos - getPositionOnSpline(passed);
    // At the very end of the spline the share is 1, which would give a node one past the last; the
    // remainder turns it into node 0.
    const int node = static_cast<int>(passed * static_cast<float>(pathNodes.size())) % static_cast<int>(pathNodes.size());
    // The first stretch that holds the node decides, even if the answer is null. Height is left
    // out of the distance. A stretch can't run across node 0, as `from` must not exceed `to`; that
    // takes two entries.
    for (const Verge& verge : verges)
        if (node >= verge.from && node <= verge.to) return glm::length(Vec2(aside.x, aside.z)) > verge.edge ? &verge : nullptr;
    return nullptr;
}

float XRoadSystem::yawAt(Vec3 pos) const {
    float yaw = maths::eulerAngles(getRotationOnSpline(getPassedTimeOnSpline(pos, 3))).y;
    // The spline runs with the node numbers, so a reversed race faces the other way. The sum isn't
    // wrapped: 270 becomes 450.
    return antiClockwise ? yaw + 180 : yaw;
}

void XRoadSystem::showRoadBlock() {
    const XGamePrefabs* prefabs = XGamePrefabs::instance;
    for (const RoadBlockInfo& block : roadBlocks) {
        if (!block.roadBlock) continue;
        // The barrier appears in any case; its look changes only if the prefabs, a material and a
        // renderer are all found.
        block.roadBlock->setActive(true);
        if (!prefabs) continue;
        const std::string& look = block.isForward ? prefabs->roadBlockForwardMaterial : prefabs->roadBlockReverseMaterial;
        auto material = look.empty() ? nullptr : Resources::load<Material>(look);
        if (auto* renderer = block.roadBlock->get<MeshRenderer>(); renderer && material) renderer->setMaterials({material});
    }
}

// Spare: nothing in the game calls these.

int XRoadSystem::GetNearestPathNodeDis(Vec3 pos, float& minDis) const {
    minDis = std::numeric_limits<float>::max();
    // An infinite limit admits nodes at any height. If there are none, -1 is returned and `minDis`
    // keeps the largest float.
    int node = GetNearestPathNode(pos, std::numeric_limits<float>::infinity());
    if (node >= 0) {
        Vec3 away = nodePosition(node) - pos;
        minDis = glm::dot(away, away);
    }
    return node;
}

Vec3 XRoadSystem::GetNearestPointOnPath(int targetNodeIndex, Vec3 pt) const {
    Vec3 from = nodePosition(GetPrevIndex(targetNodeIndex));
    // The result isn't held between the two nodes: on a line from (0,0,0) to (10,0,0), the point
    // (4,3,0) gives (4,0,0), but (14,3,0) gives (14,0,0), beyond the target.
    return from + maths::project(pt - from, nodePosition(targetNodeIndex) - from);
}

SceneObject* XRoadSystem::AddPathNode(Vec3 position) {
    if (!pathRoot) AddPathRoot();
    SceneObject* node = SceneObject::create("PathNode " + std::to_string(pathNodes.size()), pathRoot);
    node->add<XRoadPathNode>();
    node->setPosition(position);
    // The name was built from the count before this, so the first node is number 0 and names match
    // indices. The new node closes the ring between the former last one and node 0.
    pathNodes.push_back(node);
    return node;
}

SceneObject* XRoadSystem::AddStartingPoint(Vec3 position) {
    if (!startingPointRoot) AddStartingPointRoot();
    SceneObject* point = SceneObject::create("StartingPoint " + std::to_string(startingPoints.size()), startingPointRoot);
    auto* handle = point->add<XNodeHandle>();
    handle->displayMode = XNodeHandle::Display::Icon;
    handle->iconName = "ConfigIcon.png";
    point->setPosition(position);
    startingPoints.push_back(point);
    return point;
}

void XRoadSystem::AddPathRoot() { pathRoot = SceneObject::create("Path", object()); }

void XRoadSystem::AddStartingPointRoot() { startingPointRoot = SceneObject::create("StartingPoint", object()); }

void XRoadSystem::AddRegionRoot() { SceneObject::create("Region", object()); }

void XRoadSystem::Normalize() {
    // The remaining points keep their order, but those behind a removed one move to lower indices.
    std::erase_if(startingPoints, [](const Ref<SceneObject>& point) { return !point; });
}
