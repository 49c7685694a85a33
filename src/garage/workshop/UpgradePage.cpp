/*
 * Draws the stats, levels and prices of an upgrade window and plays its animations. The derived
 * window supplies the scene parts through bars() and row(), and takes the player's choice through
 * chooseStat(). Levels count from 0 but are shown from 1, and a stat can rise while its level is
 * below upgrades::most(). figure_ holds the one task that drives the animated figure; open() and
 * celebrate() stop it before starting their own.
 */
#include "garage/workshop/UpgradePage.h"

#include <fmt/format.h>

#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/Amount.h"
#include "economy/Spending.h"
#include "engine/Describe.h"
#include "engine/Task.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Localization.h"
#include "engine/ui/Ui.h"
#include "garage/GarageState.h"
#include "ui/CoinsAnimation.h"
#include "ui/LanguageTerm.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

using parts::write;
using PriceType = XGameConfigs::PriceType;

void UpgradePage::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("uiUpgradeLevelNumAnimator", &UpgradePage::uiUpgradeLevelNumAnimator).handler("onTab", &UpgradePage::onTab);
}

const UpgradePage::Car* UpgradePage::carOf(int carIdx) const { return catalogue::nearestCar(carIdx); }

void UpgradePage::onTab(SceneObject* row) {
    const auto& rows = row->parent()->children();
    // The place among the siblings is the stat, so the rows must stand in the scene in the order
    // of UpgradeType's values with nothing between them. The third child gives 2, which is
    // NosSpeed.
    chooseStat(static_cast<int>(std::ranges::find(rows, row) - rows.begin()));
}

// --- the figures

void UpgradePage::showRows(const Car& car, UpgradeType chosen) {
    for (UpgradeType stat : upgrades::kStats) {
        const int level = upgrades::level(car, stat);
        const bool open = level < upgrades::most(car);
        const float now = upgrades::value(car, stat, level), next = upgrades::value(car, stat, level + 1);
        SceneObject* line = row(stat);
        parts::show(line, "Select", stat == chosen);
        parts::show(line, "UpgradeArrow", open);
        parts::show(line, "UpgradeNum", open);
        write(line, "ValueLevel/LevelNum", fmt::format("{:02}", level + 1));
        write(line, "ValueNum", upgrades::figure(now) + " " + upgrades::unit(stat));
        write(line, "UpgradeNum", fmt::format("{}{}", next > now ? "+" : "", upgrades::figure(next - now)));
        // At the top level there is no gain to show, so this bar falls back to the present value.
        if (Image* bar = bars(stat).next) bar->fillAmount = upgrades::share(stat, open ? next : now);
    }
}

void UpgradePage::showChosen(const Car& car, UpgradeType chosen) {
    const int level = upgrades::level(car, chosen), most = upgrades::most(car);
    const bool open = level < most;
    static constexpr const char* pages[] = {"Upgrade_TopSpd", "Upgrade_ACC", "Upgrade_NosSpd", "Upgrade_Handle"};
    for (UpgradeType stat : upgrades::kStats)
        if (SceneObject* page = object()->child(std::string("Upgrade/Bg/Mask/") + pages[static_cast<int>(stat)])) {
            page->setActive(stat == chosen);
            // A page has one child for each level, and the level is the child's index: at level 2
            // only the third child shows.
            for (int i = 0; i < page->childCount(); ++i) page->child(i)->setActive(i == level);
        }
    write(object(), "Upgrade/Bg/LevelNum/Num", fmt::format("{:02}", level + 1));
    write(object(), "ValueBg/CarTitle/BG-CarName/Name", XGameConfigs::carShowName(car.name));
    // The levels go in as Acc, NosSpeed, TopSpeed, Handle, which is not the order of UpgradeType.
    // A loop over the stats would mix them up.
    const float performance = CarCatalogue::calcCarPerformance(
        CarCatalogue::getCarIdx(car), upgrades::level(car, UpgradeType::Acc), upgrades::level(car, UpgradeType::NosSpeed),
        upgrades::level(car, UpgradeType::TopSpeed), upgrades::level(car, UpgradeType::Handle), false);
    write(object(), "ValueBg/CarTitle/BG-CarValue/Text-Value", fmt::format("{:.1f}", performance));

    SceneObject* bottom = object()->child("Upgrade/BottomBg");
    if (!bottom) return;
    if (auto* bar = bottom->get<RectTransform>("ProcessBar/Barfg"))
        bar->setWidth(most > 0 ? 552 * static_cast<float>(level) / static_cast<float>(most) : 552);
    parts::show(bottom, "MaxLevels", !open);
    parts::show(bottom, "UpgradeBtn", open);
    if (Text* label = row(chosen)->get<Text>("Label")) write(bottom, "ProcessBar/Label", Localization::translate(label->term));
    SceneObject* change = bottom->child("ProcessBar/ValueChange");
    parts::show(change, "Arrow", open);
    parts::show(change, "NextNum", open);
    auto withUnit = [&](int at) { return upgrades::figure(upgrades::value(car, chosen, at)) + " " + upgrades::unit(chosen); };
    write(change, "LastNum", withUnit(level));
    // Everything below concerns the next level. At the top there is none, and the button that
    // would show it has been hidden above.
    if (!open) return;
    write(change, "NextNum", withUnit(level + 1));
    SceneObject* button = bottom->child("UpgradeBtn");
    write(button, "XpNum/Num", "+" + amount(GarageState::getCarNextUpgradeLevelExp(CarCatalogue::getCarIdx(car), level)));
    const PriceType money = upgrades::currency(car, level);
    parts::show(button, "Price/Coins", !onTheHouse && money == PriceType::Gold);
    parts::show(button, "Price/Diamond", !onTheHouse && money == PriceType::Diamond);
    write(button, "Price/Num",
          onTheHouse ? Localization::translate("Repair_Free")
                     : amount(Spending::priceForPlayer(upgrades::price(car, chosen, level))));
}

