/*
 * Describes one reward in one of two panels, picked by the chest type of the stored good. init()
 * has to run first, since panel() reads that stored copy; setEnable() then decides whether show()
 * opens anything.
 */
#include "events/hall/ActivityMatchRewardGoodIntro.h"

#include "core/GoodsTypes.h"
#include "core/config/XGameConfigs.h"
#include "engine/Describe.h"
#include "engine/ui/Ui.h"
#include "ui/GoodKind.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(ActivityMatchRewardGoodIntro);

void ActivityMatchRewardGoodIntro::describe(Describe& d) {
    using I = ActivityMatchRewardGoodIntro;
    d.field("normalGoodIntroContent", &I::normalGoodIntroContent)
        .field("chestIntroContent", &I::chestIntroContent)
        .handler("hide", &I::hide);
}

RectTransform* ActivityMatchRewardGoodIntro::panel() const {
    return _newGoods.chestType != XGameConfigs::ChestType::None ? chestIntroContent : normalGoodIntroContent;
}

void ActivityMatchRewardGoodIntro::init(const Goods::NewGoodsData& good, int idx) {
    // Stored before panel() is asked, or the panel of the previous good would be filled.
    _newGoods = good;
    const SceneObject* shown = panel() ? panel()->object() : nullptr;
    if (!shown) return;
    // Levels count from 0, wins from 1: idx 0 reads "1".
    parts::write(shown, "info/Win_num", std::to_string(idx + 1));
    const auto picture = UiState::getGoodSprite(good);
    if (auto* box = shown->get<Image>("BoxIcon")) box->sprite = picture;
    // Only this icon is resized by the type of good; "BoxIcon" keeps its size.
    if (auto* icon = shown->get<Image>("ItemIcon")) {
        icon->sprite = picture;
        icon->rect()->setSize(UiState::getAvtivityMatchRewardIcon(good.newGoodsType));
    }
    parts::write(shown, "Name", UiState::getGoodTitle(good));
    parts::write(shown, "Text", UiState::getNewGoodsDescription(good));
    // Written above in any case, but hidden for counted goods.
    parts::show(shown, "Name", !GoodKind::of(good).counted);
    parts::show(shown, "Text", good.newGoodsType != Goods::NewGoodsType::Decal);
}

void ActivityMatchRewardGoodIntro::setEnable(bool state) {
    enable_ = state;
    // Disabling also closes an intro that is open; enabling opens nothing by itself.
    if (!state) hide();
}

void ActivityMatchRewardGoodIntro::show() {
    if (enable_) open(panel());
}
