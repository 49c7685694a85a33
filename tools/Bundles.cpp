/*
 * Spreads baked files over separate packs as Bundles.json asks. The constructor reads and checks
 * that file and throws at the first fault; without the file there are no bundles. homeOf then
 * tells which bundle a source belongs to, and write makes the packs, names them by their contents,
 * adds a manifest and clears the folder of other files.
 */
#include "Bundles.h"

#include <algorithm>
#include <cctype>
#include <fstream>
#include <iterator>
#include <set>
#include <stdexcept>

#include "engine/io/Hash.h"
#include "engine/io/Json.h"
#include "engine/io/Pack.h"

namespace fs = std::filesystem;

namespace {

constexpr std::size_t kShortest = 100; // bytes: the game takes anything below for a fault

std::vector<std::string> texts(const Json& list) {
    std::vector<std::string> all;
    for (const Json& entry : list) all.push_back(json::textOf(entry));
    return all;
}

std::vector<std::byte> bytesOf(std::string text) {
    // Spaces behind the end do not change JSON, so a manifest of 40 bytes can simply be filled up
    // to 100.
    text.resize(std::max(text.size(), kShortest), ' ');
    const auto* first = reinterpret_cast<const std::byte*>(text.data());
    return {first, first + text.size()};
}

std::string read(const fs::path& file) {
    std::ifstream in(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

} // namespace

Bundles::Bundles(const fs::path& description) {
    if (!fs::exists(description)) return;
    auto fault = [](const std::string& what) { return std::runtime_error("data/Bundles.json: " + what); };
    std::string error;
    const Json data = json::parse(read(description), &error);
    if (!error.empty()) throw fault(error);
    version_ = json::getText(data, "version");
    // Also keeps '@' out of names, which write relies on when it cuts a full name at the first
    // '@'.
    auto isPlain = [](const std::string& name) {
        return !name.empty() &&
               std::ranges::all_of(name, [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '-'; });
    };
    if (!isPlain(version_)) throw fault("version: letters and digits");
    for (const auto& [name, bundle] : json::member(data, "bundles").items()) {
        if (!isPlain(name)) throw fault("'" + name + "': a name has letters, digits, '_' and '-'");
        bundles_[name] = {texts(json::member(bundle, "from")), texts(json::member(bundle, "needs"))};
    }
    // The game finds bundles by a part of their names.
    for (const auto& [name, bundle] : bundles_) {
        for (const std::string other : {"Android", "streaming"})
            if (name.find(other) != name.npos) throw fault("'" + name + "': '" + other + "' has a meaning of its own");
        // Each pair comes up in both orders, so "cars" beside "cars2" is refused whichever is met
        // first.
        for (const auto& [other, ignored] : bundles_)
            if (name != other && name.find(other) != name.npos) throw fault("'" + name + "' contains the name '" + other + "'");
        for (const std::string& needed : bundle.needs)
            if (!bundles_.contains(needed)) throw fault("'" + name + "' needs '" + needed + "', which is missing");
    }
}

// The first bundle that lists the source wins. "" stands for the game's own pack.
std::string Bundles::homeOf(const std::string& source) const {
    for (const auto& [name, bundle] : bundles_)
        if (std::ranges::find(bundle.from, source) != bundle.from.end()) return name;
    return "";
}

void Bundles::write(const fs::path& folder, const std::map<std::string, Files>& contents) const {
    const std::string main = "Android@" + version_;
    const fs::path place = folder / main;
    fs::create_directories(place);
    std::map<std::string, std::string> names;
    std::set<std::string> kept = {main};
    Json list = Json::array();
    for (const auto& [name, bundle] : bundles_) {
        const auto found = contents.find(name);
        if (found == contents.end() || found->second.empty())
            throw std::runtime_error("data/Bundles.json: '" + name + "' would be empty");
        // Written under a passing name, because the final one depends on the digest of the
        // finished bytes.
        Pack::write(place / "new", found->second);
        const std::string bytes = read(place / "new"), digest = hash::sha256(bytes);
        // Equal bytes keep their name from build to build, and changed ones get a new name.
        names[name] = name + '@' + digest.substr(0, 8);
        kept.insert(names[name]);
        fs::rename(place / "new", place / names[name]);
        list.push_back({{"name", names[name]}, {"size", bytes.size()}, {"sha256", digest}, {"needs", Json::array()}});
    }
    // A second pass, since a bundle may need one that got its full name only after it. The part
    // before '@' leads back to the description.
    for (Json& entry : list) {
        const std::string full = entry["name"];
        for (const std::string& needed : bundles_.at(full.substr(0, full.find('@'))).needs)
            entry["needs"].push_back(names.at(needed));
    }
    Pack::write(place / main, {{"manifest.json", bytesOf(json::write(Json{{"bundles", list}}, 1))}});
    // Earlier bundles whose contents have changed since go here; folders of other versions are not
    // touched.
    for (const auto& entry : fs::directory_iterator(place))
        if (!kept.contains(entry.path().filename().string())) fs::remove(entry.path());
}
