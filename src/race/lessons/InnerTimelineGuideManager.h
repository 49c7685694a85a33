#pragma once

#include <array>

#include "core/GuideTypes.h"
#include "engine/Component.h"
#include "engine/Maths.h"

class PlayableDirector;

// Plays the films of the first race, and hands the race back after each.
class InnerTimelineGuideManager : public Component, public GuideTypes {
public:
    static inline Ref<InnerTimelineGuideManager> instance; // null where there are none
    static void describe(Describe& d);

    Ref<PlayableDirector> cg1Director, cg2Director, driftDirector, overtakeDirector;
    Ref<SceneObject> cgCameraObj;
    Ref<SceneObject> selectControlCarPos, driftRightCarPos; // where the player's car goes on
    float cg1StartTime = 0, cg2StartTime = 0, cgDriftStartTime = 0, cgOvertakeStartTime = 0;

    void PlayTimelineGuide(GuideType guideType);  // Welcome, SelectControl, AutoDriftRight, GuideEnd: in this order
    void PauseTimelineGuide(GuideType guideType); // back into the race: SelectControl, DriftRight, GuideEnd
    void handOver(GuideType guideType);           // what follows the film that ends with this step
    bool isPlaying() const { return playing() != nullptr; }
    static bool skipped(); // to the end of the film, if one plays
    void OnSkip() { skipped(); }

    void created() override;
    void started() override;
    void destroyed() override;

private:
    std::array<PlayableDirector*, 4> films() const; // null where the scene has none
    PlayableDirector* playing() const;
    void stopAll();
    void putPlayer(const SceneObject* place, bool turn);
};

// Called by the films.
class OnAnimatorEvent : public Component {
public:
    static void describe(Describe& d);
    void OnPlaySound(std::string soundName);

    // Spare: nothing in the game calls these.
    void OnStopSound(std::string soundName);
    void OnStartSkidMark(std::string carName); // of a car below this object
    void OnStopSkidMark(std::string carName);
    void ShowNextGuide(std::string guideType); // earlier than the film's end

private:
    void setSkid(const std::string& carName, bool state);
};
