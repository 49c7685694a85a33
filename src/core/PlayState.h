#pragma once
// What is being played now: known on every floor. Used as XGlobal::curCfgMatch and so on.

#include "core/MatchKind.h"
#include "core/config/XGameConfigs.h"

struct PlayState {
    NESTED_ENUM(GameType, Normal, Activity)
    NESTED_ENUM(AiType, Crazy, Normal, Fool) // strength of all opponents of a match

    static inline XGameConfigs::Match* curCfgMatch = nullptr; // the race being played
    static MatchKind matchKind() {                            // Classic when there is none
        return curCfgMatch ? curCfgMatch->kind() : MatchKind::of(XGameConfigs::MatchType::Classic);
    }
    static inline GameType gameType = GameType::Normal;
    static inline bool eventRacing = false;       // the coming or running race is an event
    static inline int curBigLv = 0, curSubLv = 0; // career chapter and race
    static inline int curlv = 0;                  // career race counted over all chapters
    // The career's first three; events and ladders have no number in it.
    static bool inFirstRaces() { return !eventRacing && gameType == GameType::Normal && curlv >= 0 && curlv <= 2; }
    static inline AiType curMatchAiType = AiType::Normal;
    static inline bool testDriveFlag = false;
    static inline DrivingLicense curDrivingLicense = DrivingLicense::None; // by the player's experience
};
