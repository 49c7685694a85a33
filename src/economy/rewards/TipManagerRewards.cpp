// The hub's rewards.

#include <algorithm>

#include "core/AudioPlayer.h"
#include "core/BattlePassPlace.h"
#include "core/DelayInvoke.h"
#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/helpers/Amount.h"
#include "core/helpers/ObjectManager.h"
#include "core/helpers/Tools.h"
#include "core/services/VornSdk.h"
#include "economy/Spending.h"
#include "economy/rewards/TipManager.h"
#include "engine/Log.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Theme.h"
#include "engine/ui/Ui.h"
#include "online/AsyncImageDownload.h"
#include "ui/CoinsAnimation.h"
#include "ui/GoodKind.h"
#include "ui/Parts.h"

using Good = Goods::NewGoodsType;
using parts::write;

namespace {

bool isMoney(const Goods::GoodsData& good) { return good.goodsType == Goods::GoodsType::Money; }
// Whether the good can be put on the car in the garage, or on the player, right away.
bool canApply(const Goods::NewGoodsData& good, int carIdx) {
    // These three can be applied whatever car is in the garage. Other goods have to be car parts,
    // outside the mod guide, and either tied to no car or tied to one that is unlocked.
    if (good.newGoodsType == Good::Car || good.newGoodsType == Good::Avatar || good.newGoodsType == Good::Brand) return true;
    return GoodKind::of(good).part && !LocalDB::modGuideState &&
           (good.goods_Value_Str.empty() || LocalDB::isCarUnlocked(carIdx, good.goods_Value_Str));
}

} // namespace

// --- gold and diamonds to claim

void TipManager::recycleRewardTrans() {
    // Runs before a new row is built, so that the items of the previous showing go back to the
    // pool instead of piling up beside the new ones.
    for (const Ref<SceneObject>& item : rewardTransList)
        if (item) ObjectManager::Instance()->ReturnObjectToPool(item);
    rewardTransList.clear();
}

void TipManager::setClaimRewardTip(bool show, const std::vector<Goods::GoodsData>* goods, bool freeDoubleReward,
                                   const Action& freeDoublAction, const Action& getNormalRewardCallback) {
    // With goods, a list joins the end of the queue; without, the call only opens or closes the
    // tip for the list at the front. A list added while another is on show waits its turn.
    if (goods) {
        // The id lets claimDoubled find this very list after a video, when the queue may have
        // changed. The action for doubling is dropped unless doubling is offered.
        ClaimList list{++lastClaimId,           *goods, freeDoubleReward, freeDoubleReward ? freeDoublAction : Action{},
                       getNormalRewardCallback, false};
        // Whoever asks without an action has marked the reward as given: it is, and the tip only shows it. With one it is
        // given when the player claims it, else it can be claimed again.
        list.paid = !list.freeDoublSuccessAction && !list.normalAction;
        if (list.paid) XGlobal::claimGoodsReward(*goods, false);
        goodsDataList.push_back(std::move(list));
    }
    // An empty queue turns a request to show into a closing, so callers may ask for the next list
    // without checking whether there is one.
    show = show && !goodsDataList.empty();
    setPanel(claimRewardTip, show);
    // Tests show first, because front() must not be called on an empty queue.
    if (freeDoubleRewardBtn)
        freeDoubleRewardBtn->setActive(show && goodsDataList.front().offersDouble && VornSdk::OffersRewardAds());
    if (!show) return;
    recycleRewardTrans();
    const ClaimList& first = goodsDataList.front();
    for (const Goods::GoodsData& good : first.goods) {
        // Only money gets an item in the row. Other goods in the list are still claimed with it.
        if (!isMoney(good) || !rewardItem) continue;
        SceneObject* item = ObjectManager::Instance()->GetObjectFromPool("GoodsReward", rewardItem, true, 3);
        if (!item) continue;
        rewardTransList.push_back(item);
        item->setParent(rewardItem->parent(), false);
        // A pooled item may return at any place among its siblings; moving it to the end keeps the
        // row in the order of the goods.
        item->setAsLastSibling();
        item->setLocalScale(Vec3(1));
        parts::show(item, "Coins", good.goodsId == Goods::GoodsId::Gold);
        parts::show(item, "Diamonds", good.goodsId == Goods::GoodsId::Diamond);
        write(item, "Text", "x" + amount(good.goodsNum));
    }
    if (rewardItem) // many rewards are drawn smaller
        if (auto* row = rewardItem->parent()->get<LayoutGroup>()) {
            // If the row needs 800 and has 600, it is scaled to 0.75; if it needs 500, it stays at
            // 1. Resetting to 1 matters because a longer list may have shrunk the row before.
            const float room = row->object()->get<RectTransform>()->width(), needed = row->preferredSize().x;
            row->object()->setLocalScale(Vec3(needed > room ? room / needed : 1));
        }
    // With no money in the list there is nothing to show, so it is claimed at once, and
    // onClaimReward moves on to the next list. This has to stay the last statement, as it removes
    // the list that first refers to.
    if (std::ranges::none_of(first.goods, isMoney)) onClaimReward();
}

