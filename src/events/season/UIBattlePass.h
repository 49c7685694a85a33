#pragma once

#include <vector>

#include "core/MsgFacade.h"
#include "engine/Maths.h"
#include "ui/BaseUI.h"

class BattlePassItem;
class RectTransform;
class ScrollRect;
class Sprite;
class Text;

// The season: all its steps in one row, with a bar that grows to the player's points and carries his picture. The last step, the
// grand champion's, stands apart.
class UIBattlePass : public BaseUI, public MsgMediator {
public:
    static void describe(Describe& d);

    // --- set in the layout; each may be missing
    Ref<Text> eventTimeTxt;             // until the season ends
    Ref<Text> seasonLocalizationParams; // its "VALUE" is the season's number
    Ref<BattlePassItem> championItem;
    Ref<RectTransform> battlePassItemContent; // the row, moved by the list
    Ref<RectTransform> processBar;
    Ref<ScrollRect> scrollRect;
    Ref<RectTransform> myselfAvatarRectTrans;                       // at the end of the bar, "Avatar" below it
    Ref<SceneObject> extraMyselfAvatarLeft, extraMyselfAvatarRight; // while that is out of sight, "PlayerAvatar" below them
    Ref<SceneObject> grandChampionEffect;
    Ref<Text> leagueTxt, pointsTxt; // the player's

    // --- state
    std::vector<Ref<BattlePassItem>> battlePassItems; // of all steps
    int score = 0;                                    // season points at the opening
    bool updateAvatarPos = false;                     // the row moves by itself
    bool isTutoring = false;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    bool CanBack() override; // closes what tells of a reward first
    void Occupied(const std::string& uiName) override;
    void ReleaseOccupied() override;
    void GainFocus() override;
    void frame() override;
    void lateFrame() override;
    void onDisabled() override;
    void destroyed() override { MsgFacade::removeMediator(this); }
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;
    void onClick(SceneObject* go); // "LeftPoint", "RightPoint": back to the player's place

    void init();
    void updateEventTime();
    void setPlayerProcessbar();
    float getPlayerBarWidth(int playerScore) const;
    float getScrollPos() const; // place of the row at the opening
    void autoScrollToCurPos(bool tween);
    void setCurLevelState(int tempScore, bool tween);
    void setBattlePassItemState(int tempScore);
    void updateAvatar();

private:
    struct Row { // sizes in units
        float cell = 0, spacing = 0, inset = 0;
        float step() const { return cell + spacing; }
    };
    Row row() const;
    float within(float x) const; // the nearest place that leaves no gap and shows the player
    void place(float x);
    void setBar(float width);
    void setMoving(bool moving);
    Task fill(float place);
    void endFill(int level, bool reachedNow);
    void showAvatar(const std::shared_ptr<Sprite>& picture);
    void writeStanding();
    void nameReward();

    Vec3 lastLocalScale{1}; // of the effect while a tip hides it
    int skip = 0;           // frames
    Action finish_;         // of the bar's growth, while it grows
};
