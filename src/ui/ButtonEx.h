#pragma once

#include <vector>

#include "engine/ui/Events.h"
#include "engine/ui/Graphics.h"

class Button;

// Recolours texts and pictures of a button while it is pressed, and by whether it can be pressed.
class ButtonEx : public Component, public PointerDownHandler, public PointerUpHandler, public PointerExitHandler {
public:
    struct BtnStateTxt {
        static void describe(Describe& d);
        Ref<Text> txt;
        Color normalColor{1}, btnPressColor{1};
    };
    struct BtnInteractableTxt {
        static void describe(Describe& d);
        Ref<Text> txt;
        Color interactableColor{1}, nonInteractiveColor{1};
    };
    struct BtnStateImg {
        static void describe(Describe& d);
        Ref<Graphic> img;
        Color normalColor{1}, btnPressColor{1};
    };
    struct BtnInteractableImg {
        static void describe(Describe& d);
        Ref<Graphic> img;
        Color interactableColor{1}, nonInteractiveColor{1};
    };
    static void describe(Describe& d);

    Ref<Button> btn;
    bool useStateTxt = false; // false: colours nothing at all
    std::vector<BtnStateTxt> stateTxts;
    std::vector<BtnInteractableTxt> interactableTxts;
    std::vector<BtnStateImg> stateImgs;
    std::vector<BtnInteractableImg> interactableImgs;

    void updateBtnInteractiveState(); // call it after changing the button's `interactable`

    void OnPointerDown(PointerData& data) override;
    void OnPointerUp(PointerData& data) override;
    void OnPointerExit(PointerData&) override {}
    bool passesOn() const override { return true; }

private:
    void showPressed(bool pressed);
};