// An item that no longer exists yields a zero position instead of being skipped, so that later
// positions keep their index.
std::vector<Vec3> TipManager::rewardPlaces() const {
    std::vector<Vec3> places;
    for (const Ref<SceneObject>& item : rewardTransList) places.push_back(item ? item->position() : Vec3(0));
    return places;
}

void TipManager::flyMoney(const ClaimList& list, const std::vector<Vec3>& places) {
    std::size_t item = 0;
    for (const Goods::GoodsData& good : list.goods) {
        // Positions exist only for money, so the index moves on only with a money good. When the
        // positions run out, the remaining goods simply don't fly.
        if (!isMoney(good) || item == places.size()) continue;
        fly_type type = good.goodsId == Goods::GoodsId::Diamond ? fly_type::Gem : fly_type::Coin;
        MsgFacade::sendMsg(MsgType::PlayCoinsAnimation, CoinsAnimationData{type, places[item++], 10, {}});
    }
}

void TipManager::onClaimReward() {
    // Read before anything else, since showing another list recycles the items whose positions
    // these are.
    const std::vector<Vec3> places = rewardPlaces();
    setClaimRewardTip(false);
    if (goodsDataList.empty()) return;
    const ClaimList list = std::move(goodsDataList.front()); // its actions may ask for further rewards
    goodsDataList.pop_front();
    callIfSet(list.freeDoublSuccessAction);
    callIfSet(list.normalAction);
    // A list marked as paid was already given when it was queued; giving it here again would pay
    // twice.
    if (!list.paid) XGlobal::claimGoodsReward(list.goods, false);
    flyMoney(list, places);
    // Opens the next list, or leaves the tip closed if that was the last.
    setClaimRewardTip(true);
    MsgFacade::sendMsg(MsgType::UpdateNewMissionRewardTip);
}

// The rewards stay in the queue until the video has been watched.
void TipManager::onClaimFreeDoubleReward() {
    const std::vector<Vec3> places = rewardPlaces();
    setClaimRewardTip(false);
    if (goodsDataList.empty()) return;
    // Asked before the video is requested, so that the answer describes the state at the press.
    const bool ready = VornSdk::HasRewardAd();
    auto self = Ref<TipManager>(this);
    XGlobal::showRewardAd(
        [self, places, id = goodsDataList.front().id] {
            if (self) self->claimDoubled(id, places);
        },
        [self] {
            if (self) self->setClaimRewardTip(true);
        });
    // Without a ready video the tip comes back at once, so the player can still take the plain
    // reward.
    if (!ready) setClaimRewardTip(true);
}

void TipManager::claimDoubled(int id, const std::vector<Vec3>& places) {
    auto found = std::ranges::find(goodsDataList, id, &ClaimList::id);
    // The list may have been claimed in some other way while the video played; then there is
    // nothing left to double.
    if (found == goodsDataList.end()) return;
    // Taken out of the queue before its action runs, because that action may queue further rewards
    // and so disturb the iterator.
    ClaimList list = std::move(*found);
    goodsDataList.erase(found);
    XGlobal::statisticsRewardAdClick();
    callIfSet(list.freeDoublSuccessAction);
    XGlobal::TrackEvent_Pim("AD_Video", "ClaimFreeDoubleReward", "Success");
    if (list.paid) std::erase_if(list.goods, [](const auto& good) { return !isMoney(good); }); // once more, but no second car
    // A paid list was given once already, so one more plain grant of its money makes it double:
    // 100 gold on queueing and 100 now. An unpaid list has had nothing yet and is granted with the
    // flag set instead.
    XGlobal::claimGoodsReward(list.goods, !list.paid);
    flyMoney(list, places);
    setClaimRewardTip(true);
}

