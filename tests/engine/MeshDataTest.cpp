/*
 * Sends generated meshes and their paint through encode and decode. Positions, uvs and indices
 * must come back exactly, normals and colours within a small error, and shortened data must throw
 * std::runtime_error.
 */
#include "engine/graphics/MeshData.h"

#include <gtest/gtest.h>

namespace {

// A fan of triangles on a rising spiral.
MeshData spiral(std::uint32_t vertices, float brightness) {
    MeshData mesh;
    for (std::uint32_t i = 0; i < vertices; ++i) {
        const float t = static_cast<float>(i) * 0.37f;
        mesh.positions.emplace_back(std::cos(t) * t, t, std::sin(t) * t);
        mesh.normals.push_back(maths::normalized(Vec3(std::cos(t), -0.4f, std::sin(t))));
        mesh.uvs.emplace_back(t, -t);
        mesh.colors.emplace_back(Vec3(std::abs(std::sin(t))) * brightness, 1);
        // From the third vertex on, each one closes a triangle with vertex 0 and its predecessor:
        // i = 4 adds {0, 3, 4}.
        if (i >= 2) mesh.indices.insert(mesh.indices.end(), {0, i - 1, i});
    }
    mesh.parts.push_back({"Cars/Paint", 0, static_cast<std::uint32_t>(mesh.indices.size())});
    return mesh;
}

TEST(MeshData, FileKeepsWhatCanBeSeen) {
    struct Case {
        const char* name;
        std::uint32_t vertices;
        float brightness;
    };
    // 65536 vertices have 65535 as highest index, the largest that 16 bits hold; one vertex more
    // needs longer indices. Brightness 4 takes colours above 1.
    for (const Case& c :
         {Case{"small", 50, 1}, {"glowing", 50, 4}, {"most short indices", 65536, 1}, {"long indices", 65537, 1}}) {
        SCOPED_TRACE(c.name);
        const MeshData given = spiral(c.vertices, c.brightness);
        const std::vector<std::byte> file = given.encode();
        const MeshData read = MeshData::decode(file);
        EXPECT_EQ(read.positions, given.positions);
        EXPECT_EQ(read.uvs, given.uvs);
        EXPECT_EQ(read.indices, given.indices);
        // Ends the test on a wrong size, since the loop below indexes both vectors by the given
        // count.
        ASSERT_EQ(read.normals.size(), given.normals.size());
        ASSERT_EQ(read.colors.size(), given.colors.size());
        float normal = 0, color = 0;
        for (std::size_t i = 0; i < given.normals.size(); ++i) {
            normal = std::max(normal, glm::distance(read.normals[i], given.normals[i]));
            color = std::max(color, glm::distance(read.colors[i], given.colors[i]));
        }
        EXPECT_LT(normal, 1e-4f);
        EXPECT_LT(color, 0.004f) << "a step of a screen's colours";
        for (std::size_t cut : {std::size_t(3), file.size() / 3, file.size() - 1})
            EXPECT_THROW(MeshData::decode(std::span(file).first(cut)), std::runtime_error) << cut;

        const std::vector<std::byte> paint = MeshData::encodePaint("Tracks/Spiral", given.colors);
        std::vector<Color> colors;
        EXPECT_EQ(MeshData::decodePaint(paint, colors), "Tracks/Spiral");
        // Paint has to be rounded just as the mesh file rounds its colours, so the comparison is
        // exact and with read.colors, not given.colors.
        EXPECT_EQ(colors, read.colors);
        EXPECT_THROW(MeshData::decodePaint(std::span(paint).first(paint.size() - 1), colors), std::runtime_error);
    }
}

} // namespace
