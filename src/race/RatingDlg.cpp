/*
 * Runs the end of a career race as a chain of timed steps: show() rates the result and fills
 * place, stars and rows, the rows count the coins up, and a second after opening the payout panel
 * appears. A plain claim or a watched video then pays through pay(), hides the panel and leads to
 * the follow-up buttons. Timers, video callbacks and presses can overlap, so the steps that pay
 * ask isPayable() first. Leaving, replaying and upgrading pay the single sum themselves if nothing
 * was paid before.
 */
#include "race/RatingDlg.h"

#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/XGlobal.h"
#include "core/helpers/Amount.h"
#include "core/helpers/Tools.h"
#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "race/GameUI.h"
#include "race/RacePlace.h"
#include "race/RaceScene.h"
#include "race/lessons/GuideItem.h"
#include "ui/CoinsAnimation.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(RatingDlg);

using Payout = RaceResult::Payout;
using parts::show;

void RatingDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("stars", &RatingDlg::stars)
        .field("rank_TopThree", &RatingDlg::rank_TopThree)
        .field("rank_LastThree", &RatingDlg::rank_LastThree)
        .field("itemPanel", &RatingDlg::itemPanel)
        .field("totalCoin", &RatingDlg::totalCoin)
        .field("totalExp", &RatingDlg::totalExp)
        .field("testingDoublePanelA", &RatingDlg::testingDoublePanelA)
        .field("variantB0", &RatingDlg::variantB0)
        .field("variantB1", &RatingDlg::variantB1)
        .field("nextBtn", &RatingDlg::nextBtn)
        .field("replayBtn", &RatingDlg::replayBtn)
        .field("upgradeBtn", &RatingDlg::upgradeBtn)
        .field("goSpinLotteryBtn", &RatingDlg::goSpinLotteryBtn)
        .field("ADConfirmPanel", &RatingDlg::ADConfirmPanel)
        .field("ADConfirmCheck", &RatingDlg::ADConfirmCheck)
        .field("itemDisY", &RatingDlg::itemDisY)
        .handler("onClick", &RatingDlg::onClick)
        .handler("onTestingDouble", &RatingDlg::onTestingDouble)
        .handler("onTestingDoubleB", &RatingDlg::onTestingDoubleB)
        .handler("onADConfirmToggleClick", &RatingDlg::onADConfirmToggleClick);
}

void RatingDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    // The leading :: picks parts::show, which the member of the same name hides in here. All ways
    // on start hidden, so without a result none of them appears.
    for (SceneObject* part : {nextBtn.get(), replayBtn.get(), upgradeBtn.get(), goSpinLotteryBtn.get(), testingDoublePanelA.get(),
                              variantB0.get(), variantB1.get(), ADConfirmPanel.get()})
        ::show(part, false);
    result = RaceScene::playerResult();
    if (!result) return;
    result->rate();
    setRankTextUI(result->deeds.place);
    // With 2 stars the first two objects are switched on and the third off.
    for (int i = 0; SceneObject * star : stars) ::show(star, i++ < result->stars);
    // All rows are added before showRows() starts, as it uses one index for both tipItems and
    // result->rows.
    for (const RaceDeeds::Row& row : result->rows) addRow(row);
    run(showRows());
    if (totalExp) {
        totalExp->object()->setActive(result->experience >= 1);
        totalExp->text = "+" + amount(result->experience);
    }
    // The full sum stands here only until the first row comes up; then countUp() starts again from
    // 0.
    if (totalCoin) totalCoin->text = amount(result->coins);
    // The tutorial has no payout panel: the next button shows at once, and leave() pays the single
    // sum.
    if (result->tutorial) {
        if (auto* button = replayBtn ? replayBtn->get<Button>() : nullptr) button->interactable = false;
        return ::show(nextBtn, true);
    }
    if (auto* animator = object()->get<Animator>()) animator->setInteger("state", 0);
    after(1, &RatingDlg::showPayoutPanel);
}

