#pragma once

#include "core/MsgFacade.h"
#include "engine/Component.h"

class Text;

// The garage's top bar. NOT BUILT YET: only money and the way back; licence, keys, buttons and markers come with the garage.
class TopBar : public Component, public MsgMediator {
public:
    static void describe(Describe& d);
    static inline Ref<TopBar> instance;                                        // null outside the garage
    static inline int inventoryNewCount = 0;                                   // items of the inventory not yet seen
    static void setInventoryNewCount(int count) { inventoryNewCount = count; } // NOT BUILT YET: refreshes the markers

    Ref<Text> goldNum, diamondNum;
    Ref<SceneObject> backBtn;
    bool backCD = true; // false: the button was pressed a moment ago

    void OnBack(); // at most once in 0.7 s
    void UpdateTopBarBackBtnState(bool state);
    void updateNums();
    void RefreshTopBarRedPointState() {} // NOT BUILT YET
    void UpdateTopBarAvatarImg() {}      // NOT BUILT YET
    void SetTopBarActive(bool) {}        // NOT BUILT YET: slides in and out
    void SetTopBarKeyState(bool) {}      // NOT BUILT YET: shows the keys, else the career's stars
    void SetTopBarStarState(bool) {}     // NOT BUILT YET

    void created() override;
    void started() override;
    void destroyed() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;
};
