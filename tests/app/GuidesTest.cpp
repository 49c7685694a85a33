// What the guides and the help texts tell their readers to type works, letter by letter.

#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>

#include "testkit/GameRun.h"
#include "testkit/Paths.h"

namespace {

namespace fs = std::filesystem;

// Collects the commands and file paths named in the guides and help texts and proves them by use.
// The texts are joined into one string, placeholders are replaced by real names, and regular
// expressions cut out the commands. Each command becomes one test, which runs it through the shell
// in a fresh folder and expects exit status 0. A further test looks up the quoted source and data
// paths on disk. What is tested follows the texts: a new command in a guide is a new test.
fs::path project() { return fs::path(dataFolder()).parent_path(); }

std::string textOf(const fs::path& file) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

std::string guides() {
    std::string texts = textOf(project() / "README.md");
    for (const auto& guide : fs::directory_iterator(project() / "docs"))
        if (guide.path().extension() == ".md") texts += textOf(guide);
    // Guides wrap their lines, and the command pattern wants one space between words, so a command
    // broken at a line end would be missed.
    std::ranges::replace(texts, '\n', ' ');
    return texts;
}

// In place of what readers name or write themselves.
const std::pair<const char*, const char*> examples[] = {
    {R"(\bNAME\b)", "Rio"}, {R"(\bCAR\b)", "Solvik"}, {R"(\bN\b)", "3"}, {"UIPrefab/News", "UIPrefab/PauseDlg"},
    {"Mirror/", "Blur/"},
};

// Scripts, and options of ./play and ./test that name something.
std::set<std::string> commands() {
    std::string texts = textOf(project() / "src/app/help.txt") + textOf(project() / "test") + guides();
    // This comes before the search because an option's argument needs a lowercase letter: "--show
    // CAR" would not be found, "--show Solvik" is.
    for (const auto& [own, example] : examples) texts = std::regex_replace(texts, std::regex(own), example);

    std::set<std::string> all;
    const std::regex command(R"([`/](playscript(?: (?:'[^']+'|[a-z]+))+)`|--(?:scene|show|bench) [\w/=-]*[a-z][\w/=-]*)");
    // Group 1 holds a playscript call without its quoting marks; for an option it is unmatched and
    // the whole match counts. The set drops repetitions, which would give two tests the same name.
    for (std::sregex_iterator found(texts.begin(), texts.end(), command), none; found != none; ++found)
        all.insert((*found)[1].matched ? (*found)[1].str() : found->str());
    for (const auto& scene : fs::directory_iterator(project() / "data/Scenes/Developers"))
        if (scene.path().extension() == ".xml") all.insert("--scene Developers/" + scene.path().stem().string());
    return all;
}

// As ./play and ./test pass it on.
std::string forShell(const std::string& command) {
    if (command.starts_with("playscript")) return "\"$TESTS\"/" + command;
    if (!command.starts_with("--bench"))
        return "\"$TESTS\"/../racer " + command + " --after 1 --screenshot a.png --server none --store .";
    const std::string what = command.substr(std::string("--bench ").size());
    // The slashes around the word keep it from matching as a part of a longer name. The pipeline
    // ends with the status of grep, so a filter that lists nothing fails.
    const std::string filter = what.starts_with("--") ? what : "--benchmark_filter=lapDrawn/" + what + "/";
    return "\"$TESTS\"/benchmarks --benchmark_list_tests " + filter + " | grep /";
}

struct GuideCommands : testing::TestWithParam<std::string> {};

TEST_P(GuideCommands, Work) {
    const std::string folder = newStore(), tests = fs::read_symlink("/proc/self/exe").parent_path();
    setenv("TESTS", tests.c_str(), 1);
    const std::string command = "cd '" + folder + "' && (" + forShell(GetParam()) + ") >said 2>&1";
    EXPECT_EQ(std::system(command.c_str()), 0) << GetParam() << "\n" << textOf(folder + "/said");
}

INSTANTIATE_TEST_SUITE_P(Guides, GuideCommands, testing::ValuesIn(commands()), [](const auto& command) {
    std::string name = command.param;
    // GoogleTest takes only letters, digits and underscores in these names, and they must differ
    // within the suite.
    std::erase_if(name, [](char c) { return !std::isalnum(static_cast<unsigned char>(c)); });
    return name;
});

TEST(Guides, LeadToFilesThatAreThere) {
    const std::string texts = guides();
    const std::regex file(R"(`([\w/]+/(\w+)\.(?:h|cpp|json|xml|csv|cmake))`)");
    int seen = 0;
    for (std::sregex_iterator found(texts.begin(), texts.end(), file), none; found != none; ++found) {
        const std::string path = (*found)[1], name = (*found)[2];
        if (name == "NAME" || name.starts_with("News")) continue; // the reader's own
        EXPECT_TRUE(fs::exists(project() / path) || fs::exists(project() / "src" / path)) << path;
        ++seen;
    }
    // Without this the test would pass if the pattern found nothing.
    EXPECT_GT(seen, 50);
}

} // namespace
