#pragma once

#include <memory>
#include <optional>

#include "engine/SceneObject.h"
#include "engine/graphics/Graphics.h"
#include "garage/ModParameter.h"

class Image;
class RawImage;

// Draws one dressed car into a picture for a window. All of them share one queue and do one step of work a frame,
// so that a list of cars never makes a frame long; until its turn comes, a car shows the picture of its catalogue.
class CarRenderHelper : public Component {
public:
    static inline int curRenderTextureIdx = 0; // cameras made so far; each has a place of its own far from the scene

    Ref<RawImage> rawImage; // shows what was drawn
    LayerMask carRenderMask;
    int width = 100, height = 100;          // pixels
    Vec3 carLocalPos{-0.36f, -0.28f, 2.9f}; // of the car before the camera
    Vec3 carLocalAngel{10.3f, 113, -23};    // degrees
    bool dontHideCarGo = false;             // keeps the car after it was drawn
    Ref<SceneObject> renderGo, renderCar;   // the camera's object; the car below it
    std::shared_ptr<RenderTexture> rTexture;
    Ref<Camera> carRenderCamera;
    Ref<Image> carImg;        // the catalogue's picture instead
    bool useCarSprite = true; // nothing but that

    static void describe(Describe& d);
    void renderingCar(int carIdx, const std::optional<ModParameter>& modParameter); // none: as its maker dressed it
    void renderPlayersCar(int carIdx);                                              // as the player dressed it
    void driveIn();              // the car asked for last rolls onto its place, as soon as it is drawn
    void showSprite(int carIdx); // the catalogue's picture
    void setState(bool state);   // off drops the drawn car; its picture stays
    void frame() override;
    void onDisabled() override;
    void destroyed() override;

private:
    void makeCamera();
    bool makeCar();
    void draw();
    Task roll();
    void rest();
    struct Order {
        int carIdx = -1;
        std::optional<ModParameter> parts;
        bool operator==(const Order&) const = default;
    };
    Order order_; // asked for last
    enum class Step { None, Make, Draw } step_ = Step::None;
    bool drivesIn_ = false;
};