// --- the place

void RatingDlg::setRankTextUI(int rankIdx) {
    // Places 1 to 3 have their own objects, from 4 on the place is written as text.
    const bool topThree = rankIdx < 4;
    ::show(rank_TopThree, topThree);
    ::show(rank_LastThree, !topThree);
    if (!topThree) {
        if (auto* label = rank_LastThree ? rank_LastThree->get<Text>("RankLastThree") : nullptr) label->text = placeText(rankIdx);
        return;
    }
    if (!rank_TopThree) return;
    // Kept for settleRank(), which the timer calls without an argument.
    shownRank_ = rankIdx;
    ::show(rank_TopThree->child("Rank" + std::to_string(rankIdx) + "_In"), true);
    after(1.233f, &RatingDlg::settleRank);
}

// Swaps the entrance object for the lasting one. The new one is switched on first, so the place
// never goes blank.
void RatingDlg::settleRank() {
    const std::string name = "Rank" + std::to_string(shownRank_);
    ::show(rank_TopThree->child(name), true);
    ::show(rank_TopThree->child(name + "_In"), false);
}

// --- rows come up one by one, and the coins count up with them

void RatingDlg::addRow(const RaceDeeds::Row& row) {
    RectTransform* original = itemPanel ? itemPanel->get<RectTransform>("Content/Item") : nullptr;
    if (!original) return;
    // Rows hang below the template by the number already added: with itemDisY at 40, the third row
    // lies 80 units under the first.
    const Vec2 first = original->anchoredPosition();
    SceneObject* object = Tools::InstantiateRectTransform(original, original->object()->parent(),
                                                          {first.x, first.y - itemDisY * static_cast<float>(tipItems.size())},
                                                          original->object()->localScale())
                              ->object();
    // An empty text hides the label, which is how a row without experience loses that part. A
    // missing label is skipped.
    auto write = [object](const char* name, const std::string& text) {
        auto* label = object->get<Text>(name);
        if (!label) return;
        label->object()->setActive(!text.empty());
        label->term.clear();
        label->text = text;
    };
    if (!row.title.empty()) write("Lab-ShowItems", row.title); // else the template's own
    write("Lab-ShowItemsValue", row.count);
    write("Rewardbg/Lab-ShowAddScore", "+ " + amount(row.coins));
    write("Rewardbg/Lab-ShowAddExp", row.experience > 0 ? "+" + amount(row.experience) : "");
    ::show(object->child("NewRecord"), row.isRecord);
    // Stays hidden until its turn in showRows().
    object->setActive(false);
    tipItems.push_back(object);
}

// The first row comes about 0.8 s after the start, the others 0.61 s apart. The waits aim at
// absolute times, so a slow frame does not push all later rows back.
Task RatingDlg::showRows() {
    co_await seconds(0.5f);
    auto* list = itemPanel ? itemPanel->get<RectTransform>("Content") : nullptr;
    const Vec2 start = list ? list->anchoredPosition() : Vec2(0);
    // Done before the payout panel opens at 1 s, so the button already says whether it brings
    // double coins or diamonds.
    if (SceneObject* twice = payoutPart("BtnDouble")) {
        ::show(twice->child("x2"), !result->offersDiamonds);
        ::show(twice->child("+5Diamond"), result->offersDiamonds);
    }
    double at = Clock::time() + 0.3;
    for (std::size_t i = 0; i < tipItems.size(); ++i, at += 0.61) {
        co_await moment(at);
        ::show(tipItems[i], true);
        AudioPlayer::play("sfx_result_count");
        const int before = totalCoinsForShow;
        totalCoinsForShow += result->rows[i].coins;
        // Not awaited: the count takes 0.5 s and so ends before the next row, 0.61 s later.
        run(countUp(before, totalCoinsForShow));
        // Three rows stay in view: the fourth (i = 3) moves the list up by one row height, the
        // fifth by two.
        if (i >= 3) scrollRows(start.y + itemDisY * static_cast<float>(i - 2));
    }
    // A list that was scrolled goes back to its first row after a last pause.
    if (tipItems.size() <= 3) co_return;
    co_await seconds(0.61f);
    scrollRows(start.y);
}

