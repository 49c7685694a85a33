/*
 * Lists the player's mails as tabs, shows the open one and claims its goods. The mails live in
 * OnlineState::mailDataList; mailTabList and ids_ follow its order as of the last resetTabData(),
 * and selectedMailIdx is an index into all three. Lists that come while the window is open go
 * through takeList(), which rebuilds the tabs only when the ids differ. Opening a mail runs from
 * onTab() to setMailReadState(), claiming from readMail() to an answer that may find the window
 * gone.
 */
#include "economy/account/MailDlg.h"

#include <algorithm>

#include <fmt/format.h>

#include "core/Action.h"
#include "core/helpers/Tools.h"
#include "core/services/VornSdk.h"
#include "economy/rewards/RewardCell.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/Text.h"
#include "engine/ui/Focus.h"
#include "engine/ui/Ui.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(MailDlg);

using Mail = OnlineState::MailData;

static constexpr float kPatience = 5; // seconds until the button can be pressed again
static constexpr float kLogin = 8;    // after which a login has failed

void MailDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("tabTemplate", &MailDlg::tabTemplate)
        .field("mailPanel", &MailDlg::mailPanel)
        .field("noMailPanel", &MailDlg::noMailPanel)
        .field("noMailTab", &MailDlg::noMailTab)
        .field("noMessagePanel", &MailDlg::noMessagePanel)
        .field("receivedTip", &MailDlg::receivedTip)
        .field("rewardGroup", &MailDlg::rewardGroup)
        .field("goodsTemplate", &MailDlg::goodsTemplate)
        .field("contentTxt", &MailDlg::contentTxt)
        .field("readAllBtn", &MailDlg::readAllBtn)
        .field("receiveBtn", &MailDlg::receiveBtn)
        .handler("onClick", &MailDlg::onClick)
        .handler("onTab", &MailDlg::onTab);
}

// Gives null for an index outside the list, also for -1, which stands for no open mail. The
// pointer leads into the list itself, so it must not be kept while the list may change.
Mail* MailDlg::mailAt(int mailIdx) {
    auto& all = OnlineState::mailDataList;
    return mailIdx >= 0 && mailIdx < static_cast<int>(all.size()) ? &all[static_cast<std::size_t>(mailIdx)] : nullptr;
}

// --- opening and closing

void MailDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    MsgFacade::registorMediator(this);
    // Clears what an unfinished claim may have left from the last time the window was open.
    resetDeleteMailState();
    parts::show(receivedTip, false);
    // Asked before the tabs are built, so that showNoMail() can already tell that a request or a
    // login is under way.
    askForMails();
    resetTabData();
    MsgFacade::sendMsg(MsgType::GoOhterPage);
    if (!mailTabList.empty()) mailTabList.front()->setIsOn(true);
}

void MailDlg::hide(const Action& hideCompleteEvent) {
    MsgFacade::removeMediator(this);
    BasePopupUI::hide(hideCompleteEvent);
    recycleRewardTrans();
}
void MailDlg::destroyed() { MsgFacade::removeMediator(this); }

// Nothing there may mean that nobody could ask yet.
void MailDlg::askForMails() {
    if (!OnlineState::mailDataList.empty() || !VornSdk::IsNetworkConnected()) return;
    if (!OnlineState::userSigned || OnlineState::serverCrashed) {
        OnlineState::loginZubCloud(); // brings them
        // If the login brings nothing, this still renews the text on the empty panel.
        after(kLogin, &MailDlg::takeList);
        return;
    }
    asking_ = true;
    OnlineState::requestMailData([self = Ref<MailDlg>(this)] {
        // The window may have been destroyed before the answer came.
        if (!self) return;
        self->asking_ = false;
        self->takeList();
    });
}

void MailDlg::handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) {
    if (msgId != MsgType::UpdateMailNoticeActivityState) return;
    // A message without a value leaves listKnown_ as it was.
    listKnown_ = body.valueOr(listKnown_);
    takeList();
}

// --- the list

