/*
 * Measures, downloads and, for cars, loads the content of one car class or one scene, with a
 * preview cell for each missing car or each road. The state runs from CheckingSize through
 * CheckSizeComplete and Downloading to DownloadComplete; cars then pass through LoadingPrefab and
 * LoadingComplete before finish closes the dialog and sends the message. Answers come back through
 * callbacks that may arrive late, so turn_ is raised at each valid show and each hide, and those
 * that would change the state compare it with the value they captured. While a download runs,
 * frame reads its progress from group_.
 */
#include "garage/windows/DownloadABDlg.h"

#include <algorithm>

#include <fmt/format.h>

#include "content/ContentState.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Text.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Localization.h"
#include "garage/GarageState.h"
#include "garage/showroom/CarView.h"
#include "garage/windows/CarABPanel.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(DownloadABDlg);
REGISTER_COMPONENT(SceneABPreviewItem);

void SceneABPreviewItem::describe(Describe& d) { d.field("miniMap", &SceneABPreviewItem::miniMap); }
void SceneABPreviewItem::updateData(const std::string& sceneName, const std::string& roadSuffixName) {
    if (miniMap) miniMap->sprite = UiState::getRoadSprite(sceneName, roadSuffixName);
}

void DownloadABDlg::describe(Describe& d) {
    using D = DownloadABDlg;
    BasePopupUI::describe(d);
    d.field("carPanel", &D::carPanel)
        .field("scenePanel", &D::scenePanel)
        .field("downloadBtn", &D::downloadBtn)
        .field("progressPanel", &D::progressPanel)
        .field("question", &D::question)
        .field("mobileDataQuestion", &D::mobileDataQuestion)
        .field("mobileDataTxt", &D::mobileDataTxt)
        .field("carCell", &D::carCell)
        .field("sceneCell", &D::sceneCell)
        .field("nameTxt", &D::nameTxt)
        .field("stateTxt", &D::stateTxt)
        .field("progressTxt", &D::progressTxt)
        .field("progressBar", &D::progressBar)
        .handler("onWantDownload", &D::onWantDownload)
        .handler("onStartDownload", &D::onStartDownload)
        .handler("onCancelDownload", &D::onCancelDownload)
        .handler("onCloseDlg", &D::onCloseDlg)
        .handler("OnCancelDownloadClick", &D::OnCancelDownloadClick);
}

namespace {
// The cast comes before the division to keep the fraction: 1572864 bytes give "1.5 MB".
std::string megabytes(int bytes) { return fmt::format("{:.1f} MB", static_cast<double>(bytes) / 1048576); }
} // namespace

void DownloadABDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    if (const auto* given = data.as<DownloadData>()) {
        // The variant holds one kind at a time, so at least one of car_ and match_ ends up null,
        // and what an earlier opening left is overwritten.
        const auto* car = std::get_if<const XGameConfigs::Car*>(&given->carConfigData);
        const auto* match = std::get_if<const XGameConfigs::Match*>(&given->carConfigData);
        car_ = car ? *car : nullptr;
        match_ = match ? *match : nullptr;
        names_ = given->rangeCarABNamesArray;
        // This name identifies the download when it is measured, fetched and stopped, and also
        // labels the analytics. A car uses its class, a scene its first bundle name, or an empty
        // text if there are no names.
        groupName_ = car_ ? std::string(nameOf(car_->carRangeId)) : names_.empty() ? "" : names_.front();
    }
    if (!car_ && !match_) return onBack();
    ++turn_;
    group_ = nullptr;
    totalABSize = 0;
    loaded_ = 0;
    parts::show(question, false);
    parts::show(mobileDataQuestion, false);
    showCells();
    // The state must be CheckingSize before checkSize runs, since its callback drops the size in
    // any other state.
    setDownloadState(DownloadState::CheckingSize);
    checkSize();
    AnalyticsState::TrackEvent_Pim("DownloadAB", groupName_, "Show");
}

