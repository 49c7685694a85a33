/*
 * Turns descriptions below the data folder into baked files and a pack, and redoes a description
 * when its hash no longer fits or one of its files is gone. bakeAll collects the jobs, lets
 * several threads work them off, then tidies up and packs on its own thread. A job is compared
 * with state.json first, then looked up in BakeCache, and only then does its kind's function fill
 * a BakeOutput. The threads share the result and the new state under one mutex. A failed job keeps
 * its entry from the last run, and any error holds back the pack.
 */
#include "Baker.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <iostream>
#include <mutex>
#include <set>
#include <thread>

#include <unistd.h>

#include <nlohmann/json.hpp>
#include <sndfile.h>
#include <turbojpeg.h>

#include "Bundles.h"
#include "engine/graphics/PictureData.h"
#include "engine/graphics/Png.h"
#include "engine/io/Pack.h"

namespace fs = std::filesystem;
using nlohmann::json;

namespace {

constexpr const char* kBundles = "Bundles.json";

std::vector<std::byte> readFile(const fs::path& file) {
    // Opened at the end, so that tellg gives the size before the first byte is read.
    std::ifstream in(file, std::ios::binary | std::ios::ate);
    if (!in) throw std::runtime_error("cannot read " + file.string());
    std::vector<std::byte> bytes(static_cast<std::size_t>(in.tellg()));
    in.seekg(0);
    in.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    return bytes;
}

void writeFile(const fs::path& file, std::span<const std::byte> bytes) {
    fs::create_directories(file.parent_path());
    std::ofstream out(file, std::ios::binary | std::ios::trunc);
    out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    // Closed before the check, because a full disk may show only when the last buffer is flushed.
    out.close();
    if (!out) throw std::runtime_error("cannot write " + file.string());
}

// A missing file has a value too, so a dependency that appears or vanishes changes the hash.
// "absent" cannot be mistaken for 16 hexadecimal digits.
std::string hashOfFile(const fs::path& file) { return fs::exists(file) ? contentHash(readFile(file)) : "absent"; }

// libsndfile writes into memory through these.
struct SoundMemory {
    std::vector<std::byte> bytes;
    // May lie beyond the end after a seek: reading there gives 0 bytes, and writing fills the gap
    // with zeros.
    std::size_t at = 0;

    // These lambdas capture nothing, as C function pointers cannot carry state; the object comes
    // back through the `void*` that sf_open_virtual was given.
    static SF_VIRTUAL_IO calls() {
        SF_VIRTUAL_IO io{};
        io.get_filelen = [](void* self) -> sf_count_t { return static_cast<sf_count_t>(me(self).bytes.size()); };
        io.seek = [](sf_count_t offset, int whence, void* self) -> sf_count_t {
            SoundMemory& m = me(self);
            auto base = whence == SEEK_SET ? 0 : static_cast<sf_count_t>(whence == SEEK_CUR ? m.at : m.bytes.size());
            m.at = static_cast<std::size_t>(std::max<sf_count_t>(0, base + offset));
            return static_cast<sf_count_t>(m.at);
        };
        io.read = [](void* to, sf_count_t count, void* self) -> sf_count_t {
            SoundMemory& m = me(self);
            // The comparison comes before the subtraction, which would wrap round to a huge number
            // with `at` beyond the end.
            std::size_t size = m.at < m.bytes.size() ? std::min(static_cast<std::size_t>(count), m.bytes.size() - m.at) : 0;
            if (size) std::memcpy(to, m.bytes.data() + m.at, size);
            m.at += size;
            return static_cast<sf_count_t>(size);
        };
        io.write = [](const void* from, sf_count_t count, void* self) -> sf_count_t {
            SoundMemory& m = me(self);
            auto size = static_cast<std::size_t>(count);
            // Grows by what is lacking and otherwise overwrites, since the library may go back to
            // complete a header. With 100 bytes and `at` 96, writing 8 makes 104.
            if (m.at + size > m.bytes.size()) m.bytes.resize(m.at + size);
            if (size) std::memcpy(m.bytes.data() + m.at, from, size);
            m.at += size;
            return count;
        };
        io.tell = [](void* self) -> sf_count_t { return static_cast<sf_count_t>(me(self).at); };
        return io;
    }
    static SoundMemory& me(void* self) { return *static_cast<SoundMemory*>(self); }
};

struct Job {
    // Points into the vector given to bakeAll, which must stay unchanged while jobs exist.
    const BakeKind* kind;
    std::string source; // below data/
};

// Part of the content hash of all descriptions of a kind.
std::string versionOf(const BakeKind& kind, const BakeSettings& settings) {
    // Without the source files to look at, or for a kind that names none, the version of the whole
    // builder decides.
    if (settings.toolsFolder.empty() || kind.sources.empty()) return settings.builderVersion;
    // A set, because the order in which a directory lists its files is not fixed and the hashes
    // below are joined in order.
    std::set<fs::path> files;
    for (const auto& entry : fs::recursive_directory_iterator(settings.toolsFolder)) {
        if (!entry.is_regular_file()) continue;
        const std::string name = entry.path().lexically_relative(settings.toolsFolder).generic_string();
        auto belongs = [&](const std::string& beginning) { return name.starts_with(beginning); };
        // The shared files count for all kinds: "Baker" fits Baker.cpp and Baker.h, whatever the
        // kind names itself.
        if (belongs("Baker") || belongs("Description") || std::any_of(kind.sources.begin(), kind.sources.end(), belongs))
            files.insert(entry.path());
    }
    files.insert(settings.toolsFolder / "../src/engine/graphics/MeshData.cpp"); // the form of all meshes
    std::string all;
    for (const fs::path& file : files) all += hashOfFile(file);
    return contentHash(std::as_bytes(std::span(all)));
}

// Results of earlier bakes, of any build: one pack for each content hash, and beside it what a description depended on.
class BakeCache {
public:
    explicit BakeCache(fs::path folder) : folder_(std::move(folder)) {}

