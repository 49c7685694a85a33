/*
 * Builds a scene's XML through light handles. A handle wraps a node of a document that belongs to
 * the caller, so it must not outlive that document. Values turn into text in the constructors of
 * Field, and set attaches them in the order of the list, so calls can be chained.
 */
#include "SceneXml.h"

#include <sstream>

#include <fmt/format.h>

#include "engine/Text.h"

SceneXml::Field::Field(const char* name, const std::vector<std::string>& list) : name(name), text(text::join(list, "; ")) {}

SceneXml SceneXml::add(const char* element, Fields fields) const {
    return SceneXml(pugi::xml_node(node_).append_child(element)).set(fields);
}

SceneXml SceneXml::object(const std::string& name, Fields fields) const { return add("object", {{"name", name}}).set(fields); }

SceneXml SceneXml::set(Fields fields) const {
    // Attributes are appended, not replaced: a name set twice stands twice in the element.
    for (const Field& field : fields) pugi::xml_node(node_).append_attribute(field.name) = field.text.c_str();
    return *this;
}

SceneXml SceneXml::at(Vec3 position, Vec3 forward) const {
    // A yaw of 0 looks along +z and 90 along +x; the slope of `forward` is ignored.
    return set({{"pos", position}, {"rot", Vec3(0, std::atan2(forward.x, forward.z) * kRadToDeg, 0)}});
}

std::string SceneXml::number(float value) {
    std::string digits = fmt::format("{:.3f}", value);
    // 2.500 becomes "2.5"; -0.0001 becomes "-0.", then "-0" and at last "0".
    digits.erase(digits.find_last_not_of('0') + 1);
    if (digits.back() == '.') digits.pop_back();
    return digits == "-0" ? "0" : digits;
}

std::string SceneXml::numbers(Vec3 value) { return number(value.x) + " " + number(value.y) + " " + number(value.z); }

std::string SceneXml::color(Vec3 value) {
    const auto part = [](float share) { return static_cast<unsigned>(maths::clamp01(share) * 255 + 0.5f); };
    return fmt::format("#{:02x}{:02x}{:02x}", part(value.r), part(value.g), part(value.b));
}

std::string SceneXml::text(const pugi::xml_document& document) {
    std::ostringstream out;
    document.save(out, "  ");
    return out.str();
}
