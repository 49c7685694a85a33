#pragma once

#include <memory>

#include "engine/Names.h"
#include "engine/motion/Tween.h"
#include "events/CasinoDuel.h"
#include "events/CasinoSearch.h"
#include "ui/BaseUI.h"

class Animator;
class CarRenderHelper;
class Image;
class Text;
class UIEventPlayerInfo;

// The table of the betting duel, a panel of the event hall. It looks for an opponent, shows what happens in the duel, and hands
// the pot over to the race.
class UIEventCasino : public BaseUI {
public:
    NESTED_ENUM(CasinoTipType, ExitConfirm, OpponentEscape, Nomoney, OpponentNomoey)
    using Opponent = std::shared_ptr<ParsePlayer>;
    static void describe(Describe& d);

    // --- set in the layout
    Ref<UIEventPlayerInfo> myInfo, opponentInfo;
    Ref<CarRenderHelper> myCarRenderHelper, opponentRenderHelper;
    Ref<SceneObject> opponentMask;  // until somebody is found
    Ref<SceneObject> rules;         // how it goes, until both have bet; "1/Text" tells the first stake
    Ref<SceneObject> showDetail;    // the pot and the player's gold: "Coins/Num", "PlayerMoney/Coins/Num", "MyBet", "OpponentBet"
    Ref<SceneObject> betPanel;      // "BetBtn", "RaceBtn"
    Ref<Animator> betPanelAnimator; // "state": 0 nobody's turn, 1 the player's, 2 the opponent's
    Ref<SceneObject> betTipsPanel, countDownPanel, playerArrow, opponentArrow; // whose turn it is
    Ref<Text> countdownText;
    Ref<Image> countdownFillImage;
    Ref<SceneObject> tipsPanel, tips2Panel; // questions; short notices

    // --- state
    bool canBack = true;
    bool startGame = false; // the race has the pot
    CasinoDuel duel;
    CasinoSearch search;
    Opponent opponentEventPlayer; // null while none is chosen

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void onBack() override;  // nothing while the duel holds the player
    bool CanBack() override; // the key: asks whether to leave
    void frame() override;
    void onClick(SceneObject* go);

    void refreshChallengePlayer();
    void checkChallengePlayerList(const CasinoSearch::List& found);
    void reMatch();
    void noNetBack(); // nobody to play with
    void setCasinoTips(CasinoTipType type);
    void hideCasinoTips();

private:
    void showMyself();
    void forgetOpponent();
    void showOpponent();
    void opponentCarDebut();
    void showDuel();
    void showTurn();
    void showAmount(const char* button, int gold);
    void startRacing();
    int shownMoves_ = -1;
    bool confirmedExit_ = false;
    Tween notice_;
};
