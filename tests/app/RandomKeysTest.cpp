// Somebody without a mouse, or with mouse and keys, anywhere in garage, events and races: he always sees where the keys are, they
// stay in the open window, and Enter alone spends nothing.

#include <random>

#include "engine/World.h"
#include "engine/ui/Ui.h"
#include "events/CasinoStake.h"
#include "events/EventWindows.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "vehicle/XCarController.h"

namespace {

// Plays at random from a seed and checks after each step that the focus can be seen and that Enter
// alone costs nothing. The test at the end drives it: now and then it ends a race, opens a window
// or clicks, then it presses one key and looks. The fields from `way` to `enters` carry the
// history between these steps. They tell a purchase that the player steered to himself from one
// that repeated Enters ran into. Only the second kind is a failure.
class RandomKeys : public EventWindows, public testing::WithParamInterface<unsigned> {
protected:
    // The only source of chance here, so a seed that failed makes the same choices again. An added
    // or moved pick() changes what follows for all seeds.
    std::mt19937 chance{GetParam()};
    // Seeds 1 to 4 play by keys alone, 5 and 6 also click.
    const bool hasMouse = GetParam() > 4;
    std::string way;        // the last steps, for the message
    std::string at, opened; // where he last went himself, and what his first Enter opened there
    // 0 after a key that moves the focus, 1 after the Enter that follows it or after a click. From
    // 9 the next Enter is already the tenth and is judged wherever it falls.
    int enters = 9;         // since then; many: he went nowhere

    RandomKeys() {
        LocalDB::updateUpgradeGuideState(false); // all lessons are over
        LocalDB::updateEventGuideState(false);
        LocalDB::updateModGuideState(false);
        LocalDB::updateDynamicMaintainGuideState(false);
        for (int race : {0, 1}) season.eventMatches.push_back(*XGlobal::careerMatch(0, race));
        XGlobal::casinoMatchList = {*XGlobal::careerMatch(0, 0)};
    }

    // From 0 to count - 1; count must not be 0.
    std::size_t pick(std::size_t count) { return chance() % count; }
    std::string where() const { return RaceScene::instance ? "a race" : UIManager::Instance() ? top() : "-"; }
    void tell(const std::string& step) {
        way += step + "; ";
        // Drops the oldest step with its separator, so the message stays near 500 characters and
        // begins with a whole step.
        if (way.size() > 500) way.erase(0, way.find("; ") + 2);
    }

    void endRace() {
        RaceScene::player()->rankIdx = 1 + static_cast<int>(pick(4));
        RaceScene::player()->totalRunTime = 60;
        GameUI::instance->gameOver();
        tell("the race ends");
        enters = 9;
        game.run(1);
    }
    void openOne() { // as if it came by itself
        static constexpr const char* screens[] = {"SelectMatch", "EventSelect",     "ActivityMatch",
                                                  "EventBattle", "EventBattlePass", "EventRank"};
        static constexpr const char* popups[] = {"LoginReward", "Mail",     "Setting",    "Shop",    "Mission",
                                                 "DriverInfo",  "Activity", "Inventory",  "Upgrade", "Maintain",
                                                 "ModShop",     "CarSale",  "EventRacing"};
        const bool screen = pick(2) == 0;
        const std::string name = screen ? screens[pick(std::size(screens))] : popups[pick(std::size(popups))];
        tell(name + " opens");
        const std::string before = where();
        UIManager::Instance()->ShowUI(screen ? UIType::Screen : UIType::Popup, name, name == "CarSale" ? MsgBody(3) : MsgBody{});
        // If the window in front has changed, the player did not choose it, so his earlier steps
        // no longer excuse an Enter.
        if (where() != before) enters = 9; // else it waits below
        // The short wait lets the next key come soon after the call, the long one gives the window
        // time.
        game.run(pick(2) ? 1.5f : 0.1f);
    }

    void click() { // on anything that he sees and that spends nothing
        const std::vector<Selectable*> controls = EventSystem::current()->reachable();
        const std::string from = where();
        if (controls.empty() || from == "QuitGame") return;
        const Selectable& control = *controls[pick(controls.size())];
        const Vec2 place = control.object()->get<RectTransform>()->screenRect().center();
        const auto hits = EventSystem::current()->hits(place);
        // A control whose centre is covered by something else would not get the click, so it is
        // left out like those that buy.
        if (control.buys || hits.empty() || !hits.front().object->isChildOf(control.object())) return;
        tell("click on " + control.object()->path() + " in " + from);
        for (auto kind : {InputEvent::Kind::PointerMove, InputEvent::Kind::PointerDown, InputEvent::Kind::PointerUp}) {
            Input::push({.kind = kind, .position = place});
            game.frame();
        }
        game.run(pick(3) ? 1.3f : 0.15f);
        // A click counts like a first Enter: what it opened is his choice. `at` is emptied because
        // the window he clicked in gives Enter no such licence.
        enters = 1;
        at = "";
        opened = where() == from ? "" : where();
    }

