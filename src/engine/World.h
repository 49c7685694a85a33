#pragma once
// All living scene objects, and the scenes they came from.

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/SceneObject.h"

class World {
public:
    static const std::vector<SceneObject*>& roots(); // scene and persistent ones, templates not

    static SceneObject*
    find(std::string_view path); // "SceneRoot/CarRoot" or a name anywhere; active and inactive; null when missing
    static std::vector<SceneObject*> withTag(std::string_view tag); // active and inactive
    template <typename T> static T* first(bool inactiveToo = false) {
        for (SceneObject* root : roots())
            if (T* found = root->getInChildren<T>(inactiveToo)) return found;
        return nullptr;
    }
    template <typename T> static std::vector<T*> all(bool inactiveToo = false) {
        std::vector<T*> found;
        for (SceneObject* root : std::vector<SceneObject*>(roots()))
            for (T* t : root->getAllInChildren<T>(inactiveToo)) found.push_back(t);
        return found;
    }

    // The running scene is replaced at the end of this frame: the old one is destroyed whole before the new one is made.
    static void load(const std::string& scene);
    static std::shared_ptr<AsyncOperation> loadAsync(const std::string& scene); // see Engine::spreadLoading
    // The next scene that is loaded that way will be this one: where loading is spread, it is begun in the frames until then.
    static void expect(const std::string& scene);
    static bool hasScene(const std::string& scene); // built in or in a mounted pack
    static const std::string& sceneName();
    static void quit(); // ends the loop after this frame
    static bool isQuitting();
};
