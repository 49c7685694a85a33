#pragma once

#include <functional>
#include <vector>

#include "engine/Component.h"
#include "engine/ui/Events.h"
#include "engine/ui/Graphics.h"

class UI_RayIgnore;

// Hears the one tap that a tour waits for, beside what the element itself does with it. Enter and Space tap too.
class UI_TutorClick : public Component, public PointerClickHandler {
public:
    static void describe(Describe&) {}
    static UI_TutorClick* of(SceneObject& element); // the one on the element, made when there is none

    std::vector<std::function<void()>> OnClick; // called in this order, once; then the list is empty
    bool Enable() const { return enable_; }
    void setEnable(bool enable);
    void remove(); // deaf from now on, gone at the end of the frame

    void frame() override;
    void OnPointerClick(PointerData& data) override;

private:
    void tap();
    bool enable_ = false, ending_ = false;
    std::int64_t armedFrame_ = -1; // the key that ended the step before does not end this one as well
};

// Of a presenter: takes the pointer only while a tour waits for a tap on it.
class TutorTouchArea : public Component, public HitFilter {
public:
    static void describe(Describe&) {}
    bool IsRaycastLocationValid(Vec2, Camera*) override;
};

namespace Pim {

// What darkens the interface during a tour.
class UI_TutorLayer : public Component {
public:
    static void describe(Describe& d);
    void created() override;
    Ref<Image> MaskLayer_;
    Ref<UI_RayIgnore> UI_RayIgnore_; // on the mask
};

} // namespace Pim
