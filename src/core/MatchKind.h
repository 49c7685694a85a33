#pragma once
// The kinds of match. Whatever tells one from another stands in this table; nothing else in the game asks for a match's type.
// A new kind is a member at the end of MatchType and an entry here; a new way to end, a class in race/course/RaceEndings.cpp.

#include <optional>

#include "core/Enums.h"

struct MatchKind {
    using Type = ConfigEnums::MatchType;
    using Mission = ConfigEnums::MissionType;
    enum class Ending { AtTheLine, LastCarOut };

    const char *title, *nameTerm, *rulesTerm; // terms are translated
    const char* icon = "";                    // in the lists of races; a name of engine/ui/Icons.cpp

    // --- how it ends, and what counts
    Ending ending = Ending::AtTheLine;   // the last lap ends the race beside any other ending,
    bool endlessLaps = false;            // unless there is no last lap
    bool longerIsBetter = false;         // of the player's times
    bool byTheClock = false;             // places go by the match's star times, not by the order of the cars
    bool duel = false;                   // second is lost: no star
    std::optional<Mission> mission = {}; // that counts these races

    // --- who drives
    int rivals = 5;              // made up to suit the player's progress; 0: those that the match lists
    bool lendsCar = false;       // the match's car, which is offered for sale afterwards
    float rivalsAdaptUntil = -1; // share of the race; -1: depends on their strength

    // --- on the track and on the display
    bool speedPads = false;  // in place of nitro to pick up
    bool duelCamera = false; // a start show of its own, where the track has one
    bool showsLap = true, showsPlace = true, showsStarTimes = false;

    static constexpr MatchKind of(Type type);
};

// No default: the compiler asks for every kind.
constexpr MatchKind MatchKind::of(Type type) {
    switch (type) {
    case Type::Classic:
        return {
            .title = "CLASSIC",
            .nameTerm = "关卡类型1",
            .rulesTerm = "关卡类型说明1",
            .icon = "flag-checkered",
            .mission = Mission::Classic,
        };
    case Type::Elimination:
        return {
            .title = "ELIMINATION",
            .nameTerm = "关卡类型2",
            .rulesTerm = "关卡类型说明2",
            .icon = "user-times",
            .ending = Ending::LastCarOut,
            .endlessLaps = true,
            .longerIsBetter = true,
            .mission = Mission::Elimination,
            .rivalsAdaptUntil = 0.1f,
            .showsLap = false,
        };
    case Type::OneVsOne:
        return {
            .title = "1 VS 1",
            .nameTerm = "关卡类型3",
            .rulesTerm = "关卡类型说明3",
            .icon = "exchange",
            .duel = true,
            .mission = Mission::Vs,
            .rivals = 1,
            .duelCamera = true,
        };
    case Type::TimeTrail:
        return {
            .title = "TIME TRAIL",
            .nameTerm = "关卡类型4",
            .rulesTerm = "关卡类型说明4",
            .icon = "clock-o",
            .byTheClock = true,
            .mission = Mission::Timer,
            .rivals = 0,
            .speedPads = true,
            .showsPlace = false,
            .showsStarTimes = true,
        };
    case Type::TestDrive:
        return {
            .title = "TEST DRIVE",
            .nameTerm = "关卡类型5",
            .rulesTerm = "关卡类型说明5",
            .icon = "car",
            .duel = true,
            .mission = Mission::TestDrive,
            .rivals = 1,
            .lendsCar = true,
        };
    case Type::DriftMode:
        return {
            .title = "DRIFT",
            .nameTerm = "Race_Drift",
            .rulesTerm = "关卡类型说明6",
            .rivals = 0,
        };
    }
    return of(Type::Classic); // a ladder's number that no kind has
}
