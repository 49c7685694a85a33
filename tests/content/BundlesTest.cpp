/*
 * Spoils one thing at a time between server and disk, and checks both what the manager answers and
 * what it leaves in the cache. fetch() serves where one answer is enough; the tests call the
 * manager's own methods where the group, or the moment between start and end, matters. Each test
 * gets a fresh Content, so faults, lists and restarts do not reach the next one.
 */
#include "content/Bundles.h"

#include "engine/DataNode.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Http.h"
#include "testkit/FullDisk.h"

namespace {

using content::Content;

TEST_F(Content, WhatWasFetchedAlsoServesWithoutNetwork) {
    // Shows that the track is unknown at first, so finding it later proves that the bundle brought
    // it.
    EXPECT_FALSE(World::hasScene("Faraway"));
    ASSERT_TRUE(fetch("car_new"));
    EXPECT_EQ(read(cached(car)), read(place / car));
    EXPECT_EQ(read(cached(track)), read(place / track)); // the car needs it
    EXPECT_FALSE(World::hasScene("Faraway"));            // fetched, not loaded
    EXPECT_EQ(RequestSlot::inFlight(), 0);

    // With no address and a manager that remembers nothing, only the files on the disk can answer.
    Servers::common.clear();
    restart();
    ASSERT_TRUE(fetch("car_new", true));
    EXPECT_TRUE(World::hasScene("Faraway"));
    std::string found = "?";
    tool->run(tool->GetPrefabByName("car_new", "Cars/New/show", [&](const std::string& path) { found = path; }));
    EXPECT_TRUE(wait([&] { return found != "?"; }));
    EXPECT_EQ(found, "Cars/New/show");
    tool->UnloadSceneAb("track_far", "car_new", true, true);
    EXPECT_FALSE(World::hasScene("Faraway"));
}

// Whatever goes wrong on the way: nothing half or false is ever kept as a bundle, and the next try succeeds.
TEST_F(Content, ABadTransferIsRefusedAndFetchedAgain) {
    const std::string path = "/9172/Android@v1/" + track, whole = read(place / track);
    std::string forged = whole;
    // One flipped bit leaves the length as it was, so only the hash can tell the difference.
    forged[forged.size() / 2] ^= 1;
    // Clears the bundle and its part, then restarts, so that no attempt profits from the one
    // before. The first fetch meets the fault and must end as `fails` says, with a file in the
    // cache only on success. The second meets a healed server and must always succeed, so a failed
    // try may leave nothing behind that spoils the next.
    auto attempt = [&](const char* what, const FaultyBackend::Fault& fault, const std::string& partial, bool fails) {
        SCOPED_TRACE(what);
        std::filesystem::remove(cached(track));
        std::filesystem::remove(cached(track + ".tmp"));
        restart();
        if (!partial.empty()) std::ofstream(cached(track + ".tmp"), std::ios::binary) << partial; // from an earlier try
        server.fail(path, fault);
        EXPECT_EQ(fetch("track_far"), !fails);
        EXPECT_EQ(std::filesystem::exists(cached(track)), !fails);
        server.heal();
        EXPECT_TRUE(fetch("track_far"));
        EXPECT_EQ(read(cached(track)), whole);
        EXPECT_EQ(RequestSlot::inFlight(), 0);
    };
    attempt("cut", {.kind = FaultyBackend::Fault::Cuts}, "", true);
    attempt("closed", {.kind = FaultyBackend::Fault::Closes}, "", true);
    attempt("missing", {.code = 404}, "", true);
    attempt("forged", {.body = forged}, "", true);
    attempt("another length", {.body = std::string(5000, 'x')}, "", true);
    attempt("no length", {.contentLength = false}, "", true);
    // The first 200000 bytes are genuine, so the rest can be added to them and the hash still
    // fits.
    attempt("goes on", {}, whole.substr(0, 200000), false);
    attempt("all there", {}, whole, false);
    // The server does not go along with the request for the rest, and the fetch must still end
    // with the whole bundle.
    attempt("no ranges after all", {.ranges = false}, whole.substr(0, 200000), false);
    // The same overlong part makes the fetch fail further down, where ranges are offered. Here it
    // must do no harm.
    attempt("ranges not offered", {.acceptRanges = false}, std::string(400000, 'x'), false);
    // Wrong bytes at the start show only in the hash of the finished file. The part must then go,
    // or the next try would build on it again.
    attempt("another's part", {}, std::string(200000, 'x'), true);
    attempt("part too long", {}, std::string(400000, 'x'), true);
}

TEST_F(Content, ABundleDamagedOnTheDiskIsFetchedAgain) {
    ASSERT_TRUE(fetch("track_far"));
    // Opened for reading and writing, as writing alone would empty the file. Four bytes change and
    // the length stays.
    std::fstream(cached(track), std::ios::binary | std::ios::in | std::ios::out).seekp(1000) << "?!?!";
    restart();
    // The damage is answered with a failure, not repaired within the same call. The file must be
    // gone by then, since the next fetch gets a good one.
    EXPECT_FALSE(fetch("track_far", true));
    EXPECT_FALSE(World::hasScene("Faraway"));
    EXPECT_TRUE(fetch("track_far", true));
    EXPECT_TRUE(World::hasScene("Faraway"));
}

// It is what the list names, and yet no later start may end with it.
TEST_F(Content, ABundleThatTheGameCannotReadIsDropped) {
    // The "mesh" holds the text of a scene: its size and hash are right, so the fetch succeeds and
    // only reading it fails.
    ASSERT_TRUE(fetch("car_new", true));
    try {
        Resources::load<Mesh>("Cars/New/show");
        FAIL() << "that was no mesh";
    } catch (const DataError& fault) {
        // The same message with one of the game's own files named in front drops nothing; as it
        // was thrown, it leads to the car's bundle. The track the car needs is sound and stays.
        EXPECT_FALSE(AssetBundleTool::dropBroken("data/Scenes/Garage.xml:1: " + std::string(fault.what())));
        EXPECT_TRUE(AssetBundleTool::dropBroken(fault.what()));
    }
    EXPECT_FALSE(std::filesystem::exists(cached(car)));
    EXPECT_TRUE(std::filesystem::exists(cached(track)));
}

TEST_F(Content, AFullDiskKeepsRoomForThePlayersOwnData) {
    tool->Init({});
    // The list is fetched before the disk fills up, so that the failure concerns the bundle alone.
    ASSERT_TRUE(wait([&] { return tool->isListed(); }));
    {
        const FullDisk full(150000);
        EXPECT_FALSE(fetch("track_far"));
    }
    // The unfinished part must go too, or it would take up the very room that is to be kept.
    EXPECT_FALSE(std::filesystem::exists(cached(track + ".tmp")));
    EXPECT_TRUE(fetch("track_far"));
}

TEST_F(Content, AListWithoutEndIsRefused) {
    // The second entry alone is as long as BundleList::longest, and the manifest comes on top.
    Pack::write(place / "Android@v1", {{"manifest.json", content::bytes(json::write(Json{{"bundles", list}}))},
                                       {"more", std::vector<std::byte>(BundleList::longest)}});
    EXPECT_FALSE(fetch("track_far"));
    // A single request shows that the length was enough to refuse it: reading the list would have
    // made a second.
    EXPECT_EQ(server.requests("/9172/Android@v1/Android@v1"), 1); // its length
}

TEST_F(Content, ADiskThatTakesNothingLosesNothing) {
    // A folder in the part's place makes opening it as a file fail.
    std::filesystem::create_directories(cached(track + ".tmp")); // cannot be written
    std::ofstream(cached("track_far@old")) << "an older version";
    std::shared_ptr<AssetBundleGroup> group;
    int answer = -1;
    tool->LoadABByNamesAsync(
        {"track_far"}, "g", [&](const auto& g) { group = g; }, [&](bool ok) { answer = ok; }, false, 10, false);
    EXPECT_TRUE(wait([&] { return answer >= 0; }));
    EXPECT_EQ(answer, 0);
    ASSERT_TRUE(group);
    // Lets the caller tell a failing disk from a failing network. The older file may go only once
    // its successor is in place.
    EXPECT_TRUE(group->diskFailed);
    EXPECT_EQ(read(cached("track_far@old")), "an older version");
}

TEST_F(Content, NamesFromTheListStayInTheCacheFolder) {
    // Besides ways out of the folder, this holds a name ending in .tmp, which could be mistaken
    // for another bundle's unfinished part.
    for (const char* name : {"../evil@1", "a/b@1", "a\\b@1", "..", "", "x@1.tmp", "/etc/evil@1"}) {
        EXPECT_FALSE(BundleList::isSafeName(name)) << name;
        list.push_back({{"name", name}, {"size", 1000}, {"sha256", std::string(64, '0')}, {"needs", Json::array()}});
    }
    // Its own name is harmless, but what it needs is not, so it must be refused as well.
    list.push_back({{"name", "sly@1"}, {"size", 1000}, {"sha256", std::string(64, '0')}, {"needs", {"../evil@1"}}});
    writeList();
    EXPECT_FALSE(fetch("evil"));
    EXPECT_FALSE(fetch("sly"));
    // Bad entries do not spoil the rest of the list.
    EXPECT_TRUE(fetch("track_far"));
    // From abCache, "../evil@1" would lead one folder up, to this very place.
    EXPECT_FALSE(std::filesystem::exists(Files::persistent().root() / "evil@1.tmp"));
}

TEST_F(Content, EveryoneWhoWaitsForTheListHears) {
    int heard = 0, started = 0;
    for (int i = 0; i < 3; ++i) tool->Init([&] { ++heard; });
    // Called while the list is still on its way, so the start is told at once, without a group.
    // Checking before the next frame proves that.
    tool->LoadABByNamesAsync(
        {"track_far"}, "g", [&](const auto& group) { started += !group; }, {}, false, 10, false);
    EXPECT_EQ(started, 1);
    EXPECT_TRUE(wait([&] { return heard == 3; }));
    // Four callers wait, yet the list is fetched once for all of them.
    EXPECT_EQ(server.requests("/9172/Android@v1/Android@v1"), 2); // its length, and the list

    int bytes = 0;
    tool->GetABSizeByNamesAsync(
        {"car_new"}, "g", {}, [&](bool ok, int size) { bytes = ok ? size : -1; }, true, 5, false);
    EXPECT_TRUE(wait([&] { return bytes != 0; }));
    // The car's size includes the track it needs.
    EXPECT_EQ(bytes, static_cast<int>(read(place / car).size() + read(place / track).size()));
}

TEST_F(Content, AStoppedDownloadFailsAndTheNextOneSucceeds) {
    // The delay keeps the download open long enough to be stopped. It is no failure, so the last
    // fetch succeeds without healing the server.
    server.fail("/9172/Android@v1/" + track, {.delay = 0.3});
    int answer = -1;
    tool->LoadABByNamesAsync(
        {"track_far"}, "track_far", {}, [&](bool ok) { answer = ok; }, false, 10, false);
    tool->ForceStopDownloading("track_far"); // still waits for the list
    EXPECT_TRUE(wait([&] { return answer >= 0; }));
    EXPECT_EQ(answer, 0);
    answer = -1;
    tool->LoadABByNamesAsync(
        {"track_far"}, "track_far", {}, [&](bool ok) { answer = ok; }, false, 10, false);
    // By now the list is known, and this frame lets the download begin, so the second stop meets
    // another stage than the first.
    game.frame();
    tool->ForceStopDownloading("track_far");
    EXPECT_TRUE(wait([&] { return answer >= 0; }));
    EXPECT_EQ(answer, 0);
    game.frame();
    EXPECT_TRUE(fetch("track_far"));
}

TEST_F(Content, TellsWhichBundlesAreDoneAndWhichHaveAnOlderFile) {
    tool->Init({});
    ASSERT_TRUE(wait([&] { return tool->isListed(); }));
    // The same name before the @ with another ending makes it an older file of car_new. Answers
    // come in the order asked, and an unknown name is simply false.
    std::ofstream(cached("car_new@0ld")) << "an earlier version";
    EXPECT_EQ(tool->CheckHasOldFiles({"track_far", "car_new", "unknown"}), (std::vector{false, true, false}));

    // Only the car is held up, which leaves a time when the track is done and the car is not.
    server.fail("/9172/Android@v1/" + car, {.delay = 5});
    AssetBundleTool::Group group;
    tool->fetch(
        {"car_new"}, "cars", [&](const auto& started) { group = started; }, {}, false, 10);
    // With the list known, the group is handed over within the call itself, without waiting for a
    // frame.
    ASSERT_TRUE(group);
    EXPECT_FALSE(group->CheckABDownloaded("track_far"));
    EXPECT_TRUE(wait([&] { return group->CheckABDownloaded("track_far"); }));
    EXPECT_FALSE(group->CheckABDownloaded("car_new")) << "still on its way";
    EXPECT_FALSE(group->CheckABDownloaded("unknown"));
}

// The shipped game has everything: there is no manager, and nobody is asked.
TEST(BuiltIn, NothingIsAskedOverTheNetwork) {
    // Done without Content, whose constructor would set a server address.
    GameRun game({.scene = ""});
    SceneObject::create("Configs")->add<XGameConfigs>();
    // Whoever asks for the manager must therefore be ready for null.
    EXPECT_EQ(AssetBundleTool::wanted(), nullptr);
}

} // namespace
