/*
 * Runs a clip of a catalogue car for a rewarded video and tells VornSdkListener whether it was
 * watched to the end. play clones the template, fills in the clip's fields and activates it; from
 * then on frame compares real time with since_ and drives the ring, the seconds and the figures.
 * Running out, the close button and the back key all meet in end, where over_ lets a single report
 * through. over_ starts as true, so frame does nothing until play has set the clip up.
 */
#include "economy/rewards/RewardClip.h"

#include <algorithm>
#include <cmath>

#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Input.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Resources.h"
#include "engine/ui/Ui.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(RewardClip);

namespace {

constexpr float kCounting = 1.2f; // seconds in which the figures count up
constexpr float kNoClose = 1;     // seconds at the start in which it can't be closed

// The leading 0 means success: id 7 gives "0|7|Default" for a clip that was shown and
// "1|7|Default" for one that wasn't.
std::string outcome(bool shown, int rewardId) { return (shown ? "0|" : "1|") + std::to_string(rewardId) + "|Default"; }

// Any car that is for sale, but never the same one twice in a row.
int nextCar() {
    // Kept between clips. If the only car for sale is the last one, the list stays empty and that
    // car comes again; if none has been for sale yet, the result is -1.
    static int last = -1;
    std::vector<int> choice;
    for (int car = 0; car < catalogue::carCount(); ++car)
        if (car != last && catalogue::carAt(car)->displayState == XGameConfigs::DisplayState::Normal) choice.push_back(car);
    if (!choice.empty()) last = choice[static_cast<std::size_t>(rng::range(0, static_cast<int>(choice.size())))];
    return last;
}

} // namespace

void RewardClip::describe(Describe& d) {
    d.field("picture", &RewardClip::picture)
        .field("blade", &RewardClip::blade)
        .field("edge", &RewardClip::edge)
        .field("ring", &RewardClip::ring)
        .field("classBadge", &RewardClip::classBadge)
        .field("carName", &RewardClip::carName)
        .field("secondsLeft", &RewardClip::secondsLeft)
        .field("closeBtn", &RewardClip::closeBtn)
        .field("figures", &RewardClip::figures)
        .handler("onClose", &RewardClip::onClose);
}

void RewardClip::play(int rewardId, float length) {
    const SceneObject* original = Resources::loadTemplate("UIPrefab/RewardClip");
    SceneObject* object = original ? clone(original, nullptr) : nullptr;
    auto* clip = object ? object->get<RewardClip>() : nullptr;
    // Without the template or its component the caller still gets an answer, a failed outcome,
    // instead of waiting for a clip that doesn't start.
    if (!clip) return VornSdkListener::Instance()->onReceiveReward(outcome(false, rewardId));
    object->keepAcrossScenes();
    clip->rewardId_ = rewardId;
    clip->length_ = length;
    clip->since_ = Clock::realTime();
    clip->over_ = false;
    if (clip->closeBtn) clip->closeBtn->interactable = false;
    clip->showCar();
    object->setActive(true);
}

void RewardClip::showCar() {
    car_ = nextCar();
    const XGameConfigs::Car* car = catalogue::carAt(car_);
    if (!car) return;
    if (picture) picture->sprite = Resources::load<Sprite>("Cars/" + car->name + "/large");
    if (classBadge) classBadge->sprite = UiState::getCarRangeIcon(car->carRangeId);
    // More red than blue counts as warm: such a car gets a cool blade and a hot edge, any other
    // the reverse. A colour that the theme lacks leaves the shape's own one.
    const bool warm = car->color.r > car->color.b;
    auto paint = [](Shape* shape, bool hot) {
        if (!shape) return;
        shape->top = UiTheme::color(hot ? "hotLight" : "cool").value_or(shape->top);
        shape->bottom = UiTheme::color(hot ? "hot" : "coolDark").value_or(shape->bottom);
        shape->glowColor = UiTheme::color(hot ? "hot 0.35" : "cool 0.35").value_or(shape->glowColor);
    };
    paint(blade, !warm);
    paint(edge, warm);
    parts::write(carName, XGameConfigs::carShowName(car_));
    showFigures(0);
}

void RewardClip::showFigures(float share) {
    const XGameConfigs::Car* car = catalogue::carAt(car_);
    if (!car || !figures) return;
    auto show = [&](const char* name, float bar, const std::string& value) {
        const SceneObject* figure = figures->child(name);
        parts::write(figure, "Value", value);
        if (auto* fill = figure ? figure->get<Image>("Bar/Fill") : nullptr) fill->fillAmount = bar * share;
    };
    auto whole = [&](float value) { return std::to_string(static_cast<int>(std::lround(value * share))); };
    // A top speed of 315 fills 0.75 of the bar; at a share of 0.5 that is 0.375, with "158 km/h"
    // beside it.
    show("Speed", car->topSpeed / 420, whole(car->topSpeed) + " km/h");
    // Counted in whole tenths, since std::to_string would print a float with six decimals: 3.47
    // becomes 35 and is written as "3.5 s".
    const int tenths = static_cast<int>(std::lround(car->acc * 10 * share));
    // Less is better here: 2 s fills the bar, 4 s gives 0.75, and slow cars keep at least 0.1 of
    // it.
    show("Acceleration", std::clamp(1 - (car->acc - 2) / 8, 0.1f, 1.0f),
         std::to_string(tenths / 10) + "." + std::to_string(tenths % 10) + " s");
    show("Nitro", car->nosSpeed / 50, "+" + whole(car->nosSpeed) + " km/h");
}

void RewardClip::frame() {
    if (over_) return;
    const auto played = static_cast<float>(Clock::realTime() - since_);
    // Must come before the division below, so that a length of 0 ends the clip at once. It also
    // precedes the test of closing_: a clip that runs out in the frame after the back key counts
    // as finished.
    if (played >= length_) return end(true);
    if (ring) ring->fillAmount = 1 - played / length_;
    parts::write(secondsLeft, std::to_string(static_cast<int>(std::ceil(length_ - played))));
    // The figures stay at zero for half a second and are complete after 1.7 s. The next line makes
    // them slow down towards the end: half of the time gives 0.75 of the value.
    const float share = std::clamp((played - 0.5f) / kCounting, 0.0f, 1.0f);
    showFigures(1 - (1 - share) * (1 - share));
    const bool mayClose = played > kNoClose;
    if (closeBtn) closeBtn->interactable = mayClose;
    if (closing_) return end(false); // a frame late: no window under it takes the key as its own
    closing_ = mayClose && Input::backPressed();
}

void RewardClip::onClose() { end(false); }

// It is gone before anybody hears of the end: that may open a window, or ask for the next video.
void RewardClip::end(bool finished) {
    if (over_) return;
    over_ = true;
    object()->setActive(false);
    destroy(object());
    if (finished)
        VornSdkListener::Instance()->onReceiveReward(outcome(true, rewardId_));
    else
        VornSdkListener::Instance()->onVideoAdClosed("Default");
}
