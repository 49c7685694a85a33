/*
 * Passes four strengths to the shader of a material once a frame, after created() has made sure
 * that other graphics do not share a copied one.
 */
#include "ui/UINoise.h"

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Graphics.h"

REGISTER_COMPONENT(UINoise);

void UINoise::describe(Describe& d) {
    d.field("mmm", &UINoise::mmm)
        .field("scanLineJitter", &UINoise::scanLineJitter)
        .field("verticalJump", &UINoise::verticalJump)
        .field("horizontalShake", &UINoise::horizontalShake)
        .field("colorDrift", &UINoise::colorDrift);
}

void UINoise::created() {
    auto* graphic = object()->get<Graphic>();
    // A material that was given is used as it is, so the values written to it show wherever else
    // it is used.
    if (mmm || !graphic || !graphic->material) return;
    mmm = graphic->material = graphic->material->copy();
}

void UINoise::frame() {
    if (!mmm) return;
    // Summed up frame by frame, so a change of verticalJump alters the pace without a leap in the
    // position.
    verticalJumpTime_ += Clock::delta() * verticalJump * 11.3f;
    const float jitter = scanLineJitter, time = static_cast<float>(Clock::time());
    mmm->setVector("_ScanLineJitter",
                   {jitter * jitter * jitter * 0.05f + 0.002f, maths::clamp(1 - jitter * 1.2f, 0.0f, 1.0f), 0, 0});
    mmm->setVector("_VerticalJump", {verticalJump, verticalJumpTime_, 0, 0});
    mmm->setFloat("_HorizontalShake", horizontalShake * 0.2f);
    mmm->setVector("_ColorDrift", {colorDrift * 0.04f, time * 606.11f, 0, 0});
}
