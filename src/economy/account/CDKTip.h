#pragma once
// Redeem codes: the tip where one is typed, the tip that says why it failed, and an older pop-up.

#include "economy/account/CodeEntry.h"
#include "ui/BaseUI.h"

class CDKTip : public BaseTip, public CodeEntry {
public:
    static void describe(Describe& d);
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void GainFocus() override;
    void OnClick(SceneObject* go); // "CloseBtn", "Btn-CDKey", "Btn-FB"
    void onWritten() { sendByEnter(); }

protected:
    Component* window() override { return this; }
    void codeAnswered(Result result) override;
};

// Data: the answer's number; nothing: it has none.
class CDKErrorTip : public BaseTip {
public:
    static void describe(Describe& d);
    Ref<SceneObject> cdkError, cdkUsed, cdkExpired, cdkNetError; // one of them shows; no answer says "expired"
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void OnClick(SceneObject* go); // "CloseCDKeyTip"
};

// Nothing opens it yet: ShowUI(UIType::Popup, "CDKey").
class CDKeyDlg : public BasePopupUI, public CodeEntry, public MsgMediator {
public:
    static void describe(Describe& d);
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void destroyed() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;
    void onClick(SceneObject* btn); // "FaceBook", "Confirm", "Btn-Close"
    void onWritten() { sendByEnter(); }

protected:
    Component* window() override { return this; }
    void codeAnswered(Result result) override;
};
