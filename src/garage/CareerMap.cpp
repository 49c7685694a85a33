/*
 * Decides from stored stars and unlock flags which chapters and races are open, proposes the next
 * one and sells closed chapters. A chapter carries two flags: unlocked, which still asks each race
 * for its stars, and force unlocked, which opens all its races at once. openReached() sets only
 * the first, buyChapter() sets both. Without a configuration there are no chapters, and the loops
 * do nothing.
 */
#include "garage/CareerMap.h"

#include <algorithm>

#include "core/LocalDB.h"
#include "core/config/XGameConfigs.h"
#include "core/services/Analytics.h"
#include "economy/Spending.h"
#include "economy/shop/ShopDlg.h"
#include "ui/UIManager.h"

using PriceType = XGameConfigs::PriceType;

namespace careerMap {

int chapterCount() { return XGameConfigs::instance ? static_cast<int>(XGameConfigs::instance->matchLevels.size()) : 0; }
const XGameConfigs::MatchLevel* chapterAt(int chapter) {
    // The pointer leads into the configuration itself and holds only as long as that list is left
    // unchanged.
    return chapter >= 0 && chapter < chapterCount() ? &XGameConfigs::instance->matchLevels[static_cast<std::size_t>(chapter)]
                                                    : nullptr;
}
int raceCount(int chapter) {
    const auto* found = chapterAt(chapter);
    return found ? static_cast<int>(found->matches.size()) : 0;
}

bool isRaceOpen(int chapter, int race) {
    // This range check must stay first, for the star comparison below indexes the races without
    // another one.
    if (race < 0 || race >= raceCount(chapter)) return false;
    if (LocalDB::isBigLevelForceUnlocked(chapter)) return true;
    return LocalDB::isBigLevelUnlocked(chapter) &&
           LocalDB::totalStar >= chapterAt(chapter)->matches[static_cast<std::size_t>(race)].unlockStarNum;
}

int nextRace(int chapter) {
    const int last = LocalDB::getLastEnterSubLv(chapter);
    // Starting at 3 with a strict comparison keeps fully won races out and gives ties to the
    // earlier race: stars 3, 1, 1 give race 1, and 3, 3, 3 leave the last entered.
    int next = isRaceOpen(chapter, last) ? last : 0, fewest = 3;
    for (int race = 0; race < raceCount(chapter); ++race)
        if (const int stars = LocalDB::getSubLevelStar(chapter, race); isRaceOpen(chapter, race) && stars < fewest) {
            next = race;
            fewest = stars;
        }
    return next;
}

static bool wonOnce(int chapter) { // every race of it
    // A chapter without races passes as won, so it cannot hold the player up.
    for (int race = 0; race < raceCount(chapter); ++race)
        if (LocalDB::getSubLevelStar(chapter, race) < 1) return false;
    return true;
}

int nextChapter() {
    // The inner max keeps the upper bound at 0 when there are no chapters; std::clamp needs bounds
    // in order.
    const int current = std::clamp(LocalDB::curLevelIdx, 0, std::max(0, chapterCount() - 1));
    // Later chapters are offered only if their first race is open and their red point state is not
    // yet set; otherwise the current one stays.
    if (wonOnce(current))
        for (int chapter = current + 1; chapter < chapterCount(); ++chapter)
            if (isRaceOpen(chapter, 0) && !LocalDB::getBigLevelRedPointState(chapter)) return chapter;
    return current;
}

void openReached() {
    for (int chapter = 0; chapter < chapterCount(); ++chapter)
        if (!LocalDB::isBigLevelUnlocked(chapter) && LocalDB::totalStar >= chapterAt(chapter)->unlockStarNum)
            LocalDB::updateBigLevelUnlocked(chapter, true);
}

int price(int chapter) {
    const auto* found = chapterAt(chapter);
    return found ? static_cast<int>(found->unlockPrice.price) : 0;
}

bool isForSale(int chapter) {
    // An unknown chapter has 0 races and leaves here, before chapterAt() is dereferenced.
    if (raceCount(chapter) == 0 || LocalDB::isBigLevelUnlocked(chapter)) return false;
    const PriceType money = chapterAt(chapter)->unlockPrice.priceType;
    return money == PriceType::Gold || money == PriceType::Diamond;
}

bool buyChapter(int chapter) {
    if (!isForSale(chapter)) return false;
    const PriceType money = chapterAt(chapter)->unlockPrice.priceType;
    const bool gold = money == PriceType::Gold;
    // Written by the first callback through a reference, so DoBuy has to run its callbacks before
    // this method returns.
    bool bought = false;
    Spending::DoBuy(
        money, price(chapter),
        [&] {
            // The first flag ends the sale in isForSale(); the second lifts the star demands of
            // the single races.
            LocalDB::updateBigLevelUnlocked(chapter, true);
            LocalDB::updateBigLevelForceUnlocked(chapter, true);
            if (gold)
                AnalyticsState::TrackEvent_Spend_Gold("SeasonUnlock", price(chapter));
            else
                AnalyticsState::TrackEvent_Spend_Diamonds("SeasonUnlock", price(chapter));
            bought = true;
        },
        [&] {
            if (UIManager* windows = UIManager::Instance())
                windows->ShowUI(UIPopup::Shop, gold ? ShopDlg::ShopTabState::NoGold : ShopDlg::ShopTabState::NoDiamond);
        });
    return bought;
}

} // namespace careerMap
