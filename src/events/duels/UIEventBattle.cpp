/*
 * Runs the screen where the player picks an opponent and a car for an event race. show() clears
 * the old state, opens the challenge tab, shows the player and asks for opponents; a chosen
 * opponent then arrives in two steps, first the user data for the card, then the event data for
 * car and figures, which also enables the buttons. opponentUserPlayer links the two steps, so
 * event data for anybody else is dropped. Opponent lists can outlast a hide() within one season,
 * while the selection is cleared each time the screen opens or closes.
 */
#include "events/duels/UIEventBattle.h"

#include <fmt/format.h>

#include "core/AudioPlayer.h"
#include "core/GameSounds.h"
#include "core/LocalDB.h"
#include "core/config/CarCatalogue.h"
#include "economy/ShopOffers.h"
#include "engine/Describe.h"
#include "engine/ui/Ui.h"
#include "events/EventCar.h"
#include "events/EventState.h"
#include "events/duels/UIEventPlayerInfo.h"
#include "events/duels/UIEventPlayerItem.h"
#include "garage/GarageState.h"
#include "garage/showroom/CarRenderHelper.h"
#include "garage/windows/TopBar.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "online/PlayerPicture.h"
#include "race/RaceState.h"
#include "ui/CoinsAnimation.h"
#include "ui/Parts.h"
#include "ui/UIProgressBar.h"

REGISTER_COMPONENT(UIEventBattle);

void UIEventBattle::PosAngleSet::describe(Describe& d) { d.field("pos", &PosAngleSet::pos).field("angle", &PosAngleSet::angle); }

void UIEventBattle::describe(Describe& d) {
    using U = UIEventBattle;
    BaseUI::describe(d);
    d.field("myInfo", &U::myInfo)
        .field("opponentInfo", &U::opponentInfo)
        .field("myCarRenderHelper", &U::myCarRenderHelper)
        .field("opponentRenderHelper", &U::opponentRenderHelper)
        .field("challengePanel", &U::challengePanel)
        .field("revengePanel", &U::revengePanel)
        .field("challengeToggleBtn", &U::challengeToggleBtn)
        .field("revengeToggleBtn", &U::revengeToggleBtn)
        .field("refreshBtn", &U::refreshBtn)
        .field("rankBtn", &U::rankBtn)
        .field("racingBtn", &U::racingBtn)
        .field("userDataWaitMask", &U::userDataWaitMask)
        .field("eventDataWaitMask", &U::eventDataWaitMask)
        .field("noDataTip", &U::noDataTip)
        .field("revengeTip", &U::revengeTip)
        .field("challengePlayerItem", &U::challengePlayerItem)
        .field("revengePlayerItem", &U::revengePlayerItem)
        .field("leftArrow", &U::leftArrow)
        .field("rightArrow", &U::rightArrow)
        .field("carLockPanel", &U::carLockPanel)
        .field("downloadCarBtn", &U::downloadCarBtn)
        .field("battlePassBtn", &U::battlePassBtn)
        .field("videoGiftBtn", &U::videoGiftBtn)
        .field("snowBallStoreBtn", &U::snowBallStoreBtn)
        .field("battlePassBar", &U::battlePassBar)
        .field("figureTrans", &U::figureTrans)
        .field("btnPlayTxtObj", &U::btnPlayTxtObj)
        .field("btnGotoTxtObj", &U::btnGotoTxtObj)
        .field("btnUnlockTxtObj", &U::btnUnlockTxtObj)
        .field("btnMaintainTxtObj", &U::btnMaintainTxtObj)
        .field("btnMaintainingTxtObj", &U::btnMaintainingTxtObj)
        .field("btnDailyTxtObj", &U::btnDailyTxtObj)
        .handler("onChallengeToggleChange", &U::onChallengeToggleChange)
        .handler("onRevengeToggleChange", &U::onRevengeToggleChange)
        .handler("onBuyCar", &U::onBuyCar)
        .handler("startRacing", &U::startRacing)
        .handler("commonClick", &U::commonClick)
        .handler("onClick", &U::onClick);
}

// --- coming and going

void UIEventBattle::created() {
    // Paired with removeMediator() in destroyed(), so that messages stop before this object is
    // gone.
    MsgFacade::registorMediator(this);
    if (battlePassBar) battlePassBar->setMaxValue(1);
}
void UIEventBattle::destroyed() { MsgFacade::removeMediator(this); }

