#pragma once

#include "engine/Component.h"

class Graphic;

// Fades the picture or text on its object each time it is shown, then switches itself off.
class UIFadeImage : public Component {
public:
    static void describe(Describe& d);
    float start = 0, end = 1; // opacity
    float speed = 10;         // share of the way left that it goes in a second
    float curValue = 0;

    void Play();
    void created() override;
    void onEnabled() override { Play(); }

private:
    Task CoPlay();
    Ref<Graphic> graph;
    TaskHandle co;
};
