/*
 * Turns JSON text into a tree of typed nodes and hands out light views on it, which check each
 * field as it is fetched. The tree sits in one Source that the views share, so a nested view or a
 * copy stays valid after the one it came from is gone. Fetching a field marks its node as read in
 * that shared tree, whichever view did it. The check for unknown fields relies on these marks and
 * therefore belongs after the last read. Faults found here carry the file and the line of the node
 * they concern.
 */
#include "Description.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <iterator>

#include "engine/DataNode.h"

struct Description::Node {
    enum class Kind { Null, Flag, Number, Text, List, Object };
    Kind kind = Kind::Null;
    int line = 1;
    double number = 0; // of a flag: 0 or 1
    std::string text;
    std::vector<std::string> keys; // of an object, beside `items`
    std::vector<Node> items;
    // Mutable, because views reach the tree as const and still have to mark it.
    mutable bool read = false; // somebody asked for it
};

// Views keep bare pointers into root, so it must not change once they exist; their shared_ptr
// keeps it alive.
struct Description::Source {
    std::string file;
    Node root;
};

namespace {

std::string inQuotes(const std::string& text) { return "\"" + text + "\""; }

} // namespace

// Copies the parser's tree node by node, depth first, and moves names and texts out of it, so
// `from` is used up afterwards.
Description::Node Description::take(DataNode& from) {
    Node node;
    node.line = from.line;
    if (from.kind == DataNode::Kind::Text) {
        // Bare words and quoted ones both arrive as Text and only `quoted` tells them apart:
        // "true" in quotes stays a text, bare true is a flag, and a bare word besides true and
        // false has to be a number.
        node.kind = from.quoted                                   ? Node::Kind::Text
                    : from.text == "true" || from.text == "false" ? Node::Kind::Flag
                                                                  : Node::Kind::Number;
        if (node.kind == Node::Kind::Flag)
            node.number = from.text == "true";
        else if (node.kind == Node::Kind::Number) {
            const char* end = from.text.data() + from.text.size();
            // The whole word must be used up: 12px stops at the p and is refused.
            if (std::from_chars(from.text.data(), end, node.number).ptr != end) from.fail("'" + from.text + "' is no number");
        }
        node.text = std::move(from.text);
    } else if (from.kind != DataNode::Kind::Null)
        node.kind = from.kind == DataNode::Kind::List ? Node::Kind::List : Node::Kind::Object;
    for (DataNode& item : from.items) {
        // Keys and items grow together, so keys[i] names items[i]. A list leaves keys empty, and
        // find() then meets nothing.
        if (node.kind == Node::Kind::Object) node.keys.push_back(std::move(item.name));
        node.items.push_back(take(item));
    }
    return node;
}

// A DataError from anywhere in the body leaves as a DescriptionError with the same text, so
// callers have one type to catch.
Description Description::parse(std::string_view text, const std::string& shownName) try {
    DataNode root = DataNode::parseJson(text, shownName);
    auto source = std::make_shared<Source>(Source{shownName, take(root)});
    Description result;
    result.node_ = &source->root;
    result.source_ = source;
    result.name_ = std::filesystem::path(shownName).stem().string();
    // failAt() takes the file name from source_, which must be set by now.
    if (source->root.kind != Node::Kind::Object) result.failAt(source->root, "must be an object { ... }");
    return result;
} catch (const DataError& error) {
    throw DescriptionError(error.what());
}

Description Description::read(const std::filesystem::path& file, std::string shownName) {
    if (shownName.empty()) shownName = file.generic_string();
    std::ifstream in(file, std::ios::binary);
    if (!in) throw DescriptionError(shownName + ": cannot be read");
    std::string text{std::istreambuf_iterator<char>(in), {}};
    return parse(text, shownName);
}

const std::string& Description::file() const { return source_->file; }
int Description::line() const { return node_->line; }

void Description::failAt(const Node& node, const std::string& message) const {
    throw DescriptionError(source_->file + ":" + std::to_string(node.line) + ": " + message);
}

void Description::fail(std::string_view key, const std::string& message) const {
    // A missing field has no line of its own, so the fault then points at the object around it.
    const Node* node = find(key);
    failAt(node ? *node : *node_, std::string(key) + ": " + message);
}

// Takes the first match. Were a key there twice, the second would stay unread and checkAllRead()
// would report it.
const Description::Node* Description::find(std::string_view key) const {
    for (std::size_t i = 0; i < node_->keys.size(); ++i) {
        if (node_->keys[i] != key) continue;
        node_->items[i].read = true;
        return &node_->items[i];
    }
    return nullptr;
}

const Description::Node& Description::require(std::string_view key) const {
    const Node* node = find(key);
    if (!node) failAt(*node_, std::string(key) + ": is missing");
    return *node;
}

