/*
 * Follows a track that is fetched in the background: not on mobile data, begun once the list is
 * there, then paused and resumed by the player. The test goes through these stages in one run, and
 * the later ones need the state that the earlier ones left behind.
 */
#include "content/Bundles.h"
#include "ui/UIManager.h"

namespace {

struct Background : content::Content {
    Background() : Content({.graphics = std::getenv("PICTURES") != nullptr}) {}
};

TEST_F(Background, ATrackArrivesUnlessThePlayerPausesIt) {
    // Nine entries without a bundle; the one at index 6 then becomes the single track there is to
    // fetch.
    XGameConfigs::instance->sceneABConfigList.assign(9, {"", "Route66"}); // built in
    XGameConfigs::instance->sceneABConfigList[6] = {"track_far", "Faraway"};
    LocalDB::eventGuideState = false;
    XGlobal::onMobileData = true;
    XGlobal::CheckPreDownload();
    game.run(0.5f);
    EXPECT_EQ(server.requests("/9172/Android@v1/" + track), 0);

    XGlobal::onMobileData = false;
    tool->Init({});
    EXPECT_TRUE(wait([&] { return tool->isListed(); }));
    XGlobal::CheckPreDownload();
    EXPECT_TRUE(wait([&] { return server.requests("/9172/Android@v1/" + track) == 1; })); // its length
    // Set after the request for the length, so that it slows the download proper and leaves time
    // to look at the screens.
    server.fail("/9172/Android@v1/" + track, {.delay = 5});
    EXPECT_TRUE(wait([] { return XGlobal::isPreDownloading(); }));
    game.run(4); // the notice has gone
    EXPECT_TRUE(game.isShown("ScreenCanvas/CarPanels/PreDownload"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    if (const char* folder = std::getenv("PICTURES")) game.screenshot(std::string(folder) + "/garage.png");
    UIManager::Instance()->ShowUI(UITip::PreDownloadTip);
    game.run(0.5f);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    if (const char* folder = std::getenv("PICTURES")) game.screenshot(std::string(folder) + "/background.png");
    game.tap("TipCanvas/PreDownloadTip/Tip/Frame/PauseBtn");
    EXPECT_FALSE(XGlobal::isPreDownloading());
    // A new check must not undo the pause; the start button does.
    XGlobal::CheckPreDownload();
    game.run(3);
    EXPECT_FALSE(XGlobal::isPreDownloading());

    server.heal();
    game.tap("TipCanvas/PreDownloadTip/Tip/Frame/StartBtn");
    EXPECT_TRUE(wait([] { return XGlobal::CheckSceneHasDownloaded("Faraway"); }));
    game.runUntil([&] { return !game.isShown("TipCanvas/PreDownloadTip"); }, 3, "the tip's end");
}

} // namespace
