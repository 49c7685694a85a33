#pragma once
// The player store: everything that the game remembers of the player. Each write reaches the store at once, save() the disk.
// Fields mirror stored values; change them only through the operations.

#include <array>
#include <string>

#include "core/store/StoreCareer.h"
#include "core/store/StoreCars.h"
#include "core/store/StoreDaily.h"
#include "core/store/StoreEvents.h"
#include "core/store/StoreMoney.h"
#include "core/store/StorePlayer.h"
#include "engine/WallClock.h"
#include "online/StoreServer.h"

class LocalDB : public StoreCars,
                public StoreCareer,
                public StoreDaily,
                public StoreEvents,
                public StoreMoney,
                public StorePlayer,
                public StoreServer {
public:
    using StoreEnums::ControlMode;

    static void init(); // in full once per process, later only the test for a new day
    static void save();
    static void clear(); // forgets the player

    static inline bool hasInit = false;
    static constexpr int VersionCode = 150; // of the stored data
    static const std::array<const char*, 20> lastVersionCarNameList;
    static inline bool firstOpen = false; // the very first start
    static inline bool noviceState = false;

    static inline LanguageId localLanguage{};
    static void updateLocalLanguage(LanguageId languageId);
    static inline int openGameCount = 0;
    static void updateOpenGameCount();
    static inline int popupQueue = 0; // 0 and 1 take turns
    static void updatePopupQueue();

    // Spare: nothing in the game calls these.
    static bool intToBool(int value) { return value > 0; }
    static int boolToInt(bool value) { return value ? 1 : 0; }

private:
    static void migrate();
    static void chooseFirstLanguage();
};
