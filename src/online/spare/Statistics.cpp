#include "core/LocalDB.h"
#include "core/services/UserDataStatisticsManager.h"
#include "online/Reply.h"
#include "online/ZubCloud.h"

// Spare: nothing in the game calls these.

void UserDataStatisticsManager::Upload(const std::map<std::string, int>& dataDic, BoolAction callBackAction) {
    if (LocalDB::uniqueCloudUid.empty()) return;
    auto take = [callBackAction](const std::string& answer) {
        const Json status = json::member(json::parseForeign(answer), "status"); // here a text will do, too
        callIfSet(callBackAction, text::parseInt(json::textOf(status)) == 1);
    };
    ZubCloud::Instance().UploadStatistics(LocalDB::uniqueCloudUid, json::write(dataDic), take);
}
