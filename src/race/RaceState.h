#pragma once
// Which race is played and how it is set up. Used as XGlobal::curCfgMatch and so on.

#include <memory>
#include <string>
#include <vector>

#include "core/PlayState.h"

class ParsePlayer;

// Strength of a casino opponent against the player's car.
NAMED_ENUM(DummyPlayerType, VegetableDog, Middle, LittleGood, Good, VeryGood)

struct RaceState : PlayState {
    NESTED_ENUM(LastGameState, None = -1, Failed, Star1, Star2, Star3, EventFaild, EventSuccess)

    static inline XGameConfigs::Match* guideMatch = nullptr;       // the first race, with its lessons; null when there is none
    static XGameConfigs::Match* careerMatch(int bigLv, int subLv); // null when there is no such race
    static XGameConfigs::Match* careerMatch() { return careerMatch(curBigLv, curSubLv); }
    static inline int lastLv = 0;  // as curlv
    static int careerRaceNumber(); // as curlv, of curBigLv and curSubLv
    static inline LastGameState lastGameState = LastGameState::None;
    static inline float curMatchNeedPerformance = 0, curCarPerformance = 0, curCarMaxPerformance = 0;
    static inline bool readied = false; // the countdown is over
    static inline bool canTestDrive = false;
    static inline int carSaleIdx = -1;
    static inline bool isPlayerHappy = false, canFreeRepair = true;

    // Strength of generated opponents
    static inline float subLevelFactor = 0.3f;

    static inline std::string gameUIPrefab = "UIPrefab/GameUI";         // template of the race's display; "" none
    static inline XGameConfigs::Racer dummyAIRacer, dummyAICasinoRacer; // computer opponents of the events

    static inline std::shared_ptr<ParsePlayer> dummyAIParsePlayer_New; // the season's opponent when nobody is found

    static void generateEventDummyPlayer();
    static std::shared_ptr<ParsePlayer> getDummyPlayer(DummyPlayerType type, const std::string& rankTag);
    static XGameConfigs::Racer getRacerByParsePlayer(const ParsePlayer& parsePlayer);
    static std::string generateAIRacerName();
    static int getRandomColor(); // of the shared paints
    // An opponent from the cars that the rule allows: one car, a class, a list, or all.
    static XGameConfigs::Racer generateAIRacer(int needCarIdx, XGameConfigs::CarRange needCarRange,
                                               const std::vector<int>& needCarsIdx, bool easyAI, bool changeCarIfNotExist);
    static int GetDownloadedSimilarCar(const std::string& needCarName); // the nearest one that has its models
    static int getMatchPerformance(int bigLv, int subLv);               // what the player's car should have
    static void generateLevelsAI();                                     // opponents and required cars of all career matches
    static int getTimeTrailPlace(const XGameConfigs::Match& match, float time); // 1 for the tightest limit kept; 0: none

    // Spare: nothing in the game calls these.
    static XGameConfigs::MatchType getMatchType(const std::string& typeStr);
};
