/*
 * Runs the career map, with chapter toggles above and the cells of the chosen chapter's races
 * below. A choice goes through the toggles: init() switches one on, its event calls
 * onClickLevelBtn(), and that stores the chapter in PlayState::curBigLv and has
 * generateMatchItem() fill the cells. Steps such as focusRace() use that shared chapter and those
 * cells, so they come after the toggle has fired. A closed chapter also brings up an offer, and
 * buying it goes through onClickLevelBtn() again.
 */
#include "garage/career/UISelectLevel.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include <fmt/format.h>

#include "content/ContentState.h"
#include "core/Action.h"
#include "core/AudioPlayer.h"
#include "core/GameSounds.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/config/XGameConfigs.h"
#include "core/config/XGamePrefabs.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/Maths.h"
#include "engine/Object.h"
#include "engine/graphics/Graphics.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "garage/CareerMap.h"
#include "garage/GarageState.h"
#include "garage/career/RaceLooks.h"
#include "garage/windows/TopBar.h"
#include "tutorial/TutorialState.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(UISelectLevel);

using Guide = TutorialState::UIGuideType;

void UISelectLevel::describe(Describe& d) {
    using S = UISelectLevel;
    BaseUI::describe(d);
    d.field("levelItems", &S::levelItems)
        .field("unlockedBigLevel", &S::unlockedBigLevel)
        .field("NumStartNeed", &S::NumStartNeed)
        .field("LockNeedDiamond", &S::LockNeedDiamond)
        .field("scrollRect", &S::scrollRect)
        .field("matchPanel", &S::matchPanel)
        .field("preDownloadBtn", &S::preDownloadBtn)
        .field("predownloadProgressTxt", &S::predownloadProgressTxt)
        .handler("onUnlock", &S::onUnlock)
        .handler("onClose", &S::onClose)
        .handler("OnPreDownloadClick", &S::OnPreDownloadClick);
}

void UISelectLevel::created() {
    for (std::size_t i = 0; i < levelItems.size(); ++i)
        if (auto* toggle = levelItems[i] ? levelItems[i]->get<Toggle>() : nullptr)
            toggle->onValueChanged.add(this, [this, i] { onClickLevelBtn(static_cast<int>(i)); });
}

// --- coming and going

void UISelectLevel::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    careerMap::openReached();
    // Reads the flag and clears it in one step, so that a race once opened counts for a single
    // return.
    const bool cameBack = std::exchange(raceOpened, false);
    init(cameBack ? PlayState::curBigLv : careerMap::nextChapter());
    // These are copies. autoCheckNextLevel() may move them on, but the result is not used here;
    // what lasts is the auto-next mark that it clears.
    int chapter = LocalDB::lastPlayBigLv;
    std::string race = LocalDB::lastPlaySubLv;
    autoCheckNextLevel(chapter, race, LocalDB::isBigLevelForceUnlocked(PlayState::curBigLv)); // the finished race is dealt with
    focusRace(cameBack ? LocalDB::getLastEnterSubLv(PlayState::curBigLv) : careerMap::nextRace(PlayState::curBigLv));
    remindOfRepair();
    after(0.3f, &UISelectLevel::updateBigLevelNewState);
    checkBigLvUnlockEffect();
    if (TutorialState::curDynamicGuideType == Guide::UpgradeCar && scrollRect && scrollRect->content) {
        const Vec2 place = scrollRect->content->anchoredPosition();
        // init() has already queued a scroll for later. scrollToLastPos() stands back under the
        // same guide, or it would undo this position.
        scrollRect->content->setAnchoredPosition({place.x, -107});
    }
    MsgFacade::registorMediator(this);
    if (AudioPlayer* player = AudioPlayer::Instance()) player->playMusic(std::string(nameOf(GameSounds::GarageMusic::xuanguan)));
    if (TopBar* bar = TopBar::instance) bar->SetTopBarKeyState(false);
    parts::show(preDownloadBtn, ContentState::isPreDownloading());
    parts::write(predownloadProgressTxt, "0%");
    ContentState::CheckPreDownload();
}

void UISelectLevel::hide(const Action& hideCompleteEvent) {
    BaseUI::hide(hideCompleteEvent);
    MsgFacade::removeMediator(this);
}
void UISelectLevel::Occupied(const std::string& name) {
    BaseUI::Occupied(name);
    object()->setActive(false);
}
void UISelectLevel::ReleaseOccupied() {
    BaseUI::ReleaseOccupied();
    object()->setActive(true);
    if (TopBar* bar = TopBar::instance) bar->SetTopBarKeyState(false);
}

