/*
 * Gives the analytics calls empty bodies, so the game can make them at any point without effect.
 * PreDownload.cpp, for one, builds names such as "download_new_map_start" and passes them here,
 * where they are dropped.
 */
#include "core/XGlobal.h"

// NOT BUILT YET: nothing is reported.
void AnalyticsState::TrackEvent_Firebase(const std::string&, const std::string&) {}
// The TextAction is not called, here or in the level functions below, so nothing that must happen
// may depend on it.
void AnalyticsState::TrackEvent_Pim(const std::string&, const std::string&, const std::string&, int, int, const TextAction&) {}
void AnalyticsState::TrackLevel_Start_Pim(const std::string&, const std::string&, const TextAction&) {}
void AnalyticsState::TrackLevel_Success_Pim(const std::string&, const TextAction&) {}
void AnalyticsState::TrackLevel_Failed_Pim(const std::string&, const TextAction&) {}
void AnalyticsState::TrackLevel_Failed_LevelScoreHighLow_Pim(const std::string&, ScoreType, const TextAction&) {}
void AnalyticsState::TrackEvent_Earn_Gold(const std::string&, int) {}
void AnalyticsState::TrackEvent_Spend_Gold(const std::string&, int) {}
void AnalyticsState::TrackEvent_Earn_Diamonds(const std::string&, int) {}
void AnalyticsState::TrackEvent_Spend_Diamonds(const std::string&, int) {}
void AnalyticsState::TrackEvent_Spend_Money(ConfigEnums::PriceType, const std::string&, int) {}
void AnalyticsState::TrackEvent_Car(int, const std::string&, const std::string&, int) {}
void AnalyticsState::TrackEvent_Control() {}
void AnalyticsState::TrackEvent_Career_Control() {}
void AnalyticsState::ExpDoting() {}
