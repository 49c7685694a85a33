#include "core/services/PimCloudNew.h"

#include "core/services/Servers.h"
#include "core/services/VornSdk.h"
#include "core/services/ZubHttpHelper.h"
#include "core/store/StorePlayer.h"

namespace {

// The application and, unless it is to stay unnamed, the device go first.
void send(const char* path, WebRequest::Fields fields, const TextAction& listener, bool namesDevice = true) {
    const std::string base = Servers::url(Servers::Server::statistics);
    if (base.empty()) return callIfSet(listener, "");
    if (namesDevice) fields.emplace(fields.begin(), "uid", StorePlayer::ownDeviceUid());
    fields.emplace(fields.begin(), "appid", VornSdk::GetConfig(VornSdk::CONFIG_KEY_APP_ID));
    ZubHttpHelper::Instance()->MakeRequest(base + "/api/Dot/" + path, listener, std::move(fields), {}, 10,
                                           ZubHttpHelper::Accept::AnyCode);
}
std::pair<std::string, std::string> version() { return {"version", VornSdk::GetConfig(VornSdk::CONFIG_KEY_VERSION_CODE)}; }

} // namespace

void PimCloudNew::TrackEvent(const std::string& event1, const std::string& event2, const std::string& event3, int pubchase,
                             int num_count, const TextAction& listener) {
    send("OnEventVer",
         {{"event1", event1},
          {"event2", event2},
          {"event3", event3},
          {"pubchase", std::to_string(pubchase)},
          {"num_count", std::to_string(num_count)},
          version()},
         listener);
}
void PimCloudNew::TrackLevel_Start(const std::string& level_id, const std::string& level_name, const TextAction& listener) {
    send("StartLevelVer", {{"level_id", level_id}, {"level_name", level_name}, version()}, listener);
}
void PimCloudNew::TrackLevel_Success(const std::string& level_id, const TextAction& listener) {
    send("LevelSuccessVer", {{"level_id", level_id}, version()}, listener);
}
void PimCloudNew::TrackLevel_Failed(const std::string& level_id, const TextAction& listener) {
    send("LevelFailedVer", {{"level_id", level_id}, version()}, listener);
}
void PimCloudNew::TrackLevel_Failed_LevelScoreHighLow(const std::string& level_id, int scoreType, const TextAction& listener) {
    send("LevelScoreHighLowCountAndRateVer", {{"level_id", level_id}, version(), {"is_hign", std::to_string(scoreType)}},
         listener, false);
}
