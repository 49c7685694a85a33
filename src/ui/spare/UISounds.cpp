/*
 * Three components tie sounds to what happens to an interface object: a click, being shown, or
 * being held. The first two play by name through the shared AudioPlayer and stay silent when there
 * is none; the third drives an AudioSource on its own object. The sound for being shown remembers
 * its pick, so that hiding the object can stop that same one.
 */
#include "ui/spare/UISounds.h"

#include "core/AudioPlayer.h"
#include "core/DelayInvoke.h"
#include "engine/Describe.h"

REGISTER_COMPONENT(UITapSound);
REGISTER_COMPONENT(UIActiveSound);
REGISTER_COMPONENT(ButtonPress);

void UITapSound::describe(Describe& d) {
    d.field("tapSoundName", &UITapSound::tapSoundName)
        .field("forcePlay", &UITapSound::forcePlay)
        .field("useButtonInteractable", &UITapSound::useButtonInteractable)
        .field("btn", &UITapSound::btn);
}

void UITapSound::OnPointerClick(PointerData&) {
    AudioPlayer* player = AudioPlayer::Instance();
    // With useButtonInteractable set, a missing btn also means silence.
    if (player && (!useButtonInteractable || (btn && btn->interactable))) player->playSound(tapSoundName, forcePlay);
}

void UIActiveSound::describe(Describe& d) {
    d.field("stopSoundWhenHide", &UIActiveSound::stopSoundWhenHide)
        .field("delayTime", &UIActiveSound::delayTime)
        .field("activeSoundNames", &UIActiveSound::activeSoundNames);
}

void UIActiveSound::onEnabled() {
    if (activeSoundNames.empty()) return;
    // Zero and the default of -1 play at once.
    if (delayTime > 0)
        run(DelayInvoke::Run([this] { play(); }, delayTime)); // ends with this component
    else
        play();
}

void UIActiveSound::play() {
    AudioPlayer* player = AudioPlayer::Instance();
    if (!isEnabled() || !player) return;
    // The upper end is left out, so the result is a valid index; onEnabled has ruled out an empty
    // list.
    randSoundIdx = rng::range(0, static_cast<int>(activeSoundNames.size()));
    player->playSound(activeSoundNames[static_cast<std::size_t>(randSoundIdx)]);
}

void UIActiveSound::onDisabled() {
    // A delayed sound that is still waiting must not start after hiding.
    stopTasks();
    // Forgets the pick even when nothing is stopped, so an old one is not used the next time.
    const int played = std::exchange(randSoundIdx, -1);
    AudioPlayer* player = AudioPlayer::instance; // looks for none while a scene ends
    if (played >= 0 && stopSoundWhenHide && player) player->stopSound(activeSoundNames[static_cast<std::size_t>(played)]);
}

void ButtonPress::OnPointerDown(PointerData& data) {
    Button::OnPointerDown(data);
    auto* source = object()->get<AudioSource>();
    if (!source) return;
    // Looping lets a short clip last as long as the press.
    source->loop = true;
    source->play();
}

void ButtonPress::OnPointerUp(PointerData& data) {
    Button::OnPointerUp(data);
    if (auto* source = object()->get<AudioSource>()) source->stop();
}
