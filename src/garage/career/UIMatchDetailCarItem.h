#pragma once

#include "core/config/XGameConfigs.h"
#include "engine/Component.h"

class Image;
class Text;

// A window that lists the cars for a race.
struct MatchCarOwner {
    virtual ~MatchCarOwner() = default;
    virtual const XGameConfigs::Match* match() const = 0;
    virtual float needPerformance() const = 0;
    virtual const XGameConfigs::Car* GetCarCfg(int itemIdx) const = 0; // null beyond the list
    virtual void SelectItem(int itemIdx) = 0;
    virtual void UpdateRaceBtnState(bool canUnlockState) = 0; // the player can pay for the selected car
};

// One of these cars.
class UIMatchDetailCarItem : public Component {
public:
    static void describe(Describe& d);

    MatchCarOwner* owner = nullptr; // the window that this cell stands in
    int curCarIdx = 0;
    float carPerformance = 0;
    int itemIdx = 0;                                                // in the owner's list
    Ref<SceneObject> redSelectObj, yellowSelectObj, greenSelectObj; // frames of the selected one, by its strength
    Ref<Image> carIconImg, lockedCarIconImg;
    Ref<SceneObject> lockPanelObj, gotoUnlockPanelObj, yellowGotoObj, greenGotoObj; // green: the player can pay for it
    Ref<SceneObject> countDownPanelObj, countDownObj, countDownGreenGotoObj;        // a car of the login rewards
    Ref<SceneObject> gotoDownloadPanelObj;
    Ref<Text> carNameTxt, carScoreTxt;
    Ref<SceneObject> maintainPanelObj, gotoMaintainObj, maintainingObj, suggestLabelObj, testDriveLabelObj;

    void UpdateState(bool state, int carIdx, int itemIndex, MatchCarOwner* list, bool updateSelectState);
    void UpdateSelectState(bool state); // selected: the player's current car
    void OnItemClick();
    void OnGoLoginReward();
    void OnGoMaintain();
    void OnGoUnlock();
    void OnGoDownload();
    void frame() override;

private:
    void fillLoginReward(const XGameConfigs::Car& car);
    void writeTime();
    std::int64_t givenAt_ = 0; // when the calendar has this car, by the player's clock; 0: not shown
    void makeCurrent();
};
