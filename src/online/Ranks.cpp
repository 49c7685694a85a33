// The own rank, names and likes around the leaderboards.

#include <algorithm>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/Text.h"
#include "online/Reply.h"
#include "online/ZubCloud.h"

void OnlineState::queryMyselfRankIdx(const std::string& rankTag, std::function<void(int)> callBack) {
    // An answer without a readable rank is passed on as -1, so the callback hears of a failure
    // too. An empty callback is allowed.
    auto take = [callBack](const std::string& answer) { callIfSet(callBack, reply::number(reply::data(answer)).value_or(-1)); };
    ZubCloud::Instance().RequestUserRankIdxAES(take, LocalDB::uniqueCloudUid, rankTag);
}

// The test keeps each tag in the list once. The like is only noted here; nothing is sent.
void OnlineState::likePlayer(const std::string& playerTag) {
    if (!isPlayerLiked(playerTag)) likedPlayerList.push_back(playerTag);
}
bool OnlineState::isPlayerLiked(const std::string& playerTag) { return std::ranges::count(likedPlayerList, playerTag) > 0; }

// Compares pointers, not uids, so a clone of the dummy is not the dummy. The first test is needed
// because, without a dummy, a null player would equal it.
bool OnlineState::isDummyParsePlayer(const std::shared_ptr<ParsePlayer>& player) {
    return player && player == XGlobal::dummyAIParsePlayer_New;
}

std::string OnlineState::decodeUserName(const std::string& nameStr) { return text::encode(text::decode(nameStr)); }

// Spare: nothing in the game calls these.

void OnlineState::queryEventRewardMailGoods(const XGameConfigs::Match& match,
                                            std::function<void(std::vector<Goods::GoodsData>, int, int)> successCallBack) {
    const std::string list = "E9172_" + match.newRankTag;
    // Asks for the score first and for the rank in the same list only when the score is readable
    // and not negative. Without such a score or a reward for the rank, the callback stays silent.
    // The rewards are copied, since `match` may be gone when the answer comes.
    auto take = [list, successCallBack, rewards = match.newRewardSet](const std::string& answer) {
        const auto score = reply::number(reply::data(answer));
        if (!score || *score < 0) return;
        queryMyselfRankIdx(list, [=](int rank) {
            const XGameConfigs::Reward* reward = XGlobal::getRewardByEventRank(rewards, rank);
            if (!reward) return;
            const std::vector<Goods::GoodsData> goods{{Goods::GoodsType::Money, Goods::GoodsId::Gold, reward->gold},
                                                      {Goods::GoodsType::Money, Goods::GoodsId::Diamond, reward->diamond}};
            callIfSet(successCallBack, goods, rank, *score);
        });
    };
    ZubCloud::Instance().RequestUserScoreAES(take, LocalDB::uniqueCloudUid, list);
}

std::string OnlineState::makeRankUserInfo(const std::string& countryCode, const std::string& carName, const std::string& userName,
                                          const std::string& rankTag) {
    // Merges into the stored info: an empty argument leaves its entry as it was, and a stored text
    // that is no object starts afresh. The car goes under two keys, with the tag "A" under "car"
    // and "A_car", so a later car for another list does not displace it here.
    Json info = json::parseForeign(LocalDB::rankUserInfo);
    if (!info.is_object()) info = Json::object();
    if (!countryCode.empty()) info["cid"] = countryCode;
    if (!carName.empty())
        for (const std::string& key : {std::string("car"), rankTag + "_car"}) info[key] = carName;
    if (!userName.empty()) info["nick"] = userName;
    LocalDB::updateRankUserInfo(json::write(info));
    return LocalDB::rankUserInfo;
}

// Carries the info of another text into the stored one. The car of this list wins over the general
// one and is then written under both keys. Entries that read as empty are skipped by the other
// overload.
std::string OnlineState::makeRankUserInfo(const std::string& infoData, const std::string& rankTag) {
    const Json info = json::parseForeign(infoData);
    const std::string eventCar = json::textOf(json::member(info, rankTag + "_car"));
    return makeRankUserInfo(json::textOf(json::member(info, "cid")),
                            !eventCar.empty() ? eventCar : json::textOf(json::member(info, "car")),
                            decodeUserName(json::textOf(json::member(info, "nick"))), rankTag);
}