void TipManager::destroyed() {
    // Cleared only if it still points here, so that the end of an old manager doesn't wipe out a
    // newer one that has taken its place.
    if (instance == this) instance = nullptr;
}

// --- a gift for watched videos

void TipManager::setVideoGiftTip(bool show) {
    if (!videoGiftTip || !XGlobal::videoGift) return;
    if (!show) {
        // Without this check, closing a panel that isn't open would still start a delayed task.
        if (!isOpen(videoGiftTip)) return;
        run(DelayInvoke::Run([this] { setPanel(videoGiftTip, false); }, 0.1f)); // ends with this component
        return;
    }
    if (!XGlobal::videoGift->hasVideoGift) return;
    setPanel(videoGiftTip, true);
    // Fills in the texts and buttons at once; the picture follows whenever its download ends.
    updateVideoGiftTipState();
    run(AsyncImageDownload::Instance().downloadImage(
        XGlobal::videoGift->imgUrl,
        [self = Ref<TipManager>(this)](const std::string&, std::shared_ptr<Texture> picture) {
            // The download may outlast the manager or bring no picture; in both cases the image
            // stays as it is.
            if (!self || !picture) return;
            if (auto* image = self->videoGiftTip->get<Image>("Image")) image->sprite = Sprite::create(picture, Vec2(0));
        },
        512, 512, 10));
}

void TipManager::updateVideoGiftTipState() {
    if (!videoGiftTip || !XGlobal::videoGift) return;
    const XGlobal::VideoGift& gift = *XGlobal::videoGift;
    const std::int64_t now = LocalDB::serverTime / 60 * 60; // whole minutes, as the end is written
    const std::int64_t left = Tools::convertDateTimeToSecond(gift.videoGiftEndTime) - now;
    // A gift whose end has passed shows zero time, not a negative one.
    write(videoGiftTip, "Image/BgTime/Text", Tools::convertSecondToDHMTime(std::max<std::int64_t>(left, 0)));
    // Either the claim button or the video button is visible, never both: with 2 of 3 videos
    // watched the video button shows "2/3", with 3 of 3 the claim button takes over.
    const bool done = gift.watchCount >= gift.totalCount;
    parts::show(videoGiftTip, "Image/Btn_Group/Btn-Claim", done);
    SceneObject* video = videoGiftTip->child("Image/Btn_Group/Btn-Video");
    if (!video) return;
    video->setActive(!done);
    write(video, "Text", std::to_string(gift.watchCount) + "/" + std::to_string(gift.totalCount));
    // isCoolDown is true when the waiting is over: the button then shows the count and can be
    // pressed. While it is false, the remaining time stands there instead.
    parts::show(video, "Text", gift.isCoolDown);
    parts::show(video, "Time", !gift.isCoolDown);
    if (auto* button = video->get<Button>()) button->interactable = gift.isCoolDown;
}

void TipManager::updateVideoGiftCountDown() {
    if (!isOpen(videoGiftTip) || !XGlobal::videoGift || XGlobal::videoGift->isCoolDown) return;
    // The time since a moment still to come is negative, so the sign is turned to get the seconds
    // left.
    const std::int64_t left = -WallClock::since(XGlobal::videoGift->nextCanWatchTime);
    if (left <= 0) {
        // Setting the flag ends the countdown: the check at the top returns from now on, and the
        // refresh swaps the time for the count.
        XGlobal::videoGift->isCoolDown = true;
        updateVideoGiftTipState();
    } else
        write(videoGiftTip, "Image/Btn_Group/Btn-Video/Time", Tools::convertToMinuteTime_NoH(static_cast<int>(left)));
}

