/*
 * Paints the repeating grain pictures, one pattern to a channel. bakeGrain looks up a pattern for
 * each channel, lets it add its tones to a fresh GrainSheet, centres the result and interleaves
 * the bytes into one RGBA picture. The patterns mostly go from broad patches to fine detail. They
 * share the sheet's random numbers and its noise seed, which moves on with each pattern drawn, so
 * adding or swapping a call changes what the later ones look like.
 */
#include "GrainKind.h"

#include "GrainSheet.h"

namespace {

// Each with its shadow. Seen from a car only what is a step wide or more stays; the small ones are for the grid and for crashes.
void stones(GrainSheet& sheet, int count, float smallest, float largest) {
    for (int i = 0; i < count; ++i) {
        const Vec2 at = sheet.anywhere();
        // The cube makes small stones far more common: a random value of 0.5 gives 0.125, which in
        // earth's range of 0.06 to 0.34 is a size of about 0.095.
        const float size = glm::mix(smallest, largest, std::pow(sheet.random.value(), 3.0f));
        const Vec2 radius(size, size * sheet.random.range(0.7f, 1.3f));
        // Tones add up, and the shadow reaches under the stone's middle: a stone of 0.42 ends up
        // 0.12 above the ground there, one of 0.15 ends up 0.15 below it.
        sheet.spot(at + radius * 0.5f, radius * 1.1f, -0.3f);
        sheet.spot(at, radius, sheet.random.range(0.15f, 0.42f));
    }
}

void tufts(GrainSheet& sheet, int count, float size, float tone) {
    for (int i = 0; i < count; ++i) {
        const Vec2 at = sheet.anywhere();
        const float reach = sheet.random.around(size, 0.6f);
        // The nine spots overlap at random, so a tuft is darkest where several of them meet.
        for (int blade = 0; blade < 9; ++blade)
            sheet.spot(at + Vec2{sheet.random.range(-reach, reach), sheet.random.range(-reach, reach)}, Vec2(reach * 0.5f), tone);
    }
}

void earth(GrainSheet& sheet) {
    sheet.clouds({5, 5}, 0.08f, 3);
    sheet.islands({3.5f, 3.5f}, 0.3f, -0.13f);
    sheet.islands({2, 2}, 0.15f, 0.1f);
    sheet.clouds({0.1f, 0.1f}, 0.07f);
    tufts(sheet, 90, 0.3f, -0.15f);
    stones(sheet, 1100, 0.06f, 0.34f);
}

void grass(GrainSheet& sheet) {
    sheet.clouds({4, 4}, 0.13f, 3);
    sheet.islands({2.6f, 2.6f}, 0.25f, 0.15f);
    sheet.islands({1.1f, 1.1f}, 0.3f, -0.15f);
    sheet.clouds({0.16f, 0.16f}, 0.2f, 2);
    tufts(sheet, 260, 0.2f, -0.1f);
    for (int flower = 0; flower < 500; ++flower) sheet.spot(sheet.anywhere(), Vec2(0.06f), 0.5f);
}

void paving(GrainSheet& sheet) {
    // 16 slabs of 1.5 m make 24 m, the size of sheet on which the paving meets itself. The number
    // of rows must be even, or two rows with the same offset would touch where the picture
    // repeats. Shifted rows run over the edge and wrap round.
    constexpr float kSlab = 1.5f;
    constexpr int kSlabs = 16;
    for (int row = 0; row < kSlabs; ++row)
        for (int column = 0; column < kSlabs; ++column) {
            const Vec2 low = (Vec2(column, row) + Vec2(row % 2 ? 0.5f : 0, 0)) * kSlab;
            // The 0.07 m left free between slabs keeps tone 0 and so shows as a darker joint.
            sheet.box(low, low + kSlab - 0.07f, sheet.random.around(0.34f, 0.3f));
        }
    sheet.clouds({4, 4}, 0.08f, 3);
    sheet.clouds({0.1f, 0.1f}, 0.04f);
    for (int i = 0; i < 14; ++i) sheet.crack(sheet.anywhere(), {0.2f, 0.15f}, 8, 0.04f, -0.2f);
}

// Upright: layers, and the marks of the rain that ran down them.
void rock(GrainSheet& sheet) {
    sheet.each([&](Vec2 p) {
        // The inner noise shifts the height at which the outer one is read, which bends the
        // layers. The factor 4 with the clamp flattens whatever lies beyond 0.25 either way,
        // giving plain bands with clear borders.
        const float layer = sheet.noise({0, p.y + 0.35f * sheet.noise(p, {5, 4}, 3)}, {24, 0.9f}, 2);
        return 0.11f * std::clamp(layer * 4, -1.0f, 1.0f);
    });
    sheet.clouds({0.7f, 7}, 0.1f, 3);
    sheet.islands({2.2f, 1.1f}, 0.25f, -0.1f);
    sheet.clouds({0.25f, 0.15f}, 0.08f, 2);
    for (int i = 0; i < 46; ++i) sheet.crack(sheet.anywhere(), {0, 0.3f}, 10, 0.06f, -0.24f);
}

// The road's middle lies at x = 16, its lanes are 6 m wide.
void asphalt(GrainSheet& sheet) {
    SceneryRandom& random = sheet.random;
    // Middles of the lanes: picks from 0 to 3 give x = 7, 13, 19 and 25.
    auto lane = [&] { return 7 + 6 * static_cast<float>(random.pick(4)); };
    // The wave is 3 m long: darkest at a lane's middle, such as 13, and brightest 1.5 m to either
    // side.
    sheet.each([](Vec2 p) { return -0.035f * std::cos((p.x - 16) * (2 * kPi / 3)); }); // wheels have polished the lanes
    sheet.clouds({3, 14}, 0.08f, 3);
    sheet.clouds({0.14f, 9}, 0.055f, 2);
    sheet.islands({1.6f, 5}, 0.16f, 0.07f);
    for (int i = 0; i < 15; ++i) { // mended places, sealed with tar
        const bool whole = i < 3;
        const Vec2 size = whole ? Vec2(5.6f, random.range(14, 26)) : Vec2{random.range(1.2f, 3), random.range(3, 9)};
        const Vec2 low(lane() - size.x / 2 + (whole ? 0 : random.range(-1.4f, 1.4f)), sheet.anywhere().y), seam(0.07f, 0.16f);
        sheet.box(low - seam, low + size + seam, -0.3f);
        // The 0.3 cancels the tar laid beneath, so every third patch ends 0.12 brighter than the
        // road and the others 0.16 darker, with the seam left at -0.3 around them.
        sheet.box(low, low + size, 0.3f + (i % 3 ? -0.16f : 0.12f));
    }
    for (int i = 0; i < 20; ++i) sheet.crack(sheet.anywhere(), {0, 0.55f}, 24, 0.06f, -0.3f);
    for (int i = 0; i < 16; ++i) sheet.crack(sheet.anywhere(), {0.5f, 0}, 16, 0.07f, -0.3f);
    for (int i = 0; i < 26; ++i) // oil, between the wheels
        sheet.spot({lane() + random.range(-0.5f, 0.5f), sheet.anywhere().y}, {random.range(0.15f, 0.5f), random.range(0.6f, 4)},
                   -0.11f);
    for (int i = 0; i < 6; ++i) { // somebody braked
        const Vec2 start{lane() - 0.8f, sheet.anywhere().y};
        const float swerve = random.range(-2.5f, 2.5f);
        // A step of 0.005 over 25 m is 0.125 m, just the length of a box, so the marks join
        // without overlapping. The sine fades them in and out.
        for (float t = 0; t < 1; t += 0.005f)
            for (float wheel : {0.0f, 1.6f}) {
                const Vec2 at = start + Vec2(wheel + swerve * t * t, 25 * t);
                sheet.box(at, at + Vec2(0.26f, 0.125f), -0.26f * std::sin(t * kPi));
            }
    }
}

void paintWear(GrainSheet& sheet) {
    sheet.islands({0.25f, 1.4f}, 0.2f, -0.5f);
    sheet.clouds({2, 9}, 0.2f, 2);
}

void gravel(GrainSheet& sheet) {
    sheet.clouds({0.7f, 3}, 0.16f, 3);
    sheet.islands({0.3f, 0.9f}, 0.25f, -0.16f);
    sheet.clouds({0.07f, 0.2f}, 0.18f);
}

void puddles(GrainSheet& sheet) {
    sheet.islands({2.6f, 11}, 0.4f, 0.45f);
    sheet.clouds({0.2f, 3}, 0.16f, 2);
}

void bakeGrain(const Description& grain, BakeOutput& out) {
    // Must keep the order of the names given to choice below, whose result is the index into this
    // table.
    static constexpr void (*patterns[])(GrainSheet&) = {earth, grass, paving, rock, asphalt, paintWear, gravel, puddles};
    const int pixels = static_cast<int>(grain.numberIn("pixels", 16, 2048));
    const Vec2 metres = grain.vec2("metres");
    if (std::min(metres.x, metres.y) < 1) grain.fail("metres", "must be 1 or more");
    std::vector<std::uint8_t> rgba(static_cast<std::size_t>(pixels * pixels) * 4);
    for (std::size_t channel = 0; const char* name : {"red", "green", "blue", "alpha"}) {
        const std::size_t pattern =
            grain.choice(name, {"earth", "grass", "paving", "rock", "asphalt", "paintWear", "gravel", "puddles"});
        // The seed depends on the pattern alone, so a pattern looks the same in whichever channel
        // it stands, given equal pixels and metres.
        GrainSheet sheet(pixels, metres, static_cast<std::uint32_t>(pattern) + 1);
        patterns[pattern](sheet);
        sheet.centre();
        for (std::size_t i = 0; i < rgba.size() / 4; ++i) rgba[i * 4 + channel] = sheet.byte(i);
        ++channel;
    }
    out.image("Grains/" + grain.name() + ".png", pixels, pixels, rgba);
}

} // namespace

BakeKind grainKind() { return {"grain", "Grains", ".json", bakeGrain}; }
