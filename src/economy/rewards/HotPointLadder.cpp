/*
 * Lays out the steps of a ladder of activity points along a bar and keeps their marks in line with
 * Missions. refresh is the way in: it makes the steps when there are none yet, then sets their
 * marks, the number of points and the bar. The position of a step in the vector is its index in
 * the ladder, and the lookups rely on that.
 */
#include "economy/rewards/HotPointLadder.h"

#include <algorithm>

#include "core/LocalDB.h"
#include "economy/Missions.h"
#include "economy/rewards/HotPointIntro.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(HotPointLadder);

void HotPointLadder::describe(Describe& d) {
    d.field("contentType", &HotPointLadder::contentType)
        .field("step", &HotPointLadder::step)
        .field("progressBar", &HotPointLadder::progressBar)
        .field("hotPointNumTxt", &HotPointLadder::hotPointNumTxt)
        .field("length", &HotPointLadder::length);
}

void HotPointLadder::makeSteps() {
    const auto ladder = Missions::hotPointLadder(contentType);
    // An empty ladder makes nothing and leaves steps empty, so the next refresh tries again; once
    // there are steps they are kept.
    if (!step || !steps.empty() || ladder.empty()) return;
    step->setActive(false);
    // At least 1, since the places below are divided by it.
    const float last = static_cast<float>(std::max(1, ladder.back().hotPoint));
    for (std::size_t i = 0; i < ladder.size(); ++i) {
        SceneObject* made = clone(step.get(), step->parent());
        made->name = std::to_string(i + 1);
        made->setActive(true);
        // In proportion to the points: with a length of 880 and a last step at 100, a step at 25
        // stands at 220.
        const float place = length * static_cast<float>(ladder[i].hotPoint) / last;
        made->get<RectTransform>()->setAnchoredPosition({place, 0});
        if (auto* icon = made->get<Image>("Icon"); icon && !ladder[i].goods.empty()) // the last good is the best one
            icon->sprite = UiState::getGoodSprite(ladder[i].goods.back());
        parts::write(made, "Num", std::to_string(ladder[i].hotPoint));
        auto* intro = made->get<HotPointIntro>();
        intro->init(contentType, static_cast<int>(i));
        // Half the panel's width may reach 40 units past the bar's end. At place 880 a panel 300
        // wide moves by 880 + 40 - 880 - 150 = -110; at place 220 the sum is positive, and min
        // keeps it at 0.
        if (RectTransform* panel = intro->content) // within the window
            panel->setAnchoredPosition(
                {std::min(0.0f, length + 40 - place - panel->width() * 0.5f), panel->anchoredPosition().y});
        steps.emplace_back(intro);
    }
}

void HotPointLadder::refresh() {
    makeSteps();
    const auto ladder = Missions::hotPointLadder(contentType);
    const int points = LocalDB::GetMissionHotPointScore(contentType);
    for (std::size_t i = 0; i < steps.size() && i < ladder.size(); ++i) {
        SceneObject* shown = steps[i]->object();
        parts::show(shown, "Normal", !ladder[i].reached && !ladder[i].claimed);
        parts::show(shown, "CanReceive", ladder[i].canClaim());
        parts::show(shown, "Received", ladder[i].claimed);
    }
    parts::write(hotPointNumTxt, std::to_string(points));
    if (!progressBar || ladder.empty()) return;
    // Points beyond the last step don't make the bar longer than length.
    const float width =
        length * std::min(1.0f, static_cast<float>(points) / static_cast<float>(std::max(1, ladder.back().hotPoint)));
    // An earlier glide would go on writing its own widths against the new one.
    tween::kill(progressBar.get());
    // A bar that shrinks or stays is set at once; growth alone glides.
    if (progressBar->width() >= width) return progressBar->setWidth(width);
    tween::value(progressBar.get(), progressBar->width(), width, 0.3f, [bar = progressBar](float now) {
        if (bar) bar->setWidth(now);
    }).unscaled();
}

HotPointIntro* HotPointLadder::openIntro() const {
    const auto open = std::ranges::find_if(steps, [](const Ref<HotPointIntro>& intro) { return intro && intro->active; });
    return open == steps.end() ? nullptr : open->get();
}

SceneObject* HotPointLadder::waiting() const {
    const auto ladder = Missions::hotPointLadder(contentType);
    for (std::size_t i = 0; i < steps.size() && i < ladder.size(); ++i)
        if (ladder[i].canClaim()) return steps[i]->object();
    return nullptr;
}
