/*
 * Registers scene components that have little or no work to do at run time; TestMat alone acts in
 * each frame, writing to the log what it finds out about its object's renderer and camera.
 */
#include "effects/spare/SceneMarks.h"

#include <utility>

#include <fmt/format.h>

#include "engine/Describe.h"
#include "engine/Log.h"

REGISTER_COMPONENT(TestMat);
REGISTER_COMPONENT(Combine_Test);
REGISTER_COMPONENT(MC_CreateMatCap);
REGISTER_COMPONENT(Buildanglemesh);

void TestMat::lateFrame() {
    // Pads an empty string to a line of 22 plus signs above each message.
    auto tell = [](const char* event) { Log::error(fmt::format("{:+<22}\n{}", "", event)); };
    const auto* renderer = object()->get<MeshRenderer>();
    const bool sees = renderer && renderer->wasVisible();
    // Stores the new state while comparing the old, so each change is told once. The state starts
    // as unseen.
    if (sees != std::exchange(seen_, sees)) tell(sees ? "became visible" : "became invisible");
    if (sees) tell("the object is drawn");
    const auto* camera = object()->get<Camera>();
    if (!camera || !camera->isActive()) return;
    for (const char* event : {"the camera chooses what it draws", "the camera draws", "the camera has drawn"}) tell(event);
}

void MC_CreateMatCap::describe(Describe& d) {
    d.field("screenshotCamera", &MC_CreateMatCap::screenshotCamera)
        .field("previewMaterial", &MC_CreateMatCap::previewMaterial)
        .field("revealOnSave", &MC_CreateMatCap::revealOnSave);
}