void RatingDlg::scrollRows(float y) {
    Ref<RectTransform> list = itemPanel->get<RectTransform>("Content");
    if (!list) return;
    // Ends a scroll that is still under way, or two would set the same position.
    tween::kill(list);
    tween::value(list, list->anchoredPosition().y, y, 0.4f, [list](float now) {
        list->setAnchoredPosition({list->anchoredPosition().x, now});
    });
}

// Counts evenly over half a second: from 100 to 300 it shows 200 after 0.25 s. The last write sets
// the exact sum, whatever the frame rate.
Task RatingDlg::countUp(int from, int to) {
    const double start = Clock::time();
    for (double share = 0; share < 1; share = (Clock::time() - start) / 0.5) {
        writeCoins(from + static_cast<int>((to - from) * share));
        co_await nextFrame();
        // showRows() has raised the total meanwhile and started a new count from this one's end.
        // Going on would make the two numbers flicker.
        if (totalCoinsForShow != to) co_return; // the next row counts on
    }
    writeCoins(to);
}

void RatingDlg::writeCoins(int coins) {
    // A count still running must not write over the sum that pay() has shown.
    if (!isPayable()) return;
    if (totalCoin) totalCoin->text = "+" + amount(coins);
    for (const char* name : {"ABtnNext", "BBtnNext", "BtnDouble"}) {
        SceneObject* button = payoutPart(name);
        auto* label = button ? button->get<Text>("RewardBg/Text") : nullptr;
        // 150 coins read "+300" on the double button and "+150" on the others. When diamonds are
        // offered, all of them read "+150".
        const bool twice = std::string_view(name) == "BtnDouble" && !result->offersDiamonds;
        if (label) label->text = "+" + amount(twice ? 2 * coins : coins);
    }
}

// --- payout

SceneObject* RatingDlg::payoutPanel() const {
    // The plain panel serves when there are no reward videos or no enabled variant; the null test
    // comes before the reads of it. Among variants, 0 takes the first look and any other value the
    // second.
    const auto& variant = XGlobal::rating_btn_config;
    return !XGlobal::hasRewardVideos() || !variant || !variant->enable ? testingDoublePanelA
           : variant->Value == 0                                       ? variantB0
                                                                       : variantB1;
}
// Null when the panel or the part is missing, so callers that use the object must test it.
SceneObject* RatingDlg::payoutPart(const char* name) const {
    const SceneObject* panel = payoutPanel();
    return panel ? panel->child(name) : nullptr;
}

void RatingDlg::showPayoutPanel() {
    if (!isPayable()) return;
    const auto& variant = XGlobal::rating_btn_config;
    // Any other value skips the choice of payout. The coins are then still unpaid, and leave() or
    // closeAndSend() pays them.
    if (variant && variant->enable && variant->Value != 0 && variant->Value != 1) return showFollowUps(true);
    ::show(payoutPanel(), true);
    const auto& twice = XGlobal::level_double_config;
    // Only the plain panel has its double button held back by level. As curlv counts from 0, a
    // Value of 5 shows it from curlv 4 on.
    if (payoutPanel() == testingDoublePanelA.get())
        ::show(payoutPart("BtnDouble"),
               XGlobal::hasRewardVideos() && twice && twice->enable && XGlobal::curlv + 1 >= twice->Value);
    Focus::main({payoutPart("ABtnNext"), payoutPart("BBtnNext"), payoutPart("BtnMissout")});
}

