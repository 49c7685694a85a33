/*
 * Implements small components, each working on the object that carries it and independent of the
 * others here. Some set a rotation or size again each frame, others act once when they are
 * created, started or enabled. Their settings come in through the describe functions. A missing
 * reference is either looked up on the own object or makes the step do nothing, except in
 * ObjFadeInOut, which removes its object.
 */
#include "ui/SceneWidgets.h"

#include "core/DelayInvoke.h"
#include "core/XGlobal.h"
#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Particles.h"
#include "engine/ui/Ui.h"
#include "ui/RewardAdBtn.h"

REGISTER_COMPONENT(ShowUIBg);
REGISTER_COMPONENT(Statistics_Show);
REGISTER_COMPONENT(FixedAxisY);
REGISTER_COMPONENT(FixedWorldPosAngleZero);
REGISTER_COMPONENT(FrostedGlassPanel);
REGISTER_COMPONENT(FxAutoDestruct);
REGISTER_COMPONENT(AutoRotate);
REGISTER_COMPONENT(Backdrop);
REGISTER_COMPONENT(ObjFadeInOut);
REGISTER_COMPONENT(UICommentBoard);
REGISTER_COMPONENT(UICarTitle);
REGISTER_COMPONENT(SnowManInfo);

// Set again each frame, since a turning parent would otherwise carry the object along.
void FixedWorldPosAngleZero::frame() { object()->setRotation(Quat(1, 0, 0, 0)); }

void AutoRotate::describe(Describe& d) {
    d.field("axis", &AutoRotate::axis)
        .field("angularSpeed", &AutoRotate::angularSpeed)
        .field("ignoreTimeScale", &AutoRotate::ignoreTimeScale);
}
void AutoRotate::frame() {
    Vec3 degrees(0);
    // The axis serves as an index into the vector, so X, Y, Z must keep this order. At 100 degrees
    // per second, a frame of 0.02 seconds turns by 2 degrees.
    degrees[static_cast<int>(axis)] = angularSpeed * (ignoreTimeScale ? Clock::unscaledDelta() : Clock::delta());
    object()->rotate(degrees);
}

void Backdrop::frame() {
    auto* rect = object()->get<RectTransform>();
    const RectTransform* parent = rect ? rect->parentRect() : nullptr;
    if (!parent) return;
    // Zero means not measured yet. Later frames scale from this first size and not from the
    // current one, so the growth does not add up.
    if (size_ == Vec2(0)) size_ = rect->size();
    // The larger ratio wins, so both sides are covered: 1000 x 500 in a parent of 1200 x 800 gives
    // 1.2 and 1.6, hence 1600 x 800. The 1 keeps the picture from getting smaller than it was
    // made.
    const Vec2 more = parent->size() / size_, wanted = size_ * std::max({1.0f, more.x, more.y});
    if (rect->size() != wanted) rect->setSizeDelta(wanted);
}

// Spare: nothing in the game calls these.

void ShowUIBg::describe(Describe& d) { d.field("bg", &ShowUIBg::bg); }

void ShowUIBg::onEnabled() {
    if (bg) bg->setActive(true);
}

void ShowUIBg::onDisabled() {
    if (bg) bg->setActive(false);
}

void Statistics_Show::describe(Describe& d) {
    d.field("statisticsValue", &Statistics_Show::statisticsValue).field("videoBtn", &Statistics_Show::videoBtn);
}

void Statistics_Show::track(const char* event) const {
    // A value without these two parts is reported as it stands.
    XGlobal::TrackEvent_Pim("AD_Video", text::replace(text::replace(statisticsValue, "VideoBtn_", ""), "_Show", ""), event);
}

void Statistics_Show::created() {
    if (!videoBtn) videoBtn = object()->get<Button>();
    if (videoBtn) videoBtn->onClick.add(this, [this] { track("Click"); });
}

void Statistics_Show::onEnabled() {
    if (!XGlobal::instance) return;
    // Asked a moment later, because the RewardAdBtn on the same object refreshes its cover in its
    // own onEnabled(), which may run after this one.
    run(DelayInvoke::RunIgnoreTimeScale( // ends with its object
        [this] {
            auto* button = object()->get<RewardAdBtn>();
            const RewardAdBtnMask* cover = button ? button->rewardAdBtnMask.get() : nullptr;
            // With a cover, its last known state counts; only a button without one asks the
            // service.
            if (cover ? cover->rewardAdEnabled : VornSdk::HasRewardAd()) track("Show");
        },
        0.1f));
}

