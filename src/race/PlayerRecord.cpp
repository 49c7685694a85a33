// The player's recording, and the way of an opponent's run into the game.

#include "race/PlayerRecord.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include <fmt/format.h>

#include "core/DelayInvoke.h"
#include "core/XGlobal.h"
#include "engine/Clock.h"
#include "engine/Log.h"
#include "engine/io/Lzma.h"
#include "engine/io/Resources.h"
#include "online/ParsePlayer.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "race/RunText.h"
#include "vehicle/XCarController.h"

REGISTER_COMPONENT(PlayerRecord);

// Behind the cars and the race control: a step's sample has what they made of it.
static const bool stepsLast [[maybe_unused]] = (setStepOrder<PlayerRecord>(20), true);

static constexpr float kLoadLimit = 40;          // s
static constexpr std::size_t kLargest = 4 << 20; // bytes of a run, packed or not; a real one has 0.2 MB

void PlayerRecord::init() {
    // One object serves all races, so a further call leaves it and its data alone.
    if (Instance) return;
    SceneObject* host = SceneObject::create("PlayerRecord");
    host->keepAcrossScenes();
    Instance = host->add<PlayerRecord>();
}

void PlayerRecord::physicsStep() {
    if (!RaceScene::instance || !RaceScene::instance->playerCarEngine) return;
    // Read once for both calls below, so that replay and recording go by the same moment.
    curTime_ = Clock::levelTime();
    replay();
    record();
}

// --- the recording

void PlayerRecord::beginRecording() {
    clearing_.stop(); // what an earlier race left to be emptied is gone now
    // ParseTrackData() refuses a downloaded run that does not begin with this mark.
    playerRecordData = TRACK_DATA_VERIFY_START_FLAG;
    endFlagAdded_ = false;
    lastWriteTime_ = 0;
}

// Adds one sample as time:x,y,z,ax,ay,az,brake,nitro,node,distance: with ten values, nine commas
// and a colon at the end, as long as more than TIME_INTERVAL has passed since the last one.
// readSample() knows the values by their position alone, so a change of order here makes older
// runs unreadable.
void PlayerRecord::record() {
    if (!startRecord || GameUI::levelComplete || !(curTime_ - lastWriteTime_ > TIME_INTERVAL)) return;
    lastWriteTime_ = curTime_;
    const RaceScene& race = *RaceScene::instance;
    const XCarController& car = *race.playerCarEngine;
    const SceneObject& body = car.carBody ? *car.carBody : *car.trans;
    const Vec3 at = body.position(), angles = body.euler();
    std::string& text = playerRecordData;
    runtext::append(text, runtext::cut(curTime_, 3));
    text += ':';
    for (const float value : {at.x, at.y, at.z, angles.x, angles.y, angles.z}) {
        runtext::append(text, runtext::cut(value, 4));
        text += ',';
    }
    text += car.isBraking ? "1," : "0,";
    runtext::append(text, static_cast<int>(car.nitroState));
    text += ',';
    runtext::append(text, race.getPlayerCarNodeCount());
    text += ',';
    runtext::append(text, race.getPlayerCarTargetNodeDis10());
    text += ':';
}

std::string PlayerRecord::getTrackRecordByteData() {
    // The end mark is added once, however often the text is asked for. Ask when the recording is
    // over: a sample written later would stand behind the mark, and ParseTrackData() would refuse
    // the run.
    if (!std::exchange(endFlagAdded_, true)) playerRecordData += TRACK_DATA_VERIFY_END_FLAG;
    return playerRecordData;
}

static std::optional<std::string> compressed(std::string_view text) {
    if (text.size() <= PlayerRecord::kLeastBytes) return {};
    auto bytes = lzma::compress(text);
    if (bytes) Log::info("compresse data success");
    return bytes;
}

std::optional<std::string> PlayerRecord::getCompressedTrackData() { return compressed(getTrackRecordByteData()); }

// Built-in runs are kept without the start mark, and ParseTrackData() does not take one off when
// localFile is set.
std::optional<std::string> PlayerRecord::getBuiltInTrackData() {
    std::string text = getTrackRecordByteData();
    if (text.starts_with(TRACK_DATA_VERIFY_START_FLAG)) text.erase(0, TRACK_DATA_VERIFY_START_FLAG.size());
    return compressed(text);
}

std::optional<std::string> PlayerRecord::getDecompressedTrackData(std::string_view originByte) {
    // The size limit applies to the unpacked text as well, since a small file can unpack to a very
    // large one.
    if (originByte.size() <= kLeastBytes) return {};
    auto text = lzma::decompress(originByte, kLargest);
    if (text) Log::info("decompresse data success");
    return text;
}

// --- an opponent's run arrives

