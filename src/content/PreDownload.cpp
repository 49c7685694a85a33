// What is fetched in the background.

#include <algorithm>

#include <fmt/format.h>

#include "content/AssetBundleTool.h"
#include "content/ContentState.h"
#include "core/DelayInvoke.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/services/Analytics.h"
#include "core/store/StoreCareer.h"
#include "core/store/StorePlayer.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"
#include "ui/UIManager.h"

namespace {

// Tracks and cars have a place each.
struct Place {
    MsgType finished;           // tells the screen that shows them
    const char *screen, *event; // "download_new_map" + "_start"
    // True from the question for the size until its answer. Together with group it keeps a second
    // download out of the same place.
    bool measuring = false;
    // Set once the fetch hands over its group, and cleared by end.
    AssetBundleTool::Group group = nullptr;
    int turn = 0; // answers to an earlier turn count no more
    bool isBusy() const { return measuring || group; }
};
Place scenes{MsgType::SceneDownloadComplete, "SelectMatch", "download_new_map"};
Place cars{MsgType::CarRangeABDownloadComplete, "Garage", "download_new_car"};
int totalABSize = 0;

// Raising the turn makes the answers that are still under way count as old. The place is free at
// once, and the screens hear of it later. The delayed call may hold a reference because both
// places are globals.
void end(Place& place) {
    place.group = nullptr;
    place.measuring = false;
    ++place.turn;
    DelayInvoke::DelayDo(
        [&place] {
            UIManager* windows = UIManager::Instance();
            if (!windows) return; // a race is on
            const std::string top = windows->GetTopUIName();
            // The finished message goes out when the place's own screen or the tip is on top; the
            // general one below goes out whenever there are windows.
            if (top == place.screen || top == nameOf(UITip::PreDownloadTip)) MsgFacade::sendMsg(place.finished);
            MsgFacade::sendMsg(MsgType::PreDownloadComplete);
            // After a pause by the player the tip stays, since it holds the button to go on.
            if (!ContentState::userPausedPreDownloading) windows->HideUI(UITip::PreDownloadTip);
        },
        1);
}

// False: nothing was on its way.
bool stopFetching(const Place& place) {
    if (!place.isBusy()) return false;
    // While the size is still being measured there is no group to stop. True is returned all the
    // same, and the caller's end makes the answer count as old.
    if (place.group && AssetBundleTool::Instance) AssetBundleTool::Instance->ForceStopDownloading(place.group->GetGroupName());
    return true;
}

// Works in two steps: it asks for the size, and the answer starts the fetch. The place is taken
// from the first step on, so calls in between do nothing.
void preDownload(Place& place, const std::vector<std::string>& names, const std::string& groupName, const std::string& label,
                 int timeoutSecond) {
    AssetBundleTool* tool = AssetBundleTool::wanted();
    if (!tool || names.empty() || place.isBusy()) return;
    const auto running = tool->GetABDownloadGroup(groupName);
    // A group of this name that failed may be tried again; one that is still running may not.
    if ((running && !running->downFailed) || tool->CheckABAllDownloaded(names)) return;
    place.measuring = true;
    // Each step remembers its turn. If this is turn 5 and a cancel makes it 6, the answer that
    // carries 5 is dropped.
    const int turn = ++place.turn;
    auto sized = [=, &place](bool success, int size) {
        // Must come first: a newer turn may be measuring by now, and its flag must not be cleared.
        if (turn != place.turn) return;
        place.measuring = false;
        // The place is free again here, and as nothing was announced, no end is needed. The player
        // may have paused while the size was on its way.
        if (!success || ContentState::userPausedPreDownloading) return;
        totalABSize = size;
        // 1572864 bytes give "1.5MB"; a size of 0 leaves the amount blank.
        const std::string amount = size > 0 ? fmt::format("{:.1f}MB", static_cast<float>(size) / 1024 / 1024) : " ";
        NoticeManager::SetNotice(UINoticeType::Normal, text::replace(translate(LanguageTerm::预下载提示), "{[VALUE]}", amount));
        AnalyticsState::TrackEvent_Firebase(std::string(place.event) + "_start", "action," + label + "_start");
        MsgFacade::sendMsg(MsgType::PreDownloadStart);
        tool->fetch(
            names, groupName, [&place](const auto& group) { place.group = group; },
            [=, &place](bool fetched) {
                if (fetched)
                    AnalyticsState::TrackEvent_Firebase(std::string(place.event) + "_success", "action," + label + "_success");
                // A cancelled turn has been through end already; a second one would free a place
                // that a newer turn may hold.
                if (turn == place.turn) end(place);
            },
            false, timeoutSecond);
    };
    tool->measure(names, groupName, sized, 15);
}

void PreDownloadScene(const std::string& sceneName) {
    if (sceneName.empty() || World::hasScene(sceneName)) return;
    // The bundle's name serves as the group's name too, so a track is one group.
    if (const std::string* bundle = XGameConfigs::instance->getSceneABName(sceneName))
        preDownload(scenes, {*bundle}, *bundle, sceneName, ContentState::predownloadTimeoutSeconds);
}

void PreDownloadCar(XGameConfigs::CarRange range) {
    std::vector<std::string> names;
    // One missing model of the two is enough to fetch the car's bundle. When no car lacks any, the
    // list stays empty and preDownload returns.
    for (const XGameConfigs::Car& car : XGameConfigs::instance->cars)
        if (car.carRangeId == range && (car.standard.empty() || car.lowpoly.empty())) names.push_back(car.abName);
    const std::string name(nameOf(range));
    // A fifth of the time for a track: 60 seconds with the 300 set at the start.
    preDownload(cars, names, name, name + "_cars", ContentState::predownloadTimeoutSeconds / 5);
}

// By the chapters that the player has reached, then by his licence: the class above it first.
Task StartPreDownload() {
    const int chapter = StoreCareer::getCurMaxBigLv();
    const auto& list = XGameConfigs::instance->sceneABConfigList;
    int reached = 0;
    // Positions in the scene list, one more for each chapter: chapter 0 tries 6, chapter 1 tries 6
    // and 5. The first track that starts takes the place, and while it is held the later calls do
    // nothing.
    for (const std::size_t entry : {6, 5, 8, 7}) {
        if (chapter >= reached++ && entry < list.size()) PreDownloadScene(list[entry].sceneName);
        co_await nextFrame();
    }
    // Cars wait until chapter 1 and until no track is on its way.
    if (chapter < 1 || scenes.isBusy()) co_return;
    // With licence 2 the classes 3, 2 and 1 are tried in this order. Class 0 is not tried, and the
    // check below skips values from None upwards.
    for (int range = static_cast<int>(PlayState::curDrivingLicense) + 1; range > 0; --range) {
        if (range < static_cast<int>(XGameConfigs::CarRange::None)) PreDownloadCar(static_cast<XGameConfigs::CarRange>(range));
        co_await nextFrame();
        co_await nextFrame();
    }
}

float share(const AssetBundleTool::Group& group) {
    const int fetched = group->GetTotalDownloadedSize();
    // A size that was not measured is 0 and cannot be divided by; the group's own progress is used
    // then.
    const bool known = totalABSize > 0 && fetched <= totalABSize;
    if (totalABSize > 0) totalABSize = std::max(totalABSize, fetched);
    return known ? static_cast<float>(fetched) / static_cast<float>(totalABSize) : group->GetGroupDownloadProgress();
}

} // namespace

void ContentState::CheckPreDownload() {
    // The third failure ends the attempts, as the limit is more than 2.
    if (userPausedPreDownloading || StorePlayer::eventGuideState || predownloadFailedTimes > 2 || !onLocalNetwork()) return;
    if (AssetBundleTool* tool = AssetBundleTool::wanted()) tool->run(StartPreDownload());
}

void ContentState::CancelPreDownload() {
    // Stopping comes before the end, because end clears the group whose name the stop needs.
    if (stopFetching(scenes)) CancelPreDownloadScene();
    if (stopFetching(cars)) CancelPreDownloadCar();
}
void ContentState::CancelPreDownloadScene() { end(scenes); }
void ContentState::CancelPreDownloadCar() { end(cars); }

// Measuring does not count: it is true once a group is there.
bool ContentState::isPreDownloading() { return scenes.group || cars.group; }
float ContentState::GetPreDownloadProgress() { return cars.group ? share(cars.group) : scenes.group ? share(scenes.group) : -1; }
int ContentState::GetTotalPreABSize() { return totalABSize; }
int ContentState::GetPreDownloadedABSize() {
    const auto& group = scenes.group ? scenes.group : cars.group;
    return group ? group->GetTotalDownloadedSize() : -1;
}
