#pragma once

#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/helpers/Singleton.h"

namespace Pim::Pool {

class ObjectPool {
public:
    SceneObject* GetPoolObject(); // null when empty
    void StorePoolObject(SceneObject* object) { mObjPool_.emplace_back(object); }

private:
    std::vector<Ref<SceneObject>> mObjPool_;
};

// Pools by template or by name. Store an object before it can be handed out again.
class PoolManager : public Singleton<PoolManager> {
public:
    // Null when there is no pool and none is to be registered.
    SceneObject* GetPoolObject(SceneObject* original, bool registerPool);
    SceneObject* GetPoolObject(const std::string& poolName, bool registerPool, const std::function<SceneObject*()>& creatObjFunc);
    void StoreObject(SceneObject* object, bool destoryWhenNotPoolObj);

private:
    std::unordered_map<std::string, ObjectPool> mObjectPoolsByName_;
    std::unordered_map<SceneObject*, ObjectPool> mObjectPoolsByPrefab_;
    struct Used {
        Ref<SceneObject> object; // null once it was destroyed: another one may lie at its address
        ObjectPool* pool;
    };
    std::unordered_map<SceneObject*, Used> mUsedPoolObjectDic_;
};

} // namespace Pim::Pool