    // `sourceHash` is the job's hash without dependencies, the one thing known before a bake. No
    // file, or one that does not parse to a list, gives an empty list.
    std::vector<std::string> dependencies(const std::string& sourceHash) const {
        std::ifstream in(folder_ / (sourceHash + ".json"));
        json list = folder_.empty() || !in ? json() : json::parse(in, nullptr, false);
        return list.is_array() ? list.get<std::vector<std::string>>() : std::vector<std::string>();
    }
    bool take(const std::string& hash, BakeOutput& output) const {
        fs::path file = folder_ / (hash + ".pack");
        if (folder_.empty() || !fs::exists(file)) return false;
        try {
            Pack pack(file);
            for (const std::string& name : pack.names()) output.bytes(name, pack.find(name));
            // Makes the age count from the last use, so forgetOld spares what is still needed.
            fs::last_write_time(file, fs::file_time_type::clock::now());
            return true;
        } catch (const std::exception&) {
            return false; // damaged: baked again and written anew
        }
    }
    void keep(const std::string& sourceHash, const std::string& hash, const BakeOutput& output) const try {
        if (folder_.empty()) return;
        fs::create_directories(folder_);
        std::string list = json(output.dependencies()).dump();
        // Two files, found one after the other: the list by the source's hash, then the pack by
        // the hash that includes the listed files. If the second write fails, take finds no pack
        // and the description is baked.
        writeWhole(folder_ / (sourceHash + ".json"),
                   [&](const fs::path& file) { writeFile(file, std::as_bytes(std::span(list))); });
        writeWhole(folder_ / (hash + ".pack"), [&](const fs::path& file) { Pack::write(file, output.files()); });
    } catch (const std::exception&) { // a full disk costs time later, nothing else
    }
    // Drops what was neither written nor taken for 14 days. Errors are swallowed, and a cache
    // without a folder gives an empty loop.
    void forgetOld() const {
        std::error_code ignored;
        auto oldest = fs::file_time_type::clock::now() - std::chrono::hours(24 * 14);
        for (const auto& entry : fs::directory_iterator(folder_, ignored))
            if (entry.last_write_time(ignored) < oldest) fs::remove(entry.path(), ignored);
    }

private:
    // Others may read at the same time.
    template <typename Write> static void writeWhole(const fs::path& file, Write write) {
        // The process number keeps two builders from writing into the same fresh file. The rename
        // within one folder then replaces the old file in one step, so a reader meets either the
        // old or the new one, whole.
        fs::path fresh = file.string() + "." + std::to_string(getpid());
        write(fresh);
        fs::rename(fresh, file);
    }
    fs::path folder_;
};

} // namespace

