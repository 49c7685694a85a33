#pragma once

#include <deque>
#include <string>

#include "core/MsgFacade.h"
#include "engine/Component.h"

class Canvas;

NAMED_ENUM(UINoticeType, None, Normal, NetWorking, WaitMask)

// Messages over all windows, in garage and races: short texts one after the other, the network notice, and the wait mask that
// stays until it is switched off.
class NoticeManager : public Component {
public:
    static void describe(Describe& d);
    static inline Ref<NoticeManager> mInstance;
    static NoticeManager* Instance(); // null when the scene has none

    // Normal: a text; WaitMask: a bool. Nothing happens in a scene without notices.
    static void SetNotice(UINoticeType type, const MsgBody& body = {});
    static bool isWaiting(); // the wait mask is on: nothing can be pressed, and back requests do nothing

    Ref<Canvas> canvas;
    Ref<SceneObject> normalNotice; // with an animator state "Tip" and a child "Text"
    Ref<SceneObject> netWorkingNotice, waitMaskNotice;
    std::deque<std::string> normalTipList; // waiting
    TaskHandle normalTipCoroutine;         // running while a text shows

    void Init(); // puts the canvas before the scene's interface camera
    void setNormalTip(bool show, const std::string* content);
    void showStackNormalTip();
    void setNetErrorTip(bool show);
    void SetWaitMaskState(bool state);

    void started() override;
};
