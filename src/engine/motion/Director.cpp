/*
 * Runs a time line of clips and operation calls. Play makes a behaviour for each clip of a known
 * kind, frame moves the clock on, and advance fires the events passed and begins or ends clips,
 * until the duration is reached and Stop takes the behaviours down. Callbacks may call Play or
 * Stop themselves; either changes showing_, and a loop that finds it changed gives up, because
 * running_ no longer holds its showing.
 */
#include "engine/motion/Director.h"

#include <map>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Log.h"

REGISTER_COMPONENT(PlayableDirector);

void PlayableDirector::Clip::describe(Describe& d) {
    d.field("asset", &Clip::asset).field("from", &Clip::from).field("to", &Clip::to);
}
void PlayableDirector::Event::describe(Describe& d) {
    d.field("time", &Event::time).field("target", &Event::target).field("call", &Event::call).field("text", &Event::text);
}
void PlayableDirector::describe(Describe& d) {
    using P = PlayableDirector;
    d.field("duration", &P::duration).field("initialTime", &P::initialTime).field("clips", &P::clips).field("events", &P::events);
}

// A local static, made at first use, so registrations during static initialisation find it
// whatever the order of the source files.
static std::map<std::string, PlayableDirector::Maker>& makers() {
    static std::map<std::string, PlayableDirector::Maker> all;
    return all;
}

bool PlayableDirector::registerClip(const std::string& asset, Maker maker) {
    makers()[asset] = std::move(maker);
    return true;
}

void PlayableDirector::Play() {
    Stop();
    const int showing = ++showing_;
    playing_ = true;
    time_ = initialTime;
    for (const Clip& clip : clips) {
        const auto maker = makers().find(clip.asset);
        if (maker == makers().end()) {
            Log::warning(object()->path() + " plays a clip of the unknown kind '" + clip.asset + "'");
            continue;
        }
        running_.push_back({maker->second(*object()), clip.from, clip.to});
        running_.back().behaviour->director = this;
    }
    // A copy, as a callback that stops the director empties running_. All clips are created before
    // the first OnGraphStart.
    const std::vector<Running> all = running_;
    for (auto step : {&PlayableBehaviour::OnPlayableCreate, &PlayableBehaviour::OnGraphStart})
        for (const Running& clip : all) {
            if (showing != showing_) return;
            (*clip.behaviour.*step)();
        }
    // From and now are equal here, so clips may begin at once but no event fires before the first
    // frame.
    if (showing == showing_) advance(initialTime);
}

void PlayableDirector::Stop() {
    if (!std::exchange(playing_, false)) return;
    ++showing_;
    const std::vector<Running> all = std::exchange(running_, {});
    for (const Running& clip : all)
        if (clip.active) clip.behaviour->OnBehaviourPause();
    for (const Running& clip : all) clip.behaviour->OnGraphStop();
    for (const Running& clip : all) clip.behaviour->OnPlayableDestroy();
}

// Begins and ends what lies between `from` and now.
void PlayableDirector::advance(float from) {
    const int showing = showing_;
    for (const Event& event : std::vector(events)) {
        // Half-open: a frame from 1.0 to 1.2 leaves an event at 1.2 to a later frame, so it does
        // not fire twice.
        if (event.time < from || event.time >= time_ || !event.target) continue;
        event.target->call(event.call, event.text);
        if (showing != showing_) return;
    }
    for (std::size_t i = 0; i < running_.size(); ++i) {
        const std::shared_ptr<PlayableBehaviour> behaviour = running_[i].behaviour; // it may end itself
        if (!running_[i].active && !running_[i].over && time_ >= running_[i].from) {
            running_[i].active = true;
            behaviour->OnBehaviourPlay();
            if (showing != showing_) return;
        }
        if (running_[i].active && time_ >= running_[i].to) {
            // Cleared before the callback, or a Stop inside it would pause this clip again.
            running_[i].active = false;
            running_[i].over = true;
            behaviour->OnBehaviourPause();
            if (showing != showing_) return;
        }
    }
    if (time_ >= duration) Stop();
}

void PlayableDirector::frame() {
    if (!playing_) return;
    const float from = time_;
    time_ += Clock::delta();
    advance(from);
}

void PlayableDirector::destroyed() {
    // Set before Stop, so that the callbacks can already see it through isEnding.
    ending_ = true;
    Stop();
}
