/*
 * Builds one house at a time as quads and triangles, and works out the paint of its walls for
 * pictures drawn without the shader. build() settles the heights, raises ground floor and storeys,
 * closes the roof and then hangs things on the front. These steps share corner_, which shrinks on
 * the way up a stepped tower and is restored for the front, so their order matters. The walls
 * carry window kind and house number in the alpha of their colour, which paintHouse() takes apart
 * again.
 */
#include "House.h"

#include <algorithm>

#include <glm/gtc/matrix_transform.hpp>

namespace {

constexpr Color kIron{0.14f, 0.13f, 0.14f, 0};

Vec3 up(Vec2 place, float height) { return {place.x, height, place.y}; }

// Holds references only and lives for one call of buildHouse(). Every draw from random_ shifts the
// ones after it, so a draw added or moved changes this house and the later ones of the same
// generator.
class Builder {
public:
    Builder(const HouseStyle& style, const HouseSite& site, const SceneryProps& props, SceneryRandom& random, HouseMeshes& to)
        : style_(style), site_(site), props_(props), random_(random), to_(to), corner_(site.corners) {
        wall_ = Color(Vec3(style.walls[random.pick(style.walls.size())]) * random.range(0.9f, 1.08f), 0);
        house_ = static_cast<int>(random.pick(16));
        right_ = glm::normalize(corner_[1] - corner_[0]);
        // right_ turned by a quarter: a front along (1, 0) looks towards (0, -1), provided the
        // corners come in the order HouseSite asks for.
        out_ = glm::normalize(Vec2(right_.y, -right_.x));
        length_ = glm::length(corner_[1] - corner_[0]);
    }

    void build() {
        const auto floors = std::max(1, static_cast<int>(std::round(random_.range(style_.floors.x, style_.floors.y))));
        const float ground = style_.shops.empty() ? style_.floorHeight : style_.shopHeight;
        first_ = site_.floor + ground;
        // The 0.7 m are wall above the last windows. Five floors of 3.4 m, no shops and a pavement
        // at 0 give first_ = 3.4 and top_ = 3.4 + 13.6 + 0.7 = 17.7.
        top_ = first_ + static_cast<float>(floors - 1) * style_.floorHeight + 0.7f;
        groundFloor();
        float from = first_;
        const auto whole = corner_;
        for (int step = 0; step <= style_.steps; ++step) {
            const float share = static_cast<float>(step + 1) / static_cast<float>(style_.steps + 1);
            // The root lengthens the lowest tier. One step and 40 m above first_ give sqrt(1/2) *
            // 0.9 * 40 = 25.46, so 25 m below and 15 m above.
            const float to = step == style_.steps ? top_ : first_ + std::round((top_ - first_) * std::sqrt(share) * 0.9f);
            storeys(from, to, step == 0);
            if (step == style_.steps) break;
            // Before the corners move in, so that the ledge around the next tier is covered.
            roof(to);
            from = to;
            const Vec2 middle = (corner_[0] + corner_[1] + corner_[2] + corner_[3]) * 0.25f;
            for (Vec2& c : corner_) c = glm::mix(c, middle, 0.2f);
        }
        // The corners are still those of the topmost tier, which roof and prop stand on.
        if (style_.gable > 0)
            gable();
        else
            roof(top_);
        onRoof();
        corner_ = whole;
        // On a stepped tower the full front has no wall at top_ to carry a cornice.
        if (style_.cornice > 0 && !style_.steps) cornice();
        front();
    }

private:
    // Left and right are as seen from outside. Texture coordinates count whole windows across and
    // floors upwards: 14 m at 2.4 m a window give 5.83, so 6 windows. A wall without height is
    // left out, as below the pavement where foot equals floor.
    void wall(Vec2 left, Vec2 right, float low, float high, float firstFloor, int side, int windows) {
        const float along = glm::length(right - left), floors = (high - low) / style_.floorHeight;
        if (along < 0.1f || high <= low) return;
        // Each side starts 16 cells after the one before, so that the sides do not light the same
        // windows.
        const float count = std::max(1.0f, std::round(along / style_.windowWidth)), u = static_cast<float>(side * 16);
        Color color = wall_;
        // Balcony (4) in house 5 gives 69, which paintHouse() splits into 69 / 16 and 69 % 16.
        color.a = static_cast<float>(windows * 16 + house_) / 255.0f;
        to_.walls.texturedQuad(up(left, low), up(left, high), up(right, high), up(right, low), {u, firstFloor},
                               {u + count, firstFloor + floors}, color);
    }

