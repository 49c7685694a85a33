#pragma once

#include <memory>
#include <string>
#include <vector>

#include <nlohmann/json_fwd.hpp>

// The profile record that the backend keeps of a player, under the data key "U9172_".
struct ZubUserTable {
    using Ptr = std::shared_ptr<ZubUserTable>;
    static constexpr const char* dataKey = "U9172_";

    std::string fbUid; // in the social network; "" for a guest
    std::string name, avatarUrl;
    int defAvatar = 0, brandIdx = 0; // chosen built-in avatar and badge
    std::string country;
    std::vector<std::string> friendList;
    int rankScore = 0; // of a score list; not stored
    bool subscribed = false, battlePassVip = false;
    std::string uid;

    static Ptr createUserTableByUid(const std::string& userId);
    static Ptr cloneUserTable(const Ptr& table); // without its social network

    // Reads the answer to the first login: the own record, or null. Marks the backend as down, or as up again.
    static Ptr createMyselfUserTable(const std::string& jsonData);

    // Answers with several records, in their order. An unreadable answer gives none.
    static std::vector<Ptr> createUserTableListByRankScore(const std::string& jsonData); // uid and rankScore
    // Fills the records that were asked for; the n-th answer belongs to the n-th record.
    static void setUserTableListByUserData(const std::vector<Ptr>& tableList, const std::string& jsonData);
    void setUserData(const std::string& userId, const nlohmann::ordered_json& userObj);
    void updateUserData(const std::string& jsonData); // from an answer with this player's record

    // For uploads
    std::string getUserTableAllJsonData() const;
    std::string getUserTableFriendListJsonData() const;
    std::string getUseSubscribedInfoJsonData() const;

    // Spare: nothing in the game calls these.
    static std::vector<Ptr> createUserTableListByUserData(const std::string& jsonData);
    void addFriend(const std::string& friendUid);
    void addUniqueFriend(const std::string& friendUid);
};
