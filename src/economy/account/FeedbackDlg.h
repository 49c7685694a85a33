#pragma once

#include "ui/BaseUI.h"

class Button;
class InputField;

// The player's opinion: ready-made complaints and a text of their own, sent to the makers.
class FeedbackDlg : public BaseTip {
public:
    static void describe(Describe& d);

    Ref<SceneObject> presetBtnPanel; // its children are toggles named KEY_anything
    Ref<InputField> inputTxt;
    Ref<Button> sendBtn;
    std::string selectedPresetData; // "KEY:KEY:"
    std::string inputedData;

    void created() override;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void onPresetToggleBtnValueChange();
    void onInputTxtEndEdit(const std::string& data);
    void onSend();
    void onClose();
    void clear();

private:
    void updateSendBtn();
};
