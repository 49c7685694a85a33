#pragma once

#include <string>
#include <vector>

#include "garage/career/UIMatchListItemNew.h"
#include "ui/BaseUI.h"

class RectTransform;
class ScrollRect;
class Text;
class Toggle;

// The career's map, the screen "SelectMatch": chapters on top, the races of the chosen one below.
class UISelectLevel : public BaseUI, public MsgMediator {
public:
    static void describe(Describe& d);

    float preDownloadProgress = 0;
    std::vector<Ref<SceneObject>> levelItems; // a toggle for each chapter, with "New" and "Lockbg/Lock"
    Ref<SceneObject> unlockedBigLevel;        // shown for a closed chapter: what opens it
    Ref<Text> NumStartNeed, LockNeedDiamond;
    Ref<ScrollRect> scrollRect;
    Ref<RectTransform> matchPanel; // the races' cells, four in a row
    int CurSelectBigLevel = 0;     // the closed chapter that is on offer
    std::vector<Ref<UIMatchListItemNew>> matchItemList;
    Ref<SceneObject> preDownloadBtn;
    Ref<Text> predownloadProgressTxt;
    static inline std::vector<int> tippedMaintainCarList; // worn cars that the player was told of

    void init(int chapter);
    void generateMatchItem(); // fills the cells with the races of the shown chapter
    void checkBigLvUnlockEffect();
    void updateBigLevelNewState();
    void InitUnlockBigLevelData();
    void showUnlock();
    void scrollToLastPos();
    void onClickLevelBtn(int levelId); // its toggle changed
    void onUnlock();
    void onClose(); // of the offer
    void OnPreDownloadClick();

    // Moves on to the race after the one played last, when that one has been finished since and the next is open.
    // `subLv` is chapter and race written together; `bigLvForceUnlocked`: the chapter was bought, so stars don't matter.
    static void autoCheckNextLevel(int& bigLv, std::string& subLv, bool bigLvForceUnlocked);

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void Occupied(const std::string& name) override;
    void ReleaseOccupied() override;
    void created() override;
    void destroyed() override { MsgFacade::removeMediator(this); }
    void frame() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

    bool raceOpened = false; // one was looked at since: the player comes back to it

private:
    void remindOfRepair();
    void focusRace(int race);
    void fillChapter(int chapter);
    void endList(float above);

public:
    // Spare: nothing in the game calls these.
    void refreshMatchsUI() { generateMatchItem(); }
    void onMatchClick(int index);
    void onClickLevel(Toggle*, int) {}
};