std::string contentHash(std::span<const std::byte> data) {
    // The size goes in at the start because the last word is filled up with zeros: "abc" with and
    // without a zero byte behind it would otherwise hash alike.
    std::uint64_t hash = 0x9E3779B97F4A7C15ull ^ data.size();
    auto mix = [&](std::uint64_t word) {
        // Multiplying carries changes towards the high bits, and the shift brings them back down
        // for the next word.
        hash = (hash ^ word) * 0xFF51AFD7ED558CCDull;
        hash ^= hash >> 32;
    };
    std::size_t i = 0;
    for (; i + 8 <= data.size(); i += 8) {
        std::uint64_t word;
        std::memcpy(&word, data.data() + i, 8);
        mix(word);
    }
    // The 0 to 7 bytes left over: 20 bytes make two whole words and a rest of 4. Sizes that divide
    // by 8 mix in a plain zero.
    std::uint64_t rest = 0;
    if (i < data.size()) std::memcpy(&rest, data.data() + i, data.size() - i);
    mix(rest);
    mix(0);
    // 16 digits and the closing zero.
    char text[17];
    std::snprintf(text, sizeof text, "%016llx", static_cast<unsigned long long>(hash));
    return text;
}

void BakeOutput::bytes(const std::string& path, std::span<const std::byte> data) {
    // The data is copied, so callers may free theirs at once. A second write to a path throws
    // instead of replacing the first.
    if (!files_.emplace(path, std::vector<std::byte>(data.begin(), data.end())).second)
        throw std::runtime_error("writes " + path + " twice");
}

void BakeOutput::text(const std::string& path, std::string_view text) { bytes(path, std::as_bytes(std::span(text))); }

void BakeOutput::mesh(const std::string& path, const MeshData& mesh) { bytes(path, mesh.encode()); }

void BakeOutput::image(const std::string& path, int width, int height, std::span<const std::uint8_t> rgba) {
    // Checked before anything else, as the copying of rows below relies on it: 2 x 2 pixels need
    // 16 bytes.
    if (rgba.size() != static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4)
        throw std::runtime_error(path + ": picture data does not fit its size");
    const std::vector<std::byte> png = encodePng(width, height, rgba);
    if (png.empty()) throw std::runtime_error(path + ": picture cannot be encoded");
    bytes(path, png);

    PictureData picture{width, height, {}, {}};
    const std::size_t row = static_cast<std::size_t>(width) * 4;
    // Rows go in from the last to the first, so `pixels` starts with the lower edge. The test
    // comes before the decrement, which lets an unsigned `y` run from height - 1 down to 0 and
    // stop.
    for (std::size_t y = static_cast<std::size_t>(height); y-- > 0;) // files start with the upper edge
        picture.pixels.insert(picture.pixels.end(), rgba.begin() + static_cast<std::ptrdiff_t>(y * row),
                              rgba.begin() + static_cast<std::ptrdiff_t>((y + 1) * row));
    picture.makeMipmaps();
    // Swaps the extension: "Pictures/a.png" is stored a second time as "Pictures/a.pic".
    bytes(path.substr(0, path.rfind('.')) + ".pic", picture.encode());
}

void BakeOutput::photo(const std::string& path, int width, int height, std::span<const std::uint8_t> rgba) {
    unsigned char* jpeg = nullptr;
    unsigned long size = 0;
    const tjhandle writer = tjInitCompress();
    // The 0 after the width means rows without gaps. TJSAMP_444 keeps colour at full resolution,
    // 92 is the quality, and alpha is lost since JPEG has none. With `jpeg` null the library
    // allocates the buffer, hence tjFree.
    const bool written = tjCompress2(writer, rgba.data(), width, 0, height, TJPF_RGBA, &jpeg, &size, TJSAMP_444, 92, 0) == 0;
    if (written) bytes(path, std::as_bytes(std::span(jpeg, size)));
    tjFree(jpeg);
    tjDestroy(writer);
    // Thrown after the buffer and the compressor are given back.
    if (!written) throw std::runtime_error(path + ": photo cannot be encoded");
}

