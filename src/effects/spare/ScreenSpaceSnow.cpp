/*
 * Draws the camera's image once through the snow material, after handing it the camera's
 * orientation and lens, the snow settings and the depth picture. Without a material it draws
 * nothing.
 */
#include "effects/spare/ScreenSpaceSnow.h"

#include "engine/Describe.h"

REGISTER_COMPONENT(ScreenSpaceSnow);

void ScreenSpaceSnow::describe(Describe& d) {
    ImageEffect::describe(d);
    d.field("m_Cam", &ScreenSpaceSnow::m_Cam)
        .field("SnowTexture", &ScreenSpaceSnow::SnowTexture)
        .field("SnowColor", &ScreenSpaceSnow::SnowColor)
        .field("SnowTextureScale", &ScreenSpaceSnow::SnowTextureScale)
        .field("BottomThreshold", &ScreenSpaceSnow::BottomThreshold)
        .field("TopThreshold", &ScreenSpaceSnow::TopThreshold);
}

void ScreenSpaceSnow::onImage(ImagePass& pass) {
    if (!_material) return;
    const Camera& eye = m_Cam ? *m_Cam : *pass.camera;
    // glm indexes a matrix by columns, so after transposing, rows[i] is the i-th row of the view
    // matrix.
    const Mat4 rows = glm::transpose(eye.view()); // from the world to the camera, although the name says otherwise
    const char* const names[] = {"_CamToWorldX", "_CamToWorldY", "_CamToWorldZ"};
    for (int i = 0; i < 3; ++i) _material->setVector(names[i], rows[i]);
    _material->setVector("_Lens", lensOf(eye));
    _material->setColor("_SnowColor", SnowColor);
    _material->setFloat("_BottomThreshold", BottomThreshold);
    _material->setFloat("_TopThreshold", TopThreshold);
    _material->setFloat("_SnowTexScale", SnowTextureScale);
    _material->setTexture("_SnowTex", SnowTexture);
    _material->setTexture("_CameraDepthTexture", pass.depth);
    pass.draw(pass.source, nullptr, *_material, 0);
    // The material outlives this pass; clearing both inputs keeps it from holding on to the images
    // of this frame.
    for (const char* name : {"_MainTex", "_CameraDepthTexture"}) _material->setTexture(name, nullptr);
}
