#pragma once
// Everything that can be destroyed while others still hold it, and the reference that notices.

#include <concepts>
#include <cstddef>
#include <utility>

class Object;

namespace detail {
struct Life {
    bool alive = true;
    int holders = 1; // the object itself and every Ref to it
};
[[gnu::noinline]] inline void end(Life* life) { delete life; } // apart: the compiler otherwise warns of uses that cannot happen
inline void release(Life* life) {
    if (life && --life->holders == 0) end(life);
}
} // namespace detail

class Object {
public:
    Object() : life_(new detail::Life) {}
    virtual ~Object() {
        life_->alive = false;
        detail::release(life_);
    }
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    bool isAlive() const { return life_->alive; }

protected:
    void markDead() { life_->alive = false; } // every Ref reads as null from here on

private:
    template <typename T> friend class Ref;
    detail::Life* life_;
};

// Holds an object without keeping it alive: reads as null once the object is destroyed.
template <typename T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) { set(object, object ? static_cast<Object*>(object)->life_ : nullptr); }
    Ref(const Ref& other) { set(other.object_, other.life_); }
    Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)), life_(std::exchange(other.life_, nullptr)) {}
    template <typename U>
    requires std::convertible_to<U*, T*> Ref(const Ref<U>& other) { set(other.get(), other.get() ? other.life_ : nullptr); }
    Ref& operator=(Ref other) noexcept {
        std::swap(object_, other.object_);
        std::swap(life_, other.life_);
        return *this;
    }
    ~Ref() { detail::release(life_); }

    T* get() const { return life_ && life_->alive ? object_ : nullptr; }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }
    operator T*() const { return get(); }

private:
    template <typename U> friend class Ref;
    void set(T* object, detail::Life* life) {
        object_ = object;
        life_ = life;
        if (life_) ++life_->holders;
    }
    T* object_ = nullptr;
    detail::Life* life_ = nullptr;
};
