#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/Action.h"
#include "engine/Component.h"

class AudioClip;
class Image;
class Text;

// What the player sees between garage and race: the cover over the old scene, and the loading screen that lives on into the new
// one.
class LoadingScreen : public Component {
public:
    static void describe(Describe& d);

    Ref<SceneObject> normalPanel, eventPanel; // career and events
    Ref<Text> tipsTxt, levelTxt, sceneTxt, eventDownloadingProgressTxt;
    Ref<Text> typeTxt, ruleTxt;                // what kind of race this is, and how it is won
    Ref<Image> progressBar, matchSceneTypeImg; // the second is optional
    Ref<SceneObject> loadOkTip;                // optional

    std::shared_ptr<AsyncOperation> loadingOperation; // null until the scene itself loads
    bool loadingComplete = false, taped = false;
    Action completeAction;

protected:
    void init(bool toRace);
    virtual void prepareNormal();
    virtual void prepareEvent();
    void showRoadPicture(); // duels have none

private:
    std::string tip(); // a term
};

// The cover: placed in the old scene, ends with it.
class DummyLoading : public LoadingScreen {
public:
    static inline Ref<DummyLoading> instance;
    static inline bool gotoGame = true; // to a race
    static DummyLoading* GetInstance() { return instance; }
    static void LoadGameLevel(const std::string& levelName);
    static void LoadGarageLevel(const std::string& levelName, const Action& action);

private:
    static DummyLoading* place();
};

// First child of a UILoadingInit in the scene "Loading".
class UILoading : public LoadingScreen {
public:
    static void describe(Describe& d);
    static inline Ref<UILoading> instance;
    static inline bool gotoGame = true;
    static inline std::string loadAbSceneName; // content bundle of the race loaded last, "" for none
    static UILoading* GetInstance() { return instance; }

    std::vector<Ref<SceneObject>> playerList;      // rows of a career race
    std::vector<Ref<SceneObject>> eventPlayerList; // opponent and player
    std::shared_ptr<AudioClip> loadCompleteClip;
    bool eventRacing = false; // whether the race before was one

    static void LoadGameLevel(const std::string& levelName);
    static void LoadGarageLevel(const std::string& levelName, const Action& action); // the action runs once the garage stands
    void OnTap(bool go);                                                             // starts the race, once
    void OnTapArea() { OnTap(true); }
    bool isPreparing() const { return !loadingOperation; } // waits for a download or an opponent

    void started() override;
    void physicsStep() override;

protected:
    void prepareNormal() override;
    void prepareEvent() override;

private:
    void loadRace(const std::string& levelName);
    void loadBundle(const std::string& levelName, const Action& sceneReady, const Action& backToGarage);
    void loadGarage(const std::string& levelName, const Action& action);
    void loadScene(const std::string& levelName);
    Task CoLoadLevel(std::string levelName);
    void completeRace();
    void fillRow(const Ref<SceneObject>& row, const std::string& carPath, const std::string& car, const std::string& namePath,
                 const std::string& name);
    void showOpponent();
    void showReady(const Ref<SceneObject>& eventRow, bool ready);
    void setShown(bool shown);
};

// Keeps the loading screen across the scene change.
class UILoadingInit : public Component {
public:
    static void describe(Describe& d);
    static inline Ref<UILoadingInit> instance;
    void created() override;
    void OnClick(SceneObject* pressed); // "Btn-Test" starts the game's scenes anew
};
