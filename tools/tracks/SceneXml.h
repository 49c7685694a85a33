#pragma once
// A scene as the builder writes it: objects and components with their fields, in the form that the engine reads.

#include <initializer_list>
#include <string>
#include <vector>

#include <pugixml.hpp>

#include "engine/Maths.h"

class SceneXml {
public:
    struct Field {
        Field(const char* name, std::string text) : name(name), text(std::move(text)) {}
        Field(const char* name, const char* text) : name(name), text(text) {}
        Field(const char* name, bool value) : name(name), text(value ? "true" : "false") {}
        Field(const char* name, int value) : name(name), text(std::to_string(value)) {}
        Field(const char* name, float value) : name(name), text(number(value)) {}
        Field(const char* name, Vec3 value) : name(name), text(numbers(value)) {}
        Field(const char* name, const std::vector<std::string>& list);
        const char* name;
        std::string text;
    };
    using Fields = std::initializer_list<Field>;

    explicit SceneXml(pugi::xml_node node) : node_(node) {}

    // These two give what they have added, the others this element.
    SceneXml add(const char* element, Fields fields = {}) const;
    SceneXml object(const std::string& name, Fields fields = {}) const;
    SceneXml set(Fields fields) const;
    SceneXml at(Vec3 position, Vec3 forward) const; // upright, turned that way

    static std::string number(float value); // to the millimetre
    static std::string numbers(Vec3 value);
    static std::string color(Vec3 value); // "#rrggbb"
    static std::string text(const pugi::xml_document& document);

private:
    pugi::xml_node node_;
};
