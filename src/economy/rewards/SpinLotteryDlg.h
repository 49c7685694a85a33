#pragma once

#include <vector>

#include "core/AudioPlayer.h"
#include "economy/LuckyWheel.h"
#include "ui/BaseUI.h"

class Text;

// The lucky wheel after a race. Each spin costs a video; a race gives a first one and an extra one.
class SpinLotteryDlg : public BaseUI, public LuckyWheel {
public:
    static void describe(Describe& d);
    static inline bool& isActive = AudioPlayer::onlyForced; // it is open: engine and other sounds are silent meanwhile

    std::vector<Ref<SceneObject>> lotteries; // the slots in their order, each with "Select"
    Ref<SceneObject> closeBtn, watchBtn, againBtn;
    Ref<SceneObject> prize; // what was won, shown when the wheel has stopped

    bool isSpinning = false;
    int targetIndex = 0;
    int allChangeCount = 0, remainChangeCount = 0; // steps of this spin
    float timer = 0;                               // seconds since the last step
    float stepDuration = 1;                        // seconds
    bool hasFirstChance = true, hasExtraChance = true;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    bool CanBack() override;       // not while it turns
    void onClick(SceneObject* go); // "CloseBtn", "WatchBtn", "AgainBtn"
    void updateLotterySelectState(int index, bool state);
    int nextSlot(bool reverse) const;

    void frame() override;
    void destroyed() override;

    // Spare: nothing in the game calls these.
    void goSpinLotteryPanel(); // the video first, then the wheel, which turns at once

private:
    void watchFor(bool extra);
    void resetRing();
    void startSpinLottery();
    void step();
    void getReward();
    void showReward();
    void showChances();
    void open(bool state); // music and sounds
    int highlighted_ = 0;
};