void FixedAxisY::started() { origiinRotate = object()->rotation(); }

void FixedAxisY::frame() { object()->setRotation(origiinRotate); }

void FrostedGlassPanel::describe(Describe& d) {
    d.field("cam", &FrostedGlassPanel::cam).field("textureRate", &FrostedGlassPanel::textureRate);
}

void FrostedGlassPanel::onEnabled() {
    auto* image = object()->get<Image>();
    // hasInit is set only after all conditions hold, so a failed try is repeated the next time the
    // object is enabled. The test of textureRate also guards the divisions below.
    if (hasInit || !cam || !image || textureRate <= 0 || Screen::width() <= 0) return;
    hasInit = true;
    // 1920 x 1080 at a rate of 32 gives 60 x 33. A rate above the screen's size still leaves one
    // pixel.
    auto picture = RenderTexture::create(std::max(Screen::width() / textureRate, 1), std::max(Screen::height() / textureRate, 1));
    picture->repeats = picture->mipmaps = false;
    // The camera draws one frame into the picture and gets its old target back; otherwise it would
    // go on drawing there.
    std::shared_ptr<RenderTexture> before = std::exchange(cam->target, picture);
    cam->render();
    cam->target = before;
    image->sprite = Sprite::create(picture, Vec2(0));
}

void FxAutoDestruct::describe(Describe& d) { d.field("finishAction", &FxAutoDestruct::finishAction); }

void FxAutoDestruct::onEnabled() { run(watch()); }

Task FxAutoDestruct::watch() {
    auto* particles = object()->getInChildren<ParticleSystem>();
    // Waits before the first look, so an effect that has not emitted yet is not taken for
    // finished. Without particles the action follows after this one wait.
    do co_await seconds(0.5f);
    while (particles && particles->isAlive());
    if (finishAction == ActionWhenFinish::Destroy) destroy(object());
    if (finishAction == ActionWhenFinish::Deactivate) object()->setActive(false);
    if (finishAction == ActionWhenFinish::Stop && particles) particles->stop();
}

void ObjFadeInOut::describe(Describe& d) {
    d.field("targetMat", &ObjFadeInOut::targetMat)
        .field("fadeInMat", &ObjFadeInOut::fadeInMat)
        .field("fadeOutMat", &ObjFadeInOut::fadeOutMat)
        .field("objRender", &ObjFadeInOut::objRender);
}

void ObjFadeInOut::created() {
    if (!objRender) objRender = object()->get<MeshRenderer>();
    // Takes the whole object away, not just this component.
    if (!objRender) destroy(object());
}

void UICommentBoard::describe(Describe& d) {
    d.field("lineStart", &UICommentBoard::lineStart)
        .field("lineEnd", &UICommentBoard::lineEnd)
        .field("worldEndpoint", &UICommentBoard::worldEndpoint);
}

void UICommentBoard::started() {
    camera_ = Camera::main();
    line_ = object()->get<RectTransform>();
    // Pivot in the middle of the left edge: the line turns around its start, and a new width moves
    // only its far end.
    if (line_) line_->setPivot({0, 0.5f});
}

void UICommentBoard::lateFrame() {
    if (!camera_ || !line_ || !lineStart || !lineEnd || !worldEndpoint) return;
    const Vec3 seen = camera_->worldToViewport(worldEndpoint->position());
    // The point is behind the camera, where the projection gives no usable place; the line stays
    // as it was.
    if (seen.z <= 0) return;
    // From shares of the screen to pixels: 0.5 and 0.25 on 1920 x 1080 become 960 and 270.
    lineEnd->setPosition({seen.x * static_cast<float>(Screen::width()), seen.y * static_cast<float>(Screen::height()), 0});
    const Vec3 from = lineStart->position(), way = lineEnd->position() - from;
    object()->setPlace(from, maths::euler({0, 0, glm::degrees(std::atan2(way.y, way.x))}));
    // The length is in pixels but the width in canvas units: 300 pixels at a scale of 1.5 need a
    // width of 200.
    line_->setWidth(glm::length(way) / Canvas::scaleAt(object()));
}

void SnowManInfo::describe(Describe& d) { d.field("snowMan", &SnowManInfo::snowMan); }
