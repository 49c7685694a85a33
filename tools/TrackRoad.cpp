/*
 * Sweeps cross-sections along a track's line to make the road, its sides and its collision meshes,
 * and paints the asphalt. sweepRoad cuts the drawn road into pieces with a near and a far form,
 * while the collision strips run round the whole lap in one. Surface vertices carry light in their
 * colour, a kerb flag in its alpha and a place on the road in their uvs; lightRoad fills in the
 * first and paintRoad reads all three.
 */
#include "TrackRoad.h"

#include <algorithm>

using namespace track_rules;

namespace {

constexpr float kPieceLength = 120, kStep = 10;
constexpr float kBarrierHeight = 1.6f, kBarrierDepth = 2.5f, kWallHeight = 12;

// Outside of a bend: a concrete wall and arrow boards; a rail elsewhere.
bool bendOutside(const TrackLine::Sample& s, float side) { return s.curvature * side < -1.0f / 420; }
// Holds for both sides of the road and for wider bends than the wall: at a radius of 450 m there
// are kerbs, but still a rail outside.
bool kerb(const TrackLine::Sample& s) { return std::abs(s.curvature) > 1.0f / 520; }

// Columns up to kRoadEdge are shares of the real half width, while what lies beyond keeps its
// metres. Where the half width is 1.2 times kRoadEdge, column 4 lands 4.8 m out. The uv keeps the
// nominal 4, so painted lines spread with the road.
void sweepSurface(const TrackLine& line, float from, float to, int steps, const std::vector<float>& columns, SceneryMesh& mesh) {
    auto first = static_cast<std::uint32_t>(mesh.vertices.size());
    auto width = static_cast<std::uint32_t>(columns.size());
    for (int i = 0; i <= steps; ++i) {
        float d = glm::mix(from, to, static_cast<float>(i) / static_cast<float>(steps));
        TrackLine::Sample s = line.at(d);
        Vec3 normal = glm::normalize(glm::cross(s.forward, s.right));
        for (float column : columns) {
            float half = s.width / 2, beyond = std::max(0.0f, std::abs(column) - kRoadEdge);
            float x = std::min(std::abs(column), kRoadEdge) * half / kRoadEdge + beyond;
            mesh.vertices.push_back(
                {s.position + s.right * (column < 0 ? -x : x), normal, Color(1, 1, 1, kerb(s) ? 1 : 0), {column, d}});
        }
    }
    for (int i = 0; i < steps; ++i)
        for (std::uint32_t c = 0; c + 1 < width; ++c) {
            // `first` counts the vertices that were there before, so the mesh may already hold
            // something. a and b are the same column in neighbouring rows.
            std::uint32_t a = first + static_cast<std::uint32_t>(i) * width + c, b = a + width;
            mesh.indices.insert(mesh.indices.end(), {a, b, b + 1, a, b + 1, a + 1});
        }
}

struct Profile {
    float gap, up; // metres beyond the drivable edge and above the road
};
constexpr float kMiddle = -1000; // a gap that ends at the middle of the road

// A road 18 wide with a gap of 2 puts the point 11 m from the middle. The maximum stops kMiddle at
// the centre line instead of letting it cross to the other side.
Vec3 place(const TrackLine::Sample& s, float side, Profile p) {
    return s.position + s.right * (side * std::max(0.0f, s.width / 2 + p.gap)) + Vec3(0, p.up, 0);
}

// A strip beside the road from the inner line `a` to the outer or higher line `b`, facing the road or the sky.
void strip(const TrackLine& line, float from, float to, float side, Profile a, Profile b, Color colorA, Color colorB,
           SceneryMesh& mesh) {
    TrackLine::Sample s = line.at(from), e = line.at(to);
    auto at = [side](const TrackLine::Sample& t, Profile p) { return place(t, side, p); };
    // The two sides are mirror images, so the corners run the other way round to keep the face
    // turned to the same side.
    if (side > 0)
        mesh.quad(at(e, a), at(e, b), at(s, b), at(s, a), colorA, colorB);
    else
        mesh.quad(at(s, a), at(s, b), at(e, b), at(e, a), colorA, colorB);
}

void arrowBoard(const TrackLine::Sample& s, float side, const Theme& theme, SceneryMesh& near, SceneryMesh& far) {
    Vec3 foot = s.position + s.right * (side * (s.width / 2 + 3.4f)), right = s.right, ahead(s.forward.x, 0, s.forward.z);
    right = glm::normalize(right + ahead * (0.35f * side)); // turned a little towards the driver
    Vec3 base = foot + Vec3(0, 1.1f, 0), up(0, 1.5f, 0), half = right * 1.1f,
         front = glm::normalize(glm::cross(right, kUp)) * 0.04f;
    // `front` has to point against the driving direction, since it lifts the chevrons 4 cm off the
    // board towards the driver.
    if (glm::dot(front, s.forward) > 0) front = -front;
    auto board = [&](SceneryMesh& mesh) { mesh.quad(base - half, base - half + up, base + half + up, base + half, theme.sign); };
    board(near);
    board(far);
    for (float x : {-1.0f, 1.0f}) { // two chevrons pointing to the inside of the bend
        Vec3 tip = base + up * 0.5f - right * (side * 0.42f) + right * (x * 0.48f) + front;
        Vec3 back = right * (side * 0.55f), thick = right * (side * 0.42f);
        for (float y : {-1.0f, 1.0f}) {
            Vec3 end = tip + back + up * (0.42f * y);
            // Mirroring by side or by upper and lower arm turns the winding over; doing both
            // restores it. Hence the comparison of the two signs.
            if ((side > 0) == (y > 0))
                near.quad(tip, end, end + thick, tip + thick, theme.signMark);
            else
                near.quad(end, tip, tip + thick, end + thick, theme.signMark);
        }
    }
    // The post goes down 1.4 m from a board 1.1 m up, so its foot is 0.3 m below road height. Like
    // the chevrons it is left out of the far mesh.
    near.quad(base - right * 0.05f - Vec3(0, 1.4f, 0), base - right * 0.05f, base + right * 0.05f,
              base + right * 0.05f - Vec3(0, 1.4f, 0), theme.railPost);
}

void sweepSides(const TrackLine& line, float from, float to, int steps, const Theme& theme, TrackRoadPiece& piece) {
    for (int i = 0; i < steps; ++i) {
        float a = glm::mix(from, to, static_cast<float>(i) / static_cast<float>(steps));
        float b = glm::mix(from, to, static_cast<float>(i + 1) / static_cast<float>(steps));
        // The middle of the step decides between wall and rail, so one step has one kind of
        // barrier from end to end.
        TrackLine::Sample s = line.at(a), middle = line.at((a + b) / 2);
        for (float side : {-1.0f, 1.0f}) {
            // The bank goes down below the land.
            for (SceneryMesh* mesh : {&piece.sides, &piece.sidesFar})
                strip(line, a, b, side, {kVerge, 0}, {kVerge + 2.9f, -0.75f}, theme.verge, theme.dirt, *mesh);
            if (bendOutside(middle, side)) {
                Color low = theme.wall, high = i % 2 ? theme.wall : Color(Vec3(theme.wall) * 0.94f, 0);
                for (SceneryMesh* mesh : {&piece.sides, &piece.sidesFar}) {
                    strip(line, a, b, side, {kVerge, 0}, {kVerge + 0.12f, 0.62f}, low, high, *mesh);
                    strip(line, a, b, side, {kVerge + 0.12f, 0.62f}, {kVerge + 0.16f, 0.95f}, i % 2 ? theme.kerbA : theme.kerbB,
                          i % 2 ? theme.kerbA : theme.kerbB, *mesh);
                }
                strip(line, a, b, side, {kVerge + 0.16f, 0.95f}, {kVerge + 0.5f, 0.95f}, high, high, piece.sides);
                if (i % 2) arrowBoard(s, side, theme, piece.sides, piece.sidesFar);
            } else {
                Color dark(Vec3(theme.rail) * 0.62f, theme.rail.a);
                // Near, the rail is two strips that meet in a ridge towards the road; the far mesh
                // has one flat strip of the same height.
                strip(line, a, b, side, {kVerge + 0.1f, 0.44f}, {kVerge, 0.6f}, dark, theme.rail, piece.sides);
                strip(line, a, b, side, {kVerge, 0.6f}, {kVerge + 0.08f, 0.84f}, dark, theme.rail, piece.sides);
                strip(line, a, b, side, {kVerge, 0.44f}, {kVerge, 0.84f}, dark, theme.rail, piece.sidesFar);
                for (float post : {0.0f, 0.5f}) {
                    TrackLine::Sample p = line.at(glm::mix(a, b, post));
                    Vec3 foot = p.position + p.right * (side * (p.width / 2 + kVerge + 0.18f)), half = p.right * 0.07f;
                    piece.sides.quad(foot - half - Vec3(0, 0.3f, 0), foot - half + Vec3(0, 0.8f, 0),
                                     foot + half + Vec3(0, 0.8f, 0), foot + half - Vec3(0, 0.3f, 0), theme.railPost);
                }
            }
            if (i % 2 == 0 && !bendOutside(middle, side)) { // marker posts: the eye reads speed from them
                Vec3 foot = s.position + s.right * (side * (s.width / 2 + kVerge + 0.75f)), half = s.right * 0.09f;
                Vec3 band(0, 0.95f, 0), top(0, 1.2f, 0);
                piece.sides.quad(foot - half, foot - half + band, foot + half + band, foot + half, Color(0.92f, 0.9f, 0.86f, 0));
                piece.sides.quad(foot - half + band, foot - half + top, foot + half + top, foot + half + band, theme.reflector);
            }
        }
    }
}

// A long closed strip of triangles for collisions: each pair of neighbouring corners of the profile makes one face.
MeshData sweepCollision(const TrackLine& line, const std::vector<Profile>& profile, float side) {
    // The step count is rounded down and the rows spread evenly: 1003 m gives 250 rows 4.012 m
    // apart.
    constexpr float kStepLength = 4;
    MeshData mesh;
    auto count = static_cast<std::uint32_t>(line.length() / kStepLength), width = static_cast<std::uint32_t>(profile.size());
    for (std::uint32_t i = 0; i < count; ++i) {
        TrackLine::Sample s = line.at(line.length() * static_cast<float>(i) / static_cast<float>(count));
        for (Profile p : profile) mesh.positions.push_back(place(s, side, p));
    }
    for (std::uint32_t i = 0; i < count; ++i)
        for (std::uint32_t c = 0; c + 1 < width; ++c) {
            // The remainder joins the last row to the first, which closes the lap.
            std::uint32_t a = i * width + c, b = (i + 1) % count * width + c;
            if (side > 0)
                mesh.indices.insert(mesh.indices.end(), {b, b + 1, a + 1, b, a + 1, a});
            else
                mesh.indices.insert(mesh.indices.end(), {a, a + 1, b + 1, a, b + 1, b});
        }
    return mesh;
}

} // namespace

