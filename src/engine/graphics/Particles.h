#pragma once
// Smoke, sparks, rain and flames: many small pictures that always face the camera.

#include <memory>
#include <vector>

#include "engine/graphics/Graphics.h"

struct DrawItem;

// Particles leave along the object's forward direction. Ranges are "least most"; each particle draws its own value.
class ParticleSystem final : public Listed<ParticleSystem> {
public:
    static void describe(Describe& d);

    bool playOnStart = true; // whenever it is switched on
    bool looping = true;
    float duration = 1; // scaled seconds of emission; when looping, the time between bursts
    float rate = 20;    // particles per second
    int burst = 0;      // at once, at the start
    int most = 200;     // alive at the same time
    Vec2 lifetime{1};   // seconds
    Vec2 speed{1};      // metres per second
    Vec2 size{0.3f};    // metres
    float growth = 1;   // size at the end of its life, as a multiple
    float spread = 15;  // degrees around forward
    Vec3 area{0};       // metres; starts anywhere in this box around the object
    float gravity = 0;  // metres per second squared, downwards
    float drag = 0;     // share of the speed lost per second
    float spin = 0;     // degrees per second, either way
    float stretch = 0;  // seconds of movement that a streak covers; 0: round
    float nearer = 0;   // metres that it covers things in front of it: keeps smoke from being cut by the ground
    Color startColor{1}, endColor{1, 1, 1, 0};
    bool additive = false;              // shines instead of covering
    bool local = false;                 // moves along with the object
    std::shared_ptr<Texture> texture;   // null: a soft dot
    std::shared_ptr<Material> material; // null: fade or additive, with the texture

    void play();  // with the systems on its children
    void stop();  // no new ones; those alive go on
    void clear(); // all gone at once
    bool isPlaying() const { return emitting_; }
    bool isAlive() const; // it or one on its children emits or has particles left
    int count() const { return static_cast<int>(particles_.size()); }

    void onEnabled() override;
    void frame() override;
    void onDisabled() override;

    void addTo(std::vector<DrawItem>& draws, const Camera& camera); // as the camera sees them

private:
    struct Particle {
        Vec3 position, velocity;
        float age, lifetime, size, angle, spin;
    };
    void start();
    void emit(float ago);
    std::vector<Particle> particles_;
    bool emitting_ = false;
    float time_ = 0, owed_ = 0; // since the start; share of the next particle
    std::shared_ptr<Mesh> mesh_;
    std::shared_ptr<Material> used_;
};

std::shared_ptr<Texture> softDot(); // white, fading out from its middle

// Particles, lens flares and projected shadows, as the camera sees them.
void addCards(const Camera& camera, std::vector<DrawItem>& draws);
