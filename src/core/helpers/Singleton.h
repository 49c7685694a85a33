#pragma once
// Classes of which there is one.

#include <memory>
#include <string>

#include "engine/Log.h"
#include "engine/World.h"

namespace Pim {

std::string fullTypeName(const std::type_info& type); // "Pim.UI_TutorManager"

// A component with one instance, found in the scene or made on first use; it survives scene changes.
// Once any instance is destroyed there is none any more: never place one in a scene that ends.
template <typename T> class Singleton : public Component {
public:
    static T* GetInstance() {
        if (applicationIsQuitting) return nullptr;
        if (_instance) return _instance;
        std::vector<T*> found = World::all<T>();
        if (found.size() > 1)
            Log::error(
                "[Singleton] Something went really wrong - there should never be more than 1 singleton! Reopening the scene "
                "might fix it.");
        if (!found.empty()) return (_instance = found.front());
        SceneObject* host = SceneObject::create("(singleton) " + fullTypeName(typeid(T)));
        host->keepAcrossScenes();
        return (_instance = host->add<T>());
    }
    static bool IsInstantiated() { return static_cast<bool>(_instance); }

    void destroyed() override { applicationIsQuitting = true; } // overrides call it too

    static inline Ref<T> _instance;
    static inline bool applicationIsQuitting = false;
};

// A plain class with one instance, made on first use and never released.
template <typename T> class SingletonHideInHierarchy {
public:
    static T* GetInstance() {
        static T* instance = new T;
        return instance;
    }
};

} // namespace Pim