// The copy keeps source and name, so a nested view still gives the name of the whole file; only
// node_ moves down.
Description Description::child(const Node& node, const std::string& path) const {
    Description result = *this;
    result.node_ = &node;
    if (node.kind != Node::Kind::Object) failAt(node, path + ": must be an object { ... }");
    return result;
}

// Asking is enough to mark the field as read, even if its value is never fetched.
bool Description::has(std::string_view key) const { return find(key) != nullptr; }

float Description::number(std::string_view key) const {
    const Node& node = require(key);
    if (node.kind != Node::Kind::Number) fail(key, "must be a number");
    return static_cast<float>(node.number);
}
// The fallback stands in only for a missing field; one of the wrong kind still fails. The other
// fallbacks work likewise.
float Description::number(std::string_view key, float fallback) const { return has(key) ? number(key) : fallback; }

float Description::numberIn(std::string_view key, float lowest, float highest) const {
    float value = number(key);
    // Written as a negation so that NaN, for which both comparisons are false, is refused too.
    if (!(value >= lowest && value <= highest)) {
        auto shown = [](float v) {
            // to_string writes six decimals: 2.500000 is shown as 2.5, and 3.000000 shrinks to
            // "3." and then to 3.
            std::string text = std::to_string(v);
            text.erase(text.find_last_not_of('0') + 1);
            if (text.back() == '.') text.pop_back();
            return text;
        };
        fail(key, "is " + shown(value) + ", must lie between " + shown(lowest) + " and " + shown(highest));
    }
    return value;
}
float Description::numberIn(std::string_view key, float lowest, float highest, float fallback) const {
    return has(key) ? numberIn(key, lowest, highest) : fallback;
}

int Description::integer(std::string_view key) const {
    const Node& node = require(key);
    // The bound of 2e9 lies below the largest 32-bit int, 2147483647, so the cast cannot overflow.
    // Infinity fails it too, and NaN differs from its own floor.
    if (node.kind != Node::Kind::Number || node.number != std::floor(node.number) || std::abs(node.number) > 2e9)
        fail(key, "must be a whole number");
    return static_cast<int>(node.number);
}
int Description::integer(std::string_view key, int fallback) const { return has(key) ? integer(key) : fallback; }

bool Description::flag(std::string_view key, bool fallback) const {
    const Node* node = find(key);
    if (node && node->kind != Node::Kind::Flag) fail(key, "must be true or false");
    return node ? node->number != 0 : fallback;
}

std::string Description::text(std::string_view key) const {
    const Node& node = require(key);
    if (node.kind != Node::Kind::Text) fail(key, "must be a text in quotes");
    return node.text;
}
std::string Description::text(std::string_view key, const std::string& fallback) const { return has(key) ? text(key) : fallback; }

std::size_t Description::choice(std::string_view key, const std::vector<std::string>& names) const {
    std::string value = text(key);
    auto found = std::find(names.begin(), names.end(), value);
    if (found != names.end()) return static_cast<std::size_t>(found - names.begin());
    std::string all;
    for (const std::string& name : names) all += (all.empty() ? "" : ", ") + inQuotes(name);
    fail(key, inQuotes(value) + " is not one of " + all);
}

std::vector<float> Description::floats(const Node& node, std::size_t lowest, std::size_t highest) const {
    std::vector<float> values;
    bool sound = node.kind == Node::Kind::List;
    for (const Node& item : node.items) {
        sound = sound && item.kind == Node::Kind::Number;
        values.push_back(static_cast<float>(item.number));
    }
    if (!sound) failAt(node, "must be a list of numbers");
    if (values.size() < lowest || values.size() > highest)
        failAt(node, "must have " + std::to_string(lowest) + (highest != lowest ? " to " + std::to_string(highest) : "") +
                         " numbers, has " + std::to_string(values.size()));
    return values;
}

namespace {
// Names the field in a fault that was found in its value.
template <typename F> auto named(const std::string& file, std::string_view key, F&& work) {
    try {
        return work();
    } catch (const DescriptionError& error) {
        std::string text = error.what();
        // The search starts behind the file name, so a ": " inside that is not taken for the end
        // of the line number. For the key size, "a.json:12: must be a list of numbers" becomes
        // "a.json:12: size: must be a list of numbers".
        auto afterLine = text.find(": ", file.size() + 1);
        throw DescriptionError(text.substr(0, afterLine + 2) + std::string(key) + ": " + text.substr(afterLine + 2));
    }
}
} // namespace

Vec2 Description::vec2(std::string_view key) const {
    auto v = named(file(), key, [&] { return floats(require(key), 2, 2); });
    return {v[0], v[1]};
}
Vec2 Description::vec2(std::string_view key, Vec2 fallback) const { return has(key) ? vec2(key) : fallback; }

