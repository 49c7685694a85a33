/*
 * Runs the window after an event race: the two cars' times, the payout, then the leaderboard and
 * the way on. show fills in the race and starts the upload through EventStandings, whose answers
 * may come during any later step. Timers lead from reveal to the payout, and pay ends in
 * getRewardOver, which opens the leaderboard; a casino duel goes from its money straight to
 * showNext. Both getRewardOver and queryRankCompleted can start the scrolling, and scrollOver lets
 * it happen once.
 */
#include "events/duels/EventRatingDlg.h"

#include <algorithm>

#include <fmt/format.h>

#include "core/AudioPlayer.h"
#include "core/GameSounds.h"
#include "core/LocalDB.h"
#include "core/config/RemoteConfig.h"
#include "core/helpers/Amount.h"
#include "core/services/Analytics.h"
#include "core/services/UserDataStatisticsManager.h"
#include "core/services/VornSdk.h"
#include "economy/EconomyState.h"
#include "economy/rewards/TipManager.h"
#include "engine/Describe.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "events/EventState.h"
#include "events/duels/EventDayRewards.h"
#include "events/duels/RatePosItem.h"
#include "events/season/LeagueBadge.h"
#include "garage/GarageState.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "online/PlayerPicture.h"
#include "race/GameUI.h"
#include "race/PlayerRecord.h"
#include "race/RaceScene.h"
#include "race/RaceState.h"
#include "race/RaceTime.h"
#include "ui/CoinsAnimation.h"
#include "ui/Parts.h"
#include "ui/UiState.h"
#include "vehicle/XCarController.h"

REGISTER_COMPONENT(EventRatingDlg);

using Payout = EventResult::Payout;
using parts::write;

static constexpr float kLongestWait = 5; // s that the leaderboard may hold the player

// Says for a while that there is no video.
static void coverFor(float seconds, SceneObject* button) {
    const Ref<SceneObject> mask = button ? button->child("VideoMask") : nullptr;
    if (!mask) return;
    mask->setActive(true);
    // A press during the wait starts the time anew. The old timer has to go, or it would take the
    // mask away too early.
    tween::kill(mask);
    tween::timer(mask, seconds, [mask] { mask->setActive(false); });
}

void EventRatingDlg::describe(Describe& d) {
    using T = EventRatingDlg;
    BasePopupUI::describe(d);
    d.field("panel", &T::panel)
        .field("ratingAnimator", &T::ratingAnimator)
        .field("rankPanel", &T::rankPanel)
        .field("player1", &T::player1)
        .field("player2", &T::player2)
        .field("isMeColor", &T::isMeColor)
        .field("othersColor", &T::othersColor)
        .field("raceRankIdxTxt", &T::raceRankIdxTxt)
        .field("bestTimeTxt", &T::bestTimeTxt)
        .field("variantB", &T::variantB)
        .field("rewardNumTxt", &T::rewardNumTxt)
        .field("league", &T::league)
        .field("eventLevelImg", &T::eventLevelImg)
        .field("scoreBarImg", &T::scoreBarImg)
        .field("levelTxt", &T::levelTxt)
        .field("addScoreTxt", &T::addScoreTxt)
        .field("allScoreTxt", &T::allScoreTxt)
        .field("glowAnimator", &T::glowAnimator)
        .field("glow_smallAnimator", &T::glow_smallAnimator)
        .field("myPosPanel", &T::myPosPanel)
        .field("rankLoading", &T::rankLoading)
        .field("rankFailed", &T::rankFailed)
        .field("globalRankIdxTxt", &T::globalRankIdxTxt)
        .field("scoreIncreaseTxt", &T::scoreIncreaseTxt)
        .field("verticalScroll", &T::verticalScroll)
        .field("rankListCanvasGroup", &T::rankListCanvasGroup)
        .field("rankChangeAnimationItem", &T::rankChangeAnimationItem)
        .field("upRankItemTrans", &T::upRankItemTrans)
        .field("downRankItemTrans", &T::downRankItemTrans)
        .field("dayRewards", &T::dayRewards)
        .field("nextBtn", &T::nextBtn)
        .field("restartBtn", &T::restartBtn)
        .field("upgradeBtn", &T::upgradeBtn)
        .field("goSpinLotteryBtn", &T::goSpinLotteryBtn)
        .handler("onClick", &T::onClick)
        .handler("onNormalClaimClick", &T::onNormalClaimClick)
        .handler("onVarianBDoubleClick", &T::onVarianBDoubleClick);
}

