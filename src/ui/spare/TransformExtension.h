/*
 * Static helpers that find, destroy or switch the objects below a scene object, without any state
 * of their own.
 */
#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "engine/SceneObject.h"

struct TransformExtension {
    // Depth first; without `recursion` only direct children. Null or none when nothing matches.
    static SceneObject* GetChildByName(const SceneObject* trans, std::string_view name, bool recursion);
    // A matching parent comes before its matching descendants.
    static std::vector<SceneObject*> GetChildrenByName(const SceneObject* trans, std::string_view name, bool recursion);
    // What `found` already holds is kept.
    static void GetChildrenByName(const SceneObject* trans, std::string_view name, bool recursion,
                                  std::vector<SceneObject*>& found);

    // Without checkAction every direct child goes; otherwise those it returns true for.
    static void DestoryAllChildren(SceneObject* trans, float delayDestoryTime = 0, // scaled seconds
                                   const std::function<bool(SceneObject*)>& checkAction = {});
    static void SetAllChildrenActive(SceneObject* trans, bool active);
};
