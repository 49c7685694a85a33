/*
 * Fills C++ records from DataNode trees and keeps the register of component types.
 * Describe::read() looks up each member of a node by name, and the field found converts it with
 * the fields::read() overload for its type; copy() goes over the same fields to clone a record.
 * Conversions report bad input through the node, so the message carries file and line.
 * ComponentType::description() builds a type's Describe on first use.
 */
#include "engine/Describe.h"

#include <algorithm>
#include <charconv>
#include <map>

#include "engine/Text.h"
#include "engine/World.h"
#include "engine/ui/Theme.h"

const Describe::Field* Describe::findField(std::string_view name) const {
    // A derived class may describe a field anew: the last one counts.
    auto found = std::find_if(fields_.rbegin(), fields_.rend(), [&](const Field& f) { return f.name == name; });
    return found == fields_.rend() ? nullptr : &*found;
}

// Searched from the end like the fields, so a derived class replaces an operation by describing
// its name again.
const Describe::Handler* Describe::findHandler(std::string_view name) const {
    auto found = std::find_if(handlers_.rbegin(), handlers_.rend(), [&](const Handler& h) { return h.name == name; });
    return found == handlers_.rend() ? nullptr : &*found;
}

// Follows the order of the data. An error leaves the earlier fields already set, and fields that
// the data does not mention keep their values.
void Describe::read(void* record, const DataNode& node, const ReadContext& context,
                    std::initializer_list<std::string_view> skip) const {
    for (const DataNode& item : node.items) {
        if (std::find(skip.begin(), skip.end(), item.name) != skip.end()) continue;
        const Field* field = findField(item.name);
        if (!field) {
            std::string known;
            for (const Field& f : fields_) known += (known.empty() ? "" : ", ") + f.name;
            item.fail("unknown field '" + item.name + "'" + (node.name.empty() ? "" : " of " + node.name) + "; known: " + known);
        }
        field->read(record, item, context);
    }
}

void Describe::copy(void* to, const void* from, const CloneMap& clones) const {
    for (const Field& field : fields_) field.copy(to, from, clones);
}

namespace fields {
namespace {

// from_chars() takes no leading plus, so that is cut off first. The whole text must be used up:
// 1.5 read as int stops at the dot and is refused, as is a number too large for T.
template <typename T> T number(const DataNode& node, std::string_view text) {
    T value{};
    if (!text.empty() && text.front() == '+') text.remove_prefix(1);
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || node.kind != DataNode::Kind::Text)
        node.fail("'" + std::string(text) + "' of '" + node.name + "' is no " +
                  (std::is_integral_v<T> ? "whole number" : "number"));
    return value;
}

std::vector<std::string_view> words(std::string_view text) { // between blanks and commas
    constexpr std::string_view kBetween = " \t\r\n,";
    std::vector<std::string_view> found;
    // For "1, 2" start and end are 0 and 1, then 3 and 4. The pieces are views and must not
    // outlive the text.
    for (std::size_t start, end = 0; (start = text.find_first_not_of(kBetween, end)) != text.npos;) {
        end = std::min(text.find_first_of(kBetween, start), text.size());
        found.push_back(text.substr(start, end - start));
    }
    return found;
}

std::vector<float> numbers(const DataNode& node, std::size_t least, std::size_t most) {
    std::vector<float> out;
    if (node.kind == DataNode::Kind::List) {
        for (const DataNode& item : node.items) out.push_back(number<float>(item, item.text));
    } else {
        for (std::string_view word : words(node.text)) out.push_back(number<float>(node, word));
    }
    if (out.size() < least || out.size() > most) node.fail("'" + node.name + "' needs " + std::to_string(most) + " numbers");
    return out;
}

} // namespace

