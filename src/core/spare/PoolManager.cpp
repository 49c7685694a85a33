/*
 * Hands out scene objects for reuse and takes them back, with a pool for each template or name.
 * GetPoolObject takes a stored object or makes one and notes in mUsedPoolObjectDic_ which pool it
 * belongs to; StoreObject follows that note, switches the object off and removes the note.
 */
#include "core/spare/PoolManager.h"

namespace Pim::Pool {

REGISTER_COMPONENT(PoolManager);

SceneObject* ObjectPool::GetPoolObject() {
    while (!mObjPool_.empty()) {
        SceneObject* object = mObjPool_.back().get();
        mObjPool_.pop_back();
        // An object destroyed while it lay in the pool reads as null here and is passed over.
        if (object) return object;
    }
    return nullptr;
}

SceneObject* PoolManager::GetPoolObject(SceneObject* original, bool registerPool) {
    if (!original || (!registerPool && !mObjectPoolsByPrefab_.contains(original))) return nullptr;
    ObjectPool& pool = mObjectPoolsByPrefab_[original];
    SceneObject* object = pool.GetPoolObject();
    if (!object) object = clone(original);
    object->setActive(true);
    // The pointer stays valid as pools are added, because an unordered_map does not move its
    // elements on rehashing.
    mUsedPoolObjectDic_[object] = {object, &pool};
    return object;
}

SceneObject* PoolManager::GetPoolObject(const std::string& poolName, bool registerPool,
                                        const std::function<SceneObject*()>& creatObjFunc) {
    if (!registerPool && !mObjectPoolsByName_.contains(poolName)) return nullptr;
    ObjectPool& pool = mObjectPoolsByName_[poolName];
    SceneObject* object = pool.GetPoolObject();
    if (!object && creatObjFunc) object = creatObjFunc();
    if (object) mUsedPoolObjectDic_[object] = {object, &pool};
    return object;
}

void PoolManager::StoreObject(SceneObject* stored, bool destoryWhenNotPoolObj) {
    auto used = mUsedPoolObjectDic_.find(stored);
    // Storing an object twice ends here, as the first call removed its note; with
    // destoryWhenNotPoolObj the second call destroys it.
    if (used == mUsedPoolObjectDic_.end() || !used->second.object) {
        if (destoryWhenNotPoolObj) destroy(stored);
        return;
    }
    stored->setParent(object());
    stored->setActive(false);
    used->second.pool->StorePoolObject(stored);
    mUsedPoolObjectDic_.erase(used);
}

} // namespace Pim::Pool
