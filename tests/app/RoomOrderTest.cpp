// The rooms of src/ stand one upon the other: docs/architecture.md shows them.

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <set>
#include <vector>

#include "testkit/Paths.h"

namespace {

namespace fs = std::filesystem;

// Reads the include lines of the sources and checks that none points to a higher room. The
// position in this list is the floor: engine is 0, devtools 14. A file may include from its own
// floor and those below, so moving a name here changes what is allowed.
const std::vector<std::string> kRooms = {"engine",  "backend", "core",   "vehicle", "ui",  "content", "online",  "tutorial",
                                         "economy", "race",    "garage", "events",  "app", "effects", "devtools"};

// One name for all rooms: these two headers gather the shares. From `ui` up everybody may include them.
const std::set<std::string> kGathering = {"core/XGlobal.h", "core/LocalDB.h"};

// The folder before the first slash decides. An unknown one gives -1: the test reports it for a
// source file, while an included header with -1, such as one of a library, passes as lowest.
int floorOf(const std::string& file) {
    const auto room = std::ranges::find(kRooms, file.substr(0, file.find('/')));
    return room == kRooms.end() ? -1 : static_cast<int>(room - kRooms.begin());
}

// The gathering headers may include from any floor, but may themselves be included only from floor
// 4, `ui`, upwards.
bool allowed(const std::string& file, const std::string& included) {
    if (kGathering.contains(file)) return true;
    if (kGathering.contains(included)) return floorOf(file) >= floorOf("ui/");
    return floorOf(included) <= floorOf(file);
}

TEST(Rooms, IncludeOnlyWhatStandsBelow) {
    const fs::path source = fs::path(dataFolder()) / "../src";
    const std::string include = "#include \"";
    int seen = 0;
    for (const auto& entry : fs::recursive_directory_iterator(source)) {
        if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
        const std::string file = entry.path().lexically_relative(source).generic_string();
        EXPECT_GE(floorOf(file), 0) << file << " is in a room without a floor: give it one here and in docs/architecture.md";
        std::ifstream text(entry.path());
        for (std::string line; std::getline(text, line);) {
            if (!line.starts_with(include)) continue;
            const std::string included = line.substr(include.size(), line.find('"', include.size()) - include.size());
            // A name without a folder tells no room, so it is not judged.
            if (included.find('/') == included.npos) continue;
            ++seen;
            EXPECT_TRUE(allowed(file, included)) << file << " includes " << included << ", which stands above it";
        }
    }
    // Guards against a wrong path or pattern, with which nothing would be compared.
    EXPECT_GT(seen, 500);
}

} // namespace
