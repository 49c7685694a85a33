// A player who leaves a window before what he started there has ended finds everything usable when he comes back.

#include "garage/Repairs.h"
#include "garage/Workshop.h"
#include "garage/windows/CarTips.h"

namespace {

// Leaves windows in the middle of what was started there and checks that nothing stays locked or
// covered. The tests begin something that takes time, let at most a few moments pass, go away and
// come back, then ask whether the button, the shade or the camera is as it should be. How long the
// game runs between the steps matters: waiting for the end would leave nothing to check.
struct HurriedHands : Workshop {
    // Out and in again.
    template <typename Name> void leave(Name window, const MsgBody& data = {}) {
        game.press(Key::Escape);
        game.run(2);
        EXPECT_EQ(topWindow(), "Garage");
        open(window, data);
        game.run(2);
    }
    bool isUsable(const std::string& path) { return game.find(path)->get<Selectable>()->isUsable(); }
};

TEST_F(HurriedHands, TheGaragesArrows) {
    game.tap("Garage/Car/Btn-ArrowR");
    // A single frame: the change of cars has begun but is not over when the map opens.
    game.frame();
    UIManager::Instance()->ShowUI(UIScreen::SelectMatch);
    game.run(1);
    game.press(Key::Escape);
    game.run(1);
    EXPECT_EQ(topWindow(), "Garage");
    EXPECT_TRUE(isUsable("Garage/Car/Btn-ArrowR"));
}

TEST_F(HurriedHands, AWindowThatOpensWhileTheCarChangesGetsItsRoom) {
    own(1);
    game.press(Key::Enter);
    game.run(1);
    CarView& view = *CarView::Instance();
    view.updateCurCar(0, false, true, true);
    // Opened with no time after the change of cars, so both want the camera. The window's place
    // has to win.
    open(UIPopup::Upgrade);
    game.run(1.5f);
    EXPECT_LT(glm::distance(view.mainCamera->localPosition(), view.GetCameraSet(CarView::CameraSetType::CarSale)->localPos),
              0.01f);
}

TEST_F(HurriedHands, TheShadeStaysWhileAnyTipIsOpen) {
    BaseUI& code = open(UITip::CDKTip);
    // The upper tip closes first, and the shade must not go with it.
    open(UITip::CDKError).onBack();
    game.run(1);
    EXPECT_TRUE(game.isShown("TipCanvas/Mask"));
    code.onBack();
    game.run(1);
    EXPECT_FALSE(game.isShown("TipCanvas/Mask"));
}

TEST_F(HurriedHands, TheFirstLetterReplacesTheGivenName) {
    open(UITip::ChangeName);
    auto& field = *game.find("ChangeName/Frame/Input")->get<InputField>();
    // "Jo" replaces the whole given name. When the field is entered again, "e" goes behind it,
    // which makes "Joe".
    for (const char* typed : {"Jo", "e"}) { // a shorter name is added to
        field.deactivate();
        field.activate();
        Input::push({.kind = InputEvent::Kind::Text, .text = typed});
        game.frame();
    }
    EXPECT_EQ(field.text(), "Joe");
}

TEST_F(HurriedHands, TheNextUpgrade) {
    open(UIPopup::Upgrade);
    game.press(Key::Enter);
    // The upgrade has only just been started when the window is left.
    leave(UIPopup::Upgrade);
    EXPECT_TRUE(isUsable("PopupCanvas/Upgrade/Upgrade/BottomBg/UpgradeBtn"));
}

TEST_F(HurriedHands, TheInventoryAfterAJump) {
    open(UIPopup::Inventory);
    // The jump covers the list with a mask, which must not outlast the visit.
    game.tap("Inventory/Frame/Classes/S_level");
    leave(UIPopup::Inventory);
    EXPECT_FALSE(game.isShown("Inventory/Frame/Mask"));
}

TEST_F(HurriedHands, TheNextWornCar) {
    // The second car shows whether the first repair, left before its end, blocks the next.
    for (int car : {0, 1}) {
        own(car);
        LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), 90, false);
        UIManager::Instance()->ShowUI(UIType::Popup, "TipMaintainDlg");
        game.run(0.3f);
        game.press(Key::Enter);
        game.frame();
        // The repair counts after one frame, so leaving early costs the player nothing.
        EXPECT_EQ(repairs::wear(car), 0);
        game.press(Key::Escape);
        game.run(1);
    }
}

} // namespace
