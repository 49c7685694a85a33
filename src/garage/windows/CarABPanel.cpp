/*
 * Checks whether a car's models are loaded and, if not, shows an offer to download them.
 * `isCarABDownloaded` remembers the car, starts a check of its bundle and sets the panel through
 * `offer`; if the models turn up later, a callback has the showcase draw the car again. A click on
 * the offer opens the download dialog for the car's whole class. The preview item is a plain row
 * that shows the state it is given.
 */
#include "garage/windows/CarABPanel.h"

#include "content/ContentState.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "garage/GarageState.h"
#include "garage/showroom/CarView.h"
#include "garage/windows/DownloadABDlg.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(CarABPanel);
REGISTER_COMPONENT(CarABPreviewItem);

void CarABPanel::describe(Describe& d) {
    d.field("needDownloadPanel", &CarABPanel::needDownloadPanel)
        .field("downloadBtn", &CarABPanel::downloadBtn)
        .field("carNameTxt", &CarABPanel::carNameTxt)
        .field("carRangeImg", &CarABPanel::carRangeImg)
        .field("carImg", &CarABPanel::carImg)
        .handler("onStartDownloadClick", &CarABPanel::onStartDownloadClick);
}

// A car counts as loaded only with both of its models, the standard and the low-poly one.
static bool isLoaded(const XGameConfigs::Car& car) { return !car.standard.empty() && !car.lowpoly.empty(); }

bool CarABPanel::isCarABDownloaded(XGameConfigs::Car* curCarData) {
    // Stored even when null: the callback below compares against it, and a click on download then
    // does nothing.
    curCarCfgData = curCarData;
    if (!curCarData) return false;
    if (!isLoaded(*curCarData))
        ContentState::checkCarRangeABExist(
            curCarData->abName, {curCarData}, {}, {},
            [self = Ref<CarABPanel>(this), curCarData] {
                CarView* view = CarView::Instance();
                // By the time this runs the panel may be gone or another car may have been asked
                // about, and then the showcase must not be touched.
                if (self && view && self->curCarCfgData == curCarData && isLoaded(*curCarData))
                    view->updateCurCar(view->curCarIdx, true, false, false);
            },
            false);
    // Tested again rather than reusing the first answer, since the check above may have filled in
    // the models at once.
    const bool loaded = isLoaded(*curCarData);
    if (auto* animator = needDownloadPanel ? needDownloadPanel->get<Animator>() : nullptr; animator && !loaded)
        animator->setTrigger("Trigger");
    return offer(!loaded);
}

// Shows or hides the offer; returns whether nothing is missing.
bool CarABPanel::offer(bool missing) {
    // Needs `curCarCfgData` to be set whenever `missing` is true, for the name and pictures are
    // read from it.
    parts::show(needDownloadPanel, missing);
    parts::show(downloadBtn, missing);
    if (missing) {
        parts::write(carNameTxt, XGameConfigs::carShowName(curCarCfgData->name));
        if (carRangeImg) carRangeImg->sprite = UiState::getCarRangeIcon(curCarCfgData->carRangeId);
        if (carImg) carImg->sprite = UiState::getCarImg(CarCatalogue::getCarIdx(*curCarCfgData));
    }
    return !missing;
}

void CarABPanel::onStartDownloadClick() {
    if (curCarCfgData) abNameStrs = offerDownload(*curCarCfgData);
}

// Collects the bundle names of all cars in the class of `car`, not just its own, and opens the
// dialog with them. The names are returned even when there is no window manager to show it.
std::vector<std::string> CarABPanel::offerDownload(const XGameConfigs::Car& car) {
    std::vector<std::string> names;
    for (const XGameConfigs::Car* other : GarageState::getCarListByCarRange(car.carRangeId, false, false))
        names.push_back(other->abName);
    if (UIManager* windows = UIManager::Instance())
        windows->ShowUI(UITip::AssetBundleTip, DownloadABDlg::DownloadData{names, &car});
    return names;
}

void CarABPreviewItem::describe(Describe& d) {
    using I = CarABPreviewItem;
    d.field("carNameTxt", &I::carNameTxt)
        .field("carImg", &I::carImg)
        .field("notDownloadedTip", &I::notDownloadedTip)
        .field("DownloadingTip", &I::DownloadingTip)
        .field("downloadedTip", &I::downloadedTip)
        .field("newVersionTipObj", &I::newVersionTipObj);
}
void CarABPreviewItem::updateData(const XGameConfigs::Car* carData) {
    if (!carData) return;
    parts::write(carNameTxt, XGameConfigs::carShowName(carData->name));
    if (carImg) carImg->sprite = UiState::getCarImg(CarCatalogue::getCarIdx(*carData));
}
// The three tips exclude one another; `None` hides them all.
void CarABPreviewItem::setDownloadState(DownloadState downloadState) {
    parts::show(notDownloadedTip, downloadState == DownloadState::NotDownloaded);
    parts::show(DownloadingTip, downloadState == DownloadState::Downloading);
    parts::show(downloadedTip, downloadState == DownloadState::Downloaded);
}
// Independent of the download state, so this tip can stand beside any of the others.
void CarABPreviewItem::setNewVersionTip(bool hasOldVersion) { parts::show(newVersionTipObj, hasOldVersion); }

// Spare: nothing in the game calls these.

bool CarABPanel::isCarRangeABAllDownloaded(XGameConfigs::Car* curCarData) {
    // Unlike the check of a single car, this one switches the panel on itself, asks about the
    // whole class and passes no callback, so only the returned answer counts. An empty car leaves
    // the panel active, with the old bundle names cleared.
    object()->setActive(true);
    curCarCfgData = curCarData;
    abNameStrs.clear();
    if (!curCarData) return false;
    const auto cars = GarageState::getCarListByCarRange(curCarData->carRangeId, false, false);
    const bool loaded = ContentState::checkCarRangeABExist(std::string(nameOf(curCarData->carRangeId)), cars, {}, {}, {}, true);
    // Fired whether or not something is missing.
    if (auto* animator = needDownloadPanel ? needDownloadPanel->get<Animator>() : nullptr) animator->setTrigger("Trigger");
    return offer(!loaded);
}
