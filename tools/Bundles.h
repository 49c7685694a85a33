#pragma once
// Content that games load later, over the network: packs in the form of assets.pack, each with the files of some descriptions.
// What is in a bundle is not in assets.pack. data/Bundles.json says which:
//
//   {"version": "v1",
//    "bundles": {"track_Harbour": {"from": ["Tracks/Harbour.json"], "needs": ["street_parts"]}}}
//
// They go to FOLDER/Android@VERSION/, named "track_Harbour@3f9a01bc" by their content. Beside them lies the main bundle
// "Android@VERSION". It has one file, manifest.json: {"bundles": [{"name", "size", "sha256", "needs": [names]}]}.

#include <cstddef>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

class Bundles {
public:
    explicit Bundles(
        const std::filesystem::path& description); // nothing without the file; throws std::runtime_error with its fault

    bool exist() const { return !version_.empty(); }
    // The bundle that takes the files of this description; "" when the game has them built in.
    std::string homeOf(const std::string& source) const;

    using Files = std::map<std::string, std::vector<std::byte>>;
    void write(const std::filesystem::path& folder, const std::map<std::string, Files>& contents) const; // by bundle

private:
    struct Bundle {
        std::vector<std::string> from, needs;
    };
    std::string version_;
    std::map<std::string, Bundle> bundles_;
};
