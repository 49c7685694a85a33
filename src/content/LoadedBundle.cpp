/*
 * Makes the files of opened bundles readable through Resources. One source, Added, is mounted on
 * first use and holds the open bundles by name; open adds a bundle to it and close takes it out.
 * Both make Resources drop what it holds under the affected paths, so that the next lookup sees
 * the change.
 */
#include "content/LoadedBundle.h"

#include <map>
#include <set>
#include <stdexcept>

#include "engine/Log.h"
#include "engine/io/Pack.h"
#include "engine/io/Resources.h"

namespace {

// The files of all open bundles, as one source.
struct Added : ResourceSource {
    struct One {
        std::shared_ptr<const Pack> pack;
        std::shared_ptr<LoadedBundle> bundle;
        std::set<std::string> files; // those that the game did not have
    };
    std::map<std::string, One> bundles;

    std::optional<ResourceBytes> read(const std::string& path) override {
        // The pack goes along with the bytes, which keeps it alive for the reader after the bundle
        // is closed.
        for (const auto& [name, one] : bundles)
            if (one.files.contains(path)) return ResourceBytes{one.pack->find(path), one.pack, name + ":" + path};
        return {};
    }
    std::vector<std::string> list(const std::string& folder) override {
        // The slash keeps a folder "cars" from listing "carsOld/a.png" as well.
        std::vector<std::string> all;
        for (const auto& [name, one] : bundles)
            for (const std::string& file : one.files)
                if (file.starts_with(folder + "/")) all.push_back(file);
        return all;
    }

    static Added& get() {
        static const std::shared_ptr<Added> added = [] {
            auto made = std::make_shared<Added>();
            Resources::mount(made);
            return made;
        }();
        return *added;
    }
};

std::string withoutExtension(const std::string& file) { return file.substr(0, file.rfind('.')); }

// What was missed before, or held by a bundle that is gone, is looked for anew.
void forget(const std::set<std::string>& files) {
    // Released under both names, because a resource can be asked for with its extension or
    // without.
    for (const std::string& file : files) {
        Resources::release(file);
        Resources::release(withoutExtension(file));
    }
}

} // namespace

std::shared_ptr<LoadedBundle> LoadedBundle::open(const std::string& name, const std::filesystem::path& file) {
    Added& added = Added::get();
    if (const auto found = added.bundles.find(name); found != added.bundles.end()) return found->second.bundle;
    try {
        const auto pack = std::make_shared<const Pack>(file);
        Added::One one{pack, std::make_shared<LoadedBundle>(pack), {}};
        // The bundle is not in the map yet, so its own files cannot be found through it here.
        for (std::string& path : pack->names())
            if (!Resources::read(path)) one.files.insert(std::move(path));
        // Must come before the move below, which empties the set.
        forget(one.files);
        return added.bundles.emplace(name, std::move(one)).first->second.bundle;
    } catch (const std::exception& fault) {
        Log::warning(std::string("Content: ") + fault.what());
        return nullptr;
    }
}

void LoadedBundle::close(const std::string& name) {
    // The extracted node keeps the file names until the end of this call, while lookups no longer
    // find the bundle.
    auto gone = Added::get().bundles.extract(name);
    if (gone) forget(gone.mapped().files);
}

bool LoadedBundle::has(const std::string& resourcePath) const {
    // The start "car." also fits "car.low.png", which without its extension is "car.low" and not
    // "car"; hence the full comparison.
    for (const std::string& file : pack_->names(resourcePath + "."))
        if (withoutExtension(file) == resourcePath) return true;
    return false;
}
