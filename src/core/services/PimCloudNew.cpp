#include "core/services/PimCloudNew.h"

#include "backend/Wire.h"
#include "core/services/Servers.h"
#include "core/services/VornSdk.h"
#include "core/services/ZubHttpHelper.h"
#include "core/store/StorePlayer.h"

namespace {

void send(wire::Command command, wire::Fields values, const TextAction& listener) {
    const std::string base = Servers::url(Servers::Server::statistics);
    if (base.empty()) return callIfSet(listener, "");
    values.insert(values.end(), {{"appid", VornSdk::GetConfig(VornSdk::CONFIG_KEY_APP_ID)},
                                 {"uid", StorePlayer::ownDeviceUid()},
                                 {"version", VornSdk::GetConfig(VornSdk::CONFIG_KEY_VERSION_CODE)}});
    const wire::Kind& kind = wire::kindOf(command);
    ZubHttpHelper::Instance()->MakeRequest(base + std::string(kind.plain), listener,
                                           wire::arrange(wire::orderOf(kind, wire::Form::Plain, values), values), {}, 10,
                                           ZubHttpHelper::Accept::AnyCode);
}

} // namespace

void PimCloudNew::TrackEvent(const std::string& event1, const std::string& event2, const std::string& event3, int pubchase,
                             int num_count, const TextAction& listener) {
    send(wire::Command::TrackEvent,
         {{"event1", event1},
          {"event2", event2},
          {"event3", event3},
          {"pubchase", std::to_string(pubchase)},
          {"num_count", std::to_string(num_count)}},
         listener);
}
void PimCloudNew::TrackLevel_Start(const std::string& level_id, const std::string& level_name, const TextAction& listener) {
    send(wire::Command::TrackLevelStart, {{"level_id", level_id}, {"level_name", level_name}}, listener);
}
void PimCloudNew::TrackLevel_Success(const std::string& level_id, const TextAction& listener) {
    send(wire::Command::TrackLevelSuccess, {{"level_id", level_id}}, listener);
}
void PimCloudNew::TrackLevel_Failed(const std::string& level_id, const TextAction& listener) {
    send(wire::Command::TrackLevelFailed, {{"level_id", level_id}}, listener);
}
void PimCloudNew::TrackLevel_Failed_LevelScoreHighLow(const std::string& level_id, int scoreType, const TextAction& listener) {
    send(wire::Command::TrackLevelScore, {{"level_id", level_id}, {"is_hign", std::to_string(scoreType)}}, listener);
}