void read(bool& v, const DataNode& node, const ReadContext&) {
    if (node.text != "true" && node.text != "false") node.fail("'" + node.name + "' must be true or false");
    v = node.text == "true";
}
void read(int& v, const DataNode& node, const ReadContext&) { v = number<int>(node, node.text); }
void read(std::int64_t& v, const DataNode& node, const ReadContext&) { v = number<std::int64_t>(node, node.text); }
void read(float& v, const DataNode& node, const ReadContext&) { v = number<float>(node, node.text); }
void read(std::string& v, const DataNode& node, const ReadContext&) {
    if (node.kind != DataNode::Kind::Text) node.fail("'" + node.name + "' must be a text");
    v = node.text;
}
void read(Vec2& v, const DataNode& node, const ReadContext&) {
    auto n = numbers(node, 2, 2);
    v = {n[0], n[1]};
}
void read(Vec3& v, const DataNode& node, const ReadContext&) {
    auto n = numbers(node, 1, 3);
    // One number or three will do; two lie within the range asked for above, so they are refused
    // here.
    if (n.size() == 2) node.fail("'" + node.name + "' needs 3 numbers");
    v = n.size() == 1 ? Vec3(n[0]) : Vec3(n[0], n[1], n[2]);
}
void read(Vec4& v, const DataNode& node, const ReadContext&) {
    bool isHex = node.text.starts_with('#');
    // A leading '#' or letter means a colour. A list has empty text and goes on to numbers(),
    // where a missing fourth value becomes 1.
    if (isHex || (!node.text.empty() && std::isalpha(static_cast<unsigned char>(node.text.front())))) {
        std::optional<Color> color = UiTheme::color(node.text);
        if (!color)
            node.fail("'" + node.text + "' of '" + node.name + "' is no colour" +
                      (isHex ? ": #rrggbb or #rrggbbaa" : " of the theme"));
        v = *color;
        return;
    }
    auto n = numbers(node, 3, 4);
    v = {n[0], n[1], n[2], n.size() == 4 ? n[3] : 1.0f};
}
void read(Quat& v, const DataNode& node, const ReadContext& context) {
    Vec3 degrees;
    read(degrees, node, context);
    v = maths::euler(degrees);
}
void read(Rect& v, const DataNode& node, const ReadContext&) {
    auto n = numbers(node, 4, 4);
    v = {n[0], n[1], n[2], n[3]};
}
void read(LayerMask& v, const DataNode& node, const ReadContext&) {
    v.bits = 0;
    // Words apply from left to right to an empty mask, so order counts: All, then -X for layer 4,
    // leaves 0xFFFFFFEF, but -X, then All, leaves every bit set.
    for (std::string_view name : words(node.text)) {
        bool without = name.starts_with('-');
        if (without) name.remove_prefix(1);
        if (name == "None") continue;
        int layer = Layers::index(name);
        if (layer < 0 && name != "All") node.fail("there is no layer '" + std::string(name) + "'");
        unsigned bits = layer < 0 ? ~0u : 1u << layer;
        v.bits = without ? v.bits & ~bits : v.bits | bits;
    }
}
void read(Curve& v, const DataNode& node, const ReadContext&) {
    v.keys.clear();
    for (const DataNode& entry : entries(node)) {
        auto n = numbers(entry, 2, 4);
        // NAN marks a tangent left out, for the loop below. A third number alone serves as both
        // tangents.
        v.keys.push_back({n[0], n[1], n.size() > 2 ? n[2] : NAN, n.size() > 3 ? n[3] : n.size() > 2 ? n[2] : NAN});
        if (v.keys.size() > 1 && v.keys[v.keys.size() - 2].time >= n[0])
            entry.fail("the keys of '" + node.name + "' must go forward in time");
    }
    for (std::size_t i = 0; i < v.keys.size(); ++i) { // tangents that were left out follow the neighbours
        auto& key = v.keys[i];
        if (!std::isnan(key.inTangent)) continue;
        // At either end the key itself stands in for the missing neighbour. For "0 0; 1 2; 2 2"
        // the slopes are 2, (2 - 0) / 2 = 1 and 0. A lone key has no span and gets 0.
        const auto &before = v.keys[i ? i - 1 : 0], &after = v.keys[std::min(i + 1, v.keys.size() - 1)];
        float span = after.time - before.time;
        key.inTangent = key.outTangent = span > 0 ? (after.value - before.value) / span : 0;
    }
}

std::vector<DataNode> entries(const DataNode& node) {
    if (node.kind != DataNode::Kind::Text) return node.items;
    std::vector<DataNode> list;
    for (const std::string& piece : text::split(node.text, ";")) {
        std::string_view entry = text::trim(piece);
        if (entry.empty()) continue;
        // Copying the whole node keeps name, line and file for error messages. Blank pieces are
        // dropped, so "1;2;" has two entries.
        list.push_back(node);
        list.back().text = entry;
    }
    return list;
}

// The first character picks the start: a template, the root (or the world when there is no root),
// else the owning object. Without an owner a relative path ends in the error below.
SceneObject* resolve(const DataNode& node, const ReadContext& context) {
    std::string_view path = node.text;
    SceneObject* found = nullptr;
    if (path.starts_with('@'))
        found = Resources::loadTemplate(std::string(path.substr(1)));
    else if (path.starts_with('/')) {
        path.remove_prefix(1);
        if (context.root)
            found = path.empty() ? context.root : context.root->child(path);
        else
            found = World::find(path);
    } else if (context.object)
        found = path == "." ? context.object : context.object->child(path);
    if (!found) node.fail("'" + node.name + "' names '" + node.text + "', which is not there");
    return found;
}

} // namespace fields

// --- component types

namespace {
// Made on first call because REGISTER_COMPONENT runs add() during static initialisation, whose
// order between .cpp files is not fixed; a global map might not exist yet.
std::map<std::string, ComponentType*, std::less<>>& typesByName() {
    static std::map<std::string, ComponentType*, std::less<>> types;
    return types;
}
} // namespace

ComponentType* ComponentType::find(std::string_view name) {
    auto found = typesByName().find(name);
    return found == typesByName().end() ? nullptr : found->second;
}

// A name added twice leads to the later type. The result lets a static variable's initialiser make
// the call.
bool ComponentType::add(ComponentType& type, const char* name) {
    type.name = name;
    typesByName()[name] = &type;
    return true;
}

const Describe& ComponentType::description() const {
    if (!description_) {
        auto* made = new Describe; // lives as long as the type: for the whole process
        describe(*made);
        description_ = made;
    }
    return *description_;
}
