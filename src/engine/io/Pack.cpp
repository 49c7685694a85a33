/*
 * Maps a pack file read-only and serves its resources as spans into that mapping, without copying
 * them. The constructor checks the header and each index entry against the file size before it
 * keeps a span, so lookups need no further checks. write() produces the same layout, and both
 * sides use aligned() to agree on where the blobs begin. The spans end with the Pack, whose
 * destructor removes the mapping.
 */
#include "engine/io/Pack.h"

#include <cerrno>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <stdexcept>

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <nlohmann/json.hpp>

namespace {

// File: magic, length of the index, index, blobs. Offsets in the index count from the first blob.
struct Header {
    char magic[8];
    std::uint64_t indexSize;
};
// Nine characters with the closing zero; only the first eight are written and compared.
constexpr char kMagic[9] = "RPACK001";
constexpr std::size_t kAlignment = 16;

// Rounds up to the next multiple of 16: 0 stays 0, 16 stays 16, 17 becomes 32.
std::size_t aligned(std::size_t size) { return (size + kAlignment - 1) / kAlignment * kAlignment; }

} // namespace

Pack::Pack(const std::filesystem::path& file) {
    auto fault = [&](const std::string& what) { return std::runtime_error("pack " + file.string() + ": " + what); };
    int handle = ::open(file.c_str(), O_RDONLY | O_CLOEXEC);
    if (handle < 0) throw fault(std::strerror(errno));
    struct stat info {};
    void* memory = MAP_FAILED;
    // The size check makes the header copy below stay inside the mapping, and also keeps an empty
    // file from mmap, which refuses length 0.
    if (::fstat(handle, &info) == 0 && info.st_size >= static_cast<off_t>(sizeof(Header)))
        memory = ::mmap(nullptr, static_cast<std::size_t>(info.st_size), PROT_READ, MAP_PRIVATE, handle, 0);
    ::close(handle);
    // The mapping stays valid after its descriptor is closed.
    if (memory == MAP_FAILED) throw fault("is too short or cannot be mapped");
    bytes_ = {static_cast<const std::byte*>(memory), static_cast<std::size_t>(info.st_size)};
    // A constructor that throws gets no destructor call, so both handlers below must unmap by
    // themselves.
    try {
        Header header;
        std::memcpy(&header, bytes_.data(), sizeof header);
        if (std::memcmp(header.magic, kMagic, sizeof header.magic) != 0) throw fault("is not a pack");
        if (header.indexSize > bytes_.size() - sizeof header) throw fault("ends too early");
        auto text = reinterpret_cast<const char*>(bytes_.data()) + sizeof header;
        auto index = nlohmann::json::parse(text, text + header.indexSize);
        // An index of 50 bytes ends at 66, so the blobs begin at 80. The minimum keeps subspan()
        // in range when the file ends before that boundary.
        std::size_t first = std::min(aligned(sizeof header + header.indexSize), bytes_.size());
        auto blobs = bytes_.subspan(first);
        for (const auto& [name, place] : index.items()) {
            std::size_t offset = place.at(0), size = place.at(1);
            // Compared in two steps because offset + size could wrap around and seem to fit.
            if (offset > blobs.size() || size > blobs.size() - offset) throw fault("ends before " + name);
            entries_.emplace(name, blobs.subspan(offset, size));
        }
    } catch (const nlohmann::json::exception& error) {
        ::munmap(memory, bytes_.size());
        throw fault(error.what());
    } catch (...) {
        ::munmap(memory, bytes_.size());
        throw;
    }
}

Pack::~Pack() { ::munmap(const_cast<std::byte*>(bytes_.data()), bytes_.size()); }

// A stored resource of 0 bytes gives an empty span as well; has() tells the two apart.
std::span<const std::byte> Pack::find(std::string_view name) const {
    auto found = entries_.find(name);
    return found == entries_.end() ? std::span<const std::byte>() : found->second;
}

std::vector<std::string> Pack::names(std::string_view prefix) const {
    std::vector<std::string> result;
    // The map is sorted, so names with the same prefix lie side by side and the walk can stop at
    // the first other one.
    for (auto it = entries_.lower_bound(prefix); it != entries_.end() && it->first.starts_with(prefix); ++it)
        result.push_back(it->first);
    return result;
}

// Spans already handed out stay valid: the pages are unmodified file contents, which the system
// loads again on the next access.
void Pack::forgetRead() const { ::madvise(const_cast<std::byte*>(bytes_.data()), bytes_.size(), MADV_DONTNEED); }

void Pack::write(const std::filesystem::path& file, const std::map<std::string, std::vector<std::byte>>& contents) {
    nlohmann::json index = nlohmann::json::object();
    std::size_t offset = 0;
    for (const auto& [name, bytes] : contents) {
        // Blobs of 5 and 20 bytes get the offsets 0 and 16. The blobs are written below in the
        // same map order, which these offsets depend on.
        index[name] = {offset, bytes.size()};
        offset += aligned(bytes.size());
    }
    std::string text = index.dump();
    Header header{};
    std::memcpy(header.magic, kMagic, sizeof header.magic);
    header.indexSize = text.size();

    // A running game may have the old pack mapped: write beside it, then replace it.
    std::filesystem::path fresh = file;
    fresh += ".new";
    std::ofstream out(fresh, std::ios::binary | std::ios::trunc);
    const char padding[kAlignment] = {};
    // `before` is what already stands since the last boundary: 16 for the index after the header,
    // 0 for a blob, which starts on one.
    auto put = [&](const void* data, std::size_t size, std::size_t before) {
        out.write(static_cast<const char*>(data), static_cast<std::streamsize>(size));
        out.write(padding, static_cast<std::streamsize>(aligned(before + size) - before - size));
    };
    out.write(reinterpret_cast<const char*>(&header), sizeof header);
    put(text.data(), text.size(), sizeof header);
    for (const auto& [name, bytes] : contents) put(bytes.data(), bytes.size(), 0);
    out.close();
    // Stream errors stick, so one check after close() covers each write and the final flush.
    // Throwing here leaves the old pack in place.
    if (!out) throw std::runtime_error("cannot write " + fresh.string());
    std::filesystem::rename(fresh, file);
}
