#pragma once
// Places children in rows, columns and grids. Only active children count; a LayoutElement may set their sizes or take them out.

#include "engine/Component.h"
#include "engine/Maths.h"
#include "engine/Names.h"

class RectTransform;

class LayoutElement : public Component {
public:
    static void describe(Describe& d);
    bool ignoreLayout = false;
    Vec2 minSize{-1}, preferredSize{-1}; // -1: what the content wants
    float flexible = 0;                  // share of the room left over
};

class LayoutGroup : public Component {
public:
    static void describe(Describe& d);
    Vec4 padding{0};  // left, top, right, bottom
    Vec2 spacing{0};  // a row uses x, a column y
    Vec2 align{0, 1}; // 0..1 of the room left over: 0 left or bottom, 1 right or top
    bool reverse = false;

    virtual Vec2 preferredSize() const = 0; // with padding
    virtual void arrange() = 0;

    // Spare: nothing in the game calls these.
    void rebuild(); // now, with the groups below it

protected:
    struct Item {
        RectTransform* rect;
        float flexible;
    };
    std::vector<Item> items() const;
    static void place(RectTransform& child, Vec2 fromTopLeft, Vec2 size);
};

class LinearGroup : public LayoutGroup {
public:
    static void describe(Describe& d);
    bool controlWidth = false; // children get the width they prefer, else they keep their own
    bool controlHeight = false;
    bool expandWidth = false; // children fill the room: across always whole, along in equal shares
    bool expandHeight = false;
    Vec2 preferredSize() const override;
    void arrange() override;

protected:
    virtual int axis() const = 0; // 0 along x, 1 along y

private:
    Vec2 sizeOf(const Item& item) const;
};

class HorizontalGroup : public LinearGroup {
public:
    static void describe(Describe& d);
    int axis() const override { return 0; }
};

class VerticalGroup : public LinearGroup {
public:
    static void describe(Describe& d);
    int axis() const override { return 1; }
};

class GridGroup : public LayoutGroup {
public:
    static void describe(Describe& d);
    Vec2 cellSize{100};
    int columns = 0;   // 0: as many as fit
    int rows = 0;      // above 0: fills columns downwards first, so many in each
    int maxIndex = -1; // child that counts as the last item of a list; -1: the last one
    Vec2 preferredSize() const override;
    void arrange() override;

private:
    glm::ivec2 shape(int count) const; // columns, rows
};

// Gives its object the size that its content prefers: a text, an image or a layout group on the same object.
class ContentSizeFitter : public Component {
public:
    static void describe(Describe& d);
    bool width = false, height = true;
    void fit();
};
