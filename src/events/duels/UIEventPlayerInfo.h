#pragma once

#include <string>

#include "engine/Component.h"

class Image;
class Text;
class UIProgressBar;

// A player's card: who he is, his league and points, and the car he drives. Layouts may leave parts out.
class UIEventPlayerInfo : public Component {
public:
    static void describe(Describe& d);

    Ref<Image> avatarImg; // its child "VipIcon" marks subscribers
    Ref<Image> brandImg;
    Ref<Text> playerNameTxt; // wears its effects for holders of the pass
    Ref<Text> scoreTxt, carNameTxt, carRangeTxt;
    Ref<Image> carRangeSp;
    Ref<Text> carPerformanceTxt;
    Ref<UIProgressBar> topSpdBar, accBar, nosSpdBar, handleBar;
    Ref<SceneObject> revengeImg, waitMask;
    Ref<Image> eventLevelIcon;
    Ref<Text> levelTxt;
    bool isMe = false; // the card of the player himself
    std::string lastAvatarUrl;

    void updatePlayerUserInfo(const std::string& playerName, const std::string& avatarUrl, int defAvatar, int brandIdx, int score,
                              bool battlePassVip, bool subscribe);
    // `realCarName`: the car that is shown when this game has no model of the recorded one; its number counts.
    void updatePlayerEventInfo(int score, const std::string& carName, int accLv, int nosSpdLv, int topSpdLv, int handleLv,
                               bool revengeState, const std::string& realCarName);
    void updateMyCarProperty(const std::string& carName); // the player's own car, as worn as it is
    void updateCarProperty(const std::string& carName, int accLv, int nosSpdLv, int topSpdLv, int handleLv,
                           const std::string& realCarName);
    void updateEventLevel(int score);
    void reset();

    void created() override;
};
