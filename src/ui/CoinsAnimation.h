#pragma once
// Icons of a currency that spring out of the control that paid it and fly into the counter that shows it.

#include <array>
#include <vector>

#include "core/Action.h"
#include "engine/Component.h"
#include "engine/Maths.h"
#include "engine/Names.h"

class Camera;

NAMED_ENUM(fly_type, Coin, Gem, exp, dKey, cKey, bKey, aKey, sKey)

// Body of MsgType::PlayCoinsAnimation. The garage's top bar and the race's display add the counter as the target.
struct CoinsAnimationData {
    fly_type type = fly_type::Coin;
    Vec3 source{0}; // position() of the control that pays
    int count = 10; // of icons; keys only, everything else comes as a full burst
    Action completeAction;
};

// One in each scene's interface, on a canvas above all that pays or counts.
class CoinsAnimation : public Component {
public:
    static void describe(Describe& d);
    static inline Ref<CoinsAnimation> Instance;

    // Seconds-like measure of the way, 0 without an instance: then nothing shows and nobody is called. One callback is kept for
    // all bursts: the latest one runs when the first burst ends.
    static float Play(fly_type type, Vec3 source, Vec3 target, int count, float rate, const Action& complete, bool withGeteffect);
    static inline Action flyComplete;
    float BeginAnimation(fly_type type, Vec3 source, Vec3 target, int count, float rate, bool withGeteffect);

    Ref<Camera> sceneCamera; // bursts stay over their place in the scene while it moves; the main camera when not set
    // Over 0..1 of each half second.
    Curve mMoveSpeedCurve, mMoveCoinScaleCurve, mMoveCoinBombSpeedCurve;
    int coinCount = 15;  // icons of a kind
    float bombRange = 5; // units around the source where icons appear; also how hard they are pushed apart

    void created() override;
    void destroyed() override;

private:
    struct Coin {
        Ref<SceneObject> mTransform;
        float BombTime = 0, mMoveTime = 0; // seconds in the burst, then in flight
        int burst = 0;                     // that released it last and moves it
    };
    using Pool = std::vector<Coin>;
    Task COIN(); // fills the pools
    Task OnAnimation(fly_type type, Vec3 source, Vec3 target, int count, float flyTime);
    void addCoin(Pool& pool, int index, Vec3 source, int burst);
    bool move(Coin& coin, Vec3 source, Vec3 target, float flyTime) const; // false: it has arrived
    Pool& poolOf(fly_type type);

    std::array<Pool, 10> pools; // by kind; the last two also hold experience
    int expCurCount = 0;        // experience takes turns between its three pools
    int bursts = 0;
};
