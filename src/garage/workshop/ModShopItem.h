#pragma once

#include <string>

#include "core/config/CarCatalogue.h"
#include "engine/Component.h"

class Button;
class Image;
class Text;

// One part, or one paint, in the shop's list.
class ModShopItem : public Component {
public:
    static void describe(Describe& d);

    // --- set in the template; each may be missing
    Ref<SceneObject> selectFlag, lockFlag;
    Ref<Image> modImg; // of a paint: takes its colour
    Ref<Text> nameTxt;
    Ref<SceneObject> equipFlag, disableFlag;                                // on the car; does not go with what is on it
    Ref<SceneObject> price_content, price_Gold, price_Diamond, price_Video; // with a child "Price"
    Ref<Button> button;

    const XGameConfigs::ModConfig* curModConfig = nullptr;
    StoreEnums::UpStateCar curUpState = StoreEnums::UpStateCar::COLOR;
    std::string curCarName;
    bool unlockState = false; // owned
    bool enAbleState = true;  // goes with the fitted rear bumper and exhaust

    void initItem(StoreEnums::UpStateCar kind, const XGameConfigs::ModConfig& part, const std::string& carName);
    void updateItemState();
    void setEnAbleState(bool state);
};