    // Whether the keys are in the pop-up or tip in front, or on the way out of it.
    bool areInWindow() const {
        const UIManager* windows = UIManager::Instance();
        // Null while a plain screen is on top, which makes the answer false: only windows above a
        // screen have to hold the keys.
        const BaseUI* window = windows && windows->GetTopUIType() != UIType::Screen ? windows->GetUI(top()) : nullptr;
        const SceneObject* focus = Focus::control();
        return window && focus && (focus->isChildOf(window->object()) || focus->name == "BtnBack");
    }

    void press() {
        constexpr Key keys[] = {Key::Left,  Key::Right, Key::Up,    Key::Down,   Key::Tab,  Key::Enter,
                                Key::Enter, Key::Enter, Key::Enter, Key::Escape, Key::Enter};
        const std::string from = where();
        // In QuitGame only Escape is pressed, since Enter could end the game and the run with it.
        // Elsewhere 5 of the 11 entries are Enter, so that several often follow each other.
        const Key key = from == "QuitGame" ? Key::Escape : keys[pick(std::size(keys))];
        // Filled up to the same sums before each key, so that the checks below judge this key
        // alone and money never runs short.
        LocalDB::updateGold(300000 - LocalDB::gold, false);
        LocalDB::updateDiamond(3000 - LocalDB::diamond, false);
        const int stake = CasinoStake::placed();
        const bool wereIn = areInWindow();
        tell(std::string(nameOf(key)) + " in " + from);
        game.press(key);
        game.run(pick(3) ? 1.3f : 0.15f);
        if (key != Key::Enter) {
            // Escape leads away from what he had chosen, so the Enters after it are judged at
            // once. The other keys begin a new choice.
            enters = key == Key::Escape ? 9 : 0;
            return;
        }
        // Only if the same window is still in front; an Enter that closed it or opened another may
        // take the keys along.
        if (wereIn && where() == from) {
            EXPECT_TRUE(areInWindow()) << way;
        }
        // Example: Right in the shop sets 0, the next Enter makes it 1 and notes the shop and the
        // window it opened. Further Enters in these two may spend. In a third window they must
        // leave the 300000 gold, the 3000 diamonds and the stake as they were, or better.
        if (++enters == 1) at = from, opened = where();
        if (enters == 1 || from == at || from == opened) return;
        EXPECT_GE(LocalDB::gold, 300000) << way;
        EXPECT_GE(LocalDB::diamond, 3000) << way;
        EXPECT_LE(CasinoStake::placed(), stake) << way;
    }

    void look() {
        game.run(0.1f);
        const EventSystem* events = EventSystem::current();
        // While the game loads, while he types or when no control can be reached, there is no
        // focus to demand.
        if (!events || UILoading::instance || EventSystem::isTyping() || events->reachable().empty()) return;
        if (hasMouse && !events->focusShows()) return; // the key turned the car
        const SceneObject* focus = events->focus();
        ASSERT_TRUE(focus && focus->isActive()) << "lost: " << way;
        EXPECT_TRUE(events->focusShows()) << way;
        // Shown is not enough: the frontmost thing at the centre of the focus must belong to it,
        // else something covers it.
        const auto hits = events->hits(focus->get<RectTransform>()->screenRect().center());
        EXPECT_TRUE(!hits.empty() && hits.front().object->isChildOf(focus)) << focus->path() << " is out of sight: " << way;
    }
};

} // namespace

TEST_P(RandomKeys, AlwaysSeeWhereTheyAreAndSpendNothingByEnterAlone) {
    // Ends at the first failure, so that `way` still shows the steps that led there.
    for (int step = 0, raced = 0; step < 250 && !HasFailure() && !World::isQuitting(); ++step) {
        if (UILoading::instance) {
            game.run(1);
            continue;
        }
        raced = RaceScene::instance ? raced + 1 : 0;
        // A race is ended at its 12th step, or every 12 steps after that if it was not ready then.
        // The conditions keep gameOver() from being called before the start or twice.
        if (raced % 12 == 11 && GameUI::instance && !GameUI::levelComplete && XGlobal::readied && RaceScene::player()) endRace();
        if (raced == 0 && UIManager::Instance() && pick(25) == 0) openOne();
        if (hasMouse && raced == 0 && pick(3) == 0) click();
        press();
        look();
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomKeys, testing::Range(1u, 7u));
