#pragma once
// Sounds of interface objects.

#include <string>
#include <vector>

#include "engine/ui/Controls.h"

class UITapSound : public Component, public PointerClickHandler {
public:
    static void describe(Describe& d);
    std::string tapSoundName;
    bool forcePlay = false;
    bool useButtonInteractable = false; // silent unless `btn` can be pressed
    Ref<Button> btn;

    void OnPointerClick(PointerData& data) override;
    bool passesOn() const override { return true; }
};

// One of several sounds, each time the object is shown.
class UIActiveSound : public Component {
public:
    static void describe(Describe& d);
    bool stopSoundWhenHide = true;
    float delayTime = -1; // scaled seconds
    std::vector<std::string> activeSoundNames;
    int randSoundIdx = -1; // the one that was played; -1: none

    void onEnabled() override;
    void onDisabled() override;

private:
    void play();
};

// A button that sounds, with the source on its object, while it is held.
class ButtonPress : public Button {
public:
    static void describe(Describe& d) { Button::describe(d); }
    void OnPointerDown(PointerData& data) override;
    void OnPointerUp(PointerData& data) override;
};