// The one gate for every payout; a call when nothing is payable does nothing, so the ways out can
// call it without asking first.
void RatingDlg::pay(Payout how) {
    if (!isPayable()) return;
    result->pay(how);
    if (totalCoin) totalCoin->text = "+" + amount(result->goldFor(how));
    // Sent after the payment, so that listeners read the new amounts.
    MsgFacade::sendMsg(MsgType::UpdateNums);
    if (how != Payout::Single) XGlobal::TrackEvent_Pim("AD_Video", "RaceOver_Rating_Double", "Success", 0, 0);
}

void RatingDlg::hidePayout() {
    if (auto* animator = object()->get<Animator>()) animator->setEnabled(false);
    for (SceneObject* panel : {testingDoublePanelA.get(), variantB0.get(), variantB1.get()}) ::show(panel, false);
}

void RatingDlg::claim() {
    if (!isPayable()) return;
    if (result->licenseGrows) flyExperience();
    pay(Payout::Single);
    flyCoins();
    hidePayout();
    // Leaves the coins time to fly before the buttons appear.
    after(1.5f, &RatingDlg::offerReplayAndUpgrade);
}

// The quick way to the double: no question first, and only the next button afterwards. Without a
// video it shows a notice and leaves the panel open, so the player can still claim.
void RatingDlg::directDouble() {
    if (!isPayable()) return;
    XGlobal::statisticsRewardAdClick();
    if (!VornSdk::HasRewardAd()) {
        NoticeManager::SetNotice(UINoticeType::NetWorking);
        return XGlobal::TrackEvent_Pim("AD_Video", "RaceOver_Rating_Double", "Failed", 0, 0);
    }
    XGlobal::showRewardAd(
        [self = Ref<RatingDlg>(this)] {
            // The dialog may be gone, or the coins paid another way, by the time the video ends.
            if (!self || !self->isPayable()) return;
            self->pay(Payout::Double);
            self->flyCoins();
            self->hidePayout();
        },
        {});
    // Runs whether or not the video pays. If it did not, the next button pays the single sum
    // through leave().
    after(0.5f, &RatingDlg::offerNext);
}

void RatingDlg::onTestingDouble() {
    if (!isPayable()) return;
    // The first press only opens the question. The flag lets the repeated press from the confirm
    // button through, and the stored setting skips the question altogether.
    if (!ADConfirmPanelPushed && !LocalDB::gameOverDoubleRewardADConfirm) {
        wordConfirm();
        ::show(ADConfirmPanel, true);
        ADConfirmPanelPushed = true;
        return;
    }
    if (LocalDB::hasInnerGameForceGuide) return;
    XGlobal::statisticsRewardAdClick();
    if (!VornSdk::HasRewardAd()) return onTestingDoubleAdReconnect(true);
    XGlobal::showRewardAd(
        [self = Ref<RatingDlg>(this)] {
            if (self && self->isPayable()) self->doubled();
        },
        {});
}
void RatingDlg::onTestingDoubleB() { onTestingDouble(); }

// Called only after isPayable() held, so the result is not null here.
void RatingDlg::doubled() {
    if (result->licenseGrows) flyExperience();
    hidePayout();
    // Set before the follow-ups come, as showFollowUps() leaves the lottery wheel out after a
    // watched video.
    XGlobal::watchRewardADSuccess = true;
    // flyCoins() reads this to send gems along with the coins, so it must be set before that call.
    playGetDiamondRewardEffect = result->offersDiamonds;
    pay(result->offersDiamonds ? Payout::WithDiamonds : Payout::Double);
    XGlobal::TrackEvent_Firebase(result->offersDiamonds ? "video_raceover_gems" : "video_raceover_doublecoins");
    after(0.5f, &RatingDlg::offerReplayAndUpgrade);
    flyCoins();
}

// Covers the button for up to 3 s after a press, and looks for a video until there is one.
void RatingDlg::onTestingDoubleAdReconnect(bool click) {
    SceneObject* button = payoutPart("BtnDouble");
    if (!button) return;
    ::show(button->child("VideoMask"), click);
    if (VornSdk::HasRewardAd()) return ::show(button->child("VideoMask"), false);
    // Drops the check still waiting, so that several presses do not start several chains of
    // checks. The recheck passes false, which uncovers the button even if no video has come.
    recheck_.stop();
    recheck_ = after(3, &RatingDlg::recheckVideo);
}

