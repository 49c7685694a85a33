#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "online/ZubUserTable.h"
#include "race/RaceState.h"

class ParsePlayer;

// Looks for players whose recorded run of the chosen casino match can be raced. The match's score list holds the power of the car
// that each one drove. One steps it each frame; a search that was stopped hears nothing more.
class CasinoSearch {
public:
    using List = std::vector<std::shared_ptr<ParsePlayer>>;
    static constexpr float patience = 12.5f; // s

    // Cars from `least` to `most` power. `found` hears once who there is, perhaps nobody; `myself` when the own record is there.
    void begin(int least, int most, std::function<void()> myself, std::function<void(List)> found);
    void stop() { search_.reset(); }
    bool isRunning() const { return search_ != nullptr; }
    void step(float seconds);

    // Whom the player meets: one of those found; on his first duel, or when nobody is there, a made-up driver. Null: nobody.
    static std::shared_ptr<ParsePlayer> choose(const List& found, DummyPlayerType strength);

private:
    struct Search {
        int least, most;
        std::string key; // of the match's records
        std::function<void()> myself;
        std::function<void(List)> found;
        float left = patience;
    };
    using Running = std::weak_ptr<Search>;
    void requestScores(const Running& search);
    void takeScores(const Running& search, const std::string& answer);
    void requestRecords(const Running& search, const std::vector<ZubUserTable::Ptr>& users, const std::string& uids);
    void end(List found);

    std::shared_ptr<Search> search_;
};