// show has registered the window as a receiver of messages, so it is taken out again before it is
// gone.
void EventRatingDlg::destroyed() { MsgFacade::removeMediator(this); }

// --- opening

void EventRatingDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    instance = this;
    MsgFacade::registorMediator(this);
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    if (result) return; // back from a window that lay over it
    // All of these start hidden, whatever the scene says; the later steps show each when its turn
    // comes.
    for (SceneObject* part : {panel.get(), rankPanel.get(), myPosPanel.get(), variantB.get(), nextBtn.get(), restartBtn.get(),
                              upgradeBtn.get(), goSpinLotteryBtn.get(), rankFailed.get()})
        parts::show(part, false);
    parts::show(rankPanel, "CasinoReward", false);
    parts::show(rankLoading, true);
    write(globalRankIdxTxt, "...");
    result = RaceScene::eventResult();
    if (!result) return;
    if (result->casino && league && dayRewards && raceRankIdxTxt) { // a duel brings no points of the season
        league->setActive(false);
        auto* place = raceRankIdxTxt->object()->get<RectTransform>(); // in the middle of the room above the day's rewards
        const float below = dayRewards->object()->get<RectTransform>()->anchoredPosition().y;
        // Half of the sum of the two values: with `below` at 100 and an own height of 40 the place
        // moves to 70.
        place->setAnchoredPosition({place->anchoredPosition().x, (below + place->rect().height) / 2});
    }
    updateEventLevelUI();

    standings = std::make_shared<EventStandings>(result);
    // The answers may come when the window is gone. The Ref is then empty, and the callbacks do
    // nothing.
    const Ref<EventRatingDlg> self = this;
    standings->uploaded = [self] {
        if (self && self->standings->newBest) self->showBestTime(true);
    };
    standings->known = [self] {
        if (self) self->queryRankCompleted();
    };
    initRacePanelData();
    // Only after both callbacks are set, so that an answer that comes at once is heard.
    standings->savePlayerParseData();
    after(1, &EventRatingDlg::reveal);
}

// Called with false at the opening, which shows the earlier best time, and with true once the
// upload has found this race's time to be a new best.
void EventRatingDlg::showBestTime(bool isNew) {
    if (!bestTimeTxt) return;
    bestTimeTxt->text = translate(LanguageTerm::最好时间) + "  " +
                        Tools::convertToMinuteTime(isNew ? result->milliseconds : result->lastBestRacingTime());
    parts::show(bestTimeTxt->object(), "New", isNew);
}

void EventRatingDlg::initRacePanelData() {
    showBestTime(false);
    // A computer's time comes from the race. That of a recorded run is known to the end, however far its car has come.
    PlayerRecord* runs = PlayerRecord::Instance;
    const RaceScene* scene = RaceScene::instance;
    float rival = 0;
    // Three sources in this order: the other player's time, kept in milliseconds, so 83500 becomes
    // 83.5 s; the full time of a recorded run that passed its check; the first computer's car. If
    // there is none, the time stays 0.
    if (!result->opponentIsAI && OnlineState::opponentPlayer)
        rival = static_cast<float>(OnlineState::opponentPlayer->event().time) * 0.001f;
    else if (runs && runs->trackDataVerifyOk)
        rival = runs->totalRunTime;
    else if (!scene->getAICarControl().empty())
        rival = scene->getAICarControl().front()->totalRunTime;
    const auto rows = result->raceDatas(rival);
    // Both clocks start from the time shown, so frame finds a difference of 0 and writes only once
    // the rival has driven on.
    if (runs) runs->totalRunTime = opponentLastRunTime = rival;
    showCar(player1, avatar1_, rows[0]);
    showCar(player2, avatar2_, rows[1]);
    write(raceRankIdxTxt, UiState::getStarRankDetail(result->success ? 1 : 2));
}

