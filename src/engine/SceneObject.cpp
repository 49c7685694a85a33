/*
 * Keeps the nodes of the scene tree: their links, their place in space, their layer and active
 * flag, and the copying of whole subtrees. The local values are what counts; the world matrix is a
 * cache, worked out when somebody asks. A change of place ends in placeChanged(), which marks the
 * cache stale here and further down. Linking to the scene and waking are left to Lifecycle, so
 * methods set their fields first and then call refreshActive(). Clones are built in two passes, so
 * that references inside can be turned to the copies.
 */
#include "engine/SceneObject.h"

#include <algorithm>

#include <glm/gtc/matrix_transform.hpp>

#include "engine/Describe.h"
#include "engine/Lifecycle.h"

SceneObject* SceneObject::create(std::string name, SceneObject* parent) {
    SceneObject* object = Lifecycle::bare(name, parent);
    if (!parent) Lifecycle::toScene(object);
    Lifecycle::refreshActive(object);
    return object;
}

SceneObject::~SceneObject() {
    // Each child does the same for its own subtree. The object does not take itself out of the
    // parent's children_, which may be the very list being walked here.
    for (Component* component : components_) delete component;
    for (SceneObject* child : children_) delete child;
}

void SceneObject::setLayer(int layer) {
    if (layer == layer_) return;
    layer_ = layer;
    ++placeVersion_; // bodies look at their layer when they see a change
}

void SceneObject::setLayerInTree(int layer) {
    setLayer(layer);
    for (SceneObject* child : children_) child->setLayerInTree(layer);
}

void SceneObject::setActive(bool active) {
    if (active == activeSelf_) return;
    activeSelf_ = active;
    Lifecycle::refreshActive(this);
}

SceneObject* SceneObject::root() {
    SceneObject* top = this;
    while (top->parent_) top = top->parent_;
    return top;
}

void SceneObject::setParent(SceneObject* parent, bool keepWorldPlace) {
    // isChildOf() is true for the object itself as well, so this refuses every parent that would
    // close a loop in the tree.
    if (parent == parent_ || (parent && parent->isChildOf(this))) return;
    // Taken before detaching, because all three are worked out through the old parent_.
    Vec3 place = position(), scale = worldScale();
    Quat turn = rotation();
    Lifecycle::detach(this);
    parent_ = parent;
    if (parent)
        parent->children_.push_back(this);
    else
        Lifecycle::toScene(this);
    if (keepWorldPlace) {
        Vec3 outer = parent ? parent->worldScale() : Vec3(1);
        // Divides by the size and puts the sign back: a world scale of 6 under a parent of -2
        // gives 6 / 2 * -1 = -3, and -3 * -2 is 6 again. A parent scale of 0 counts as +1e-6,
        // which keeps the result finite.
        localScale_ = scale / glm::max(glm::abs(outer), Vec3(1e-6f)) * glm::sign(outer + Vec3(1e-30f));
        placeChanged();
        setPlace(place, turn);
    } else
        placeChanged();
    Lifecycle::refreshActive(this);
}

SceneObject* SceneObject::child(int index) const {
    return index >= 0 && index < childCount() ? children_[static_cast<std::size_t>(index)] : nullptr;
}

SceneObject* SceneObject::child(std::string_view path) const {
    auto* at = const_cast<SceneObject*>(this);
    while (at && !path.empty()) {
        // Without a slash find() gives npos, and the minimum makes the rest the last part. "A/B"
        // gives "A" and leaves "B", then gives "B" and leaves nothing. Empty parts are skipped, so
        // "/A" means the same as "A", and an empty path gives the object itself.
        std::size_t end = std::min(path.find('/'), path.size());
        std::string_view part = path.substr(0, end);
        path.remove_prefix(std::min(end + 1, path.size()));
        if (part == "..")
            at = at->parent_;
        else if (!part.empty() && part != ".") {
            auto found =
                std::find_if(at->children_.begin(), at->children_.end(), [&](SceneObject* c) { return c->name == part; });
            at = found == at->children_.end() ? nullptr : *found;
        }
    }
    return at;
}