    void groundFloor() {
        const auto& c = corner_;
        // Below the windows the side walls are plain; nobody looks into the gaps between houses.
        if (site_.openRight) wall(c[1], c[2], site_.foot, first_, 0, 1, HouseStyle::Blank);
        if (site_.openBack) wall(c[2], c[3], site_.foot, first_, 0, 2, HouseStyle::Blank);
        if (site_.openLeft) wall(c[3], c[0], site_.foot, first_, 0, 3, HouseStyle::Blank);
        if (style_.shops.empty()) {
            wall(c[0], c[1], site_.floor, first_, 0, 0, style_.windows);
            wall(c[0], c[1], site_.foot, site_.floor, 0, 0, HouseStyle::Blank);
            return;
        }
        wall(c[0], c[1], site_.foot, site_.floor, 0, 0, HouseStyle::Blank);
        const int shops = std::max(1, static_cast<int>(std::round(length_ / style_.shopWidth)));
        for (int i = 0; i < shops; ++i) {
            const Vec2 a = glm::mix(c[0], c[1], static_cast<float>(i) / static_cast<float>(shops)),
                       b = glm::mix(c[0], c[1], static_cast<float>(i + 1) / static_cast<float>(shops));
            const std::string& name = style_.shops[random_.pick(style_.shops.size())];
            picture(name, up(a, site_.floor), up(a, first_), up(b, first_), up(b, site_.floor), style_.shopGlow);
            if (style_.shopGlow > 0.3f)
                lamp(name, up((a + b) * 0.5f + out_ * 1.5f, site_.floor + 2.5f), style_.shopGlow * 0.7f, 13);
        }
    }

    // Floor 0 is the ground floor. Higher tiers may start at a fraction, which keeps the rows of
    // windows running on across a step: 25 m above first_ at 3.4 m a floor begin at 8.35.
    void storeys(float low, float high, bool atStreet) {
        const auto& c = corner_;
        const float floor = 1 + (low - first_) / style_.floorHeight;
        wall(c[0], c[1], low, high, floor, 0, style_.windows);
        // Neighbours hide the sides of the lowest tier only; the ones above stand back and show
        // all four walls.
        if (site_.openRight || !atStreet) wall(c[1], c[2], low, high, floor, 1, style_.windows);
        if (site_.openBack || !atStreet) wall(c[2], c[3], low, high, floor, 2, style_.windows);
        if (site_.openLeft || !atStreet) wall(c[3], c[0], low, high, floor, 3, style_.windows);
    }

    void roof(float height) {
        Color color = style_.roof;
        color.a = static_cast<float>(HouseStyle::Blank * 16) / 255.0f;
        const auto& c = corner_;
        to_.walls.quad(up(c[0], height), up(c[3], height), up(c[2], height), up(c[1], height), color);
    }

    void gable() { // the ridge runs along the street
        const auto& c = corner_;
        const Vec3 left = up((c[0] + c[3]) * 0.5f, top_ + style_.gable), right = up((c[1] + c[2]) * 0.5f, top_ + style_.gable);
        Color color = style_.roof, wall = wall_;
        // Roof and end walls lie in the wall mesh, so without the kind Blank they would get
        // windows.
        color.a = wall.a = static_cast<float>(HouseStyle::Blank * 16) / 255.0f;
        to_.walls.quad(up(c[0], top_), left, right, up(c[1], top_), color);
        to_.walls.quad(up(c[2], top_), right, left, up(c[3], top_), color);
        to_.walls.triangle(up(c[1], top_), right, up(c[2], top_), wall);
        to_.walls.triangle(up(c[3], top_), left, up(c[0], top_), wall);
    }

    void cornice() {
        const Vec2 reach = out_ * style_.cornice;
        const Vec2 a = corner_[0], b = corner_[1];
        const float low = top_ - 0.55f, high = top_ + 0.12f;
        // The front edge shows from afar, so it goes into both meshes; underside and top go into
        // the near one.
        for (SceneryMesh* mesh : {&to_.trim, &to_.far})
            mesh->quad(up(a + reach, low), up(a + reach, high), up(b + reach, high), up(b + reach, low), style_.trim);
        to_.trim.quad(up(a, low), up(a + reach, low), up(b + reach, low), up(b, low), Color(Vec3(style_.trim) * 0.7f, 0));
        to_.trim.quad(up(a + reach, high), up(a, high), up(b, high), up(b + reach, high), style_.trim);
    }

