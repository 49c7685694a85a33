/*
 * Runs a betting duel against a found opponent and hands it over to a race. show() prepares duel
 * and reMatch() begins the search; frame() then advances both, and showDuel() redraws the window
 * whenever the duel's move count has changed. The stage of duel decides what follows: a turn, a
 * notice, an escape or the race. The ways out lead through hide(), which stops the search and
 * clears the opponent, so startRacing() saves what it needs before calling it.
 */
#include "events/hall/UIEventCasino.h"

#include <utility>

#include "core/AudioPlayer.h"
#include "core/GameSounds.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/XUser.h"
#include "core/config/RemoteConfig.h"
#include "core/helpers/Amount.h"
#include "core/services/Analytics.h"
#include "economy/EconomyState.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "events/CasinoStake.h"
#include "events/EventCar.h"
#include "events/EventState.h"
#include "events/duels/UIEventBattle.h"
#include "events/duels/UIEventPlayerInfo.h"
#include "garage/GarageState.h"
#include "garage/showroom/CarRenderHelper.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "online/PlayerPicture.h"
#include "race/RaceState.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(UIEventCasino);

using Stage = CasinoDuel::Stage;

void UIEventCasino::describe(Describe& d) {
    using C = UIEventCasino;
    BaseUI::describe(d);
    d.field("myInfo", &C::myInfo)
        .field("opponentInfo", &C::opponentInfo)
        .field("myCarRenderHelper", &C::myCarRenderHelper)
        .field("opponentRenderHelper", &C::opponentRenderHelper)
        .field("opponentMask", &C::opponentMask)
        .field("rules", &C::rules)
        .field("showDetail", &C::showDetail)
        .field("betPanel", &C::betPanel)
        .field("betPanelAnimator", &C::betPanelAnimator)
        .field("betTipsPanel", &C::betTipsPanel)
        .field("countDownPanel", &C::countDownPanel)
        .field("playerArrow", &C::playerArrow)
        .field("opponentArrow", &C::opponentArrow)
        .field("countdownText", &C::countdownText)
        .field("countdownFillImage", &C::countdownFillImage)
        .field("tipsPanel", &C::tipsPanel)
        .field("tips2Panel", &C::tips2Panel)
        .handler("onClick", &C::onClick);
}

static void report(const char* what) { AnalyticsState::TrackEvent_Pim("event", "event_Casino", what); }

// --- opening and closing

void UIEventCasino::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    if (AudioPlayer* player = AudioPlayer::Instance()) player->playMusic(std::string(nameOf(GameSounds::GarageMusic::casino)));
    EventState::curCasinoIdx = rng::range(0, static_cast<int>(EventState::casinoMatchList.size()));
    EventState::eventType = EventState::EventType::Casino;
    // The window can be opened again after an earlier duel, so the flags of that one must go: a
    // leftover startGame would keep the next race from starting, and a leftover canBack would let
    // the player out without a question.
    startGame = canBack = confirmedExit_ = false;
    hideCasinoTips();
    parts::show(tips2Panel, false);
    showMyself();

    // The base stake and the player's strength are put into duel before reMatch starts a round
    // with it. A later rematch does not read them from the configuration or the car again.
    duel.baseGold = RemoteConfigState::event_casino_base_gold_config;
    duel.playerPower = XUser::instance->GetCarData(LocalDB::curCarIdx).Performance();
    reMatch();
}

void UIEventCasino::hide(const Action& hideCompleteEvent) {
    // Taken before BaseUI::hide, which may change this state. It makes the cleanup below run once
    // per opening, however often hide is called.
    const bool wasOpen = isShow && !isHiding();
    BaseUI::hide(hideCompleteEvent);
    if (!wasOpen) return;
    search.stop();
    // Tells the duel whether the player agreed to leave. The flag is set only by the exit buttons,
    // so closing for a race or for a lost connection passes false.
    duel.leave(confirmedExit_);
    notice_.kill();
    EventState::eventType = EventState::EventType::None;
    forgetOpponent();
    MsgFacade::sendMsg(MsgType::UpdateNums);
}

void UIEventCasino::onBack() {
    if (canBack) hide({});
}

