#pragma once

#include "ui/BaseUI.h"

class Image;
class Text;
class UIProgressBar;

// How a race changed the player's step in the season: as it was, then as it is. Data: a LevelUpInfo.
class EventRatingLevelUp : public BasePopupUI {
public:
    struct LevelUpInfo {
        int lastScore = 0, nowScore = 0; // season points before and after
    };
    static void describe(Describe& d);

    Ref<Image> levelTypeImg; // the league's badge
    Ref<Text> levelNumTxt, needScoreTxt;
    Ref<UIProgressBar> bar;
    LevelUpInfo levelUpInfo;

    void created() override;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void onClick(SceneObject* go); // "Continue"

private:
    void showScore(int score, int step);
    void showNow();
};
