/*
 * Keeps the lists of passed path nodes and can take a node back.
 */
#include "vehicle/parts/CarProgress.h"

#include <algorithm>

int CarProgress::lastNode() const {
    return !curLapDetectList.empty() ? curLapDetectList.back() : !totalLapDetectList.empty() ? totalLapDetectList.back() : 0;
}

void CarProgress::removeDetectedPoint(int idx) {
    if (std::erase(curLapDetectList, idx) == 0) return;
    auto last = std::find(totalLapDetectList.rbegin(), totalLapDetectList.rend(), idx);
    // Only the latest pass goes; base() lies one past the element, hence std::next.
    if (last != totalLapDetectList.rend()) totalLapDetectList.erase(std::next(last).base());
}