namespace {
// The library numbers each Ogg stream by chance; a fixed number keeps equal sounds equal as files.
void fixSerialNumber(std::vector<std::byte>& ogg) {
    for (std::size_t page = 0; page + 27 <= ogg.size();) { // "OggS", ..., 14: serial number, 22: checksum, 26: segments
        const std::size_t segments = std::to_integer<std::size_t>(ogg[page + 26]);
        std::size_t length = 27 + segments;
        // A page is its header, the table of segment sizes and the segments: sizes 255, 255 and 10
        // make 27 + 3 + 520 = 550 bytes, and the next page starts there.
        for (std::size_t i = 0; i < segments; ++i) length += std::to_integer<std::size_t>(ogg[page + 27 + i]);
        std::fill_n(ogg.begin() + static_cast<std::ptrdiff_t>(page + 14), 4, std::byte{1});
        // Ogg computes the checksum over the page with this field at zero, so it is cleared first,
        // and after the serial number has changed.
        std::fill_n(ogg.begin() + static_cast<std::ptrdiff_t>(page + 22), 4, std::byte{0});
        std::uint32_t check = 0;
        for (std::size_t i = page; i < page + length; ++i) {
            check ^= std::to_integer<std::uint32_t>(ogg[i]) << 24;
            // The Ogg checksum: a CRC with the highest bit first, starting from 0. It is stored
            // with the lowest byte first below.
            for (int bit = 0; bit < 8; ++bit) check = check << 1 ^ (check & 0x80000000u ? 0x04C11DB7u : 0);
        }
        for (std::size_t i = 0; i < 4; ++i) ogg[page + 22 + i] = static_cast<std::byte>(check >> (8 * i));
        page += length;
    }
}
} // namespace

void BakeOutput::sound(const std::string& path, std::span<const float> samples, int rate, int channels) {
    bool ogg = path.ends_with(".ogg");
    SF_INFO info{};
    info.samplerate = rate;
    info.channels = channels;
    info.format = ogg ? SF_FORMAT_OGG | SF_FORMAT_VORBIS : SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    SoundMemory memory;
    SF_VIRTUAL_IO calls = SoundMemory::calls();
    SNDFILE* file = sf_open_virtual(&calls, SFM_WRITE, &info, &memory);
    if (!file) throw std::runtime_error(path + ": " + sf_strerror(nullptr));
    // Samples beyond -1 to 1 are cut to the limit instead of wrapping round to the opposite sign.
    sf_command(file, SFC_SET_CLIPPING, nullptr, SF_TRUE);
    // The encoder's stack does not stand long writes.
    for (std::size_t at = 0; at < samples.size();) {
        // Counted in floats, and a multiple of the channels, so no frame is split: 10000 mono
        // samples go as 4096, 4096 and 1808.
        std::size_t count = std::min(samples.size() - at, static_cast<std::size_t>(4096 * channels));
        sf_write_float(file, samples.data() + at, static_cast<sf_count_t>(count));
        at += count;
    }
    // Closing writes what the encoder still holds and completes the header, so `memory` must live
    // until here and is read only afterwards.
    sf_close(file);
    if (ogg) fixSerialNumber(memory.bytes);
    bytes(path, memory.bytes);
}

fs::path BakeOutput::dependsOn(const std::string& path) {
    dependencies_.push_back(path);
    return dataFolder_ / path;
}

