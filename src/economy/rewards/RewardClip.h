#pragma once

#include "engine/Component.h"

class Button;
class Image;
class Shape;
class Text;

// The game's own clip that stands for a rewarded video: a car of the catalogue on its stage. It covers everything, runs in real
// time, also while the game is paused, and tells the services how it ended.
class RewardClip : public Component {
public:
    static void describe(Describe& d);
    static void play(int rewardId, float length); // seconds
    void onClose();                               // before its end: no reward

    Ref<Image> picture, ring, classBadge;
    Ref<Shape> blade, edge; // behind the car; one is warm, one cool, so that every paint stands out
    Ref<Text> carName, secondsLeft;
    Ref<Button> closeBtn;     // not at once, and not by Enter: a press too many would cost the reward
    Ref<SceneObject> figures; // "Speed", "Acceleration", "Nitro": each "Value" and "Bar/Fill"

    void frame() override;

private:
    void showCar();
    void showFigures(float share); // 0..1 of their values: they count up
    void end(bool finished);

    int rewardId_ = 0, car_ = 0;
    float length_ = 0;
    double since_ = 0; // real seconds
    bool over_ = true, closing_ = false;
};
