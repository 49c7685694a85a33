#pragma once

#include <string>

#include "core/Action.h"

// Scene switch and the tables behind pictures and texts. Used as XGlobal::LoadGameLevel and so on.
struct UiState {
    static inline bool loadingGameScene = false;    // a race is loaded or played, not the garage
    static inline std::string nextLoadingSceneName; // what the loading scene is to load
    static inline std::string EventLevelIconFolder = "TransferedPictures/Badge/";
    static void LoadGameLevel(const std::string& levelName);
    static void LoadGarageLevel(const std::string& levelName, const Action& action = {});
};
