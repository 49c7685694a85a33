#include "engine/io/Files.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <unistd.h>

#include <fmt/format.h>

#include "engine/Log.h"

namespace fs = std::filesystem;

namespace {

bool failed(std::string_view what, const fs::path& path, std::string_view why) {
    Log::error(fmt::format("{} \"{}\": {}", what, path.string(), why));
    return false;
}

bool good(const std::error_code& error, std::string_view what, const fs::path& path) {
    return !error || failed(what, path, error.message());
}

std::FILE* openForWriting(const fs::path& path, const char* mode) {
    std::error_code ignored; // opening tells
    fs::create_directories(path.parent_path(), ignored);
    std::FILE* file = std::fopen(path.c_str(), mode);
    if (!file) failed("Cannot write", path, std::strerror(errno));
    return file;
}

bool writeAndClose(std::FILE* file, const fs::path& path, std::string_view bytes) {
    if (!file) return false;
    bool written = std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
    int error = errno;
    if (std::fclose(file) != 0 && written) written = false, error = errno;
    return written || failed("Cannot write", path, std::strerror(error));
}

Folder persistentFolder{[] {
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    return (data && *data ? fs::path(data) : fs::path(home ? home : ".") / ".local/share") / "racer";
}()};
Folder shippedFolder{"data"};

} // namespace

bool OpenFile::check(bool ok) const { return ok || failed("Cannot write", name_, std::strerror(errno)); }

std::int64_t OpenFile::length() const {
    if (!file_) return 0;
    std::fflush(file_.get());
    std::error_code error;
    auto length = fs::file_size(name_, error);
    return error ? 0 : static_cast<std::int64_t>(length);
}

bool OpenFile::seek(std::int64_t position) { return file_ && check(fseeko(file_.get(), position, SEEK_SET) == 0); }

bool OpenFile::write(std::string_view bytes) {
    return file_ && check(std::fwrite(bytes.data(), 1, bytes.size(), file_.get()) == bytes.size());
}

bool OpenFile::append(std::string_view bytes) { return file_ && check(fseeko(file_.get(), 0, SEEK_END) == 0) && write(bytes); }

bool OpenFile::truncate(std::int64_t length) {
    return file_ && check(std::fflush(file_.get()) == 0 && ftruncate(fileno(file_.get()), length) == 0);
}

bool OpenFile::close() {
    if (!file_) return true;
    bool good = !std::ferror(file_.get());
    return check(std::fclose(file_.release()) == 0) && good;
}

Folder::Folder(fs::path root) : root_(fs::absolute(root).lexically_normal()) {
    if (!root_.has_filename()) root_ = root_.parent_path(); // "saves/" and "saves" are one folder
}

bool Folder::contains(std::string_view path) const {
    if (path.empty() || path.find('\0') != std::string_view::npos) return false;
    fs::path full = (root_ / fs::path(path)).lexically_normal();
    return std::mismatch(root_.begin(), root_.end(), full.begin(), full.end()).first == root_.end();
}

std::optional<fs::path> Folder::resolve(std::string_view path) const {
    if (contains(path)) return (root_ / fs::path(path)).lexically_normal();
    failed("Refused a path that does not lie in", root_, fmt::format("\"{}\"", path));
    return std::nullopt;
}

bool Folder::exists(std::string_view path) const {
    std::error_code error;
    auto full = resolve(path);
    return full && fs::exists(*full, error);
}

bool Folder::isFolder(std::string_view path) const {
    std::error_code error;
    auto full = resolve(path);
    return full && fs::is_directory(*full, error);
}

std::int64_t Folder::length(std::string_view path) const {
    std::error_code error;
    auto full = resolve(path);
    if (!full || !fs::is_regular_file(*full, error)) return -1;
    auto length = fs::file_size(*full, error);
    return error ? -1 : static_cast<std::int64_t>(length);
}

std::optional<std::string> Folder::read(std::string_view path) const {
    std::int64_t length = this->length(path);
    if (length < 0) return std::nullopt;
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(resolve(path)->c_str(), "rb"), &std::fclose);
    std::string bytes(static_cast<std::size_t>(length), '\0');
    if (!file || std::fread(bytes.data(), 1, bytes.size(), file.get()) != bytes.size()) {
        failed("Cannot read", *resolve(path), std::strerror(errno));
        return std::nullopt;
    }
    return bytes;
}

std::vector<std::string> Folder::list(std::string_view path) const {
    std::vector<std::string> names;
    std::error_code error;
    if (auto full = resolve(path))
        for (fs::directory_iterator entry(*full, error), end; !error && entry != end; entry.increment(error))
            names.push_back(entry->path().filename().string());
    std::ranges::sort(names);
    return names;
}

bool Folder::write(std::string_view path, std::string_view bytes) {
    auto full = resolve(path);
    if (!full) return false;
    fs::path part = *full;
    part += ".part";
    bool written = writeAndClose(openForWriting(part, "wb"), part, bytes);
    std::error_code error, ignored;
    if (written) fs::rename(part, *full, error);
    if (!written || error) fs::remove(part, ignored);
    return written && good(error, "Cannot write", *full);
}

bool Folder::append(std::string_view path, std::string_view bytes) {
    auto full = resolve(path);
    return full && writeAndClose(openForWriting(*full, "ab"), *full, bytes);
}

bool Folder::appendLine(std::string_view path, std::string_view line) { return append(path, std::string(line) + '\n'); }

bool Folder::createFolder(std::string_view path) {
    auto full = resolve(path);
    std::error_code error;
    if (full) fs::create_directories(*full, error);
    return full && good(error, "Cannot create", *full);
}

bool Folder::remove(std::string_view path) {
    auto full = resolve(path);
    if (!full) return false;
    std::error_code error;
    auto count = fs::remove_all(*full, error);
    return good(error, "Cannot delete", *full) && count > 0;
}

bool Folder::rename(std::string_view from, std::string_view to) {
    auto source = resolve(from), target = resolve(to);
    if (!source || !target) return false;
    std::error_code error;
    fs::create_directories(target->parent_path(), error);
    fs::rename(*source, *target, error);
    return good(error, "Cannot rename", *source);
}

std::optional<OpenFile> Folder::open(std::string_view path) {
    auto full = resolve(path);
    if (!full) return std::nullopt;
    std::error_code error;
    std::FILE* file = openForWriting(*full, fs::exists(*full, error) ? "r+b" : "w+b");
    if (!file) return std::nullopt;
    return OpenFile(file, full->string());
}

namespace Files {
Folder& persistent() { return persistentFolder; }
const Folder& shipped() { return shippedFolder; }
void setPersistent(const fs::path& folder) { persistentFolder = Folder(folder); }
void setShipped(const fs::path& folder) { shippedFolder = Folder(folder); }
} // namespace Files

// Spare: nothing in the game calls these.

bool Folder::emptyFolder(std::string_view path) {
    auto full = resolve(path);
    if (!full) return false;
    std::error_code error;
    fs::remove_all(*full, error);
    return good(error, "Cannot empty", *full) && createFolder(path);
}
