#pragma once
// Pools of scene objects for lists that are rebuilt often. A pool copies its template when it runs low.

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/Component.h"
#include "engine/Names.h"

NAMED_ENUM(PoolInflationType, INCREMENT, DOUBLE) // one more copy at a time, or as many again

// On every copy.
class PoolObject : public Component {
public:
    static void describe(Describe& d);
    std::string poolName;
    bool isPooled = false; // stored, not handed out
};

class Pool {
public:
    // Starts with one copy more than asked for: the last one is never handed out but copied. Stays empty without an original.
    Pool(std::string name, SceneObject* original, SceneObject* rootPoolObj, int initialCount, PoolInflationType type);

    SceneObject* NextAvailableObject(bool autoActive);
    void ReturnObjectToPool(PoolObject* po);
    void AddObjectToPool(PoolObject* po);
    void populatePool(int initialCount);
    SceneObject* getPoolRootObj() const { return rootObj; }
    void clear() { availableObjStack.clear(); } // destroys nothing
    int stored() const { return static_cast<int>(availableObjStack.size()); }

    int objectsInUse = 0; // below 0 when copies were returned twice

private:
    std::vector<Ref<PoolObject>> availableObjStack;
    Ref<SceneObject> rootObj;
    PoolInflationType inflationType;
    std::string poolName;
};

class ObjectManager : public Component {
public:
    static ObjectManager* Instance(); // made on first use, survives scene changes

    // Without a template the pool's name is the path of its resource.
    void InitPool(const std::string& poolName, SceneObject* original, int size, PoolInflationType type);
    // Null when there is no such pool. `autoCreate` above 0 makes a missing one of that size.
    SceneObject* GetObjectFromPool(const std::string& poolName, SceneObject* original = nullptr, bool autoActive = true,
                                   int autoCreate = 0);
    void ReturnObjectToPool(SceneObject* object); // ignored when it came from no pool that still exists
    void clear(const std::string& poolName);
    void clearAll(); // copies that are handed out live on

private:
    std::map<std::string, Pool> poolDict;
};