void UISelectLevel::handleMsg(MsgType msgId, const MsgBody&, const Action&, const Action&) {
    // The new scene changes what updateUnlockedState() finds, so the cells are filled again and
    // the download button can give way to the race.
    if (msgId == MsgType::SceneDownloadComplete) generateMatchItem();
    if (msgId == MsgType::PreDownloadStart) parts::write(predownloadProgressTxt, "0%");
    if (msgId == MsgType::PreDownloadStart || msgId == MsgType::PreDownloadComplete)
        parts::show(preDownloadBtn, msgId == MsgType::PreDownloadStart);
}

void UISelectLevel::frame() {
    preDownloadProgress = ContentState::GetPreDownloadProgress();
    // Zero is left out because show() and the start message write "0%" themselves. The cast cuts
    // the fraction off: 0.456 reads as 45%.
    if (preDownloadProgress > 0)
        parts::write(predownloadProgressTxt, fmt::format("{}%", static_cast<int>(preDownloadProgress * 100)));
}

void UISelectLevel::OnPreDownloadClick() {
    if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UITip::PreDownloadTip);
}

void UISelectLevel::remindOfRepair() {
    const int car = LocalDB::curCarIdx;
    // A value of exactly 70 stays quiet. The list is static and outlives this screen, so opening
    // the map again doesn't repeat the reminder for the same car.
    if (LocalDB::getCarReducedMaintainNum(GarageState::getCurCarName()) <= 70 ||
        std::ranges::count(tippedMaintainCarList, car) > 0)
        return;
    tippedMaintainCarList.push_back(car);
    MsgFacade::sendMsg(MsgType::ShowTipMaintain);
}

// Enter leads on from here.
void UISelectLevel::focusRace(int race) {
    // A race outside the list matches no cell, and the focus is left alone. While a scene is
    // absent, way() leads to the download button.
    for (UIMatchListItemNew* cell : matchItemList)
        if (cell && cell->index == race) Focus::main(cell->way());
}

// --- chapters

static Toggle* toggleOf(const std::vector<Ref<SceneObject>>& items, int chapter) {
    // A negative chapter becomes a huge unsigned number here and fails the size test below, so it
    // needs no check of its own.
    const auto at = static_cast<std::size_t>(chapter);
    return at < items.size() && items[at] ? items[at]->get<Toggle>() : nullptr;
}

// The chapter and the cells change through the toggle's event, not here. A chapter without a
// toggle leaves both as they were.
void UISelectLevel::init(int chapter) {
    for (int i = 0; i < static_cast<int>(levelItems.size()); ++i) fillChapter(i);
    Toggle* toggle = toggleOf(levelItems, chapter);
    if (!toggle) return;
    toggle->setIsOnWithoutNotify(false); // so that it tells of its change
    toggle->setIsOn(true);
}

void UISelectLevel::fillChapter(int chapter) {
    SceneObject* item = levelItems[static_cast<std::size_t>(chapter)];
    const auto* found = careerMap::chapterAt(chapter);
    parts::show(item, found != nullptr);
    if (!found || !item) return;
    const int races = careerMap::raceCount(chapter);
    // Three stars can be won in each race, so a chapter of 8 races shows its stars out of 24.
    parts::write(item, "Stars/Text", fmt::format("{}/{}", LocalDB::getBigLevelStar(chapter), races * 3));
    parts::write(item, "Lockbg/Need/Text", std::to_string(found->unlockStarNum));
    const bool open = LocalDB::isBigLevelUnlocked(chapter);
    parts::show(item, "Stars", open);
    parts::show(item, "Lockbg/Need", !open);
}

void UISelectLevel::onClickLevelBtn(int levelId) {
    if (levelId < 0 || levelId >= careerMap::chapterCount()) return;
    // Only a toggle that is on may change the chapter; one that went off just gets the refresh of
    // the "New" marks at the end.
    if (const Toggle* toggle = toggleOf(levelItems, levelId); toggle && toggle->isOn()) {
        // Has to be set before generateMatchItem(), which takes its chapter from here. The
        // onClose() further down removes the offer of the chapter shown before; a closed one then
        // opens its own.
        PlayState::curBigLv = levelId;
        generateMatchItem();
        const bool open = LocalDB::isBigLevelUnlocked(levelId);
        parts::show(object(), "Body/Empty", careerMap::raceCount(levelId) == 0);
        onClose();
        if (open) {
            LocalDB::updateCurLevelIdx(levelId);
            // Marks the chapter as seen, which takes its "New" away in the refresh at the end.
            LocalDB::updateBigLevelRedPointState(levelId, true);
        } else {
            CurSelectBigLevel = levelId;
            InitUnlockBigLevelData();
        }
    }
    updateBigLevelNewState();
}

