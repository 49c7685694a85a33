#pragma once

#include "ui/SettingControls.h"

class Text;
class ToggleGroup;

// The garage's settings: those of the pause dialog, language, full screen.
class SettingDlg : public SettingControls {
public:
    static void describe(Describe& d);
    Ref<ToggleGroup> languageTrans; // one toggle for each language, named after it; those without texts are hidden
    Ref<Toggle> fullScreenToggle;
    Ref<SceneObject> fullScreenRow; // only a window can fill the screen
    Ref<Text> versionTxt;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void init() override;
    void frame() override;
    void onClick(SceneObject* pressed);
    void onLanguageValueChange(bool isOn);
    void fullScreenValueChange(bool isOn);

    // Spare: nothing in the game calls these.
    void shockValueChange(bool isOn); // unlike the pause's: for a control that switches the glow off
};
