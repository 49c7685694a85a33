#pragma once

#include <functional>
#include <string>

#include "engine/Component.h"

class Animator;

// A figure with named animations, the states of its Animator. They run in real time, also while the race stands still.
class SkeletonFigure : public Component {
public:
    static void describe(Describe&) {}
    bool freeze = false;
    std::function<void()> onComplete; // at the end of every run

    void setAnimation(int track, const std::string& animName, bool loop); // there is one track; an unknown name does nothing
    const std::string& animation() const { return name_; }
    void created() override;
    void frame() override;

private:
    Ref<Animator> animator_;
    std::string name_;
    float time_ = 0, length_ = 0;
    bool loop_ = false;
};