// The result is false in every case, because this method closes the window itself through onBack.
// An open question is answered first: after an escape, back counts as the exit button, otherwise
// it just closes the question. With no question open the player is asked to confirm, except in the
// stage Called, where back does nothing.
bool UIEventCasino::CanBack() {
    if (canBack)
        onBack();
    else if (tipsPanel && tipsPanel->activeSelf())
        duel.stage == Stage::Escaped ? onClick(tipsPanel->child("Bg/Content/OpponentGo/OpponentGoExitBtn")) : hideCasinoTips();
    else if (duel.stage != Stage::Called)
        setCasinoTips(CasinoTipType::ExitConfirm);
    return false;
}

void UIEventCasino::noNetBack() {
    CasinoStake::giveBack(); // also that of a race that was about to begin
    // onBack ignores the call unless canBack is set, so the window would stay open without this
    // line.
    canBack = true;
    onBack();
    if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UITip::ServerCrash);
}

// --- the opponent

void UIEventCasino::reMatch() {
    duel.initBet();
    // The old opponent must be gone before the search answers, since checkChallengePlayerList
    // ignores a list while an opponent is still set.
    forgetOpponent();
    refreshChallengePlayer();
}

void UIEventCasino::refreshChallengePlayer() {
    UIEventBattle::checkMyCountryCode();
    // The answers may arrive after the window has been destroyed, so the callbacks hold a Ref and
    // test it instead of capturing this.
    Ref<UIEventCasino> self = this;
    search.begin(
        duel.opponentStartScore, duel.opponentEndScore,
        [self] {
            if (self) self->showMyself();
        },
        [self](const CasinoSearch::List& found) {
            if (self) self->checkChallengePlayerList(found);
        });
}

void UIEventCasino::checkChallengePlayerList(const CasinoSearch::List& found) {
    // Only the first usable list counts; a later one must not replace an opponent the duel already
    // runs against. If nobody can be chosen, the stake is given back and the window closes.
    if (opponentEventPlayer) return;
    opponentEventPlayer = CasinoSearch::choose(found, duel.opponentPlayerType);
    if (!opponentEventPlayer) return noNetBack();
    showOpponent();
    duel.findOpponentSuccess(opponentEventPlayer->event().performance());
    AudioPlayer::play("Gambling_start");
}

void UIEventCasino::forgetOpponent() {
    opponentEventPlayer = nullptr;
    if (opponentInfo) opponentInfo->reset();
    parts::show(opponentMask, true);
    if (opponentRenderHelper) {
        opponentRenderHelper->setState(false);
        opponentRenderHelper->object()->setActive(false);
    }
}

void UIEventCasino::showOpponent() {
    // Expects opponentEventPlayer to be set; the only caller has checked it just before.
    const ParsePlayer& player = *opponentEventPlayer;
    const ZubUserTable& user = player.user();
    const ZubEventTable& run = player.event();
    const int car = GarageState::getCarIdxByName(run.carName, 0);
    if (opponentInfo) {
        opponentInfo->updatePlayerUserInfo(user.name, user.avatarUrl, user.defAvatar, user.brandIdx,
                                           maths::truncToInt(run.performance()), user.battlePassVip, user.subscribed);
        opponentInfo->updatePlayerEventInfo(player.curEventScore(), run.carName, run.accLv, run.nosSpdLv, run.topSpdLv,
                                            run.handleLv, player.isRevenge, run.realCarName);
    }
    parts::show(opponentMask, false);
    if (!opponentRenderHelper) return;
    opponentRenderHelper->object()->setActive(true);
    opponentRenderHelper->renderingCar(car, eventParts(player));
    opponentCarDebut();
}
// Uses opponentRenderHelper unchecked, so call it only after a test such as the one in
// showOpponent.
void UIEventCasino::opponentCarDebut() { opponentRenderHelper->driveIn(); }

void UIEventCasino::showMyself() {
    const auto& me = OnlineState::myselfPlayer;
    if (myInfo) {
        // The own player may not be there yet; the score is then shown as 0.
        const int score = me ? me->curEventScore() : 0;
        myInfo->updatePlayerUserInfo(OnlineState::getPlayerName(), ownPictureAddress(), LocalDB::defAvatarIdx, LocalDB::brandIdx,
                                     score, true, true);
        myInfo->updateMyCarProperty(GarageState::getCurCarName());
        parts::write(myInfo->scoreTxt, amount(score));
    }
    if (!myCarRenderHelper) return;
    myCarRenderHelper->object()->setActive(true);
    myCarRenderHelper->renderPlayersCar(LocalDB::curCarIdx);
}

// --- the duel