void DownloadABDlg::hide(const Action& hideCompleteEvent) {
    // Makes the answers still under way stale. The download itself is not stopped here.
    ++turn_;
    BasePopupUI::hide(hideCompleteEvent);
    if (CarView* view = CarView::Instance()) view->updateCurCar(view->curCarIdx, true, false, false);
}

// The cars of the class that lack the standard or the lowpoly entry; one missing entry is enough.
// Needs car_ to be set.
std::vector<XGameConfigs::Car*> DownloadABDlg::cars() const {
    std::vector<XGameConfigs::Car*> missing;
    for (XGameConfigs::Car* car : GarageState::getCarListByCarRange(car_->carRangeId, false, false))
        if (car->standard.empty() || car->lowpoly.empty()) missing.push_back(car);
    return missing;
}

void DownloadABDlg::showCells() {
    parts::show(carPanel, isCar());
    parts::show(scenePanel, !isCar());
    const SceneObject* template_ = isCar() ? carCell : sceneCell;
    if (!template_) return;
    SceneObject* row = template_->parent();
    auto cell = [&](std::size_t i) {
        // Existing children are used again, the template among them, and clones are made only when
        // they run out: with three children and five cars, two are added.
        SceneObject* one = i < row->children().size() ? row->children()[i] : clone(template_, row);
        one->setActive(true);
        return one;
    };
    std::size_t used = 0;
    if (isCar()) {
        parts::write(nameTxt, XGameConfigs::carShowName(car_->name));
        // The cells are kept in the order of cars(), because checkCarABDownloadingState pairs them
        // with the names by index.
        carCells_.clear();
        for (const XGameConfigs::Car* car : cars()) {
            auto* item = cell(used++)->get<CarABPreviewItem>();
            item->updateData(car);
            carCells_.push_back(item);
        }
        checkCarABDownloadingState();
    } else {
        parts::write(nameTxt, Localization::translate(UiState::getSceneNameKey(*match_)));
        for (const auto& road : UiState::getRoadsBySceneName(match_->scene, false))
            cell(used++)->get<SceneABPreviewItem>()->updateData(match_->scene, road.roadSuffix);
    }
    // Hides what a longer list left behind: of five children with three in use, the last two go.
    for (; used < row->children().size(); ++used) row->children()[used]->setActive(false);
}

void DownloadABDlg::setDownloadState(DownloadState state) {
    using S = DownloadState;
    downloadState = state;
    // Indexed by the number of the state, so the order must match the enum and a new state needs
    // its entry here. CheckSizeComplete never reads its entry, as it shows the size instead.
    const char* const terms[] = {
        "", "Content_Measuring", "", "Content_Starting", "Content_Done", "Content_Loading", "Content_Done"};
    if (stateTxt) {
        if (state == S::CheckSizeComplete)
            stateTxt->text = totalABSize > 0 ? megabytes(totalABSize) : "";
        else
            stateTxt->text = Localization::translate(terms[static_cast<int>(state)]);
    }
    // The button is visible but dead while the size is measured, and can be pressed once that is
    // over.
    parts::show(downloadBtn, state == S::CheckingSize || state == S::CheckSizeComplete);
    if (auto* button = downloadBtn ? downloadBtn->get<Button>() : nullptr) button->interactable = state != S::CheckingSize;
    parts::show(progressPanel, state == S::Downloading || state == S::LoadingPrefab);
    if (progressBar) progressBar->fillAmount = 0;
    parts::write(progressTxt, "");
}

void DownloadABDlg::checkSize() {
    AssetBundleTool* tool = AssetBundleTool::wanted();
    // Without the tool the size stays 0, which the texts treat as unknown.
    if (!tool) return setDownloadState(DownloadState::CheckSizeComplete);
    tool->measure(
        names_, groupName_,
        [self = Ref<DownloadABDlg>(this), turn = turn_](bool, int size) {
            // The answer counts only if the dialog still exists, has not been closed or opened
            // again, and is still waiting for a size.
            if (!self || self->turn_ != turn || self->downloadState != DownloadState::CheckingSize) return;
            self->totalABSize = size;
            self->setDownloadState(DownloadState::CheckSizeComplete);
        },
        5);
}