TrackRoad sweepRoad(const TrackPlan::Variant& variant, const Theme& theme) {
    const TrackLine& line = variant.line;
    TrackRoad road;
    // Rounding up keeps pieces within kPieceLength: 1300 m gives 11 pieces of about 118 m.
    auto count = static_cast<int>(std::ceil(line.length() / kPieceLength));
    float edge = kRoadEdge + kVerge;
    for (int i = 0; i < count; ++i) {
        float from = line.length() * static_cast<float>(i) / static_cast<float>(count);
        float to = line.length() * static_cast<float>(i + 1) / static_cast<float>(count);
        // Steps must be even: the far surface takes half of them, and the wall's alternating
        // colours then carry on from piece to piece. A piece of 113 m gets 12 steps of 9.4 m.
        auto steps = static_cast<int>(std::round((to - from) / kStep / 2)) * 2;
        TrackRoadPiece piece;
        sweepSurface(line, from, to, steps, {-edge, -kRoadEdge, -4, 4, kRoadEdge, edge}, piece.surface);
        sweepSurface(line, from, to, steps / 2, {-edge, edge}, piece.surfaceFar);
        sweepSides(line, from, to, steps, theme, piece);
        road.pieces.push_back(std::move(piece));
    }
    // The ground reaches behind the barrier, as far as the barrier is deep. It is swept in two
    // halves from the middle, because a profile belongs to one side.
    road.ground = sweepCollision(line, {{kMiddle, 0}, {kVerge + kBarrierDepth, 0}}, 1);
    road.ground.append(sweepCollision(line, {{kMiddle, 0}, {kVerge + kBarrierDepth, 0}}, -1));
    for (int k = 0; k < 2; ++k) {
        float side = k ? 1.0f : -1.0f;
        road.barriers[k] = sweepCollision(
            line,
            {{kVerge, -1}, {kVerge, kBarrierHeight}, {kVerge + kBarrierDepth, kBarrierHeight}, {kVerge + kBarrierDepth, -1}},
            side);
        // The wall starts at the barrier's top edge, so there is no gap between them. They are
        // separate meshes because the scene gives them different layers and only the barrier a
        // friction.
        road.walls[k] =
            sweepCollision(line, {{kVerge, kBarrierHeight}, {kVerge, kWallHeight}, {kVerge + kBarrierDepth, kWallHeight}}, side);
    }
    return road;
}