void MailDlg::takeList() {
    // Messages, answers and the timer can arrive after the window was hidden; show() builds the
    // tabs anew anyway.
    if (!isShow) return;
    std::vector<std::string> ids;
    for (const Mail& mail : OnlineState::mailDataList) ids.push_back(mail.mailId);
    // An empty list is rebuilt even if it was empty before, because the reason that showNoMail()
    // gives may have changed.
    if (ids != ids_ || ids.empty()) {
        // The open mail stays open, wherever it stands now.
        const std::string open = selectedMailIdx >= 0 && selectedMailIdx < static_cast<int>(ids_.size())
                                     ? ids_[static_cast<std::size_t>(selectedMailIdx)]
                                     : "";
        const auto place = std::ranges::find(ids, open);
        // With A, B, C listed and B open, a new list D, A, B, C moves the index from 1 to 2. If B
        // is gone the first mail is chosen, and an empty list gives -1.
        selectedMailIdx = place != ids.end() ? static_cast<int>(place - ids.begin()) : ids.empty() ? -1 : 0;
        return resetTabData();
    }
    // The same mails in the same order: the tabs are kept and only their contents are written
    // again.
    for (int i = 0; i < static_cast<int>(ids_.size()); ++i) fillTab(i);
    if (const Mail* mail = mailAt(selectedMailIdx)) setMailReadState(selectedMailIdx, mail->hasRead);
}

void MailDlg::resetTabData() {
    for (auto& tab : mailTabList)
        if (tab) destroyNow(tab->object());
    mailTabList.clear();
    ids_.clear();
    recycleRewardTrans();
    const bool none = OnlineState::mailDataList.empty();
    parts::show(noMailPanel, none);
    parts::show(noMailTab, none);
    parts::show(noMessagePanel, !none);
    parts::show(mailPanel, false);
    parts::show(tabTemplate, false);
    if (none) showNoMail();
    for (const Mail& mail : OnlineState::mailDataList) {
        SceneObject* tab = tabTemplate ? clone(tabTemplate, tabTemplate->parent()) : nullptr;
        // Stops before either list has grown, so ids_ and mailTabList keep the same length.
        if (!tab) break;
        tab->setActive(true);
        ids_.push_back(mail.mailId);
        mailTabList.emplace_back(tab->get<Toggle>());
        // Comes after both lists have grown, since fillTab() finds the tab by its index.
        fillTab(static_cast<int>(ids_.size()) - 1);
    }
    if (selectedMailIdx >= 0 && selectedMailIdx < static_cast<int>(mailTabList.size()))
        mailTabList[static_cast<std::size_t>(selectedMailIdx)]->setIsOn(true);
    if (readAllBtn) parts::show(readAllBtn->object(), false);
}

void MailDlg::showNoMail() {
    if (!noMailPanel) return;
    const bool known = listKnown_ && !OnlineState::serverCrashed;
    const bool waits = asking_ || OnlineState::userSigning;
    // Waiting comes first, whatever is known. That there are no mails is said only when the list
    // is known and the server is not down; otherwise the text is the offline one.
    const char* detail = waits ? "Mail_Asking" : known ? "Mail_NoneText" : "Mail_Offline";
    if (auto* text = noMailPanel->get<Text>("Detail")) text->setTerm(detail);
}

void MailDlg::fillTab(int mailIdx) const {
    const Mail* mail = mailAt(mailIdx);
    if (!mail || mailIdx >= static_cast<int>(mailTabList.size())) return;
    const SceneObject* tab = mailTabList[static_cast<std::size_t>(mailIdx)]->object();
    const auto sent = WallClock::local(static_cast<double>(mail->mailStartTime));
    const int days = WallClock::daysUntil(static_cast<double>(mail->mailEndTime));
    parts::write(tab, "ScrollText/Subject", mail->mailTitle);
    parts::write(tab, "Time", fmt::format("{}-{:02}-{:02} {:02}:{:02}", sent.year, sent.month, sent.day, sent.hour, sent.minute));
    // A mail past its end shows "0 days left" and not a negative number; only exactly 1 gives "1
    // day left".
    parts::write(tab, "DayLeft", fmt::format("{} day{} left", std::max(days, 0), days == 1 ? "" : "s"));
    parts::show(tab, "MailUnread", !mail->hasRead);
    parts::show(tab, "MailRead", mail->hasRead);
}

// --- the open mail

