/*
 * Joins, regroups and measures triangle meshes, and turns them into bytes and back. Encoding
 * pushes each array through a Writer that grows a byte vector; decoding takes them off the front
 * of a span through a Reader that throws when too little is left. The byte form has no field names
 * or offsets, so the two directions must keep the same order, scales and index width. Numbers are
 * stored in the machine's own byte order. Paint data uses the same two helpers and the same colour
 * form.
 */
#include "engine/graphics/MeshData.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

namespace {

constexpr std::uint32_t kMagic = 0x3248534D; // "MSH2"

// Keeps the rule that an array is either empty or has one entry per vertex. If just one side has
// the array, the other side's vertices get `fill`: 4 vertices without colours joined by 3 with
// colours give 7 entries, the first 4 filled. `before` must be the vertex count from before the
// join.
template <typename T>
void appendArray(std::vector<T>& to, const std::vector<T>& from, std::size_t before, std::size_t count, T fill) {
    if (to.empty() && from.empty()) return;
    to.resize(before, fill);
    if (from.empty())
        to.resize(before + count, fill);
    else
        to.insert(to.end(), from.begin(), from.end());
}

struct Writer {
    std::vector<std::byte> bytes;
    void raw(const void* data, std::size_t size) {
        auto p = static_cast<const std::byte*>(data);
        bytes.insert(bytes.end(), p, p + size);
    }
    void number(std::uint32_t v) { raw(&v, sizeof v); }
    template <typename T> void array(const std::vector<T>& v) {
        number(static_cast<std::uint32_t>(v.size()));
        raw(v.data(), v.size() * sizeof(T));
    }
    // Smaller numbers where they lose nothing that can be seen: `scale` of them make 1.
    template <typename Small, typename T> void packed(const std::vector<T>& v, float scale) {
        std::vector<Small> small;
        small.reserve(v.size() * T::length());
        for (const T& item : v)
            for (int i = 0; i < T::length(); ++i) small.push_back(static_cast<Small>(std::lround(item[i] * scale)));
        array(small);
    }
};

struct Reader {
    std::span<const std::byte> bytes;
    void raw(void* to, std::size_t size) {
        if (size > bytes.size()) throw std::runtime_error("mesh data ends too early");
        // An empty vector may give a null pointer, which memcpy must not get even for zero bytes.
        if (size) std::memcpy(to, bytes.data(), size);
        bytes = bytes.subspan(size);
    }
    std::uint32_t number() {
        std::uint32_t v;
        raw(&v, sizeof v);
        return v;
    }
    template <typename T> void array(std::vector<T>& v) {
        std::size_t count = number();
        // Tested by division and before the resize, so a damaged count can neither overflow the
        // product nor ask for huge memory. With 10 bytes left and items of 12 bytes, 10 / 12 = 0
        // and a count of 1 already throws.
        if (count > bytes.size() / sizeof(T)) throw std::runtime_error("mesh data ends too early");
        v.resize(count);
        raw(v.data(), count * sizeof(T));
    }
    template <typename Small, typename T> void packed(std::vector<T>& v, float scale) {
        std::vector<Small> small;
        array(small);
        v.resize(small.size() / T::length());
        for (std::size_t i = 0; i < v.size() * T::length(); ++i)
            v[i / T::length()][static_cast<int>(i % T::length())] = static_cast<float>(small[i]) / scale;
    }
};

constexpr float kNormalScale = 32767, kColorScale = 255;
// With 65536 vertices the highest index is 65535, the last that 16 bits hold.
constexpr std::size_t kShortIndices = 65536; // up to so many vertices

} // namespace

