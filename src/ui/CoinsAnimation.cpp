/*
 * Flies pooled icons from a source to a target, each burst in its own coroutine. COIN fills the
 * pools shortly after creation; Play stores the callback and starts OnAnimation, which releases
 * one icon a frame and moves its icons until all are done. Each icon is first pushed outwards and
 * then drawn to the target, for kPhase seconds each. Bursts share the pools, and the burst number
 * on an icon tells which coroutine may move it.
 */
#include "ui/CoinsAnimation.h"

#include "core/AudioPlayer.h"
#include "core/config/XGamePrefabs.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Ui.h"

REGISTER_COMPONENT(CoinsAnimation);

namespace {

constexpr float kPhase = 0.5f; // seconds of burst and of flight
constexpr float kInScene = 5;  // metres before the camera where a burst is held
constexpr int kMostIcons = 20, kFullBurst = 15;

// Converts between pixels and viewport shares: 960 of 1920 pixels is 0.5.
Vec2 screenSize() { return {Screen::width(), Screen::height()}; }

} // namespace

void CoinsAnimation::describe(Describe& d) {
    d.field("sceneCamera", &CoinsAnimation::sceneCamera)
        .field("mMoveSpeedCurve", &CoinsAnimation::mMoveSpeedCurve)
        .field("mMoveCoinScaleCurve", &CoinsAnimation::mMoveCoinScaleCurve)
        .field("mMoveCoinBombSpeedCurve", &CoinsAnimation::mMoveCoinBombSpeedCurve)
        .field("coinCount", &CoinsAnimation::coinCount)
        .field("bombRange", &CoinsAnimation::bombRange);
}

void CoinsAnimation::created() {
    Instance = this;
    run(COIN());
}

void CoinsAnimation::destroyed() {
    // Another instance may have taken the place already and must keep it.
    if (Instance == this) Instance = nullptr;
}

// Until this has filled the pools, a burst finds no icons, waits one frame and calls its callback.
Task CoinsAnimation::COIN() {
    co_await seconds(0.2f);
    const XGamePrefabs* prefabs = XGamePrefabs::instance;
    if (!prefabs) co_return;
    // The first eight follow the order of fly_type. The last two repeat experience, which so has
    // pools 2, 8 and 9.
    const SceneObject* templates[] = {prefabs->coinsAnmationPrefab, prefabs->gemsAnimationPrefab, prefabs->expAnimationPrefab,
                                      prefabs->dKeyAnimationPrefab, prefabs->cKeyAnimationPrefab, prefabs->bKeyAnimationPrefab,
                                      prefabs->aKeyAnimationPrefab, prefabs->sKeyAnimationPrefab, prefabs->expAnimationPrefab,
                                      prefabs->expAnimationPrefab};
    for (std::size_t kind = 0; kind < pools.size(); ++kind)
        for (int i = 0; templates[kind] && i < coinCount; ++i) {
            SceneObject* icon = clone(templates[kind], object());
            icon->setActive(false);
            pools[kind].push_back({icon});
        }
}

float CoinsAnimation::Play(fly_type type, Vec3 source, Vec3 target, int count, float rate, const Action& complete,
                           bool withGeteffect) {
    if (!Instance) return 0;
    flyComplete = complete;
    return Instance->BeginAnimation(type, source, target, count, rate, withGeteffect);
}

float CoinsAnimation::BeginAnimation(fly_type type, Vec3 source, Vec3 target, int count, float, bool) {
    // With canvas scale 2, a way of 1000 gives 1000 / 2 / 250 = 2. The result strengthens the pull
    // in move(); the flight of an icon still lasts kPhase.
    float flyTime = glm::length(target - source) / Canvas::scaleAt(object()) / 250;
    run(OnAnimation(type, source, target, maths::clamp(count, 1, kMostIcons), flyTime));
    return flyTime;
}

CoinsAnimation::Pool& CoinsAnimation::poolOf(fly_type type) {
    // For experience, a count of 0 gives its own pool 2, 1 gives 7 + 1 = 8 and 2 gives 9.
    if (type != fly_type::exp || expCurCount == 0) return pools[static_cast<std::size_t>(type)];
    return pools[static_cast<std::size_t>(7 + expCurCount)];
}

