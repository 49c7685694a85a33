/*
 * Gives image effects their shared helpers and builds one effect on them, a blur that can spare
 * what is near. The material made when the component comes up serves all passes: onImage shrinks
 * the source, blurs it in steps, makes and blurs a mask from the depth if there is one, and joins
 * them in a last draw to null. Values are set on that one material just before each draw, so the
 * order of setting and drawing matters.
 */
#include "engine/graphics/ImageEffect.h"

#include <algorithm>

#include "engine/Describe.h"
#include "engine/Log.h"

REGISTER_COMPONENT(Defocus);

void ImageEffect::describe(Describe& d) {
    CameraEffect::describe(d);
    d.field("resolution", &ImageEffect::resolution);
}

std::shared_ptr<Material> ImageEffect::materialOf(const char* shader) {
    auto material = Material::create(shader);
    if (!material) Log::error(std::string("#ERROR# ") + shader + " Shader not found");
    return material;
}

Vec4 ImageEffect::lensOf(const Camera& camera) {
    const Mat4 p = camera.projection();
    return {1 / p[0][0], 1 / p[1][1], camera.nearPlane, camera.farPlane};
}

void Defocus::describe(Describe& d) {
    ImageEffect::describe(d);
    d.field("Iterations", &Defocus::Iterations)
        .field("Downsampling", &Defocus::Downsampling)
        .field("_EdgeSpread", &Defocus::_EdgeSpread)
        .field("_Blur", &Defocus::_Blur)
        .field("sharpUntil", &Defocus::sharpUntil);
}

std::vector<float> Defocus::settings() const {
    // A new field that changes the picture belongs in this list too, or a change of it goes
    // unnoticed.
    return {static_cast<float>(Iterations), static_cast<float>(Downsampling), _EdgeSpread, _Blur, sharpUntil, resolution};
}

void Defocus::onEnabled() { Material_Defocus = materialOf("Hidden/Defocus"); }

// Up and down, then sideways, again and again. The last time reaches further.
ImagePass::Image Defocus::blurred(ImagePass& pass, ImagePass::Image image, float spread, Vec2 stretch) {
    for (int i = 1; i <= Iterations; ++i) {
        // Whole-number division: 0 until i reaches Iterations, then 1. With a spread of 1 and 4
        // iterations the reach is 1, 1, 1, 2.
        const float reach = spread + static_cast<float>(i / Iterations);
        for (const Vec2 way : {Vec2(0, reach), Vec2(reach, 0)}) {
            Material_Defocus->setVector("_Offset", Vec4(way * stretch, 0, 0));
            const ImagePass::Image next = pass.temporary(image->width, image->height);
            pass.draw(image, next, *Material_Defocus, Gaussian);
            image = next;
        }
    }
    return image;
}

void Defocus::onImage(ImagePass& pass) {
    if (!Material_Defocus) return;
    Material& with = *Material_Defocus;
    ScreenX = pass.source->width;
    ScreenY = pass.source->height;
    const Vec2 pixel(1.0f / static_cast<float>(ScreenX), 1.0f / static_cast<float>(ScreenY));
    with.setFloat("_EdgeSpread", _EdgeSpread);
    with.setFloat("_Blur", _Blur);
    with.setVector("_Offset", Vec4(pixel, 0, 0));
    const int w = std::max(ScreenX / std::max(Downsampling, 1), 1), h = std::max(ScreenY / std::max(Downsampling, 1), 1);

    ImagePass::Image image = pass.temporary(w, h);
    pass.draw(pass.source, image, with, Gaussian);
    // _Blur goes in twice, as spread and as stretch: at 2 the steps are 4 source pixels long, the
    // last ones 6.
    image = blurred(pass, image, _Blur, pixel * _Blur);
    ImagePass::Image far;
    if (pass.depth) {
        with.setTexture("_CameraDepthTexture", pass.depth);
        with.setVector("_Lens", lensOf(*pass.camera));
        with.setFloat("_SharpUntil", sharpUntil);
        far = pass.temporary(w, h);
        pass.draw(nullptr, far, with, GetZ);
        far = blurred(pass, far, _EdgeSpread, pixel);
    }
    with.setTexture("_BlurTex", image);
    with.setTexture("_zBlurred", far); // none: white, all is far
    pass.draw(pass.source, nullptr, with, Compose);
    // The material outlives the pass. Textures left in it would keep the temporary images held,
    // and no other effect could get them.
    for (const char* name : {"_MainTex", "_BlurTex", "_zBlurred", "_CameraDepthTexture"}) with.setTexture(name, nullptr);
}
