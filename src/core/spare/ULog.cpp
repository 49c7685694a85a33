/*
 * Collects log messages in two static queues, one for the screen and one for a file. started
 * removes the old file, subscribes HandleLog to the log and builds the interface; from then on
 * HandleLog fills the queues, and frame writes out the file's queue, scrolls and renews the text.
 * With IsDebug off at the start there is neither subscription nor interface.
 */
#include "core/spare/ULog.h"

#include <cmath>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Input.h"
#include "engine/Text.h"
#include "engine/WallClock.h"
#include "engine/io/Files.h"
#include "engine/ui/Ui.h"

REGISTER_COMPONENT(ULog);

void ULog::ShowLog(const std::vector<std::string>& objs) {
    if (!IsDebug) return;
    // Drops the oldest before adding, so a queue of 26 stays at 26.
    if (mLines.size() > 25) mLines.pop_front();
    mLines.push_back(text::join(objs, ", "));
}

void ULog::started() {
    if (!IsDebug) return;
    Files::persistent().remove(kFile);
    subscription_ = Log::subscribe(
        [this](const std::string& message, const std::string& stack, LogType type) { HandleLog(message, stack, type); });
    show();
}
// The subscribed function holds `this`; left subscribed, the log would call a console that is
// gone.
void ULog::destroyed() { Log::unsubscribe(subscription_); }

void ULog::HandleLog(const std::string& message, const std::string& stack, LogType type) {
    if (!IsDebug || writing_) return; // writing: the console's own failure
    if (!message.empty()) {
        const WallClock::Date now = WallClock::local();
        auto two = [](int number) { return text::padded(number, 2); };
        mWriteTxt.push_back(std::to_string(now.year) + "-" + two(now.month) + "-" + two(now.day) + " " + two(now.hour) + ":" +
                            two(now.minute) + ":" + two(now.second) + "   " + nameOrNumber(type) + " : " + message);
    }
    if (!stack.empty()) mWriteTxt.push_back(stack);
    while (mWriteTxt.size() > kMostWaiting) mWriteTxt.pop_front();
    // Warnings and asserts go to the file but not to the screen.
    if (type == LogType::Warning || type == LogType::Assert) return;
    ShowLog({message});
    ShowLog({stack});
}

void ULog::frame() {
    if (!IsDebug) return;
    writeLines();
    scroll();
    if (!text_) return;
    text_->text = text::join({mLines.begin(), mLines.end()}, "\n");
    text_->rect()->setAnchoredPosition({0, scrollPosition.y});
}

// An append that fails ends the loop and leaves its line at the front for the next frame. writing_
// makes HandleLog ignore what is logged meanwhile; otherwise an append that logs its failure would
// add to the queue it cannot empty.
void ULog::writeLines() {
    writing_ = true;
    while (!mWriteTxt.empty() && Files::persistent().appendLine(kFile, mWriteTxt.front())) mWriteTxt.pop_front();
    writing_ = false;
}

void ULog::scroll() {
    const auto now = static_cast<float>(Clock::realTime());
    if (Input::anyTouch()) {
        const Touch& touch = Input::touches().front();
        if (touch.phase == Touch::Phase::Moved) {
            scrollPosition.y += touch.movement.y * 5;
            lastDeltaPos = touch.movement;
        } else if (touch.phase == Touch::Phase::Ended) {
            // A last movement of 10 pixels in a frame of 1/32 second gives 10 * 0.5 * 32 = 160
            // units a second; movements up to 5 leave the velocity as it was.
            if (std::abs(lastDeltaPos.y) > 5) scrollVelocity = std::trunc(lastDeltaPos.y * 0.5f / touch.frameTime);
            timeTouchPhaseEnded = now;
        }
    } else if (scrollVelocity != 0) {
        // The glide fades evenly: with an inertiaDuration of half a second, 160 becomes 80 after a
        // quarter and 0 at the end. The clamp holds it there, though scrollVelocity keeps its
        // value.
        const float share = maths::clamp((now - timeTouchPhaseEnded) / inertiaDuration, 0.0f, 1.0f);
        scrollPosition.y += scrollVelocity * (1 - share) * Clock::unscaledDelta();
    }
    scrollPosition.y = maths::clamp(scrollPosition.y, 0.0f, 2000.0f);
}

void ULog::show() {
    SceneObject* root = SceneObject::create("DebugConsole", object());
    root->setLayerInTree(Layers::kInterface);
    root->add<Canvas>()->sortingOrder = 30000;
    root->add<HitTester>();
    auto child = [&](const char* name, SceneObject* parent, Vec2 size) {
        SceneObject* made = SceneObject::create(name, parent);
        auto* rect = made->getOrAdd<RectTransform>();
        rect->setAnchor(UiAnchor::TopLeft);
        rect->setSize(size);
        return made;
    };

    SceneObject* lines = child("Lines", root, {790, 2000});
    text_ = lines->add<Text>();
    text_->fontSize = 25;
    text_->wrap = true;
    text_->richText = text_->bestFit = text_->raycastTarget = false;
    text_->verticalAlign = Text::VerticalAlign::Top;
    lines->setActive(isOutputScreen);

    SceneObject* button = child("Show", root, {100, 100});
    button->add<Shape>()->color = Color(0.2f, 0.2f, 0.2f, 0.6f);
    button->add<Button>()->onClick.add(this, [this](SceneObject*) {
        isOutputScreen = !isOutputScreen;
        if (text_) text_->object()->setActive(isOutputScreen);
    });
    auto* label = child("Label", button, {100, 100})->add<Text>();
    label->text = "Show";
    label->align = Text::Align::Center;
    label->raycastTarget = false;
}
