/*
 * Small components for trying out a scroll list, a chat, quitting, a frame rate display, a camera
 * flight and text fitting. They work separately, apart from one pair: SkyDome gives
 * CameraPathAnimator an event and two callbacks, and the animator calls back on its way and at its
 * end, where SkyDome starts it again after a short pause.
 */
#include "devtools/InterfaceHooks.h"

#include <fmt/format.h>

#include "core/DelayInvoke.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/World.h"
#include "engine/motion/Spline.h"
#include "engine/ui/Ui.h"

REGISTER_COMPONENT(TestScroll);
REGISTER_COMPONENT(ControlChatRoom);
REGISTER_COMPONENT(closedemo);
REGISTER_COMPONENT(FPSHUD);
REGISTER_COMPONENT(CameraPathAnimator);
REGISTER_COMPONENT(SkyDome);
REGISTER_COMPONENT(TextMeshContentSizeFitter);

void TestScroll::started() { rect = object()->get<ScrollRect>(); }
void TestScroll::frame() {
    if (!rect) return;
    const float place = rect->horizontalNormalizedPosition();
    // At 0.3 a second a whole sweep takes about 3.3 seconds.
    rect->setHorizontalNormalizedPosition((place >= 1 ? 0 : place) + 0.3f * Clock::delta()); // the list itself stops at 1
}

// --- chat

void ControlChatRoom::describe(Describe& d) {
    d.field("chatInput", &ControlChatRoom::chatInput)
        .field("chatText", &ControlChatRoom::chatText)
        .field("scrollRect", &ControlChatRoom::scrollRect)
        .field("username", &ControlChatRoom::username);
}
void ControlChatRoom::frame() {
    if (!chatInput || !chatText || !Input::wasPressed(Key::Enter) || chatInput->text().empty()) return;
    chatText->text += "\n  <color=red>" + username + "</color>: " + chatInput->text();
    chatInput->setText("");
    chatInput->activate();
    // Comes last, because the new line must be in the text before the layout is measured.
    if (scrollRect) scrollRect->setVerticalNormalizedPosition(0); // lays out first
}

void closedemo::describe(Describe& d) { d.handler("CloseDemo", &closedemo::CloseDemo); }
void closedemo::CloseDemo() { World::quit(); }

// --- frame rate

void FPSHUD::describe(Describe& d) { d.field("updateInterval", &FPSHUD::updateInterval); }
void FPSHUD::created() { Engine::setTargetFrameRate(60); }
void FPSHUD::started() {
    text_ = object()->get<Text>();
    timeleft = updateInterval;
    if (text_) return;
    Log::info("UtilityFramesPerSecond needs a GUIText component!");
    setEnabled(false);
}
void FPSHUD::frame() {
    if (!text_ || Clock::delta() <= 0) return;
    timeleft -= Clock::delta();
    // delta is game time, so scale / delta gives the real rate: scale 0.5 and delta 0.01 make 50.
    // The display is a mean of rates, not frames over time: at scale 1, frames of 0.01 and 0.1
    // seconds give 55, not 18.
    accum += Clock::scale() / Clock::delta();
    ++frames;
    if (timeleft > 0) return;
    const float rate = accum / static_cast<float>(frames);
    text_->text = fmt::format("{:.2f} FPS", rate);
    text_->color = rate < 20 ? Color(1, 0.92f, 0.016f, 1) : Color(0, 1, 0, 1);
    // Below 20 nothing is reset and timeleft stays at or under zero, so the text is renewed on
    // each counted frame until the mean reaches 20.
    if (rate < 20) return; // the mean goes on
    timeleft = updateInterval;
    accum = 0;
    frames = 0;
}

// --- flying over a scene

