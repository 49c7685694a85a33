/*
 * Builds the rows of a settings dialog from the Option table, fills them with the stored values
 * and writes the player's changes back. show() runs init(), which has makeRows() clone the
 * template rows when they are missing and then sets every control. A control's listener goes to
 * changed(), which picks the handler for its setting; handlers of choices read the chosen toggle
 * back through takeChoice(). While init() moves the controls hasInit is false, and what changed()
 * calls then stores nothing. Apart from the rows, watchVideo() pays gold or diamonds for a video.
 */
#include "ui/SettingControls.h"

#include <algorithm>

#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "core/Options.h"
#include "core/XGlobal.h"
#include "core/services/VornSdk.h"
#include "engine/Describe.h"
#include "engine/Text.h"
#include "engine/ui/Ui.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"

void SettingControls::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("rows", &SettingControls::rows)
        .field("videoOffers", &SettingControls::videoOffers)
        .handler("musicValueChange", &SettingControls::musicValueChange)
        .handler("soundValueChange", &SettingControls::soundValueChange)
        .handler("blurValueChange", &SettingControls::blurValueChange)
        .handler("qualityValueChange", &SettingControls::qualityValueChange)
        .handler("cameraModeValueChange", &SettingControls::cameraModeValueChange)
        .handler("handleValueChange", &SettingControls::handleValueChange)
        .handler("shockValueChange", &SettingControls::shockValueChange);
}

void SettingControls::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    // It is still true from an earlier showing. Setting a control in init() can call the listeners
    // that makeRow() added, and with hasInit true they would store that as the player's change and
    // even count a control mode.
    hasInit = false;
    init();
    hasInit = true;
    parts::show(videoOffers, VornSdk::OffersRewardAds());
}

void SettingControls::hide(const Action& hideCompleteEvent) {
    BasePopupUI::hide(hideCompleteEvent);
    LocalDB::saveAudioSet();
    LocalDB::save();
}

void SettingControls::init() {
    if (!rows) return;
    // The first setting's row stands for them all: if it is there, the rows exist and only take
    // their values again.
    if (!rows->child(nameOf(allValues<Setting>().front()))) makeRows();
    for (Setting setting : allValues<Setting>()) {
        const Option option = Option::of(setting);
        const SceneObject* row = rows->child(nameOf(setting));
        if (option.choices.empty()) {
            row->get<Slider>("Slider")->setValue(option.value());
            continue;
        }
        // A stored value that matches no choice shows the first one: with the values 1 and 2 and a
        // stored 7, the toggle of 1 comes on. The 7 is not overwritten, as hasInit is still false.
        const auto stored = std::ranges::find(option.choices, static_cast<int>(option.value()), &Option::Choice::value);
        row->child("Choice")
            ->get<Toggle>((stored == option.choices.end() ? option.choices.front() : *stored).name)
            ->setIsOn(true);
    }
}

// --- rows

// They share the room: many are lower and closer together than the piece has them.
void SettingControls::makeRows() {
    const auto count = static_cast<float>(allValues<Setting>().size());
    const float room = rows->get<RectTransform>()->size().y, usual = rows->get<RectTransform>("ChoiceRow")->size().y;
    float& gap = rows->get<VerticalGroup>()->spacing.y;
    // `gap` is a reference, so halving it changes the layout's own spacing. With 6 rows of 70, a
    // gap of 20 and a room of 440, the rows need 6 * 90 - 20 = 520. The gap becomes 10 and each
    // row (440 + 10) / 6 - 10 = 65 high, which fills the room: 6 * 65 + 5 * 10 = 440.
    if (count * (usual + gap) - gap > room + 0.5f) gap /= 2;
    for (Setting setting : allValues<Setting>()) makeRow(setting, std::min(usual, (room + gap) / count - gap));

    auto toggle = [&](const char* path) { return rows->get<Toggle>(path); };
    // These paths consist of the names that makeRow() gives to rows and toggles, so a setting or
    // choice that is renamed must be renamed here too.
    musicSlider = rows->get<Slider>("Music/Slider");
    soundSlider = rows->get<Slider>("Sound/Slider");
    blurOffToggle = toggle("Blur/Choice/Off");
    blurOnToggle = toggle("Blur/Choice/On");
    qualityMediumToggle = toggle("Quality/Choice/Medium");
    qualityHighToggle = toggle("Quality/Choice/High");
    camera1Toggle = toggle("Camera/Choice/1");
    camera2Toggle = toggle("Camera/Choice/2");
    handleButtonToggle = toggle("Control/Choice/Touch");
    handleGravityToggle = toggle("Control/Choice/Keys");
    handleAutoDriveToggle = toggle("Control/Choice/AutoDrive");
}

