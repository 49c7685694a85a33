#pragma once
// Triangles in memory and in the file format ".mesh" that the asset builder writes.

#include <span>
#include <string>
#include <vector>

#include "engine/Maths.h"

struct MeshData {
    // One run of indices drawn with one material; position in the list = material slot.
    struct Part {
        std::string material; // resource path of the material, without extension
        std::uint32_t firstIndex = 0;
        std::uint32_t indexCount = 0;
    };

    // All arrays that are not empty have one entry per vertex.
    std::vector<Vec3> positions;
    std::vector<Vec3> normals;
    std::vector<Vec4> tangents;
    std::vector<Vec2> uvs;
    std::vector<Color> colors;
    std::vector<std::uint32_t> indices; // seen from the front, triangles run clockwise (left-handed frame)
    std::vector<Part> parts;            // empty: one part without a material name

    void append(const MeshData& other, const Mat4& transform = Mat4(1)); // keeps the other's parts as parts of its own
    void mergeParts();                                                   // joins parts of the same material into one run
    void recomputeNormals();                                             // smooth over shared vertices, weighted by area
    Vec3 minimum() const;
    Vec3 maximum() const;

    std::vector<std::byte> encode() const;
    static MeshData decode(std::span<const std::byte> bytes); // throws std::runtime_error when damaged

    // The form of a ".paint" file: another mesh, named by its resource path, in these colours.
    static std::vector<std::byte> encodePaint(const std::string& mesh, const std::vector<Color>& colors);
    static std::string decodePaint(std::span<const std::byte> bytes, std::vector<Color>& colors); // gives the mesh's path
};
