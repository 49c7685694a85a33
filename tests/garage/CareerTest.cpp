// The career's windows, from the garage to the next race.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/XGlobal.h"
#include "engine/io/Resources.h"
#include "engine/ui/Ui.h"
#include "garage/CareerMap.h"
#include "garage/career/UIMatchDetail.h"
#include "garage/career/UISelectLevel.h"
#include "garage/spare/UISelectMatch.h"
#include "race/RaceScene.h"
#include "testkit/Garage.h"
#include "ui/UIManager.h"

namespace {

// Plays the career in a running game: from the garage to the map of chapters, to the page of a
// race, into the race and back. The fixture switches off the guide for buying a car before it
// waits for the garage, so that the guide does not come between. Tests put stars, money or wear
// into the save, go on by keys or taps, and tell where they are from the top window and from
// curBigLv and curSubLv, the chosen chapter and race. press() lets 0.8 s pass after a key so that
// the next window can take the one that follows; stars() writes to chapter 0.
struct Career : testing::Test {
    Career() {
        LocalDB::updateBuyCarGuideState(false);
        waitForGarage(game);
        game.run(0.5f);
    }
    static std::string top() { return UIManager::Instance()->GetTopUIName(); }
    static std::string focus() {
        const SceneObject* object = EventSystem::current()->focus();
        return object ? object->name : "";
    }
    void press(Key key) {
        game.press(key);
        game.run(0.8f);
    }
    void stars(int race, int count) { LocalDB::updateSubLevelStar(0, race, count, false); }
    GameRun game;
};

TEST_F(Career, EnterLeadsABeginnerIntoTheNextRace) {
    // With stars on race 0, the first race without any is 1, and there the map must put the focus.
    stars(0, 3);
    press(Key::Enter);
    ASSERT_EQ(top(), "SelectMatch");
    press(Key::Enter);
    ASSERT_EQ(top(), "LevelDetail");
    EXPECT_EQ(XGlobal::curSubLv, 1) << "the first one without a star";
    EXPECT_EQ(focus(), "RaceBtn");

    press(Key::Escape); // back to the race one came from, and on from there
    EXPECT_EQ(top(), "SelectMatch");
    press(Key::Left);
    press(Key::Enter);
    EXPECT_EQ(XGlobal::curSubLv, 0);
    press(Key::Escape);
    press(Key::Enter);
    // Race 0 again, though the map would suggest 1 to a newcomer: the race the player came from
    // goes before the suggestion.
    EXPECT_EQ(XGlobal::curSubLv, 0);
    // Pressed without the usual wait, since the flag is looked at while the race is still loading.
    game.press(Key::Enter);
    EXPECT_TRUE(XGlobal::loadingGameScene);
}

TEST_F(Career, TheRaceAfterTheLastOneIsInViewThoughItBeginsARow) {
    for (int race = 0; race < careerMap::raceCount(0); ++race) stars(race, 3);
    for (int race = 0; race < 8; ++race) LocalDB::updateSubLevelStar(1, race, 3, false);
    LocalDB::updateLastPlayBigLv(1);
    // Races 0 to 7 are done, so the next is 8, far from the last one entered. The map has to
    // scroll by progress and not by this value.
    LocalDB::updateLastEnterSubLv(1, 0); // he went back to an early one
    press(Key::Enter);
    ASSERT_EQ(top(), "SelectMatch");
    ASSERT_EQ(XGlobal::curBigLv, 1);
    const auto* map = game.find("SelectMatch")->get<UISelectLevel>();
    const Rect list = map->scrollRect->object()->get<RectTransform>()->screenRect();
    // Race 8 begins a new row. Both centres must lie in the list, so that the player sees the next
    // race and the one he just finished.
    for (std::size_t race : {7u, 8u})
        EXPECT_TRUE(list.contains(map->matchItemList[race]->object()->get<RectTransform>()->screenRect().center())) << race;
}

TEST_F(Career, WindowsFitTheScreen) {
    XGlobal::curDrivingLicense = DrivingLicense::S; // with all cars
    game.tap("Garage/Car/Races/Btn-Career");
    game.run(0.5f);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap("SelectMatch/Body/Chapters/2"); // closed: says what opens it
    game.run(0.2f);
    EXPECT_TRUE(game.isShown("SelectMatch/Body/Unlock/BG/Btn-Unlock"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap("SelectMatch/Body/Chapters/1");
    game.run(0.2f);
    game.tap("SelectMatch/Body/Races/View/Content/Race");
    game.run(0.5f);
    ASSERT_EQ(top(), "LevelDetail");
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    auto& page = *game.find("LevelDetail")->get<UIMatchDetail>();
    // The last car stands at the end of the list, out of sight at first, so InitCurrentCar() has
    // to scroll to it.
    LocalDB::updateCurCarIdx(catalogue::carCount() - 1);
    page.InitCurrentCar();
    game.run(0.1f);
    EXPECT_TRUE(page.carList->viewRect().contains(page.carItemList.back()->object()->get<RectTransform>()->screenRect().center()))
        << "the chosen car is in sight";
}

TEST_F(Career, AChapterIsBoughtOnceAndOpensAllItsRaces) {
    LocalDB::updateDiamond(200);
    const float before = LocalDB::diamond;
    EXPECT_FALSE(careerMap::isRaceOpen(1, 0));
    game.tap("Garage/Car/Races/Btn-Career");
    game.run(0.5f);
    // The buttons count from 1 and the chapters from 0: this one is chapter 1.
    game.tap("SelectMatch/Body/Chapters/2");
    game.run(0.2f);
    auto* map = game.find("SelectMatch")->get<UISelectLevel>();
    // Two calls with no frame between them. The second must see the chapter as open, or it would
    // cost 160 instead of 80.
    for (int press = 0; press < 2; ++press) map->onUnlock();
    EXPECT_EQ(LocalDB::diamond, before - 80);
    EXPECT_TRUE(careerMap::isRaceOpen(1, 0));
    EXPECT_FALSE(game.isShown("SelectMatch/Body/Unlock"));
    press(Key::Escape);
    game.tap("Garage/Car/Races/Btn-Career");
    // No race of the new chapter was played; having been there last is enough for the map to open
    // on it.
    EXPECT_EQ(XGlobal::curBigLv, 1) << "where the player was";
    XGameConfigs::instance->matchLevels[2].matches.clear();
    EXPECT_FALSE(careerMap::isForSale(2)) << "without races there is nothing to buy";
}

TEST_F(Career, ANewChapterIsShownOnceThisOneIsDone) {
    for (int race = 0; race < careerMap::raceCount(0); ++race) {
        // Checked before each race gets its stars, so the chapter stays the current one until its
        // very last race is done. Two stars count as done.
        EXPECT_EQ(careerMap::nextChapter(), 0);
        stars(race, 2);
    }
    EXPECT_EQ(careerMap::nextChapter(), 1);
    game.tap("Garage/Car/Races/Btn-Career");
    game.run(0.5f);
    EXPECT_EQ(XGlobal::curBigLv, 1);
    // A choice of the player goes before the rule that leads on to the first unfinished chapter.
    LocalDB::updateCurLevelIdx(0); // the player goes on here
    EXPECT_EQ(careerMap::nextChapter(), 0);
    stars(3, 3);
    // Race 3 has three stars now and the others two, so the lowest count is 2 and race 0 is the
    // first to have it.
    EXPECT_EQ(careerMap::nextRace(0), 0) << "the first one with the fewest stars";
}

TEST_F(Career, LookingAtARaceForAnotherCarLeavesThePlayerHisOwn) {
    // Walks from the first race to one that isIt accepts; careerMatch() follows curSubLv, so
    // raising it is the step. The chapter must have such a race, as nothing else ends the loop.
    // Opening its page then makes a car other than the Golf the current one.
    auto look = [&](int chapter, auto isIt) {
        XGlobal::curBigLv = chapter;
        XGlobal::curSubLv = 0;
        while (!isIt(*RaceState::careerMatch())) ++XGlobal::curSubLv;
        UIManager::Instance()->ShowUI(UIScreen::LevelDetail);
        game.run(0.5f);
        EXPECT_NE(XGlobal::getCurCarName(), "Golf");
    };
    auto lends = [](const XGameConfigs::Match& match) { return match.kind().lendsCar; };
    auto forClassC = [](const XGameConfigs::Match& match) { return match.needCarRange == XGameConfigs::CarRange::C; };
    for (int chapter : {0, 1}) {
        // Both reasons for a change of car are tried, a race that lends one and a race that
        // demands a class. Escape has to undo either.
        chapter == 0 ? look(0, lends) : look(1, forClassC);
        press(Key::Escape);
        ASSERT_EQ(top(), "Garage");
        EXPECT_EQ(XGlobal::getCurCarName(), "Golf");
    }

    look(1, forClassC);
    const std::string wanted = XGlobal::getCurCarName();
    // The player lacks this car, so Enter does not start the race. It leads to the garage, where
    // the borrowed choice stays this time.
    press(Key::Enter);
    EXPECT_EQ(top(), "Garage");
    EXPECT_EQ(XGlobal::getCurCarName(), wanted) << "the way to buy it";
    // Back to the Golf, or the next look would begin with the car that this one left behind.
    LocalDB::updateCurCarIdx(0);
    look(1, forClassC);
    auto* race = game.find("LevelDetail")->get<UIMatchDetail>();
    race->carItemList.front()->OnGoUnlock();
    EXPECT_EQ(CarView::Instance()->curCarIdx, XGlobal::getCarIdx(*race->canUseCars.front()));
    LocalDB::updateCurCarIdx(0);

    look(0, lends);
    // For a lent car the same key does start the race, and the change of car has to last into it.
    press(Key::Enter);
    game.runUntil([] { return static_cast<bool>(RaceScene::instance); }, 20, "the race");
    EXPECT_EQ(XGlobal::getCurCarName(), "Camaro");
}

// The map's other form, which the garage does not use.
TEST_F(Career, PagesTurnOneAtATime) {
    // The usual map must go first: both answer to the name SelectMatch, and find() could return
    // the wrong one.
    destroyNow(game.find("SelectMatch"));
    UIManager& windows = *UIManager::Instance();
    auto* map =
        clone(Resources::loadTemplate("UIPrefab/SelectMatchPaged"), windows.stateUIParent)->getInChildren<UISelectMatch>();
    // Puts the new map under the old name, so that the button in the garage opens it without
    // knowing the difference.
    windows.mAllUI["SelectMatch"] = map;
    game.tap("Garage/Car/Races/Btn-Career");
    game.run(0.5f);
    ASSERT_TRUE(map->selectedItem);
    EXPECT_EQ(map->selectedItem->index, 0);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});

    const auto* race = map->object()->get<Button>("Panel/Btn-RaceNow");
    EXPECT_TRUE(race->interactable);
    map->uiMatchItemRoot->child(1)->get<Toggle>()->setIsOn(true); // closed, but may be looked at
    EXPECT_EQ(XGlobal::curSubLv, 1);
    EXPECT_FALSE(race->interactable);

    game.tap("SelectMatch/Panel/Btn-Left");
    // Comes while the page still turns and is dropped. From chapter 0 one step left leads to the
    // last one; a second would have gone one further.
    map->onLeftBtn(); // too soon
    EXPECT_EQ(XGlobal::curBigLv, careerMap::chapterCount() - 1);
    EXPECT_TRUE(game.isShown("SelectMatch/Panel/Closed"));
    game.run(0.3f);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    map->onRightBtn();
    // Going right from the last chapter leads back to the first, now that the turn before is over.
    EXPECT_EQ(XGlobal::curBigLv, 0);
}

TEST_F(Career, AWornCarIsMentionedOnce) {
    struct Ear : Component, MsgMediator {
        int heard = 0;
        void handleMsg(MsgType id, const MsgBody&, const Action&, const Action&) override {
            // The comparison gives 0 or 1, so other messages leave the count as it is.
            heard += id == MsgType::ShowTipMaintain;
        }
    };
    auto* ear = SceneObject::create("Ear")->add<Ear>();
    MsgFacade::registorMediator(ear);
    auto* map = game.find("SelectMatch")->get<UISelectLevel>();
    // Exactly 70 is not yet too much; one more crosses the line, as with the levels a worn car
    // loses.
    LocalDB::updateCarReducedMaintainNum("Golf", 70);
    map->show({}, {}, {});
    EXPECT_EQ(ear->heard, 0);
    LocalDB::updateCarReducedMaintainNum("Golf", 1);
    // The map is shown twice with the same wear, and only the first time may send the message.
    for (int again = 0; again < 2; ++again) map->show({}, {}, {});
    EXPECT_EQ(ear->heard, 1);
    MsgFacade::removeMediator(ear);
}

} // namespace
