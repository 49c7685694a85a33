#pragma once

#include <memory>
#include <string>
#include <vector>

#include <nlohmann/json_fwd.hpp>

// The backend's record of a player in one event: the car of the run, its levels and parts (save keys), and the score.
// Each event tag here is the whole data key: dataKey(tag).
struct ZubEventTable {
    using Ptr = std::shared_ptr<ZubEventTable>;
    // Also the name of the event's score list, and the beginning of the score's key in the player store.
    static std::string dataKey(const std::string& eventTag) { return "E9172_" + eventTag; }

    std::string dataTag;
    std::string carName;
    std::string realCarName; // the record's car, when this game has no model of it and carName is a similar one
    int time = 0;            // ms
    int accLv = 0, handleLv = 0, topSpdLv = 0, nosSpdLv = 0;
    int colorIdx = 0, tailIdx = 0, wheelIdx = 0, bumpersFIdx = 0, bumpersRIdx = 0, licenseIdx = 0;
    int nitroFxIdx = 0; // not stored
    int decalIdx = 0, exhaustIdx = 0, hoodIdx = 0, sideSkirtsIdx = 0;
    int curEventMatchIdx = 0;
    std::string trackFile; // a run of the game by its name, or a runLink(); none where that is of earlier roads
    int likeNum = 0, score = 0;
    int rankIdx = 9999; // not stored
    std::string uid;

    // The file's address, "#roads" and their edition, "#zub" and the match that the run belongs to.
    static std::string runLink(const std::string& address, int match);
    float performance() const; // of the car as it was driven

    static Ptr createEventTableByUid(const std::string& userId, const std::string& eventTag);
    static Ptr cloneEventTable(const Ptr& table);

    static Ptr createEventTable(const std::string& userId, const std::string& eventTag, const std::string& jsonData);
    // One record for each player who has one, in the answer's order. An unreadable answer gives none.
    static std::vector<Ptr> createEventTableList(const std::string& eventTag, const std::string& jsonData);
    // The n-th like count belongs to the n-th record.
    static void updateEventTableListLikeNum(const std::vector<Ptr>& tableList, const std::string& jsonData);
    // Throws std::invalid_argument when a number is none.
    void setEventData(const std::string& userId, const std::string& eventTag, const nlohmann::ordered_json& eventObj);

    // For uploads
    std::string getEventTableAllJsonData() const;
    std::string getEventTableLikeNumJsonData() const;
    std::string getEventTableTrackFileJsonData(int matchDataIdx, const std::string& fileUrl) const; // "": not this match's

    // Spare: nothing in the game calls these.
    void updateEventData(const std::string& eventTag, const std::string& jsonData);
};
