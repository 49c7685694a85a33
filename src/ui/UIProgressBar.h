#pragma once

#include <string>

#include "engine/Component.h"
#include "engine/Maths.h"

class Image;
class RectTransform;
class Text;

// A bar whose fill is as wide as its value is large, and glides to a new one.
class UIProgressBar : public Component {
public:
    static void describe(Describe& d);

    Ref<Image> imgFill;       // grows from its left edge; its width at creation is the full one
    float maxDuration = 0.7f; // seconds for a change across the full width
    Ref<Text> infoTxt;        // optional
    bool changeColor = false; // green, orange, red by how full it is

    void setMaxValue(float value) { maxValue_ = value; }
    float Value() const { return progValue; }
    void setValue(float value); // 0..MaxValue; an inactive bar only remembers it
    void setValueNoTween(float value);
    float valueToSize(float value) const; // units
    void updateColor(float rate);

    void created() override;

    // Spare: nothing in the game calls these.
    float MaxValue() const { return maxValue_; }
    void updateInfoTxt(const std::string& str);

private:
    void keep(float value);
    void showWidth(float width);
    Task CoChangeValue();

    Ref<RectTransform> valueTransform;
    TaskHandle co;
    float maxValue_ = 1, maxSize = 0, changeSpeed = 0, progValue = 0, progSize = 0; // widths in units, speed in units a second
};