void PlayerRecord::clearRun() {
    // Times and values are emptied together, because entry i of timeList belongs to entry i of
    // each list in carDataList.
    timeList.clear();
    for (std::deque<float>& values : carDataList) values.clear();
}

void PlayerRecord::initOpponentData(Action successAction, Action failedAction) {
    totalRunTime = 0;
    beginRecording();
    trackDataVerifyOk = loadingEnded_ = false;
    clearRun();
    updateStartState(false);
    // Gives up a load still under way from an earlier call, so that it cannot fill the lists just
    // emptied.
    endLoad();

    const auto& opponent = XGlobal::opponentPlayer;
    if (!opponent) {
        Log::error("opponentPlayer is null, direct failedAction");
        return initRecordDataFailed(failedAction);
    }
    Log::info(fmt::format("start download file, time: {}", Clock::levelTime()));
    const std::string link = opponent->event().trackFile;
    using Event = XGlobal::EventType;
    const auto& own = XGlobal::myselfPlayer;
    // These races start without a recorded run: the battle pass event against the dummy opponent,
    // and, when there is no link, the casino or a player who meets himself. They count as a
    // success although trackDataVerifyOk stays false. In other cases an empty link fails in
    // loadBuiltIn().
    if ((XGlobal::eventType == Event::BattlePassEvent && opponent == XGlobal::dummyAIParsePlayer_New) ||
        (link.empty() && (XGlobal::eventType == Event::Casino || (own && own->uid() == opponent->uid()))))
        return initRecordDataSuccess(successAction);

    // Started before the load, so that a load which fails at once can stop it through endLoad().
    timeOut_ = run(DelayInvoke::Run([this, failedAction] { initRecordDataFailed(failedAction); }, kLoadLimit));
    if (link.starts_with("http"))
        download(link, successAction, failedAction);
    else
        loadBuiltIn(link, successAction, failedAction);
}

// A link is the file's address and marks that tell where the run was driven.
static std::string withoutMatch(const std::string& link) { return link.substr(0, link.find('#')); }

void PlayerRecord::download(std::string url, const Action& successAction, const Action& failedAction) {
    Log::info("initRecordData, FLAG url:::" + url);
    url = withoutMatch(url);
    Log::info("initRecordData, Removed FLAG url:::" + url);
    if (url.size() <= 5) {
        Log::error("Opponent Record Url Fault, url:::" + url);
        return initRecordDataFailed(failedAction);
    }
    request_ = WebRequest::get(url);
    request_.setLimit(kLargest);
    downloadingProgress = std::make_shared<AsyncOperation>();
    auto take = [this, successAction, failedAction](const WebRequest& reply) {
        const bool received = reply.ok() && !reply.body().empty();
        Log::info(fmt::format("download track data success:::{}, errorInfo:::{}, isDown:::{}",
                              reply.error().empty() ? "True" : "False", reply.error(), reply.done() ? "True" : "False"));
        if (!received) return initRecordDataFailed(failedAction);
        Log::info(fmt::format("download file completed, time: {}", Clock::levelTime()));
        ParseTrackData(false, getDecompressedTrackData(reply.body()), successAction, failedAction);
    };
    // The request goes out when this calls back, which may be after the load was given up or
    // another begun. The progress object tells them apart: the callback holds on to its own, and
    // endLoad() clears the member. Without this check an old callback would send the request of a
    // newer load.
    XGlobal::opponentPlayer->fetchLatestRun([self = Ref<PlayerRecord>(this), load = downloadingProgress, take] {
        if (self && self->downloadingProgress == load) self->request_.send(take); // else given up
    });
}

// Resources let no name out of their folders.
void PlayerRecord::loadBuiltIn(const std::string& name, const Action& successAction, const Action& failedAction) {
    if (name.size() <= 5) return initRecordDataFailed(failedAction);
    // A link of "Hill07#x" reads RoadRecordData/Hill07.bytes.
    auto load = Resources::readAsync("RoadRecordData/" + withoutMatch(name) + ".bytes");
    loadingLocalProgress = load;
    // The load is held here by its bare address, just for comparing. An owning pointer inside the
    // load's own callback would keep the load alive for good.
    load->completed = [self = Ref<PlayerRecord>(this), load = load.get(), successAction, failedAction] {
        if (!self || self->loadingLocalProgress.get() != load) return; // given up
        const std::optional<ResourceBytes> found = load->bytes;
        Log::info(fmt::format("load local track data success, isDone:::True, asset:::{}", found ? "True" : "False"));
        self->loadingLocalProgress = nullptr;
        if (!found) return self->initRecordDataFailed(failedAction);
        self->ParseTrackData(true, getDecompressedTrackData(found->text()), successAction, failedAction);
    };
}

