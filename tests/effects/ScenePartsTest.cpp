/*
 * Builds small scene helpers and checks their results: fence walls along a path, barriers that
 * change places, generated meshes and lightmaps put together from two lists. The fence is tested
 * by its colliders, with rays cast from the middle of the path, so the walls must also have
 * reached the physics. The other tests read positions, mesh data or the shared lightmap list
 * directly.
 */
#include <gtest/gtest.h>

#include "effects/RoadBlock.h"
#include "effects/spare/SceneParts.h"
#include "engine/World.h"
#include "engine/physics/Physics.h"
#include "testkit/GameRun.h"

namespace {

TEST(SceneParts, FencesRunAlongTheirPath) {
    GameRun game({.scene = ""});
    SceneObject* path = SceneObject::create("Path");
    const Vec3 points[] = {{0, 0, 0}, {10, 0, 0}, {10, 0, 10}, {10, 0, 10}, {0, 0, 10}}; // one stands there twice
    for (int i = 0; i < 5; ++i) SceneObject::create("P" + std::to_string(i), path)->setPosition(points[i]);
    auto* fence = SceneObject::create("Fence")->add<FenceWall>();
    fence->PathParent = path;
    fence->create = true;
    game.frame();
    const SceneObject* walls = fence->object()->child("FenceWall");
    ASSERT_TRUE(walls);
    // Five points have four gaps, but the one from P2 to P3 has no length and gets no wall.
    EXPECT_EQ(walls->childCount(), 3);
    ASSERT_TRUE(walls->child("P1->P2"));
    // The points are 10 apart, and the wall is half a unit longer than that.
    EXPECT_EQ(walls->child("P1->P2")->get<BoxCollider>()->size, Vec3(10.5f, 10, 1));
    game.run(0.1f);
    // Each wall is 5 away from the middle, within the ray's reach of 6. The side at x = 0, from P4
    // back to P0, is still open.
    for (Vec3 outwards : {Vec3(1, 0, 0), Vec3(0, 0, 1), Vec3(0, 0, -1)})
        EXPECT_TRUE(Physics::rayCast({5, 1, 5}, outwards, 6, Layers::mask("Wall")));
    EXPECT_FALSE(Physics::rayCast({5, 1, 5}, {-1, 0, 0}, 6, Layers::mask("Wall")));

    fence->IsClose = fence->create = true;
    game.run(0.1f);
    // The fourth wall joins P4 to P0. Building again replaces the earlier walls, or there would be
    // more than 4.
    EXPECT_EQ(fence->object()->child("FenceWall")->childCount(), 4);
    EXPECT_TRUE(Physics::rayCast({5, 1, 5}, {-1, 0, 0}, 6, Layers::mask("Wall")));
}

TEST(SceneParts, BarriersTakeEachOthersPlaces) {
    GameRun game({.scene = "Developers/Parts"});
    game.run(0.1f);
    auto* block = World::first<RoadBlock>();
    ASSERT_TRUE(block);
    // Its own updates are stopped, so only the calls below move the barriers.
    block->setEnabled(false);
    auto at = [&](std::size_t element) { return block->obj[element]->localPosition().x; };
    block->index = 1;
    block->flash();
    // After either call each of the places -5, 0 and 5 is taken by exactly one barrier.
    EXPECT_EQ(std::tuple(at(0), at(1), at(2)), std::tuple(0, 5, -5));
    block->reverse();
    EXPECT_EQ(std::tuple(at(0), at(1), at(2)), std::tuple(-5, 0, 5));
    EXPECT_EQ(block->obj[0]->localScale().z, -1);
    EXPECT_EQ(block->pos[0].x, 5);
}

TEST(SceneParts, MeshesAreClosed) {
    auto circle = BuildMesh::CreateCircleMesh(5, 30);
    const auto& indices = circle->data.indices;
    // The centre and 30 points on the rim make 31 corners, and 30 triangles need 90 indices.
    EXPECT_EQ(circle->data.positions.size(), 31u);
    ASSERT_EQ(indices.size(), 90u);
    // The last triangle goes from the final rim point back to the first; without it a wedge would
    // be missing.
    EXPECT_EQ(std::vector(indices.end() - 3, indices.end()), (std::vector<std::uint32_t>{0, 30, 1}));

    GameRun game({.scene = ""});
    auto* box = SceneObject::create("Box")->add<BuildMesh>();
    game.frame();
    const MeshData& data = box->object()->get<MeshRenderer>()->mesh->data;
    // Six faces with four corners each: corners are not shared, so every face can have normals of
    // its own.
    ASSERT_EQ(data.positions.size(), 24u);
    for (std::size_t i = 0; i < 24; ++i) EXPECT_GT(glm::dot(data.normals[i], data.positions[i]), 0) << i; // all look outwards
}

TEST(SceneParts, LightmapsArePaired) {
    GameRun game({.scene = ""});
    SceneObject* host = SceneObject::create("Light");
    // The lists must be filled before the component wakes, as it hands them over at that moment.
    host->setActive(false);
    auto* setting = host->add<SerializedLightmapSetting>();
    setting->lightmapFar.assign(2, Texture::white());
    setting->lightmapNear.assign(3, Texture::white());
    host->setActive(true);
    // The lists differ in length, and the longer one decides: the third entry has a direction but
    // no color.
    ASSERT_EQ(SceneLight::lightmaps.size(), 3u);
    EXPECT_FALSE(SceneLight::lightmaps[2].color);
    EXPECT_TRUE(SceneLight::lightmaps[2].direction);
    game.frame();
    // Once its work is done the component removes itself, while its object stays.
    EXPECT_FALSE(host->get<SerializedLightmapSetting>());
}

} // namespace