void UIEventCasino::frame() {
    if (!isShow || isHiding()) return;
    search.step(Clock::delta());
    // Only the stage Called stops for an open question. In the other stages the countdown runs on
    // behind it, so a turn can end while the player is still deciding.
    if (duel.stage == Stage::Called && tipsPanel && tipsPanel->activeSelf()) return; // the race waits for the player's answer
    const auto tick = duel.step(Clock::delta());
    if (tick != CasinoDuel::Tick::None) AudioPlayer::play(tick == CasinoDuel::Tick::Soft ? "countdown1" : "countdown2");
    if (countdownFillImage) countdownFillImage->fillAmount = duel.timer / CasinoDuel::countdownTime;
    // The cast cuts the fraction off: with 2.9 seconds left the text says 2, while the ring still
    // shows the exact share.
    parts::write(countdownText, std::to_string(static_cast<int>(duel.timer)));
    // The new count is stored before showDuel runs, so each change is drawn once, and several
    // moves within one frame are drawn together. A change in duel that does not alter moves stays
    // unseen here, including a new stage.
    if (duel.moves != std::exchange(shownMoves_, duel.moves)) showDuel();
}

void UIEventCasino::showDuel() {
    showTurn();
    parts::show(showDetail, duel.allBetMoney > 0);
    parts::show(rules, duel.allBetMoney == 0);
    if (auto* stake = rules ? rules->get<Text>("1/Text") : nullptr) stake->setParameter("VALUE", amount(duel.baseGold));
    parts::write(showDetail, "Coins/Num", amount(duel.allBetMoney));
    parts::write(showDetail, "MyBet/Num", amount(duel.playerBetMoney));
    parts::write(showDetail, "OpponentBet/Num", amount(duel.opponentBetMoney));
    parts::write(showDetail, "PlayerMoney/Coins/Num", amount(LocalDB::gold));
    parts::write(tipsPanel, "Bg/Content/ExitConfirm/CasinoNum/Coins/Num", amount(duel.playerBetMoney));
    // Comes after the amounts are written, because some stages close the window or drop the
    // opponent. Idle is also the stage while the search is still running, which the missing
    // opponent tells apart from a player without gold.
    switch (duel.stage) {
    case Stage::Idle: // no gold left for the first stake
        if (!opponentEventPlayer) return;
        // With no stake possible there is nothing to confirm, so the next back press closes the
        // window at once.
        canBack = true;
        return setCasinoTips(CasinoTipType::Nomoney);
    case Stage::Escaped:
        forgetOpponent();
        return setCasinoTips(CasinoTipType::OpponentEscape);
    case Stage::Race:
        return startRacing();
    default:
        return;
    }
}

void UIEventCasino::showAmount(const char* button, int gold) {
    if (betPanel) parts::write(betPanel->child(button), "RightBg/Num", amount(gold));
}

void UIEventCasino::showTurn() {
    const bool mine = duel.stage == Stage::PlayerTurn, theirs = duel.stage == Stage::OpponentTurn;
    // The animator's states are 1 for the player's turn, 2 for the opponent's and 0 for neither.
    if (betPanelAnimator) betPanelAnimator->setInteger("state", mine ? 1 : theirs ? 2 : 0);
    parts::show(countDownPanel, duel.isCountdown());
    parts::show(playerArrow, "Open", mine);
    parts::show(opponentArrow, "Open", theirs);
    parts::show(betTipsPanel, mine || theirs);
    parts::show(betTipsPanel, "Bg/PlayerBetting", mine);
    parts::show(betTipsPanel, "Bg/AIBetting", theirs);
    if (!betPanel) return;
    betPanel->setActive(mine || theirs);
    parts::show(betPanel, "BetBtn", !(mine && duel.playerBetOver));
    showAmount("BetBtn", duel.betMoney());
    showAmount("RaceBtn", duel.callMoney());
    // Gold equal to the bet already counts as too little: with a bet of 500, a player with 500
    // sees the notice and one with 501 does not. Whether the button can be pressed is decided
    // separately by canBet().
    const bool poor = LocalDB::gold <= static_cast<float>(duel.betMoney());
    parts::show(betPanel, "BetBtn/Nomoney", mine && poor);
    parts::show(betPanel, "BetBtn/OpponentNomoey", mine && duel.opponentHaveNoEnoughMoney);
    if (auto* raise = betPanel->get<Button>("BetBtn")) raise->interactable = duel.canBet();
    auto* race = betPanel->get<Button>("RaceBtn");
    if (!race) return;
    race->interactable = mine;
}

