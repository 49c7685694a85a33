/*
 * Fills and drives a single race cell of the career map. The map sets `index` and then calls
 * updateUnlockedState(), which writes the cell's looks from that index, the shown chapter and the
 * saved stars. Its verdict stays in `unlockedState`, and onClick() obeys it later without asking
 * again. Both click handlers store the index in PlayState::curSubLv before they look further or
 * open a window.
 */
#include "garage/career/UIMatchListItemNew.h"

#include "content/ContentState.h"
#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/PlayState.h"
#include "core/config/XGameConfigs.h"
#include "core/services/Analytics.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/ui/Ui.h"
#include "garage/career/RaceLooks.h"
#include "garage/career/UISelectLevel.h"
#include "garage/windows/DownloadABDlg.h"
#include "race/RaceState.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(UIMatchListItemNew);

void UIMatchListItemNew::describe(Describe& d) {
    using I = UIMatchListItemNew;
    d.field("fieldName", &I::fieldName)
        .field("limitCarInfo", &I::limitCarInfo)
        .field("lockImage", &I::lockImage)
        .field("stars", &I::stars)
        .field("downLoadBtn", &I::downLoadBtn)
        .handler("onClick", &I::onClick)
        .handler("onStartDownloadClick", &I::onStartDownloadClick);
}

void UIMatchListItemNew::updateUnlockedState(bool unlocked, int unlockStarNum) {
    const int chapter = PlayState::curBigLv;
    const XGameConfigs::Match* match = RaceState::careerMatch(chapter, index);
    if (!match) return;
    const bool present = ContentState::CheckSceneHasDownloaded(match->scene);
    // Enough stars alone don't open the cell: its scene has to be downloaded too. Without the
    // scene the lock image stays, but its "Num" and "Star" are hidden and the download button
    // appears.
    unlockedState = unlocked && present;
    parts::show(lockImage, !unlockedState);
    parts::show(downLoadBtn, !present);
    parts::show(lockImage, "Num", present);
    parts::show(lockImage, "Star", present);
    if (fieldName) fieldName->object()->setActive(true);
    if (!unlockedState) parts::write(lockImage, "Num", std::to_string(unlockStarNum));
    // With 12 stars needed and 11 owned, 1 is missing and the singular term is used; with 10 owned
    // it is the plural. Zero or less empties the hint.
    const int missing = unlockStarNum - LocalDB::totalStar;
    parts::write(lockImage, "Hint",
                 present && missing > 0 ? raceLooks::stars(missing == 1 ? "Career_OneMoreStar" : "Career_MoreStars", missing)
                                        : "");
    parts::show(object(), "Stars", unlockedState);
    parts::show(object(), "Road", index % 4 > 0); // from the one before in its row
    parts::show(object(), "Road/On", unlockedState);
    setStarCount(LocalDB::getSubLevelStar(chapter, index));

    raceLooks::showCarRule(limitCarInfo, chapter, index);
    raceLooks::showTrack(object()->get<RawImage>("Picture"), *match, true);
    parts::write(object(), "Number/Text", std::to_string(index + 1));
    if (auto* type = object()->get<Text>("Type")) type->setTerm(match->kind().nameTerm);
    if (auto* icon = object()->get<Icon>("Sign/Icon")) {
        const std::string name = match->kind().icon;
        icon->icon = name.empty() ? "road" : name;
    }
}

void UIMatchListItemNew::setStarCount(int count) {
    starCount = count;
    // Positions count from 0, so a count of 2 shows stars 0 and 1 and hides the rest. Zero hides
    // them all.
    for (int i = 0; SceneObject * star : stars) parts::show(star, i++ < count);
}

SceneObject* UIMatchListItemNew::way() const { return downLoadBtn && downLoadBtn->activeSelf() ? downLoadBtn.get() : object(); }

void UIMatchListItemNew::markFirst(bool first) {
    // Writes both candidates each time: a reused cell may have had its mark on the other one, and
    // that has to go.
    for (SceneObject* one : {object(), downLoadBtn.get()})
        if (auto* button = one ? one->get<Selectable>() : nullptr) button->firstFocus = first && one == way();
}

void UIMatchListItemNew::onClick() {
    UIManager* windows = UIManager::Instance();
    if (!unlockedState || !windows) return;
    PlayState::curSubLv = index;
    LocalDB::updateLastEnterSubLv(PlayState::curBigLv, index);
    // Makes the next show() of the map return to this race instead of the next one to be played.
    if (auto* map = object()->getInParents<UISelectLevel>()) map->raceOpened = true;
    windows->ShowUI(UIScreen::LevelDetail);
    if (PlayState::curBigLv == 0 && index == 0) AnalyticsState::TrackGuideOnce("FirstLevelClick", "tutorial_first_level_1_click");
}

void UIMatchListItemNew::onStartDownloadClick() {
    PlayState::curSubLv = index;
    const XGameConfigs::Match* match = RaceState::careerMatch();
    const std::string* bundle = match ? XGameConfigs::instance->getSceneABName(match->scene) : nullptr;
    if (!bundle || bundle->empty()) return Log::error("sceneABName is  Null!!!!");
    if (UIManager* windows = UIManager::Instance())
        windows->ShowUI(UITip::AssetBundleTip, DownloadABDlg::DownloadData{{*bundle}, match});
}
