#pragma once
#include <string>

#include "engine/Component.h"

class Toggle;

// Changes to and fro between scenes, to see what memory that takes.
namespace MemoryTest {

inline const std::string kFolder = "Developers/"; // of the scenes; the game has a "Loading" too

class Menu : public Component {
public:
    static void describe(Describe& d);
    static inline std::string nextSceneName;
    static inline bool useLoadingScene = false, delayLoading = false;
    Ref<Toggle> useLoadingSceneToggle, delayLoadingToggle;

    void OnClick(SceneObject* button); // "LoadMenu", "LoadA", "LoadB"
    void OnLoadingToggleValueChanged(bool on) { useLoadingScene = on; }
    void OnDelayToggleValueChanged(bool on) { delayLoading = on; }
    void started() override;
};

class LoadingScene : public Component {
public:
    static void LoadScene(std::string sceneName); // "": the menu
    void started() override;
};

} // namespace MemoryTest