// The button for all levels at once stays hidden: nothing offers it today.
void UpgradePage::showFullUpgrade(const Car& car, SceneObject* button, const char* pricePath, const char* expPath, int price) {
    parts::show(button, false);
    write(button, pricePath, amount(price));
    write(button, expPath, "+" + amount(upgrades::experienceLeft(car)));
}

// --- animations

void UpgradePage::setUpgradeState(UpgradeState state) {
    // None has no entry here, so it matches nothing and leaves all the figures hidden.
    static constexpr std::pair<UpgradeState, const char*> figures[] = {
        {UpgradeState::Idle, "Upgrade_Idle"}, {UpgradeState::In, "Upgrade_In"}, {UpgradeState::Shine, "Upgrade_Shine"}};
    SceneObject* place = object()->child("Upgrade/Bg/Mask");
    for (const auto& [its, name] : figures) {
        parts::show(place, name, false); // it starts anew
        parts::show(place, name, its == state);
    }
}

void UpgradePage::open() {
    // A task still running would later set its own state, for instance Idle in the middle of the
    // new animation.
    figure_.stop();
    setUpgradeState(UpgradeState::None);
    figure_ = run(comeIn());
}
// Counted from open(), the place is empty for 0.3 seconds, the entrance runs until 1.8 and the
// idle figure follows.
Task UpgradePage::comeIn() {
    co_await seconds(0.3f);
    setUpgradeState(UpgradeState::In);
    co_await seconds(1.5f);
    setUpgradeState(UpgradeState::Idle);
}

void UpgradePage::celebrate(SceneObject* source, int icons) {
    // Without a source no icons fly, but the figure still shines and the page is still redrawn.
    if (source) MsgFacade::sendMsg(MsgType::PlayCoinsAnimation, CoinsAnimationData(fly_type::exp, source->position(), icons, {}));
    figure_.stop();
    figure_ = run(shine());
}
// The price shown is that of the level just bought, until the page is redrawn.
void UpgradePage::pauseButton(SceneObject* button) {
    button->get<Button>()->interactable = false;
    // Slightly longer than the 1.4 seconds that shine() waits before refresh(), so with both
    // started together the button returns when the next level's price is already on it.
    tween::timer(button, 1.5f, [button] { button->get<Button>()->interactable = true; }).unscaled(); // also when the page closes
}
Task UpgradePage::shine() {
    setUpgradeState(UpgradeState::Shine);
    co_await seconds(1.4f);
    playUpgradeLevelUpAnimation();
    // The redraw hangs on this task. If a second celebrate() stops it earlier, the first redraw is
    // dropped and the later task draws both levels at once.
    refresh();
    co_await seconds(0.1f);
    setUpgradeState(UpgradeState::Idle);
}

void UpgradePage::playUpgradeLevelUpAnimation() {
    Animator* number = uiUpgradeLevelNumAnimator;
    if (!number) return;
    number->setBool("state", true);
    // The timer of an earlier call must go first. With a second call after 0.6 seconds, it would
    // switch the state off after another 0.4 instead of a full second.
    tween::kill(number);
    tween::timer(number, 1, [number] { number->setBool("state", false); }).unscaled();
}