void EventRatingDlg::showCar(SceneObject* row, std::string& address, const EventResult::RaceData& data) {
    if (!row) return;
    showPlayerPicture(*this, address, row->get<Image>("Avatar"), data.avatarUrl, data.defAvatar, data.isMe);
    // An empty text leaves the label as it is. "Lab-Rank" is listed with one so that it still gets
    // its colour.
    const std::pair<const char*, std::string> texts[] = {
        {"Lab-Rank", ""}, {"Lab-Player", data.playerName}, {"Lab-Car", data.carName}, {"Lab-Time", data.time}};
    for (const auto& [name, text] : texts)
        if (auto* label = row->get<Text>(name)) {
            if (!text.empty()) label->text = text;
            label->color = data.isMe ? isMeColor : othersColor;
        }
    parts::show(row, "Select", data.isMe);
}

// A beaten opponent drives on behind the result. Another player's time is known already: it stands.
void EventRatingDlg::frame() {
    const PlayerRecord* runs = PlayerRecord::Instance;
    if (!result || !result->success || !result->opponentIsAI || !runs || !rankPanel || !rankPanel->activeSelf()) return;
    // Spares the label small changes: with 83.50 shown, 83.51 is passed over and 83.53 is written.
    if (runs->totalRunTime - opponentLastRunTime <= 0.02f) return;
    opponentLastRunTime = runs->totalRunTime;
    write(player2, "Lab-Time", raceTimeText(opponentLastRunTime));
}

// --- what was won

void EventRatingDlg::reveal() {
    parts::show(panel, true);
    parts::show(rankPanel, true);
    // The two ways differ in what they wait for: the reward stands until the player claims it, the
    // casino's result moves on by the clock.
    result->casino ? revealCasino() : revealReward();
}

void EventRatingDlg::revealReward() {
    if (ratingAnimator) ratingAnimator->play("EventRating_In");
    write(rewardNumTxt, amount(result->totalCoinsNum));
    if (rewardNumTxt) parts::show(rewardNumTxt->object()->parent(), false);
    after(1.5f, &EventRatingDlg::showPayout);
}

void EventRatingDlg::showPayout() {
    // The same test guards both claims, so a result that is paid already gets no offer.
    if (!result->isPayable()) return;
    // Without coins there is nothing to claim or double, but the player still needs a way on:
    // "BtnOn" then takes the place of "BtnNext".
    const bool earned = result->totalCoinsNum > 0;
    if (rewardNumTxt) parts::show(rewardNumTxt->object()->parent(), earned);
    parts::show(variantB, true);
    if (!variantB) return;
    parts::show(variantB, "BtnNext", earned);
    parts::show(variantB, "BtnOn", !earned);
    const auto& twice = RemoteConfigState::event_double_config;
    // Offered only with coins to double, with videos in the game and with the remote config
    // present and switched on. If its Value is 3, the offer first comes at an enterEventCount of
    // 3.
    parts::show(variantB, "Double",
                earned && EconomyState::hasRewardVideos() && twice && twice->enable && LocalDB::enterEventCount >= twice->Value);
    // One button serves two offers: doubled coins, or diamonds on top. diamondVideoState decides
    // which of the labels shows.
    parts::show(variantB, "Double/x2", !result->diamondVideoState);
    parts::show(variantB, "Double/+5Diamond", result->diamondVideoState);
    write(variantB, "Double/+5Diamond/Text", "+" + std::to_string(EventResult::diamonds()));
    write(variantB, "BtnNext/RewardBg/Text", "+" + amount(result->totalCoinsNum));
    // Picks the payout just as the video's callback does, so the button names the sum that is then
    // paid. A change in one place needs the other.
    write(variantB, "Double/RewardBg/Text",
          "+" + amount(result->goldFor(result->diamondVideoState ? Payout::WithDiamonds : Payout::Double)));
}

void EventRatingDlg::revealCasino() {
    if (ratingAnimator) ratingAnimator->play("EventRating_Casino_In");
    if (rewardNumTxt) parts::show(rewardNumTxt->object()->parent(), false);
    after(1.5f, &EventRatingDlg::showCasinoMoney);
    // No claim stands in between, so the button comes by itself, 1.5 s after the money.
    after(3, &EventRatingDlg::showNext);
}

