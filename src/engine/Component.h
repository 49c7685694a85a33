#pragma once

#include <string>
#include <string_view>
#include <typeinfo>
#include <variant>
#include <vector>

#include "engine/Object.h"
#include "engine/Task.h"

class Component;
class Describe;
class SceneObject;
struct Contact;
class Collider;

// The one argument of an operation called by name.
using Argument = std::variant<std::monostate, bool, int, float, std::string, SceneObject*>;

// What the engine knows of a component class: made once from the class itself and its describe().
struct ComponentType;

// A piece of behaviour or data on a scene object. Every callback is optional; overrides are public.
// Order: created, onEnabled, started, then physicsStep / frame / lateFrame, onDisabled, destroyed.
class Component : public Object {
public:
    // Names the fields that data may set and the operations that data may call:
    //   void Lamp::describe(Describe& d) { d.field("power", &Lamp::power).handler("OnClick", &Lamp::OnClick); }
    // A derived class calls its base's describe() first. Make the class known to data with REGISTER_COMPONENT(Lamp).
    static void describe(Describe&) {}

    SceneObject* object() const { return object_; }
    bool isEnabled() const { return enabled_; }
    void setEnabled(bool enabled); // switched off: no steps, but contacts, triggers, tasks and calls go on
    bool isActive() const;         // enabled, and its object active in the hierarchy

    // Once, when the object is first active, before the call that made it returns; also on a switched-off component.
    virtual void created() {}
    virtual void onEnabled() {}
    // Once, before the component's first step of any kind.
    virtual void started() {}
    virtual void physicsStep() {} // every Clock::kStep of scaled time
    virtual void frame() {}
    virtual void lateFrame() {}
    virtual void onDisabled() {}
    virtual void destroyed() {} // only after created()
    // After a template, a clone or an animation has set described fields; created() may not have run yet.
    virtual void fieldsSet() {}

    // Delivered after the physics step; once per pair of bodies. Also to switched-off components.
    virtual void contactBegin(const Contact&) {}
    virtual void contactStay(const Contact&) {}
    virtual void contactEnd(const Contact&) {}
    virtual void triggerEnter(Collider& /*other*/) {}
    virtual void triggerExit(Collider& /*other*/) {}

    // Work over several frames. The first step runs inside this call; it ends silently with its object.
    TaskHandle run(Task task);
    void stopTasks();
    // Calls an operation of its own once that much scaled time has passed: after(2, &Lamp::switchOff). It may be that of a
    // part that the component inherits publicly.
    template <typename C> TaskHandle after(float time, void (C::*operation)()) {
        return run(callAfter(dynamic_cast<C*>(this), time, operation));
    }

    // Calls a described operation by its name. False when there is none.
    bool call(std::string_view operation, const Argument& argument = {});

    const ComponentType& type() const { return *type_; }

private:
    template <typename C> static Task callAfter(C* self, float time, void (C::*operation)()) {
        co_await seconds(time);
        (self->*operation)();
    }

    friend class SceneObject;
    friend class World;
    friend struct Lifecycle;
    SceneObject* object_ = nullptr;
    const ComponentType* type_ = nullptr;
    bool enabled_ = true;
    bool createdRan_ = false;
    bool running_ = false; // between onEnabled and onDisabled
    bool startedRan_ = false;
    int slots_[3] = {-1, -1, -1}; // places in the world's step lists
    std::vector<TaskHandle> tasks_;
};

struct ComponentType {
    enum Step { Physics, Frame, Late };
    std::string name; // "" until registered
    const std::type_info* id = nullptr;
    bool steps[3] = {}; // which steps the class overrides
    int order = 0;      // lower steps first; see setStepOrder
    Component* (*make)() = nullptr;
    void (*describe)(Describe&) = nullptr;
    const Describe& description() const; // made on first use

    template <typename T> static ComponentType& of() {
        static ComponentType type = [] {
            ComponentType t;
            t.id = &typeid(T);
            t.steps[Physics] = overrides(&T::physicsStep);
            t.steps[Frame] = overrides(&T::frame);
            t.steps[Late] = overrides(&T::lateFrame);
            t.make = []() -> Component* { return new T; };
            t.describe = &T::describe;
            return t;
        }();
        return type;
    }
    static ComponentType* find(std::string_view name);
    static bool add(ComponentType& type, const char* name);

private:
    template <typename C> static constexpr bool overrides(void (C::*)()) { return !std::is_same_v<C, Component>; }
    mutable const Describe* description_ = nullptr;
};

// In the class's .cpp file, at namespace scope.
#define REGISTER_COMPONENT(Class)                                                                                                \
    static const bool registered_##Class [[maybe_unused]] = ComponentType::add(ComponentType::of<Class>(), #Class)

// Components of lower order step first, within physics, frame and late steps alike. Default 0.
template <typename T> void setStepOrder(int order) { ComponentType::of<T>().order = order; }
