// Windows that tell of a car, or sell one.

#include "garage/windows/CarSale.h"
#include "garage/Workshop.h"
#include "garage/career/RecommendCarTip.h"
#include "garage/windows/CarTips.h"

namespace {

// Checks the windows that offer a car or give advice about one: their words, their prices, and
// where the player stands once they close. The tests open a window over the garage, by its enum
// value or through openByName() by its name, let it settle, and then press keys or call its
// handlers directly. Car 1 costs 1200 gold in all of them, and the sums further down rest on that.
struct CarOffers : Workshop {
    CarOffers() { car(1).unlockPrice = {XGameConfigs::PriceType::Gold, 1200}; } // one that a beginner's licence buys
    // The name serves twice, to show the window and to find its object, so it must be one that
    // opens on PopupCanvas. Window has to be the class of the component there.
    template <typename Window> Window& openByName(const char* name, const MsgBody& data) {
        UIManager::Instance()->ShowUI(UIType::Popup, name, data);
        game.run(0.3f);
        return *game.find(std::string("PopupCanvas/") + name)->get<Window>();
    }
};

TEST_F(CarOffers, ASaleIsPaidOnce) {
    auto& sale = static_cast<CarSaleDlg&>(open(UIPopup::CarSale, 1));
    EXPECT_EQ(text("PopupCanvas/CarSale/Offer/PriceBefore"), "1,200");
    // A fifth off: 1200 * 0.8 = 960, and this is also what is taken from the gold below.
    EXPECT_EQ(text("PopupCanvas/CarSale/Offer/PriceAfter"), "960");
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    SceneObject* button = game.find("PopupCanvas/CarSale/Offer/TestCar");
    const float before = LocalDB::gold;
    sale.commonClick(button);
    // The second call comes without a frame in between, like a double click. It must find the car
    // already sold and take nothing.
    sale.commonClick(button);
    EXPECT_EQ(LocalDB::gold, before - 960);
    EXPECT_TRUE(owns(1));
}

TEST_F(CarOffers, ASaleAboveTheLicenceSaysSo) {
    auto& sale = static_cast<CarSaleDlg&>(open(UIPopup::CarSale, 3));
    EXPECT_EQ(text("PopupCanvas/CarSale/Offer/License"), "Races for any car admit it only with licence C.");
    EXPECT_TRUE(game.isShown("PopupCanvas/CarSale/Offer/License"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    // The open window changes to car 1, which the beginner's licence covers, so the line written
    // for car 3 has to go.
    sale.updateContent(1);
    EXPECT_FALSE(game.isShown("PopupCanvas/CarSale/Offer/License"));
}

TEST_F(CarOffers, ALockedCarTellsTheWayToIt) {
    XGlobal::curDrivingLicense = DrivingLicense::D;
    int done = 0;
    // Carries the car's index and what to do after the purchase. The action counts its calls, so
    // that a second purchase would show.
    const DataStruct about{1, false, [&] { ++done; }, {}};
    auto& dialog = openByName<LockedCarTipDlg>("LockedCarTipDlg", about);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    dialog.onBuyCar();
    dialog.onBuyCar();
    EXPECT_EQ(done, 1);
    EXPECT_EQ(LocalDB::gold, 8800);
    EXPECT_EQ(LocalDB::curCarIdx, 1);
    game.press(Key::Enter); // the tip on the new car
    game.run(0.3f);
    openByName<LockedCarTipDlg>("LockedCarTipDlg", DataStruct{12, false, {}, {}});
    EXPECT_FALSE(game.isShown("PopupCanvas/LockedCarTipDlg/Frame/Body/BuyBtn")) << "no licence for it";
}

TEST_F(CarOffers, WhoMustGetGoldFirstFindsTheOfferAgain) {
    open(UIPopup::CarSale, 1);
    // updateGold adds to what is there; the difference leaves exactly 10, too little for the 960
    // of the offer.
    LocalDB::updateGold(10 - LocalDB::gold, false);
    game.press(Key::Right); // Enter alone would decline
    game.press(Key::Enter);
    game.run(1);
    EXPECT_EQ(topWindow(), "Shop");
    LocalDB::updateGold(5000, false);
    // Leaving the shop must bring the offer back by itself: the test does not open it again.
    game.press(Key::Escape);
    game.run(2);
    EXPECT_EQ(topWindow(), "CarSale");
    game.press(Key::Right);
    game.press(Key::Enter);
    game.run(1);
    EXPECT_TRUE(owns(1));
    // The 10 left over and the 5000 from the shop, less one payment: 4050.
    EXPECT_EQ(LocalDB::gold, 5010 - 960);
}

TEST_F(CarOffers, AGivenCarIsReadyOnTheStage) {
    CarView::Instance()->updateCurCar(1, true, false, false);
    EXPECT_TRUE(game.isShown("Garage/Car/Locked/Btn-BuyGold"));
    UIManager::Instance()->ShowUI(UIPopup::Mail);
    game.run(0.3f);
    // The car changes hands while the mail covers the garage, and the test does not tell the
    // stage. It must look again when the window closes, or it would still offer the car for sale.
    LocalDB::updateCarUnlocked(1, car(1).name, true, false); // a present
    game.press(Key::Escape);
    game.run(0.5f);
    EXPECT_EQ(topWindow(), "Garage");
    EXPECT_TRUE(game.isShown("Garage/Car/Races/Btn-Career"));
}

TEST_F(CarOffers, EveryWindowFitsEveryScreen) {
    for (const char* name : {"TestDriveDlg", "LockedCarTipBuyDlg", "LimitFreeCarDlg", "TipMaintainDlg"}) {
        // The 10 is a car index, the same for each of these windows. Each is closed before the
        // next one opens, so that faults are laid to the right name.
        UIManager::Instance()->ShowUI(UIType::Popup, name, 10);
        game.run(0.3f);
        EXPECT_EQ(game.layoutFaults(), GameRun::Faults{}) << name;
        game.press(Key::Escape);
        game.run(0.3f);
    }
    for (UITip tip : {UITip::GetCarTip, UITip::LicenseTip}) {
        open(tip, std::string("Brannock"));
        EXPECT_EQ(game.layoutFaults(), GameRun::Faults{}) << nameOf(tip);
        game.press(Key::Enter);
        game.run(0.3f);
        EXPECT_EQ(topWindow(), "Garage");
    }
}

TEST_F(CarOffers, ATooWeakCarIsUpgradedOrReplaced) {
    using Type = RecommendCarTip::RecommendCarType;
    int raced = 0;
    RecommendCarTip::RecommendCarTipData advice;
    advice.type = Type::PerformanceLow;
    advice.continueAction = [&] { ++raced; };
    open(UITip::RecommendCarTip, advice);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap("TipCanvas/RecommendCarTip/Tip/Frame/BtnContinue");
    // Going on calls the action but leaves the tip where it is, so its other button can be tapped
    // right after.
    EXPECT_EQ(raced, 1);
    game.tap("TipCanvas/RecommendCarTip/Tip/Frame/BtnUpgrade");
    game.run(0.3f);
    EXPECT_EQ(topWindow(), "Upgrade");

    // With another car named, the same tip offers a choice between the two, and Left moves to the
    // new one.
    advice.recomendCar = 2;
    open(UITip::RecommendCarTip, advice);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.press(Key::Left); // to the other car
    game.press(Key::Enter);
    game.run(0.5f);
    EXPECT_EQ(CarView::Instance()->curCarIdx, 2);
}

} // namespace
