/*
 * Moves an animated element through its states by timers and writes each state to the animator.
 * The play methods check their delay and schedule 转换状态, which is the one place where the state
 * changes. Clips report back through the handlers, and the element marked as last passes the end
 * on to the window.
 */
#include "ui/spare/AnimatorControler.h"

#include "core/AudioPlayer.h"
#include "core/DelayInvoke.h"
#include "engine/Describe.h"
#include "engine/motion/Animator.h"
#include "engine/physics/Physics.h"
#include "ui/BaseUI.h"

REGISTER_COMPONENT(AnimatorControler);

// Handlers are found by these texts, so they must match the names used in the clips. That is why
// the four with empty bodies are listed too.
void AnimatorControler::describe(Describe& d) {
    using A = AnimatorControler;
    d.field("collider", &A::_collider)
        .field("进场动画延时", &A::进场动画延时)
        .field("普通动画延时", &A::普通动画延时)
        .field("出场动画延时", &A::出场动画延时)
        .field("选中动画时长", &A::选中动画时长)
        .field("最后一个进场动画", &A::最后一个进场动画)
        .field("最后一个出场动画", &A::最后一个出场动画)
        .field("界面", &A::界面)
        .handler("Show", &A::Show)
        .handler("播放出场动画", &A::播放出场动画)
        .handler("OnPress", &A::OnPress)
        .handler("所有进场动画播放完毕", &A::所有进场动画播放完毕)
        .handler("所有出场动画播放完毕", &A::所有出场动画播放完毕)
        .handler("进场动画结束", &A::进场动画结束)
        .handler("普通动画结束", &A::普通动画结束)
        .handler("选中动画结束", &A::选中动画结束)
        .handler("出场动画结束", &A::出场动画结束)
        .handler("播放音效", &A::播放音效)
        .handler("播放音乐", &A::播放音乐);
}

void AnimatorControler::started() { 动画 = object()->get<Animator>(); }

Collider* AnimatorControler::collider() {
    if (!_collider) _collider = object()->get<Collider>();
    return _collider;
}

void AnimatorControler::Show() {
    if (!isActive()) return;
    // Both timers start together. With the default delays the element enters at 0 seconds and
    // turns normal after 1; an entrance delay above the normal one would reverse that order.
    播放普通动画();
    播放进场动画();
}

// No handle is kept, so a later request does not cancel a change that is already waiting.
void AnimatorControler::changeAfter(float delay, 动画状态 state) {
    run(DelayInvoke::Run([this, state] { 转换状态(state); }, delay)); // ends with this component
}

void AnimatorControler::播放进场动画() {
    if (!isActive() || 进场动画延时 < 0) return;
    // Takes no presses during the delay; the collider comes back as soon as the entrance starts,
    // not when it ends.
    if (collider()) _collider->setEnabled(false);
    run(DelayInvoke::Run(
        [this] {
            转换状态(动画状态::进场状态);
            if (_collider) _collider->setEnabled(true);
        },
        进场动画延时));
}

void AnimatorControler::播放普通动画() {
    if (isActive() && 普通动画延时 >= 0) changeAfter(普通动画延时, 动画状态::普通状态);
}

void AnimatorControler::播放选中动画() {
    if (!isActive() || 选中动画时长 < 0) return;
    转换状态(动画状态::选中状态);
    changeAfter(选中动画时长, 动画状态::普通状态);
}

void AnimatorControler::播放出场动画() {
    if (isActive() && 出场动画延时 >= 0) changeAfter(出场动画延时, 动画状态::出场状态);
}

void AnimatorControler::转换状态(动画状态 状态) {
    // A delayed change that comes due while the element is inactive is dropped, not made up for
    // later.
    if (!isActive()) return;
    当前状态 = 状态;
    if (!动画) 动画 = object()->get<Animator>(); // before its first frame
    // The number is the member's position: 0 still, 1 entering, 2 normal, 3 selected, 4 leaving.
    // Reordering the enum would break the animator's transitions.
    if (动画) 动画->setInteger("State", static_cast<int>(状态));
}

void AnimatorControler::OnPress(bool) {
    // A press while it enters, leaves or is still selected has no effect.
    if (isActive() && 当前状态 == 动画状态::普通状态) 播放选中动画();
}

bool AnimatorControler::动画延时中() const { return isActive() && 当前状态 == 动画状态::进场状态; }

void AnimatorControler::所有进场动画播放完毕() {
    // Several elements may belong to one window, and the flag keeps each of them from reporting
    // the end.
    if (最后一个进场动画 && 界面) 界面->ShowAnimationEnd();
}
void AnimatorControler::所有出场动画播放完毕() {
    if (最后一个出场动画 && 界面) 界面->HideAnimationEnd();
}
void AnimatorControler::播放音效(std::string soundName) {
    if (AudioPlayer* player = AudioPlayer::Instance()) player->playSound(soundName, true);
}
void AnimatorControler::播放音乐(std::string musicName) {
    if (AudioPlayer* player = AudioPlayer::Instance()) player->playMusic(musicName);
}
