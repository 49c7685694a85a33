#pragma once
// The player's cars as they drive: levels as bought, levels after wear, fitted parts and the stats that follow.

#include <string>
#include <vector>

#include "core/config/XGameConfigs.h"

class XUser {
public:
    struct CarData {
        explicit CarData(XGameConfigs::Car& cfgCar);        // the player's car, a record of XGameConfigs::cars
        explicit CarData(const XGameConfigs::Racer& racer); // an opponent's: no wear, no parts
        void updateCarProperty();                           // reads levels and wear again
        void updateModData();                               // reads the fitted parts again

        // km/h, seconds to 100 km/h, km/h, degrees. Real: after wear. Normal: as bought. Max: fully upgraded.
        float RealTopSpeed() const;
        float RealAcc() const;
        float RealNosSpeed() const;
        float RealHandle() const;
        float NormalTopSpeed() const;
        float NormalAcc() const;
        float NormalNosSpeed() const;
        float NormalHandle() const;
        float MaxTopSpeed() const;
        float MaxAcc() const;
        float MaxNosSpeed() const;
        float MaxHandle() const;
        float Performance() const; // after wear, in the unit of what races ask for

        int index = 0;                                                                           // in XGameConfigs::cars
        int realTopSpeedLevel = 0, realAccLevel = 0, realNosSpeedLevel = 0, realHandleLevel = 0; // may be negative
        int normalTopSpeedLevel = 0, normalAccLevel = 0, normalNosSpeedLevel = 0, normalHandleLevel = 0;
        std::string carName;
        XGameConfigs::CarRange carRange = XGameConfigs::CarRange::A;
        // Save keys of the fitted parts.
        int carWheel = 0, carTail = 0, carColor = 0, carHood = 0, carBumpersF = 0, carBumpersR = 0, carExhaust = 0,
            carSideSkirts = 0, carDecal = 0, carNitroFx = 0, carLicense = 0;
        XGameConfigs::Car* cfg = nullptr;
    };

    XUser(); // becomes `instance`; needs the configuration
    static inline XUser* instance = nullptr;

    CarData& GetCarData(int index) { return cars[static_cast<std::size_t>(index)]; }
    std::vector<CarData> cars; // one for each configured car, in its order

    // Spare: nothing in the game calls these.
    std::vector<CarData>& getCarDataList() { return cars; }
};
