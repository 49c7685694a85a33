#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/Action.h"
#include "engine/Task.h"
#include "engine/WallClock.h"
#include "online/ZubEventTable.h"
#include "online/ZubRevengeTable.h"
#include "online/ZubUserTable.h"

// A player of the online events with the records that the backend keeps: the own one (XGlobal::myselfPlayer), an opponent, a row
// of a leaderboard, or one who exists on this device alone. Made by std::make_shared.
class ParsePlayer : public std::enable_shared_from_this<ParsePlayer> {
public:
    ParsePlayer(ZubUserTable::Ptr table, int idx, bool me, bool revenge)
        : index(idx), isMe(me), isRevenge(revenge), userTable(std::move(table)) {}
    static std::shared_ptr<ParsePlayer> clonePlayer(const std::shared_ptr<ParsePlayer>& player); // neither own nor revenge

    int index = 0; // in the list that the player was made for
    bool isMe = false, isRevenge = false;
    bool isChangeName = false;     // plays under a made-up name
    ZubUserTable::Ptr userTable;   // each may be missing
    ZubEventTable::Ptr eventTable; // of the event being raced
    ZubRevengeTable::Ptr revengeTable;

    // --- to read: a missing record reads as an empty one
    const std::string& uid() const { return user().uid; }
    const ZubUserTable& user() const;
    const ZubEventTable& event() const; // without one, a time that nobody is slower than
    int curEventScore() const;
    const std::vector<std::string>& revengeList();

    // --- to change. The own record of an earlier event gives way to an empty one of the present event.
    ZubEventTable* changeEvent(); // null: there is no record

    // --- from the backend. A second call for the same event is dropped while one runs, with its action.
    // `completeAction` is heard when there is a record, `noRecordAction` when the answer brings none.
    void fetchCurEventParseObj(Action completeAction, bool clearEventTableImmediate, Action noRecordAction = {});
    void fetchCurRevengeParseObj(Action completeAction); // heard after every answer
    void syncEventTableScore(Action completeAction);     // heard after every answer
    void updateUid(const std::string& jsonData);         // from the answer to a repeated login
    // A player's new run takes the place of the one before, under the same link: brings the record of the one that is there
    // now. Heard after every answer.
    void fetchLatestRun(Action completeAction);

    // --- to the backend. The action is heard when the backend has it; never, when there is nothing to send.
    void saveAllUserInfo(Action saveCompleteAction, Action failedAction = {}); // heard in place of the other one
    void saveUserFriendList(Action saveCompleteAction);
    void saveSubscribedInfo();
    void saveAllEventInfo(std::function<void(int)> saveCompleteAction, const std::string& eventTag, int matchDataIdx,
                          Action failedAction = {}); // heard in place of the other one
    void saveEventLikeNumInfo(Action saveCompleteAction, const std::string& eventTag);
    void saveUserTrackFile(std::string fileBytes, const std::string& eventTag,
                           int matchDataIdx); // and where it is, into the record
    void saveEventTrackFileInfo(Action saveCompleteAction, const std::string& eventTag, int matchDataIdx,
                                const std::string& fileUrl);

    // Spare: nothing in the game calls these.
    void addToFriendList(const std::string& uid);
    void addRevengePlayer(const std::string& revengerUid);
    void removeRevengePlayer(const std::string& revengerUid);
    void saveRevengeInfo(Action saveCompleteAction, const std::string& eventTag);
    void setEventTable(ZubEventTable::Ptr table) { eventTable = std::move(table); }
    void increaseLikeNum() {} // the backend counts them
    // The backend tells no dates of a record.
    static constexpr WallClock::Date maxOriginDate{.year = 2050, .dayOfWeek = 6};
    WallClock::Date eventObjCreatedAt() const { return maxOriginDate; }
    WallClock::Date eventObjUpdatedAt() const { return maxOriginDate; }

private:
    // A fetch holds the others off until its answer is there, or for 10 s.
    struct Fetch {
        bool running = false;
        std::string tag; // of the event
        TaskHandle timeOut;
        void begin(const std::shared_ptr<ParsePlayer>& player, Fetch ParsePlayer::*member);
        void end();
    };
    Fetch eventFetch_, revengeFetch_;
    void save(const std::string& dataTag, const std::string& json, int expireSeconds, Action saveCompleteAction,
              Action failedAction = {});
};
