// The driver's profile.

#include <gtest/gtest.h>

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/graphics/Png.h"
#include "engine/io/Files.h"
#include "engine/ui/Ui.h"
#include "garage/windows/DriverInfo.h"
#include "testkit/GameRun.h"
#include "testkit/Garage.h"
#include "ui/UIManager.h"

namespace {

// Drives the driver's profile: name, picture, licence rewards and layout. Tests put the player's
// data into LocalDB and XGlobal first and open the window afterwards, as it shows what it finds
// there. They then act by keys and taps, or call the dialog's own methods where a single step
// matters. The dialog is looked up by name at each use and followed without a check, so open has
// to come before it.
struct Profile : testing::Test {
    Profile() {
        waitForGarage(game);
        game.run(1);
    }
    DriverInfo& dialog() { return *UIManager::Instance()->GetUI("DriverInfo")->object()->get<DriverInfo>(); }
    void open(const MsgBody& data = {}) {
        UIManager::Instance()->ShowUI(UIPopup::DriverInfo, data);
        game.run(0.3f);
    }
    GameRun game;
};

TEST_F(Profile, TheNameIsTwelveCharactersAtMostAndNeverEmpty) {
    // These are 13 characters, one more than a player may type. Ending the edit without a change
    // must not shorten them.
    LocalDB::updatePlayerChangedName("Player1009165"); // given by the game: stays until it is changed
    open();
    EXPECT_EQ(dialog().inputTxt->text(), "Player1009165");
    dialog().onEndEdit();
    EXPECT_EQ(LocalDB::playerChangedName, "Player1009165");
    // The cut to twelve comes before the trimming: " Zoë Müller-" is twelve with its leading blank
    // and eleven without. Letters are counted, not bytes, or the umlauts would shorten it further.
    dialog().inputTxt->setText(" Zoë Müller-Lüdenscheid");
    dialog().onEndEdit();
    EXPECT_EQ(LocalDB::playerChangedName, "Zoë Müller-");
    // Nothing is left of blanks after trimming, so the old name stays and returns to the field.
    dialog().inputTxt->setText("   ");
    dialog().onEndEdit();
    EXPECT_EQ(LocalDB::playerChangedName, "Zoë Müller-");
    EXPECT_EQ(dialog().inputTxt->text(), "Zoë Müller-");
}

TEST_F(Profile, TheSocialNetworkLendsNameAndPictureUntilTheLogout) {
    std::vector<std::uint8_t> pixels(16 * 16 * 4);
    // A row has 64 bytes, so i / 64 adds its number, and the cast keeps the low eight bits: byte
    // 64 gives 28672 + 1, which becomes 1.
    for (std::size_t i = 0; i < pixels.size(); ++i) pixels[i] = static_cast<std::uint8_t>(i * i * 7 + i / 64);
    const auto png = encodePng(16, 16, pixels);
    Files::persistent().write("me.png", {reinterpret_cast<const char*>(png.data()), png.size()});
    LocalDB::updatePlayerChangedName("Own");
    LocalDB::updateUseFBAvatarState(true);
    XGlobal::fbLoginState = true;
    XGlobal::myFbName = "Social";
    // The address is a file on the disk, so the test needs no network.
    XGlobal::myFbImgUrl = (Files::persistent().root() / "me.png").string();
    open();
    // The picture arrives some time after the window has opened, so the test waits until it
    // differs from the local one.
    EXPECT_TRUE(game.await([&] { return dialog().avatarImg->sprite != XGlobal::getPlayerLocalAvatar(); }, 0.01f, 2000));
    EXPECT_EQ(dialog().inputTxt->text(), "Social");
    EXPECT_TRUE(dialog().inputTxt->readOnly);

    // The click is told apart by the object's name, so a bare object with that name will do for
    // the button.
    dialog().commonClick(SceneObject::create("Btn-ChangeName"));
    game.run(1);
    EXPECT_EQ(dialog().avatarImg->sprite, XGlobal::getPlayerLocalAvatar());
    EXPECT_EQ(dialog().inputTxt->text(), "Own");
    EXPECT_FALSE(dialog().inputTxt->readOnly);
}

TEST_F(Profile, PicturesComeWithTheLicence) {
    XGlobal::curDrivingLicense = DrivingLicense::C;
    // With this data the window opens straight at the choice of pictures.
    open(Goods::NewGoodsData{.newGoodsType = Goods::NewGoodsType::Avatar});
    EXPECT_TRUE(game.isShown("DriverInfo/Picker/Avatars"));
    dialog().onAvatarClick(6); // from licence B
    EXPECT_NE(LocalDB::defAvatarIdx, 6);
    dialog().onAvatarClick(5);
    EXPECT_EQ(LocalDB::defAvatarIdx, 5);
    game.press(Key::Escape); // closes the choice, then the profile
    game.run(0.2f);
    EXPECT_TRUE(game.isShown("DriverInfo/Profile"));
    game.press(Key::Escape);
    game.run(0.2f);
    EXPECT_FALSE(game.isShown("DriverInfo"));
}

TEST_F(Profile, EachNewLicenceIsPaidOnce) {
    // The last step rewarded is C, so both B and A are due.
    LocalDB::updateDriverLicenseUpgradeStep(1);
    XGlobal::curDrivingLicense = DrivingLicense::A; // from C in one go
    LocalDB::checkHasDriverLicenseUpgradeReward();
    // Noted before the window opens, so that both rewards can be measured from here.
    const float gold = LocalDB::gold;
    open();
    game.press(Key::Escape);
    game.run(2);
    game.tap("DriverInfo/LevelUp/Frame/Buttons/ClaimBtn");
    // The lower licence pays first.
    EXPECT_EQ(LocalDB::gold, gold + static_cast<float>(dialog().DrivingLicenseReward_B.gold));
    game.press(Key::Escape);
    game.run(2);
    ASSERT_TRUE(game.isShown("DriverInfo/LevelUp")) << "the second one has to be claimed, too";
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap("DriverInfo/LevelUp/Frame/Buttons/ClaimBtn");
    // Called directly after the tap, with no frame between: the second call must add nothing to
    // the sum of B and A.
    dialog().onClaimBtnClick();
    EXPECT_EQ(LocalDB::gold,
              gold + static_cast<float>(dialog().DrivingLicenseReward_B.gold + dialog().DrivingLicenseReward_A.gold));
    game.run(0.5f);
    EXPECT_TRUE(game.isShown("DriverInfo/Profile"));
    EXPECT_TRUE(dialog().CanBack());
    game.press(Key::Enter);
    game.run(0.5f);
    EXPECT_FALSE(game.isShown("DriverInfo")) << "it came by itself: Enter leads on";
}

TEST_F(Profile, IsWellLaidOut) {
    // Long numbers and twelve of the widest letter, the longest name that can be typed, strain the
    // layout most.
    XGlobal::allGotExp = 87654321;
    LocalDB::drvingTime = 8765432;
    LocalDB::get1stCount = 12345;
    LocalDB::updatePlayerChangedName("WWWWWWWWWWWW");
    open();
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap("DriverInfo/Profile/Left/AvatarImg");
    game.run(0.2f);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
}

} // namespace