    void onRoof() {
        if (style_.roofs.empty() || random_.value() > style_.roofChance) return;
        const std::string& name = style_.roofs[random_.pick(style_.roofs.size())];
        const SceneryProp* prop = props_.find(name, random_.pick(64));
        if (!prop) throw std::runtime_error("there is no shape \"" + name + "\" for the roofs of houses");
        const Vec2 middle = (corner_[0] + corner_[1] + corner_[2] + corner_[3]) * 0.25f;
        const Vec2 place = middle + right_ * random_.range(-0.15f, 0.15f) * length_;
        // With out_ = (0, -1) the yaw is 0, so it is the -z side of a prop that faces the street.
        const float yaw = std::atan2(-out_.x, -out_.y);
        const Mat4 matrix = glm::translate(Mat4(1), up(place, top_)) * glm::mat4_cast(maths::euler(0, yaw * kRadToDeg, 0));
        to_.trim.append(prop->solid, matrix);
        to_.far.append(prop->far, matrix);
        to_.signs.append(prop->signs, matrix);
    }

    // --- what hangs on the front

    void front() {
        if (!style_.awnings.empty() && random_.value() < style_.awningChance) awning();
        if (random_.value() < style_.screenChance) screen();
        if (random_.value() < style_.stairs)
            stairs();
        else if (random_.value() < style_.bladeChance)
            blade();
    }

    void awning() {
        const Color color = style_.awnings[random_.pick(style_.awnings.size())];
        const float high = first_ - 0.5f, low = high - 0.8f, from = random_.range(0.02f, 0.2f), to = random_.range(0.7f, 0.98f);
        const Vec2 a = glm::mix(corner_[0], corner_[1], from), b = glm::mix(corner_[0], corner_[1], to), reach = out_ * 1.5f;
        to_.trim.quad(up(a + reach, low), up(a, high), up(b, high), up(b + reach, low), color);
        to_.trim.quad(up(a + reach, low - 0.3f), up(a + reach, low), up(b + reach, low), up(b + reach, low - 0.3f),
                      Color(Vec3(color) * 0.8f, 0));
    }

    Vec2 shape(const SignSheet::Region& region) const { // width to height
        // Regions are fractions of the sheet; without its pixels the ratio would be wrong on a
        // sheet that is not square.
        const TrackPicture& sheet = props_.signs().picture;
        return (region.high - region.low) * Vec2(sheet.width, sheet.height);
    }

    void blade() {
        const std::string& name = style_.blades[random_.pick(style_.blades.size())];
        const Vec2 size = shape(region(name));
        // A picture too tall for the wall is made narrower: at 1 to 4 with 4 m of room it becomes
        // 1 m by 4 m. Below 0.6 m the sign is left out.
        const float room = top_ - first_ - 0.6f, width = std::min(random_.range(1.3f, 1.9f), room * size.x / size.y);
        const float height = width * size.y / size.x, low = first_ + 0.4f + random_.value() * std::min(room - height, 5.0f);
        if (width < 0.6f) return;
        const Vec2 near = glm::mix(corner_[0], corner_[1], random_.range(0.15f, 0.85f)) + out_ * 0.3f, far = near + out_ * width;
        const Vec2 thick = right_ * 0.12f;
        // Two faces back to back. The second starts at the outer edge, so that its picture is not
        // mirrored.
        picture(name, up(near - thick, low), up(near - thick, low + height), up(far - thick, low + height), up(far - thick, low),
                style_.bladeGlow);
        picture(name, up(far + thick, low), up(far + thick, low + height), up(near + thick, low + height), up(near + thick, low),
                style_.bladeGlow);
        to_.trim.quad(up(far - thick, low), up(far - thick, low + height), up(far + thick, low + height), up(far + thick, low),
                      kIron);
        lamp(name, up(far + out_ * 0.6f, low + height * 0.3f), style_.bladeGlow, 16);
    }

    void screen() {
        const std::string& name = style_.screens[random_.pick(style_.screens.size())];
        const Vec2 size = shape(region(name));
        float width = length_ * 0.86f, height = width * size.y / size.x;
        // The width needs the old height, so it is scaled first: 8.6 m by 8.6 m with 6 m of room
        // becomes 6 m by 6 m.
        if (const float room = (top_ - first_) * 0.8f; height > room) width *= room / height, height = room;
        const Vec2 middle = (corner_[0] + corner_[1]) * 0.5f + out_ * 0.35f, half = right_ * (width / 2);
        const float low = glm::mix(first_ + 0.5f, top_ - height - 0.5f, random_.range(0.3f, 1));
        picture(name, up(middle - half, low), up(middle - half, low + height), up(middle + half, low + height),
                up(middle + half, low), style_.screenGlow);
        lamp(name, up(middle + out_ * 3.0f, low), style_.screenGlow * 1.6f, 26);
    }

