/*
 * Makes one icon for each good of a ladder's step and writes the amounts beside them when the
 * panel opens. init has to run before show, because show finds the goods through the ladder type
 * and step index that init stores. The pictures are set once, the amounts again at each opening.
 */
#include "economy/rewards/HotPointIntro.h"

#include "core/Goods.h"
#include "core/MissionTypes.h"
#include "economy/Missions.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/ui/Ui.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(HotPointIntro);

void HotPointIntro::describe(Describe& d) {
    d.field("content", &HotPointIntro::content).field("item", &HotPointIntro::item).handler("hide", &HotPointIntro::hide);
}

void HotPointIntro::ClearItems() {
    // The icons sit beside the template under its parent, so a second init without this would add
    // to the old row.
    for (const Ref<SceneObject>& icon : items)
        if (icon) destroyNow(icon.get());
    items.clear();
}

void HotPointIntro::init(MissionTypes::ContentType type, int itemIdx) {
    ClearItems();
    contentType = type;
    rewardIdx = itemIdx;
    const auto ladder = Missions::hotPointLadder(type);
    if (!item || itemIdx < 0 || itemIdx >= static_cast<int>(ladder.size())) return;
    item->setActive(false);
    for (const Goods::NewGoodsData& good : ladder[static_cast<std::size_t>(itemIdx)].goods) {
        SceneObject* icon = clone(item.get(), item->parent());
        icon->setActive(true);
        if (auto* image = icon->get<Image>("Image")) image->sprite = UiState::getGoodSprite(good);
        items.emplace_back(icon);
    }
}

void HotPointIntro::UpdateItemState() {
    const auto ladder = Missions::hotPointLadder(contentType);
    if (rewardIdx >= static_cast<int>(ladder.size())) return;
    const auto& goods = ladder[static_cast<std::size_t>(rewardIdx)].goods;
    // Goods and icons pair by index, in the order in which init made them; the shorter list ends
    // the loop.
    for (std::size_t i = 0; i < goods.size() && i < items.size(); ++i)
        parts::write(items[i], "Num", UiState::getNewGoodsDescription(goods[i]));
}

void HotPointIntro::show() {
    UpdateItemState();
    open(content);
}
