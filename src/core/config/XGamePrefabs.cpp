/*
 * Binds the templates and material names to their data fields and makes the first such object
 * reachable for the whole program. The fields belong to the component, so they can be used through
 * instance once created has run.
 */
#include "core/config/XGamePrefabs.h"

#include "engine/Describe.h"

REGISTER_COMPONENT(XGamePrefabs);

void XGamePrefabs::describe(Describe& d) {
    using P = XGamePrefabs;
    // Each text repeats the member's name exactly, odd spelling and capitals included, as in
    // coinsAnmationPrefab and InventoryItem. It is the name the data is matched by, so renaming
    // one here means changing the data too.
    d.field("uiMatchListItem", &P::uiMatchListItem)
        .field("uiMatchListItemNew", &P::uiMatchListItemNew)
        .field("uiMatchDetailCarItem", &P::uiMatchDetailCarItem)
        .field("avatarItem", &P::avatarItem)
        .field("brandItem", &P::brandItem)
        .field("battlePassItem", &P::battlePassItem)
        .field("InventoryItem", &P::InventoryItem)
        .field("InventoryModItem_Grid", &P::InventoryModItem_Grid)
        .field("ActivityMatchRewardItem", &P::ActivityMatchRewardItem)
        .field("fxImpactCar", &P::fxImpactCar)
        .field("fxCrashAI", &P::fxCrashAI)
        .field("fxImpactRoadSide", &P::fxImpactRoadSide)
        .field("fxDriftSmoke", &P::fxDriftSmoke)
        .field("carReflection", &P::carReflection)
        .field("fxCarExplosion", &P::fxCarExplosion)
        .field("fxCarSmoke", &P::fxCarSmoke)
        .field("maintainSmoke", &P::maintainSmoke)
        .field("obstacleAiCar", &P::obstacleAiCar)
        .field("uiColorListItem", &P::uiColorListItem)
        .field("uiTailListItem", &P::uiTailListItem)
        .field("coinsAnmationPrefab", &P::coinsAnmationPrefab)
        .field("gemsAnimationPrefab", &P::gemsAnimationPrefab)
        .field("expAnimationPrefab", &P::expAnimationPrefab)
        .field("dKeyAnimationPrefab", &P::dKeyAnimationPrefab)
        .field("cKeyAnimationPrefab", &P::cKeyAnimationPrefab)
        .field("bKeyAnimationPrefab", &P::bKeyAnimationPrefab)
        .field("aKeyAnimationPrefab", &P::aKeyAnimationPrefab)
        .field("sKeyAnimationPrefab", &P::sKeyAnimationPrefab)
        .field("gameAudio", &P::gameAudio)
        .field("roadBlockForwardMaterial", &P::roadBlockForwardMaterial)
        .field("roadBlockReverseMaterial", &P::roadBlockReverseMaterial);
}

void XGamePrefabs::created() {
    // The first object wins. A later one returns without a message and is not kept across scenes.
    if (instance) return;
    instance = this;
    // Keeps the owning scene object, and with it the references held here, when the scene changes;
    // otherwise instance would not outlast its first scene.
    object()->keepAcrossScenes();
}
