#pragma once

#include <string>
#include <vector>

#include "engine/Component.h"

// Templates and materials that code copies. They live on through races, as the configuration does.
class XGamePrefabs : public Component {
public:
    static void describe(Describe& d);
    static inline Ref<XGamePrefabs> instance;
    void created() override;

    using Template = Ref<SceneObject>;
    Template uiMatchListItem, uiMatchListItemNew, uiMatchDetailCarItem; // career and activity lists
    Template avatarItem, brandItem;                                     // driver profile
    Template battlePassItem;
    Template InventoryItem, InventoryModItem_Grid;
    Template ActivityMatchRewardItem;
    Template fxImpactCar, fxCrashAI, fxImpactRoadSide; // collisions of the player's car
    Template fxDriftSmoke, carReflection;
    Template fxCarExplosion, fxCarSmoke;
    Template maintainSmoke;                   // repair in the garage
    std::vector<Template> obstacleAiCar;      // traffic
    Template uiColorListItem, uiTailListItem; // part shop
    Template coinsAnmationPrefab, gemsAnimationPrefab, expAnimationPrefab, dKeyAnimationPrefab, cKeyAnimationPrefab,
        bKeyAnimationPrefab, aKeyAnimationPrefab, sKeyAnimationPrefab; // icons that fly to their counter
    Template gameAudio;                                                // sounds of a race
    std::string roadBlockForwardMaterial, roadBlockReverseMaterial;
};
