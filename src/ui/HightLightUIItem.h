#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

// Lifts an element of the interface above the others while it is there.
class HightLightUIItem : public Component {
public:
    static void describe(Describe&) {}
    void Create(int layer); // sorting order; an inactive element rises when it is shown
    void Destroy();         // lowers the element and ends this component, at once

    void onEnabled() override;

private:
    void raise();
    int layer_ = 0;
    bool waiting_ = false, raised_ = false;
    bool ownCanvas_ = false, ownTester_ = false; // were there before
    int orderBefore_ = 0;
    bool overrodeBefore_ = false;
    std::string sortingLayerBefore_;
};