Vec3 Description::vec3(std::string_view key) const {
    auto v = named(file(), key, [&] { return floats(require(key), 3, 3); });
    return {v[0], v[1], v[2]};
}
Vec3 Description::vec3(std::string_view key, Vec3 fallback) const { return has(key) ? vec3(key) : fallback; }

Color Description::color(std::string_view key) const {
    const Node& node = require(key);
    if (node.kind == Node::Kind::List) {
        auto v = named(file(), key, [&] { return floats(node, 3, 4); });
        return {v[0], v[1], v[2], v.size() > 3 ? v[3] : 1.0f};
    }
    // The text of a bare number is its digits and that of an object is empty; both fail the check
    // below, so the kind needs no test.
    const std::string& hex = node.text;
    bool sound = (hex.size() == 7 || hex.size() == 9) && hex[0] == '#' &&
                 hex.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string::npos;
    if (!sound) fail(key, "must be a colour like \"#ff8800\" or [1, 0.5, 0]");
    // In "#ff8800", channel 1 reads the two digits at position 3, 88, which is 136, and gives 136
    // / 255 = 0.53.
    auto channel = [&](std::size_t i) { return static_cast<float>(std::stoi(hex.substr(1 + 2 * i, 2), nullptr, 16)) / 255.0f; };
    return {channel(0), channel(1), channel(2), hex.size() > 7 ? channel(3) : 1.0f};
}
Color Description::color(std::string_view key, Color fallback) const { return has(key) ? color(key) : fallback; }

std::vector<float> Description::numbers(std::string_view key) const {
    const Node* node = find(key);
    if (!node) return {};
    if (node->kind == Node::Kind::Number) return {static_cast<float>(node->number)};
    return named(file(), key, [&] { return floats(*node, 0, SIZE_MAX); });
}

std::vector<std::vector<float>> Description::rows(std::string_view key) const {
    std::vector<std::vector<float>> result;
    const Node* node = find(key);
    if (!node) return result;
    if (node->kind != Node::Kind::List) fail(key, "must be a list of lists of numbers");
    for (const Node& item : node->items) result.push_back(named(file(), key, [&] { return floats(item, 0, SIZE_MAX); }));
    return result;
}

std::vector<Vec2> Description::points(std::string_view key, std::size_t least) const {
    std::vector<Vec2> result;
    for (const auto& row : rows(key)) {
        if (row.size() != 2) fail(key, "must be a list of pairs like [1.2, 0.5]");
        result.emplace_back(row[0], row[1]);
    }
    if (result.size() < least) fail(key, "needs at least " + std::to_string(least) + " points");
    return result;
}

std::vector<std::string> Description::texts(std::string_view key) const {
    std::vector<std::string> result;
    const Node* node = find(key);
    if (!node) return result;
    bool sound = node->kind == Node::Kind::List;
    for (const Node& item : node->items) {
        sound = sound && item.kind == Node::Kind::Text;
        result.push_back(item.text);
    }
    if (!sound) fail(key, "must be a list of texts");
    return result;
}

Description Description::part(std::string_view key) const { return child(require(key), std::string(key)); }

std::vector<Description> Description::list(std::string_view key) const {
    std::vector<Description> result;
    const Node* node = find(key);
    if (!node) return result;
    if (node->kind != Node::Kind::List) fail(key, "must be a list of objects");
    for (const Node& item : node->items) {
        item.read = true;
        result.push_back(child(item, std::string(key)));
    }
    return result;
}

const std::vector<std::string>& Description::keys() const { return node_->keys; }

std::vector<std::pair<std::string, Description>> Description::members() const {
    std::vector<std::pair<std::string, Description>> result;
    for (std::size_t i = 0; i < node_->keys.size(); ++i) {
        // Marked by hand, since this loop goes past find().
        node_->items[i].read = true;
        result.emplace_back(node_->keys[i], child(node_->items[i], node_->keys[i]));
    }
    return result;
}

// Walks down through the lists and objects below this node. Only fields of objects need a mark;
// items of a list are not tested themselves, but the fields of objects among them are.
void Description::checkAllRead() const {
    for (std::size_t i = 0; i < node_->items.size(); ++i) {
        const Node& item = node_->items[i];
        bool inObject = node_->kind == Node::Kind::Object;
        // Tested before going deeper, so an unknown object is reported by its own name and not by
        // its first field.
        if (inObject && !item.read) failAt(item, node_->keys[i] + ": no such field is known here");
        if (item.kind != Node::Kind::Object && item.kind != Node::Kind::List) continue;
        // A plain copy instead of child(), because child() refuses lists.
        Description below = *this;
        below.node_ = &item;
        below.checkAllRead();
    }
}
