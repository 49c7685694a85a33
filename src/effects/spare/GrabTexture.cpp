/*
 * Two separate components that feed materials. GrabTexture keeps a second camera while enabled;
 * each late frame it sizes the picture, copies the main camera's view, renders and hands the
 * result to its object's material, while drawDebug() can preview it. testnoise turns four
 * strengths into the values that its material expects, and keeps a running time for the vertical
 * jump.
 */
#include "effects/spare/GrabTexture.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/World.h"

REGISTER_COMPONENT(GrabTexture);
REGISTER_COMPONENT(testnoise);

void GrabTexture::describe(Describe& d) {
    d.field("RTTSliderValue", &GrabTexture::RTTSliderValue)
        .field("ShowRTT", &GrabTexture::ShowRTT)
        .field("Layer", &GrabTexture::Layer)
        .field("TextureFormat", &GrabTexture::TextureFormat)
        .field("Downsampling", &GrabTexture::Downsampling);
}

void GrabTexture::CameraSetup() {
    MainCamera = Camera::main();
    // An object of this name already in the world is reused, and onDisabled() destroys it just
    // like one created here.
    secondaryCamera = World::find("Secondary Camera");
    if (!secondaryCamera) secondaryCamera = SceneObject::create("Secondary Camera");
    secondaryCamera->getOrAdd<Camera>()->setEnabled(false); // draws when asked
}

void GrabTexture::onDisabled() {
    destroyNow(secondaryCamera.get());
    _SceneColor.reset();
}

void GrabTexture::lateFrame() {
    // Values below 1 count as 1, so there is no division by zero. Downsampling 2 on a 1920 by 1080
    // screen gives 960 by 540, and neither side falls below one pixel.
    const int divisor = std::max(Downsampling, 1);
    const int width = std::max(Screen::width() / divisor, 1), height = std::max(Screen::height() / divisor, 1);
    RTT_size = Vec2(width, height);
    // The picture is kept from frame to frame and made anew only when missing or when its size
    // changes.
    if (!_SceneColor || PreviousTextureSize != RTT_size) {
        PreviousTextureSize = RTT_size;
        _SceneColor = RenderTexture::create(width, height, TextureFormat);
        _SceneColor->name = "SceneColor";
    }
    Camera* camera = secondaryCamera ? secondaryCamera->get<Camera>() : nullptr;
    if (!MainCamera || !camera) return;
    camera->clear = MainCamera->clear;
    camera->fieldOfView = MainCamera->fieldOfView;
    camera->layers = Layer;
    camera->target = _SceneColor;
    secondaryCamera->setPlace(MainCamera->object()->position(), MainCamera->object()->rotation());
    camera->render();
    const auto* renderer = object()->get<MeshRenderer>();
    // The material is shared, so other objects that use it show the picture too. All three
    // channels get the same one.
    if (auto material = renderer ? renderer->sharedMaterial() : nullptr)
        for (const char* channel : {"_R", "_G", "_B"}) material->setTexture(channel, _SceneColor);
}

void GrabTexture::drawDebug(DebugGui& gui) {
    if (!_SceneColor) return;
    AspectRatio = RTT_size.x / RTT_size.y;
    // Worked out before the slider is read, so a new value takes effect at the next drawing.
    Scale = Vec2(Screen::width(), Screen::height()) * RTTSliderValue;
    if (!ShowRTT) return;
    gui.texture({10, 100, Scale.x, Scale.y}, *_SceneColor);
    RTTSliderValue = gui.slider({10, 80, 100, 30}, RTTSliderValue, 0, 0.5f);
}

void testnoise::describe(Describe& d) {
    d.field("mmm", &testnoise::mmm)
        .field("scanLineJitter", &testnoise::scanLineJitter)
        .field("verticalJump", &testnoise::verticalJump)
        .field("horizontalShake", &testnoise::horizontalShake)
        .field("colorDrift", &testnoise::colorDrift);
}

void testnoise::frame() {
    if (!mmm) return;
    // Adds up step by step, so a change of verticalJump alters the speed from now on without a
    // leap in the time already run.
    _verticalJumpTime += Clock::delta() * verticalJump * 11.3f;
    // The cube keeps low strengths subtle: 0.5 gives a jitter of 0.00825, and 1 gives 0.052. The
    // second value falls from 1 to 0.4 at 0.5, and is held at 0 from about 0.83 on.
    const float jitter = 0.002f + scanLineJitter * scanLineJitter * scanLineJitter * 0.05f;
    mmm->setVector("_ScanLineJitter", {jitter, maths::clamp01(1 - 1.2f * scanLineJitter), 0, 0});
    mmm->setVector("_VerticalJump", {verticalJump, _verticalJumpTime, 0, 0});
    mmm->setFloat("_HorizontalShake", horizontalShake * 0.2f);
    mmm->setVector("_ColorDrift", {colorDrift * 0.04f, static_cast<float>(Clock::time() * 606.11), 0, 0});
}
