/*
 * Goes back and forth between scenes from a few buttons, directly or through a loading scene. Menu
 * puts the choice into static fields, which outlive the scene that it sits in. LoadingScene reads
 * them when it starts and loads the chosen scene, at once or after a delay.
 */
#include "devtools/MemoryTest.h"

#include "core/DelayInvoke.h"
#include "engine/Describe.h"
#include "engine/World.h"
#include "engine/ui/Controls.h"

namespace MemoryTest {

static const bool registered [[maybe_unused]] = ComponentType::add(ComponentType::of<Menu>(), "MemoryTestMenu") &&
                                                ComponentType::add(ComponentType::of<LoadingScene>(), "MemoryTestLoadingScene");

void Menu::describe(Describe& d) {
    d.field("useLoadingSceneToggle", &Menu::useLoadingSceneToggle)
        .field("delayLoadingToggle", &Menu::delayLoadingToggle)
        .handler("OnClick", &Menu::OnClick)
        .handler("OnLoadingToggleValueChanged", &Menu::OnLoadingToggleValueChanged)
        .handler("OnDelayToggleValueChanged", &Menu::OnDelayToggleValueChanged);
}

void Menu::started() {
    // The toggles show what the static fields still hold from an earlier visit.
    if (useLoadingSceneToggle) useLoadingSceneToggle->setIsOn(useLoadingScene);
    if (delayLoadingToggle) delayLoadingToggle->setIsOn(delayLoading);
}

void Menu::OnClick(SceneObject* button) {
    if (button->name == "LoadMenu")
        nextSceneName = "Menu";
    else if (button->name == "LoadA")
        nextSceneName = "SceneA";
    else if (button->name == "LoadB")
        nextSceneName = "SceneB";
    // A button with another name leaves nextSceneName as it was, so the last choice loads again;
    // before the first choice nothing happens.
    if (!nextSceneName.empty()) World::loadAsync(kFolder + (useLoadingScene ? "Loading" : nextSceneName));
}

void LoadingScene::started() {
    if (Menu::delayLoading)
        DelayInvoke::DelayDo([] { LoadScene(Menu::nextSceneName); }, 2);
    else
        LoadScene(Menu::nextSceneName);
}

void LoadingScene::LoadScene(std::string sceneName) {
    World::loadAsync(kFolder + (sceneName.empty() ? "Menu" : sceneName));
    Resources::releaseUnused();
}

} // namespace MemoryTest