void UIEventBattle::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    destroyOpponentCar();
    EventState::eventType = EventState::EventType::BattlePassEvent;
    // Has to come before the tab and the player's card are set up, since it hides both tabs and
    // may reset myInfo.
    resetData();
    if (racingBtn) Focus::main(racingBtn->object());              // the keys wait there until there is whom to race
    // Read ahead of the guide calls below, so a change they make to the flag does not start the
    // battle pass guide in this same show().
    const bool knowsRanks = !LocalDB::eventLeaderboardGuideState; // one lesson at a time
    // Set without notice because the steps that go with the tab, showTab() and
    // checkChallengeData(), are called here directly.
    if (challengeToggleBtn) challengeToggleBtn->setIsOnWithoutNotify(true);
    showTab(challengePanel, true);
    showMyself();
    initMyCarList();
    if (LocalDB::countryCode == "NONE") LocalDB::checkCountryCode();
    updateVideoGiftState();
    checkChallengeData(false);
    run(markRevenge());

    initGuideUI();
    animateFigure();
    EventState::setBattlePassGuide();
    initBattlepassBtnUI();
    if (TopBar* bar = TopBar::instance) bar->SetTopBarKeyState(false);
    if (AudioPlayer* player = AudioPlayer::Instance()) player->playMusic(std::string(nameOf(GameSounds::GarageMusic::pvp)));
    // A battle pass guide that starts takes the screen for itself, and the level-up display is
    // left out this time.
    if (knowsRanks && runBattlePassGuide()) return;
    initBattlePassLevelUpState();
    showLevelUp();
}

void UIEventBattle::hide(const Action& hideCompleteEvent) {
    BaseUI::hide(hideCompleteEvent);
    // Keeps the opponent lists when they belong to the current season, so the next show() can find
    // them still there.
    resetData();
    destroyOpponentCar();
    if (figureTrans)
        for (const char* figure : {"In", "Idle"}) parts::show(figureTrans, figure, false);
    for (CarRenderHelper* car : {myCarRenderHelper.get(), opponentRenderHelper.get()})
        if (car) car->setState(false);
}

void UIEventBattle::Occupied(const std::string& name) {
    BaseUI::Occupied(name);
    object()->setActive(false);
}
void UIEventBattle::ReleaseOccupied() {
    // Read before the base call, which may clear it. Only a screen that was really covered has to
    // be woken and filled again.
    const bool wasCovered = isOccupied;
    BaseUI::ReleaseOccupied();
    if (!wasCovered) return; // a tip or pop-up that leaves the screen as it is
    object()->setActive(true);
    carChanging = false; // its timer ended with the cover
    EventState::eventType = EventState::EventType::BattlePassEvent;
    if (challengeToggleBtn) challengeToggleBtn->setIsOn(true);
    initMyCarList();
    // A running challengeTimeOutTask means a check is already under way, so no second one is
    // started on top of it.
    if (!challengeTimeOutTask.isRunning()) checkChallengeData(false);
}

void UIEventBattle::handleMsg(MsgType msgId, const MsgBody&, const Action&, const Action&) {
    // A screen that is not active can ignore the download, since both show() and ReleaseOccupied()
    // go through initMyCarList() when it comes back.
    if (msgId == MsgType::CarRangeABDownloadComplete && object()->isActive()) updateMyCar(curCarListIdx, false, true);
}

// The opponents of an earlier season are gone with it.
void UIEventBattle::resetData() {
    // The lists stay only if both conditions hold: curLoadedEventIdx is 1 and the season tag is
    // the one they were loaded under. After a reset the index is -1, so the next call resets again
    // unless a load has set it.
    if (curLoadedEventIdx != 1 || loadedSeason_ != EventState::seasonTag()) resetLoadDataFlag();
    challengeTimeOutTask.stop();
    revengeTimeOutTask.stop();
    curMaxRevengeItemIdx = -1;
    carChanging = false;
    // Without notice, or clearing the tabs would run their change handlers in the middle of the
    // reset.
    for (Toggle* tab : {revengeToggleBtn.get(), challengeToggleBtn.get()})
        if (tab) tab->setIsOnWithoutNotify(false);
    // Forgetting the selection also lets the same opponent be chosen again:
    // updateSelectPlayerUserInfo() returns early for the one it already holds.
    opponentUserPlayer = opponentEventPlayer = nullptr;
    showTab(challengePanel, false);
    showTab(revengePanel, false);
    for (SceneObject* part : {noDataTip.get(), revengeTip.get(), snowBallStoreBtn.get()}) parts::show(part, false);
}

void UIEventBattle::resetLoadDataFlag() {
    curLoadedEventIdx = -1;
    challengePlayerList.clear();
    revengePlayerList.clear();
    // This empties the player's own card too, so showMyself() has to run afterwards wherever the
    // screen stays open.
    for (UIEventPlayerInfo* card : {myInfo.get(), opponentInfo.get()})
        if (card) card->reset();
    destroyOpponentCar();
    for (const auto* items : {&challengePlayerItem, &revengePlayerItem})
        for (UIEventPlayerItem* item : *items)
            if (item) item->hide({});
}

void UIEventBattle::showTab(SceneObject* panel, bool state) {
    parts::show(panel, state);
    // "CarPark" hangs two levels above the panel, so both ancestors are checked before it is
    // switched along with the tab.
    if (panel && panel->parent() && panel->parent()->parent()) parts::show(panel->parent()->parent(), "CarPark", state);
}