void TipManager::onVideoGiftButtonClick(SceneObject* btn) {
    // A shared copy, because the video's callback uses the gift later, when XGlobal::videoGift may
    // already point to another one.
    const std::shared_ptr<XGlobal::VideoGift> gift = XGlobal::videoGift;
    if (!gift) return;
    if (btn->name == "Btn-Claim" && gift->hasVideoGift) { // a second press, before the panel has gone, claims nothing
        setVideoGiftTip(false);
        // The goods are handed to the claim tip before updateState changes the gift.
        showTip(TipMode::ClaimReward, gift->goodsList);
        gift->updateState(true);
        MsgFacade::sendMsg(MsgType::ClaimVideoGift);
    }
    if (btn->name != "Btn-Video") return;
    XGlobal::statisticsRewardAdClick();
    XGlobal::showRewardAd(
        [self = Ref<TipManager>(this), gift] {
            // The watched video is counted even if the manager has gone; only the refresh of the
            // panel needs it.
            gift->updateState(false);
            if (self) self->updateVideoGiftTipState();
            XGlobal::TrackEvent_Pim("AD_Video", "VideoGift", "Success");
        },
        {});
}

void TipManager::onCloseVideoGift() { setVideoGiftTip(false); }

// --- diamonds for snowballs

namespace {
struct Offer {
    int snowballs, diamonds;
};
// The order is that of the pages in the panel: entry 0 belongs to "Page1", so 10 snowballs there
// buy 2 diamonds.
constexpr Offer kSnowStore[] = {{10, 2}, {20, 5}, {50, 13}, {100, 28}, {500, 150}};
} // namespace

void TipManager::setSnowStoreTip(bool show) {
    // Filled in before opening, so the panel doesn't appear with the figures of its last showing.
    if (show) updateSnowStoreTipInfo();
    setPanel(snowStoreTip, show);
}

void TipManager::updateSnowStoreTipInfo() {
    if (!snowStoreTip) return;
    // The fraction is cut off, not rounded: 19.9 snowballs count as 19 and don't reach the offer
    // for 20.
    const int owned = maths::truncToInt(LocalDB::snowBall);
    const std::string number = amount(owned);
    write(snowStoreTip, "Bg/PlayerPoints/Num", number);
    for (std::size_t i = 0; i < std::size(kSnowStore); ++i) {
        const std::string page = "Bg/RedeemPage/Content/Page" + std::to_string(i + 1);
        // With 25 snowballs the first two pages can be redeemed and the last three can't.
        const bool enough = owned >= kSnowStore[i].snowballs;
        if (auto* text = snowStoreTip->get<Text>(page + "/SnowBall/Num")) {
            text->text = number;
            // With no snowballs at all the numbers keep a neutral colour instead of the bad one;
            // the same colour steps in if the theme lacks the name.
            text->color = owned <= 0 ? Color(1) : UiTheme::color(enough ? "good" : "bad").value_or(Color(1));
        }
        if (auto* button = snowStoreTip->get<Button>(page + "/RedeemBtn")) button->interactable = enough;
    }
}

void TipManager::onSnowStoreButtonClick(int level) {
    // The level counts from 1. This check also catches whatever onSnowStorePageClick makes of a
    // page name that doesn't end in a usable digit.
    if (level < 1 || level > static_cast<int>(std::size(kSnowStore))) return;
    const Offer& offer = kSnowStore[level - 1];
    // Checked again here, so that the price is covered at the moment of payment and not just when
    // the buttons were last refreshed.
    if (LocalDB::snowBall < static_cast<float>(offer.snowballs)) return;
    Spending::restButton();
    // The snowballs are taken before the diamonds are handed out, and the refresh at the end then
    // works with the reduced number.
    LocalDB::updateSnowBall(-offer.snowballs);
    showTip(TipMode::ClaimReward,
            std::vector<Goods::GoodsData>{{Goods::GoodsType::Money, Goods::GoodsId::Diamond, offer.diamonds}});
    updateSnowStoreTipInfo();
}

void TipManager::onSnowStorePageClick(SceneObject* btn) { // in "Page1" to "Page5"
    // Climbs from the button to the nearest ancestor whose name starts with "Page" and takes its
    // last character as the level: "Page3" gives 3. Only single digits work this way.
    for (SceneObject* page = btn->parent(); page; page = page->parent())
        if (page->name.starts_with("Page")) return onSnowStoreButtonClick(page->name.back() - '0');
}

