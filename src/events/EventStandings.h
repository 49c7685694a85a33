#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/Action.h"

class EventResult;
class ParsePlayer;
struct ZubUserTable;

// Takes the result of an event race to the backend, then asks who stands around the player there. What is on its way arrives also
// when nobody looks any more. Made by std::make_shared, as the result opens: the recorded run does not last.
class EventStandings : public std::enable_shared_from_this<EventStandings> {
public:
    explicit EventStandings(std::shared_ptr<EventResult> result);

    // Each is heard once: the upload is over, well or not; the rows are there, or none will come.
    Action uploaded, known;
    void savePlayerParseData(); // begins

    bool dataUploaded = false, uploadTimeOut = false;       // over; nothing was confirmed
    bool dataDownloaded = false, downloadTimeOut = false;   // over; took too long
    std::vector<std::shared_ptr<ParsePlayer>> rankDataList; // the first is the best; each one's `index` is his rank
    int myRankIdx = -1, myselfItemIdx = -1;                 // the player's rank, and his row
    bool newBest = false;                                   // the backend has a run that is the player's best

    std::shared_ptr<ParsePlayer> getRankPlayerData(int idx) const; // null past the rows

    // Spare: nothing in the game calls these.
    std::shared_ptr<ParsePlayer> popRankPlayerByUid(const std::string& uid); // takes the first one out; null: there is none

private:
    using Players = std::vector<std::shared_ptr<ZubUserTable>>;
    void submitScore(TextAction listener) const;
    void confirmed(int matchDataIdx);
    void uploadPlayerDataCompleted();
    void takeRank(int rank);
    void takeRows(const std::string& answer);
    void takeProfiles(Players players, const std::string& answer);
    void queryRankCompleted();
    void later(float seconds, void (EventStandings::*then)());
    void uploadTakesTooLong();
    void downloadTakesTooLong();

    std::shared_ptr<EventResult> result_;
    std::optional<std::string> run_; // as it goes to the backend
};
