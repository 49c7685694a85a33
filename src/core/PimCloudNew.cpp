#include "core/PimCloudNew.h"

#include "core/DelayInvoke.h"

// NOT BUILT YET: no server is reached; every reply is empty and comes in the next frame.

namespace {
void replyNothing(const TextAction& listener) {
    if (listener) DelayInvoke::DelayDo([listener] { listener(""); }, 0.001f, true);
}
} // namespace

void PimCloudNew::TrackEvent(const std::string&, const std::string&, const std::string&, int, int, const TextAction& listener) {
    replyNothing(listener);
}
void PimCloudNew::TrackLevel_Start(const std::string&, const std::string&, const TextAction& listener) { replyNothing(listener); }
void PimCloudNew::TrackLevel_Success(const std::string&, const TextAction& listener) { replyNothing(listener); }
void PimCloudNew::TrackLevel_Failed(const std::string&, const TextAction& listener) { replyNothing(listener); }
void PimCloudNew::TrackLevel_Failed_LevelScoreHighLow(const std::string&, int, const TextAction& listener) {
    replyNothing(listener);
}
