/*
 * Moves particles on the CPU and turns them into one mesh of camera-facing quads per system. Each
 * frame ages and moves the living ones, drops the expired, then emits new ones from bursts and
 * from a running debt of fractions. Drawing rebuilds all quads for the camera it is given, so it
 * changes no particle. Playing, stopping and clearing reach through the object's children, while
 * enabling and disabling affect just the one system.
 */
#include "engine/graphics/Particles.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/graphics/Renderer.h"

void ParticleSystem::describe(Describe& d) {
    using P = ParticleSystem;
    d.field("playOnStart", &P::playOnStart)
        .field("looping", &P::looping)
        .field("duration", &P::duration)
        .field("rate", &P::rate)
        .field("burst", &P::burst)
        .field("most", &P::most)
        .field("lifetime", &P::lifetime)
        .field("speed", &P::speed)
        .field("size", &P::size)
        .field("growth", &P::growth)
        .field("spread", &P::spread)
        .field("area", &P::area)
        .field("gravity", &P::gravity)
        .field("drag", &P::drag)
        .field("spin", &P::spin)
        .field("stretch", &P::stretch)
        .field("nearer", &P::nearer)
        .field("startColor", &P::startColor)
        .field("endColor", &P::endColor)
        .field("additive", &P::additive)
        .field("local", &P::local)
        .field("texture", &P::texture)
        .field("material", &P::material);
}
REGISTER_COMPONENT(ParticleSystem);

namespace {

// Looks don't decide races: the shared random source keeps its order of draws for the rules.
float chance() {
    static std::uint32_t state = 0x2545F491u;
    state ^= state << 13;
    state ^= state >> 17;
    state ^= state << 5;
    return static_cast<float>(state >> 8) / 16777216.0f;
}
float between(Vec2 range) { return range.x + (range.y - range.x) * chance(); }

} // namespace

void ParticleSystem::play() {
    for (ParticleSystem* system : object()->getAllInChildren<ParticleSystem>()) system->start();
}

void ParticleSystem::start() {
    // Playing a system that already emits neither restarts its time nor repeats its burst.
    if (emitting_) return;
    emitting_ = true;
    time_ = owed_ = 0;
    for (int i = 0; i < burst; ++i) emit(0);
}

void ParticleSystem::stop() {
    for (ParticleSystem* system : object()->getAllInChildren<ParticleSystem>()) system->emitting_ = false;
}

void ParticleSystem::clear() {
    for (ParticleSystem* system : object()->getAllInChildren<ParticleSystem>()) system->particles_.clear();
}

bool ParticleSystem::isAlive() const {
    for (const ParticleSystem* system : object()->getAllInChildren<ParticleSystem>())
        if (system->emitting_ || !system->particles_.empty()) return true;
    return false;
}

void ParticleSystem::onEnabled() {
    Listed::onEnabled();
    if (playOnStart) start();
}

void ParticleSystem::onDisabled() {
    Listed::onDisabled();
    particles_.clear();
    emitting_ = false;
}

// `ago` is how long before now the particle was born. It starts that much older and further along
// its path, which spreads the births of one frame instead of releasing them in clumps.
void ParticleSystem::emit(float ago) {
    if (count() >= most) return;
    // The square root spreads directions evenly over the cone instead of crowding its middle. With
    // a spread of 15, a chance of 0.25 gives 7.5 degrees: a quarter of the particles fall within
    // half the angle, about a quarter of the area.
    float turn = chance() * 2 * kPi, lean = std::sqrt(chance()) * spread * kDegToRad;
    Vec3 direction(std::sin(lean) * std::cos(turn), std::sin(lean) * std::sin(turn), std::cos(lean));
    Vec3 start = area * (Vec3(chance(), chance(), chance()) - 0.5f);
    // Local particles stay in the object's space and are brought into the world by addTo; others
    // are fixed in the world at birth and no longer follow the object.
    if (!local) {
        direction = object()->rotation() * direction;
        start = object()->toWorld(start);
    }
    Vec3 velocity = direction * between(speed);
    // The least lifetime of 0.01 keeps the division by it in addTo defined.
    particles_.push_back({start + velocity * ago, velocity, ago, std::max(between(lifetime), 0.01f), between(size),
                          chance() * 360, spin * (chance() * 2 - 1)});
}

