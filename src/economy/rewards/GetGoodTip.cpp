/*
 * Works through the queue XGlobal::goodsToShow, one good at a time. reveal() takes the front one
 * and shows it either plainly or through a chest, whose opening runs as a task and ends with the
 * buttons. Each button leads back to reveal(), until the queue is empty and the tip closes. Goods
 * that come in while one is on screen join the queue and wait, which is what revealing_ is for.
 */
#include "economy/rewards/GetGoodTip.h"

#include <string>

#include "core/AudioPlayer.h"
#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "economy/QuietGrant.h"
#include "economy/rewards/GoodsFlight.h"
#include "engine/Describe.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "ui/GoodKind.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(GetGoodTip);

using Good = Goods::NewGoodsType;

namespace {

constexpr float kOpening = 2.833f; // seconds until a chest's content has settled

// Whether the garage can show it right away.
bool canPreview(const Goods::NewGoodsData& good) {
    // An avatar or a brand needs no car. A part can be shown only outside the modification guide
    // and on an unlocked car; an empty goods_Value_Str means the current car.
    if (good.newGoodsType == Good::Avatar || good.newGoodsType == Good::Brand) return true;
    if (!GoodKind::of(good).part || LocalDB::modGuideState) return false;
    const std::string car = good.goods_Value_Str.empty() ? XGlobal::getCurCarName() : good.goods_Value_Str;
    return LocalDB::isCarUnlocked(XGlobal::getCarIdxByName(car, 0), car);
}

} // namespace

void GetGoodTip::describe(Describe& d) {
    BaseTip::describe(d);
    d.field("normalPanel", &GetGoodTip::normalPanel)
        .field("chestPanel", &GetGoodTip::chestPanel)
        .field("accPanel", &GetGoodTip::accPanel)
        .field("boxAnimaContent", &GetGoodTip::boxAnimaContent)
        .field("goodIcon", &GetGoodTip::goodIcon)
        .field("goodName", &GetGoodTip::goodName)
        .field("goodNum", &GetGoodTip::goodNum)
        .handler("OnClick", &GetGoodTip::OnClick);
}

void GetGoodTip::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    // Read before BaseTip::show(), which may change isShow.
    const bool comesUp = !isShow;
    BaseTip::show(showCompleteEvent, hideCompleteEvent, data);
    if (const auto* pack = data.as<GetGoodTipDataPack>()) {
        // The guard lasts to the end of this block, so it covers grantPack() and is gone before
        // reveal().
        const QuietGrant quiet(true);
        XGlobal::grantPack(*pack);
    }
    if (comesUp || !revealing_) reveal();
}

void GetGoodTip::destroyed() { XGlobal::goodsToShow.clear(); }

void GetGoodTip::reveal() {
    // An opening still running would otherwise put its chest buttons over the next good.
    opening_.stop();
    revealing_ = !XGlobal::goodsToShow.empty();
    if (!revealing_) return onBack();
    // Moved out before the pop, which destroys the front element. The copy is needed later for the
    // preview and the buttons.
    _curNewGoods = std::move(XGlobal::goodsToShow.front());
    XGlobal::goodsToShow.pop_front();

    // A chest kind without a box of its name gives null, and the good is then shown plainly.
    SceneObject* box = _curNewGoods.chestType != XGameConfigs::ChestType::None && boxAnimaContent
                           ? boxAnimaContent->child(nameOf(_curNewGoods.chestType))
                           : nullptr;
    parts::show(normalPanel, !box);
    parts::show(chestPanel, box);
    if (box)
        revealChest(box);
    else
        revealGood();
}

