#pragma once

#include <optional>
#include <vector>

#include "engine/ui/Graphics.h"

class RectTransform;
class Toggle;

// Shows by objects, colours and size whether a toggle is on.
class ToggleEx : public Component {
public:
    struct ToggleStateObj {
        static void describe(Describe& d);
        Ref<SceneObject> obj; // shown while on
    };
    struct ToggleStateTxt {
        static void describe(Describe& d);
        Ref<Text> txt;
        Color onColor{1}, offColor{1};
    };
    struct SizeInfo {
        static void describe(Describe& d);
        Ref<RectTransform> target;
        Vec2 normalSize{0}, selectedSize{0}; // units
    };
    static void describe(Describe& d);

    Ref<Toggle> toggle;
    bool useStateObj = false, useStateTxt = false, useChangeToggleSize = false;
    std::vector<ToggleStateObj> stateObjs{1};
    std::vector<ToggleStateTxt> stateTxts{1};
    std::optional<SizeInfo> sizeInfo;

    void toggleValueChange(bool); // shows the toggle's own state, whatever it is called with

    void created() override;
    void started() override;
};