void ParticleSystem::frame() {
    float dt = Clock::delta();
    if (dt <= 0) return;
    // Held at 0 so that strong drag stops a particle and never turns it back: drag 30 at a step of
    // 0.05 would give -0.5.
    float slower = std::max(0.0f, 1 - drag * dt);
    for (Particle& p : particles_) {
        p.age += dt;
        p.velocity = p.velocity * slower - kUp * (gravity * dt);
        p.position += p.velocity * dt;
        p.angle += p.spin * dt;
    }
    std::erase_if(particles_, [](const Particle& p) { return p.age >= p.lifetime; });
    // Comes after the movement, so particles still alive after stop() finish their lives.
    if (!emitting_) return;
    time_ += dt;
    if (time_ >= duration) {
        if (!looping) {
            emitting_ = false;
            return;
        }
        // Keeps what ran over: a duration of 1 and a time of 1.25 go on at 0.25. A duration of 0
        // bursts in each frame. However many durations a long frame spans, it brings one burst.
        time_ = duration > 0 ? std::fmod(time_, duration) : 0;
        for (int i = 0; i < burst; ++i) emit(0);
    }
    // Fractions carry over: a rate of 20 at 0.016 seconds adds 0.32, so the fourth frame reaches
    // 1.28, emits one and keeps 0.28. The limit bounds the loop after a long frame. The debt is
    // paid even when emit refuses because the system is full.
    owed_ = std::min(owed_ + rate * dt, static_cast<float>(most));
    while (owed_ >= 1) emit(chance() * dt), owed_ -= 1;
}

void ParticleSystem::addTo(std::vector<DrawItem>& draws, const Camera& camera) {
    if (particles_.empty()) return;
    // Chosen at the first draw with particles and kept from then on. A material that was set is
    // used untouched; otherwise the texture goes onto a copy, not onto what create returned.
    if (!used_) {
        used_ = material ? material : Material::create(additive ? "additive" : "fade");
        if (!used_) return;
        if (!material) {
            used_ = used_->copy();
            used_->setTexture(texture ? texture : softDot());
        }
    }
    if (!mesh_) mesh_ = Mesh::create();
    MeshData& data = mesh_->data;
    std::size_t count = particles_.size();
    data.positions.resize(count * 4);
    data.colors.resize(count * 4);
    data.uvs.resize(count * 4);
    data.indices.resize(count * 6);
    Vec3 right = camera.object()->right(), up = camera.object()->up(), eye = camera.object()->position();
    float scale = local ? object()->worldScale().x : 1;
    for (std::size_t i = 0; i < count; ++i) {
        const Particle& p = particles_[i];
        float t = p.age / p.lifetime, half = p.size * maths::lerp(1, growth, t) * 0.5f * scale;
        Vec3 middle = local ? object()->toWorld(p.position) : p.position, x, y;
        if (stretch > 0) {
            Vec3 way = local ? object()->toWorldDirection(p.velocity) : p.velocity;
            // At right angles to both the movement and the line of sight, so the streak turns
            // about its own path to show the eye its broad side.
            Vec3 side = maths::normalized(glm::cross(way, middle - eye));
            x = side * half;
            // Half the way covered in `stretch` seconds, plus half the size as a cap. Speed 10,
            // stretch 0.1 and half 0.1 give 0.5 + 0.1, a streak 1.2 long.
            y = way * (stretch * 0.5f) + maths::normalized(way) * half;
        } else {
            float c = std::cos(p.angle * kDegToRad) * half, s = std::sin(p.angle * kDegToRad) * half;
            x = right * c + up * s;
            y = up * c - right * s;
        }
        if (nearer > 0) { // and smaller, so that it looks the same
            // Distance and size shrink by the same share, so the view angle stays. At distance 10
            // with `nearer` 1 the share is 0.9; at distance 1 it is held at 0.3, which keeps the
            // quad from reaching the eye. The 1e-3 avoids dividing by zero at the eye itself.
            const float distance = glm::length(middle - eye),
                        share = std::max(distance - nearer, distance * 0.3f) / std::max(distance, 1e-3f);
            middle = eye + (middle - eye) * share;
            x *= share;
            y *= share;
        }
        Vec3* corner = &data.positions[i * 4];
        corner[0] = middle - x - y;
        corner[1] = middle - x + y;
        corner[2] = middle + x + y;
        corner[3] = middle + x - y;
        Color color = maths::lerp(startColor, endColor, t);
        for (std::size_t k = 0; k < 4; ++k) data.colors[i * 4 + k] = color;
        Vec2* uv = &data.uvs[i * 4];
        uv[0] = {0, 0};
        uv[1] = {0, 1};
        uv[2] = {1, 1};
        uv[3] = {1, 0};
        auto first = static_cast<std::uint32_t>(i * 4);
        // Two triangles over the diagonal from corner 0 to corner 2, in the order the corners were
        // laid down above.
        const std::uint32_t corners[] = {0, 1, 2, 0, 2, 3};
        for (std::size_t k = 0; k < 6; ++k) data.indices[i * 6 + k] = first + corners[k];
    }
    mesh_->changed();
    if (!camera.sees(mesh_->minimum, mesh_->maximum)) return;
    Vec3 middle = (mesh_->minimum + mesh_->maximum) * 0.5f;
    // The corners are already in world space, hence the identity matrix. The whole system gets one
    // depth, that of its box's middle along the camera's forward direction.
    draws.push_back({nullptr, mesh_, 0, used_, Mat4(1), glm::dot(middle - eye, camera.object()->forward())});
}
