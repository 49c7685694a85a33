/*
 * Downloads a car and a track through the dialog and then starts a race with them. Late packs
 * renamed copies of a shipped car and track into two bundles, offers them with a list and restarts
 * the game. The test blanks the car's model names, fetches both bundles, checks that the configs
 * now know them, and at last starts the race while the bundle list is still on its way.
 */
#include <Bundles.h> // the asset builder's

#include "content/Bundles.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "garage/windows/DownloadABDlg.h"
#include "race/RaceScene.h"
#include "testkit/Paths.h"
#include "ui/UIManager.h"

namespace {

// A race on a track and with a car that the game did not have: copies of shipped ones under names of their own.
struct Late : content::Content {
    Late() : Content(GameOptions{}) {
        std::ofstream(offered / "Bundles.json") << R"({"version": "v1", "bundles": {"track_late": {}, "car_late": {}}})";
        Bundles(offered / "Bundles.json")
            .write(offered / "bundles",
                   {{"track_late", copy({"Scenes/Route66.xml", "Tracks/Route66/"})}, {"car_late", copy({"Cars/M3/"})}});
        XGameConfigs::instance->sceneABConfigList = {{"track_late", "Faraway"}};
        restart();
    }
    // Takes the files of the pack whose names start with one of the beginnings and gives them new
    // names, for instance Scenes/Faraway.xml for Scenes/Route66.xml.
    static Bundles::Files copy(const std::vector<std::string>& beginnings) {
        auto renamed = [](std::string text) {
            for (const auto& [from, to] : {std::pair{"Scenes/Route66.", "Scenes/Faraway."},
                                           {"Tracks/Route66/", "Tracks/Faraway/"},
                                           {"Cars/M3/", "Cars/Late/"}})
                text = text::replace(text, from, to);
            return text;
        };
        Bundles::Files files;
        const Pack pack(packFile());
        for (const std::string& beginning : beginnings)
            for (const std::string& name : pack.names(beginning)) {
                const auto all = pack.find(name);
                const std::string text(reinterpret_cast<const char*>(all.data()), all.size());
                // Text files can refer to others by path, so their contents are renamed too. Other
                // files keep their bytes: Cars/Late/ is two characters longer than Cars/M3/, and
                // putting it in would shift whatever follows.
                const bool names = name.ends_with(".xml") || name.ends_with(".mat") || name.ends_with(".json");
                files[renamed(name)] = content::bytes(names ? renamed(text) : text);
            }
        return files;
    }
};

TEST_F(Late, IsRacedOnceItHasArrived) {
    XGameConfigs::Car& car = XGameConfigs::instance->cars.front();
    car.standard = car.lowpoly = "";
    car.abName = "car_late";
    // The names that standard and lowpoly receive when the bundle has arrived, as checked further
    // down.
    car.carShowPrefabName = "Cars/Late/show";
    car.carRacePrefabName = "Cars/Late/race";
    XGameConfigs::Match& match = XGameConfigs::instance->matchLevels.front().matches.front();
    match.scene = "Faraway";
    EXPECT_FALSE(XGlobal::CheckSceneHasDownloaded("Faraway"));

    for (const auto& data :
         {DownloadABDlg::DownloadData{{"car_late"}, &car}, DownloadABDlg::DownloadData{{"track_late"}, &match}}) {
        UIManager::Instance()->ShowUI(UITip::AssetBundleTip, data);
        auto* dialog = game.find("TipCanvas/AssetBundleTip")->get<DownloadABDlg>();
        EXPECT_TRUE(wait([&] { return dialog->downloadState == DownloadABDlg::DownloadState::CheckSizeComplete; }));
        game.run(0.4f);
        EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
        game.tap("TipCanvas/AssetBundleTip/Frame/Body/DownloadBtn");
        EXPECT_TRUE(wait([&] { return !dialog->isShow; }));
    }
    EXPECT_EQ(car.standard, "Cars/Late/show");
    EXPECT_EQ(car.lowpoly, "Cars/Late/race");
    EXPECT_TRUE(XGlobal::CheckSceneHasDownloaded("Faraway"));

    // The list, which was out of reach at first, is being asked for again: the race waits for it.
    const std::string listing = "/9172/Android@v1/Android@v1";
    server.fail(listing, {.code = 500});
    restart();
    tool->Init({});
    EXPECT_TRUE(wait([&] { return !tool->isFetchingList(); }));
    // What was downloaded before the restart counts even without a list.
    EXPECT_TRUE(XGlobal::CheckSceneHasDownloaded("Faraway"));
    game.run(61);
    // The delay holds the list back, so that the race is started while the fetch is still running.
    server.fail(listing, {.delay = 2});
    tool->CheckMainABAsync({});
    EXPECT_TRUE(tool->isFetchingList());
    startRace(0, 0);
    EXPECT_TRUE(wait([] { return World::sceneName() == "Faraway"; }));
    game.runUntil([] { return RaceScene::instance && RaceScene::instance->racingStarted; }, 20, "the race");
    game.runUntil([] { return XGlobal::readied; }, 20, "the start");
    // The quotation mark is left open in these two, so that they match a missing file of whatever
    // name below the folder.
    EXPECT_FALSE(game.logged("no resource 'Tracks/Faraway"));
    EXPECT_FALSE(game.logged("no resource 'Cars/Late"));
}

} // namespace
