#pragma once
// Files that the game loads by path, without extension: first from the last mounted source, then from those before it.

#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/Task.h"

class SceneObject;
struct DataNode;

// Bytes of one file; `keep` holds the memory they lie in.
struct ResourceBytes {
    std::span<const std::byte> bytes;
    std::shared_ptr<const void> keep;
    std::string file; // for messages
    std::string_view text() const { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }
};

class ResourceSource {
public:
    virtual ~ResourceSource() = default;
    virtual std::optional<ResourceBytes> read(const std::string& pathWithExtension) = 0;
    virtual std::vector<std::string> list(const std::string& folder) = 0; // paths with extension, sorted
    virtual void forgetRead() {}                                          // what can be read again needs no memory
};

// A file that is read while the game runs on.
struct ResourceLoad : AsyncOperation {
    std::optional<ResourceBytes> bytes; // once done; none when absent
};

class Resources {
public:
    static void mount(std::shared_ptr<ResourceSource> source);
    static void mountFolder(const std::string& folder);
    static void mountPack(const std::string& file); // throws std::runtime_error when missing or damaged

    // Null when absent or when the path leaves the root. `path` with extension: "Data/Tips.json".
    static std::optional<ResourceBytes> read(const std::string& pathWithExtension);
    static std::vector<std::string> list(const std::string& folder);
    static std::shared_ptr<ResourceLoad>
    readAsync(const std::string& pathWithExtension); // done in the next frame at the earliest

    // A resource class T offers `static std::shared_ptr<T> T::load(const std::string& path)`: null when absent.
    // Loaded once and shared; a missing one is reported once. Never throws for a missing file, DataError for a broken one.
    template <typename T> static std::shared_ptr<T> load(const std::string& path) {
        return std::static_pointer_cast<T>(
            loadShared(typeid(T), path, [](const std::string& p) -> std::shared_ptr<void> { return T::load(p); }));
    }
    static void release(const std::string& path); // forgets it: the next load() reads it anew; who holds it keeps it
    static void releaseUnused();                  // forgets what nobody holds

    // A template: an object tree that never comes to life itself; clone() it. Null when absent.
    static SceneObject* loadTemplate(const std::string& path);
    static std::optional<DataNode> loadData(const std::string& path); // path + ".json"

private:
    static std::shared_ptr<void> loadShared(const std::type_info& type, const std::string& path,
                                            std::shared_ptr<void> (*load)(const std::string&));
};
