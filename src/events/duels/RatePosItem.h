#pragma once

#include <string>

#include "core/helpers/ScrollCellCallBack.h"
#include "engine/Maths.h"

class EventRatingDlg;
class Image;
class LayoutElement;
class Sprite;
class Text;

// A player in the leaderboard behind an event race.
class RatePosItem : public ScrollCellCallBack {
public:
    static void describe(Describe& d);

    Ref<EventRatingDlg> eventRatingDlg; // whose rows it shows
    Ref<Text> rankNumTxt, playerNameTxt, starNumTxt;
    Ref<SceneObject> Select; // marks the player's own row
    Ref<Image> countryImg, avatarImg, medalImg, bgImg;
    std::shared_ptr<Sprite> myselfBg, otherPlayerBg;
    Ref<SceneObject> num1Icon, num2Icon, num3Icon, SubscribeIcon, battlepassVipIcon;
    Ref<SceneObject> topStar; // its text "StarNum" has the row's colour
    int itemIdx = -1;

    void created() override;
    void ScrollCellIndex(int idx) override;
    void updateData(int idx);

private:
    std::string lastAvatarUrl_;
};

// A copy of the player's row that moves from his old place to the new one.
class RankChangeAnimationItem : public Component {
public:
    // Heights in the world; s. `myLayoutElement` grows to `myselfItemHeight` meanwhile.
    void showAnimation(float startPos_y, float endPos_y, LayoutElement* myLayoutElement, float myselfItemHeight, float duration);
};
