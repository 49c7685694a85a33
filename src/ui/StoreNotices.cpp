/*
 * Turns the state of the settings store into notices, with flags that remember what was already
 * said. A flag changes only when say() got through, so a message that comes before there is a
 * NoticeManager is tried again on the next call.
 */
#include "ui/StoreNotices.h"

#include "engine/Clock.h"
#include "engine/io/Settings.h"
#include "engine/ui/Localization.h"
#include "ui/NoticeManager.h"

static bool say(const char* term) {
    if (!NoticeManager::Instance()) return false;
    NoticeManager::SetNotice(UINoticeType::Normal, Localization::translate(term));
    return true;
}

void tellOfStore() {
    constexpr double kSayAgainAfter = 60; // s
    static double sayAgain = 0;
    static bool saidLost = false, saidFailing = false;

    if (Settings::isLost() && !saidLost) saidLost = say("Store_Lost");
    if (Settings::isFailing()) {
        // While the trouble lasts, the notice is repeated after 60 seconds.
        if (saidFailing && Clock::realTime() < sayAgain) return;
        saidFailing = say("Store_NotWritten");
        sayAgain = Clock::realTime() + kSayAgainAfter;
    } else if (saidFailing)
        saidFailing = !say("Store_Written");
}
