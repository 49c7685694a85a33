#pragma once
// The global state object. Each room of the game owns its share, a struct in its own folder; here they come together
// under one name: XGlobal::curCfgMatch, XGlobal::claimNewGoods. All of it is static.

#include <string>
#include <vector>

#include "content/ContentState.h"
#include "core/Analytics.h"
#include "core/GameSounds.h"
#include "core/MsgFacade.h"
#include "core/RemoteConfig.h"
#include "economy/EconomyState.h"
#include "engine/Component.h"
#include "engine/Graphics.h"
#include "events/EventState.h"
#include "garage/GarageState.h"
#include "online/OnlineState.h"
#include "race/RaceState.h"
#include "tutorial/TutorialState.h"
#include "ui/UiState.h"
#include "vehicle/VehicleState.h"

class XGlobal : public Component,
                public MsgMediator,
                public RemoteConfigState,
                public AnalyticsState,
                public GameSounds,
                public UiState,
                public VehicleState,
                public RaceState,
                public GarageState,
                public ContentState,
                public OnlineState,
                public EventState,
                public EconomyState,
                public TutorialState {
public:
    static inline Ref<XGlobal> instance; // the first one made; lives as long as the process

    NESTED_ENUM(DeviceType, Android, iPhone, iPad)
    NESTED_ENUM(ScreenRatio, Config2_1, Config16_9, Config8_5, Config3_2, Config4_3)
    static inline DeviceType curDeviceType = DeviceType::Android;
    static inline int screenW = 0, screenH = 0; // pixels
    static inline ScreenRatio curScreenRatio = ScreenRatio::Config16_9;
    static inline int tempOnline = 0, tempSP = 0; // frames since the timers were last looked at

    static inline std::vector<std::string> firstNames, lastNames; // of generated racers
    static inline std::vector<std::string> tips;                  // of the loading screen

    static void Init(); // at each garage entry
    static void updateQualitySetting();
    static void detectDeviceRatio();
    static RenderTexture::Kind GetSupportedRenderTextureFormat();
    static int ItemLayer(); // physics layers
    static int JumpingBoardLayer();
    static void gc(); // lets go of what no one uses

    struct XReadOnly {
        static constexpr Color PLAYER_MAP_COLOR{0, 0.82f, 1, 1}, RACER_MAP_COLOR{1, 0.92156863f, 0.015686275f, 1};
    };

    void created() override;
    void frame() override;
    void destroyed() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;
};
