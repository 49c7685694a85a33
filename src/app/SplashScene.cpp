/*
 * Starts the mobile services, then lets two frames pass in a coroutine before it loads the garage,
 * which would otherwise hold up the title.
 */
#include "app/SplashScene.h"

#include "core/services/VornSdk.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/World.h"

REGISTER_COMPONENT(SplashScene);

void SplashScene::created() {
    Log::routine("SplashScene Started", LogType::Warning);
    VornSdk::Init();
    run(toGarage());
}

Task SplashScene::toGarage() {
    co_await nextFrame();
    co_await nextFrame(); // the title's picture is on the screen
    World::load("Garage");
}