void UIEventCasino::startRacing() {
    // A copy of its own, because hide() clears opponentEventPlayer through forgetOpponent, and the
    // race still needs the opponent afterwards.
    const Opponent opponent = opponentEventPlayer;
    if (startGame || !opponent) return;
    // An opponent who is not an AI drives from a recorded track. Without that file there is
    // nothing to race against, so the stake goes back and the window closes.
    if (!EventState::eventCasinoRacerIsAI && opponent->event().trackFile.empty()) return noNetBack();
    startGame = true;
    // The sums are copied while the duel is still open, before hide() makes it leave.
    EventState::CasinoInfo bets{EconomyState::GoodsId::Gold, duel.allBetMoney, duel.playerBetMoney};
    hide({}); // the stake stays placed until the race begins
    EventState::casinoInfo = std::make_shared<EventState::CasinoInfo>(bets);
    OnlineState::opponentPlayer = opponent;
    // Has to follow hide(), which sets the event type to None.
    EventState::eventType = EventState::EventType::Casino;
    RaceState::eventRacing = true;
    RaceState::gameType = RaceState::GameType::Normal;
    MsgFacade::sendMsg(MsgType::StartRace);
    // This flag is read right after sending, so it tells whether the race is really loading. If
    // not, everything set above for the race is undone and the stake is returned, as the window
    // with the duel is already closed.
    if (UiState::loadingGameScene) return;
    // The garage has refused, and said why.
    RaceState::eventRacing = false;
    EventState::eventType = EventState::EventType::None;
    EventState::casinoInfo.reset();
    CasinoStake::giveBack();
    MsgFacade::sendMsg(MsgType::UpdateNums);
}

// --- questions and notices

void UIEventCasino::setCasinoTips(CasinoTipType type) {
    // There are two kinds of message. The exit question and the opponent's escape stay in
    // tipsPanel until a button answers them; the shortages of gold appear in tips2Panel and vanish
    // by themselves.
    const bool exit = type == CasinoTipType::ExitConfirm;
    if (exit || type == CasinoTipType::OpponentEscape) {
        parts::show(tipsPanel, true);
        parts::show(tipsPanel, "Bg/Content/ExitConfirm", exit);
        parts::show(tipsPanel, "Bg/Content/OpponentGo", !exit);
        SceneObject* content = tipsPanel ? tipsPanel->child(exit ? "Bg/Content/ExitConfirm" : "Bg/Content/OpponentGo") : nullptr;
        parts::write(content, "CasinoNum/Coins/Num", amount(exit ? duel.playerBetMoney : duel.escapeMoney));
        return;
    }
    parts::show(tips2Panel, true);
    parts::show(tips2Panel, "Bg/Nomoney", type == CasinoTipType::Nomoney);
    parts::show(tips2Panel, "Bg/OpponentNomoey", type == CasinoTipType::OpponentNomoey);
    // Ends the timer of an earlier notice, which would otherwise hide this one too soon. A second
    // notice one second after the first thus stays until 2.8 seconds, not 1.8.
    notice_.kill();
    notice_ = tween::timer(this, 1.8f, [this] { parts::show(tips2Panel, false); });
}

void UIEventCasino::hideCasinoTips() { parts::show(tipsPanel, false); }

void UIEventCasino::onClick(SceneObject* go) {
    // CanBack passes in a child it has looked up by path, which may be missing.
    if (!go) return;
    const std::string& name = go->name;
    if (name == "BetBtn") {
        report("Bet");
        if (!duel.playerBet()) setCasinoTips(CasinoTipType::Nomoney);
    } else if (name == "StartBetBtn")
        duel.betStart();
    else if (name == "RaceBtn") {
        report("Race");
        duel.playerStartGame();
    } else if (name == "ExitBtn")
        CanBack();
    else if (name == "ExitConfirmStayBtn")
        hideCasinoTips();
    else if (name == "ExitConfirmExitBtn" || name == "OpponentGoExitBtn") {
        if (name == "ExitConfirmExitBtn") report("Exit");
        hideCasinoTips();
        // Both flags must be set before onBack: canBack lets it close the window, and
        // confirmedExit_ reaches duel.leave through hide().
        canBack = confirmedExit_ = true;
        onBack();
    } else if (name == "OpponentGoRematchBtn") {
        report("Rematch");
        hideCasinoTips();
        reMatch();
    }
}
