#include "ui/UiState.h"

#include "engine/World.h"

// NOT BUILT YET: the loading screen between the scenes.
void UiState::LoadGameLevel(const std::string& levelName) {
    loadingGameScene = true;
    nextLoadingSceneName = levelName;
    World::loadAsync(levelName);
}
void UiState::LoadGarageLevel(const std::string& levelName, const Action&) {
    loadingGameScene = false;
    nextLoadingSceneName = levelName;
    World::loadAsync(levelName);
}
