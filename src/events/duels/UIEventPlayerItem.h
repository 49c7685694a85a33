#pragma once

#include <memory>

#include "ui/BaseUI.h"

class Image;
class ParsePlayer;
class Text;
class Toggle;
class UIEventBattle;

// One opponent to choose from: picture, car and how strong it is. Its screen fills and shows it.
class UIEventPlayerItem : public BaseUI {
public:
    static void describe(Describe& d);

    Ref<UIEventBattle> eventBattle; // the screen it belongs to; left out: the one above it
    Ref<Toggle> toggleBtn;          // on: the chosen opponent
    Ref<Image> avatarImg, carImg;
    Ref<Text> scoreTxt;
    Ref<SceneObject> waitMask;

    int itemIdx = -1; // in the list of opponents; the first one chooses itself
    std::shared_ptr<ParsePlayer> player;
    std::string lastAvatarUrl;

    void updatePlayerData(std::shared_ptr<ParsePlayer> newPlayer, int index);
    void updateEventObjInfo(); // the car of his recorded run
    void loadAvatarSprite();
    void resetState();
    void onToggleValueChange(bool state);

    void created() override;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
};
