/*
 * Hands out reusable copies of scene objects by pool name and takes them back. One manager object
 * maps names to pools, and each pool stacks its idle copies, inactive, under a root object of its
 * own. Every copy carries its pool's name in a PoolObject, which is how a returned object finds
 * its pool again. When a pool runs low it clones one of its stored copies, so the template is
 * needed only at the start.
 */
#include "core/helpers/ObjectManager.h"

#include <algorithm>

#include "core/helpers/ScrollCellCallBack.h"
#include "engine/Describe.h"
#include "engine/Log.h"

REGISTER_COMPONENT(PoolObject);
REGISTER_COMPONENT(ObjectManager);

void PoolObject::describe(Describe& d) { d.field("poolName", &PoolObject::poolName); }

Pool::Pool(std::string name, SceneObject* original, SceneObject* rootPoolObj, int initialCount, PoolInflationType type)
    : inflationType(type), poolName(std::move(name)) {
    if (!original) return;
    rootObj = SceneObject::create(poolName + "Pool", rootPoolObj);
    SceneObject* copy = clone(original, rootObj);
    copy->getOrAdd<ScrollCellCallBack>();
    AddObjectToPool(copy->getOrAdd<PoolObject>());
    // Needs the first copy already stored, as populatePool clones from the stack. Sizes below 1
    // still add one copy.
    populatePool(std::max(initialCount, 1));
}

void Pool::AddObjectToPool(PoolObject* po) {
    SceneObject* object = po->object();
    object->setActive(false);
    object->name = po->poolName = poolName;
    availableObjStack.emplace_back(po);
    po->isPooled = true;
    object->setParent(rootObj, false);
}

void Pool::populatePool(int initialCount) {
    // The stack must not be empty here. Each round clones the copy added last, which is already
    // inactive and named.
    for (int i = 0; i < initialCount; ++i) AddObjectToPool(clone(availableObjStack.back().get(), rootObj.get()));
}

SceneObject* Pool::NextAvailableObject(bool autoActive) {
    // Copies can be destroyed while stored; their empty references go first so that the count
    // below is right.
    std::erase_if(availableObjStack, [](const Ref<PoolObject>& po) { return !po; });
    if (availableObjStack.empty()) return nullptr;
    // Keeps one copy behind as the source of later clones. With 1 stored and 4 in use, INCREMENT
    // adds 1 and DOUBLE adds 5. A negative use count is taken as 0, so at least one is added.
    if (stored() < 2) populatePool(inflationType == PoolInflationType::INCREMENT ? 1 : stored() + std::max(objectsInUse, 0));
    PoolObject* po = availableObjStack.back();
    availableObjStack.pop_back();
    ++objectsInUse;
    po->isPooled = false;
    if (autoActive) po->object()->setActive(true);
    return po->object();
}

void Pool::ReturnObjectToPool(PoolObject* po) {
    if (po->poolName != poolName) {
        Log::error("Trying to add object to incorrect pool " + po->poolName + " " + poolName);
        return;
    }
    --objectsInUse;
    // A copy that is already stored is not stacked again, or two callers could be given the same
    // object.
    if (!po->isPooled) AddObjectToPool(po);
}

ObjectManager* ObjectManager::Instance() {
    static Ref<ObjectManager> instance;
    if (!instance) {
        SceneObject* host = SceneObject::create("ObjectManager");
        host->keepAcrossScenes();
        instance = host->add<ObjectManager>();
    }
    return instance;
}

void ObjectManager::InitPool(const std::string& poolName, SceneObject* original, int size, PoolInflationType type) {
    if (!original) original = Resources::loadTemplate(poolName);
    if (!original) {
        Log::error("[ObjectManager] Invalide prefab name for pooling :" + poolName);
        return;
    }
    poolDict.insert_or_assign(poolName, Pool(poolName, original, object(), size, type));
}

SceneObject* ObjectManager::GetObjectFromPool(const std::string& poolName, SceneObject* original, bool autoActive,
                                              int autoCreate) {
    if (autoCreate > 0 && !poolDict.contains(poolName)) InitPool(poolName, original, autoCreate, PoolInflationType::INCREMENT);
    // Searched after InitPool, which adds no pool when it finds no template; the result is then
    // null.
    auto pool = poolDict.find(poolName);
    return pool == poolDict.end() ? nullptr : pool->second.NextAvailableObject(autoActive);
}

void ObjectManager::ReturnObjectToPool(SceneObject* returned) {
    PoolObject* po = returned ? returned->get<PoolObject>() : nullptr;
    auto pool = po ? poolDict.find(po->poolName) : poolDict.end();
    if (pool != poolDict.end()) pool->second.ReturnObjectToPool(po);
}

void ObjectManager::clear(const std::string& poolName) {
    auto pool = poolDict.find(poolName);
    if (pool == poolDict.end()) return;
    // The root is reached through the pool, so it must be destroyed before the entry is erased.
    destroy(pool->second.getPoolRootObj());
    poolDict.erase(pool);
}

void ObjectManager::clearAll() {
    poolDict.clear();
    for (SceneObject* pool : object()->children()) destroy(pool);
}
