#pragma once

#include <memory>
#include <string>

// The backend's record of a player in one event: the car of the run, its levels and parts (save keys), and the score.
struct ZubEventTable {
    std::string uid, dataTag, carName;
    int accLv = 0, handleLv = 0, topSpdLv = 0, nosSpdLv = 0;
    int colorIdx = 0, tailIdx = 0, wheelIdx = 0, bumpersFIdx = 0, bumpersRIdx = 0, decalIdx = 0, exhaustIdx = 0, hoodIdx = 0,
        sideSkirtsIdx = 0;
    int curEventMatchIdx = 0, score = 0;
    static std::shared_ptr<ZubEventTable> createEventTableByUid(const std::string& userId, const std::string& eventTag) {
        auto table = std::make_shared<ZubEventTable>();
        table->uid = userId;
        table->dataTag = eventTag;
        return table;
    }
};
