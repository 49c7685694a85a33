/*
 * Shows one step of the battle pass with its free and VIP rewards, and claims them. The screen
 * provides uiBattlePass, level and LowLevel; updateItem() then draws both tracks through
 * showTrack(), and a successful claim in onClick() draws them again. What a track shows follows
 * from two questions: isReached() compares the season score with the step's, and waits() asks
 * whether a reward exists and is still unclaimed. The GrandChampion step differs: its icons come
 * from the season's pictures, and it also drives the screen's final badge and champion item.
 */
#include "events/season/BattlePassItem.h"

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/helpers/Amount.h"
#include "core/services/Analytics.h"
#include "engine/Describe.h"
#include "engine/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Resources.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "events/EventState.h"
#include "events/SeasonRewards.h"
#include "events/season/GoodIntro.h"
#include "events/season/UIBattlePass.h"
#include "ui/GoodKind.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(BattlePassItem);

using League = XGameConfigs::EventLevelType;

void BattlePassItem::describe(Describe& d) {
    using I = BattlePassItem;
    d.field("freeItem", &I::freeItem)
        .field("vipItem", &I::vipItem)
        .field("freeItemNumTxt", &I::freeItemNumTxt)
        .field("vipItemNumTxt", &I::vipItemNumTxt)
        .field("freeIconContent", &I::freeIconContent)
        .field("vipIconContent", &I::vipIconContent)
        .field("freeItemIconImg", &I::freeItemIconImg)
        .field("vipItemIconImg", &I::vipItemIconImg)
        .field("freeItemReceiveBtn", &I::freeItemReceiveBtn)
        .field("vipItemReceiveBtn", &I::vipItemReceiveBtn)
        .field("freeItemReceivedBtn", &I::freeItemReceivedBtn)
        .field("vipItemReceivedBtn", &I::vipItemReceivedBtn)
        .field("freeLock", &I::freeLock)
        .field("vipLock", &I::vipLock)
        .field("freeArriveFlag", &I::freeArriveFlag)
        .field("vipArriveFlag", &I::vipArriveFlag)
        .field("freeEffect", &I::freeEffect)
        .field("vipEffect", &I::vipEffect)
        .field("freeItemIntro", &I::freeItemIntro)
        .field("vipItemIntro", &I::vipItemIntro)
        .field("eventLevelIconImg", &I::eventLevelIconImg)
        .field("eventLevelTxt", &I::eventLevelTxt)
        .field("eventLevelTxt2", &I::eventLevelTxt2)
        .field("checkPoint", &I::checkPoint)
        .field("checkPointLine", &I::checkPointLine)
        .handler("onClick", &I::onClick);
}

// The controls of one track.
struct BattlePassItem::Track {
    // Plain pointers, gathered for a single call. Each may be null, since the layout may lack the
    // control.
    SceneObject *item, *iconContent, *receive, *received, *lock, *arrived, *effect;
    Text* number;
    Image* icon;
    GoodIntro* intro;
};

// The values are matched to the fields of Track by position, so a change of order there has to be
// made in both lists here.
BattlePassItem::Track BattlePassItem::track(bool isVip) const {
    if (isVip)
        return {vipItem,       vipIconContent, vipItemReceiveBtn, vipItemReceivedBtn, vipLock,
                vipArriveFlag, vipEffect,      vipItemNumTxt,     vipItemIconImg,     vipItemIntro};
    return {freeItem,       freeIconContent, freeItemReceiveBtn, freeItemReceivedBtn, freeLock,
            freeArriveFlag, freeEffect,      freeItemNumTxt,     freeItemIconImg,     freeItemIntro};
}

// Equality is enough: a step at 300 is reached with 300 points, not with 299. Without a screen no
// step counts as reached.
bool BattlePassItem::isReached() const { return uiBattlePass && uiBattlePass->score >= LowLevel.score; }
bool BattlePassItem::waits(bool isVip) const {
    return seasonRewards::exists(LowLevel, isVip) && LocalDB::hasBattlePassReward(level, LowLevel.score, isVip);
}

// If both rewards wait, the VIP one goes first.
SceneObject* BattlePassItem::claimButton() const {
    return !isReached() ? nullptr : waits(true) ? vipItemReceiveBtn.get() : waits(false) ? freeItemReceiveBtn.get() : nullptr;
}

