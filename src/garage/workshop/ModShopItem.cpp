/*
 * Draws one entry of the part shop's lists: picture or paint colour, name, price, and marks for
 * locked, fitted, selected and unsuitable. initItem() binds the entry to a part and is called
 * again when the entry is reused for another; updateItemState() then refreshes what buying and
 * fitting change. setEnAbleState() comes before initItem(), since the price depends on it.
 */
#include "garage/workshop/ModShopItem.h"

#include "core/Enums.h"
#include "core/LocalDB.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/Amount.h"
#include "engine/Describe.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Ui.h"
#include "garage/GarageState.h"
#include "garage/PartShop.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(ModShopItem);

void ModShopItem::describe(Describe& d) {
    using I = ModShopItem;
    d.field("selectFlag", &I::selectFlag)
        .field("lockFlag", &I::lockFlag)
        .field("modImg", &I::modImg)
        .field("nameTxt", &I::nameTxt)
        .field("equipFlag", &I::equipFlag)
        .field("disableFlag", &I::disableFlag)
        .field("price_content", &I::price_content)
        .field("price_Gold", &I::price_Gold)
        .field("price_Diamond", &I::price_Diamond)
        .field("price_Video", &I::price_Video)
        .field("button", &I::button);
}

void ModShopItem::initItem(StoreEnums::UpStateCar kind, const XGameConfigs::ModConfig& part, const std::string& carName) {
    curUpState = kind;
    // Keeps the address, not a copy, so the part has to outlive the entry's use of it.
    curModConfig = &part;
    curCarName = carName;
    if (modImg) {
        if (kind == StoreEnums::UpStateCar::COLOR)
            modImg->color = GarageState::getColorBySaveKey(part.saveKey);
        else
            modImg->sprite = part.sprite.empty() ? nullptr : Sprite::load(part.sprite);
    }
    parts::write(nameTxt, part.modName);
    // Sets unlockState, which the price tags below read; the other way round they would follow the
    // previous part's state.
    updateItemState();
    using Price = XGameConfigs::PriceType;
    const bool priced = !unlockState && partShop::isForSale(part);
    parts::show(price_Gold, priced && part.priceType == Price::Gold);
    parts::show(price_Diamond, priced && part.priceType == Price::Diamond);
    parts::show(price_Video, priced && part.priceType == Price::Video);
    for (const SceneObject* tag : {price_Gold.get(), price_Diamond.get()}) parts::write(tag, "Price", amount(part.price));
    // A reused entry may still carry the mark from its last list; ModShopDlg::select() sets it
    // afresh.
    parts::show(selectFlag, false);
}

void ModShopItem::updateItemState() {
    if (!curModConfig) return;
    unlockState = LocalDB::isCarStateUnlocked(curCarName, curModConfig->saveKey, curUpState);
    parts::show(equipFlag, LocalDB::getCarCurState(curCarName, curUpState) == curModConfig->saveKey);
    parts::show(lockFlag, !unlockState);
    parts::show(price_content, !unlockState && enAbleState);
}

void ModShopItem::setEnAbleState(bool state) {
    enAbleState = state;
    parts::show(disableFlag, !state);
}
