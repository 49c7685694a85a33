#pragma once

#include <string>
#include <vector>

#include "core/config/XGameConfigs.h"
#include "engine/Component.h"
#include "engine/ui/Graphics.h"

class Animator;

// One row: how many keys for cars of one class.
class KeyDropdownData : public Component {
public:
    static void describe(Describe& d);
    Ref<Image> keyIcon;
    Ref<Text> numTxt;
    XGameConfigs::CarRange curRange = XGameConfigs::CarRange::None;

    void RefrshUI(XGameConfigs::CarRange range);
    void RefreshKeyNum();
};

// The player's keys on the top bar. Folded it shows those for the class of the car in the garage, unfolded all five.
class KeyDropdown : public Component, public HitFilter {
public:
    static void describe(Describe& d);
    std::vector<Ref<KeyDropdownData>> keyList; // the first one stays visible
    Ref<Animator> dropdownAnimator;            // "unfold": 1 open, 2 closed; "fade" hides all and, the next time, shows it
    XGameConfigs::CarRange range = XGameConfigs::CarRange::None;
    bool canFold = true; // false while it moves

    bool Unfold() const { return unfold; }
    void SetDropdownState(bool unfoldState); // holds all input for the 0.6 s that it takes
    void OnGarageCarChange(XGameConfigs::CarRange carRange);
    void RefreshNum();
    void PlayFadeAnimation();
    bool IsRaycastLocationValid(Vec2, Camera*) override { return !unfold; }

private:
    bool unfold = false;
};
