// Which cars may race, what they are worth, and what wear does to them.

#include <gmock/gmock.h>

#include <algorithm>
#include <map>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "garage/windows/TopBar.h"
#include "testkit/GameRun.h"

namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using Match = XGameConfigs::Match;

// Checks the rules behind garage and races: how strong a car is, which cars a race admits, what
// wear and repair do, which cars are free for a time and how parts are found. The tests call
// static functions of XGlobal and prepare their cases by changing the shared catalogue in
// XGameConfigs::instance and the save in LocalDB. The game runs for half a second before each test
// touches either. car() gives a reference into the catalogue, so what is written through it is
// what the rules read.
struct CarRules : testing::Test {
    CarRules() { game.run(0.5f); }
    static std::vector<std::string> names(const XGlobal::CarList& cars) {
        std::vector<std::string> list;
        for (const auto* car : cars) list.push_back(car->name);
        return list;
    }
    static XGameConfigs::Car& car(int index) { return XGameConfigs::instance->cars.at(static_cast<std::size_t>(index)); }
    GameRun game;
};

TEST_F(CarRules, TheLevelOfAComputerCarReachesItsPerformance) {
    const float base = XGlobal::getCarBasePerformance(3);
    // What one step in each of the four upgrades adds, here 12.3 in all. The levels below are
    // measured in this unit.
    const float gain = XGlobal::calcCarPerformance(3, 1, 1, 1, 1, false) - base;
    EXPECT_NEAR(gain, 5 + 3.1f + 3 + 1.2f, 0.001f);
    EXPECT_FLOAT_EQ(base - XGlobal::getCarBasePerformance(3, true), 120);
    EXPECT_EQ(XGlobal::getCarPerformanceLevel(3, base), 0);
    EXPECT_EQ(XGlobal::getCarPerformanceLevel(3, base + 4.5f * gain), 4);
    // Levels round down on both sides of zero: 4.5 gains make level 4, and -1.5 gains make -2,
    // where cutting off the fraction would give -1.
    EXPECT_EQ(XGlobal::getCarPerformanceLevel(3, base - 1.5f * gain), -2);
    EXPECT_EQ(XGlobal::getCarPerformanceLevel(3, 100000), XGlobal::AIMaxUpgradeLevel);
    // The two ends differ. A very high demand stops at the maximum, a very low one gives one less
    // than the minimum, so callers must expect a value outside the range.
    EXPECT_EQ(XGlobal::getCarPerformanceLevel(3, -100000), XGlobal::AIMinUpgradeLevel - 1);
}

// Else a car that is added would make races easier for all that stand behind it.
TEST_F(CarRules, ANewCarIsAsStrongAsTheOneItCopiesAndLeavesTheOthersAlone) {
    auto& cars = XGameConfigs::instance->cars;
    std::map<std::string, float> before;
    // Kept by name, since the insertion moves each car behind it to another index.
    for (int i = 0; const auto& car : cars) before[car.name] = XGlobal::getCarBasePerformance(i++);
    const auto solvik = std::ranges::find(cars, "Solvik", &XGameConfigs::Car::name);
    XGameConfigs::Car added = *solvik;
    added.name = "New", before["New"] = before["Solvik"];
    // Worked out before the insertion, which makes the iterator solvik invalid.
    const auto place = static_cast<int>(solvik - cars.begin()) + 1;
    cars.insert(solvik + 1, added);
    for (int i = 0; const auto& car : cars) EXPECT_EQ(XGlobal::getCarBasePerformance(i++), before[car.name]) << car.name;

    car(place).placePoints = -1; // not said: by its place in the list
    // Each place is worth 40 points: at index 5 the full base would lie 200 above the one without
    // them.
    EXPECT_EQ(XGlobal::getCarBasePerformance(place),
              XGlobal::getCarBasePerformance(place, true) + 40.0f * static_cast<float>(place));
}

