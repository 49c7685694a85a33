#pragma once

#include <string>

#include "engine/Component.h"
#include "engine/Names.h"

class Animator;
class BaseUI;
class Collider;

// Entrance, idle, selection and exit of one animated element, by the integer "State" of its animator. Clips call the operations
// at the end by name. Delays are scaled seconds; a negative one switches its phase off.
class AnimatorControler : public Component {
public:
    NESTED_ENUM(动画状态, 静止状态, 进场状态, 普通状态, 选中状态, 出场状态) // still, entering, normal, selected, leaving
    static void describe(Describe& d);

    Ref<Collider> _collider; // not set: the one on its object
    Ref<Animator> 动画;
    float 进场动画延时 = 0;        // before entering
    float 普通动画延时 = 1;        // before the normal state
    float 出场动画延时 = -1;       // before leaving
    float 选中动画时长 = -1;       // how long it stays selected
    bool 最后一个进场动画 = false; // its entrance is the last one of the window
    bool 最后一个出场动画 = false; // its exit is
    Ref<BaseUI> 界面;              // the window
    动画状态 当前状态 = 动画状态::静止状态;

    Collider* collider();
    void Show();
    void 播放进场动画(); // enter
    void 播放普通动画(); // normal
    void 播放选中动画(); // select, then normal
    void 播放出场动画(); // leave
    void 转换状态(动画状态 状态);
    void OnPress(bool isOver);
    bool 动画延时中() const; // it enters

    void 所有进场动画播放完毕(); // all entrances have ended
    void 所有出场动画播放完毕();
    void 进场动画结束() {}
    void 普通动画结束() {}
    void 选中动画结束() {}
    void 出场动画结束() {}
    void 播放音效(std::string soundName);
    void 播放音乐(std::string musicName);

    void started() override;

private:
    void changeAfter(float delay, 动画状态 state);
};
