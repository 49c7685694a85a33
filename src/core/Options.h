#pragma once
// The player's settings: one table. The pause of a race and the garage's settings make their rows from it, in this order.
// Whoever is changed by one asks for it, `Option::of(Setting::Blur).isOn()`; no header that many include does.

#include <functional>
#include <variant>
#include <vector>

#include "core/MsgFacade.h"
#include "core/store/StoreKeys.h"
#include "core/store/StorePlayer.h"

NAMED_ENUM(Setting, Control, Camera, Music, Sound, Quality, Blur)

struct Option {
    struct Choice {
        const char *name, *term;
        int value;
    };
    std::variant<store::Flag, store::Int, store::Float> key; // with its default
    const char* term;
    std::vector<Choice> choices;  // none: a slider, 0..1. A value that none of them has shows as the first
    MsgType told = MsgType::None; // sent when a paused race goes on

    // Of those that the store mirrors in a field, in place of the bare key.
    std::function<float()> read = {};
    std::function<void(float)> write = {};

    float value() const;
    bool isOn() const { return value() != 0; }
    void set(float value) const;

    static Option of(Setting setting);
    static void tellAll();
};

// No default: the compiler asks for every setting.
inline Option Option::of(Setting setting) {
    using Player = StorePlayer;
    const std::vector<Choice> offOn{{"Off", "关", 0}, {"On", "开", 1}};
    switch (setting) {
    case Setting::Control: // a desktop has neither a touch screen nor tilt: "Keys" stands for both
        return {.key = keys::controlMode,
                .term = "Pause_Steering",
                .choices = {{"Keys", "Pause_Keys", 1}, {"AutoDrive", "Pause_Automatic", 2}},
                .told = MsgType::UpdateControlMode,
                .read = [] { return static_cast<float>(Player::controlMode); },
                .write = [](float mode) { Player::updateControlMode(static_cast<Player::ControlMode>(mode)); }};
    case Setting::Camera:
        return {.key = keys::camMode,
                .term = "Pause_Camera",
                .choices = {{"1", "Pause_Near", 0}, {"2", "Pause_Far", 1}},
                .told = MsgType::UpdateCameraMode,
                .read = [] { return Player::camMode != 0; },
                .write = Player::updateCamMode};
    case Setting::Music:
        return {.key = keys::musicVol,
                .term = "Pause_Music",
                .choices = {},
                .read = [] { return Player::musicVolume; },
                .write = Player::updateMusicVol};
    case Setting::Sound:
        return {.key = keys::soundVol,
                .term = "Pause_Sounds",
                .choices = {},
                .read = [] { return Player::soundVolume; },
                .write = Player::updateSoundVol};
    case Setting::Quality:
        return {.key = keys::highQuality,
                .term = "Pause_Quality",
                .choices = {{"Medium", "中", 0}, {"High", "高", 1}},
                .told = MsgType::UpdateQuality,
                .write = Player::updateHighQuality};
    case Setting::Blur:
        return {.key = keys::blur,
                .term = "Pause_Glow",
                .choices = offOn,
                .read = [] { return Player::blurState; },
                .write = Player::updateBlurState};
    }
    return {};
}