void EventRatingDlg::showCasinoMoney() {
    SceneObject* money = rankPanel ? rankPanel->child("CasinoReward") : nullptr;
    parts::show(money, "Win", result->success);
    parts::show(money, "Lost", !result->success);
    parts::show(money, "Coins", result->casinoType == Goods::GoodsId::Gold);
    parts::show(money, "Diamonds", result->casinoType == Goods::GoodsId::Diamond);
    // The sum itself has no sign; whether it was won or lost is told by the one put before it.
    write(money, "Num", (result->success ? "+" : "-") + amount(result->casinoMoney));
    parts::show(money, true);
    MsgFacade::sendMsg(MsgType::UpdateNums);
}

// --- payout

void EventRatingDlg::pay(Payout how) {
    // Comes first: from here on the result is no longer payable, so a second press or a video that
    // ends late pays nothing more.
    result->pay(how);
    write(rewardNumTxt, amount(how == Payout::WithDiamonds ? EventResult::diamonds() : result->goldFor(how)));
    // This payout brings both kinds, so gems and coins fly, while the text shows just the number
    // of diamonds.
    if (how == Payout::WithDiamonds) flyCoins(true);
    flyCoins(false);
    getRewardOver();
}

void EventRatingDlg::flyCoins(bool diamonds) {
    // Coins fly only if the race earned some. The gems do not depend on that, as they come from
    // the video.
    if (rewardNumTxt && (diamonds || result->totalCoinsNum > 0))
        MsgFacade::sendMsg(MsgType::PlayCoinsAnimation, CoinsAnimationData(diamonds ? fly_type::Gem : fly_type::Coin,
                                                                           rewardNumTxt->object()->position(), 10, {}));
}

void EventRatingDlg::onNormalClaimClick() {
    // CanBack comes here too, so the back key claims the plain sum.
    if (result && result->isPayable()) pay(Payout::Single);
}

void EventRatingDlg::onVarianBDoubleClick() {
    if (!result || !result->isPayable()) return;
    if (!VornSdk::HasRewardAd()) {
        coverFor(2, variantB->child("Double")); // says that there is no video
        return AnalyticsState::TrackEvent_Pim("AD_Video", "EventRaceOver_Rating_Double", "Failed");
    }
    EconomyState::showRewardAd([self = Ref<EventRatingDlg>(this)] {
        // The plain claim stays open while the video runs, so the result has to be asked again
        // when it ends.
        if (!self || !self->result->isPayable()) return; // claimed while the video ran
        // showWheel reads this later in the same window and then does not offer another video.
        EconomyState::watchRewardADSuccess = true;
        self->pay(self->result->diamondVideoState ? Payout::WithDiamonds : Payout::Double);
        AnalyticsState::TrackEvent_Pim("AD_Video", "EventRaceOver_Rating_Double", "Success");
        AnalyticsState::TrackEvent_Firebase("video_raceover_doublecoins");
    });
}

// --- the league

void EventRatingDlg::showLeagueOf(int score) {
    // What the player has in a step is its length less the points still missing. A length of 25
    // with 20 missing gives "05/25" and a bar at 0.2. The length is at least 1, as it divides
    // below.
    const int width = std::max(EventState::getNextEventLevelNeedAllScore(score, true), 1);
    const int have = width - EventState::getNextEventLevelNeedScore(score, true);
    ::showLeague(eventLevelImg, levelTxt, score);
    write(allScoreTxt, fmt::format("{:02}/{:02}", have, width));
    if (scoreBarImg) scoreBarImg->fillAmount = static_cast<float>(have) / static_cast<float>(width);
}

