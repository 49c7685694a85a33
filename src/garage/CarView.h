#pragma once

#include "garage/CarInGarage.h"
#include "garage/CarViewTypes.h"

// The car that the garage shows. NOT BUILT YET: stat panel, slides between cars, parts, the way into a race.
class CarView : public Component, public CarViewTypes {
public:
    static inline Ref<CarView> instance;
    static CarView* Instance() { return instance; } // null outside the garage

    Ref<SceneObject> carRoot; // the shown model stands below it
    Ref<CarInGarage> currentCar;
    int curCarIdx = 0; // in XGameConfigs::cars

    void updateCurCar(int idx, bool force, bool leftBtn, bool tweenMove);
    void UpdateCarMod(int carIdx); // dresses the shown model with that car's fitted parts

    void created() override;
    void started() override;
};
