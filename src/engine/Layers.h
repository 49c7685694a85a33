#pragma once
// Names of the 32 layers. The game defines them once at start; layer 5 is the interface.
#include <string>
#include <string_view>

namespace Layers {
constexpr int kInterface = 5;
void define(int index, std::string name);
int index(std::string_view name); // negative when unknown
const std::string& name(int index);
inline unsigned mask(std::string_view name) {
    int i = index(name);
    return i < 0 ? 0u : 1u << i;
}
} // namespace Layers

// A set of layers. In data their names: "Road RoadSide", "All", "None", "All -UI".
struct LayerMask {
    unsigned bits = ~0u;
    bool has(int layer) const { return bits >> (layer & 31) & 1u; }
};
