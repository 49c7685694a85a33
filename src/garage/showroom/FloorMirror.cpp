/*
 * Draws the picture that a mirroring floor shows. Late in each frame the second camera takes over
 * the main one's lens and its place reflected in the ground, and draws into a texture that the
 * floor's material reads. Without high quality the camera is off and the material's "_Mirror" is
 * 0.
 */
#include "garage/showroom/FloorMirror.h"

#include "core/LocalDB.h"
#include "engine/Describe.h"
#include "engine/SceneObject.h"

REGISTER_COMPONENT(FloorMirror);
namespace {
// The constant exists for its initializer, which sets the step order at program start. The mirror
// copies the main camera, so it has to run after components that still move that one in
// lateFrame(), as DragRotateCamera does.
const bool afterOtherCameras [[maybe_unused]] = (setStepOrder<FloorMirror>(1000), true);
}

void FloorMirror::describe(Describe& d) { d.field("floor", &FloorMirror::floor).field("share", &FloorMirror::share); }

void FloorMirror::lateFrame() {
    const Camera* main = Camera::main();
    auto* mirror = object()->get<Camera>();
    if (!main || !mirror || !floor) return;
    const bool wanted = LocalDB::isHighQuality(); // the scene is drawn twice
    if (wanted != mirror->isEnabled()) {
        mirror->setEnabled(wanted);
        floor->material()->setFloat("_Mirror", wanted ? 1 : 0);
    }
    if (!wanted) return;
    mirror->fieldOfView = main->fieldOfView;
    mirror->nearPlane = main->nearPlane;
    mirror->farPlane = main->farPlane;

    // Seen from below with the same up, the picture stands upside down; the floor's shader turns it over.
    const float ground = object()->parent() ? object()->parent()->position().y : 0;
    auto below = [](Vec3 v) { return Vec3(v.x, -v.y, v.z); };
    const SceneObject* eye = main->object();
    // Heights are taken relative to the ground, negated and put back: with the ground at 1, an eye
    // at 3 lands at -(3 - 1) + 1 = -1.
    object()->setPlace(below(eye->position() - Vec3(0, ground, 0)) + Vec3(0, ground, 0),
                       maths::lookRotation(below(eye->forward()), -below(eye->up())));

    const Vec2 size = main->pixelSize() * share;
    // With a share of 0.4, 1920 x 1080 gives 768 x 432. At least one pixel is kept, as a picture
    // size of 0 would make no valid texture.
    const int width = std::max(1, static_cast<int>(size.x)), height = std::max(1, static_cast<int>(size.y));
    // A new texture is made just when the size changes, not in every frame.
    if (mirror->target && mirror->target->width == width && mirror->target->height == height) return;
    mirror->target = RenderTexture::create(width, height);
    mirror->target->repeats = false;
    floor->material()->setTexture(mirror->target);
    // Needed here too, because a camera that is already enabled at the start never passes through
    // the switch above.
    floor->material()->setFloat("_Mirror", 1);
}
