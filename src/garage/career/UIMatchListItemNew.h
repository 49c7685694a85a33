#pragma once

#include <vector>

#include "engine/Component.h"

class Text;

// One race on the career's map.
class UIMatchListItemNew : public Component {
public:
    static void describe(Describe& d);

    int index = 0; // in the shown chapter
    Ref<Text> fieldName, limitCarInfo;
    Ref<SceneObject> lockImage; // with "Num" and "Star": what opens the race
    std::vector<Ref<SceneObject>> stars;
    Ref<SceneObject> downLoadBtn;
    bool unlockedState = false;
    int starCount = 0;

    void updateUnlockedState(bool unlocked, int unlockStarNum);
    void setStarCount(int count);
    void onClick(); // opens the race's own screen
    void onStartDownloadClick();
    SceneObject* way() const;   // what the player presses: the race, or first its download
    void markFirst(bool first); // Enter leads on from here
};
