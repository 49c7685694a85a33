/*
 * Shows one chapter of the career as a row of race cells, with the details of the selected race
 * beside it. Opening the window, turning a page and buying a chapter all lead to `resetItems`,
 * which rebuilds the cells and turns on the toggle of the race to play next. That toggle calls
 * `OnSelectChanged`, which fills the details and writes the choice to `PlayState`. The chapter and
 * race therefore live in `PlayState`, and the race button only sends a message.
 */
#include "garage/spare/UISelectMatch.h"

#include <cstdlib>

#include <fmt/format.h>

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/config/XGameConfigs.h"
#include "core/config/XGamePrefabs.h"
#include "engine/Describe.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "garage/CareerMap.h"
#include "garage/career/RaceLooks.h"
#include "garage/career/UISelectLevel.h"
#include "race/RaceState.h"
#include "ui/LanguageTerm.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(UISelectMatch);

void UISelectMatch::describe(Describe& d) {
    using S = UISelectMatch;
    BaseUI::describe(d);
    d.field("uiMatchListScrollView", &S::uiMatchListScrollView)
        .field("uiMatchItemRoot", &S::uiMatchItemRoot)
        .field("uiLevelName", &S::uiLevelName)
        .field("uiFieldName", &S::uiFieldName)
        .field("modeInfo", &S::modeInfo)
        .field("bestTime", &S::bestTime)
        .field("limitCarInfo", &S::limitCarInfo)
        .field("clockwiseObj", &S::clockwiseObj)
        .field("antiClockwiseObj", &S::antiClockwiseObj)
        .field("pageIcons", &S::pageIcons)
        .field("matchListToggleGroup", &S::matchListToggleGroup)
        .field("unlockPanel", &S::unlockPanel)
        .field("panelAnim", &S::panelAnim)
        .handler("onLeftBtn", &S::onLeftBtn)
        .handler("onRightBtn", &S::onRightBtn)
        .handler("onClose", &S::onClose)
        .handler("onUnlock", &S::onUnlock)
        .handler("onRaceNow", &S::onRaceNow);
}

void UISelectMatch::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    // Cleared so that a turn cut short earlier cannot block the arrows.
    tweening = false;
    resetItems();
}

void UISelectMatch::turnPage(int by) {
    const int chapters = careerMap::chapterCount();
    // The chapter count is a divisor below, so zero must stop here.
    if (tweening || chapters == 0) return;
    // Wraps at both ends: with 5 chapters, going back from 0 gives (0 - 1 + 5) % 5 = 4. Adding the
    // count keeps the sum from going negative.
    PlayState::curBigLv = (PlayState::curBigLv + by + chapters) % chapters;
    resetItems();
}

void UISelectMatch::setRaceButton(bool usable) {
    SceneObject* button = object()->child("Panel/Btn-RaceNow");
    if (auto* control = button ? button->get<Button>() : nullptr) control->interactable = usable;
}

