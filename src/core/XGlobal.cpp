#include "core/XGlobal.h"

#include "engine/Describe.h"

REGISTER_COMPONENT(XGlobal);

// NOT BUILT YET: start-up and the timers of the main loop.
void XGlobal::Init() {}
void XGlobal::updateQualitySetting() {}
void XGlobal::detectDeviceRatio() {}
int XGlobal::ItemLayer() { return -1; }
int XGlobal::JumpingBoardLayer() { return -1; }
void XGlobal::created() { instance = this; }
void XGlobal::frame() {}
void XGlobal::destroyed() {}
void XGlobal::handleMsg(MsgType, const MsgBody&, const Action&, const Action&) {}
