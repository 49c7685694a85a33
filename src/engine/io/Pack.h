#pragma once
// One file that holds many resources: an index (JSON) and their bytes. Mapped into memory, not read as a whole.

#include <cstddef>
#include <filesystem>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class Pack {
public:
    explicit Pack(const std::filesystem::path& file); // throws std::runtime_error when missing or damaged
    ~Pack();
    Pack(const Pack&) = delete;
    Pack& operator=(const Pack&) = delete;

    // Names are resource paths with extension: "Cars/Golf/body.mesh". The bytes live as long as the pack.
    bool has(std::string_view name) const { return entries_.find(name) != entries_.end(); }
    std::span<const std::byte> find(std::string_view name) const; // empty when absent
    std::vector<std::string> names(std::string_view prefix = "") const;
    void forgetRead() const; // gives the memory of what was read back; it is read again where needed

    static void write(const std::filesystem::path& file, const std::map<std::string, std::vector<std::byte>>& contents);

private:
    std::span<const std::byte> bytes_;
    std::map<std::string, std::span<const std::byte>, std::less<>> entries_;
};