// Rebuilds the page for the current chapter. The old selection is dropped before the cells are
// destroyed, and the new selection comes from a toggle turned on in the loop below.
void UISelectMatch::resetItems() {
    const int chapter = PlayState::curBigLv;
    const auto* found = careerMap::chapterAt(chapter);
    if (!found || !uiMatchItemRoot) return;
    tweening = true;
    // Page turns are refused for 0.2 s, until `endTurn` runs.
    after(0.2f, &UISelectMatch::endTurn);
    if (panelAnim) {
        // Switched off and on so that the panel's animation starts afresh.
        panelAnim->object()->setActive(false);
        panelAnim->object()->setActive(true);
        panelAnim->setInteger("State", 1);
    }
    // Stays disabled until a cell with an open race is selected.
    setRaceButton(false);
    selectedItem = nullptr;
    matchIndex = PlayState::curSubLv = 0; // the race chosen before was another chapter's
    // Goes through a copy of the list, since destroying a cell changes the parent's own list of
    // children.
    for (SceneObject* cell : std::vector(uiMatchItemRoot->children())) destroyNow(cell);

    const int races = careerMap::raceCount(chapter);
    // A race gives up to three stars, so 12 stars in a chapter of 10 races read "12/30".
    parts::write(object(), "Panel/Title/BG/Lab-StarCount", fmt::format("{}/{}", LocalDB::getBigLevelStar(chapter), races * 3));
    if (uiLevelName) uiLevelName->setTerm(fmt::format("{}{}", nameOf(LanguageTerm::章节), chapter + 1));
    for (int i = 0; SceneObject * icon : pageIcons) parts::show(icon, i++ == chapter);

    // Local copies, because `autoCheckNextLevel` may move them on to another race.
    int nextChapter = LocalDB::lastPlayBigLv;
    std::string next = LocalDB::lastPlaySubLv;
    UISelectLevel::autoCheckNextLevel(nextChapter, next, LocalDB::isBigLevelForceUnlocked(chapter));
    // The number follows one leading character, so a text ending in "3" after it means race 3, the
    // fourth cell. The test for an empty text must come first, as skipping a character would
    // otherwise read past its end. -1 matches no cell.
    const int nextRace = nextChapter == chapter && !next.empty() ? std::atoi(next.c_str() + 1) : -1;
    const SceneObject* original = XGamePrefabs::instance ? XGamePrefabs::instance->uiMatchListItem.get() : nullptr;
    for (int race = 0; original && race < races; ++race) {
        auto* cell = clone(original, uiMatchItemRoot)->get<UIMatchListItem>();
        // Must be set before `updateUnlockedState`, which finds the race by it.
        cell->index = race;
        cell->updateUnlockedState(careerMap::isRaceOpen(chapter, race),
                                  found->matches[static_cast<std::size_t>(race)].unlockStarNum);
        if (!cell->toggle) continue;
        // The listener is added before the toggle is turned on, so that turning it on already
        // fills the details.
        cell->toggle->onValueChanged.add(this, &UISelectMatch::OnSelectChanged);
        if (race == nextRace) cell->toggle->setIsOn(true);
    }

    const bool open = LocalDB::isBigLevelUnlocked(chapter);
    parts::show(unlockPanel, !open);
    if (open) {
        // Scrolling waits 0.15 s, which is still within the 0.2 s when pages cannot be turned.
        after(0.15f, &UISelectMatch::showSelected);
        return;
    }
    // A closed chapter starts at the beginning of its list and shows what it asks for: the
    // player's total stars against those needed, and the price.
    if (uiMatchListScrollView) uiMatchListScrollView->setHorizontalNormalizedPosition(0);
    parts::write(unlockPanel, "Unlock/BG/StarNum", fmt::format("{}/{}", LocalDB::totalStar, found->unlockStarNum));
    parts::write(unlockPanel, "Unlock/BG/MoneyNum", std::to_string(careerMap::price(chapter)));
}

void UISelectMatch::showSelected() {
    if (!selectedItem || !uiMatchListScrollView) return;
    if (auto* cell = selectedItem->object()->get<RectTransform>()) uiMatchListScrollView->scrollTo(*cell);
}

// All cells share this listener and it isn't told which of them changed, so the cell is taken from
// the group's active toggle. The call with false, from a toggle being turned off, is ignored, as
// is a repeat for the cell already selected.
void UISelectMatch::OnSelectChanged(bool select) {
    const Toggle* active = select && matchListToggleGroup ? matchListToggleGroup->active() : nullptr;
    auto* cell = active ? active->object()->get<UIMatchListItem>() : nullptr;
    if (!cell || cell == selectedItem.get()) return;
    selectedItem = cell;
    // Stored before `careerMatch()` is asked, as that call is given no chapter or race.
    matchIndex = PlayState::curSubLv = cell->index;
    // A locked race can be selected and read about, but its button stays disabled.
    setRaceButton(cell->unlockedState);
    const XGameConfigs::Match* match = RaceState::careerMatch();
    if (!match) return;
    parts::write(bestTime, raceLooks::bestTime(PlayState::curBigLv, matchIndex));
    parts::write(limitCarInfo, UiState::getMatchLimitCarInfo(*match));
    if (modeInfo) modeInfo->setTerm(match->kind().rulesTerm);
    parts::show(clockwiseObj, !match->antiClockwise);
    parts::show(antiClockwiseObj, match->antiClockwise);
}

void UISelectMatch::onClose() { parts::show(unlockPanel, false); }
void UISelectMatch::onUnlock() {
    // The page is rebuilt only after a successful purchase; otherwise the offer stays as it is.
    if (careerMap::buyChapter(PlayState::curBigLv)) resetItems();
}
// The message carries no race: the choice is already in `PlayState`.
void UISelectMatch::onRaceNow() { MsgFacade::sendMsg(MsgType::RaceNow); }