TEST_F(CarRules, ARaceAdmitsItsCars) {
    // The third argument asks for cars the player may drive now, the second shuts out test drives:
    // with it set, the Camaro on loan is refused again further down.
    auto usable = [](const Match* match, bool ownedOnly) { return names(XGlobal::getCanUseCars(match, false, ownedOnly, true)); };
    Match any, one, range, list;
    one.needCarIdx = XGlobal::getCarIdxByName("Camaro", -1);
    range.needCarRange = XGameConfigs::CarRange::S;
    // Index 0 is the Golf. The answer keeps the order of this list, Vortex first, and not that of
    // the catalogue.
    list.needCarsIdx = {XGlobal::getCarIdxByName("Vortex", -1), 0};
    EXPECT_THAT(usable(&any, false), AllOf(Contains("Golf"), Contains("Tarrow"), Not(Contains("Camaro"))))
        << "the licence allows class D";
    // No match at all counts as one without conditions.
    EXPECT_EQ(usable(nullptr, false), usable(&any, false));
    EXPECT_THAT(usable(&one, false), ElementsAre("Camaro"));
    EXPECT_THAT(usable(&one, true), IsEmpty());
    EXPECT_THAT(usable(&range, false), AllOf(Contains("Vortex"), Contains("Aurelion"), Not(Contains("Golf"))))
        << "whatever the licence";
    EXPECT_THAT(usable(&list, false), ElementsAre("Vortex", "Golf"));
    EXPECT_THAT(usable(&list, true), ElementsAre("Golf"));

    LocalDB::updateCarCanFreePlayState("Camaro", true); // a test drive stands in for owning it
    EXPECT_THAT(usable(&one, true), ElementsAre("Camaro"));
    EXPECT_THAT(XGlobal::getCanUseCars(&one, true, true, true), IsEmpty());

    const float camaro = XGlobal::getCarBasePerformance(one.needCarIdx);
    // A car may fall short of the number asked for by 9 points but not by 10; then there is no
    // advice, and callers get a null pointer.
    EXPECT_EQ(XGlobal::GetRecommendCar(one, camaro + 9)->name, "Camaro");
    EXPECT_EQ(XGlobal::GetRecommendCar(one, camaro + 10), nullptr);
    EXPECT_EQ(XGlobal::GetRecommendCar(any, 0)->name, "Wren") << "the player owns the one before it";
}

TEST_F(CarRules, AWornCarLosesLevelsAndThenTheRace) {
    // Each threshold belongs to the milder side: exactly 70 costs nothing, 70.5 costs one level,
    // and the same holds at 80 and 90.
    for (auto [wear, penalty] : {std::pair{70.0f, 0}, {70.5f, -1}, {80.0f, -1}, {80.5f, -2}, {90.0f, -2}, {90.5f, -3}}) {
        // The function adds to the wear, so the present value is taken off first: from 70 to 70.5
        // it adds 0.5.
        LocalDB::updateCarReducedMaintainNum("Golf", wear - LocalDB::getCarReducedMaintainNum("Golf"));
        EXPECT_EQ(XGlobal::getCarReducedLevel(0), penalty) << wear;
    }
    // At 90.5 the car is three levels weaker but may still start. Only the wear added next keeps
    // it out.
    EXPECT_TRUE(XGlobal::checkPlayerCanPlayThisMatch(0, 0));
    LocalDB::updateCarReducedMaintainNum("Golf", 100);
    EXPECT_FALSE(XGlobal::checkPlayerCanPlayThisMatch(0, 0));
    EXPECT_TRUE(XGlobal::CheckCarMustMaintain(0));
    EXPECT_FALSE(XGlobal::CheckCarIsMainttaining(0));

    // Notes the car index that comes with the message. It stays at -1 until then, so car 0 can be
    // told from silence.
    struct Listener : MsgMediator {
        int repaired = -1;
        void handleMsg(MsgType id, const MsgBody& body, const Action&, const Action&) override {
            if (id == MsgType::MaintainCarComplete) repaired = body.valueOr(-1);
        }
    } listener;
    MsgFacade::registorMediator(&listener);
    // A set clock makes the repair exact to the second: still going on at 299, over at 300.
    WallClock::set(1.8e9);
    LocalDB::startMaintainCar("Golf"); // 300 s
    WallClock::advance(299);
    EXPECT_TRUE(XGlobal::CheckCarIsMainttaining(0));
    EXPECT_EQ(listener.repaired, -1);
    WallClock::advance(1);
    EXPECT_FALSE(XGlobal::CheckCarIsMainttaining(0));
    // No frame has run since the clock moved, so the message must be out by the time the question
    // above is answered.
    EXPECT_EQ(listener.repaired, 0);
    // The listener lives on the stack and must be signed off before the test ends, or the facade
    // would keep a pointer to nothing.
    MsgFacade::removeMediator(&listener);
}

TEST_F(CarRules, FreeCarsTakeTurns) {
    XGlobal::initLimitFreeCar("Golf,Nobody,Camaro"); // neither the first car nor one that does not exist
    EXPECT_THAT(XGlobal::limitFreeCarName, ElementsAre("Camaro"));
    EXPECT_TRUE(XGlobal::isCarLimitFree(XGlobal::getCarIdxByName("Camaro", 0)));
    // The groups go round: after index 2 comes 0 again, and the list is filled from there.
    LocalDB::updateLimitFreeCarGroupIdx(2); // the last group
    XGlobal::initLimitFreeCar("");
    EXPECT_EQ(LocalDB::getLimitFreeCarGroupIdx(), 0);
    EXPECT_FALSE(XGlobal::limitFreeCarName.empty());
}

