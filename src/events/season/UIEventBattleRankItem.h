#pragma once

#include <string>

#include "core/helpers/ScrollCellCallBack.h"
#include "engine/Names.h"
#include "engine/ui/Theme.h"

class Button;
class Image;
class ParsePlayer;
class Shape;
class Text;
class UIEventBattleRank;

// A player in the season's leaderboard.
class UIEventBattleRankItem : public ScrollCellCallBack {
public:
    static void describe(Describe& d);
    Ref<UIEventBattleRank> battleRankDlg; // the one above
    Ref<Image> eventLevelIcon, countryImg, avatarImg;
    Ref<Text> eventLevelStarNumTxt, rankNumTxt, nameTxt, likeNumTxt;
    Ref<Button> likeBtn;
    Ref<Shape> bgImg;
    KnownName<UiTheme::hasShape> topThreeBg, normalBg, myselfBg;
    Ref<SceneObject> num1Icon, num2Icon, num3Icon; // medals
    int itemIdx = -1;                              // in the list
    std::string lastAvatarUrl;

    void updateData(ParsePlayer* player, int rankIdx); // 0 or less: beyond the list
    void onLikeClick();
    void ScrollCellIndex(int idx) override;
    void created() override;
};
