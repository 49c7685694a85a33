#pragma once
// The two folders that the game reads and writes: the player's persistent one, and the read-only one shipped with the game.
// Nothing outside them can be reached: a path leads on from the folder, or is a full path that lies inside it.

#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// An open file that can be written in the middle. Closes itself. Every operation is false on a failure, which is logged.
class OpenFile {
public:
    std::int64_t length() const; // bytes, with all that was written
    bool seek(std::int64_t position);
    bool write(std::string_view bytes);  // at the position, which moves on
    bool append(std::string_view bytes); // at the end
    bool truncate(std::int64_t length);
    bool close(); // twice is harmless; false also when an earlier write did not reach the disk

private:
    friend class Folder;
    OpenFile(std::FILE* file, std::string name) : file_(file, &std::fclose), name_(std::move(name)) {}
    bool check(bool ok) const;
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file_;
    std::string name_;
};

// A constant folder can only be read.
class Folder {
public:
    explicit Folder(std::filesystem::path root);
    const std::filesystem::path& root() const { return root_; }
    bool contains(std::string_view path) const; // whether the path leads to somewhere inside
    // The full path; none, with an error in the log, when it would lead out of the folder.
    std::optional<std::filesystem::path> resolve(std::string_view path) const;

    bool exists(std::string_view path) const; // file or folder
    bool isFolder(std::string_view path) const;
    std::int64_t length(std::string_view path) const;                 // bytes, -1 when there is no such file
    std::optional<std::string> read(std::string_view path) const;     // text or bytes
    std::vector<std::string> list(std::string_view path = ".") const; // names of files and folders, sorted

    // False on a failure, which is logged. Missing folders on the way are created.
    bool write(std::string_view path, std::string_view bytes); // whole or not at all
    bool append(std::string_view path, std::string_view bytes);
    bool appendLine(std::string_view path, std::string_view line);
    bool createFolder(std::string_view path);
    bool remove(std::string_view path);                      // a file, or a folder with all it holds; false when there was none
    bool rename(std::string_view from, std::string_view to); // replaces a file at `to`
    std::optional<OpenFile> open(std::string_view path);     // keeps the content; creates a missing file; position 0

    // Spare: nothing in the game calls these.
    bool emptyFolder(std::string_view path); // creates it when missing

private:
    std::filesystem::path root_;
};

namespace Files {
Folder& persistent();    // at first $XDG_DATA_HOME/racer
const Folder& shipped(); // at first "data" below the working folder
void setPersistent(const std::filesystem::path& folder);
void setShipped(const std::filesystem::path& folder);
} // namespace Files