void UIEventBattle::updateEventBtnState(bool state) {
    // The casts give toggles and buttons one common type, which the list in braces needs.
    for (Selectable* control : {static_cast<Selectable*>(challengeToggleBtn.get()),
                                static_cast<Selectable*>(revengeToggleBtn.get()), static_cast<Selectable*>(refreshBtn.get()),
                                static_cast<Selectable*>(rankBtn.get()), static_cast<Selectable*>(racingBtn.get())})
        if (control) control->interactable = state;
}

// --- the two drivers

void UIEventBattle::showMyself() {
    if (!myInfo) return;
    myInfo->updatePlayerUserInfo(OnlineState::getPlayerName(), ownPictureAddress(), LocalDB::defAvatarIdx, LocalDB::brandIdx,
                                 EventState::seasonScore(), true, true);
}

// Somebody with the player's own name gets another one, and a look of his own.
static void makeUpName(ParsePlayer& player) {
    // The two draws add up to a number from 67 (1 + 66) to at most 1888887 (999999 + 888888).
    const int most = rng::range(66, 6666);
    player.userTable->name = "Player" + std::to_string(rng::range(1, 999999) + rng::range(most, 888888));
    player.userTable->avatarUrl.clear();
    // generateOpponentCar() reads this mark and gives the car a random colour as well.
    player.isChangeName = true;
}

void UIEventBattle::updateSelectPlayerUserInfo(const Opponent& player) {
    // Choosing the current opponent again changes nothing, so his card is not reset and keeps the
    // event figures it may already show.
    if (!player || player == opponentUserPlayer) return;
    opponentUserPlayer = player;
    // The name is replaced before the card is filled below, so the card shows the made-up one.
    // makeUpName() writes through userTable, hence the check for null.
    if (player->userTable && player->user().name == OnlineState::getPlayerName()) makeUpName(*player);
    if (!opponentInfo) return;
    opponentInfo->reset();
    const ZubUserTable& user = player->user();
    opponentInfo->updatePlayerUserInfo(user.name, user.avatarUrl, user.defAvatar, user.brandIdx, player->curEventScore(), true,
                                       true);
}

void UIEventBattle::updateSelectPlayerEventInfo(const Opponent& player) {
    // An answer can come after another opponent was chosen. Comparing pointers, not names, means
    // the caller must pass the same object as in updateSelectPlayerUserInfo().
    if (!player || player != opponentUserPlayer) return;
    parts::show(eventDataWaitMask, false);
    opponentEventPlayer = player;
    generateOpponentCar(*player);
    const ZubEventTable& run = player->event();
    if (opponentInfo)
        opponentInfo->updatePlayerEventInfo(player->curEventScore(), run.carName, run.accLv, run.nosSpdLv, run.topSpdLv,
                                            run.handleLv, player->isRevenge, run.realCarName);
    // Only now are both halves of the opponent known, so racing and switching are allowed from
    // here on.
    updateEventBtnState(true);
    initGuideUI();
    // The data may arrive while another window covers this screen, and a guide should not start on
    // a hidden one.
    if (object()->isActive()) checkEventGuide();
}

void UIEventBattle::generateOpponentCar(const ParsePlayer& player) {
    if (!opponentRenderHelper) return;
    parts::show(opponentRenderHelper->object(), true);
    // Written into the opponent's own record although the reference is const, and before
    // eventParts() is called with that player for the drawing.
    if (player.isChangeName && player.eventTable) player.eventTable->colorIdx = RaceState::getRandomColor();
    // A negative index, as for a car name that is not found, becomes 0, so some car is still
    // drawn.
    opponentRenderHelper->renderingCar(std::max(0, GarageState::getCarIdxByName(player.event().carName, 0)), eventParts(player));
}

void UIEventBattle::destroyOpponentCar() {
    // Only hides the car. The helper stays, and generateOpponentCar() shows it again for the next
    // opponent.
    if (opponentRenderHelper) parts::show(opponentRenderHelper->object(), false);
}

// Spare: nothing in the game calls these.

void UIEventBattle::payVideoDiamonds(const SceneObject& button) {
    MsgFacade::sendMsg(MsgType::PlayCoinsAnimation, CoinsAnimationData{fly_type::Gem, button.position(), 3, {}});
    LocalDB::updateDiamond(static_cast<float>(ShopOffers::videoDiamonds()), false);
    AnalyticsState::TrackEvent_Pim("AD_Video", "Event_Diamond", "Success");
    LocalDB::startRewardAdsFreeCoinTime();
    // Sent last, once updateDiamond() has changed the balance, so that whoever redraws on this
    // message reads the new amount.
    MsgFacade::sendMsg(MsgType::UpdateNums);
}
