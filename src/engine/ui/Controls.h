#pragma once
// What the player operates. Change handlers fire also when code sets the value, but only on a real change.

#include <functional>
#include <string>
#include <vector>

#include "engine/ui/Events.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Transform.h"

// Base of all controls: shows its state on a graphic and can take the keyboard's focus.
class Selectable : public Component,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public PointerEnterHandler,
                   public PointerExitHandler {
public:
    static void describe(Describe& d);

    bool interactable = true;
    Ref<Graphic> targetGraphic; // left out: the first graphic on its object
    // Multiplied with the graphic's colour.
    Color normalColor{1}, hoverColor{1.12f, 1.12f, 1.12f, 1}, pressedColor{0.8f, 0.8f, 0.8f, 1},
        disabledColor{0.45f, 0.45f, 0.5f, 0.7f};
    float pressedScale = 0.96f; // of the whole control
    bool focusable = true;      // by keys; switch it off for what has a key of its own
    bool firstFocus = false;    // where the focus starts
    bool buys = false;          // spends or stakes: has the focus only if the player asked for it, see Focus.h

    // Told of every click of the player on a button or toggle, before it acts: for its sound.
    static inline std::function<void(const Selectable& control, bool usable)> clicked;

    static bool anyTakesFocus(); // of those that are on

    bool isUsable() const;    // interactable, active, and no group above switches it off
    Color glide(bool usable); // one frame on the way to the state's colour and scale; returns the colour
    float shownScale() const { return scale_; }

    virtual bool takesPress() const { return true; }          // Enter on the focused control acts like a click in its middle
    virtual bool adjust(Vec2 /*direction*/) { return false; } // an arrow key; true: used, the focus stays

    void OnPointerDown(PointerData& data) override;
    void OnPointerUp(PointerData& data) override;
    void OnPointerEnter(PointerData& data) override;
    void OnPointerExit(PointerData& data) override;
    void onEnabled() override;
    void onDisabled() override;

    // Spare: nothing in the game calls these.
    bool isPressed() const { return pressed_; }
    bool isHovered() const { return hovered_; }

private:
    bool pressed_ = false, hovered_ = false;
    Color shown_{-1};
    float scale_ = 1;
};

class Button : public Selectable, public PointerClickHandler {
public:
    static void describe(Describe& d);
    UiEvent<SceneObject*> onClick; // with the button's object
    void press();                  // as if clicked; nothing while not usable
    void OnPointerClick(PointerData& data) override;
};

class ToggleGroup;

class Toggle : public Selectable, public PointerClickHandler {
public:
    static void describe(Describe& d);
    void created() override;
    void fieldsSet() override;
    void destroyed() override;

    Ref<SceneObject> onMark, offMark; // shown while on, while off
    Ref<SceneObject> page;            // of a tab: shown while on
    Ref<ToggleGroup> group;           // left out: the nearest one above
    UiEvent<bool> onValueChanged;

    bool isOn() const { return isOn_; }
    void setIsOn(bool on); // tells listeners, on a real change
    void setIsOnWithoutNotify(bool on);
    void OnPointerClick(PointerData& data) override;

private:
    friend class ToggleGroup;
    void showMarks();
    bool isOn_ = false;
};

// Of its toggles at most one is on.
class ToggleGroup : public Component {
public:
    static void describe(Describe& d);
    bool allowSwitchOff = false; // true: pressing the one that is on switches it off
    Toggle* active() const;      // null for none
    std::vector<Toggle*> toggles() const;

    // Spare: nothing in the game calls these.
    void setAllOff();

private:
    friend class Toggle;
    std::vector<Ref<Toggle>> toggles_;
};

class Slider : public Selectable, public InitializePotentialDragHandler, public DragHandler {
public:
    static void describe(Describe& d);
    Ref<RectTransform> fill;   // its right edge (upper one when vertical) follows the value
    Ref<RectTransform> handle; // its anchor follows the value
    float minValue = 0, maxValue = 1;
    bool wholeNumbers = false;
    bool vertical = false;
    float step = 0; // of an arrow key; 0: a tenth of the range
    UiEvent<float> onValueChanged;

    float value() const { return value_; }
    void setValue(float value); // clamped; tells listeners, on a real change
    void setValueWithoutNotify(float value);
    float normalizedValue() const; // 0..1; 0 for an empty range
    void setNormalizedValue(float value) { setValue(minValue + (maxValue - minValue) * value); }

    void created() override;
    void fieldsSet() override;
    void OnPointerDown(PointerData& data) override;
    void OnInitializePotentialDrag(PointerData&) override {}
    void OnDrag(PointerData& data) override;
    bool takesPress() const override { return false; }
    bool adjust(Vec2 direction) override;

private:
    void follow(const PointerData& data);
    void show();
    float value_ = 0;
};

class InputField : public Selectable, public PointerClickHandler, public DragHandler {
public:
    NESTED_ENUM(Content, Standard, Whole, Decimal, Letters, Password) // what may be typed; Letters: letters and digits
    static void describe(Describe& d);

    Ref<Text> textComponent;
    Ref<Graphic> placeholder; // shown while empty
    int characterLimit = 0;   // of what is typed, in characters, not bytes; 0: none
    Content content = Content::Standard;
    bool readOnly = false;
    bool replacesFull = false; // a text that leaves no room gives way to the first letter, unless another key came first
    UiEvent<std::string> onValueChanged;
    UiEvent<std::string> onEndEdit; // Enter, Escape, or the focus going elsewhere: then before the click that took it

    const std::string& text() const { return text_; }
    void setText(const std::string& text); // whole, however long; tells listeners, on a real change
    void activate();                       // starts typing
    void deactivate();                     // ends it and tells `onEndEdit`
    bool isFocused() const { return editing_; }

    void created() override;
    void frame() override;
    void onDisabled() override;
    void OnPointerClick(PointerData& data) override;
    void OnDrag(PointerData&) override {}

    void type(const std::string& characters); // at the caret
    bool handleKeys();                        // true: this frame's keys were for the field

private:
    friend struct UiTree;
    void showText();
    void change(const std::string& text);
    std::string text_, before_; // `before_`: what Escape brings back
    int caret_ = 0;             // characters before it
    bool untouched_ = false;    // since the editing began
    bool editing_ = false;
};
