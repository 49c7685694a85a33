#pragma once

#include <vector>

#include "core/MsgFacade.h"
#include "online/OnlineState.h"
#include "ui/BaseUI.h"

class Button;
class Text;
class Toggle;

// The player's mails: a tab for each at the left, the open one at the right. What a mail brings is claimed here; who pays it, and
// that it is paid once, stands in OnlineState::claimMail.
class MailDlg : public BasePopupUI, public MsgMediator {
public:
    static void describe(Describe& d);

    std::vector<Ref<Toggle>> mailTabList; // as OnlineState::mailDataList
    Ref<SceneObject> tabTemplate, mailPanel;
    Ref<SceneObject> noMailPanel, noMailTab; // there is none
    Ref<SceneObject> noMessagePanel;         // none is open
    Ref<SceneObject> receivedTip, rewardGroup, goodsTemplate;
    Ref<Text> contentTxt;
    Ref<Button> readAllBtn, receiveBtn;
    std::vector<Ref<SceneObject>> rewardTransList; // the open mail's goods
    int selectedMailIdx = -1;
    bool deleting = false; // a claim waits for its answer
    TaskHandle deleteMailCor;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;
    void destroyed() override;

    void onClick(SceneObject* btn); // "Btn-Close", "Btn-Receive", "Btn-AllRead"
    void onTab(bool isOn);
    void resetTabData();
    void readMail(int mailIdx); // claims what it brings
    void setMailReadState(int mailIdx, bool readState);
    void resetDeleteMailState();
    void recycleRewardTrans();

private:
    static OnlineState::MailData* mailAt(int mailIdx);
    void takeList(); // it has come anew, or a mail of it was paid
    void fillTab(int mailIdx) const;
    void showNoMail();
    void askForMails();

    std::vector<std::string> ids_; // of the tabs
    bool asking_ = false;
    bool listKnown_ = false; // the server has answered: an empty list means that there are no mails
};
