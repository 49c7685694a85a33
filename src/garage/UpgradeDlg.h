#pragma once

// The garage's page for a car's upgrades. NOT BUILT YET: the window itself.
struct UpgradeDlg {
    static inline bool fromRecommend = false; // opened by the tip that the car is too weak; for reports
};
