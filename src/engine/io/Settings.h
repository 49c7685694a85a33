#pragma once
// The player's stored values: an integer, a float or a text for each key.
//
// A write counts at once in memory. The disk follows in one transaction: at save(), else about a second after the first change.
// Two copies are kept in the persistent folder (Files.h), so that a damaged one costs nothing; it is put aside.

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Settings {

// Another game has the store, or it exists and cannot be read. what() says so to the player.
struct Unavailable : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Reads the store and keeps other games off it until close(). Waits a while for a fault to pass, then throws Unavailable.
// The first use opens it too.
void open();

// The default also when the key holds another kind.
std::int32_t getInt(std::string_view key, std::int32_t fallback = 0);
float getFloat(std::string_view key, float fallback = 0);
std::string getText(std::string_view key, std::string_view fallback = {});
void setInt(std::string_view key, std::int32_t value);
void setFloat(std::string_view key, float value);
void setText(std::string_view key, std::string_view value);
bool hasKey(std::string_view key);
void deleteKey(std::string_view key);
void deleteAll();

// At notable moments, when the game pauses and when it quits. False when the disk refused: the game goes on and tries again.
bool save();
bool isFailing();                    // the last attempt to write failed
bool isLost();                       // the store was damaged beyond repair, was put aside, and the player began anew
void endOfFrame(double realSeconds); // how long the frame took
void close();                        // saves; the next use reads the store again, as a newly started game does

// What changes while a group lives reaches the disk together or not at all: a price and the good that it pays for.
//
//     {
//         const Settings::Group purchase;
//         LocalDB::updateGold(-price);
//         LocalDB::updateCarUnlocked(car, name, true); // may call save(): it waits for the end of the group
//     }
//     LocalDB::save(); // on the disk at once; without it within a second
//
// Groups nest. End one in the frame that began it: nothing at all is written while it lives.
class Group {
public:
    Group();
    ~Group();
    Group(const Group&) = delete;
    Group& operator=(const Group&) = delete;
};

} // namespace Settings