// Changes only the tick; it is stored when the confirm button is pressed.
void RatingDlg::onADConfirmToggleClick() {
    watchADIsConfirm = !watchADIsConfirm;
    ::show(ADConfirmCheck, watchADIsConfirm);
}

void RatingDlg::flyExperience() {
    if (totalExp)
        MsgFacade::sendMsg(MsgType::PlayCoinsAnimation,
                           CoinsAnimationData(fly_type::exp, totalExp->object()->position(), 10, {}));
    // Refreshed even when there is no label to fly from, a second later so that the flight is seen
    // first.
    after(1, &RatingDlg::refreshLicense);
}
void RatingDlg::refreshLicense() {
    if (GameUI::instance) GameUI::instance->updateDriverInfo(true);
}

void RatingDlg::flyCoins() {
    if (!totalCoin) return;
    const Vec3 from = totalCoin->object()->position();
    if (playGetDiamondRewardEffect)
        MsgFacade::sendMsg(MsgType::PlayCoinsAnimation, CoinsAnimationData(fly_type::Gem, from, 10, {}));
    MsgFacade::sendMsg(MsgType::PlayCoinsAnimation, CoinsAnimationData(fly_type::Coin, from, 10, {}));
}

// --- the way on

void RatingDlg::showFollowUps(bool replayAndUpgrade) {
    hidePayout(); // also after a failed video: the way on pays then
    if (replayAndUpgrade) {
        const GameUI* ui = GameUI::instance;
        // A lent or test car can be neither raced again nor upgraded from here. Upgrading is
        // offered from place 2 down, not to the winner.
        const bool lent = XGlobal::testDriveFlag || XGlobal::matchKind().lendsCar;
        ::show(replayBtn,
               !lent && RaceDeeds::canRaceAgain() && XGlobal::gameType == XGlobal::GameType::Normal && XGlobal::SP > 0);
        ::show(upgradeBtn, !lent && RaceDeeds::canUpgrade() && ui && ui->upgradeCarDlg && !LocalDB::upgradeGuideState &&
                               result->deeds.place >= 2);
    }
    ::show(nextBtn, true);
    const bool wheel = GameUI::instance && GameUI::instance->spinLotteryDlg && !GuideItem::forceGuiding && XGlobal::curlv > 0 &&
                       !XGlobal::watchRewardADSuccess && XGlobal::spin_lottery_config && XGlobal::hasRewardVideos();
    // Three cases: the wheel is offered and its button shows; a video was watched and the button
    // is hidden; otherwise a message hides it.
    if (wheel || XGlobal::watchRewardADSuccess)
        ::show(goSpinLotteryBtn, wheel);
    else
        MsgFacade::sendMsg(MsgType::HideSpinLotteryBtn);
}

void RatingDlg::updateSpinLotteryNoADState() {
    Ref<SceneObject> mask = goSpinLotteryBtn ? goSpinLotteryBtn->child("VideoMask") : nullptr;
    if (!mask) return;
    mask->setActive(true);
    // Stops the timer of an earlier call, which would lift the mask before this call's full second
    // is over.
    tween::kill(mask);
    tween::timer(mask, 1, [mask] { mask->setActive(false); });
}

// Pays first, because the message may start something new, such as another race. Nothing is paid
// twice if the player has claimed already.
void RatingDlg::closeAndSend(MsgType message) {
    pay(Payout::Single);
    hide({});
    MsgFacade::sendMsg(message);
}

