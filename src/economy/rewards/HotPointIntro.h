#pragma once

#include <vector>

#include "core/MissionTypes.h"
#include "ui/IntroPanel.h"

class RectTransform;

// A step of a ladder of activity points: opens a small panel with the goods that it pays this player.
class HotPointIntro : public IntroPanel {
public:
    static void describe(Describe& d);

    Ref<RectTransform> content; // the panel
    Ref<SceneObject> item;      // template of a good, with "Image" and "Num"
    std::vector<Ref<SceneObject>> items;
    MissionTypes::ContentType contentType = MissionTypes::ContentType::None;
    int rewardIdx = 0;

    void init(MissionTypes::ContentType type, int itemIdx);
    void show() override;
    void UpdateItemState(); // amounts follow the player's licence
    void ClearItems();
};
