#pragma once

#include "ui/BaseUI.h"

// Asks how the player likes the game. A good rating goes to the store, a bad one becomes feedback.
class RateTip : public BaseTip {
public:
    static void describe(Describe& d);
    int selectedRateStarCount = 5;
    void OnClick(SceneObject* go); // "SubmitBtn", "LatterBtn"

    // Spare: nothing in the game calls these.
    void OnStarClick(int) {} // its stars are a picture
};