void SettingControls::makeRow(Setting setting, float height) {
    auto copy = [](const SceneObject* original, std::string_view name, const char* term, Vec2 size) {
        SceneObject* made = clone(original, original->parent());
        made->name = name;
        made->get<Text>("Text")->term = term;
        made->get<RectTransform>()->setSize(size);
        made->setActive(true);
        return made;
    };
    const Option option = Option::of(setting);
    const SceneObject* row = copy(rows->child(option.choices.empty() ? "SliderRow" : "ChoiceRow"), nameOf(setting), option.term,
                                  {rows->get<RectTransform>()->size().x, height});
    if (auto* slider = row->get<Slider>("Slider")) {
        slider->onValueChanged.add(this, [this, setting](float value) { changed(setting, value); });
        return;
    }
    const SceneObject* item = row->child("Choice/Item");
    const float gap = item->parent()->get<HorizontalGroup>()->spacing.x, room = item->parent()->get<RectTransform>()->size().x;
    // The choices share the width, with a gap between neighbours but none at the end: a room of
    // 310, a gap of 10 and 4 choices give (310 + 10) / 4 - 10 = 70 each.
    const Vec2 size((room + gap) / static_cast<float>(option.choices.size()) - gap,
                    std::min(item->get<RectTransform>()->size().y, height - 8));
    // `option` ends with this method, so each listener keeps its own copy of the choice. A toggle
    // that goes off reports nothing.
    for (const Option::Choice& choice : option.choices)
        copy(item, choice.name, choice.term, size)->get<Toggle>()->onValueChanged.add(this, [this, setting, choice](bool isOn) {
            if (isOn) changed(setting, static_cast<float>(choice.value));
        });
}

// --- videos

bool SettingControls::watchVideo(const std::string& button) {
    const bool gold = button == "Btn_Video_Gold";
    if (!gold && button != "Btn_Video_Diamond") return false;
    XGlobal::statisticsRewardAdClick();
    if (!VornSdk::HasRewardAd())
        NoticeManager::SetNotice(UINoticeType::NetWorking);
    else
        XGlobal::showRewardAd([gold] {
            // The offer is read when the callback runs, not at the press. Gold is fixed at 500;
            // diamonds come from the config, or are 2 without one. Only `gold` is captured, so the
            // payment does not depend on the dialog still being there.
            const auto& offer = XGlobal::garage_diamond_video_config;
            const int paid = gold ? 500 : offer ? offer->diamonds : 2;
            if (gold)
                LocalDB::updateGold(static_cast<float>(paid), false);
            else
                LocalDB::updateDiamond(static_cast<float>(paid));
            MsgFacade::sendMsg(MsgType::UpdateNums);
            NoticeManager::SetNotice(
                UINoticeType::Normal, // a race shows no purse
                text::replace(Localization::translate(gold ? "Clip_Gold" : "Clip_Diamonds"), "{[VALUE]}", std::to_string(paid)));
        });
    return true;
}

// --- changes

void SettingControls::changed(Setting setting, float value) {
    // The handlers of choices get true in place of the value: describe() also registers them by
    // name, with just an on/off state, so they look the value up themselves.
    switch (setting) {
    case Setting::Music:
        return musicValueChange(value);
    case Setting::Sound:
        return soundValueChange(value);
    case Setting::Blur:
        return blurValueChange(true);
    case Setting::Quality:
        return qualityValueChange(true);
    case Setting::Camera:
        return cameraModeValueChange(true);
    case Setting::Control:
        return handleValueChange(true);
    default: // a setting needs no handler of its own
        if (hasInit) Option::of(setting).set(value);
    }
}

void SettingControls::takeChoice(Setting setting, bool isOn) {
    if (!hasInit || !isOn || !rows) return;
    const Option option = Option::of(setting);
    for (const Option::Choice& choice : option.choices)
        if (rows->child(nameOf(setting))->child("Choice")->get<Toggle>(choice.name)->isOn())
            option.set(static_cast<float>(choice.value));
}

void SettingControls::musicValueChange(float value) {
    if (!hasInit) return;
    Option::of(Setting::Music).set(value);
    if (AudioPlayer* player = AudioPlayer::Instance()) player->setMusicVolume(value);
}
void SettingControls::soundValueChange(float value) {
    if (!hasInit) return;
    Option::of(Setting::Sound).set(value);
    if (AudioPlayer* player = AudioPlayer::Instance()) player->setSoundVolume(value);
}
void SettingControls::blurValueChange(bool isOn) { takeChoice(Setting::Blur, isOn); }
void SettingControls::qualityValueChange(bool isOn) {
    takeChoice(Setting::Quality, isOn);
    // Checked after the quality is set: if blur is off by then, its row moves to Off as well and
    // agrees with LocalDB.
    if (hasInit && blurOffToggle && !LocalDB::blurState) blurOffToggle->setIsOn(true);
}
void SettingControls::cameraModeValueChange(bool isOn) { takeChoice(Setting::Camera, isOn); }

void SettingControls::handleValueChange(bool isOn) {
    if (!hasInit || !isOn) return;
    using Mode = LocalDB::ControlMode;
    takeChoice(Setting::Control, isOn);
    const Mode mode = LocalDB::controlMode;
    // The count is read before the update below, so 0 is reported as Change1, 2 as Change3, and
    // from 3 on nothing is sent. The mode is the new one, as takeChoice() has already run; any but
    // Touch and AutoDrive goes out as Tilt.
    if (const int changes = LocalDB::getChangeControlModeCount(); changes < 3)
        XGlobal::TrackEvent_Pim("GameControl",
                                mode == Mode::Touch       ? "Touch"
                                : mode == Mode::AutoDrive ? "Auto"
                                                          : "Tilt",
                                "Change" + std::to_string(changes + 1));
    LocalDB::updateChangeControlModeCount(1);
}

// Spare: nothing in the game calls these.

void SettingControls::shockValueChange(bool state) { LocalDB::updateShockState(state); }