void CoinsAnimation::addCoin(Pool& pool, int index, Vec3 source, int burst) {
    Coin& coin = pool[static_cast<std::size_t>(index)];
    if (!coin.mTransform) return;
    // Restarts both clocks and hands the icon to this burst, even if an older one is still moving
    // it.
    coin = {coin.mTransform, 0, 0, burst};
    float spread = bombRange * Canvas::scaleAt(object());
    coin.mTransform->setPosition(source + Vec3(rng::range(-spread, spread), rng::range(-spread, spread), 0));
    coin.mTransform->setLocalScale(Vec3(1));
    coin.mTransform->setActive(true);
}

bool CoinsAnimation::move(Coin& coin, Vec3 source, Vec3 target, float flyTime) const {
    SceneObject* icon = coin.mTransform;
    if (!icon) return false;
    const float dt = Clock::delta();
    const Vec3 place = icon->position();
    if (coin.BombTime < kPhase) {
        float share = dt * 0.6f * mMoveCoinBombSpeedCurve.at(coin.BombTime / kPhase);
        // The push grows with the distance from the source. With a step of 0.02 s, a curve value
        // of 1 and range 5, the icon moves 0.02 * 0.6 * 5 = 6% further out.
        icon->setPosition(place + (place - source) * bombRange * maths::clamp(share, 0.0f, 1.0f));
        coin.BombTime += dt;
        return true;
    }
    float share = dt * 30 * flyTime * mMoveSpeedCurve.at(coin.mMoveTime / kPhase);
    // Covers a share of the remaining way. With a step of 0.02 s and a curve value of 1, flyTime 1
    // gives 60%; flyTime 2 gives 1.2, which the clamp cuts to 1 so that the icon does not
    // overshoot.
    icon->setPosition(place + (target - place) * maths::clamp(share, 0.0f, 1.0f));
    icon->setLocalScale(Vec3(mMoveCoinScaleCurve.at(coin.mMoveTime / kPhase)));
    coin.mMoveTime += dt;
    if (coin.mMoveTime < kPhase) return true;
    // Time ends the flight, not distance. The icon stays in its pool for the next burst.
    icon->setActive(false);
    return false;
}

Task CoinsAnimation::OnAnimation(fly_type type, Vec3 source, Vec3 target, int count, float flyTime) {
    const int burst = ++bursts;
    Ref<Camera> camera = sceneCamera ? sceneCamera.get() : Camera::main();
    const Vec3 held = camera ? camera->viewportToWorld({Vec2(source) / screenSize(), kInScene}) : Vec3(0);
    // Advanced before the pool is chosen, so the first experience burst uses pool 8, then come 9
    // and 2.
    if (type == fly_type::exp) expCurCount = (expCurCount + 1) % 3;
    // Relies on Coin, Gem and exp standing before the keys in fly_type.
    if (type <= fly_type::exp) count = kFullBurst;
    int left = std::min(count, static_cast<int>(poolOf(type).size()));
    if (left == 0) co_await nextFrame(); // nothing to fly: ends like any other, after the call

    std::vector<Coin*> flying;
    while (true) {
        if (camera)
            if (Vec3 seen = camera->worldToViewport(held); seen.z > 0) source = {Vec2(seen) * screenSize(), source.z};
        // No icon is released while the clock stands still. Indices run downwards: 15 icons use 14
        // to 0.
        if (Clock::delta() > 0 && left > 0) {
            Pool& pool = poolOf(type);
            // Another experience burst may have switched pools since the count was taken, so the
            // index is checked against the current one.
            if (--left < static_cast<int>(pool.size())) {
                addCoin(pool, left, source, burst);
                // The pointer stays valid because the pools grow in COIN alone, before a burst can
                // find an icon in them.
                flying.push_back(&pool[static_cast<std::size_t>(left)]);
            }
        }
        // An icon taken over by a newer burst is dropped without moving it; otherwise two
        // coroutines would pull at it.
        std::erase_if(flying, [&](Coin* coin) { return coin->burst != burst || !move(*coin, source, target, flyTime); });
        if (flying.empty() && left == 0) break;
        co_await nextFrame();
    }

    // Emptied before the call, so that the callback can start another burst with a callback of its
    // own.
    callIfSet(std::exchange(flyComplete, {}));
    if (type == fly_type::Coin) AudioPlayer::play("sfx_ui_coinfly_get");
    if (type == fly_type::Gem) AudioPlayer::play("sfx_ui_gemfly_get");
    if (type == fly_type::exp) AudioPlayer::play("sfx_ui_expfly_get");
}
