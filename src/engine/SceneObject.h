#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Component.h"
#include "engine/Maths.h"

// A node of the scene: a name, a place in space and in the tree, and the components that make it something.
// Made by create(), clone() or a template; owned by its parent or the scene; ended by destroy().
class SceneObject final : public Object {
public:
    static SceneObject* create(std::string name = "", SceneObject* parent = nullptr);

    std::string name;
    std::string tag;
    int layer() const { return layer_; }
    void setLayer(int layer); // acts at once on existing contacts
    void setLayerInTree(int layer);

    // --- active state
    bool activeSelf() const { return activeSelf_; }
    bool isActive() const { return activeInTree_; } // itself and all its parents
    void setActive(bool active);                    // off: ends its tasks, takes its body out of physics

    // --- tree
    SceneObject* parent() const { return parent_; }
    SceneObject* root();
    void setParent(SceneObject* parent, bool keepWorldPlace = true);
    int childCount() const { return static_cast<int>(children_.size()); }
    SceneObject* child(int index) const;                  // null when out of range
    SceneObject* child(std::string_view path) const;      // "A/B/C", ".." goes up; inactive ones too; null when missing
    SceneObject* descendant(std::string_view name) const; // first of that name, depth first; null when missing
    const std::vector<SceneObject*>& children() const { return children_; }
    int siblingIndex() const;
    void setSiblingIndex(int index);
    void setAsFirstSibling() { setSiblingIndex(0); }
    void setAsLastSibling() { setSiblingIndex(1 << 30); }
    bool isChildOf(const SceneObject* other) const; // also true for itself
    std::string path() const;                       // "Root/Child/This", for logs
    void keepAcrossScenes();                        // survives scene changes (as a root)

    // --- components; each look-up gives null when there is none
    template <typename T> T* add() { return static_cast<T*>(addComponent(ComponentType::of<T>())); }
    Component* addComponent(const ComponentType& type);
    template <typename T> T* get() const {
        for (Component* c : components_)
            if (auto* found = dynamic_cast<T*>(c)) return found;
        return nullptr;
    }
    template <typename T> T* getOrAdd() {
        T* found = get<T>();
        return found ? found : add<T>();
    }
    template <typename T> T* getInParents() const { // itself first
        for (const SceneObject* o = this; o; o = o->parent_)
            if (T* found = o->get<T>()) return found;
        return nullptr;
    }
    template <typename T> T* getInChildren(bool inactiveToo = true) const { // itself first, depth first
        if (!inactiveToo && !activeInTree_) return nullptr;
        if (T* found = get<T>()) return found;
        for (SceneObject* c : children_)
            if (T* found = c->getInChildren<T>(inactiveToo)) return found;
        return nullptr;
    }
    template <typename T> std::vector<T*> getAllInChildren(bool inactiveToo = true) const { // hierarchy order
        std::vector<T*> found;
        collect(found, inactiveToo);
        return found;
    }
    template <typename T> T* get(std::string_view path) const { // component on the object at `path`
        SceneObject* o = child(path);
        return o ? o->get<T>() : nullptr;
    }
    const std::vector<Component*>& components() const { return components_; }
    // Calls the operation on every component that has it. False when none has.
    bool call(std::string_view operation, const Argument& argument = {});

    // --- place in space
    Vec3 localPosition() const { return localPosition_; }
    Quat localRotation() const { return localRotation_; }
    Vec3 localScale() const { return localScale_; }
    void setLocalPosition(Vec3 position);
    void setLocalRotation(Quat rotation);
    void setLocalScale(Vec3 scale);
    Vec3 localEuler() const { return maths::eulerAngles(localRotation_); }
    void setLocalEuler(Vec3 degrees) { setLocalRotation(maths::euler(degrees)); }
    Vec3 position() const;
    Quat rotation() const;
    Vec3 worldScale() const;
    void setPosition(Vec3 position);
    void setRotation(Quat rotation);
    void setPlace(Vec3 position, Quat rotation);
    Vec3 euler() const { return maths::eulerAngles(rotation()); }
    void setEuler(Vec3 degrees) { setRotation(maths::euler(degrees)); }
    Vec3 forward() const { return rotation() * kForward; }
    Vec3 up() const { return rotation() * kUp; }
    Vec3 right() const { return rotation() * kRight; }
    void setForward(Vec3 direction) { setRotation(maths::lookRotation(direction)); }
    void lookAt(Vec3 point, Vec3 up = kUp);
    void rotateAround(Vec3 point, Vec3 axis, float degrees);
    void rotate(Vec3 degrees) { setLocalRotation(localRotation_ * maths::euler(degrees)); } // in its own frame
    void translate(Vec3 local) { setPosition(position() + rotation() * local); }
    const Mat4& worldMatrix() const;
    Vec3 toWorld(Vec3 localPoint) const { return Vec3(worldMatrix() * Vec4(localPoint, 1)); }
    Vec3 toLocal(Vec3 worldPoint) const;
    Vec3 toWorldDirection(Vec3 local) const { return rotation() * local; }
    Vec3 toLocalDirection(Vec3 world) const { return glm::inverse(rotation()) * world; }
    std::uint32_t placeVersion() const; // changes whenever the world place may have changed

    ~SceneObject() override;

private:
    friend class World;
    friend class Component;
    friend struct Lifecycle;
    SceneObject() = default;
    template <typename T> void collect(std::vector<T*>& found, bool inactiveToo) const {
        if (!inactiveToo && !activeInTree_) return;
        for (Component* c : components_)
            if (auto* t = dynamic_cast<T*>(c)) found.push_back(t);
        for (SceneObject* c : children_) c->collect(found, inactiveToo);
    }
    void placeChanged();

    SceneObject* parent_ = nullptr;
    std::vector<SceneObject*> children_;
    std::vector<Component*> components_;
    int layer_ = 0;
    bool activeSelf_ = true;
    bool activeInTree_ = false;
    bool persistent_ = false; // roots only
    Vec3 localPosition_{0};
    Quat localRotation_{1, 0, 0, 0};
    Vec3 localScale_{1};
    mutable Mat4 worldMatrix_{1};
    mutable bool worldDirty_ = true;
    std::uint32_t placeVersion_ = 0;
};

// A copy of a template or of an object in the scene, with its whole subtree; keeps the local placement under `parent`.
// Inside, references point to the copies. Created callbacks run before it returns.
SceneObject* clone(const SceneObject* original, SceneObject* parent = nullptr);
SceneObject* clone(const SceneObject* original, Vec3 position, Quat rotation, SceneObject* parent = nullptr);
template <typename T>
requires std::derived_from<T, Component> T* clone(const T* original, SceneObject* parent = nullptr) {
    SceneObject* copy = original ? clone(original->object(), parent) : nullptr;
    return copy ? copy->template get<T>() : nullptr;
}

void destroy(Object* objectOrComponent);                     // at the end of this frame; null is fine
void destroyAfter(Object* objectOrComponent, float seconds); // scaled
void destroyNow(Object* objectOrComponent);                  // null for everybody at once
