/*
 * Measures the gap between two cars by the path node each passed last. The constructor takes a
 * snapshot, so a gap must be built anew once the cars have moved.
 */
#include "vehicle/TrackGap.h"

#include <algorithm>

#include "vehicle/XCarController.h"
#include "vehicle/XRoadSystem.h"

// Keeps the node within the path; an empty path gives 0.
static int lastNodeOn(const XRoadSystem& road, const XCarController& car) {
    return std::max(std::min(car.lastNode(), static_cast<int>(road.pathNodes.size()) - 1), 0);
}

TrackGap::TrackGap(const XRoadSystem& road, const XCarController& back, const XCarController& front)
    : road(road), backNode(lastNodeOn(road, back)), frontNode(lastNodeOn(road, front)),
      backPast(glm::length(back.trans->position() - road.nodePosition(backNode))),
      frontPast(glm::length(front.trans->position() - road.nodePosition(frontNode))),
      straight(glm::length(front.trans->position() - back.trans->position())), laps(front.curLap - back.curLap) {}

float TrackGap::along() const { return walk(false, 0); }
float TrackGap::against(int rounds) const { return walk(true, rounds); }

float TrackGap::walk(bool backwards, int rounds) const {
    if (backNode == frontNode) return 0;
    float way = 0;
    // A round is spent only on reaching the front node. On a ring of ten nodes, backwards from 2
    // to 5 with one round takes 7 + 10 steps.
    for (int node = backNode; node != frontNode || rounds-- > 0;) {
        const int next = backwards ? road.GetPrevIndex(node) : road.GetNextIndex(node);
        way += glm::length(road.nodePosition(next) - road.nodePosition(node));
        node = next;
    }
    return way;
}
