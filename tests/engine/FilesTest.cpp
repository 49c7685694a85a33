/*
 * Checks that Folder reads, changes and resumes files below its root and refuses paths that lead
 * out of it. Each test works in a fresh folder of its own and compares what the calls return with
 * what then lies on disk.
 */
#include "engine/io/Files.h"

#include <unistd.h>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;

struct FilesTest : testing::Test {
    // The process id keeps two runs at once apart. The tested folder lies one level below base,
    // which leaves room for a neighbour, and base is declared first because folder is built from
    // it.
    fs::path base = fs::temp_directory_path() / ("files-" + std::to_string(getpid()));
    Folder folder{base / "player"};
    ~FilesTest() override { fs::remove_all(base); }
};

TEST_F(FilesTest, WritesReadsListsAndDeletes) {
    // The length is given because the text begins with a zero byte: three single bytes and three
    // for the sign make 6.
    const std::string bytes("\0\xFF\n中", 6);
    EXPECT_EQ(folder.read("runs/1_0"), std::nullopt);
    EXPECT_EQ(folder.length("runs/1_0"), -1);
    EXPECT_TRUE(folder.write("runs/1_0", bytes));
    EXPECT_TRUE(folder.write("runs/1_0", bytes)) << "over the old one";
    EXPECT_EQ(folder.read("runs/1_0"), bytes);
    EXPECT_EQ(folder.length("runs/1_0"), 6);
    EXPECT_EQ(folder.read((base / "player/runs/1_0").string()), bytes) << "by its full path";

    EXPECT_TRUE(folder.appendLine("log.txt", "Überholt"));
    EXPECT_TRUE(folder.appendLine("log.txt", "b"));
    EXPECT_EQ(folder.read("log.txt"), "Überholt\nb\n");

    // The folder "old" does not exist yet; rename has to create it.
    EXPECT_TRUE(folder.rename("log.txt", "old/log.txt"));
    EXPECT_THAT(folder.list(), ElementsAre("old", "runs"));
    EXPECT_TRUE(folder.emptyFolder("runs"));
    EXPECT_TRUE(folder.isFolder("runs"));
    EXPECT_THAT(folder.list("runs"), ElementsAre());
    EXPECT_TRUE(folder.remove("old"));
    EXPECT_FALSE(folder.remove("old"));
    EXPECT_FALSE(folder.exists("old/log.txt"));
    EXPECT_FALSE(folder.rename("missing", "x"));
    EXPECT_FALSE(folder.write("runs", "a folder is in the way"));
    EXPECT_THAT(folder.list(), ElementsAre("runs")) << "nothing half done stays";
}

TEST_F(FilesTest, ResumesInTheMiddleOfAFile) {
    folder.write("pack.tmp", "0123456789");
    auto file = folder.open("pack.tmp");
    ASSERT_TRUE(file);
    EXPECT_EQ(file->length(), 10);
    // Writes over places 4 to 6 and leaves the rest, which gives "0123abc789". Cut to 8 and with
    // one sign added, 9 remain.
    EXPECT_TRUE(file->seek(4) && file->write("ab") && file->write("c"));
    EXPECT_EQ(folder.length("pack.tmp"), 10);
    EXPECT_TRUE(file->truncate(8) && file->append("!"));
    EXPECT_EQ(file->length(), 9);
    // Closing twice is allowed and succeeds both times.
    EXPECT_TRUE(file->close() && file->close());
    EXPECT_FALSE(file->write("late"));
    EXPECT_EQ(folder.read("pack.tmp"), "0123abc7!");
    EXPECT_EQ(folder.open("fresh/new.tmp")->length(), 0);
}

TEST_F(FilesTest, NothingLeadsOutOfTheFolder) {
    Folder neighbour(base / "player2");
    neighbour.write("secret", "x");
    // The full path of player2 begins with that of player, so comparing the two as plain text
    // would let it through.
    for (std::string path : {"../player2/secret", "a/../../player2/secret", "/etc/hostname", ""}) {
        SCOPED_TRACE(path);
        EXPECT_EQ(folder.resolve(path), std::nullopt);
        EXPECT_FALSE(folder.read(path));
        EXPECT_FALSE(folder.write(path, "y"));
        EXPECT_FALSE(folder.remove(path));
        EXPECT_FALSE(folder.open(path));
    }
    EXPECT_FALSE(folder.read((base / "player2/secret").string())) << "a name that only begins alike";
    EXPECT_EQ(neighbour.read("secret"), "x");
    // Dots alone are no reason to refuse: this one resolves to "b" inside the folder.
    EXPECT_TRUE(folder.write("a/../b", "inside"));
}

} // namespace
