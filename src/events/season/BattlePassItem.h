#pragma once

#include "core/BattlePassPlace.h"
#include "core/config/XGameConfigs.h"
#include "engine/Component.h"

class GoodIntro;
class Image;
class RectTransform;
class Text;
class UIBattlePass;

// A step of the season on the battle-pass screen: its number, its league, and the rewards of both tracks.
class BattlePassItem : public Component {
public:
    using BattlePassItemData = BattlePassPlace;
    static void describe(Describe& d);

    // --- set by the screen
    Ref<UIBattlePass> uiBattlePass;
    XGameConfigs::EventLevelType level = XGameConfigs::EventLevelType::Branze;
    XGameConfigs::EventLowLevel LowLevel;

    // --- set in the layout; each may be missing. "Free" and "vip" are the two tracks.
    Ref<SceneObject> freeItem, vipItem;
    Ref<Text> freeItemNumTxt, vipItemNumTxt;
    Ref<SceneObject> freeIconContent, vipIconContent; // hold the icons
    Ref<Image> freeItemIconImg, vipItemIconImg;
    Ref<SceneObject> freeItemReceiveBtn, vipItemReceiveBtn; // "ReceiveBtn", "VipReceiveBtn"
    Ref<SceneObject> freeItemReceivedBtn, vipItemReceivedBtn;
    Ref<SceneObject> freeLock, vipLock;             // not reached yet
    Ref<SceneObject> freeArriveFlag, vipArriveFlag; // reached
    Ref<SceneObject> freeEffect, vipEffect;         // waits to be claimed
    Ref<GoodIntro> freeItemIntro, vipItemIntro;
    Ref<Image> eventLevelIconImg;
    Ref<Text> eventLevelTxt, eventLevelTxt2;
    Ref<SceneObject> checkPoint; // passed
    Ref<RectTransform> checkPointLine;

    void updateItem();
    void setCheckPointState(bool state);
    void setCurLevelState(bool state, bool tween); // the player stands here
    void onClick(SceneObject* go);
    bool isReached() const;
    SceneObject* claimButton() const; // null: nothing to claim
    bool closeIntro();                // false: none was open

    // Spare: nothing in the game calls these.
    void setSelectState(bool state, bool isVip);

private:
    struct Track;
    Track track(bool isVip) const;
    void showTrack(bool isVip);
    bool waits(bool isVip) const; // a reward that was not claimed yet, reached or not
    void showEffects(bool state, const BattlePassItem& rewards);
};
