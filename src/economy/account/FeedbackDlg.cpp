/*
 * Gathers ready-made complaints and the player's own text and sends them as one string. The
 * toggles and the field write into selectedPresetData and inputedData, and each change ends in
 * updateSendBtn(), which decides whether there is anything to send. onSend() closes the tip at
 * once; the answer comes later and decides whether the entries are cleared.
 */
#include "economy/account/FeedbackDlg.h"

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "economy/rewards/TipManager.h"
#include "engine/Describe.h"
#include "engine/Text.h"
#include "engine/ui/Localization.h"
#include "engine/ui/Ui.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "online/ZubCloud.h"
#include "ui/NoticeManager.h"

REGISTER_COMPONENT(FeedbackDlg);

void FeedbackDlg::describe(Describe& d) {
    BaseTip::describe(d);
    d.field("presetBtnPanel", &FeedbackDlg::presetBtnPanel)
        .field("inputTxt", &FeedbackDlg::inputTxt)
        .field("sendBtn", &FeedbackDlg::sendBtn)
        .handler("onSend", &FeedbackDlg::onSend)
        .handler("onClose", &FeedbackDlg::onClose);
}

void FeedbackDlg::created() {
    // The listeners are added here and not in show(), which can run many times and would add them
    // again.
    if (inputTxt) inputTxt->onEndEdit.add(this, &FeedbackDlg::onInputTxtEndEdit);
    if (!presetBtnPanel) return;
    for (SceneObject* preset : presetBtnPanel->children())
        if (auto* toggle = preset->get<Toggle>()) toggle->onValueChanged.add(this, &FeedbackDlg::onPresetToggleBtnValueChange);
}

void FeedbackDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseTip::show(showCompleteEvent, hideCompleteEvent, data);
    updateSendBtn();
}

void FeedbackDlg::onPresetToggleBtnValueChange() {
    // Built anew from all the toggles, so it doesn't matter which one changed, and the keys keep
    // the order of the children.
    selectedPresetData.clear();
    for (SceneObject* preset : presetBtnPanel->children()) {
        auto* toggle = preset->get<Toggle>();
        std::size_t end = preset->name.find('_');
        // A toggle named "Lag_1" adds "Lag:"; a name without an underscore, or with one at its
        // start, adds nothing.
        if (toggle && toggle->isOn() && end != std::string::npos && end > 0)
            selectedPresetData += preset->name.substr(0, end) + ":";
    }
    updateSendBtn();
}

void FeedbackDlg::onInputTxtEndEdit(const std::string& data) {
    // Trimmed, so that mere spaces don't count as a text.
    inputedData = text::trim(data);
    updateSendBtn();
}

void FeedbackDlg::updateSendBtn() {
    // Two characters are the shortest possible preset, a key of one letter and its colon.
    if (sendBtn) sendBtn->interactable = selectedPresetData.size() >= 2 || !inputedData.empty();
}

// The text stays until the makers have it.
void FeedbackDlg::onSend() {
    onClose();
    const ParsePlayer* me = OnlineState::myselfPlayer.get();
    const std::string& name = me && me->userTable ? me->userTable->name : LocalDB::playerChangedName;
    const std::string sent = selectedPresetData + inputedData;
    ZubCloud::Instance().SubmitFeedback(
        LocalDB::uniqueCloudUid, name, sent, [self = Ref<FeedbackDlg>(this), sent](const std::string& answer) {
            // An empty answer counts as a failure, and the entries stay for another try. After a
            // success they are cleared only if they still equal what was sent, so anything changed
            // in the meantime is kept.
            if (answer.empty())
                NoticeManager::SetNotice(UINoticeType::Normal, Localization::translate("Feedback_Offline"));
            else if (self && self->selectedPresetData + self->inputedData == sent)
                self->clear();
        });
}

void FeedbackDlg::clear() {
    if (presetBtnPanel)
        for (SceneObject* preset : presetBtnPanel->children())
            if (auto* toggle = preset->get<Toggle>()) toggle->setIsOn(false);
    if (inputTxt) inputTxt->setText("");
    inputedData.clear();
    updateSendBtn();
}

void FeedbackDlg::onClose() { TipManager::hideTip(TipManager::TipMode::FeedbackTip); }
