#pragma once
// What a lower room tells those above, which it does not know. app/RoomCalls.cpp names who listens; without it nobody
// does.

#include <string>

#include "core/Enums.h"

template <typename... Args> struct RoomCall {
    void (*listener)(Args...) = nullptr;
    void operator()(Args... args) const {
        if (listener) listener(args...);
    }
};

struct RoomCalls {
    static inline RoomCall<> configured;                                  // XGameConfigs holds the configuration
    static inline RoomCall<ConfigEnums::MissionType, int> missionCounted; // for tasks and achievements, and by how much
    static inline RoomCall<> missionClaimed;                              // its reward was taken
    static inline RoomCall<> carsChanged;                                 // experience counts anew
    static inline RoomCall<const std::string&> carWon;                    // by configured name
    static inline RoomCall<int> newPartsChanged;                          // parts not yet looked at: how many more
    static inline RoomCall<> profileChanged;                              // name, picture or badge
    static inline RoomCall<bool> blurChanged;
    static inline RoomCall<> quitAsked;
    static inline RoomCall<const std::string&> toast; // a short notice
    static inline RoomCall<int, float> clipAsked;     // in place of a video: its reward id and length in seconds
    static inline RoomCall<bool> wayBack;             // whether there is a window to go back from

    // Questions; without anybody who knows the answer is no.
    static inline bool (*touring)() = nullptr; // a guided tour is on
    static inline bool (*closePanel)() =
        nullptr; // closes what lies under the tips and over all else; true when there was something

    static void countMission(ConfigEnums::MissionType type, int addNum = 1) { missionCounted(type, addNum); }
};
