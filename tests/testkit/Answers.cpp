#include "testkit/Answers.h"

#include <gtest/gtest.h>

#include <fstream>
#include <optional>
#include <utility>

#include "core/LocalDB.h"
#include "online/Reply.h"
#include "online/ZubCloud.h"
#include "testkit/Paths.h"

std::string tokenWord() {
    const Json services = Json::parse(std::ifstream(dataFolder() + "/Data/Services.json"));
    return services["servers"]["tokenWord"];
}

std::string answerTo(GameRun& game, const std::function<void(TextAction)>& send) {
    std::optional<std::string> answer;
    send([&](const std::string& text) { answer = text; });
    EXPECT_TRUE(game.await([&] { return answer.has_value(); }));
    return answer.value_or("");
}

std::string addPlayer(GameRun& game, const std::string& name, PlayerElsewhere player) {
    const std::string device = std::exchange(LocalDB::deviceCloudUid, "device-of-" + name);
    ZubCloud& cloud = ZubCloud::Instance();
    const auto ask = [&](const std::function<void(TextAction)>& send) { return answerTo(game, send); };
    const std::string uid = json::textOf(
        reply::data(ask([&](const TextAction& done) { cloud.UserLoginAES(done, ZubCloud::PlatFormType::none, ""); })));
    player.profile["name"] = name;
    player.record["dataTag"] = player.list;
    ask([&](const TextAction& done) { cloud.UploadJsonDataAES(done, uid, "U9172_", json::write(player.profile), 10000); });
    ask([&](const TextAction& done) { cloud.UploadJsonDataAES(done, uid, player.list, json::write(player.record), 10000); });
    ask([&](const TextAction& done) { cloud.SubmitScoreAES(done, uid, player.list, player.score, 10000); });
    LocalDB::deviceCloudUid = device;
    return uid;
}