void DownloadABDlg::onWantDownload() {
    AnalyticsState::TrackEvent_Pim("DownloadAB", groupName_, "DownloadClick");
    // The state stays as it is, so the button can be pressed again once there is a connection.
    if (!VornSdk::IsNetworkConnected()) return parts::write(stateTxt, Localization::translate("Content_Failed"));
    // A local network starts the download at once; otherwise the player is first told the size, or
    // "?" if it is unknown.
    if (ContentState::onLocalNetwork()) return onStartDownload();
    parts::write(mobileDataTxt, text::replace(Localization::translate("Content_MobileData"), "{[VALUE]}",
                                              totalABSize > 0 ? megabytes(totalABSize) : "?"));
    parts::show(mobileDataQuestion, true);
}
void DownloadABDlg::onCancelDownload() { parts::show(mobileDataQuestion, false); }

void DownloadABDlg::onStartDownload() {
    parts::show(mobileDataQuestion, false);
    AssetBundleTool* tool = AssetBundleTool::wanted();
    // A second press during a download must not start another one.
    if (!tool || downloadState == DownloadState::Downloading) return;
    setDownloadState(DownloadState::Downloading);
    if (!isCar()) AnalyticsState::TrackEvent_Firebase("download_new_map_start");
    const Ref<DownloadABDlg> self(this);
    // The first callback hands over the group that frame polls. The second reads diskFailed from
    // it before downloaded lets go of it.
    tool->fetch(
        names_, groupName_,
        [self, turn = turn_](const auto& group) {
            if (self && self->turn_ == turn) self->group_ = group;
        },
        [self, turn = turn_](bool success) {
            if (self && self->turn_ == turn) self->downloaded(success, self->group_ && self->group_->diskFailed);
        },
        isCar(), 888);
}

void DownloadABDlg::downloaded(bool success, bool diskFull) {
    group_ = nullptr;
    if (isCar()) AnalyticsState::TrackEvent_Pim("DownloadAB", groupName_, success ? "DownloadSuccessful" : "DownloadFailed");
    if (!success) {
        setDownloadState(DownloadState::CheckSizeComplete); // the button offers another try
        // Has to follow setDownloadState, which writes the size into the same text.
        return parts::write(stateTxt, Localization::translate(diskFull ? "Content_DiskFull" : "Content_Failed"));
    }
    setDownloadState(DownloadState::DownloadComplete);
    if (isCar()) return loadCars();
    AnalyticsState::TrackEvent_Firebase("download_new_map_success");
    // A scene has no prefabs to load here, so it finishes after a short pause that lets the done
    // text be seen.
    after(0.2f, &DownloadABDlg::finish);
}

void DownloadABDlg::loadCars() {
    setDownloadState(DownloadState::LoadingPrefab);
    const Ref<DownloadABDlg> self(this);
    // The first callback only stores the share, which frame draws; the second ends the loading,
    // unless the dialog was closed meanwhile.
    ContentState::checkCarRangeABExist(
        groupName_, cars(), {},
        [self](float share) {
            if (self) self->loaded_ = share;
        },
        [self, turn = turn_] {
            if (!self || self->turn_ != turn) return;
            self->setDownloadState(DownloadState::LoadingComplete);
            self->after(0.2f, &DownloadABDlg::finish);
        },
        true);
}

void DownloadABDlg::finish() {
    // The message is chosen before onBack and sent after it.
    const MsgType over = isCar() ? MsgType::CarRangeABDownloadComplete : MsgType::SceneDownloadComplete;
    onBack();
    MsgFacade::sendMsg(over);
}

// --- while it goes on

