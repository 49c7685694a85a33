#pragma once
// A text description (JSON, comments allowed) that remembers where everything stands.
// Every fault is thrown as DescriptionError: "data/Cars/Golf.json:12: wheelbase: must be a number".

#include <filesystem>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Maths.h"

struct DataNode;

struct DescriptionError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Description {
public:
    static Description read(const std::filesystem::path& file, std::string shownName = "");
    static Description parse(std::string_view text, const std::string& shownName);

    const std::string& file() const;                  // as shown in errors
    const std::string& name() const { return name_; } // file name without folder and extension
    int line() const;

    bool has(std::string_view key) const;

    // Without a fallback a missing field is a fault. Ranges are inclusive.
    float number(std::string_view key) const;
    float number(std::string_view key, float fallback) const;
    float numberIn(std::string_view key, float lowest, float highest) const;
    float numberIn(std::string_view key, float lowest, float highest, float fallback) const;
    int integer(std::string_view key) const;
    int integer(std::string_view key, int fallback) const;
    bool flag(std::string_view key, bool fallback = false) const;
    std::string text(std::string_view key) const;
    std::string text(std::string_view key, const std::string& fallback) const;
    std::size_t choice(std::string_view key, const std::vector<std::string>& names) const; // position in `names`
    Vec2 vec2(std::string_view key) const;
    Vec2 vec2(std::string_view key, Vec2 fallback) const;
    Vec3 vec3(std::string_view key) const;
    Vec3 vec3(std::string_view key, Vec3 fallback) const;
    Color color(std::string_view key) const; // "#rrggbb", "#rrggbbaa" or [r, g, b(, a)] in 0..1
    Color color(std::string_view key, Color fallback) const;
    std::vector<float> numbers(std::string_view key) const;                  // a list, or one number; empty when missing
    std::vector<std::vector<float>> rows(std::string_view key) const;        // list of lists of numbers; empty when missing
    std::vector<Vec2> points(std::string_view key, std::size_t least) const; // list of pairs
    std::vector<std::string> texts(std::string_view key) const;              // empty when missing
    Description part(std::string_view key) const;                            // nested object
    std::vector<Description> list(std::string_view key) const;               // list of objects; empty when missing
    const std::vector<std::string>& keys() const;                            // of all fields, in order of the file
    std::vector<std::pair<std::string, Description>> members() const;        // nested objects in order of the file

    [[noreturn]] void fail(std::string_view key, const std::string& message) const;
    void checkAllRead() const; // a field that nobody asked for is misspelt: fails

private:
    struct Node;
    struct Source;
    static Node take(DataNode& from);
    const Node* find(std::string_view key) const;
    const Node& require(std::string_view key) const;
    [[noreturn]] void failAt(const Node& node, const std::string& message) const;
    Description child(const Node& node, const std::string& path) const;
    std::vector<float> floats(const Node& node, std::size_t lowest, std::size_t highest) const;

    std::shared_ptr<const Source> source_;
    const Node* node_ = nullptr;
    std::string name_;
};
