#pragma once
// The global state object. Each room of the game owns its share, a struct in its own folder; here they come together
// under one name: XGlobal::curCfgMatch, XGlobal::claimNewGoods. All of it is static.

#include <string>
#include <vector>

#include "content/ContentState.h"
#include "core/DeviceState.h"
#include "core/GameSounds.h"
#include "core/MsgFacade.h"
#include "core/config/RemoteConfig.h"
#include "core/services/Analytics.h"
#include "economy/EconomyState.h"
#include "engine/Component.h"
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
                public DeviceState,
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

    static inline int tempOnline = 0, tempSP = 0; // frames since the timers were last looked at

    static inline std::vector<std::string> firstNames, lastNames; // of generated racers
    static inline std::vector<std::string> tips;                  // of the loading screen

    static void Init(); // at each garage entry
    static void updateQualitySetting();
    static void followScreenSize();
    static void ExpDoting(); // reports milestones of the first days

    void created() override;
    void frame() override;
    void destroyed() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;
};
