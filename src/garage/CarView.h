#pragma once

#include "core/MsgFacade.h"
#include "garage/CarInGarage.h"
#include "garage/CarViewTypes.h"

// The car that the garage shows, and the gate from the garage into a race.
// NOT BUILT YET: stat panel, slides between cars, free view.
class CarView : public Component, public CarViewTypes, public MsgMediator {
public:
    static inline Ref<CarView> instance;
    static CarView* Instance() { return instance; } // null outside the garage

    Ref<SceneObject> carRoot; // the shown model stands below it
    Ref<CarInGarage> currentCar;
    int curCarIdx = 0;      // in XGameConfigs::cars
    bool startRace = false; // a race was asked for within the last half second

    // Hidden cars are passed over, to the left or to the right. Without `force` the shown car stays as it is.
    void updateCurCar(int idx, bool force, bool leftBtn, bool tweenMove);
    void UpdateCarMod(int carIdx); // dresses the shown model with that car's fitted parts
    void SetNitroActive(bool state);

    // Checks car, repair and track against the chosen match; then the race starts, or the player learns what is missing.
    void OnRaceNow();
    void StartRacing();
    // Chooses the next race of the career and, if the current car may not enter it, the player's best one that may.
    static void chooseNextMatch();

    void created() override;
    void started() override;
    void destroyed() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

private:
    Task rearm();
};
