#pragma once

#include <vector>

#include "ui/BaseUI.h"

class Image;
class InputField;

// The player's name: "Submit".
class ChangeNameDlg : public BaseTip {
public:
    static void describe(Describe& d);
    Ref<InputField> inputTxt;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void commonClick(SceneObject* btn);
    void onEndEdit(); // cuts the text to 12 UTF-16 units
};

// Spare: nothing in the game calls these.

// Choice of the player's picture: "AvatarL", "AvatarR", "Submit".
class ChangeAvatarDlg : public BaseTip {
public:
    static void describe(Describe& d);
    Ref<Image> avatar;
    std::vector<int> sprites; // the pictures that the player may use, by their place in XGlobal::defAvatarSpriteList
    int maxAvatarCount = 0;
    int curAvatarIdx = 0; // in `sprites`

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void init();
    void onClick(SceneObject* go);
    void updateAvatar(int index);
};
