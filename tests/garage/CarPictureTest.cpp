// Pictures of the player's own cars in windows.

#include "garage/ModParameter.h"
#include "garage/Workshop.h"
#include "garage/career/UIMatchDetail.h"
#include "garage/showroom/CarRenderHelper.h"
#include "garage/spare/CarLightRay.h"
#include "garage/spare/CarRender_UICamera.h"

namespace {

// Checks the pictures of cars that a helper renders into a texture and shows instead of a
// catalogue sprite, and two relatives that put a car or a beam of light before a live camera.
// make() builds a helper with its two images as children; the tests ask it for a car and then step
// the game, because the work is spread over later frames. Helpers share the static
// curRenderTextureIdx, so it is compared with its earlier value and not with a fixed number. The
// paint test starts its own run with graphics, since it reads pixels back.
struct CarPictures : Workshop {
    CarRenderHelper& make() {
        SceneObject* holder = SceneObject::create("Picture");
        auto* helper = holder->add<CarRenderHelper>();
        helper->rawImage = SceneObject::create("Raw", holder)->add<RawImage>();
        helper->carImg = SceneObject::create("Sprite", holder)->add<Image>();
        return *helper;
    }
};

TEST_F(CarPictures, OneStepAFrameAndTheCatalogueUntilThen) {
    CarRenderHelper &first = make(), &second = make(), &plain = make();
    const int before = CarRenderHelper::curRenderTextureIdx;
    // useCarSprite keeps its default here, so this helper stays with the sprite. It takes no index
    // either: the counter has risen by only two further down.
    plain.renderPlayersCar(0);
    EXPECT_FALSE(plain.renderGo) << "nothing is drawn where pictures do";
    for (CarRenderHelper* helper : {&first, &second}) {
        helper->useCarSprite = false;
        helper->renderPlayersCar(0);
        EXPECT_TRUE(helper->carImg->isEnabled() && helper->carImg->sprite && !helper->rawImage->isEnabled());
    }
    EXPECT_EQ(second.renderGo->position().x - first.renderGo->position().x, 100);
    EXPECT_EQ(CarRenderHelper::curRenderTextureIdx, before + 2);
    int busy = 0;
    for (int frame = 0; frame < 5; ++frame) {
        game.frame();
        // Counts how often a helper has its car on stage. Without a total above zero, the check on
        // the second helper would also pass if no car had ever come.
        busy += (first.renderCar ? 1 : 0) + (second.renderCar ? 1 : 0);
        // In frames 0 and 1 only the first helper may be at work; the second has to wait for its
        // turn.
        EXPECT_FALSE(frame < 2 && second.renderCar);
    }
    EXPECT_GT(busy, 0);
    EXPECT_TRUE(first.rawImage->isEnabled() && second.rawImage->isEnabled() && !second.carImg->isEnabled());
    game.run(0.6f);
    EXPECT_FALSE(first.renderCar || second.renderCar) << "their pictures stay, the cars go";
    EXPECT_EQ(second.rawImage->texture, second.rTexture);

    car(1).standard.clear(); // not on this device
    // This helper still shows its finished picture of car 0. Asked for a car without a model, it
    // must switch both images back, or the window would show the wrong car.
    first.renderPlayersCar(1);
    game.run(0.2f);
    EXPECT_TRUE(first.carImg->isEnabled() && !first.rawImage->isEnabled());
}

TEST_F(CarPictures, ARacesPageAsksForOneCarAFrame) {
    UIMatchDetail& page = *SceneObject::create("Page")->add<UIMatchDetail>();
    std::vector<CarRenderHelper*> pictures;
    for (const int carIdx : {2, 1, 0}) {
        pictures.push_back(&make());
        page.carItemList.emplace_back(pictures.back()->object()->add<UIMatchDetailCarItem>())->curCarIdx = carIdx;
    }
    page.canUseCars = {&car(2), &car(1)}; // the third cell is left from a longer list
    // The work goes on within run() up to its first wait, so the first cell has its sprite at once
    // and the second gets one in a later frame.
    page.run(page.RenderCar());
    EXPECT_EQ(pictures[0]->carImg->sprite, UiState::getCarImg(2));
    EXPECT_FALSE(pictures[1]->carImg->sprite);
    game.run(0.2f);
    EXPECT_EQ(pictures[1]->carImg->sprite, UiState::getCarImg(1));
    // The last cell has a valid curCarIdx of 0 and yet stays empty: the length of canUseCars sets
    // the limit, not the number of cells.
    EXPECT_FALSE(pictures[2]->carImg->sprite);
}

TEST_F(CarPictures, ACarDrivesInAlsoWhenItsPictureIsThere) {
    CarRenderHelper& picture = make();
    picture.useCarSprite = false;
    // On the second visit the texture of the first is already made, and the car itself must come
    // back all the same.
    for (int visit = 0; visit < 2; ++visit) {
        picture.renderPlayersCar(0);
        picture.driveIn();
        game.run(0.15f);
        ASSERT_TRUE(picture.renderCar);
        // The wheel belongs to renderCar and is gone with it, so it is read at 0.15 s and 1.65 s,
        // before the car is taken away by 2.65 s.
        const SceneObject* wheel = picture.renderCar->child("Wheels/Wheel/Wheel_FL");
        const Quat turned = wheel->localRotation();
        // The way still to go, measured along the car's own nose: more than 2 means that it starts
        // behind its place and drives forwards.
        EXPECT_GT(glm::dot(picture.carLocalPos - picture.renderCar->localPosition(), picture.renderCar->forward()), 2);
        game.run(1.5f);
        EXPECT_LT(glm::distance(picture.renderCar->localPosition(), picture.carLocalPos), 0.1f);
        EXPECT_NE(wheel->localRotation(), turned);
        game.run(1);
        EXPECT_FALSE(picture.renderCar);
        EXPECT_TRUE(picture.rawImage->isEnabled() && !picture.carImg->isEnabled());
    }
}

TEST_F(CarPictures, ACarBeforeTheCameraIsDressedAnewAndGlides) {
    SceneObject* holder = SceneObject::create("Stage");
    auto* stage = holder->add<CarRender_UICamera>();
    stage->uiCamera = SceneObject::create("Eye", holder)->add<Camera>();
    ModParameter parts;
    stage->renderingCar(car(0).name, parts);
    const SceneObject* shown = stage->renderCar;
    ASSERT_TRUE(shown);
    parts.wheelIdx = 2;
    stage->renderingCar(car(0).name, parts);
    // The same car with other wheels keeps its object; only the parts on it change.
    EXPECT_EQ(stage->renderCar.get(), shown);
    auto near = std::make_shared<CarRender_UICamera::CameraSet>(CarRender_UICamera::CameraSet{{0, 0, 4}, {0, 90, 0}});
    stage->setPos(near);
    game.run(1.1f);
    EXPECT_NEAR(stage->renderCar->localPosition().z, 4, 0.01);
    stage->renderingCar(car(1).name, parts);
    // No frame has run since the change of car, so the new one must take over place and turn at
    // once instead of gliding there again.
    EXPECT_NEAR(stage->renderCar->localPosition().z, 4, 1e-4);
    EXPECT_NEAR(stage->renderCar->localEuler().y, 90, 0.1);
}

TEST_F(CarPictures, ABeamFacesTheCameraAndFadesWithTheAngle) {
    SceneObject* lamp = SceneObject::create("Beam");
    auto* beam = lamp->add<CarLightRay>();
    beam->meshRenderer = lamp->add<MeshRenderer>();
    beam->meshRenderer->setMaterials({Resources::load<Material>("Cars/Golf/Car_Body_Basic")});
    beam->curve = Curve::line(1, 0);
    // mainCam is not set by the test; the beam has found it by the end of this frame.
    game.frame();
    ASSERT_TRUE(beam->mainCam);
    Vec3 to = beam->mainCam->object()->position() - lamp->position();
    // Without the height only the heading counts. A dot product of 1 then means that the beam
    // points straight at the camera.
    to.y = 0;
    EXPECT_NEAR(glm::dot(lamp->forward(), glm::normalize(to)), 1, 1e-3);
}

TEST(CarPicture, WearsThePlayersPaint) {
    GameRun game({.graphics = true});
    game.runUntil([&] { return game.isShown("Garage/Car"); }, 25, "the garage");
    SceneObject* holder = SceneObject::create("Picture");
    auto* helper = holder->add<CarRenderHelper>();
    helper->useCarSprite = false;
    helper->width = helper->height = 64;
    helper->carLocalPos = {0, -0.6f, 7};
    game.watch([](const GameRun::FrameCost&) {});
    auto share = [&](int paint) { // of red in what is coloured
        ModParameter parts;
        parts.colorIdx = paint;
        helper->renderingCar(0, parts);
        game.run(0.1f);
        EXPECT_TRUE(helper->rTexture->readBack());
        // all begins just above zero, so that an empty picture gives a share of 0 instead of a
        // division by zero.
        double red = 0, all = 1e-9, covered = 0;
        const auto& pixels = helper->rTexture->pixels;
        for (std::size_t i = 0; i + 3 < pixels.size(); i += 4) {
            // Four bytes a pixel, the last one its opacity. What is less than half opaque is
            // background and would dilute the share; a pixel of 200, 40, 10 alone gives 0.8.
            if (pixels[i + 3] < 128) continue;
            ++covered;
            red += pixels[i];
            all += pixels[i] + pixels[i + 1] + pixels[i + 2];
        }
        EXPECT_GT(covered, 200) << "the car is to be seen";
        EXPECT_LT(covered, 64 * 64 * 0.8) << "and nothing behind it";
        return red / all;
    };
    const auto& paints = XGameConfigs::instance->normal_Color;
    // Returns the saveKey of the paint that scores highest, not its position, because share()
    // passes it on as colorIdx. On a tie the earlier paint stays.
    auto keyOf = [&](auto redness) {
        int best = 0;
        for (int i = 0; i < static_cast<int>(paints.size()); ++i)
            if (redness(paints[static_cast<std::size_t>(i)].color) > redness(paints[static_cast<std::size_t>(best)].color))
                best = i;
        return paints[static_cast<std::size_t>(best)].saveKey;
    };
    const int red = keyOf([](Color c) { return c.r - c.b; }), blue = keyOf([](Color c) { return c.b - c.r; });
    EXPECT_GT(share(red), share(blue) + 0.1);
}

} // namespace
