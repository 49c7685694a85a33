#pragma once

#include "engine/Component.h"

// A row of a list that reuses its rows; classes of rows derive from it.
class ScrollCellCallBack : public Component {
public:
    static void describe(Describe& d);
    virtual void ScrollCellIndex(int /*idx*/) {} // it shows that entry from now on
    virtual void ScrollCellReturn() {}           // it left the view
    virtual void ScrollCellContent(const Argument& /*data*/) {}
};
