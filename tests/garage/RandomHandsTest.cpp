// Somebody who presses anything at all: the garage stands it, and Escape always leads out again.

#include <random>

#include "engine/World.h"
#include "engine/ui/Ui.h"
#include "garage/Workshop.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "testkit/Garage.h"
#include "tutorial/UI_TutorManager.h"

namespace {

// Throws random clicks, keys and text at the garage and checks after each act that no balance is
// negative and that no two offers are open together. The test calls act() and look() in turn and
// wayOut() at intervals, which must get back to the bare garage. The seed is the test's parameter
// and all choices come from the one generator, so a failure can be repeated; "last" names the act
// that led to it.
class RandomHands : public Workshop, public testing::WithParamInterface<unsigned> {
protected:
    std::mt19937 chance{GetParam()};
    std::string last; // what was done, for the message

    // The count must not be zero. A plain remainder gives the same choice everywhere, while the
    // standard distributions differ between libraries.
    int pick(std::size_t count) { return static_cast<int>(chance() % count); }
    // False while something loads and during a race, when the windows of the garage cannot be
    // asked.
    static bool inGarage() { return UIManager::Instance() && !UILoading::instance && !RaceScene::instance; }
    static bool touring() { return Pim::UI_TutorManager::GetInstance()->IsTutoring(); }

    void click(Vec2 place) {
        for (auto kind : {InputEvent::Kind::PointerMove, InputEvent::Kind::PointerDown, InputEvent::Kind::PointerUp}) {
            Input::push({.kind = kind, .position = place});
            // A frame after each event, so that the game sees move, press and release one after
            // another as from a real hand.
            game.frame();
        }
    }
    void act() {
        constexpr Key keys[] = {Key::Up,    Key::Down, Key::Left,      Key::Right, Key::Enter,
                                Key::Enter, Key::Tab,  Key::Backspace, Key::Escape};
        // Of ten values, 0 to 4 click a control, 5 clicks anywhere, 6 types and 7 to 9 press a
        // key. Without any control, 0 to 4 press a key as well.
        const int kind = pick(10);
        const std::vector<Selectable*> controls =
            EventSystem::current() ? EventSystem::current()->reachable() : std::vector<Selectable*>{};
        if (kind < 5 && !controls.empty()) {
            const SceneObject& control = *controls[static_cast<std::size_t>(pick(controls.size()))]->object();
            // Noted before the click, which may destroy the control.
            last = "click on " + control.path();
            click(control.get<RectTransform>()->screenRect().center());
        } else if (kind == 5) {
            last = "click anywhere";
            click({pick(1280), pick(720)});
        } else if (kind == 6) {
            last = "typing";
            Input::push({.kind = InputEvent::Kind::Text, .text = "\xc3\x9c x"});
            game.frame();
        } else {
            const Key key = keys[pick(std::size(keys))];
            last = "key " + std::string(nameOf(key));
            game.press(key);
        }
        // Two acts in three follow at once, while windows are still moving. The others wait
        // between 0 and 1.1 seconds.
        if (pick(3) == 0) game.run(static_cast<float>(pick(12)) * 0.1f);
    }
    void look() {
        for (float good :
             {LocalDB::gold, LocalDB::diamond, LocalDB::dKey, LocalDB::cKey, LocalDB::bKey, LocalDB::aKey, LocalDB::sKey})
            ASSERT_GE(good, 0) << last;
        if (!inGarage()) return;
        std::string offers; // those that come by themselves
        // The first open tip leaves its name in "offers", and a second one then fails with both
        // names in the message.
        for (const UITip tip : {UITip::RecommendCarTip, UITip::GetCarTip, UITip::LicenseTip})
            if (const BaseUI* window = UIManager::Instance()->GetUI(std::string(nameOf(tip))); window && window->isShow) {
                ASSERT_EQ(offers, "") << nameOf(tip) << " as well, after " << last;
                offers = nameOf(tip);
            }
    }
    // By Escape alone; a tour wants its Enter.
    void wayOut() {
        if (!inGarage()) return;
        const std::string from = topWindow() + " after " + last;
        // At most 25 tries of a second each. A press may also start a race, in which case there is
        // no garage left to get out to.
        for (int i = 0; i < 25 && inGarage() && (topWindow() != "Garage" || touring()); ++i) {
            game.press(touring() ? Key::Enter : Key::Escape);
            game.run(1);
        }
        if (!inGarage()) return;
        ASSERT_EQ(topWindow(), "Garage") << "no way out of " << from;
        // An empty stack of windows is not enough: some control must be usable again, or the
        // garage would be locked all the same.
        ASSERT_TRUE(
            game.runUntil([] { return EventSystem::current() && !EventSystem::current()->reachable().empty(); }, 8, "controls"))
            << from;
    }
};

} // namespace

TEST_P(RandomHands, NeitherLockTheGarageNorOweMoney) {
    LocalDB::updateGold(40000, false);
    for (int race = 0; race < 6; ++race) {
        LocalDB::updateSubLevelStar(0, race, 3, false);
        LocalDB::updateLevelBestTime(0, race, 60, false);
    }
    for (int i = 0; i < 1500 && !HasFatalFailure(); ++i) {
        act();
        look();
        // A failed ASSERT only returns from the helper it stands in, so the loop has to ask for
        // itself whether to stop.
        if (HasFatalFailure()) break;
        // At steps 59, 119 and so on, just before the check for a race at 60, 120 and so on.
        if (i % 60 == 59) wayOut();
        if (!inGarage() && i % 60 == 0) { // enough of this race
            // The race scene may not exist until loading is over, so asking for it earlier could
            // miss it and leave the race running.
            game.runUntil([] { return !UILoading::instance; }, 60, "the race");
            if (RaceScene::instance) MsgFacade::sendMsg(MsgType::BackToGarage);
            game.runUntil([] { return inGarage(); }, 60, "the garage");
        }
    }
}

// The end of the range is not included: the seeds are 1 and 2.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomHands, testing::Range(1u, 3u));
