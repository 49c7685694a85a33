#pragma once
// A bundle whose files the game can load, like those that are built in. It adds files and never replaces one.

#include <filesystem>
#include <memory>
#include <string>

class Pack;

class LoadedBundle {
public:
    // The same bundle again when it is open already; null, with a warning in the log, when it is damaged.
    static std::shared_ptr<LoadedBundle> open(const std::string& name, const std::filesystem::path& file);
    static void close(const std::string& name); // its files are gone; what was loaded stays with who holds it

    bool has(const std::string& resourcePath) const; // without extension

    explicit LoadedBundle(std::shared_ptr<const Pack> pack) : pack_(std::move(pack)) {}

private:
    std::shared_ptr<const Pack> pack_;
};