SceneObject* SceneObject::descendant(std::string_view wanted) const {
    for (SceneObject* c : children_) {
        if (c->name == wanted) return c;
        // The whole subtree of one child comes before the next sibling, so a deep match can win
        // over a later direct child.
        if (SceneObject* found = c->descendant(wanted)) return found;
    }
    return nullptr;
}

int SceneObject::siblingIndex() const {
    const auto& siblings = parent_ ? parent_->children_ : World::roots();
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::setSiblingIndex(int index) {
    if (!parent_) return;
    auto& siblings = parent_->children_;
    siblings.erase(std::find(siblings.begin(), siblings.end(), this));
    // The limit is the size after the erase: with four children an index of 1 << 30 becomes 3,
    // which is the end.
    siblings.insert(siblings.begin() + maths::clamp(index, 0, static_cast<int>(siblings.size())), this);
    ++parent_->placeVersion_;
}

bool SceneObject::isChildOf(const SceneObject* other) const {
    for (const SceneObject* o = this; o; o = o->parent_)
        if (o == other) return true;
    return false;
}

std::string SceneObject::path() const { return parent_ ? parent_->path() + "/" + name : name; }

void SceneObject::keepAcrossScenes() {
    // Comes first because persistent_ is for roots only; the world place is kept.
    if (parent_) setParent(nullptr);
    persistent_ = true;
}

Component* SceneObject::addComponent(const ComponentType& type) {
    Component* component = Lifecycle::attach(this, type);
    if (activeInTree_) Lifecycle::wake({this});
    return component;
}

bool SceneObject::call(std::string_view operation, const Argument& argument) {
    bool called = false;
    // An operation may add or remove components, which would upset a walk over components_ itself.
    // The references are tested just before use, and components added meanwhile are not called.
    std::vector<Ref<Component>> listeners(components_.begin(), components_.end());
    for (const Ref<Component>& component : listeners)
        if (component) called |= component->call(operation, argument);
    return called;
}

// --- place in space

void SceneObject::placeChanged() {
    if (worldDirty_) return; // nobody has looked since the last change, neither here nor further down
    ++placeVersion_;
    worldDirty_ = true;
    // Relies on a rule: below a stale object everything is stale too. That is why the early return
    // above may leave out the children.
    for (SceneObject* c : children_) c->placeChanged();
}

void SceneObject::setLocalPosition(Vec3 position) {
    localPosition_ = position;
    placeChanged();
}
void SceneObject::setLocalRotation(Quat rotation) {
    localRotation_ = rotation;
    placeChanged();
}
void SceneObject::setLocalScale(Vec3 scale) {
    localScale_ = scale;
    placeChanged();
}

std::uint32_t SceneObject::placeVersion() const {
    // Reading the matrix clears worldDirty_. Otherwise the next move would stop at the early
    // return in placeChanged() and the version would stay the same.
    worldMatrix();
    return placeVersion_;
}

const Mat4& SceneObject::worldMatrix() const {
    if (worldDirty_) {
        glm::mat3 turn = glm::mat3_cast(localRotation_);
        // Scaling the columns of the rotation gives translation * rotation * scale without
        // multiplying three matrices.
        Mat4 local(Vec4(turn[0] * localScale_.x, 0), Vec4(turn[1] * localScale_.y, 0), Vec4(turn[2] * localScale_.z, 0),
                   Vec4(localPosition_, 1));
        // Brings all ancestors up to date first, so an up-to-date object has no stale one above
        // it, as placeChanged() needs.
        worldMatrix_ = parent_ ? parent_->worldMatrix() * local : local;
        worldDirty_ = false;
    }
    return worldMatrix_;
}

Vec3 SceneObject::position() const { return parent_ ? Vec3(worldMatrix()[3]) : localPosition_; }

Quat SceneObject::rotation() const { return parent_ ? parent_->rotation() * localRotation_ : localRotation_; }

// Multiplies axis by axis; rotations between the levels do not enter.
Vec3 SceneObject::worldScale() const { return parent_ ? parent_->worldScale() * localScale_ : localScale_; }

void SceneObject::setPosition(Vec3 position) { setLocalPosition(parent_ ? parent_->toLocal(position) : position); }

void SceneObject::setRotation(Quat rotation) {
    setLocalRotation(glm::normalize(parent_ ? glm::inverse(parent_->rotation()) * rotation : rotation));
}

void SceneObject::setPlace(Vec3 position, Quat rotation) {
    // Set without a notice of its own, as setRotation() ends in placeChanged() and covers both.
    localPosition_ = parent_ ? parent_->toLocal(position) : position;
    setRotation(rotation);
}

Vec3 SceneObject::toLocal(Vec3 worldPoint) const { return Vec3(glm::inverse(worldMatrix()) * Vec4(worldPoint, 1)); }

void SceneObject::lookAt(Vec3 point, Vec3 up) {
    Vec3 direction = point - position();
    // A point closer than 1e-6 gives no usable direction, and the rotation stays.
    if (glm::dot(direction, direction) > 1e-12f) setRotation(maths::lookRotation(direction, up));
}

void SceneObject::rotateAround(Vec3 point, Vec3 axis, float degrees) {
    Quat turn = maths::angleAxis(degrees, axis);
    // Turns the offset from the point and the orientation alike: from (3, 0, 0) around (1, 0, 0),
    // 180 degrees about y lead to (-1, 0, 0).
    setPlace(point + turn * (position() - point), turn * rotation());
}

// --- clones

namespace {

SceneObject* copyTree(const SceneObject* original, SceneObject* parent, CloneMap& clones) {
    SceneObject* copy = Lifecycle::bare(original->name, parent);
    clones[original] = copy;
    copy->tag = original->tag;
    copy->setLayer(original->layer());
    copy->setLocalPosition(original->localPosition());
    copy->setLocalRotation(original->localRotation());
    copy->setLocalScale(original->localScale());
    copy->setActive(original->activeSelf());
    for (const Component* component : original->components()) {
        // The twin gets only its type and enabled state here; its fields wait until the map is
        // complete.
        Component* twin = Lifecycle::attach(copy, component->type());
        twin->setEnabled(component->isEnabled());
        clones[component] = twin;
    }
    for (const SceneObject* child : original->children()) copyTree(child, copy, clones);
    return copy;
}

SceneObject* cloneAt(const SceneObject* original, SceneObject* parent, const Vec3* position, const Quat* rotation) {
    if (!original) return nullptr;
    CloneMap clones;
    SceneObject* copy = copyTree(original, nullptr, clones);
    // The second pass: a field may refer to an object copied later than its owner, so every pair
    // must be known by now. Objects fail the cast and are skipped, as copyTree() has set their
    // values.
    for (auto [from, to] : clones)
        if (auto* component = dynamic_cast<Component*>(to))
            component->type().description().copy(component, static_cast<const Component*>(from), clones);
    // Runs after all the copying, so a component can rely on the fields of its neighbours.
    for (Component* component : copy->getAllInChildren<Component>()) component->fieldsSet();
    if (parent)
        copy->setParent(parent, false);
    else
        Lifecycle::toScene(copy);
    // World values; both pointers are given or neither.
    if (position) copy->setPlace(*position, *rotation);
    Lifecycle::refreshActive(copy);
    return copy;
}

} // namespace

SceneObject* clone(const SceneObject* original, SceneObject* parent) { return cloneAt(original, parent, nullptr, nullptr); }

SceneObject* clone(const SceneObject* original, Vec3 position, Quat rotation, SceneObject* parent) {
    return cloneAt(original, parent, &position, &rotation);
}