// The step of before the race fills up, then the new one shows.
Task EventRatingDlg::showLeague() {
    // Adds the gain to the score of before the race instead of reading the stored score, which may
    // hold the new points already.
    const int before = result->scoreBefore, now = before + result->addScore;
    showLeagueOf(before);
    if (addScoreTxt) addScoreTxt->object()->setActive(false);
    if (eventLevelImg) eventLevelImg->object()->setActive(false);
    co_await realSeconds(1.1f);
    if (eventLevelImg) eventLevelImg->object()->setActive(true);
    co_await realSeconds(1);
    // Without points the step shown is still the right one, and nothing more has to move.
    if (result->addScore <= 0) co_return;
    if (addScoreTxt) addScoreTxt->object()->setActive(true);
    write(addScoreTxt, "+" + std::to_string(result->addScore));
    const bool newLeague = EventState::getEventLevelType(now) != EventState::getEventLevelType(before);
    // A new league counts as a new level in any case. Within a league the total level decides,
    // counted on beyond the last step.
    const bool newLevel = newLeague || EventState::getEventTotalLevel(now, true) > EventState::getEventTotalLevel(before, true);
    const int width = std::max(EventState::getNextEventLevelNeedAllScore(before, true), 1);
    // Points in the old step with the gain added: a length of 25 with 20 missing and 5 won gives
    // 10, so the bar moves to 0.4. If the step is full it goes to 1, and showLeagueOf sets the
    // rest at the end.
    const float filled = static_cast<float>(width - EventState::getNextEventLevelNeedScore(before, true) + result->addScore);
    if (scoreBarImg)
        tween::to(scoreBarImg.get(), &Image::fillAmount, newLevel ? 1 : std::min(filled / static_cast<float>(width), 1.0f), 0.6f)
            .unscaled();
    co_await realSeconds(1);
    if (newLevel) {
        AudioPlayer::play(nameOf(GameSounds::GameSound::Gameover_levelup));
        if (Animator* glow = newLeague ? glowAnimator : glow_smallAnimator) glow->setBool("state", true);
        co_await realSeconds(0.5f);
    }
    // A tween still at work would write over the fill that showLeagueOf sets next.
    if (scoreBarImg) tween::kill(scoreBarImg);
    showLeagueOf(now);
}

// --- the leaderboard

void EventRatingDlg::getRewardOver() {
    parts::show(variantB, false);
    if (ratingAnimator) ratingAnimator->play("EventRating_Next");
    if (raceRankIdxTxt) raceRankIdxTxt->object()->setActive(false);
    if (globalRankIdxTxt) globalRankIdxTxt->object()->setActive(true);
    parts::show(rankPanel, false);
    parts::show(myPosPanel, true);
    parts::show(rankLoading, !standings->dataDownloaded);
    // Failed means that an answer came without rows. Until one comes, the sign of loading shows
    // instead.
    parts::show(rankFailed, standings->dataDownloaded && standings->rankDataList.empty());
    // If the answer is not there yet, queryRankCompleted does the scrolling, since it finds
    // myPosPanel active from now on.
    if (standings->dataDownloaded) scrollToPlayerPos();
    after(1.5f, &EventRatingDlg::showNext);
    MsgFacade::sendMsg(MsgType::UpdateNums);
}

void EventRatingDlg::queryRankCompleted() {
    parts::show(rankLoading, false);
    const auto& rows = standings->rankDataList;
    parts::show(rankFailed, rows.empty());
    // Has to be set before scrollToPlayerPos, whose RefillCells builds the rows from this count.
    if (verticalScroll) verticalScroll->totalCount = static_cast<int>(rows.size());
    // Does nothing while the button is still hidden; showNext asks dataDownloaded for itself when
    // it brings the button out.
    unlockNext();
    // While the payout is still in view the list stays untouched, and getRewardOver scrolls it
    // later.
    if (myPosPanel && myPosPanel->activeSelf()) scrollToPlayerPos();
    const int points = standings->downloadTimeOut ? 0 : result->addScore;
    write(scoreIncreaseTxt, (points > 0 ? "+" : "") + std::to_string(points));
    // A negative index stands for no rank, while 0 is written like any other number.
    write(globalRankIdxTxt, standings->myRankIdx >= 0 ? std::to_string(standings->myRankIdx) : "--");
}