    void stairs() {
        const float width = 3.4f, reach = 1.2f, at = random_.range(0.5f * width, length_ - 0.5f * width);
        if (length_ < width + 1) return;
        const Vec2 a = corner_[0] + right_ * (at - width / 2), b = a + right_ * width, out = out_ * reach;
        bool turned = false;
        // A platform per storey, ending 2 m below top_. With first_ 3.4, top_ 17.7 and floors of
        // 3.4 m they lie at 3.6, 7, 10.4 and 13.8.
        for (float y = first_ + 0.2f; y < top_ - 2; y += style_.floorHeight, turned = !turned) {
            to_.trim.quad(up(a, y), up(a + out, y), up(b + out, y), up(b, y), kIron); // from below
            for (float bar : {0.0f, 0.95f})
                to_.trim.quad(up(a + out, y + bar), up(a + out, y + bar + 0.14f), up(b + out, y + bar + 0.14f),
                              up(b + out, y + bar), kIron);
            // The topmost platform gets no flight, as there is none above it to reach.
            if (y + style_.floorHeight >= top_ - 2) break;
            const Vec2 from = (turned ? b : a) + out * 0.6f, to = (turned ? a : b) + out * 0.6f;
            const float high = y + style_.floorHeight;
            // Flights change direction from floor to floor; listing the corners from the other end
            // keeps the quad facing the street.
            if (turned)
                to_.trim.quad(up(to, high), up(to, high + 0.3f), up(from, y + 0.3f), up(from, y), kIron);
            else
                to_.trim.quad(up(from, y), up(from, y + 0.3f), up(to, high + 0.3f), up(to, high), kIron);
        }
    }

    // --- pictures

    const SignSheet::Region& region(const std::string& name) const {
        const auto& all = props_.signs().regions;
        const auto found = all.find(name);
        if (found == all.end()) throw std::runtime_error("there is no picture \"" + name + "\" for houses");
        return found->second;
    }
    void picture(const std::string& name, Vec3 a, Vec3 b, Vec3 c, Vec3 d, float glow) {
        const SignSheet::Region& part = region(name);
        to_.signs.texturedQuad(a, b, c, d, part.low, part.high, Color(1, 1, 1, glow));
    }
    void lamp(const std::string& name, Vec3 at, float strength, float reach) {
        if (strength > 0.1f) to_.lamps.push_back({at, linearColor(region(name).mean) * strength, reach});
    }

    const HouseStyle& style_;
    const HouseSite& site_;
    const SceneryProps& props_;
    SceneryRandom& random_;
    HouseMeshes& to_;
    std::array<Vec2, 4> corner_;
    Color wall_{1};
    int house_ = 0;
    Vec2 right_{1, 0}, out_{0, -1}; // along the front, towards the street
    float length_ = 0, first_ = 0, top_ = 0;
};

// From 0 up to 1, and the same for the same cell each time, so a window does not change between
// pictures.
float hash(Vec2 cell) {
    const Vec3 q = glm::fract(Vec3(cell.x, cell.y, cell.x) * 0.1031f);
    const Vec3 r = q + glm::dot(q, Vec3(q.y, q.z, q.x) + 33.33f);
    return glm::fract((r.x + r.y) * r.z);
}

} // namespace

void buildHouse(const HouseStyle& style, const HouseSite& site, const SceneryProps& props, SceneryRandom& random,
                HouseMeshes& to) {
    Builder(style, site, props, random, to).build();
}

Vec3 paintHouse(const WindowLight& light, Color color, Vec2 uv) {
    // Half width and half height of the pane within its cell, in the order of HouseStyle::Windows.
    // Ribbon's 0.5 joins the panes into a band; Blank's zeros leave wall.
    static constexpr Vec2 kHalf[] = {{0.27f, 0.3f},  {0.5f, 0.27f}, {0.46f, 0.44f}, {0.2f, 0.38f},
                                     {0.36f, 0.34f}, {0, 0},        {0.24f, 0.34f}};
    // The half rounds to the nearest code; the limit keeps kind within kHalf.
    const int code = static_cast<int>(color.a * 255 + 0.5f), kind = std::min(code / 16, 6);
    const Vec2 cell = glm::floor(uv), at = glm::abs(uv - cell - 0.5f);
    if (at.x > kHalf[kind].x || at.y > kHalf[kind].y) return Vec3(color);
    const float chance = hash(cell + static_cast<float>(code % 16) * 17.0f);
    // Each floor has 0.3 to 1.7 times the wanted share of lit windows. A share of 0.1 and a hash
    // of 0.5 give 0.1: a chance of 0.05 is then warm, 0.08 cool and 0.2 unlit glass.
    const float lit = light.lit * (0.3f + 1.4f * hash(Vec2(cell.y, code)));
    if (chance > lit) return Vec3(light.glass) * (0.35f + 0.65f * glm::dot(Vec3(color), Vec3(0.6f)));
    return Vec3(chance < lit * 0.7f ? light.warm : light.cool) * (0.55f + 0.45f * hash(Vec2(cell.y, cell.x) + 5.0f));
}