TEST_F(CarRules, ARenamedCarKeepsWhatItHad) {
    car(3).name = "Alfieri";
    LocalDB::Update_FixCar_Alfieri_Name_Error_dataBugState(false);
    // No index is given, as the catalogue no longer has a car of this name; the save is addressed
    // by the name alone.
    LocalDB::updateCarUnlocked(-1, "Alfier", true, false);
    LocalDB::updateCarAccLevel("Alfier", 3);
    // Both names have a level by now. The higher one, 3 from the old name, must win over the 1
    // that was reached since.
    LocalDB::updateCarAccLevel("Alfieri", 1);
    LocalDB::updateCarStateUnlocked("Alfier", 2, true, LocalDB::UpStateCar::Hood, false);
    LocalDB::updateCarStateUnlocked("", 1, true, LocalDB::UpStateCar::Decal, false);
    // The counter is static and may not start at zero, so only its rise is checked.
    const int newItems = TopBar::inventoryNewCount;
    XGlobal::fix_Car_Alfieri_NameChangeDataLost();
    EXPECT_EQ(TopBar::inventoryNewCount, newItems + 1) << "the hood; shared decals were the player's all along";
    EXPECT_TRUE(LocalDB::isCarUnlocked(-1, "Alfieri"));
    EXPECT_EQ(LocalDB::getCarAccLevel("Alfieri"), 3);
    EXPECT_TRUE(LocalDB::isCarStateUnlocked("Alfieri", 2, LocalDB::UpStateCar::Hood));
}

// --- parts

using Kind = LocalDB::UpStateCar;

TEST_F(CarRules, PartsAreFoundBySaveKey) {
    // In the numbering of decals the shared ones come first and the car's own follow. The second
    // own decal therefore has position shared + 1, while its saveKey is 10001.
    const int shared = XGameConfigs::getNormalDecalCount();
    car(0).mod_Decal.resize(2);
    car(0).mod_Decal[0].saveKey = 10000;
    car(0).mod_Decal[1].saveKey = 10001;
    EXPECT_EQ(XGlobal::getModIdxBySaveKey(Kind::Decal, "Golf", 10001), shared + 1);
    EXPECT_EQ(XGlobal::getModIdxBySaveKey(Kind::Decal, "", 10001), 0);
    EXPECT_EQ(XGlobal::getModIdxBySaveKey(Kind::Decal, "Golf", 3), 3);
    EXPECT_EQ(XGlobal::getGetModSaveKeyByIdx(Kind::Decal, "Golf", shared + 1), 10001);
    EXPECT_EQ(XGlobal::getDecalModConfig("Golf", 10001), &car(0).mod_Decal[1]);
    // A key that no hood has gives position 0, the same answer as for the first part, so the
    // result does not tell whether the key was found.
    EXPECT_EQ(XGlobal::getModIdxBySaveKey(Kind::Hood, "Golf", 99), 0);
}

TEST_F(CarRules, ExhaustsMustFitTheRearBumper) {
    // The first pair is what the car wears, the second what is to be put on. The rule has to hold
    // whichever of the two comes first.
    auto fits = [](Kind fitted, int fittedKey, Kind target, int targetKey) {
        return XGlobal::checkCurModCanUseTagertMod(0, fitted, fittedKey, target, targetKey);
    };
    car(0).mod_BumpersR[1].canUseExhausts = {2};
    car(0).mod_BumpersR[2].canUseExhausts = {};
    EXPECT_TRUE(fits(Kind::BumpersR, 1, Kind::Exhaust, 2));
    EXPECT_FALSE(fits(Kind::BumpersR, 1, Kind::Exhaust, 0));
    EXPECT_TRUE(fits(Kind::Exhaust, 2, Kind::BumpersR, 1));
    // An empty list lets no exhaust through, not even number 0; it does not mean that there is no
    // restriction.
    EXPECT_FALSE(fits(Kind::Exhaust, 0, Kind::BumpersR, 2));
    EXPECT_TRUE(fits(Kind::Hood, 1, Kind::Hood, 2));
}

TEST_F(CarRules, TheInventoryListsWhatCanBeHad) {
    auto& wheels = XGameConfigs::instance->normal_Wheel;
    // Wheels 1 and 2 are hidden, but the player is given 2. The list without stock wheels thus
    // leaves out 0 and 1 and begins at 2; the one with them lacks only wheel 1.
    wheels[1].displayState = wheels[2].displayState = XGameConfigs::DisplayState::Hide;
    LocalDB::updateCarStateUnlocked("", 2, true, Kind::WHEEL, false);
    auto positions = [](bool withStock) {
        std::vector<int> list;
        for (const SingleModData& part : XGlobal::getSingleModDatas(Kind::WHEEL, "Golf", withStock)) list.push_back(part.modIdx);
        return list;
    };
    EXPECT_EQ(positions(false).front(), 2) << "neither the stock wheels nor hidden ones that the player lacks";
    EXPECT_EQ(positions(true).size(), wheels.size() - 1);
    EXPECT_TRUE(XGlobal::checkThisCarHasFreeMod(0, Kind::WHEEL));
    // Once the player has each of the wheels, hidden ones too, none is left that could still be
    // had.
    for (const auto& wheel : wheels) LocalDB::updateCarStateUnlocked("", wheel.saveKey, true, Kind::WHEEL, false);
    EXPECT_FALSE(XGlobal::checkThisCarHasFreeMod(0, Kind::WHEEL));
}

} // namespace
