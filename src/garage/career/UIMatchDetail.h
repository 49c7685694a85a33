#pragma once

#include <vector>

#include "core/Action.h"
#include "core/MsgFacade.h"
#include "core/config/XGameConfigs.h"
#include "engine/Object.h"
#include "engine/ui/Theme.h"
#include "garage/GarageState.h"
#include "garage/career/UIMatchDetailCarItem.h"
#include "race/RaceState.h"
#include "ui/BaseUI.h"

class RawImage;
class ScrollRect;

// One race of the career, the screen "LevelDetail": what it asks for and pays, and the cars that may enter.
class UIMatchDetail : public BaseUI, public MsgMediator, public MatchCarOwner {
public:
    static void describe(Describe& d);

    Ref<Text> fieldName, modeInfo, bestTime, limitCarInfo;
    Ref<Image> minMap;
    Ref<Text> matchType;
    Ref<RawImage> matchSceneTypeImg;
    std::vector<Ref<SceneObject>> starInfo; // rows of the first, second and third place
    Ref<SceneObject> raceBtn;
    Ref<SceneObject> spRecoveryParent; // tells of the stamina while there is plenty; may be missing
    Ref<ScrollRect> carList;
    Ref<SceneObject> carItemParent;
    KnownName<UiTheme::hasShape> raceBtn_green, raceBtn_yellow, raceBtn_red; // its look by the strength of the car
    GarageState::CarList canUseCars;                                         // for this race
    std::vector<Ref<UIMatchDetailCarItem>> carItemList;
    Ref<SceneObject> btnPlayTxtObj, btnGotoTxtObj, btnUnlockTxtObj, btnMaintainTxtObj, btnMaintainingTxtObj, btnDailyTxtObj;

    void Init();
    void InitCanUsetCars();
    void InitCurrentCar();
    void scrollToCurrentCar();
    void refreshState();
    void onClick(SceneObject* pressed);

    const XGameConfigs::Match* match() const override { return RaceState::careerMatch(); }
    float needPerformance() const override { return RaceState::curMatchNeedPerformance; }
    const XGameConfigs::Car* GetCarCfg(int itemIdx) const override;
    void SelectItem(int idx) override;
    void UpdateRaceBtnState(bool canUnlockState) override;
    // How the current car compares with what the chosen race asks for; sets the strength of the opponents.
    static void judgeCurrentCar();

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void Occupied(const std::string& name) override;
    void ReleaseOccupied() override;
    void destroyed() override { MsgFacade::removeMediator(this); }
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

    // Spare: nothing in the game calls these.
    Task RenderCar(); // a car each frame, as the player dressed it, in the cells that have a CarRenderHelper

private:
    void chooseOwnCar();
    void fillGoals(const XGameConfigs::Match& match);
};
