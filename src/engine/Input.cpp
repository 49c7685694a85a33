/*
 * Turns pushed events into one state per frame. push() only queues; beginFrame() swaps the queue
 * in, clears what counts for a single frame, applies the events in order and then moves the tilt,
 * which needs the new held keys. The getters read the same Snapshot, so callers within a frame
 * agree, and events pushed meanwhile wait for the next beginFrame(). Pointer 0 feeds both the
 * mouse state and the touches.
 */
#include "engine/Input.h"

#include <algorithm>
#include <array>
#include <bitset>
#include <utility>

#include "engine/Clock.h"

namespace {

constexpr std::size_t kKeys = 128, kButtons = 3;
using Happened = InputEvent::Kind;

struct Snapshot {
    std::vector<InputEvent> pushed, events;
    std::bitset<kKeys> held, pressed, released;
    std::bitset<kButtons> mouseHeld, mousePressed, mouseReleased;
    std::vector<Touch> touches;
    Vec2 position{0}, wheel{0};
    float tilt = 0;
};
Snapshot& snapshot() {
    static Snapshot s;
    return s;
}

// Values out of range share the last slot instead of reaching past the bitset. Buttons are clamped
// likewise: 5 becomes 2, -1 becomes 0.
std::size_t index(Key key) { return std::min(static_cast<std::size_t>(key), kKeys - 1); }
std::size_t index(int button) { return static_cast<std::size_t>(maths::clamp(button, 0, static_cast<int>(kButtons) - 1)); }

void takePointer(const InputEvent& event) {
    Snapshot& s = snapshot();
    if (event.pointer == 0) {
        s.position = event.position;
        if (event.kind == Happened::PointerDown) s.mouseHeld[index(event.button)] = s.mousePressed[index(event.button)] = true;
        if (event.kind == Happened::PointerUp || event.kind == Happened::PointerCancel) {
            s.mouseHeld[index(event.button)] = false;
            s.mouseReleased[index(event.button)] = true;
        }
        if (event.button != 0) return;
    }
    // Touches that ended stay listed until the next beginFrame() and are passed over here: down,
    // up, down in one frame gives two entries with the same id, the first Ended, the second Began.
    auto touch = std::find_if(s.touches.begin(), s.touches.end(), [&](const Touch& t) {
        return t.id == event.pointer && t.phase != Touch::Phase::Ended && t.phase != Touch::Phase::Canceled;
    });
    if (event.kind == Happened::PointerDown) {
        if (touch == s.touches.end())
            s.touches.push_back({event.pointer, Touch::Phase::Began, event.position, Vec2(0), Clock::unscaledDelta()});
        return;
    }
    if (touch == s.touches.end()) return;
    // Adds up over the frame: moves from 10 to 14 to 19 give 9. A touch that began in this frame
    // stays Began even when it moves.
    touch->movement += event.position - touch->position;
    touch->position = event.position;
    if (event.kind == Happened::PointerUp)
        touch->phase = Touch::Phase::Ended;
    else if (event.kind == Happened::PointerCancel)
        touch->phase = Touch::Phase::Canceled;
    else if (touch->phase == Touch::Phase::Stationary)
        touch->phase = Touch::Phase::Moved;
}

} // namespace

void Input::push(InputEvent event) { snapshot().pushed.push_back(std::move(event)); }

// Queues releases instead of clearing the state, so that the next frame reports them like real
// ones. Cancelling mouse button 0 also cancels touch 0, which is why the last loop takes only ids
// above 0.
void Input::releaseAll() {
    Snapshot& s = snapshot();
    for (std::size_t key = 0; key < kKeys; ++key)
        if (s.held[key]) push({.kind = Happened::KeyUp, .key = static_cast<Key>(key)});
    for (int button = 0; button < static_cast<int>(kButtons); ++button)
        if (s.mouseHeld[index(button)]) push({.kind = Happened::PointerCancel, .button = button, .position = s.position});
    for (const Touch& touch : s.touches)
        if (touch.id > 0) push({.kind = Happened::PointerCancel, .pointer = touch.id, .position = touch.position});
}

// A hand turns a device by about half, and takes a moment for it.
static void turnTilt() {
    auto held = [](Key arrow, Key letter) { return Input::isHeld(arrow) || Input::isHeld(letter) ? 0.5f : 0.0f; };
    float wanted = held(Key::Right, Key::D) - held(Key::Left, Key::A), &tilt = snapshot().tilt;
    // 1.6 per second towards the wanted side, 3.5 after letting go or while still tilted to the
    // other side: 0 to 0.5 takes about 0.31 s, the way back about 0.14 s.
    float speed = wanted != 0 && wanted * tilt >= 0 ? 1.6f : 3.5f; // back to the middle faster
    tilt = maths::moveTowards(tilt, wanted, speed * Clock::unscaledDelta());
}

void Input::beginFrame() {
    Snapshot& s = snapshot();
    s.events = std::exchange(s.pushed, {});
    s.pressed.reset();
    s.released.reset();
    s.mousePressed.reset();
    s.mouseReleased.reset();
    s.wheel = Vec2(0);
    std::erase_if(s.touches, [](const Touch& t) { return t.phase == Touch::Phase::Ended || t.phase == Touch::Phase::Canceled; });
    for (Touch& touch : s.touches) {
        touch.phase = Touch::Phase::Stationary;
        touch.movement = Vec2(0);
        touch.frameTime = Clock::unscaledDelta();
    }
    for (const InputEvent& event : s.events) {
        switch (event.kind) {
        case Happened::KeyDown:
            // A repeat sets neither bit, so a key that releaseAll() let go does not come back
            // while the finger stays on it.
            if (!event.repeated) s.held[index(event.key)] = s.pressed[index(event.key)] = true;
            break;
        case Happened::KeyUp:
            s.held[index(event.key)] = false;
            // Down and up within one frame leave held false, but pressed and released both true.
            s.released[index(event.key)] = true;
            break;
        case Happened::Wheel:
            s.wheel += event.wheel;
            break;
        case Happened::Text:
            break;
        default:
            takePointer(event);
        }
    }
    turnTilt();
}

const std::vector<InputEvent>& Input::events() { return snapshot().events; }
bool Input::isHeld(Key key) { return snapshot().held[index(key)]; }
bool Input::wasPressed(Key key) { return snapshot().pressed[index(key)]; }
bool Input::anyKeyPressed() { return snapshot().pressed.any(); }
float Input::tilt() { return snapshot().tilt; }
Vec2 Input::pointerPosition() { return snapshot().position; }
bool Input::mouseHeld(int button) { return snapshot().mouseHeld[index(button)]; }
bool Input::mousePressed(int button) { return snapshot().mousePressed[index(button)]; }
bool Input::mouseReleased(int button) { return snapshot().mouseReleased[index(button)]; }
Vec2 Input::wheel() { return snapshot().wheel; }
const std::vector<Touch>& Input::touches() { return snapshot().touches; }

// Spare: nothing in the game calls these.

bool Input::wasReleased(Key key) { return snapshot().released[index(key)]; }