void MeshData::append(const MeshData& other, const Mat4& transform) {
    std::size_t before = positions.size(), count = other.positions.size();
    glm::mat3 turn(transform);
    // The inverse transpose keeps normals upright on their surface when the scale is uneven. With
    // x doubled, the surface direction (1, -1, 0) becomes (2, -1, 0) and the normal (1, 1, 0)
    // becomes (0.5, 1, 0): their dot product is still 0.
    glm::mat3 normalTurn = glm::transpose(glm::inverse(turn));
    // These four calls rely on `before`, taken while `positions` still had its old length. Fillers
    // given to the other mesh's vertices are not transformed below, as those loops run only when
    // the other mesh brought its own values.
    appendArray(normals, other.normals, before, count, Vec3(0, 1, 0));
    appendArray(tangents, other.tangents, before, count, Vec4(1, 0, 0, 1));
    appendArray(uvs, other.uvs, before, count, Vec2(0));
    appendArray(colors, other.colors, before, count, Color(1));
    positions.reserve(before + count);
    for (Vec3 p : other.positions) positions.push_back(Vec3(transform * Vec4(p, 1)));
    if (!other.normals.empty())
        for (std::size_t i = before; i < normals.size(); ++i) normals[i] = maths::normalized(normalTurn * normals[i]);
    // Tangents lie in the surface, so they turn with the plain matrix, unlike normals; w is
    // carried over as it is.
    if (!other.tangents.empty())
        for (std::size_t i = before; i < tangents.size(); ++i)
            tangents[i] = Vec4(maths::normalized(turn * Vec3(tangents[i])), tangents[i].w);

    // An empty part list stands for one part over all indices, which stops being true once parts
    // are added below. The old indices therefore get a part of their own first, while `indices`
    // still has its old length.
    if (parts.empty() && !indices.empty()) parts.push_back({"", 0, static_cast<std::uint32_t>(indices.size())});
    auto firstIndex = static_cast<std::uint32_t>(indices.size());
    // A mirroring transform reverses the winding of triangles. Swapping the last two corners
    // restores it: with 4 vertices before, the triangle 0 1 2 becomes 4 6 5.
    bool mirrored = glm::determinant(turn) < 0;
    for (std::size_t i = 0; i + 2 < other.indices.size(); i += 3) {
        auto corner = [&](std::size_t k) { return other.indices[i + k] + static_cast<std::uint32_t>(before); };
        indices.insert(indices.end(), {corner(0), corner(mirrored ? 2 : 1), corner(mirrored ? 1 : 2)});
    }
    if (other.parts.empty()) {
        parts.push_back({"", firstIndex, static_cast<std::uint32_t>(other.indices.size())});
    } else {
        for (Part part : other.parts) {
            part.firstIndex += firstIndex;
            parts.push_back(part);
        }
    }
}

// Copies the index runs into a new order, grouped by material in order of first appearance. Runs
// A(0, 6), B(6, 3), A(9, 3) become A(0, 9), B(9, 3). Positions in the list are material slots, so
// slot numbers may change. Vertices stay where they are.
void MeshData::mergeParts() {
    std::vector<Part> merged;
    std::vector<std::uint32_t> sorted;
    sorted.reserve(indices.size());
    std::vector<bool> done(parts.size());
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (done[i]) continue;
        Part joined{parts[i].material, static_cast<std::uint32_t>(sorted.size()), 0};
        for (std::size_t k = i; k < parts.size(); ++k) {
            if (done[k] || parts[k].material != joined.material) continue;
            done[k] = true;
            auto first = indices.begin() + parts[k].firstIndex;
            sorted.insert(sorted.end(), first, first + parts[k].indexCount);
        }
        joined.indexCount = static_cast<std::uint32_t>(sorted.size()) - joined.firstIndex;
        // Materials whose runs are all empty lose their slot.
        if (joined.indexCount) merged.push_back(joined);
    }
    // Without parts nothing was copied into `sorted`, so the indices must be left alone here or
    // they would be lost.
    if (parts.empty()) return;
    parts = std::move(merged);
    indices = std::move(sorted);
}

void MeshData::recomputeNormals() {
    normals.assign(positions.size(), Vec3(0));
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        Vec3 a = positions[indices[i]], b = positions[indices[i + 1]], c = positions[indices[i + 2]];
        // The cross product is twice as long as the triangle's area, so adding it unnormalized
        // gives large triangles more say: legs of 2 and 3 at a right angle add a length of 6.
        Vec3 normal = glm::cross(b - a, c - a);
        for (std::size_t k = 0; k < 3; ++k) normals[indices[i + k]] += normal;
    }
    for (Vec3& n : normals) n = maths::normalized(n);
}

Vec3 MeshData::minimum() const {
    if (positions.empty()) return Vec3(0);
    // Starts from a real vertex, since starting from zero would stretch the box to the origin.
    Vec3 result = positions.front();
    for (Vec3 p : positions) result = glm::min(result, p);
    return result;
}