void UISelectLevel::updateBigLevelNewState() {
    for (int chapter = 0; chapter < static_cast<int>(levelItems.size()); ++chapter)
        parts::show(levelItems[static_cast<std::size_t>(chapter)], "New",
                    LocalDB::isBigLevelUnlocked(chapter) && !LocalDB::getBigLevelRedPointState(chapter));
}

void UISelectLevel::checkBigLvUnlockEffect() {
    for (int chapter = 1; chapter < std::min(careerMap::chapterCount(), static_cast<int>(levelItems.size())); ++chapter) {
        SceneObject* item = levelItems[static_cast<std::size_t>(chapter)];
        SceneObject* lock = item ? item->child("Lockbg") : nullptr;
        if (!lock) continue;
        const bool played = LocalDB::getBigLevelUnLockEffect(chapter);
        // The lock stays in sight until its effect has been played, even on a chapter that is open
        // by now, because the effect animates this very object.
        lock->setActive(!played);
        if (played || !LocalDB::isBigLevelUnlocked(chapter)) continue;
        if (auto* animator = lock->get<Animator>("Lock")) animator->setTrigger("Trigger");
        tween::timer(lock, 1.6f, [lock] { lock->setActive(false); });
        // Stored when the effect starts, not when the timer ends, so leaving the map halfway
        // doesn't play it again.
        LocalDB::updateBigLevelUnlockEffect(chapter, true);
    }
}

void UISelectLevel::InitUnlockBigLevelData() {
    const auto* chapter = careerMap::chapterAt(CurSelectBigLevel);
    if (!chapter || chapter->matches.empty()) return; // nothing to open yet
    parts::write(LockNeedDiamond, std::to_string(careerMap::price(CurSelectBigLevel)));
    parts::write(NumStartNeed, fmt::format("{}/{}", LocalDB::totalStar, chapter->unlockStarNum));
    if (auto* icon = unlockedBigLevel ? unlockedBigLevel->get<Image>("BG/Btn-Unlock/Icon") : nullptr)
        icon->sprite =
            Sprite::load(chapter->unlockPrice.priceType == XGameConfigs::PriceType::Gold ? "Sprites/gold" : "Sprites/diamond");
    // While upgradeGuideState is set, or when the chapter isn't for sale, the panel still opens
    // but without these three parts.
    for (const char* part : {"BG/Btn-Unlock", "BG/Text 1", "BG/Text 2"})
        parts::show(unlockedBigLevel, part, !LocalDB::upgradeGuideState && careerMap::isForSale(CurSelectBigLevel));
    showUnlock();
}

void UISelectLevel::showUnlock() {
    parts::show(unlockedBigLevel, true);
    const auto* offer = unlockedBigLevel ? unlockedBigLevel->get<RectTransform>() : nullptr;
    // An offer 200 high at y 20 makes the list end at 236, which leaves a gap of 16 above it.
    if (offer) endList(offer->size().y + offer->anchoredPosition().y + 16);
}
void UISelectLevel::onClose() {
    parts::show(unlockedBigLevel, false);
    endList(0);
}
// The races end that far above the lower edge: the offer hides none.
void UISelectLevel::endList(float above) {
    auto* list = scrollRect ? scrollRect->object()->get<RectTransform>() : nullptr;
    if (!list) return;
    const Vec2 place = list->anchoredPosition(), size = list->sizeDelta();
    // The bracket is the list's present lower edge, and `more` is how far it has to rise. The
    // height shrinks by all of it and the centre moves by half, so the upper edge stays. At y 300
    // and height 600, a call with 236 gives height 364 and y 418: the lower edge is 236, the upper
    // still 600. The same call again finds `more` at 0 and changes nothing.
    const float more = above - (place.y - size.y / 2);
    list->setSizeDelta({size.x, size.y - more});
    list->setAnchoredPosition({place.x, place.y + more / 2});
}

void UISelectLevel::onUnlock() {
    if (!careerMap::buyChapter(CurSelectBigLevel)) return;
    fillChapter(CurSelectBigLevel);
    // Called directly because the toggle of the offered chapter is on already, and switching it on
    // again would be no change to report.
    onClickLevelBtn(CurSelectBigLevel); // the player goes on here
    checkBigLvUnlockEffect();
    focusRace(careerMap::nextRace(PlayState::curBigLv));
}

// --- races