// Pays what is still open, closes, then picks one way on: the garage during the forced guide, the
// maintenance dialog for a worn car, else the usual settling.
void RatingDlg::leave() {
    pay(Payout::Single);
    hide({});
    const std::string car = XGlobal::getCurCarName();
    if (LocalDB::hasInnerGameForceGuide) return MsgFacade::sendMsg(MsgType::BackToGarage);
    // A lent car the player does not own is marked for sale, with two exceptions by name, and
    // skips the maintenance test. For the rest, a reduction of 70 opens that dialog, while 69 goes
    // on to gameSettle().
    if (XGlobal::matchKind().lendsCar && !XGlobal::ownsCurCar() && car != "Evo" && car != "Bumblebee")
        XGlobal::carSaleIdx = LocalDB::curCarIdx;
    else if (!LocalDB::dynamicMaintainGuideState && LocalDB::getCarReducedMaintainNum(car) >= 70)
        return MsgFacade::sendMsg(MsgType::ShowMaintainDlg);
    if (GameUI::instance) GameUI::instance->gameSettle("Rating_Next", false);
}

// Buttons are told apart by object name, so renaming one in the template cuts it off from its
// action. Unknown names do nothing.
void RatingDlg::onClick(SceneObject* pressed) {
    const std::string& name = pressed->name;
    if (name == "BtnDouble")
        directDouble();
    else if (name == "ABtnNext" || name == "BBtnNext" || name == "BtnMissout" || name == "BtnSkip")
        claim();
    else if (name == "BtnNext")
        leave();
    else if (name == "BtnReplay")
        closeAndSend(MsgType::RestartGame);
    else if (name == "Btnupgrade") {
        closeAndSend(MsgType::ShowUpgradeCar);
        XGlobal::TrackEvent_Pim("Upgrade", "Game", "ClickEnter", 0, 0);
    } else if (name == "GoSpinLottery")
        MsgFacade::sendMsg(MsgType::ShowSpinLotteryDlg);
    else if (name == "ConfirmBtn") {
        if (watchADIsConfirm) LocalDB::updateGameOverDoubleRewardADConfirm(true);
        ::show(ADConfirmPanel, false);
        // Repeats the press that opened the question; ADConfirmPanelPushed is still set, so this
        // time it goes on to the video.
        onTestingDoubleB();
    } else if (name == "ConfirmClose")
        closeConfirm();
}

// It asks for what the video will bring.
void RatingDlg::wordConfirm() {
    auto word = [&](const char* path, const char* diamonds, const char* coins) {
        if (auto* text = ADConfirmPanel ? ADConfirmPanel->get<Text>(path) : nullptr)
            text->setTerm(result->offersDiamonds ? diamonds : coins);
    };
    word("Frame/Title", "Race_Diamonds", "Race_Double");
    word("Frame/Body/Text", "Race_DiamondsText", "Race_DoubleText");
}

void RatingDlg::closeConfirm() {
    // Without this reset the next press would go straight to the video instead of asking again.
    ADConfirmPanelPushed = false;
    ::show(ADConfirmPanel, false);
}

// Closes the topmost thing first: the question, then the way on, then the payout. Before any of
// them shows, a back press does nothing.
bool RatingDlg::CanBack() {
    if (ADConfirmPanel && ADConfirmPanel->isActive())
        closeConfirm();
    else if (nextBtn && nextBtn->isActive())
        leave();
    else if (payoutPanel() && payoutPanel()->isActive())
        claim();
    return false;
}

// Spare: nothing in the game calls these.

void RatingDlg::startRunNum(int coinNum) { run(runNum(coinNum)); }

Task RatingDlg::runNum(int coinNum) {
    // The step is at least 1, or sums under 60 would never advance. For 125 coins it is 2, so the
    // loop ends at 124 and the write after it sets 125.
    for (int shown = 0; shown <= coinNum; shown += std::max(1, coinNum / 60)) {
        parts::write(totalCoin, std::to_string(shown));
        co_await nextFrame();
    }
    parts::write(totalCoin, std::to_string(coinNum));
    parts::show(nextBtn, true);
}

// Only waits; the settling that leave() starts is the method of GameUI with the same name.
Task RatingDlg::gameSettle() { co_await seconds(0.1f); }
