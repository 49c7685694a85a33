/*
 * Turns the main bundle's manifest.json into a list of bundles and answers lookups on it. read
 * fills the list entry by entry: an entry that breaks a rule is logged and skipped, while an
 * exception on the way means no list at all. The manifest's order is kept, and it decides which
 * bundle a partial name finds and in which order withNeeds names what a bundle needs.
 */
#include "content/BundleList.h"

#include <algorithm>
#include <set>
#include <stdexcept>

#include "engine/Log.h"
#include "engine/io/Json.h"
#include "engine/io/Pack.h"

namespace {
constexpr int kLongest = 256 << 20; // bytes of one bundle
}

bool BundleList::isSafeName(std::string_view name) {
    // The cast to unsigned char matters where char is signed: without it the bytes of a non-ASCII
    // name would be negative and count as control characters.
    return !name.empty() && name.size() <= 200 && name != "." && name.find("..") == name.npos &&
           std::ranges::none_of(name, [](char c) { return c == '/' || c == '\\' || static_cast<unsigned char>(c) <= ' '; }) &&
           name.find_first_of("?#%") == name.npos && !name.ends_with(".tmp");
}

std::optional<BundleList> BundleList::read(const std::filesystem::path& mainBundle) {
    try {
        const Pack pack(mainBundle);
        const auto bytes = pack.find("manifest.json");
        const Json data = json::parseForeign({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
        const Json& all = json::member(data, "bundles");
        if (!all.is_array()) return {};
        BundleList list;
        for (const Json& one : all) {
            BundleEntry entry{json::getText(one, "name"), 0, json::getText(one, "sha256"), {}};
            const std::int64_t size = json::getInt64(one, "size");
            // The lookup sees the entries taken so far, so of two with the same name the first
            // stays.
            if (!isSafeName(entry.name) || list.find(entry.name) || size < shortest || size > kLongest ||
                entry.sha256.size() != 64) {
                Log::error("Content: an entry of the list is refused");
                continue;
            }
            // The limit of 256 MB above keeps the value within an int.
            entry.size = static_cast<int>(size);
            if (const Json& needs = json::member(one, "needs"); needs.is_array())
                for (const Json& needed : needs) entry.needs.push_back(json::textOf(needed));
            list.entries_.push_back(std::move(entry));
        }
        return list;
    } catch (const std::exception& fault) {
        Log::warning(std::string("Content: ") + fault.what());
        return {};
    }
}

const BundleEntry* BundleList::find(std::string_view fullName) const {
    const auto found = std::ranges::find(entries_, fullName, &BundleEntry::name);
    return found == entries_.end() ? nullptr : &*found;
}

const std::string* BundleList::fullName(std::string_view part) const {
    if (part.empty()) return nullptr;
    const auto found = std::ranges::find_if(entries_, [&](const BundleEntry& e) { return e.name.find(part) != e.name.npos; });
    return found == entries_.end() ? nullptr : &found->name;
}

std::vector<std::string> BundleList::withNeeds(const std::vector<std::string>& fullNames) const {
    std::vector<std::string> all;
    auto add = [&](const std::string& name) {
        if (!name.empty() && std::ranges::find(all, name) == all.end()) all.push_back(name);
    };
    for (const std::string& name : fullNames) {
        std::set<std::string> needed;
        // What is still to be looked into. A name enters it when needed did not have it yet, so
        // bundles that need one another do not loop. With A needing C, and C needing B and A, in a
        // list A, B, C: needed becomes A, B, C, and so does the result.
        std::vector<std::string> open = {name};
        while (!open.empty()) {
            const BundleEntry* entry = find(open.back());
            open.pop_back();
            if (!entry) continue;
            for (const std::string& next : entry->needs)
                if (needed.insert(next).second) open.push_back(next);
        }
        add(name);
        for (const BundleEntry& entry : entries_) // in the list's order
            if (needed.erase(entry.name)) add(entry.name);
        for (const std::string& missing : needed) add(missing); // fails when it is fetched
    }
    return all;
}