void UISelectLevel::generateMatchItem() {
    const int chapter = PlayState::curBigLv, races = careerMap::raceCount(chapter);
    // No cell has the index -1, so a closed chapter gets no first cell.
    const int next = LocalDB::isBigLevelUnlocked(chapter) ? careerMap::nextRace(chapter) : -1;
    const SceneObject* original = XGamePrefabs::instance ? XGamePrefabs::instance->uiMatchListItemNew.get() : nullptr;
    // Cells are added but not removed. After a chapter of 12 races, one of 8 switches the last 4
    // off and keeps them for later.
    while (original && matchPanel && static_cast<int>(matchItemList.size()) < races)
        matchItemList.emplace_back(clone(original, matchPanel->object())->get<UIMatchListItemNew>());
    for (int race = 0; UIMatchListItemNew * cell : matchItemList) {
        const int index = race++;
        cell->object()->setActive(index < races);
        if (index >= races) continue;
        cell->index = index;
        const XGameConfigs::Match& match = careerMap::chapterAt(chapter)->matches[static_cast<std::size_t>(index)];
        if (cell->fieldName) cell->fieldName->setTerm(UiState::getSceneNameKey(match));
        // markFirst() asks way(), which depends on whether the download button shows. That is
        // decided here, so the two calls can't change places.
        cell->updateUnlockedState(careerMap::isRaceOpen(chapter, index), match.unlockStarNum);
        cell->markFirst(index == next); // Enter after a click on the chapter
    }
    after(0.02f, &UISelectLevel::scrollToLastPos);
}

void UISelectLevel::scrollToLastPos() {
    if (TutorialState::curDynamicGuideType == Guide::UpgradeCar || !scrollRect || !matchPanel) return;
    // Spare cells are skipped before markFirst() and may still carry an old mark, so the cell must
    // also be active. When none is marked, the list goes to race 0.
    const auto main = std::ranges::find_if(matchItemList, [](const UIMatchListItemNew* cell) {
        const auto* button = cell->way()->get<Selectable>();
        return button && button->firstFocus && cell->object()->activeSelf();
    });
    const int race = main == matchItemList.end() ? 0 : (*main)->index; // where Enter leads
    // The race itself comes last, so its place wins if both don't fit. For race 3, cell 4 in the
    // next row is brought in first.
    for (int shown : {race + 1, race}) {                               // the one that follows may begin a new row
        if (shown < 0 || shown >= static_cast<int>(matchItemList.size())) continue;
        const SceneObject* cell = matchItemList[static_cast<std::size_t>(shown)]->object();
        if (auto* rect = cell->get<RectTransform>(); rect && cell->activeSelf()) scrollRect->scrollTo(*rect);
    }
}

void UISelectLevel::autoCheckNextLevel(int& bigLv, std::string& subLv, bool bigLvForceUnlocked) {
    const auto& chapters = XGameConfigs::instance->matchLevels;
    // The first character is the chapter and the rest is the race: "25" gives race 5 and "213"
    // gives race 13. An empty string counts as race 0.
    const int race = subLv.empty() ? 0 : std::atoi(subLv.c_str() + 1);
    if (bigLv < 0 || bigLv >= static_cast<int>(chapters.size()) || !LocalDB::canAutoNextLevel(bigLv, race)) return;
    // Cleared before the tests below, so a finished race gets one try at moving on even if the
    // next one turns out to be closed.
    LocalDB::updateAutoNextLevel(bigLv, race, false);

    auto racesOf = [&](int chapter) { return static_cast<int>(chapters[static_cast<std::size_t>(chapter)].matches.size()); };
    int nextChapter = bigLv, nextRace = race + 1;
    // In a chapter of 8 races, race 7 leads to 8, which is past the end. It becomes race 0 of the
    // next chapter if that has races, otherwise race 7 again.
    if (nextRace >= racesOf(bigLv)) {
        const bool hasNext = bigLv + 1 < static_cast<int>(chapters.size()) && racesOf(bigLv + 1) > 0;
        nextChapter = hasNext ? bigLv + 1 : bigLv;
        nextRace = hasNext ? 0 : race;
    }
    // A chapter without races can still arrive here with race 0, and this test stops it before the
    // list is indexed.
    if (nextRace >= racesOf(nextChapter) || !LocalDB::isBigLevelUnlocked(nextChapter)) return;
    const auto& next = chapters[static_cast<std::size_t>(nextChapter)].matches[static_cast<std::size_t>(nextRace)];
    if (!bigLvForceUnlocked && LocalDB::totalStar < next.unlockStarNum) return;
    // The references are written only after the last test, so an early return leaves the caller's
    // values as they were.
    bigLv = nextChapter;
    subLv = std::to_string(nextChapter) + std::to_string(nextRace);
}

// Spare: nothing in the game calls these.

void UISelectLevel::onMatchClick(int index) { Log::error(std::to_string(index)); }
