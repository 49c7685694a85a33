/*
 * Shows a list of rewards in a tip, split into prizes, which are counted goods and cars, and all
 * others. show() takes the list from the message; fill() merges, sorts, has the cells drawn and
 * fits the panel's height. Cells once made are kept for later showings.
 */
#include "events/season/PastRewardsTip.h"

#include <algorithm>
#include <vector>

#include "core/GoodsTypes.h"
#include "economy/rewards/RewardCell.h"
#include "engine/Describe.h"
#include "engine/ui/Ui.h"

REGISTER_COMPONENT(PastRewardsTip);

void PastRewardsTip::describe(Describe& d) {
    BaseTip::describe(d);
    d.field("panel", &PastRewardsTip::panel).field("prizes", &PastRewardsTip::prizes).field("others", &PastRewardsTip::others);
}

// Keeps the height from the layout, because fill() adds the rows to it; adding to the current
// height would make the panel grow with each showing.
void PastRewardsTip::created() { height_ = panel ? panel->height() : 0; }

void PastRewardsTip::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseTip::show(showCompleteEvent, hideCompleteEvent, data);
    if (const auto* goods = data.as<std::deque<Goods::NewGoodsData>>()) fill(*goods);
}

// The first cell is the pattern of the others.
static void showRewardCells(SceneObject* place, const std::vector<Goods::NewGoodsData>& goods) {
    // Covers goods and old cells alike. Five goods with three cells add two clones; two goods
    // afterwards switch the last three cells off.
    const std::size_t cells = std::max(goods.size(), place->children().size());
    for (std::size_t i = 0; i < cells; ++i) {
        SceneObject* cell = i < place->children().size() ? place->children()[i] : clone(place->children().front(), place);
        cell->setActive(i < goods.size());
        if (i >= goods.size()) continue;
        rewardCell::show(cell, goods[i], cell->child("Text") ? "Text/Num" : "Num");
        const std::string detail = UiState::getNewGoodsDescription(goods[i]); // which part of the car
        parts::write(cell, "Text/Detail", detail);
        parts::show(cell, "Text/Detail", !detail.empty());
    }
}

void PastRewardsTip::fill(const std::deque<Goods::NewGoodsData>& goods) {
    if (!panel || !prizes || !others) return;
    std::vector<Goods::NewGoodsData> main, rest;
    for (const Goods::NewGoodsData& good : goods) {
        const bool counted = GoodKind::of(good).counted;
        auto& list = counted || good.newGoodsType == Goods::NewGoodsType::Car ? main : rest;
        const auto same = std::ranges::find(list, good.newGoodsType, &Goods::NewGoodsData::newGoodsType);
        // Only counted goods are merged: 100 and 50 of one type become a single 150. Others keep a
        // cell each.
        if (counted && same != list.end())
            same->goods_Value_Int += good.goods_Value_Int;
        else
            list.push_back(good);
    }
    // Stable, so goods of one type stay in the order they came.
    for (auto* list : {&main, &rest}) std::ranges::stable_sort(*list, {}, &Goods::NewGoodsData::newGoodsType);
    showRewardCells(prizes, main);
    showRewardCells(others->object(), rest);
    constexpr int mostRows = 4; // more are scrolled to
    // Rounds up: 7 goods in 3 columns make (7 + 2) / 3 = 3 rows. At least one column is assumed,
    // to avoid dividing by zero.
    const int columns = std::max(others->columns, 1), rows = (static_cast<int>(rest.size()) + columns - 1) / columns;
    // No other goods leave the layout's height; 20 in 3 columns need 7 rows, but the panel grows
    // by 4.
    panel->setHeight(height_ + static_cast<float>(std::min(rows, mostRows)) * (others->cellSize.y + others->spacing.y));
}
