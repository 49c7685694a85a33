#pragma once

#include <vector>

#include "engine/Component.h"

class Icon;
class Image;
class Text;
class Toggle;

// One race of a chapter in the paged list.
class UIMatchListItem : public Component {
public:
    static void describe(Describe& d);

    int index = 0; // in the chapter
    Ref<Toggle> toggle;
    Ref<Text> matchType, fieldName;
    Ref<SceneObject> lockImage; // with "Text": the stars that open the race
    Ref<Text> limitCarInfo;
    std::vector<Ref<SceneObject>> stars;
    bool unlockedState = false;
    Ref<Icon> matchTypeImg;
    Ref<Image> minMap;
    int starCount = 0;

    void updateUnlockedState(bool unlocked, int unlockStarNum);
    void setStarCount(int count);
};
