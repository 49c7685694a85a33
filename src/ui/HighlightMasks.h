#pragma once
// Covers that darken the screen under elements which stay bright and can be pressed.

#include <optional>
#include <vector>

#include "core/Action.h"
#include "core/MsgFacade.h"
#include "engine/Component.h"
#include "engine/ui/Graphics.h"

class HightLightUIItem;
class RectTransform;

// For one panel at a time: from SetUIHightLight, with a HighlightUIData, to EndUIHightLight.
class GlobalMask : public Component, public MsgMediator {
public:
    struct HighlightUIData {
        Ref<RectTransform> targetUI;
        Action clickSideAction; // once, when the dark area is pressed; it closes the panel and sends EndUIHightLight
    };
    static void describe(Describe& d);

    Ref<HightLightUIItem> hightLightUI;
    std::optional<HighlightUIData> highlightUIData;
    Ref<SceneObject> mask;

    void HandleHightLight(const HighlightUIData& data);
    void EndHightLight();
    void OnSideClick(); // a press on the dark area

    void created() override;
    void destroyed() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;
};

// For the menu tutorials: each SetTutorHighLight, with a SceneObject*, lifts one more element; EndTutorHighLight lowers them all.
class TutorMask : public Component, public MsgMediator {
public:
    static void describe(Describe& d);
    Ref<RectTransform> pointer; // its "Arrow" points at the control that was lifted last
    std::vector<Ref<HightLightUIItem>> hightLightUIList;

    void HandleHightLight(SceneObject* element);
    void EndHightLight();

    void created() override;
    void destroyed() override;
    void lateFrame() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;
};

// Lets the pointer through a rectangle of the graphic on its object.
class UI_RayIgnore : public Component, public HitFilter {
public:
    static void describe(Describe&) {}
    float left = 0, right = 0, top = 0, bottom = 0; // pixels from the lower left; the edges themselves are not open
    bool enable = false;

    void SetEnable(bool e) { enable = e; }
    bool IsRaycastLocationValid(Vec2 sp, Camera* eventCamera) override;

    // Spare: nothing in the game calls these.
    void SetNotIgnoreScreenZone(float l, float r, float t, float b);
};
