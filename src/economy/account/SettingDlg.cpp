/*
 * Adds language, full screen, a code button and the version line to the controls of
 * SettingControls. init() sets the rows up from what the device and the texts offer, and the
 * handlers pass changes on to LocalDB or the window. Setting a toggle from code can call its
 * handler as well, so the handlers check hasInit or compare with the present value before they
 * act.
 */
#include "economy/account/SettingDlg.h"

#include "content/AssetBundleTool.h"
#include "core/LocalDB.h"
#include "core/services/VornSdk.h"
#include "engine/Describe.h"
#include "engine/Device.h"
#include "engine/ui/Localization.h"
#include "engine/ui/Ui.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(SettingDlg);

void SettingDlg::describe(Describe& d) {
    SettingControls::describe(d);
    d.field("languageTrans", &SettingDlg::languageTrans)
        .field("fullScreenToggle", &SettingDlg::fullScreenToggle)
        .field("fullScreenRow", &SettingDlg::fullScreenRow)
        .field("versionTxt", &SettingDlg::versionTxt)
        .handler("onClick", &SettingDlg::onClick)
        .handler("onLanguageValueChange", &SettingDlg::onLanguageValueChange)
        .handler("shockValueChange", &SettingDlg::shockValueChange)
        .handler("fullScreenValueChange", &SettingDlg::fullScreenValueChange);
}

void SettingDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    SettingControls::show(showCompleteEvent, hideCompleteEvent, data);
    if (musicSlider) Focus::main(musicSlider->object());
    MsgFacade::sendMsg(MsgType::GoOhterPage);
    const UIManager* windows = UIManager::Instance();
    // The button is offered only where a UIManager exists and knows the tip that it opens.
    parts::show(object(), "Frame/Body/More/Redeem_Btn", windows && windows->GetUI(std::string(nameOf(UITip::CDKTip))));
}

void SettingDlg::init() {
    SettingControls::init();
    int languages = 0; // a single one is no choice
    if (languageTrans)
        for (SceneObject* choice : languageTrans->object()->children()) {
            choice->setActive(Localization::hasLanguage(choice->name));
            // Should this call onLanguageValueChange(), nothing is saved or sent, as the choice
            // equals the present language.
            if (choice->name == nameOf(LocalDB::localLanguage)) choice->get<Toggle>()->setIsOn(true);
            languages += choice->activeSelf();
        }
    parts::show(object(), "Frame/Body/More/Language", languages > 1);
    parts::show(object(), "Frame/Body/More/Caption", languages > 1);
    parts::show(fullScreenRow, static_cast<bool>(Device::window));
    // With name 1.2, code 34 and a bundle version of 7 the line reads "v1.2  v34  7"; an empty
    // part adds no gap.
    std::string version =
        "v" + VornSdk::GetConfig(VornSdk::CONFIG_KEY_VERSION_NAME) + "  v" + VornSdk::GetConfig(VornSdk::CONFIG_KEY_VERSION_CODE);
    for (const std::string& more : {AssetBundleTool::CurABVersion(), LocalDB::uniqueCloudUid})
        if (!more.empty()) version += "  " + more;
    parts::write(versionTxt, version);
}

void SettingDlg::frame() { // F11 switches too
    // Polled, since the window can change without the toggle. With a notification, each correction
    // would come back through fullScreenValueChange() and set the window again.
    if (fullScreenToggle && Device::window) fullScreenToggle->setIsOnWithoutNotify(Device::window.isFullScreen());
}

void SettingDlg::onClick(SceneObject* pressed) {
    if (pressed->name == "Btn-Close") return onBack();
    // watchVideo() sees each name but "Btn-Close" first; when it returns true, the press is dealt
    // with.
    if (watchVideo(pressed->name) || pressed->name != "Redeem_Btn") return;
    if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UITip::CDKTip);
}

void SettingDlg::onLanguageValueChange(bool isOn) {
    // A change within the group can report twice, once for the toggle going off; only the one
    // going on counts. A name that is no LanguageId gives nullopt and changes nothing.
    const Toggle* chosen = hasInit && isOn && languageTrans ? languageTrans->active() : nullptr;
    const auto language = chosen ? valueOf<LanguageId>(chosen->object()->name) : std::nullopt;
    if (!language || *language == LocalDB::localLanguage) return;
    LocalDB::updateLocalLanguage(*language);
    MsgFacade::sendMsg(MsgType::OnLanguageChange);
}

void SettingDlg::fullScreenValueChange(bool isOn) {
    if (hasInit && Device::window) Device::window.setFullScreen(isOn);
}

// Spare: nothing in the game calls these.

void SettingDlg::shockValueChange(bool isOn) {
    // Only switching on has an effect; switching off does not turn the blur back on.
    if (isOn) LocalDB::updateBlurState(false);
}
