// Players' runs, the server's pictures and the content that the game can load later.

#include "backend/Answers.h"

#include <algorithm>
#include <limits>

#include <fcntl.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace backend {
namespace {

constexpr std::uintmax_t kReserve = 32 << 20; // bytes of the disk: claiming and forgetting take room, too

// Whole or not at all, also when the server is killed or the disk is full.
bool write(const fs::path& path, const std::string& bytes) {
    const fs::path half = path.parent_path() / (".half-" + path.filename().string());
    const int file = ::open(half.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC | O_NOFOLLOW, 0600);
    if (file < 0) return false;
    std::size_t done = 0;
    while (done < bytes.size()) {
        const ssize_t more = ::write(file, bytes.data() + done, bytes.size() - done);
        if (more <= 0) break;
        done += static_cast<std::size_t>(more);
    }
    const bool synced = fdatasync(file) == 0;
    const bool whole = close(file) == 0 && synced && done == bytes.size();
    std::error_code error;
    if (whole) fs::rename(half, path, error);
    if (whole && !error) return true;
    fs::remove(half, error);
    return false;
}

} // namespace

// More than there can be where the system does not tell, as of some that are in memory, and at home: there are no guests, and the
// player may use the last of his disk.
std::uintmax_t Answers::freeOnDisk() const {
    if (!options_.open) return std::numeric_limits<std::uintmax_t>::max();
    std::error_code unknown;
    const fs::space_info disk = fs::space(options_.records, unknown);
    std::uintmax_t free = unknown || disk.capacity == 0 ? std::numeric_limits<std::uintmax_t>::max() : disk.available;
    if (options_.free) free = options_.free();
    if (free <= kReserve) log("the disk is full");
    return free - std::min(free, kReserve);
}

// What a kill in the middle of an upload left, and the runs of records that were put aside.
void Answers::removeStrayFiles() {
    std::error_code ignored;
    for (const fs::directory_entry& file : fs::directory_iterator(options_.records / "files", ignored))
        if (records_.ownerOf(file.path().filename()).empty()) fs::remove(file, ignored);
}

void Answers::removeFiles(const std::vector<std::string>& names) {
    std::error_code ignored;
    for (const std::string& name : names) fs::remove(options_.records / "files" / name, ignored);
}

Reply Answers::upload(const Call& call) {
    const std::string& name = call["file_name"];
    const std::optional<std::string>& bytes = call.http->file;
    if (!isOwner(call) || !bytes || !isFileName(name) || !name.starts_with(caller())) return status(0);
    const auto gaveWay = records_.addFile(name, caller(), std::ssize(*bytes), untilOf(call), freeOnDisk());
    if (!gaveWay) return status(0);
    removeFiles(*gaveWay);
    if (!write(options_.records / "files" / name, *bytes)) return status(0);
    return data(baseOf(*call.http) + "/files/" + name);
}

Reply Answers::fileUrl(const Call& call) {
    const std::string& name = call["file_name"];
    if (!isFileName(name) || !fs::exists(options_.records / "files" / name)) return status(0);
    return data(baseOf(*call.http) + "/files/" + name);
}

Reply Answers::fileSize(const Call& call) {
    const std::string& url = call["url"];
    const std::size_t at = url.find("/files/");
    const std::string name = at == url.npos ? "" : url.substr(at + 7);
    std::error_code error;
    const auto size = isFileName(name) ? fs::file_size(options_.records / "files" / name, error) : 0;
    return size == 0 || error ? status(0) : data(size);
}

// "/files/NAME", "/pictures/NAME" and "/APP/VERSION/NAME".
std::optional<Reply> Answers::file(const Request& request) const {
    const std::string& path = request.path;
    const std::size_t end = path.rfind('/');
    if (request.method == "POST" || end == path.npos || end == 0) return {};
    const std::string folder = path.substr(1, end - 1), name = path.substr(end + 1);
    fs::path place;
    if (folder == "files")
        place = options_.records / "files";
    else if (folder == "pictures" && !options_.data.empty())
        place = options_.data / "Pictures";
    else if (folder.starts_with(options_.appId + '/') && isFileName(folder.substr(options_.appId.size() + 1)) &&
             !options_.bundles.empty())
        place = options_.bundles / folder.substr(options_.appId.size() + 1);
    else
        return {};
    if (!isFileName(name)) return Reply{.code = 404};
    return Reply{.type = name.ends_with(".png") ? "image/png" : "application/octet-stream", .file = place / name};
}

} // namespace backend