void PlayerRecord::frame() {
    // With 50 of 200 KB received the progress is 0.25. If the length is missing or 0 it is left as
    // it was, which also avoids a division by zero; a body longer than announced stops at 1.
    if (downloadingProgress)
        if (const auto length = request_.responseHeader("Content-Length"); length && std::atof(length->c_str()) > 0)
            downloadingProgress->progress =
                std::min(static_cast<float>(request_.body().size()) / static_cast<float>(std::atof(length->c_str())), 1.0f);
    if (opponentCarTrans && startRestore) totalRunTime += Clock::delta();
    drawGhost();
    fadeGhost();
}

// Also within the answer of the request that ends: it lives on until that call is over.
void PlayerRecord::endLoad() {
    timeOut_.stop();
    request_.abort();
    // Callbacks that come late compare themselves with these pointers and do nothing once they are
    // cleared.
    downloadingProgress = loadingLocalProgress = nullptr;
}

void PlayerRecord::initRecordDataSuccess(const Action& successAction) {
    endLoad();
    // loadingEnded_ lets one outcome through for each initOpponentData(), so the caller hears of
    // success or failure, not of both.
    if (std::exchange(loadingEnded_, true)) return;
    Log::info("load opponent player track file SUCCESS, initRecordDataSuccess");
    callIfSet(successAction);
}

void PlayerRecord::initRecordDataFailed(const Action& failedAction) {
    endLoad();
    // A run that has been accepted cannot fail any more, for instance through a time limit that
    // ends late.
    if (trackDataVerifyOk || std::exchange(loadingEnded_, true)) return;
    Log::error("load opponent player track file FAILED, initRecordDataFailed");
    callIfSet(failedAction);
}

// --- reading

// False when a number cannot be read. A sample with too few values is left out.
bool PlayerRecord::readSample(std::string_view time, std::string_view values) {
    if (std::ranges::count(values, ',') < kValues - 1) return true;
    std::array<float, kValues + 1> numbers{};
    // Slot 0 takes the time, the following slots the values from left to right. Each value is cut
    // off the front with its comma; the last one may lack a comma, and further values are ignored.
    // The lists grow after the loop, so a bad number in the middle cannot leave them at different
    // lengths.
    for (std::size_t k = 0; k <= kValues; ++k) {
        const std::size_t comma = std::min(values.find(','), values.size());
        const auto number = runtext::read(k == 0 ? time : values.substr(0, comma));
        if (!number) return false;
        numbers[k] = *number;
        if (k > 0) values.remove_prefix(std::min(comma + 1, values.size()));
    }
    timeList.push_back(numbers[0]);
    for (std::size_t k = 0; k < kValues; ++k) carDataList[k].push_back(numbers[k + 1]);
    return true;
}

// Takes two colons at a time. From "0.5:1,2:1.0:3,4:" it cuts the time "0.5" and the values "1,2"
// at positions 3 and 7, drops 8 characters and goes on with "1.0:3,4:".
bool PlayerRecord::readSamples(std::string_view text) {
    while (true) {
        const std::size_t first = text.find(':');
        const std::size_t second = first == text.npos ? text.npos : text.find(':', first + 1);
        if (second == text.npos) return true; // the end mark
        if (!readSample(text.substr(0, first), text.substr(first + 1, second - first - 1))) return false;
        text.remove_prefix(second + 1);
    }
}

void PlayerRecord::ParseTrackData(bool localFile, std::optional<std::string> data, Action successAction, Action failedAction) {
    // Cleared before anything can fail, or initRecordDataFailed() would take the old run for
    // accepted and return without a word.
    trackDataVerifyOk = false;
    clearRun();
    std::string_view text = data ? std::string_view(*data) : std::string_view();
    // Missing data becomes an empty text and is refused here. The end mark shows that the run is
    // complete; a file cut short does not have it.
    const bool accepted = std::ranges::count(text, ':') >= 2 && text.ends_with(TRACK_DATA_VERIFY_END_FLAG) &&
                          (localFile || text.starts_with(TRACK_DATA_VERIFY_START_FLAG));
    if (!accepted) return initRecordDataFailed(failedAction);
    if (!localFile) text.remove_prefix(TRACK_DATA_VERIFY_START_FLAG.size());
    // A single sample is not enough, as a run needs at least two moments to move between.
    trackDataVerifyOk = readSamples(text) && timeList.size() > 1;
    if (trackDataVerifyOk) return initRecordDataSuccess(successAction);
    // Samples read before the bad one are dropped, so that nobody replays half a run.
    clearRun();
    initRecordDataFailed(failedAction);
}

// Spare: nothing in the game calls these.

void PlayerRecord::disposeDownload() {
    request_.abort();
    downloadingProgress = nullptr;
}