void GetGoodTip::revealGood() {
    const Good kind = _curNewGoods.newGoodsType;
    const std::string description = XGlobal::getNewGoodsDescription(_curNewGoods);
    // A counted good has its description in goodNum; for others that is hidden and the text goes
    // to "Detail".
    const bool counted = GoodKind::of(kind).counted;
    parts::write(goodName, XGlobal::getGoodTitle(_curNewGoods));
    if (goodName) parts::write(goodName->object(), "Detail", counted ? "" : description); // which part of the car
    parts::show(goodNum ? goodNum->object() : nullptr, counted);
    parts::write(goodNum, description);
    if (goodIcon) {
        goodIcon->sprite = XGlobal::getGoodSprite(_curNewGoods);
        goodIcon->rect()->setSize(XGlobal::getGoodIconSize_getChest(kind) * 1.2f);
    }
    if (auto* animator = normalPanel ? normalPanel->get<Animator>() : nullptr) animator->play("reveal");
    AudioPlayer::play("Item_get");
    showButtons("Nor");
    flyToCounter(_curNewGoods, goodIcon ? goodIcon->object() : nullptr);
}

void GetGoodTip::revealChest(SceneObject* box) {
    for (SceneObject* other : boxAnimaContent->children()) other->setActive(other == box);
    if (auto* icon = box->get<Image>("RewardIcon/Mask/IconImage")) {
        icon->sprite = XGlobal::getGoodSprite(_curNewGoods);
        icon->rect()->setSize(XGlobal::getGoodIconSize_getChest(_curNewGoods.newGoodsType));
    }
    parts::write(box, "RewardName", XGlobal::getGoodTitle(_curNewGoods));
    parts::write(box, "RewardName/Num", XGlobal::getNewGoodsDescription(_curNewGoods));
    // The buttons stay away until open() has run out or skip() has cut it short, and both then
    // call showButtons().
    for (const char* button : {"NextChest", "OkChest", "PreviewChest"}) parts::show(chestPanel->descendant(button), false);
    parts::show(accPanel, false);
    curChestAnimator = box->get<Animator>();
    if (curChestAnimator) curChestAnimator->play("openbox");
    AudioPlayer::play(nameOf(XGlobal::GameSound::Openbox));
    opening_ = run(open());
}

Task GetGoodTip::open() {
    co_await realSeconds(0.1f);
    parts::show(accPanel, true);
    // The first 0.1 seconds are part of the whole: 2.833 - 0.1 leaves 2.733 to wait.
    co_await realSeconds(kOpening - 0.1f);
    parts::show(accPanel, false);
    showButtons("Chest");
}

void GetGoodTip::showButtons(const char* panel) {
    // The good on screen has already left the queue. Of two goods, the first gets "Next" and the
    // second "Ok"; a preview is offered only with the last.
    const bool more = !XGlobal::goodsToShow.empty();
    auto button = [&](const char* name) { return object()->descendant(std::string(name) + panel); };
    parts::show(button("Next"), more);
    parts::show(button("Ok"), !more);
    parts::show(button("Preview"), !more && canPreview(_curNewGoods));
}

void GetGoodTip::skip() {
    // Past 80 percent the opening runs out by itself. A skip jumps to 90 percent, so a second
    // press straight after it ends here too.
    if (!curChestAnimator || curChestAnimator->normalizedTime() >= 0.8f) return;
    opening_.stop();
    curChestAnimator->play("openbox", 0.9f);
    parts::show(accPanel, false);
    showButtons("Chest");
}

// The answer is false in each case, as the step is taken here. During an opening nothing happens
// until accPanel is up, 0.1 seconds in.
bool GetGoodTip::CanBack() {
    if (!opening_.isRunning())
        reveal();
    else if (accPanel && accPanel->isActive())
        skip();
    return false;
}

void GetGoodTip::OnClick(SceneObject* go) {
    if (go->name == "Acc") return skip();
    if (go->name.starts_with("Preview")) {
        // Has to go out before reveal(), which may put the next good into _curNewGoods.
        MsgFacade::sendMsg(MsgType::ApplyGood, _curNewGoods);
        revealing_ = false;
    }
    reveal(); // what came in meanwhile, or the end
}
