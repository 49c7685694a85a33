/*
 * Walks through the menus to the places where an absent car or track is offered for download, and
 * then checks that the pictures read on the way match one of the bake's inMenus parts. Menus makes
 * one car and one race absent in the configs and mounts the Listener, which notes the paths that
 * it is asked for. expectOffer opens an offer, waits until its size is known and closes it again,
 * so that the calls can follow one another.
 */
#include <Baker.h> // the asset builder's

#include <set>

#include "content/Bundles.h"
#include "garage/windows/DownloadABDlg.h"
#include "ui/PictureTables.h"
#include "ui/UIManager.h"

namespace {

// Hears what the game reads, and has nothing itself.
struct Listener : ResourceSource {
    std::set<std::string> asked;
    std::optional<ResourceBytes> read(const std::string& path) override {
        asked.insert(path);
        return {};
    }
    std::vector<std::string> list(const std::string&) override { return {}; }
};

// The second car has no model any more, and the first race takes place where Rio's pictures are but no road.
struct Menus : content::Content {
    const std::shared_ptr<Listener> listener = std::make_shared<Listener>();

    Menus() : Content(GameOptions{.graphics = std::getenv("PICTURES") != nullptr}) {
        XGameConfigs::Car& car = XGameConfigs::instance->cars[1];
        // Without model names but with a bundle name, the car counts as still to be fetched.
        car.standard = car.lowpoly = "";
        car.abName = "car_new";
        auto& roads = PictureTables::roadPics;
        // A copy, not a reference: Rio's own entry keeps its scene name and the new one is added
        // beside it.
        auto road = *std::ranges::find(roads, "Rio", &PictureTables::SceneRoad::sceneName);
        road.sceneName = XGameConfigs::instance->matchLevels[0].matches[0].scene = "Faraway";
        roads.push_back(road);
        Resources::mount(listener);
    }
    void picture(const std::string& name) {
        if (const char* folder = std::getenv("PICTURES")) game.screenshot(std::string(folder) + "/" + name + ".png");
    }
    void expectOffer(const std::string& button) { // "": Enter leads there
        game.run(1);
        picture("missing");
        if (button.empty())
            game.press(Key::Enter);
        else
            game.tap(button);
        const auto* dialog = game.find("TipCanvas/AssetBundleTip")->get<DownloadABDlg>();
        EXPECT_TRUE(wait([&] { return dialog->downloadState == DownloadABDlg::DownloadState::CheckSizeComplete; })) << button;
        game.run(0.5f);
        picture("offer");
        EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
        game.press(Key::Escape);
        game.run(0.5f);
    }
};

TEST_F(Menus, OfferWhatIsStillToBeFetchedAndHaveItsPictures) {
    game.tap("Garage/Car/Btn-ArrowR");
    expectOffer("CarPanels/Content/Missing/Btn");
    UIManager::Instance()->ShowUI(UIScreen::SelectMatch);
    expectOffer("");
    expectOffer("SelectMatch/Body/Races/View/Content/Race/Download");

    const std::string car = "Cars/" + XGameConfigs::instance->cars[1].name + "/";
    const std::vector<BakeKind> kinds = bakeKinds();
    std::set<std::string> pictures;
    for (const std::string& file : listener->asked) {
        // Other files are passed over; Faraway shares Rio's pictures, hence the second test.
        if (!file.starts_with(car) && file.find("/Rio") == file.npos) continue;
        // The ending goes, so a picture asked for as both x.png and x.jpg counts once towards the
        // three below.
        pictures.insert(file.substr(0, file.rfind('.')));
        EXPECT_TRUE(std::ranges::any_of(kinds,
                                        [&](const BakeKind& kind) {
                                            return std::ranges::any_of(kind.inMenus, [&](const std::string& part) {
                                                return file.find(part) != file.npos;
                                            });
                                        }))
            << file << " would go into the bundle";
    }
    // Without this the loop could pass by finding nothing to check.
    EXPECT_GE(pictures.size(), 3u) << "the car, the road, its map";
}

} // namespace
