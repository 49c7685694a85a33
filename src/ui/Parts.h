#pragma once
// Parts of a window that its layout may leave out: those are skipped.

#include <string>
#include <string_view>

#include "engine/ui/Events.h"
#include "engine/ui/Graphics.h"

namespace parts {

inline void show(SceneObject* part, bool shown) {
    if (part) part->setActive(shown);
}
inline void show(const SceneObject* under, std::string_view path, bool shown) {
    if (under) show(under->child(path), shown);
}
inline void write(Text* label, const std::string& text) {
    if (label) label->text = text;
}
inline void write(const SceneObject* under, std::string_view path, const std::string& text) {
    if (under) write(under->get<Text>(path), text);
}

} // namespace parts
