#pragma once
// The asset builder: finds the descriptions below data/, calls the function of their kind, and keeps the results in a
// baked folder and in one pack. Only descriptions that changed are baked again.
//
// A new kind: write `BakeKind trackKind();` in a file of its own and name it in BakeKinds.cpp.

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "Description.h"
#include "engine/graphics/MeshData.h"

// What one description turns into. Paths are resource paths with extension: "Cars/Golf/body.mesh".
// Filled by one thread; nothing reaches the disk when the bake function throws.
class BakeOutput {
public:
    explicit BakeOutput(std::filesystem::path dataFolder) : dataFolder_(std::move(dataFolder)) {}

    void bytes(const std::string& path, std::span<const std::byte> data);
    void text(const std::string& path, std::string_view text);
    void mesh(const std::string& path, const MeshData& mesh);
    // The top row first. Pictures are .png, and once more in the form that the game reads in no time, five times as large;
    // photos are .jpg.
    void image(const std::string& path, int width, int height, std::span<const std::uint8_t> rgba);
    void photo(const std::string& path, int width, int height, std::span<const std::uint8_t> rgba);
    void sound(const std::string& path, std::span<const float> samples, int rate, int channels = 1); // .ogg or .wav

    // A further file below data/ that this bake reads; a change to it bakes the description again.
    std::filesystem::path dependsOn(const std::string& path);
    const std::filesystem::path& dataFolder() const { return dataFolder_; }

    const std::map<std::string, std::vector<std::byte>>& files() const { return files_; }
    const std::vector<std::string>& dependencies() const { return dependencies_; }

private:
    std::filesystem::path dataFolder_;
    std::map<std::string, std::vector<std::byte>> files_;
    std::vector<std::string> dependencies_;
};

struct BakeKind {
    std::string name;                                          // for messages: "car"
    std::string folder;                                        // below data/, searched with its sub-folders: "Cars"
    std::string extension;                                     // ".json"
    std::function<void(const Description&, BakeOutput&)> bake; // called from several threads at once, for different files
    // Beginnings of the paths of the source files that make the result ("cars/", "pictures/Grain"). A change in them bakes the
    // kind again; without any, a change anywhere in the builder does.
    std::vector<std::string> sources = {};
    // Parts of the paths of what menus show before anybody has the thing itself: it stays in the game when the rest goes into a
    // bundle.
    std::vector<std::string> inMenus = {};
};

std::vector<BakeKind> bakeKinds(); // all kinds of the game, in BakeKinds.cpp

struct BakeResult {
    int baked = 0, unchanged = 0, removed = 0; // descriptions
    std::vector<std::string> errors;           // "file:line: field: message"
    bool packWritten = false;
};

struct BakeSettings {
    std::filesystem::path dataFolder, bakedFolder, packFile;
    std::string builderVersion;             // part of every content hash
    std::filesystem::path toolsFolder = {}; // the builder's own source files, for BakeKind::sources
    std::filesystem::path cacheFolder = {}; // results kept for other builds of the same user; "" none
    bool verbose = false;
};

BakeResult bakeAll(const BakeSettings& settings, const std::vector<BakeKind>& kinds);
std::string contentHash(std::span<const std::byte> data); // 16 hexadecimal digits