void BattlePassItem::showTrack(bool isVip) {
    const Track part = track(isVip);
    const bool open = waits(isVip), reached = isReached(), there = seasonRewards::exists(LowLevel, isVip);
    const Goods::NewGoodsData& reward = seasonRewards::of(LowLevel, isVip);
    // An unclaimed reward is drawn as EventState gives it, any other as the season's row has it.
    // The intro below gets the row's reward in both cases.
    const Goods::NewGoodsData& good = open ? EventState::battlePassGood(LowLevel, isVip) : reward;
    // The icons of GrandChampion are left alone here, because updateItem() sets them from the
    // season's pictures.
    if (part.icon && level != League::GrandChampion) {
        part.icon->sprite = UiState::getGoodSprite(good);
        part.icon->rect()->setSize(UiState::getGoodIconSize(good));
    }
    if (part.number) {
        // HotPoint gets no number, even if its kind is counted.
        const bool counted = GoodKind::of(good).counted && good.newGoodsType != Goods::NewGoodsType::HotPoint;
        part.number->object()->setActive(counted);
        part.number->text = amount(good.goods_Value_Int);
    }
    parts::show(part.item, "Kit", good.newGoodsType == Goods::NewGoodsType::WholeMod); // its picture is the car
    // For a step at 300 points: a score of 250 shows the lock; 300 shows the arrival flag and the
    // claim button; after the claim the received mark replaces the button. A track without a
    // reward shows neither button nor mark, which is why the mark also asks for there.
    parts::show(part.receive, open && reached);
    if (auto* card = part.item ? part.item->get<Button>() : nullptr) card->focusable = !(open && reached); // Enter claims
    parts::show(part.received, there && reached && !open);
    parts::show(part.lock, !reached);
    parts::show(part.arrived, reached);
    parts::show(part.iconContent, there);
    if (part.intro) part.intro->init({.level = level, .score = LowLevel.score, .isVip = isVip}, reward);
}

void BattlePassItem::updateItem() {
    showTrack(false);
    showTrack(true);
    if (level == League::GrandChampion)
        if (const auto* season = XGameConfigs::season()) {
            const auto& pictures = season->battlePassImgs;
            if (freeItemIconImg) freeItemIconImg->sprite = Resources::load<Sprite>(pictures.champion_freeCarImg);
            if (vipItemIconImg) vipItemIconImg->sprite = Resources::load<Sprite>(pictures.champion_vipCarImg);
        }
    // Steps not reached yet are darkened to half, but stay opaque.
    const Color tint = isReached() ? Color(1) : Color(0.5f, 0.5f, 0.5f, 1);
    const std::string number = text::padded(EventState::getEventTotalLevel(LowLevel.score, false), 2);
    if (eventLevelIconImg) {
        eventLevelIconImg->sprite = UiState::getEventLevelIcon_Big(level);
        eventLevelIconImg->color = tint;
    }
    if (eventLevelTxt) eventLevelTxt->color = tint;
    parts::write(eventLevelTxt, number);
    parts::write(eventLevelTxt2, number);
}

// The effects switched are this item's, but the rewards asked about may belong to another step:
// the screen's champion item lights up for the step passed in. Nothing happens unless both effects
// exist.
void BattlePassItem::showEffects(bool state, const BattlePassItem& rewards) {
    if (!freeEffect || !vipEffect) return;
    freeEffect->setActive(state && rewards.waits(false));
    vipEffect->setActive(state && rewards.waits(true));
}

void BattlePassItem::setCheckPointState(bool state) {
    parts::show(checkPoint, state);
    showEffects(state, *this);
    if (level != League::GrandChampion || !uiBattlePass) return;
    auto* badge = uiBattlePass->object()->get<Animator>("BattlePass/FinalBadge");
    // The first-time flag is used up only when there is a badge to play the animation. It is read
    // before it is cleared, so the first pass gives state 1 and later ones state 2.
    if (state && badge) {
        const bool first = LocalDB::getFinalBattlePassLevelAnimationState(); // in this season
        if (first) LocalDB::updateFinalBattlePassLevelAnimationState(false);
        badge->setInteger("state", first ? 1 : 2);
    }
    if (uiBattlePass->championItem) uiBattlePass->championItem->showEffects(state, *this);
}

void BattlePassItem::setCurLevelState(bool state, bool tween) {
    if (eventLevelIconImg) {
        SceneObject* badge = eventLevelIconImg->object();
        // A scaling still under way would overwrite the size set below. Only growing to full size
        // can be animated; shrinking to 0.7 happens at once.
        tween::kill(badge);
        if (state && tween)
            tween::scale(badge, Vec3(1), 0.1f);
        else
            badge->setLocalScale(Vec3(state ? 1 : 0.7f));
    }
    if (checkPointLine) checkPointLine->setHeight(state ? 250 : 200);
}

void BattlePassItem::onClick(SceneObject* go) {
    // The button's name chooses the track. Other names drop out before claimBattlePassReward() is
    // called, since a claim changes the stored state.
    const bool isVip = go->name == "VipReceiveBtn";
    if ((!isVip && go->name != "ReceiveBtn") || !EventState::claimBattlePassReward(level, LowLevel, isVip)) return;
    AnalyticsState::TrackGuideOnce("BattlepassGetReward", "tutorial_first_battlepass_reward");
    // updateItem() does not touch the effects, so the claimed track's effect has to be switched
    // off here.
    parts::show(track(isVip).effect, false);
    updateItem();
}

bool BattlePassItem::closeIntro() {
    bool closed = false;
    // Closed intros are skipped, because switchState() would turn them the other way. If both are
    // open, both are closed.
    for (GoodIntro* intro : {freeItemIntro.get(), vipItemIntro.get()})
        if (intro && intro->active) {
            intro->switchState();
            closed = true;
        }
    return closed;
}

// Spare: nothing in the game calls these.

void BattlePassItem::setSelectState(bool state, bool isVip) {
    if (SceneObject* item = track(isVip).item) parts::show(item, "Select", state);
}
