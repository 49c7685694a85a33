#pragma once
// Small operations on files, texts, colours and scene objects.

#include <functional>
#include <string>
#include <vector>

#include "engine/SceneObject.h"

namespace Pim {

struct IOExtentions {
    static std::string CreateDirIfNotExists(const std::string& dirFullPath); // returns the path
    static void DeleteDirIfExists(const std::string& dirFullPath);
    static void EmptyDirIfExists(const std::string& dirFullPath); // afterwards it exists and is empty
    static bool DeleteFileIfExists(const std::string& fileFullPath);
    static std::string CombinePath(const std::string& selfPath, const std::string& toCombinePath);
};

struct StringExtention {
    static std::string Combine(const std::vector<std::string>& contents);
    static bool IsStringOnlyContainEnglishNumber(const std::string& content); // letters, digits and "_"
    static std::string GetFileNamePath(const std::string& path);              // "a/b.c.txt": "b.c"; "" without a "/" or a "."
};
using StringTools = StringExtention;

} // namespace Pim

struct ColorExtension {
    static Color GetNewColorWithDifferentAlpha(Color col, float alpha) { return {col.r, col.g, col.b, alpha}; }
};

// Appends the components of kind M below `obj`, depth first. `goOnRecursionCheckFunc` decides whether the search goes on below
// an object; it gets null where there is no M. Missing tests accept everything.
template <typename M>
void GetComponentsInChildrenByRecursion(SceneObject* obj, std::vector<M*>& saveList, bool includeSelf,
                                        const std::function<bool(M*)>& addToListCheckFunc = {},
                                        const std::function<bool(M*)>& goOnRecursionCheckFunc = {}) {
    auto take = [&](SceneObject* from) {
        M* component = from->get<M>();
        if (component && (!addToListCheckFunc || addToListCheckFunc(component))) saveList.push_back(component);
        return !goOnRecursionCheckFunc || goOnRecursionCheckFunc(component);
    };
    if (includeSelf && !take(obj)) return;
    for (SceneObject* child : obj->children())
        GetComponentsInChildrenByRecursion(child, saveList, true, addToListCheckFunc, goOnRecursionCheckFunc);
}
