#include <utility>

#include "content/AssetBundleTool.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/helpers/LogUtil.h"

// What the mobile services announce, handed to everybody who reads it.
void OnlineState::requestExtraData(float, float, Action completeAction) {
    LogUtil::LogStep("XGlobal requestExtraData");
    LocalDB::requestExtraData(
        [completeAction](const std::string& data) {
            AssetBundleTool::parseABData(data);
            XGlobal::parseEventData(data);
            XGlobal::ParseActivityMatch(data);
            callIfSet(completeAction);
            XGlobal::initLimitFreeCar(LocalDB::getLimitFreeCarData());
            MsgFacade::sendMsg(MsgType::GetExtraDataSuccess);
        },
        0.5f, 0.5f);
}

void OnlineState::initExtraData() {
    requestExtraData(0, 0, [] {
        if (!std::exchange(aiGenerated, true))
            XGlobal::generateLevelsAI();
        else if (serverCrashed) // what failed earlier is tried again with each return to the garage
            loginZubCloud();
        else if (!myselfPlayer)
            LocalDB::requestTimeServer(0); // its answer leads to the login
        requestMailData({});
        requestNoticeData({});
    });
}

void OnlineState::updateExtraData() { requestExtraData(0, 0, {}); }