void TipManager::onSnowStoreCloseButtonClick() { setSnowStoreTip(false); }

// Spare: nothing in the game calls these.

// --- a good that the player got

void TipManager::setGetGoodTipState(bool state, const std::vector<Goods::NewGoodsData>& goods,
                                    const std::vector<Action>& showOverActions) {
    if (!getGoodTip) return;
    setPanel(getGoodTip, state, true);
    // Each call replaces the goods and actions still waiting; nothing is added to them. Closing
    // passes none and so empties both.
    curGoods.assign(goods.begin(), goods.end());
    showOverActionList.assign(showOverActions.begin(), showOverActions.end());
    _curNewGoods.reset();
    curShowOverAction = {};
    if (state) {
        AudioPlayer::play("Item_get");
        handleGoods();
    }
    // Sent on opening and on closing alike.
    MsgFacade::sendMsg(MsgType::CheckPopUpState);
}

void TipManager::handleGoods() {
    // An empty queue closes the tip, which also covers a request to open it with no goods.
    if (curGoods.empty()) return setGetGoodTipState(false);
    _curNewGoods = curGoods.front();
    curGoods.pop_front();
    // Actions are paired with goods by order. If there are fewer actions than goods, the later
    // goods have none.
    if (!showOverActionList.empty()) {
        curShowOverAction = std::move(showOverActionList.front());
        showOverActionList.pop_front();
    }
    initGoodTipPage(*_curNewGoods);
}

void TipManager::initGoodTipPage(const Goods::NewGoodsData& good) {
    if (auto* icon = getGoodTip->get<Image>("ItemIcon")) icon->sprite = XGlobal::getGoodSprite(good);
    std::string title = XGlobal::getGoodTitle(good);
    if (good.newGoodsType == Good::WholeMod) title += " " + XGlobal::getNewGoodsDescription(good);
    write(getGoodTip, "Title/Name", title);
    parts::show(getGoodTip, "BtnGroup/ApplyBtn", canApply(good, -1));
    // The number is hidden for HotPoint even where its kind is counted.
    const bool counted = GoodKind::of(good).counted && good.newGoodsType != Good::HotPoint;
    parts::show(getGoodTip, "Num", counted);
    if (counted) write(getGoodTip, "Num", amount(good.goods_Value_Int));
    parts::show(getGoodTip, "BtnGroup/OkBtn", true);
    parts::show(getGoodTip, "BtnGroup/Next", false);
    // Emptied before the call, so the action runs once. It stays last because it may open or close
    // this tip, which resets the good that the parameter refers to.
    callIfSet(std::exchange(curShowOverAction, {}));
}

void TipManager::onGetRewardTipCommonClick(SceneObject* btn) {
    if (btn->name == "Next") return handleGoods();
    // Sent before the tip closes, since closing resets _curNewGoods.
    if (btn->name == "ApplyBtn" && _curNewGoods) MsgFacade::sendMsg(MsgType::ApplyGood, *_curNewGoods);
    if (btn->name == "ApplyBtn" || btn->name == "OkBtn") setGetGoodTipState(false);
}

// --- a chest

namespace {
// The source message carries either a plain GoodSource or a place in the battle pass. For the
// latter the good is also recorded under its level, score and track before it is claimed.
void grantFromChest(const Goods::NewGoodsData& good, const MsgBody& source) {
    auto from = source.valueOr(Goods::GoodSource::Unkonw);
    if (auto* row = source.as<BattlePassPlace>()) {
        XGlobal::saveBattlePassRewardAchieve(row->level, row->score, row->isVip, &good);
        from = Goods::GoodSource::BattlePass;
    }
    XGlobal::claimNewGoods(good, from);
}
} // namespace

void TipManager::setGetChestTipState(bool state, XGameConfigs::ChestType chestType, const MsgBody& source) {
    if (state && !(getChestTip && getChestTip->child("OpenBoxAnim/" + std::string(nameOf(chestType))))) {
        // Nothing to show it with: the player gets what is in it all the same.
        const Goods::NewGoodsData good = XGlobal::openChest(chestType);
        grantFromChest(good, source);
        if (good.newGoodsType != Good::None) setGetGoodTipState(true, {good});
        return;
    }
    if (!getChestTip) return;
    setPanel(getChestTip, state, true);
    // These buttons start hidden each time and are brought in by timers or by "Acc", so that they
    // don't carry over from the previous chest.
    for (const char* part : {"BtnGroup/Continue", "BtnGroup/Preview", "Acc"}) parts::show(getChestTip, part, false);
    if (state)
        showChest(chestType, source);
    else
        tween::kill(getChestTip);
}

