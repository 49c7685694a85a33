#pragma once

#include <vector>

#include "core/MissionTypes.h"
#include "engine/Component.h"

class HotPointIntro;
class RectTransform;
class Text;

// The activity points of a day or a week, and the steps at which they pay. Shows the rules' state and moves no goods.
class HotPointLadder : public Component {
public:
    static void describe(Describe& d);

    MissionTypes::ContentType contentType = MissionTypes::ContentType::Task;
    Ref<SceneObject> step;          // template with "Normal", "CanReceive", "Received", "Num", "Icon"
    Ref<RectTransform> progressBar; // as long as the way that is done
    Ref<Text> hotPointNumTxt;
    float length = 880; // units from no points to the last step
    std::vector<Ref<HotPointIntro>> steps;

    void refresh();
    HotPointIntro* openIntro() const; // null for none
    SceneObject* waiting() const;     // the first step that can be claimed; null for none

private:
    void makeSteps();
};