Vec3 MeshData::maximum() const {
    if (positions.empty()) return Vec3(0);
    Vec3 result = positions.front();
    for (Vec3 p : positions) result = glm::max(result, p);
    return result;
}

// Bytes hold only 0 to 1, so a single component outside that range makes the whole array go out as
// floats. The leading number tells readColors which form follows.
static void writeColors(Writer& out, const std::vector<Color>& colors) {
    const bool bright = std::any_of(colors.begin(), colors.end(), [](Color c) {
        return glm::any(glm::lessThan(Vec4(c), Vec4(0))) || glm::any(glm::greaterThan(Vec4(c), Vec4(1)));
    });
    out.number(bright);
    if (bright)
        out.array(colors);
    else
        out.packed<std::uint8_t>(colors, kColorScale);
}

static void readColors(Reader& in, std::vector<Color>& colors) {
    if (in.number())
        in.array(colors);
    else
        in.packed<std::uint8_t>(colors, kColorScale);
}

std::vector<std::byte> MeshData::encode() const {
    Writer out;
    out.number(kMagic);
    out.array(positions);
    out.packed<std::int16_t>(normals, kNormalScale);
    out.array(tangents);
    out.array(uvs);
    writeColors(out, colors);
    // No flag records the index width. decode derives it from the vertex count by the same test,
    // so positions have to come before indices.
    if (positions.size() <= kShortIndices)
        out.array(std::vector<std::uint16_t>(indices.begin(), indices.end()));
    else
        out.array(indices);
    out.number(static_cast<std::uint32_t>(parts.size()));
    for (const Part& part : parts) {
        out.array(std::vector<char>(part.material.begin(), part.material.end()));
        out.number(part.firstIndex);
        out.number(part.indexCount);
    }
    // A member of a local is not moved by itself on return; without std::move all the bytes would
    // be copied.
    return std::move(out.bytes);
}

MeshData MeshData::decode(std::span<const std::byte> bytes) {
    Reader in{bytes};
    if (in.number() != kMagic) throw std::runtime_error("not a mesh file");
    MeshData mesh;
    in.array(mesh.positions);
    std::size_t count = mesh.positions.size();
    in.packed<std::int16_t>(mesh.normals, kNormalScale);
    in.array(mesh.tangents);
    in.array(mesh.uvs);
    readColors(in, mesh.colors);
    if (count <= kShortIndices) {
        std::vector<std::uint16_t> indices;
        in.array(indices);
        mesh.indices.assign(indices.begin(), indices.end());
    } else
        in.array(mesh.indices);
    for (std::size_t size : {mesh.normals.size(), mesh.tangents.size(), mesh.uvs.size(), mesh.colors.size()})
        if (size != 0 && size != count) throw std::runtime_error("mesh arrays differ in length");
    // Checked once here, so that code such as recomputeNormals can use indices into `positions`
    // without testing them.
    for (std::uint32_t index : mesh.indices)
        if (index >= count) throw std::runtime_error("mesh index beyond the vertices");
    for (std::uint32_t left = in.number(); left > 0; --left) {
        std::vector<char> name;
        in.array(name);
        // Braces evaluate from left to right, so firstIndex is read before indexCount, as encode
        // wrote them. Parentheses would not promise that order.
        Part part{std::string(name.begin(), name.end()), in.number(), in.number()};
        // Added in 64 bits, as a 32-bit sum could wrap: 4294967295 + 2 would give 1 and pass.
        if (std::uint64_t(part.firstIndex) + part.indexCount > mesh.indices.size())
            throw std::runtime_error("mesh part beyond the indices");
        mesh.parts.push_back(part);
    }
    return mesh;
}

std::vector<std::byte> MeshData::encodePaint(const std::string& mesh, const std::vector<Color>& colors) {
    Writer out;
    out.number(kMagic);
    out.array(std::vector<char>(mesh.begin(), mesh.end()));
    writeColors(out, colors);
    return std::move(out.bytes);
}

// Fills `colors` in place and doesn't compare their number with a mesh; the named mesh isn't at
// hand here.
std::string MeshData::decodePaint(std::span<const std::byte> bytes, std::vector<Color>& colors) {
    Reader in{bytes};
    if (in.number() != kMagic) throw std::runtime_error("not a paint file");
    std::vector<char> name;
    in.array(name);
    readColors(in, colors);
    return {name.begin(), name.end()};
}