void MailDlg::onTab(bool isOn) {
    // The call doesn't say which tab it came from, so the one that is on is looked up. The call
    // with isOn false, from a tab being switched off, is ignored.
    const auto found = std::ranges::find_if(mailTabList, [](const auto& tab) { return tab && tab->isOn(); });
    if (!isOn || found == mailTabList.end()) return;
    selectedMailIdx = static_cast<int>(found - mailTabList.begin());
    const Mail* mail = mailAt(selectedMailIdx);
    if (!mail) return;
    parts::show(receivedTip, false);
    parts::show(mailPanel, true);
    parts::show(noMessagePanel, false);
    parts::write(mailPanel, "ScrollText/Title", mail->mailTitle);
    parts::write(contentTxt, mail->mailContent);
    if (auto* scroll = contentTxt ? contentTxt->object()->getInParents<ScrollRect>() : nullptr)
        scroll->setVerticalNormalizedPosition(1);
    // A mail without goods counts as read once it is opened; one with goods stays unread until
    // they are claimed.
    setMailReadState(selectedMailIdx, mail->goodsList.empty() || mail->hasRead);
}

void MailDlg::recycleRewardTrans() {
    // The cells are destroyed and not kept for reuse.
    for (auto& item : rewardTransList)
        if (item) destroyNow(item);
    rewardTransList.clear();
}

void MailDlg::setMailReadState(int mailIdx, bool readState) {
    // Done first, so that repeated calls for the same mail don't pile up reward cells.
    recycleRewardTrans();
    Mail* mail = mailAt(mailIdx);
    if (!mail || mailIdx >= static_cast<int>(mailTabList.size())) return;
    const bool hasGoods = !mail->goodsList.empty();
    // A mail with goods just takes the flag. One without goes through updateReadState(), and only
    // if the state differs, so opening it again doesn't repeat the call.
    if (hasGoods)
        mail->hasRead = readState;
    else if (mail->hasRead != readState)
        mail->updateReadState(readState);
    parts::show(receivedTip, hasGoods && readState);
    parts::show(rewardGroup, hasGoods && !readState);
    if (hasGoods && !readState && goodsTemplate)
        for (const Goods::NewGoodsData& good : mail->goodsList) {
            SceneObject* cell = clone(goodsTemplate, goodsTemplate->parent());
            cell->setActive(true);
            rewardCell::show(cell, good);
            rewardTransList.emplace_back(cell);
        }
    // Has to follow the change of hasRead, from which the tab's two marks are drawn.
    fillTab(mailIdx);
    if (receiveBtn) parts::show(receiveBtn->object(), !readState);
    MsgFacade::sendMsg(MsgType::UpdateOperateMenuBtn);
}

// --- claiming

void MailDlg::onClick(SceneObject* btn) {
    if (btn->name == "Btn-Close") onBack();
    if (btn->name == "Btn-Receive") readMail(selectedMailIdx);
    if (btn->name != "Btn-AllRead") return;
    // Starts a claim for each unread mail with goods without waiting for the one before; those
    // without goods are marked at once.
    for (int i = 0; i < static_cast<int>(ids_.size()); ++i)
        if (const Mail* mail = mailAt(i); mail && !mail->hasRead) readMail(i);
    // With no claim started there is nothing to wait for. Otherwise the button stays locked until
    // an answer or the timer frees it.
    if (!deleting) resetDeleteMailState();
}

void MailDlg::readMail(int mailIdx) {
    const Mail* mail = mailAt(mailIdx);
    if (!mail) return;
    if (mail->goodsList.empty()) return setMailReadState(mailIdx, true);
    if (receiveBtn) receiveBtn->interactable = false;
    NoticeManager::SetNotice(UINoticeType::WaitMask, true);
    // Only the first of several claims starts the timer, so the lock lasts at most kPatience
    // seconds from that one, however many follow.
    if (!deleting) {
        deleteMailCor.stop();
        deleteMailCor = after(kPatience, &MailDlg::resetDeleteMailState);
    }
    deleting = true;
    OnlineState::claimMail(mail->mailId, [self = Ref<MailDlg>(this)](bool given) {
        if (!self) return;
        // The first answer already lifts the lock, even if other claims are still open.
        self->resetDeleteMailState();
        UIManager* windows = UIManager::Instance();
        if (!given && windows) windows->ShowUI(UITip::NetworkError);
        if (given && !OnlineState::checkHasUnreadMail()) // nothing is left to do here
            Focus::main({self->receiveBtn->object(), self->object()->child("Frame/Btn-Close")});
    });
}

void MailDlg::resetDeleteMailState() {
    deleteMailCor.stop();
    // The mask is lifted only if a claim put it up, because show() also comes through here and the
    // mask may belong to something else.
    if (deleting) NoticeManager::SetNotice(UINoticeType::WaitMask, false);
    deleting = false;
    if (receiveBtn) receiveBtn->interactable = true;
}