BakeResult bakeAll(const BakeSettings& settings, const std::vector<BakeKind>& kinds) {
    BakeResult result;
    std::vector<Job> jobs;
    std::set<std::string> sources;
    for (const BakeKind& kind : kinds) {
        fs::path folder = settings.dataFolder / kind.folder;
        if (!fs::is_directory(folder)) continue;
        for (const auto& entry : fs::recursive_directory_iterator(folder)) {
            if (!entry.is_regular_file() || entry.path().extension() != kind.extension) continue;
            std::string source = entry.path().lexically_relative(settings.dataFolder).generic_string();
            if (sources.insert(source).second) jobs.push_back({&kind, source});
        }
    }
    std::sort(jobs.begin(), jobs.end(), [](const Job& a, const Job& b) { return a.source < b.source; });

    // What the last run left behind: { source: { "hash", "dependencies": [], "files": [] } }
    fs::path stateFile = settings.bakedFolder / "state.json";
    json before = json::object();
    if (fs::exists(stateFile)) {
        std::ifstream in(stateFile);
        before = json::parse(in, nullptr, false);
        // Unreadable state counts as none: no description is found in it, so each goes on to the
        // cache or the bake.
        if (!before.is_object()) before = json::object();
    }
    // Comes before the threads, so a fault in the description of the bundles throws before
    // anything is baked.
    const Bundles bundles(settings.dataFolder / kBundles);
    std::map<const BakeKind*, std::string> versions;
    // Filled before the threads start; from then on they only read it and need no lock.
    for (const BakeKind& kind : kinds) versions[&kind] = versionOf(kind, settings);
    BakeCache cache(settings.cacheFolder);
    auto hashOf = [&](const Job& job, const std::vector<std::string>& dependencies) {
        // Joins the kind's version, the path and the contents of the source, then the contents of
        // the dependencies in their order. With an empty list it gives the name under which the
        // cache keeps that list.
        std::string all = versions.at(job.kind) + " " + job.source + " " + hashOfFile(settings.dataFolder / job.source);
        for (const std::string& path : dependencies) all += " " + hashOfFile(settings.dataFolder / path);
        return contentHash(std::as_bytes(std::span(all)));
    };

    json after = json::object();
    if (bundles.exist()) {
        // The file counts as a source without results: it is not reported as removed, and its hash
        // in the state shows the next run whether the grouping changed.
        sources.insert(kBundles);
        after[kBundles] = {
            {"hash", hashOfFile(settings.dataFolder / kBundles)}, {"dependencies", json::array()}, {"files", json::array()}};
    }
    // A missing entry reads as null, so the file appearing, vanishing or changing all count, while
    // absent both times does not.
    const bool regrouped = before.value(kBundles, json()) != after.value(kBundles, json());
    std::mutex mutex; // guards result, after and the messages
    std::atomic<std::size_t> next = 0;
    auto work = [&] {
        // The atomic step hands each index to one thread, and a thread ends when the indices run
        // out.
        for (std::size_t i; (i = next++) < jobs.size();) {
            const Job& job = jobs[i];
            std::string shown = "data/" + job.source;
            // The last good files stay, under a hash that fits nothing.
            auto keepOld = [&] {
                // Called with the mutex held, as it writes to `after`. Staying listed there saves
                // the files from the clean-up, and the empty hash makes the next run try again. A
                // description without an earlier entry gets none.
                if (auto known = before.find(job.source); known != before.end()) (after[job.source] = *known)["hash"] = "";
            };
            try {
                if (auto known = before.find(job.source); known != before.end()) {
                    bool same = known->at("hash") == hashOf(job, known->at("dependencies"));
                    // A baked file that somebody deleted also sends the description on to the
                    // cache or the bake.
                    for (const std::string& file : known->at("files").get<std::vector<std::string>>())
                        same = same && fs::exists(settings.bakedFolder / file);
                    if (same) {
                        std::lock_guard lock(mutex);
                        after[job.source] = *known;
                        ++result.unchanged;
                        continue;
                    }
                }
                BakeOutput output(settings.dataFolder);
                std::string sourceHash = hashOf(job, {});
                std::vector<std::string> dependencies = cache.dependencies(sourceHash);
                // The dependencies are known only after a bake, so the list from an earlier one
                // leads to the full hash. Without dependencies both hashes are the same.
                if (cache.take(hashOf(job, dependencies), output)) {
                    // The pack holds just the files; the dependencies have to be put back for the
                    // hash and the list in the new state.
                    for (const std::string& path : dependencies) output.dependsOn(path);
                } else {
                    Description description = Description::read(settings.dataFolder / job.source, shown);
                    job.kind->bake(description, output);
                    // Stands before keep and writeFile, so an error here leaves neither a cache
                    // entry nor a baked file.
                    description.checkAllRead();
                    cache.keep(sourceHash, hashOf(job, output.dependencies()), output);
                }
                json files = json::array();
                for (const auto& [path, bytes] : output.files()) {
                    writeFile(settings.bakedFolder / path, bytes);
                    files.push_back(path);
                }
                std::lock_guard lock(mutex);
                after[job.source] = {
                    {"hash", hashOf(job, output.dependencies())}, {"dependencies", output.dependencies()}, {"files", files}};
                // Results taken from the cache count as baked too, because the files in the baked
                // folder were written anew.
                ++result.baked;
                if (settings.verbose) std::cout << "baked " << job.kind->name << " " << shown << "\n";
            } catch (const DescriptionError& error) {
                std::lock_guard lock(mutex);
                result.errors.push_back(error.what());
                keepOld();
            } catch (const std::exception& error) {
                std::lock_guard lock(mutex);
                // Other exceptions do not know the description, so its path goes in front; a
                // DescriptionError is taken as it stands.
                result.errors.push_back(shown + ": " + error.what());
                keepOld();
            }
        }
    };
    std::vector<std::jthread> threads;
    // hardware_concurrency may answer 0, hence at least 1. Three jobs on eight cores start three
    // threads, and no jobs start none.
    std::size_t count = std::min<std::size_t>(jobs.size(), std::max(1u, std::thread::hardware_concurrency()));
    for (std::size_t i = 0; i < count; ++i) threads.emplace_back(work);
    // Destroying a jthread waits for it, so what follows has `result` and `after` to itself
    // without the lock.
    threads.clear();
    if (result.baked > 0) cache.forgetOld();
    // Threads finish in any order; sorting gives the same list of messages each time.
    std::sort(result.errors.begin(), result.errors.end());

    // Files that no description makes any more go. Two makers of one file would overwrite each other.
    std::map<std::string, std::string> makers;
    for (const auto& [source, entry] : after.items())
        for (const std::string& file : entry.at("files").get<std::vector<std::string>>())
            if (auto [other, fresh] = makers.emplace(file, source); !fresh)
                result.errors.push_back("data/" + source + ": makes " + file + " as data/" + other->second + " does");
    // Goes by the complete list of makers, so a file that moved from one description to another
    // stays.
    for (const auto& [source, entry] : before.items()) {
        if (!sources.contains(source)) ++result.removed;
        for (const std::string& file : entry.at("files").get<std::vector<std::string>>())
            if (!makers.contains(file)) fs::remove(settings.bakedFolder / file);
    }

    if (after != before) {
        fs::create_directories(settings.bakedFolder);
        std::ofstream(stateFile) << after.dump(1);
    }
    bool changed = result.baked > 0 || result.removed > 0 || regrouped || !fs::exists(settings.packFile);
    // With any error the last pack stays as it was. The failed description has an empty hash, so
    // once mended it counts as baked and the pack is written then.
    if (changed && result.errors.empty()) {
        auto isForMenus = [&](const std::string& file, const std::string& source) {
            // Finds a job for each file, since Bundles.json, the one source without a job, makes
            // no files.
            const auto job = std::ranges::find(jobs, source, &Job::source);
            return std::ranges::any_of(job->kind->inMenus, [&](const std::string& part) { return file.find(part) != file.npos; });
        };
        std::map<std::string, Bundles::Files> contents; // "": what the game has built in
        // "a.png" is left out if "a.pic" is made too, and stays if it stands alone. What menus
        // show goes to "" even when its description belongs to a bundle.
        for (const auto& [file, source] : makers)       // the game reads ".pic", people look at ".png"
            if (!file.ends_with(".png") || !makers.contains(file.substr(0, file.size() - 4) + ".pic"))
                contents[isForMenus(file, source) ? "" : bundles.homeOf(source)].emplace(file,
                                                                                         readFile(settings.bakedFolder / file));
        fs::create_directories(settings.packFile.parent_path());
        Pack::write(settings.packFile, contents[""]);
        if (bundles.exist()) bundles.write(settings.packFile.parent_path() / "bundles", contents);
        result.packWritten = true;
    }
    return result;
}