// Replaces the colour but keeps the alpha, which tells paintRoad where kerbs are. paintRoad
// divides kRoadLight out again, raised to 1/2.2 because the stored light is a screen colour.
void lightRoad(SceneryMesh& surface, const SceneryLight& light) {
    for (auto& v : surface.vertices)
        v.color = Color(Vec3(screenColor(light.light(v.position, v.normal) * kRoadLight)), v.color.a);
}

Vec3 paintRoad(const Theme& theme, Color color, Vec2 uv, float footprint) {
    float x = std::abs(uv.x), blur = std::max(footprint, 0.01f);
    // Share of a pixel that a stripe covers: a half at the stripe's edge, fading over `blur`. The
    // last factor dims stripes narrower than a pixel: one 0.2 m wide seen at 1 m per pixel keeps
    // at most a fifth, so it fades instead of flickering.
    auto band = [blur](float v, float middle, float half) {
        return maths::clamp01((half - std::abs(v - middle)) / blur + 0.5f) * std::min(1.0f, 2 * half / blur);
    };
    // Zero at 3 and 9 m from the middle, highest 1.5 m to either side of them.
    float tracks = std::abs(std::sin(uv.x * (kPi / 3))); // wheels have polished the lanes
    Vec3 paint = glm::mix(Vec3(theme.asphalt), Vec3(theme.worn), 0.25f + 0.35f * tracks);
    paint *= 1 + 0.05f * sceneryNoise(uv * Vec2(0.35f, 0.06f), 3) +
             0.06f * sceneryNoise(uv * 7.0f, 5) * maths::clamp01(1 - footprint * 10);
    float ragged = kRoadEdge + 0.25f * sceneryNoise(Vec2(uv.y * 0.5f, uv.x > 0 ? 1.0f : 9.0f), 8);
    // Runs from -6 to 6 in every 12 m; the band of half length 2 below makes dashes of 4 m with 8
    // m between.
    float dash = maths::repeat(uv.y, 12) - 6;
    paint = glm::mix(paint, Vec3(theme.edgeLine), 0.9f * band(x, kRoadEdge - 0.8f, 0.13f));
    paint = glm::mix(paint, Vec3(theme.edgeLine), 0.9f * band(x, kRoadEdge / 2, 0.11f) * band(dash, 0, 2));
    paint = glm::mix(paint, Vec3(theme.middleLine), 0.95f * band(x, 0.22f, 0.1f));
    float beyond = maths::clamp01((x - ragged) / blur + 0.5f);
    Vec3 verge = theme.verge;
    if (color.a > 0.5f) {
        // Kerbs have a straight edge in place of the ragged one, and change colour every 2.5 m.
        beyond = maths::clamp01((x - kRoadEdge) / blur + 0.5f);
        verge = glm::mix(Vec3(theme.kerbB), Vec3(theme.kerbA), band(maths::repeat(uv.y, 5) - 2.5f, 0, 1.25f));
    }
    return Vec3(color) * glm::mix(paint, verge, beyond) / std::pow(kRoadLight, 1 / 2.2f);
}
