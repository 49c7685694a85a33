#pragma once

#include <memory>
#include <string>

// The profile record that the backend keeps of a player.
struct ZubUserTable {
    std::string uid, name, country;
    int defAvatar = 0, brandIdx = 0;
    static std::shared_ptr<ZubUserTable> createUserTableByUid(const std::string& userId) {
        auto table = std::make_shared<ZubUserTable>();
        table->uid = userId;
        return table;
    }
};
