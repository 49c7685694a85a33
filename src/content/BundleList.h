#pragma once
// Which bundles there are: the main bundle's list. It comes from outside, so what is odd in it is left out.

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct BundleEntry {
    std::string name; // "track_Harbour@3f9a01bc"
    int size = 0;     // bytes
    std::string sha256;
    std::vector<std::string> needs; // other bundles
};

class BundleList {
public:
    static constexpr int shortest = 100;    // bytes; whatever is shorter is a fault
    static constexpr int longest = 4 << 20; // bytes of the main bundle

    static std::optional<BundleList> read(const std::filesystem::path& mainBundle); // none: missing or damaged
    static bool isSafeName(std::string_view name); // it becomes the name of a file in the cache folder, and never leaves it

    const BundleEntry* find(std::string_view fullName) const;
    const std::string* fullName(std::string_view part) const; // the first name that has this part
    // These bundles and all that they need, each once.
    std::vector<std::string> withNeeds(const std::vector<std::string>& fullNames) const;

private:
    std::vector<BundleEntry> entries_;
};
