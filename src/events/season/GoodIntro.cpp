/*
 * Explains a battle-pass reward in one of two panels, for plain goods or for chests. init() stores
 * the reward with its place and fills the panel in advance; show() decides by the claim state
 * whether a panel opens. What a chest held is looked up only in show(), as it can change after
 * init().
 */
#include "events/season/GoodIntro.h"

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/config/XGameConfigs.h"
#include "engine/Describe.h"
#include "engine/ui/Ui.h"
#include "events/SeasonState.h"
#include "ui/GoodKind.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(GoodIntro);

using Good = Goods::NewGoodsType;

void GoodIntro::describe(Describe& d) {
    d.field("normalGoodIntroContent", &GoodIntro::normalGoodIntroContent)
        .field("chestIntroContent", &GoodIntro::chestIntroContent)
        .handler("switchState", &GoodIntro::switchState)
        .handler("hide", &GoodIntro::hide);
}

static void showGood(SceneObject* icon, SceneObject* texts, const Goods::NewGoodsData& good) {
    auto* image = icon ? icon->get<Image>() : nullptr;
    // Without an icon the texts are not written either.
    if (!image) return;
    image->sprite = UiState::getGoodSprite(good);
    image->rect()->setSize(UiState::getGoodIconSize_BattlePassIntro(good.newGoodsType));
    parts::write(texts, "Name", UiState::getGoodTitle(good));
    parts::write(texts, "Text", UiState::getNewGoodsDescription(good));
}

void GoodIntro::init(const BattlePassPlace& place, const Goods::NewGoodsData& good) {
    place_ = place;
    _newGoods = good;
    const Good kind = good.newGoodsType;
    // A type of None means that the reward is no plain good, so the chest's panel is prepared.
    if (normalGoodIntroContent && kind != Good::None) {
        SceneObject* panel = normalGoodIntroContent->object();
        showGood(panel->child("ItemIcon"), panel, good);
        parts::show(panel, "Name", !GoodKind::of(kind).counted);
        parts::show(panel, "Text", kind != Good::Decal);
    } else if (chestIntroContent)
        if (auto* box = chestIntroContent->object()->get<Image>("BoxItem/BoxIcon")) box->sprite = UiState::getGoodSprite(good);
}

void GoodIntro::show() {
    const bool unclaimed = LocalDB::hasBattlePassReward(place_.level, place_.score, place_.isVip);
    if (unclaimed && SeasonState::seasonScore() >= place_.score) return;
    if (_newGoods.newGoodsType != Good::None) return open(normalGoodIntroContent);
    // Neither a good nor a chest: there is nothing to tell.
    if (_newGoods.chestType == XGameConfigs::ChestType::None || !chestIntroContent) return;
    SceneObject* panel = chestIntroContent->object();
    // An unclaimed chest comes this far only while its step is not reached; it shows the closed
    // box, a claimed one its content.
    parts::show(panel, "BoxItem", unclaimed);
    parts::show(panel, "ItemIcon", !unclaimed);
    const auto held = SeasonState::getBattlePassRewardAchieve(place_.level, place_.score, place_.isVip);
    if (!unclaimed && held) showGood(panel->child("ItemIcon"), panel->child("ItemIcon"), *held);
    open(chestIntroContent);
}