void EventRatingDlg::scrollToPlayerPos() {
    const int rows = static_cast<int>(standings->rankDataList.size());
    // Without rows it leaves before scrollOver is set, so a later call with rows still gets its
    // turn.
    if (scrollOver || rows == 0 || !verticalScroll) return;
    scrollOver = true;
    verticalScroll->RefillCells();
    const int me = standings->myselfItemIdx;
    // 1 is the top of the list and 0 its end: of 21 rows, row 0 gives 1, row 5 gives 0.75 and row
    // 20 gives 0. A single row would divide by zero.
    if (rows > 1 && me >= 0)
        verticalScroll->setVerticalNormalizedPosition(1 - static_cast<float>(me) / static_cast<float>(rows - 1));
    // The window is handed over as an argument, not captured: a coroutine keeps its parameters,
    // but the captures would die with the lambda at its first wait.
    run([](EventRatingDlg* self) -> Task {
        co_await realSeconds(0.1f);
        // The list is made visible here only if no flight starts. Otherwise animateRank does it
        // after its own delay.
        if (!self->showRankAnimation(1.1f) && self->rankListCanvasGroup) self->rankListCanvasGroup->alpha = 1;
    }(this));
}

bool EventRatingDlg::showRankAnimation(float delayTime) {
    constexpr int fewRows = 6; // all in view
    const int before = LocalDB::getEventRank(result->rankKey), now = standings->myRankIdx;
    if (before == now || static_cast<int>(standings->rankDataList.size()) <= fewRows) return false;
    // Stored before the parts are checked, so a change of rank is used up even if it cannot be
    // shown, and is not played again in a later window.
    LocalDB::updateEventRank(result->rankKey, now);
    // A larger number is a worse rank: from 10 to 14 the row has fallen and comes in from the
    // upper mark, from 14 to 10 it rises from the lower one.
    const SceneObject* start = before < now ? upRankItemTrans : downRankItemTrans;
    if (!start || !myselfItem || !rankChangeAnimationItem) return false;
    run(animateRank(delayTime, start->position().y, myselfItem->position().y));
    return true;
}

// The row leaves the list, and its copy flies to the place.
Task EventRatingDlg::animateRank(float delayTime, float from, float to) {
    // Scaled to nothing and not switched off, as its LayoutElement is still used for the flight
    // below.
    myselfItem->setLocalScale(Vec3(0));
    // The start and the end of the flight are heights taken before it, so the list must not be
    // moved under it. Scrolling is given back at the end.
    verticalScroll->vertical = false;
    verticalScroll->StopMovement();
    const Ref<SceneObject> copy = rankChangeAnimationItem->object();
    copy->setActive(true);
    copy->setPosition({copy->position().x, from, copy->position().z});
    if (auto* row = copy->get<RatePosItem>()) row->updateData(standings->myselfItemIdx);
    co_await realSeconds(delayTime);
    if (rankListCanvasGroup) rankListCanvasGroup->alpha = 1;
    verticalScroll->StopMovement();
    // Asked again because the row may have gone during the wait; the flight then gets no space to
    // work with.
    auto* space = myselfItem ? myselfItem->get<LayoutElement>() : nullptr;
    rankChangeAnimationItem->showAnimation(from, to, space, space ? space->preferredSize.y : 0, 0.8f);
    // As long as the flight itself, so that the real row comes back when its copy has arrived.
    co_await realSeconds(0.8f);
    if (myselfItem) myselfItem->setLocalScale(Vec3(1));
    verticalScroll->vertical = true;
}

// --- the way on

void EventRatingDlg::showNext() {
    auto* button = nextBtn ? nextBtn->get<Button>() : nullptr;
    if (!button) return;
    // The button shows at once but stays locked, so that the player sees the way on while the
    // leaderboard is awaited.
    button->interactable = false;
    nextBtn->setActive(true);
    // With the answer in hand nothing is left to wait for. Otherwise the button opens with the
    // answer or after kLongestWait, whichever is first.
    if (standings->dataDownloaded)
        unlockNext();
    else
        after(kLongestWait, &EventRatingDlg::unlockNext);
}

