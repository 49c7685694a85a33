/*
 * Drives the download dialog by taps and key presses while the test server delays or breaks the
 * answers. open() shows the dialog for the bundle track_far and returns once the size check is
 * complete; the tests take it from there to a finished, failed, refused or stopped download.
 * Whether a fault is set before or after open() decides if it hits the size check or the download
 * itself.
 */
#include "content/Bundles.h"
#include "garage/windows/DownloadABDlg.h"
#include "ui/UIManager.h"

namespace {

struct Dialog : content::Content {
    Dialog() : Content({.graphics = std::getenv("PICTURES") != nullptr}) {}
    // A member, because the dialog is handed its address, which must stay valid while the dialog
    // is in use.
    XGameConfigs::Match match = XGameConfigs::instance->matchLevels.front().matches.front();
    DownloadABDlg* dialog = nullptr;
    const std::string body = "TipCanvas/AssetBundleTip/Frame/Body/";

    void open() {
        UIManager::Instance()->ShowUI(UITip::AssetBundleTip, DownloadABDlg::DownloadData{{"track_far"}, &match});
        dialog = game.find("TipCanvas/AssetBundleTip")->get<DownloadABDlg>();
        EXPECT_TRUE(wait([&] { return dialog->downloadState == DownloadABDlg::DownloadState::CheckSizeComplete; }));
        game.run(0.4f);
    }
    void picture(const std::string& name) {
        if (const char* folder = std::getenv("PICTURES")) game.screenshot(std::string(folder) + "/" + name + ".png");
    }
};

TEST_F(Dialog, FetchesATrackAndCloses) {
    open();
    EXPECT_EQ(dialog->totalABSize, static_cast<int>(read(place / track).size()));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    picture("offer");

    server.fail("/9172/Android@v1/" + track, {.kind = FaultyBackend::Fault::Cuts});
    game.tap(body + "DownloadBtn");
    // A download that breaks off leads back to the state before it, from which the same button
    // tries again.
    EXPECT_TRUE(wait([&] { return dialog->downloadState == DownloadABDlg::DownloadState::CheckSizeComplete; }));
    picture("failed");
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});

    server.heal();
    game.tap(body + "DownloadBtn");
    EXPECT_TRUE(wait([&] { return !dialog->isShow; }));
    EXPECT_TRUE(XGlobal::CheckSceneHasDownloaded("Faraway"));
}

TEST_F(Dialog, KnowsTheSizeFromTheListWhenTheServerIsAway) {
    // Set before open(), so the file itself gives no answer and the size has to come from
    // elsewhere.
    server.fail("/9172/Android@v1/" + track, {.kind = FaultyBackend::Fault::Closes});
    open();
    EXPECT_EQ(dialog->totalABSize, static_cast<int>(read(place / track).size()));
}

TEST_F(Dialog, AsksBeforeItTakesMobileData) {
    XGlobal::onMobileData = true;
    open();
    game.tap(body + "DownloadBtn");
    game.run(0.3f);
    picture("mobile");
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap("TipCanvas/AssetBundleTip/MobileData/Frame/Body/NoBtn");
    game.run(0.3f);
    // No leaves the offer as it was, so the next tap brings the question up again.
    EXPECT_EQ(dialog->downloadState, DownloadABDlg::DownloadState::CheckSizeComplete);
    game.tap(body + "DownloadBtn");
    game.run(0.3f);
    game.tap("TipCanvas/AssetBundleTip/MobileData/Frame/Body/YesBtn");
    EXPECT_TRUE(wait([&] { return !dialog->isShow; }));
    EXPECT_TRUE(XGlobal::CheckSceneHasDownloaded("Faraway"));
}

TEST_F(Dialog, AsksBeforeItStops) {
    open();
    // The long delay keeps the download unfinished while the question is opened, dismissed and
    // opened again.
    server.fail("/9172/Android@v1/" + track, {.delay = 30});
    game.tap(body + "DownloadBtn");
    game.run(0.5f);
    game.press(Key::Escape);
    game.run(0.3f);
    EXPECT_TRUE(game.isShown("TipCanvas/AssetBundleTip/Question"));
    picture("question");
    game.press(Key::Escape);
    game.run(0.1f);
    EXPECT_FALSE(game.isShown("TipCanvas/AssetBundleTip/Question"));
    game.press(Key::Escape);
    game.run(0.3f);
    game.tap("TipCanvas/AssetBundleTip/Question/Frame/Body/YesBtn");
    EXPECT_TRUE(wait([&] { return !dialog->isShow; }));
    EXPECT_FALSE(XGlobal::CheckSceneHasDownloaded("Faraway"));
}

} // namespace