void CameraPathAnimator::describe(Describe& d) {
    d.field("path", &CameraPathAnimator::path)
        .field("moved", &CameraPathAnimator::moved)
        .field("duration", &CameraPathAnimator::duration)
        .field("playing", &CameraPathAnimator::playing);
}
void CameraPathAnimator::Play(float from) {
    place = from;
    playing = true;
}
void CameraPathAnimator::frame() {
    if (!playing || !path || duration <= 0) return;
    const float before = place;
    place = std::min(place + Clock::delta() / duration, 1.0f);
    SceneObject* camera = moved ? moved.get() : object();
    // The curve is asked for at most 0.9999, while place still reaches 1 and ends the flight.
    camera->setPlace(path->position(std::min(place, 0.9999f)), path->rotation(std::min(place, 0.9999f)));
    // Walks a copy, since a called operation may change events and invalidate the loop's
    // iterators.
    for (const Event& event : std::vector(events)) {
        // The range includes before but not place, so an event on the border fires in just one of
        // two frames. A step from 0.595 to 0.605 fires 0.6. As place stops at 1, an event needs a
        // value below 1.
        if (event.at < before || event.at >= place) continue;
        if (event.target) event.target->call(event.call, std::atoi(event.argument.c_str()));
        if (onEvent) onEvent(event.name);
    }
    if (place < 1) return;
    // Cleared before onComplete, so that a Play called in there stays in force.
    playing = false;
    if (onComplete) onComplete();
}

void SkyDome::describe(Describe& d) {
    d.field("cp", &SkyDome::cp)
        .field("cpa", &SkyDome::cpa)
        .handler("cameraPathEventTrigger", &SkyDome::cameraPathEventTrigger)
        .handler("cameraPathComplete", &SkyDome::cameraPathComplete);
}
void SkyDome::created() {
    if (!cp || !cpa) return;
    // Ensures that front() exists for the next line.
    cpa->events.push_back({});
    // The fourth entry must match the handler name in describe; the text "5" is passed on as the
    // int 5.
    cpa->events.front() = {"cameraPathEventTrigger", 0.6f, object(), "cameraPathEventTrigger", "5"};
    cpa->onEvent = [](const std::string& name) { Log::error("event name: " + name); };
    // The animator can outlive this object, so the callback holds a Ref and tests it.
    cpa->onComplete = [self = Ref<SkyDome>(this)] {
        if (self) self->cameraPathComplete();
    };
}
void SkyDome::cameraPathEventTrigger(int eventIdx) { Log::error("eventIdx: " + std::to_string(eventIdx)); }
void SkyDome::cameraPathComplete() {
    Log::error("cameraPathComplete");
    DelayInvoke::DelayDo(
        [animator = cpa] {
            if (animator) animator->Play();
        },
        0.2f);
}

// --- text in the world

void TextMeshContentSizeFitter::describe(Describe& d) {
    d.field("maxCharacterSize", &TextMeshContentSizeFitter::maxCharacterSize)
        .field("textBgSize", &TextMeshContentSizeFitter::textBgSize)
        .field("textMeshDir", &TextMeshContentSizeFitter::textMeshDir);
}
void TextMeshContentSizeFitter::created() { textMesh = object()->get<Text>(); }
void TextMeshContentSizeFitter::frame() {
    if (Input::wasPressed(Key::L)) AdaptSize();
}
// Scale 0.02 and a preferred width of 20 along the axis give 0.4, twice the textBgSize of 0.2, so
// the scale becomes 0.01. A width of 0.05 would ask for 0.08 and gets maxCharacterSize, 0.05. Zero
// width, as with text at right angles to the axis, keeps the scale and avoids a division by zero.
void TextMeshContentSizeFitter::AdaptSize() {
    if (!textMesh) return;
    const float scale = object()->localScale().x;
    const Vec3 line = object()->right() * textMesh->preferredSize().x * scale;
    const float width = std::abs(line[static_cast<int>(textMeshDir)]);
    if (width > 0) object()->setLocalScale(Vec3(std::min(scale / (width / textBgSize), maxCharacterSize)));
}
