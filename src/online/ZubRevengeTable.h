#pragma once

#include <memory>
#include <string>
#include <vector>

#include <nlohmann/json_fwd.hpp>

// The backend's record of those who beat a player in one event. Each rank tag here is the whole data key: dataKey(tag).
struct ZubRevengeTable {
    using Ptr = std::shared_ptr<ZubRevengeTable>;
    static std::string dataKey(const std::string& eventTag) { return "R9172_" + eventTag; }

    std::string dataTag;
    std::vector<std::string> revengeList; // uids
    std::string uid;

    static Ptr createRevengeTableByUid(const std::string& userId, const std::string& rankTag);
    static Ptr createRevengeTable(const std::string& userId, const std::string& rankTag, const std::string& jsonData);
    void setRevengeData(const std::string& userId, const std::string& rankTag, const nlohmann::ordered_json& revengeObj);

    // Spare: nothing in the game calls these.
    void addRevenger(const std::string& revengerUid) { revengeList.push_back(revengerUid); }
    void addUniqueRevenger(const std::string& revengerUid);
    std::string getRevengeTableJsonData() const; // for uploads
};