void DownloadABDlg::frame() {
    if (downloadState == DownloadState::LoadingPrefab && progressBar) progressBar->fillAmount = loaded_;
    // Loading is drawn in every frame, but the download is polled at most every 0.3 seconds, and
    // not before the group has arrived.
    if (downloadState != DownloadState::Downloading || !group_ || Clock::realTime() - lastCheckTime_ < 0.3) return;
    lastCheckTime_ = Clock::realTime();
    showProgress();
    if (isCar()) checkCarABDownloadingState();
}

void DownloadABDlg::showProgress() {
    const int fetched = group_->GetTotalDownloadedSize();
    // The measured size can turn out too small: with 10 MB measured and 12 fetched the total
    // becomes 12, so the share stops at 1. An unknown total stays 0, and the group's own progress
    // is used instead.
    if (totalABSize > 0) totalABSize = std::max(totalABSize, fetched);
    const float share =
        totalABSize > 0 ? static_cast<float>(fetched) / static_cast<float>(totalABSize) : group_->GetGroupDownloadProgress();
    if (progressBar) progressBar->fillAmount = std::clamp(share, 0.0f, 1.0f);
    parts::write(progressTxt, fmt::format("{:.0f}%", share * 100));
    // Counted in KB per second: 800 is written as "800 KB/s", while 1536 is over the limit of 1000
    // and becomes "1.5 MB/s".
    const float speed = group_->GetDownloadingSpeed() / 1024;
    parts::write(stateTxt, megabytes(fetched) + (totalABSize > 0 ? " / " + megabytes(totalABSize) : "") + "   " +
                               (speed > 1000 ? fmt::format("{:.1f} MB/s", speed / 1024) : fmt::format("{:.0f} KB/s", speed)));
}

void DownloadABDlg::checkCarABDownloadingState() {
    using S = CarABPreviewItem::DownloadState;
    AssetBundleTool* tool = AssetBundleTool::Instance;
    if (!tool) return;
    std::vector<std::string> names;
    for (const XGameConfigs::Car* car : cars()) names.push_back(car->abName);
    const std::vector<bool> old = tool->CheckHasOldFiles(names);
    // The names are collected anew on each call, so the shorter of the two lists sets the limit.
    for (std::size_t i = 0; i < std::min(names.size(), carCells_.size()); ++i) {
        if (!carCells_[i]) continue;
        // During a download the group knows which bundles have arrived; without one the tool is
        // asked. A car that is not here counts as Downloading only if there is a group.
        const bool here = group_ ? group_->CheckABDownloaded(names[i]) : tool->CheckABAllDownloaded({names[i]});
        carCells_[i]->setDownloadState(here ? S::Downloaded : group_ ? S::Downloading : S::NotDownloaded);
        if (!group_)
            carCells_[i]->setNewVersionTip(!here && i < old.size() && old[i]); // a partial file would count as an old one
    }
}

// --- out of it

bool DownloadABDlg::showCloseTip() {
    // True means that the dialog must stay. Loading refuses without a word, whereas a running
    // download brings up the question.
    if (downloadState == DownloadState::LoadingPrefab) return true;
    if (downloadState != DownloadState::Downloading) return false;
    parts::show(question, true);
    return true;
}

void DownloadABDlg::onCloseDlg() {
    if (!showCloseTip()) onBack();
}

bool DownloadABDlg::CanBack() {
    // An open question takes the back press for itself: it closes and the dialog stays.
    for (SceneObject* asked : {question.get(), mobileDataQuestion.get()})
        if (asked && asked->isActive()) {
            asked->setActive(false);
            return false;
        }
    return !showCloseTip();
}

void DownloadABDlg::OnCancelDownloadClick(SceneObject* pressed) {
    parts::show(question, false);
    if (pressed->name != "YesBtn") return;
    if (downloadState == DownloadState::Downloading && AssetBundleTool::Instance)
        AssetBundleTool::Instance->ForceStopDownloading(groupName_);
    // The download may have ended while the question was open. Loading has then begun and is not
    // broken off, even after "YesBtn".
    if (downloadState == DownloadState::LoadingPrefab) return;
    // With None, showCloseTip no longer holds the dialog open.
    downloadState = DownloadState::None;
    onBack();
}
