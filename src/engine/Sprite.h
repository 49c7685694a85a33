#pragma once
#include <memory>
#include <string>

#include "engine/Maths.h"

class Texture;

// A picture for the interface: a texture or a part of one.
struct Sprite {
    std::string name; // of the file, without folder
    std::shared_ptr<Texture> texture;
    Rect uv{0, 0, 1, 1};
    Vec2 size{0};        // pixels
    Vec2 pivot{0.5f};    // 0..1

    static std::shared_ptr<Sprite> load(const std::string& path); // "Sprites/gold"; null when absent
    static std::shared_ptr<Sprite> of(std::shared_ptr<Texture> texture, Vec2 pivot = Vec2(0.5f));
};