// The other ways come with it, not before: a hasty Enter would take one of them.
void EventRatingDlg::unlockNext() {
    auto* button = nextBtn ? nextBtn->get<Button>() : nullptr;
    // Both the timer and the answer lead here. The first opens the button, and the second finds it
    // open and leaves the other buttons alone.
    if (!button || !nextBtn->isActive() || button->interactable) return;
    button->interactable = true;
    // Another try needs a lost race of the season and a season that still runs. rankKey carries
    // the tag the race was driven under, and it may differ if the season has changed since.
    parts::show(restartBtn, !result->success && !result->casino && RaceDeeds::canRaceAgain() &&
                                EventState::eventBattlePassTimeIsLegal() && result->rankKey == EventState::seasonTag());
    parts::show(upgradeBtn, !result->success && !RaceState::testDriveFlag && RaceDeeds::canUpgrade() && GameUI::instance &&
                                GameUI::instance->upgradeCarDlg);
    if (!result->casino) showWheel();
}

void EventRatingDlg::showWheel() {
    // Not after a video in this race, and only when the remote config and the game's window for it
    // are both there.
    parts::show(goSpinLotteryBtn, !EconomyState::watchRewardADSuccess && RemoteConfigState::spin_lottery_config &&
                                      EconomyState::hasRewardVideos() && GameUI::instance && GameUI::instance->spinLotteryDlg);
}

void EventRatingDlg::uploadStatisticsData() const {
    const int score = OnlineState::myselfPlayer ? OnlineState::myselfPlayer->curEventScore() : 1;
    // With false the level is not counted beyond the last step, unlike on the league panel, which
    // goes on.
    UserDataStatisticsManager::Instance().UploadSingleStatistics(StatisticsDataType::EventLevel,
                                                                 EventState::getEventTotalLevel(score, false), {});
}

void EventRatingDlg::leave() {
    const char* from = result->casino ? "Casino_Rating_Next" : "PvP_Rating_Next";
    // Goes first, so that neither a second press nor the back key can leave twice: CanBack asks
    // whether it is active.
    parts::show(nextBtn, false);
    uploadStatisticsData();
    hide({});
    LocalDB::requestTimeServer(0);
    constexpr float worn = 70;
    // From a wear of 70 on, 70 included, the maintenance window comes instead of gameSettle.
    if (LocalDB::getCarReducedMaintainNum(GarageState::getCurCarName()) >= worn)
        return MsgFacade::sendMsg(MsgType::ShowMaintainDlg);
    if (GameUI::instance) GameUI::instance->gameSettle(from, false);
}

void EventRatingDlg::onClick(SceneObject* pressed) {
    if (!result) return;
    const std::string& name = pressed->name;
    if (name == "BtnNext")
        leave();
    else if (name == "BtnRestart") {
        if (result->casino) return; // the stake was for one race
        hide({});
        MsgFacade::sendMsg(MsgType::RestartGame);
    } else if (name == "UpgradeBtn") {
        hide({});
        MsgFacade::sendMsg(MsgType::ShowUpgradeCar);
        AnalyticsState::TrackEvent_Pim("Upgrade", "Game", "ClickEnter");
    } else if (name == "GoSpinLottery") {
        // The wheel needs a video as well. Without one the button is covered for a second and the
        // window stays.
        if (VornSdk::HasRewardAd())
            MsgFacade::sendMsg(MsgType::ShowSpinLotteryDlg);
        else
            coverFor(1, goSpinLotteryBtn);
    }
}

void EventRatingDlg::handleMsg(MsgType msgId, const MsgBody&, const Action&, const Action&) {
    if (msgId == MsgType::HideSpinLotteryBtn) parts::show(goSpinLotteryBtn, false);
}

bool EventRatingDlg::CanBack() {
    auto* next = nextBtn ? nextBtn->get<Button>() : nullptr;
    // A tip lying above takes the key first, and nothing beneath it may react to the same press.
    if (TipManager::instance && TipManager::instance->onBack()) return false;
    // The key does what the button in view would do: claim the plain sum first, then leave. While
    // the way on is locked it does nothing, and the answer is false in every case.
    if (variantB && variantB->isActive())
        onNormalClaimClick();
    else if (next && nextBtn->isActive() && next->interactable)
        leave();
    return false;
}
