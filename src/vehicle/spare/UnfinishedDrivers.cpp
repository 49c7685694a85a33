/*
 * Registers two component types and gives the first step order -20.
 */
#include "vehicle/spare/UnfinishedDrivers.h"

REGISTER_COMPONENT(XPlayerAutoDriveCar);
REGISTER_COMPONENT(XGhostAICar);
static const bool stepsLikeThePlayer [[maybe_unused]] = (setStepOrder<XPlayerAutoDriveCar>(-20), true);
