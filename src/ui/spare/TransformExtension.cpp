/*
 * Searches the objects below a given one by name, and destroys or switches its direct children.
 * The searches accept null and then find nothing; the other two need a real object.
 */
#include "ui/spare/TransformExtension.h"

// With children A and X, where A also holds an X, a recursive search returns the one inside A, as
// A's branch is finished first.
SceneObject* TransformExtension::GetChildByName(const SceneObject* trans, std::string_view name, bool recursion) {
    if (!trans) return nullptr;
    for (SceneObject* child : trans->children()) {
        if (child->name == name) return child;
        if (!recursion) continue;
        if (SceneObject* found = GetChildByName(child, name, true)) return found;
    }
    return nullptr;
}

std::vector<SceneObject*> TransformExtension::GetChildrenByName(const SceneObject* trans, std::string_view name, bool recursion) {
    std::vector<SceneObject*> found;
    GetChildrenByName(trans, name, recursion, found);
    return found;
}

// Appends without clearing, which lets the recursion gather into one list. A match is searched
// below as well.
void TransformExtension::GetChildrenByName(const SceneObject* trans, std::string_view name, bool recursion,
                                           std::vector<SceneObject*>& found) {
    if (!trans) return;
    for (SceneObject* child : trans->children()) {
        if (child->name == name) found.push_back(child);
        if (recursion) GetChildrenByName(child, name, true, found);
    }
}

void TransformExtension::DestoryAllChildren(SceneObject* trans, float delayDestoryTime,
                                            const std::function<bool(SceneObject*)>& checkAction) {
    // Runs backwards so that a child leaving the list does not shift those still to come.
    for (int i = trans->childCount() - 1; i >= 0; --i)
        if (SceneObject* child = trans->child(i); !checkAction || checkAction(child)) destroyAfter(child, delayDestoryTime);
}

void TransformExtension::SetAllChildrenActive(SceneObject* trans, bool active) {
    for (int i = 0; i < trans->childCount(); ++i) trans->child(i)->setActive(active);
}
