#pragma once

#include "engine/Names.h"
#include "ui/BaseUI.h"

class Image;
class Text;

// After a race in which the player reached a new step of the season.
class BattlePassLevelUp : public BasePopupUI {
public:
    NESTED_ENUM(LevelUpType, None, LevelUp, BigLevelUp) // BigLevelUp: names the league
    static void describe(Describe& d);

    Ref<Image> iconContent; // the league's badge
    Ref<SceneObject> levelTxtParent;
    Ref<Text> levelTxt, levelNumTxt;
    Ref<SceneObject> battlePassBtn; // with a mark "CanReceive"
    LevelUpType curLevelUpType = LevelUpType::None;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void onClick(SceneObject* go); // "Btn-Later", "Btn-ReceiveRewards", "Btn-BattlePass"

private:
    void fill();
};
