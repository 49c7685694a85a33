/*
 * Checks the small helpers that hand out or hold objects: pools, a ring-shaped queue and
 * singletons, and also the cutting of file names out of paths. The pool tests count the children
 * of the pool's scene object, so they move each taken copy out with setParent(nullptr) before
 * counting.
 */
#include <gtest/gtest.h>

#include "core/helpers/CircleQueue.h"
#include "core/helpers/ObjectManager.h"
#include "core/helpers/Singleton.h"
#include "core/spare/Extensions.h"
#include "engine/Engine.h"

namespace {

struct Pools : testing::Test {
    SceneObject* original = SceneObject::create("Row");
    ObjectManager* pools = ObjectManager::Instance();
    SceneObject* take(int autoCreate = 3) { return pools->GetObjectFromPool("GoodsReward", original, true, autoCreate); }
    int stored() {
        SceneObject* pool = pools->object()->child("GoodsRewardPool");
        // -1 tells a pool that was never made from an empty one.
        return pool ? pool->childCount() : -1;
    }
    void TearDown() override {
        // The manager is shared between tests, so copies left here would spoil the counts of the
        // next one.
        pools->clearAll();
        Engine::frame(0.02);
    }
};

TEST_F(Pools, AlwaysKeepOneCopyBackAndGrowByOne) {
    EXPECT_EQ(take(0), nullptr);
    EXPECT_EQ(stored(), -1);

    SceneObject* first = take();
    EXPECT_TRUE(first->isActive());
    first->setParent(nullptr);
    EXPECT_EQ(stored(), 3);
    for (int i = 0; i < 5; ++i) take()->setParent(nullptr);
    // Three stored copies go down to one. From then on each request adds one copy and takes one,
    // so one stays behind.
    EXPECT_EQ(stored(), 1);

    pools->ReturnObjectToPool(first);
    pools->ReturnObjectToPool(first);
    EXPECT_EQ(stored(), 2) << "returned twice, stored once";
    EXPECT_FALSE(first->isActive());
}

TEST_F(Pools, ClearedPoolsForgetWhatIsOut) {
    SceneObject* out = take();
    out->setParent(nullptr);
    pools->clearAll();
    Engine::frame(0.02);
    pools->ReturnObjectToPool(out);
    // The new pool does not know this copy, so the return leaves it active and outside.
    EXPECT_TRUE(out->isActive());
    take()->setParent(nullptr);
    EXPECT_EQ(stored(), 3);
}

TEST(Pool, DoublesByWhatIsOutToo) {
    Pool pool("Task", SceneObject::create("Row"), SceneObject::create("Root"), 1, PoolInflationType::DOUBLE);
    pool.NextAvailableObject(true);
    // One copy is stored and five count as out, so the pool grows by 6 to 7 and hands out one,
    // leaving 6.
    pool.objectsInUse = 5;
    pool.NextAvailableObject(true);
    EXPECT_EQ(pool.stored(), 6);
}

TEST(CircleQueue, DropsTheOldest) {
    CircleQueue<int> queue(3);
    for (int value : {1, 2, 3, 4}) queue.Push(value);
    EXPECT_EQ(queue.FrontValue(), 2);
    EXPECT_EQ(queue.TailValue(), 4);
    EXPECT_EQ(queue[0], 2);
    // The text shows the slots as they lie: 4 has taken the place of 1, while queue[0] counts from
    // the oldest value.
    EXPECT_EQ(queue.toString(), "CircleQueue{ 4, 2, 3 }");
    // The fourth Pop() meets an empty queue and yields 0.
    for (int value : {2, 3, 4, 0}) EXPECT_EQ(queue.Pop(), value);
    EXPECT_EQ(queue.Count(), 0);
}

struct Director : Pim::Singleton<Director> {};

TEST(Singleton, IsMadeOnceAndNeverAgainAfterItsEnd) {
    Director* director = Director::GetInstance();
    EXPECT_EQ(Director::GetInstance(), director);
    EXPECT_TRUE(director->object()->name.starts_with("(singleton) "));
    destroyNow(director->object());
    // Once destroyed, it is not made again, so callers must expect null.
    EXPECT_EQ(Director::GetInstance(), nullptr);
}

TEST(StringExtention, FindsTheNameOfAFileInAPath) {
    // Only the last dot ends the name. Without a folder or an extension the result is empty.
    const std::pair<const char*, const char*> cases[] = {
        {"a/b/car.v2.txt", "car.v2"}, {"a\\b\\car.txt", "car"}, {"car.txt", ""}, {"a/car", ""}, {"a/", ""}};
    for (auto [path, name] : cases) EXPECT_EQ(Pim::StringTools::GetFileNamePath(path), name) << path;
}

} // namespace
