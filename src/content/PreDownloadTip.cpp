/*
 * Shows how far the background download has come and lets the player pause it or go on. frame
 * drives two timers, one for the network and the buttons, one for the figures. A click sets the
 * pause flag, starts or cancels the download through ContentState and swaps the buttons at once;
 * the next network check then shows the real state.
 */
#include "content/PreDownloadTip.h"

#include <algorithm>

#include <fmt/format.h>

#include "content/ContentState.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/ui/Controls.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(PreDownloadTip);

void PreDownloadTip::describe(Describe& d) {
    using T = PreDownloadTip;
    BaseUI::describe(d);
    d.field("startBtn", &T::startBtn)
        .field("pauseBtn", &T::pauseBtn)
        .field("wifiState", &T::wifiState)
        .field("dataState", &T::dataState)
        .field("noWifiTip", &T::noWifiTip)
        .field("progressBar", &T::progressBar)
        .field("speedTxt", &T::speedTxt)
        .handler("OnStartClick", &T::OnStartClick)
        .handler("OnPauseClick", &T::OnPauseClick);
}

void PreDownloadTip::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    UpdateNetworkState();
}

void PreDownloadTip::frame() {
    // UpdateNetworkState sets this timer back itself.
    if ((checkWifiTimer += Clock::delta()) >= 2) UpdateNetworkState();
    if ((checkDownlaodProgressTimer += Clock::delta()) < 0.2f) return;
    checkDownlaodProgressTimer = 0;
    // The total is raised to what has arrived, so the text cannot show more than the whole: 3 MB
    // of an unknown size read as 3.0MB/3.0MB.
    const int fetched = ContentState::GetPreDownloadedABSize(), all = std::max(ContentState::GetTotalPreABSize(), fetched);
    // Nothing is being fetched: the last figures stay.
    if (fetched < 0) return;
    parts::write(speedTxt, fmt::format("{:.1f}MB/{:.1f}MB", fetched / 1048576.0, all / 1048576.0));
    if (progressBar) progressBar->fillAmount = all > 0 ? static_cast<float>(fetched) / static_cast<float>(all) : 1;
}

void PreDownloadTip::UpdateNetworkState() {
    checkWifiTimer = 0;
    parts::show(noWifiTip, !ContentState::onLocalNetwork());
    parts::show(wifiState, ContentState::onLocalNetwork());
    parts::show(dataState, ContentState::onMobileData);
    parts::show(startBtn, !ContentState::isPreDownloading());
    parts::show(pauseBtn, ContentState::isPreDownloading());
    release();
}

void PreDownloadTip::release() {
    for (SceneObject* button : {startBtn.get(), pauseBtn.get()})
        if (auto* control = button ? button->get<Button>() : nullptr) control->interactable = true;
}

void PreDownloadTip::swap(bool started) {
    parts::show(startBtn, !started);
    parts::show(pauseBtn, started);
    // The button that just appeared is locked, so a double click cannot undo the first one.
    SceneObject* other = started ? pauseBtn : startBtn;
    if (auto* control = other ? other->get<Button>() : nullptr) control->interactable = false;
    // Starts the two seconds anew. Otherwise a check that is nearly due would release the button
    // early.
    checkWifiTimer = 0;
    after(2, &PreDownloadTip::release);
}

void PreDownloadTip::OnStartClick() {
    // Must be cleared first, as CheckPreDownload returns at once while it is set.
    ContentState::userPausedPreDownloading = false;
    ContentState::CheckPreDownload();
    swap(true);
}

void PreDownloadTip::OnPauseClick() {
    // Read again a second after the cancel, when it keeps this window from being hidden.
    ContentState::userPausedPreDownloading = true;
    ContentState::CancelPreDownload();
    swap(false);
}