void TipManager::showChest(XGameConfigs::ChestType chestType, const MsgBody& source) {
    // Reset first, because the method can return early and the flag of the last chest would
    // otherwise survive.
    showPreviewBtn = false;
    AudioPlayer::play(nameOf(XGlobal::GameSound::Openbox));
    SceneObject* chest = nullptr;
    if (SceneObject* chests = getChestTip->child("OpenBoxAnim"))
        for (SceneObject* child : chests->children()) {
            const bool isIt = child->name == nameOf(chestType);
            // All chest models sit under one parent; the one with the wanted name is switched on
            // and the others off.
            child->setActive(isIt);
            if (isIt) chest = child;
        }
    if (!chest) return; // asked for before
    curChestAnimator = chest->get<Animator>();
    if (curChestAnimator) curChestAnimator->play("openbox");

    const Goods::NewGoodsData good = XGlobal::openChest(chestType);
    if (good.newGoodsType == Good::None) return Log::error("chest good is null" + std::string(nameOf(chestType)) + "!!!!!!");
    _chestNewGoods = good;
    // Decided before the chest is granted further down, with the car taken from the good's own
    // name.
    showPreviewBtn = canApply(good, XGlobal::getCarIdxByName(good.goods_Value_Str, 0));
    if (auto* icon = chest->get<Image>("RewardIcon/Mask/IconImage")) {
        icon->sprite = XGlobal::getGoodSprite(good);
        icon->rect()->setSize(XGlobal::getGoodIconSize_getChest(good.newGoodsType));
    }
    write(chest, "RewardName", XGlobal::getGoodTitle(good));
    write(chest, "RewardName/Num", XGlobal::getNewGoodsDescription(good));
    // Both timers belong to the panel, so tween::kill on it cancels them when the tip closes or
    // the animation is skipped.
    tween::timer(getChestTip, 2.833f, [self = Ref<TipManager>(this)] {
        if (!self) return;
        parts::show(self->getChestTip, "BtnGroup/Continue", true);
        parts::show(self->getChestTip, "BtnGroup/Preview", self->showPreviewBtn);
    });
    tween::timer(getChestTip, 0.1f, [panel = getChestTip] {
        if (panel) parts::show(panel, "Acc", true);
    });

    // The good is granted as soon as the chest opens, not when a button is pressed, so leaving the
    // tip early costs the player nothing.
    grantFromChest(good, source);
}

void TipManager::onGetChestClick(SceneObject* btn) {
    if (btn->name == "Continue") {
        MsgFacade::sendMsg(MsgType::SetInteractable, false);
        // Input is blocked for 0.35 seconds. The timer hangs on the manager and not on the panel,
        // because closing the tip kills the panel's timers and input would then stay blocked.
        tween::timer(this, 0.35f, [] { MsgFacade::sendMsg(MsgType::SetInteractable, true); });
        setGetChestTipState(false);
    } else if (btn->name == "Acc") {
        // In the last fifth of the animation there is nothing worth skipping. Earlier than that
        // the press jumps to 0.9 of it and shows the buttons right away.
        if (!curChestAnimator || curChestAnimator->normalizedTime() >= 0.8f) return;
        curChestAnimator->play("openbox", 0.9f);
        parts::show(getChestTip, "BtnGroup/Continue", true);
        parts::show(getChestTip, "BtnGroup/Preview", showPreviewBtn);
        parts::show(getChestTip, "Acc", false);
        // The timers that would have shown the buttons are no longer needed.
        tween::kill(getChestTip);
    } else if (btn->name == "Preview") {
        setGetChestTipState(false);
        // Closing the tip leaves _chestNewGoods untouched, so it can still be read here.
        if (_chestNewGoods) MsgFacade::sendMsg(MsgType::ApplyGood, *_chestNewGoods);
    }
}
