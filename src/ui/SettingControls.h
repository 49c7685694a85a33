#pragma once

#include "ui/BaseUI.h"

class Slider;
class Toggle;
enum class Setting : int;

// The player's settings, as the pause dialog and the garage's settings show them: a row for each of core/Options.h. Closing
// stores them.
class SettingControls : public BasePopupUI {
public:
    static void describe(Describe& d);
    Ref<SceneObject> rows;        // the piece "settings.rows"
    Ref<SceneObject> videoOffers; // hidden in a game without videos
    bool hasInit = false;         // the controls show the stored values; before that their changes mean nothing

    // Found in the rows; null for what this computer has no choice of.
    Ref<Slider> musicSlider, soundSlider; // 0..1
    Ref<Toggle> blurOffToggle, blurOnToggle, qualityMediumToggle, qualityHighToggle, camera1Toggle, camera2Toggle;
    Ref<Toggle> handleButtonToggle, handleGravityToggle, handleAutoDriveToggle; // control modes

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    virtual void init(); // the controls take the stored values

    void musicValueChange(float value);
    void soundValueChange(float value);
    void blurValueChange(bool isOn);
    void qualityValueChange(bool isOn);
    void cameraModeValueChange(bool isOn);
    virtual void handleValueChange(bool isOn);

    // Spare: nothing in the game calls these.
    void shockValueChange(bool state);

protected:
    static bool watchVideo(const std::string& button); // "Btn_Video_Gold", "Btn_Video_Diamond"; false: another button

private:
    void makeRows();
    void makeRow(Setting setting, float height);
    void changed(Setting setting, float value); // of a slider, or of the choice that came on
    void takeChoice(Setting setting, bool isOn);
};
