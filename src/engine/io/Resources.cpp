/*
 * Finds resources by path in the mounted sources, folders or packs, and keeps the loaded objects
 * for sharing. read() asks the sources from the last mounted to the first, so a later mount hides
 * the same path in an earlier one. Typed resources go through loadShared(), which remembers them
 * by type and path until they are released. readAsync() only queues a path; finishLoads() reads it
 * in the engine's input pass and reports back.
 */
#include "engine/io/Resources.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <typeindex>

#include "engine/DataNode.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/io/Pack.h"

namespace {

namespace fs = std::filesystem;

class FolderSource : public ResourceSource {
public:
    explicit FolderSource(std::string root) : root_(std::move(root)) {}

    std::optional<ResourceBytes> read(const std::string& path) override {
        std::string file = root_ + "/" + path;
        // Opened at the end so that tellg() gives the size; read() then goes back to the start.
        std::ifstream in(file, std::ios::binary | std::ios::ate);
        // On Linux a folder can be opened as a stream too, so it has to be ruled out by itself.
        if (!in || fs::is_directory(file)) return {};
        auto bytes = std::make_shared<std::vector<std::byte>>(static_cast<std::size_t>(in.tellg()));
        in.seekg(0);
        in.read(reinterpret_cast<char*>(bytes->data()), static_cast<std::streamsize>(bytes->size()));
        return ResourceBytes{*bytes, bytes, file};
    }

    std::vector<std::string> list(const std::string& folder) override {
        std::vector<std::string> found;
        std::error_code error;
        // With the error code, a folder that this root lacks gives an empty range instead of an
        // exception. Names are made relative to the root, the form that read() takes.
        for (const auto& entry : fs::recursive_directory_iterator(root_ + "/" + folder, error))
            if (entry.is_regular_file()) found.push_back(fs::relative(entry.path(), root_).generic_string());
        return found;
    }

private:
    std::string root_;
};

class PackSource : public ResourceSource {
public:
    explicit PackSource(const std::string& file) : file_(file), pack_(std::make_shared<Pack>(file)) {}

    std::optional<ResourceBytes> read(const std::string& path) override {
        // Asks has() first, because find() answers an absent name and an empty resource alike.
        if (!pack_->has(path)) return {};
        // The pack goes along with the span, whose bytes are valid only while the pack is mapped.
        return ResourceBytes{pack_->find(path), pack_, file_ + ":" + path};
    }
    // The slash keeps "Cars" from also matching "CarsOld/a.mesh".
    std::vector<std::string> list(const std::string& folder) override { return pack_->names(folder + "/"); }
    void forgetRead() override { pack_->forgetRead(); }

private:
    std::string file_;
    std::shared_ptr<Pack> pack_;
};

std::vector<std::shared_ptr<ResourceSource>>& sources() {
    static std::vector<std::shared_ptr<ResourceSource>> all;
    return all;
}

using Key = std::pair<std::type_index, std::string>;
std::map<Key, std::shared_ptr<void>>& loaded() {
    // Never deleted, so the resources still held here are not destroyed among the other statics at
    // program end.
    static auto* all = new std::map<Key, std::shared_ptr<void>>;
    return *all;
}

// Inside the root: relative, and no step upwards.
bool isConfined(const std::string& path) {
    if (path.empty() || path.front() == '/' || path.find('\\') != path.npos || path.find('\0') != path.npos) return false;
    // Compares whole parts: "a..b" passes, while "a/../b" is refused although it would stay
    // inside.
    for (const fs::path& part : fs::path(path))
        if (part == "..") return false;
    return true;
}

} // namespace

void Resources::mount(std::shared_ptr<ResourceSource> source) { sources().push_back(std::move(source)); }
void Resources::mountFolder(const std::string& folder) { mount(std::make_shared<FolderSource>(folder)); }
void Resources::mountPack(const std::string& file) { mount(std::make_shared<PackSource>(file)); }

std::optional<ResourceBytes> Resources::read(const std::string& path) {
    if (!isConfined(path)) return {};
    for (auto source = sources().rbegin(); source != sources().rend(); ++source)
        if (auto bytes = (*source)->read(path)) return bytes;
    return {};
}

namespace {
std::vector<std::pair<std::shared_ptr<ResourceLoad>, std::string>> loads; // with their paths

void finishLoads() {
    // The list is emptied before the loop, so a callback may call readAsync() without disturbing
    // the iteration; its request waits for the next pass.
    for (auto& [load, path] : std::exchange(loads, {})) {
        load->bytes = Resources::read(path);
        load->progress = 1;
        // Set before the callback, which therefore sees a finished load. A missing resource
        // finishes too, with empty bytes.
        load->done = true;
        if (load->completed) load->completed();
    }
}
// Registers finishLoads() during static initialisation; the variable exists only for that.
const bool finishing [[maybe_unused]] = (Engine::addToPass(Engine::Pass::Input, finishLoads), true);
} // namespace

std::shared_ptr<ResourceLoad> Resources::readAsync(const std::string& path) {
    // Nothing is read yet, so the caller can still set `completed`. The queue holds its own
    // reference, and the load runs even if the caller drops the result.
    return loads.emplace_back(std::make_shared<ResourceLoad>(), path).first;
}

std::vector<std::string> Resources::list(const std::string& folder) {
    std::set<std::string> all;
    if (isConfined(folder))
        for (const auto& source : sources())
            all.merge([&] {
                // The set sorts the names and leaves one of each when several sources have the
                // same path.
                auto found = source->list(folder);
                return std::set<std::string>(found.begin(), found.end());
            }());
    return {all.begin(), all.end()};
}

std::shared_ptr<void> Resources::loadShared(const std::type_info& type, const std::string& path,
                                            std::shared_ptr<void> (*load)(const std::string&)) {
    // The type is part of the key, so one path loaded as two types gives two separate entries.
    Key key(type, path);
    if (auto found = loaded().find(key); found != loaded().end()) return found->second;
    std::shared_ptr<void> resource = load(path);
    if (!resource) Log::warning("no resource '" + path + "'");
    // A failed load is stored as null as well: the warning comes once, and the loader is not asked
    // again until the entry is released. The entry is looked up only now because `load` may itself
    // add others.
    return loaded()[key] = resource;
}

void Resources::release(const std::string& path) {
    // Drops the path under each type. Whoever still holds the resource keeps it, while the next
    // loadShared() makes a new one.
    std::erase_if(loaded(), [&](const auto& entry) { return entry.first.second == path; });
}

// A count of 1 means that only this cache holds the resource, 0 that it is a remembered failure.
// Dropping a material can bring its pictures down to 1, so the sweep repeats until a round removes
// nothing.
void Resources::releaseUnused() {
    // Resources hold others: a material its pictures.
    while (std::erase_if(loaded(), [](const auto& entry) { return entry.second.use_count() <= 1; })) continue;
    for (const auto& source : sources()) source->forgetRead();
}

std::optional<DataNode> Resources::loadData(const std::string& path) {
    // The extension is added here, so "Cars/list" reads "Cars/list.json". The result is not
    // cached: each call reads and parses again.
    auto bytes = read(path + ".json");
    if (!bytes) return {};
    return DataNode::parseJson(bytes->text(), bytes->file);
}
