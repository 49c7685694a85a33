/*
 * Fills one cell of the race list from the chapter in `PlayState::curBigLv` and the cell's own
 * `index`. Whoever creates the cell sets `index` first and then calls `updateUnlockedState`, which
 * looks up the race, fills the texts and pictures and ends with the stars. The state kept here is
 * read later, when the cell is selected.
 */
#include "garage/spare/UIMatchListItem.h"

#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/PlayState.h"
#include "core/config/XGameConfigs.h"
#include "engine/Describe.h"
#include "engine/ui/Ui.h"
#include "garage/career/RaceLooks.h"
#include "race/RaceState.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(UIMatchListItem);

void UIMatchListItem::describe(Describe& d) {
    using I = UIMatchListItem;
    d.field("toggle", &I::toggle)
        .field("matchType", &I::matchType)
        .field("fieldName", &I::fieldName)
        .field("lockImage", &I::lockImage)
        .field("limitCarInfo", &I::limitCarInfo)
        .field("stars", &I::stars)
        .field("matchTypeImg", &I::matchTypeImg)
        .field("minMap", &I::minMap);
}

void UIMatchListItem::updateUnlockedState(bool unlocked, int unlockStarNum) {
    const int chapter = PlayState::curBigLv;
    const XGameConfigs::Match* match = RaceState::careerMatch(chapter, index);
    // Without such a race the cell keeps what it showed before.
    if (!match) return;
    unlockedState = unlocked;
    parts::show(lockImage, !unlocked);
    if (!unlocked) parts::write(lockImage, "Text", std::to_string(unlockStarNum));
    const std::string icon = match->kind().icon;
    // A kind of race without an icon gets neither a badge nor a name.
    if (matchTypeImg) {
        matchTypeImg->icon = icon;
        matchTypeImg->object()->setActive(!icon.empty());
    }
    if (matchType) {
        matchType->setTerm(icon.empty() ? "" : match->kind().nameTerm);
        if (icon.empty()) matchType->text.clear();
        matchType->object()->setActive(unlocked);
    }
    if (fieldName) {
        fieldName->setTerm(UiState::getSceneNameKey(*match));
        fieldName->object()->setActive(unlocked);
    }
    // The car limit, the map and the track are filled in for locked races too; only the names
    // above are hidden.
    parts::write(limitCarInfo, UiState::getMatchLimitCarInfo(*match));
    raceLooks::showMap(minMap, *match);
    raceLooks::showTrack(object()->get<RawImage>("Picture"), *match, true);
    setStarCount(LocalDB::getSubLevelStar(chapter, index));
}

void UIMatchListItem::setStarCount(int count) {
    starCount = count;
    // A count of 2 shows the first two stars and hides the rest.
    for (int i = 0; SceneObject * star : stars) parts::show(star, i++ < count);
}
