#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/Action.h"
#include "engine/Component.h"
#include "engine/Maths.h"
#include "engine/io/Http.h"
#include "race/RunText.h"

class SceneObject;

// Records the player's runs and replays those of opponents; survives scene changes.
//
// A run is a text: "zub#", for each moment TIME:x,y,z,ax,ay,az,brake,nitro,nodes,distance: and at last "#zub". It travels
// compressed. Runs that ship with the game (RoadRecordData/) have no "zub#".
class PlayerRecord : public Component {
public:
    static inline Ref<PlayerRecord> Instance; // from the first garage on
    static void init();                       // makes it, once

    static constexpr float TIME_INTERVAL = 0.02f; // s: samples lie further apart
    static constexpr std::string_view TRACK_DATA_VERIFY_START_FLAG = "zub#", TRACK_DATA_VERIFY_END_FLAG = "#zub";
    static constexpr std::size_t kLeastBytes = 1024; // so little, or less, is no run
    enum Value {
        CAR_POS_X,
        CAR_POS_Y,
        CAR_POS_Z,
        CAR_ANGLE_X,
        CAR_ANGLE_Y,
        CAR_ANGLE_Z,
        CAR_BRAKE,
        CAR_NITRO,
        CAR_PATH_COUNT,
        CAR_TARGET_DIS,
        kValues
    };

    // --- an opponent's run
    std::shared_ptr<AsyncOperation> downloadingProgress, loadingLocalProgress; // of the opponent's run, null for none
    bool trackDataVerifyOk = false;                                            // an opponent's run is loaded
    float totalRunTime = 0;                                                    // s that the ghost has driven

    // Fetches the run of XGlobal::opponentPlayer, with its record, and begins a recording. One of the actions is called, once.
    void initOpponentData(Action successAction, Action failedAction);
    // From the text of a run into the lists below.
    void ParseTrackData(bool localFile, std::optional<std::string> text, Action successAction, Action failedAction);
    std::deque<float> timeList; // s of its own race
    std::array<std::deque<float>, kValues> carDataList;

    // --- the recording
    std::string playerRecordData;
    bool startRecord = false, startRestore = false; // recording and replay, switched together
    void beginRecording();                          // an empty one; samples follow once it is switched on
    void updateStartState(bool state);              // on with an event's countdown
    std::string getTrackRecordByteData();           // the closed text
    // The player's run as others can load it; null when there is too little of it.
    std::optional<std::string> getCompressedTrackData();
    // The same as it ships with the game.
    std::optional<std::string> getBuiltInTrackData();
    static std::optional<std::string> getDecompressedTrackData(std::string_view originByte); // null for what is no run

    // --- its ghost
    Ref<SceneObject> opponentCarTrans;
    void initCar();                  // places it at its start
    void setOpacity(float share);    // 0..1
    void setOpponentCarToStartPos(); // at the first sample
    // The player's place against it: 1 or 2.
    int checkMyselfRank(int myselfPathCount, int myselfTargetDis) const;
    void DestroyOpponent(); // and the loaded run

    void physicsStep() override;
    void frame() override;

private:
    void initRecordDataSuccess(const Action& successAction);
    void initRecordDataFailed(const Action& failedAction);
    void endLoad();
    void download(std::string url, const Action& successAction, const Action& failedAction);
    void loadBuiltIn(const std::string& name, const Action& successAction, const Action& failedAction);
    void clearRun();
    bool readSample(std::string_view time, std::string_view values);
    bool readSamples(std::string_view text); // false: a number in it is none
    void record();
    void replay();
    void takeSample();
    void drawGhost();
    void fadeGhost();

    TaskHandle timeOut_, clearing_;
    WebRequest request_;
    bool loadingEnded_ = true, endFlagAdded_ = false;
    float curTime_ = 0, lastWriteTime_ = 0; // s
    float restoreTimeDis_ = 0;              // s from the race's clock to that of the run

    // Where the ghost was at a moment of its run.
    struct Pose {
        float time = 0;
        Vec3 position{0};
        Quat rotation{1, 0, 0, 0};
    };
    Pose headPose() const;
    Pose poseAt(float time) const; // between the last sample taken and the next one
    Pose taken_, stepped_, lastStepped_;

public:
    // Spare: nothing in the game calls these.
    static bool IsInstanceNull() { return !Instance; }
    int getDataCount() const { return static_cast<int>(timeList.size()); }   // samples that are still to come
    static std::optional<std::string> readData(const std::string& fileName); // of the player's folder; null for none
    void initRecordData(const std::string& fileName); // adds the samples of a plain text, up to what cannot be read
    static void testCompressData();                   // of the file "1_0": tells how much smaller it gets, and how fast
    void TestLoadLocalData();                         // a run of the game, to see it arrive
    SceneObject* getOpponentCarTrans() const { return opponentCarTrans; }
    void disposeDownload(); // nothing is reported before the time-out
    // Colour and shader of the ghost's painted parts; with `setOtherMod` its wheels take the shader too. It wears its parts, and
    // has no root that drives or collides, since initCar(): nothing is left for `changeRoot` and its delay to do.
    void setOpponentCarShader(bool changeRoot, Color color, const std::string& shaderName, bool setOtherMod,
                              float destoryRootDelayTime);
    void updateOpponentCarColor(Color color, bool setWheel);
    void updateOpponentCarAlpha(float) {}
    static float setFloatDeci1(float value) { return runtext::cut(value, 1); }
    static float setFloatDeci2(float value) { return runtext::cut(value, 2); }
    static float setFloatDeci3(float value) { return runtext::cut(value, 3); }
    static float setFloatDeci4(float value) { return runtext::cut(value, 4); }
};
