/*
 * Checks the path from JSON descriptions to baked files, the pack and the bundles. The first test
 * looks only at the messages of Description; the others use a fixture that writes a small data
 * directory, bakes it with a made-up kind and opens the resulting packs. Most of them bake several
 * times in the same directory, so each step builds on the state that the one before left behind,
 * and the order within a test must stay.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "Baker.h"
#include "engine/io/Hash.h"
#include "engine/io/Json.h"
#include "engine/io/Pack.h"

namespace fs = std::filesystem;

namespace {

// Gives the message of the first fault, from parsing, from `use` or from the final check. That
// check comes last, since only then is it known which fields nobody read.
std::string faultOf(const std::string& text, const std::function<void(const Description&)>& use) {
    try {
        Description description = Description::parse(text, "data/Things/One.json");
        use(description);
        description.checkAllRead();
    } catch (const DescriptionError& error) {
        return error.what();
    }
    return "no fault";
}

TEST(Description, FaultsNameFileLineAndField) {
    const std::string text =
        "{\n  \"length\": \"long\",\n  \"inner\": {\n    // a remark\n    \"size\": 12,\n    \"at\": [1, 2]\n  }\n}\n";
    struct Case {
        std::string expected;
        std::function<void(const Description&)> use;
    };
    // A missing field has no line of its own, so the line where its object begins is expected. The
    // last case reads all but "size", which makes that the unknown one.
    const Case cases[] = {
        {"data/Things/One.json:2: length: must be a number", [](const Description& d) { d.number("length"); }},
        {"data/Things/One.json:1: width: is missing", [](const Description& d) { d.number("width"); }},
        {"data/Things/One.json:5: size: is 12, must lie between 0.5 and 3",
         [](const Description& d) { d.part("inner").numberIn("size", 0.5f, 3); }},
        {"data/Things/One.json:6: at: must have 3 numbers, has 2", [](const Description& d) { d.part("inner").vec3("at"); }},
        {"data/Things/One.json:2: length: \"long\" is not one of \"short\", \"tall\"",
         [](const Description& d) {
             d.choice("length", {"short", "tall"});
         }},
        {"data/Things/One.json:5: size: no such field is known here",
         [](const Description& d) { d.text("length"), d.part("inner").vec2("at"); }},
    };
    for (const Case& c : cases) EXPECT_EQ(faultOf(text, c.use), c.expected);

    EXPECT_EQ(faultOf("{\n\"a\": 1,\n\"a\": 2 }", [](const Description&) {}), "data/Things/One.json:3: a: stands here twice");
    EXPECT_TRUE(faultOf("{\n\"a\": 1\n\"b\": 2 }", [](const Description&) {}).starts_with("data/Things/One.json:3: "));
}

// The process number in the path keeps test processes that run at the same time out of each
// other's files.
struct BakerTest : testing::Test {
    fs::path root = fs::temp_directory_path() / ("bake_" + std::to_string(::getpid()));
    // Counts how often the kind below really worked; atomic, so the count holds even if bakes run
    // on several threads.
    std::atomic<int> calls = 0;
    // Each description makes two files: a text with its size and an icon. The last list, "/icon.",
    // marks results that stay in the main pack even when their description moves into a bundle.
    std::vector<BakeKind> kinds{{"thing",
                                 "Things",
                                 ".json",
                                 [this](const Description& d, BakeOutput& out) {
                                     ++calls;
                                     if (d.has("from")) out.dependsOn(d.text("from"));
                                     out.text("Things/" + d.name() + ".txt", "size " + std::to_string(d.integer("size")));
                                     out.text("Things/" + d.name() + "/icon.txt", "small");
                                 },
                                 {},
                                 {"/icon."}}};

    void SetUp() override {
        write("One", R"({ "size": 1 })");
        write("Two", R"({ "size": 2, "from": "shared.txt" })");
        // Must come after write(), which makes the directory; a stream would not.
        std::ofstream(root / "data/shared.txt") << "a";
    }
    void TearDown() override { fs::remove_all(root); }
    void write(const std::string& name, const std::string& text) {
        fs::create_directories(root / "data/Things");
        std::ofstream(root / "data/Things" / (name + ".json")) << text;
    }
    BakeResult bake(const std::string& version = "1") {
        // Starts from zero, so each check sees only the calls of the bake just before it.
        calls = 0;
        return bakeAll({root / "data", root / "baked", root / "assets.pack", version}, kinds);
    }
    std::string packed(const std::string& name) {
        Pack pack(root / "assets.pack");
        auto bytes = pack.find(name);
        // Copies the bytes while the pack is still open. A name that isn't in it gives "".
        return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    }
};

TEST_F(BakerTest, BakesOnlyWhatChanged) {
    EXPECT_EQ(bake().baked, 2);
    EXPECT_EQ(packed("Things/Two.txt"), "size 2");

    BakeResult again = bake();
    // `unchanged` is what the baker reports; the counter proves that the kind was really left
    // alone.
    EXPECT_EQ(calls, 0);
    EXPECT_EQ(again.unchanged, 2);
    EXPECT_FALSE(again.packWritten);

    write("One", R"({ "size": 7 })");
    bake();
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(packed("Things/One.txt"), "size 7");

    // The new text is as long as the old one, so a look at the file's size would not be enough.
    std::ofstream(root / "data/shared.txt") << "b";
    bake();
    EXPECT_EQ(calls, 1) << "a file that a bake reads counts as its own";

    fs::remove(root / "baked/Things/One.txt");
    bake();
    EXPECT_EQ(calls, 1) << "a lost result is made again";

    bake("2");
    EXPECT_EQ(calls, 2) << "a new builder bakes everything";

    fs::remove(root / "data/Things/One.json");
    // Stays with version "2"; going back to "1" would be a new builder again and bake the other
    // one too.
    EXPECT_EQ(bake("2").removed, 1);
    EXPECT_EQ(packed("Things/One.txt"), "");
    EXPECT_FALSE(fs::exists(root / "baked/Things/One.txt"));
}

// A fault in one description must neither empty the pack nor delete what an earlier bake made, so
// the game can still run with the last good state; the next good bake then replaces it.
TEST_F(BakerTest, FaultKeepsTheLastGoodFilesAndPack) {
    bake();
    write("One", "{\n \"size\": \"big\" }");
    BakeResult result = bake();
    ASSERT_EQ(result.errors.size(), 1u);
    EXPECT_EQ(result.errors[0], "data/Things/One.json:2: size: must be a whole number");
    EXPECT_EQ(packed("Things/One.txt"), "size 1");
    EXPECT_TRUE(fs::exists(root / "baked/Things/One.txt"));

    write("One", R"({ "size": 3 })");
    EXPECT_TRUE(bake().errors.empty());
    EXPECT_EQ(packed("Things/One.txt"), "size 3");
}

TEST_F(BakerTest, DamagedPackIsRefused) {
    bake();
    fs::path pack = root / "assets.pack";
    // Cuts off the end but leaves the header whole, so the damage must be noticed by more than the
    // first bytes.
    fs::resize_file(pack, fs::file_size(pack) - 16);
    EXPECT_THROW(Pack{pack}, std::runtime_error);
    // The stream replaces the whole file. The text is long enough that its contents, not its
    // length, must give it away.
    std::ofstream(pack) << "something else, long enough for a header";
    EXPECT_THROW(Pack{pack}, std::runtime_error);
    EXPECT_THROW(Pack{root / "absent"}, std::runtime_error);
}

// What a bundle takes is not built in; the list tells how long each is and how to know it.
TEST_F(BakerTest, PutsDescriptionsIntoBundlesOfTheirOwn) {
    const BakeSettings settings{root / "data", root / "out/baked", root / "out/assets.pack", "1"};
    auto group = [&](const std::string& text) { std::ofstream(root / "data/Bundles.json") << text; };
    // Reads the list anew each time from the main bundle, which is a pack named like its
    // directory.
    auto list = [&] {
        const Pack main(root / "out/bundles/Android@v1/Android@v1");
        const auto text = main.find("manifest.json");
        return Json::parse(std::string(reinterpret_cast<const char*>(text.data()), text.size()))["bundles"];
    };
    // Even without any bundle the main one is written, with an empty list and at least 100 bytes.
    group(R"({"version": "v1", "bundles": {}})");
    bakeAll(settings, kinds);
    EXPECT_TRUE(Pack(settings.packFile).has("Things/Two.txt"));
    EXPECT_TRUE(list().empty());
    EXPECT_GE(fs::file_size(root / "out/bundles/Android@v1/Android@v1"), 100u);

    group(R"({"version": "v1", "bundles": {"thing_two": {"from": ["Things/Two.json"], "needs": []}}})");
    // No description has changed here, only the grouping; that alone must lead to a new pack, or
    // Two would stay in it.
    EXPECT_TRUE(bakeAll(settings, kinds).packWritten);
    EXPECT_FALSE(Pack(settings.packFile).has("Things/Two.txt"));
    EXPECT_TRUE(Pack(settings.packFile).has("Things/One.txt"));
    EXPECT_TRUE(Pack(settings.packFile).has("Things/Two/icon.txt")) << "menus show it";
    ASSERT_EQ(list().size(), 1u);
    const Json entry = list()[0];
    const std::string name = entry["name"];
    EXPECT_TRUE(name.starts_with("thing_two@")) << name;
    const fs::path file = root / "out/bundles/Android@v1" / name;
    EXPECT_TRUE(Pack(file).has("Things/Two.txt"));
    std::ifstream in(file, std::ios::binary);
    const std::string bytes((std::istreambuf_iterator<char>(in)), {});
    // Size and hash belong to the whole file as it lies on disk, not to the contents of the pack
    // inside it.
    EXPECT_EQ(entry["size"], bytes.size());
    EXPECT_EQ(entry["sha256"], hash::sha256(bytes));

    write("Two", R"({ "size": 3 })"); // its new state has a new name, and the old one goes
    bakeAll(settings, kinds);
    EXPECT_NE(list()[0]["name"], name);
    EXPECT_FALSE(fs::exists(file));

    // In turn: a name that leads out of the directory, a name that begins another one, a need for
    // a bundle that isn't listed, and a version that leads out of the directory.
    for (const char* bad :
         {R"({"version": "v1", "bundles": {"../x": {"from": ["Things/Two.json"]}}})",
          R"({"version": "v1", "bundles": {"a": {}, "ab": {}}})",
          R"({"version": "v1", "bundles": {"a": {"from": ["Things/Two.json"], "needs": ["b"]}}})", R"({"version": "../v1"})"}) {
        group(bad);
        EXPECT_THROW(bakeAll(settings, kinds), std::runtime_error) << bad;
    }
}

} // namespace
