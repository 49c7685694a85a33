/*
 * Checks flat shadows laid on a box of ground: where their corners lie, how they fade and grow,
 * and how they are gathered into shared meshes. The fixture starts an empty scene, and each test
 * adds objects and lets frames pass before it reads a shadow's own corners or the size of a
 * batch's mesh. Moving and static shadows go into separate batches, told apart by the name of
 * their object.
 */
#include <gtest/gtest.h>

#include "effects/spare/IceShadowManager.h"
#include "engine/World.h"
#include "engine/physics/Physics.h"
#include "testkit/GameRun.h"

namespace {

class IceShadows : public testing::Test {
protected:
    GameRun game{{.scene = ""}};
    void SetUp() override {
        auto* ground = SceneObject::create("Ground");
        // A box 2 high with its middle at -1 has its top at y = 0, so an object's y is also its
        // height above the ground.
        ground->setPosition({0, -1, 0});
        ground->add<BoxCollider>()->size = {200, 2, 200};
        game.run(0.1f);
    }
    IceShadow* shadow(Vec3 place, bool isStatic = false) {
        SceneObject* object = SceneObject::create("Thing");
        // The object sleeps while its place and isStatic are set, so the shadow wakes with both
        // already in force.
        object->setActive(false);
        object->setPosition(place);
        auto* made = object->add<IceShadow>();
        made->isStatic = isStatic;
        object->setActive(true);
        return made;
    }
    // Corners that are drawn of one kind of batch.
    std::size_t drawn(const char* batch) {
        // A batch that does not exist counts as 0 corners, the same as an empty one.
        const SceneObject* object = World::find(batch);
        return object ? object->get<MeshRenderer>()->mesh->data.positions.size() : 0;
    }
    static constexpr const char *kMoving = "ShadowMesh_IceShadowMaterial", *kStatic = "ShadowMeshStatic_IceShadowMaterial";
};

TEST_F(IceShadows, LieFlatAboveTheGroundAndFadeWithHeight) {
    IceShadow* thing = shadow({3, 50.2f, 0});
    thing->setAspectRatio(0.5f);
    game.frame();
    // The corners lie at 0.2, so the object is 50 above its shadow, where half of the opacity is
    // left.
    EXPECT_NEAR(thing->color().a, 0.5f, 1e-3f);
    // Held by reference: setGirth below changes these same corners at once, with no frame in
    // between.
    const auto& c = thing->corners();
    for (Vec3 corner : c) EXPECT_NEAR(corner.y, 0.2f, 1e-3f);
    EXPECT_NEAR(glm::distance(c[0], c[1]), 1, 1e-3f); // across
    EXPECT_NEAR(glm::distance(c[1], c[2]), 2, 1e-3f); // along
    thing->setGirth(2);                               // built anew: the same shape, twice the size
    EXPECT_NEAR(glm::distance(c[0], c[1]), 2, 1e-3f);
    EXPECT_NEAR(glm::distance(c[1], c[2]), 4, 1e-3f);
}

TEST_F(IceShadows, ShareABatchWhileTheyFindGround) {
    IceShadow *near = shadow({0, 2, 0}), *far = shadow({5, 2, 0});
    game.run(0.1f);
    // Each shadow is a quad, so two of them make 8 corners.
    EXPECT_EQ(drawn(kMoving), 8u);
    far->object()->setPosition({0, 150, 0}); // too high
    game.run(0.1f);
    EXPECT_EQ(drawn(kMoving), 4u);
    near->isStatic = true;
    game.run(0.1f);
    EXPECT_EQ(drawn(kMoving), 0u);
    EXPECT_EQ(drawn(kStatic), 4u);
    near->isStatic = false;
    game.run(0.1f);
    EXPECT_EQ(drawn(kMoving), 4u);
    EXPECT_EQ(drawn(kStatic), 0u);
}

TEST_F(IceShadows, GrowWithTheDistanceFromALamp) {
    IceShadow* thing = shadow({0, 5, 0});
    SceneObject* lamp = SceneObject::create("Lamp");
    lamp->setPosition({0, 10.2f, 0});
    thing->lightSource = lamp;
    thing->useLightSource = thing->isPerspectiveProjection = true;
    game.frame();
    // The lamp is 10.2 - 5 = 5.2 above the object and 10 above the shadow at 0.2, so the usual
    // width of 2 grows to about 3.85.
    EXPECT_NEAR(glm::distance(thing->corners()[0], thing->corners()[1]), 2 * 10 / 5.2f, 1e-2f);
}

TEST_F(IceShadows, TellOfTooMany) {
    IceShadow* thing = shadow({0, 2, 0});
    game.run(0.1f);
    auto* batch = World::first<IceShadowManagerMesh>();
    ASSERT_TRUE(batch);
    // Entering one shadow again and again fills the batch. The exact count below also shows that
    // nothing registered in earlier frames is left in the list.
    for (int i = 0; i < IceShadowManagerMesh::kMostShadows; ++i) batch->registerGeometry(thing);
    batch->recreateStaticGeometry();
    EXPECT_EQ(drawn(kMoving), 4u * IceShadowManagerMesh::kMostShadows);
    // One more than the limit: the batch then draws nothing at all instead of cutting off the
    // surplus, and logs the message.
    for (int i = 0; i <= IceShadowManagerMesh::kMostShadows; ++i) batch->registerGeometry(thing);
    batch->recreateStaticGeometry();
    EXPECT_EQ(drawn(kMoving), 0u);
    EXPECT_TRUE(game.logged("Too many shadows. limit is 16250"));
}

} // namespace
