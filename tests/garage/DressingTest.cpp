// Parts on the models of cars.

#include <gmock/gmock.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "garage/showroom/CarInGarage.h"
#include "testkit/GameRun.h"
#include "vehicle/XCarController.h"

namespace {

using Kind = LocalDB::UpStateCar;

// Fits parts to a car's model and looks at the resulting tree of objects and at the materials of
// the body. A test first calls model, which clones either the showroom car or the simpler one and
// remembers which it was; fit and paint then work on that clone, so they need it to be there. The
// helper here lists the children that are switched on, which tells a part that is worn from one
// that is merely present.
std::vector<std::string> shown(const SceneObject* holder) {
    std::vector<std::string> names;
    for (const SceneObject* part : holder->children())
        if (part->activeSelf()) names.push_back(part->name);
    return names;
}

struct Dressing : testing::Test {
    Dressing() { game.run(0.5f); }
    SceneObject* model(bool show) {
        const XGameConfigs::Car& car = XGameConfigs::instance->cars.front();
        root = clone(Resources::loadTemplate(show ? car.standard : car.lowpoly));
        forShow = show;
        return root;
    }
    SceneObject* fit(Kind kind, int key) { return XGlobal::setCarMod(kind, key, root, forShow, "Golf"); }
    // Finds the paint by a piece of its name, so additions to the name do no harm. It throws when
    // there is none, as it has no material to refer to.
    const Material& paint() { // of the body
        const MeshRenderer* body =
            forShow ? root->get<CarInGarage>()->bodyRenderer.get() : root->get<XCarController>()->bodyRenderer.get();
        for (int i = 0; i < body->materialCount(); ++i)
            if (body->sharedMaterial(i)->name.find("Car_Body_Basic") != std::string::npos) return *body->sharedMaterial(i);
        throw std::runtime_error("the body has no paint");
    }
    GameRun game;
    SceneObject* root = nullptr;
    bool forShow = true;
};

TEST_F(Dressing, EveryPartFindsItsPlace) {
    for (bool show : {true, false}) {
        // The showroom model carries its parts at the root, the other one a level deeper under
        // CarBody.
        SceneObject* body = show ? model(true) : model(false)->child("CarBody");
        EXPECT_EQ(fit(Kind::TAIL, 1), body->child("Mod/Mod_Spoiler/Mod_Spoiler_01"));
        EXPECT_THAT(shown(body->child("Mod/Mod_Spoiler")), testing::ElementsAre("Mod_Spoiler_01"));

        const SceneObject* wheels = fit(Kind::WHEEL, 3);
        ASSERT_TRUE(wheels);
        EXPECT_THAT(shown(body->child("Wheels")), testing::ElementsAre(wheels->name));
        // Key 0 goes back to the stock wheels. The set fitted before has to be removed and not
        // just hidden, hence the count of children.
        fit(Kind::WHEEL, 0);
        EXPECT_EQ(body->child("Wheels")->childCount(), 1) << "only the stock set is left";
        EXPECT_TRUE(body->child("Wheels")->child(0)->activeSelf());

        const SceneObject* bumper = fit(Kind::BumpersR, 1);
        // Exhausts are children of the bumper, so the bumper has to be fitted first.
        const SceneObject* exhaust = fit(Kind::Exhaust, 2);
        EXPECT_EQ(exhaust, bumper->child("Mod_Exhaust_02"));
        // An unknown key falls back to the bumper's exhaust 00, and number 02 from the step before
        // is switched off.
        EXPECT_EQ(fit(Kind::Exhaust, 42), bumper->child("Mod_Exhaust_00")) << "the bumper has no such exhaust";
        EXPECT_FALSE(exhaust->activeSelf());

        // Two plates in a row must leave one, placed where the bumper now worn has its mark.
        fit(Kind::License, 1);
        const SceneObject* plate = fit(Kind::License, 2);
        EXPECT_EQ(std::ranges::count(body->children(), "Plate", &SceneObject::name), 1);
        EXPECT_LT(glm::distance(plate->position(), bumper->child("PlatePostion")->position()), 0.001f);

        // A reference, so that it shows the flames fitted in the next line.
        const auto& flames = show ? root->get<CarInGarage>()->curNitroFxs : root->get<XCarController>()->curNitroFxs;
        // Fitting the same flames twice must replace them: two in the list and one under each
        // pipe, not four.
        for (int again = 0; again < 2; ++again) fit(Kind::NitroFx, 1);
        ASSERT_EQ(flames.size(), 2u);
        EXPECT_TRUE(flames[0]->isChildOf(bumper->child("Mod_Exhaust_00")));
        EXPECT_EQ(flames[0]->parent()->childCount(), 1);
        EXPECT_FALSE(flames[0]->child("Fire")->activeSelf());
    }
}

TEST_F(Dressing, PaintAndDecals) {
    model(true);
    const int materials = root->get<CarInGarage>()->bodyRenderer->materialCount();
    auto& moving = XGameConfigs::instance->normal_Decal[5].decalProperty;
    // This changes the loaded configuration itself, so from here on decal 5 counts as a moving
    // one.
    moving.isDynamic = true;

    // A still decal is drawn by the paint: its switch goes to 1 and it gets a texture, with no
    // material added.
    fit(Kind::Decal, 1);
    EXPECT_EQ(paint().getFloat("_kaiguan"), 1);
    EXPECT_TRUE(paint().getTexture("_TextureSample2"));
    // A moving decal lies on the paint as a material of its own and turns the switch off. The
    // second fitting must not add another layer.
    for (int again = 0; again < 2; ++again) fit(Kind::Decal, 5);
    EXPECT_EQ(root->get<CarInGarage>()->bodyRenderer->materialCount(), materials + 1) << "one layer over the paint";
    EXPECT_EQ(paint().getFloat("_kaiguan"), 0);
    fit(Kind::Decal, 0);
    EXPECT_EQ(root->get<CarInGarage>()->bodyRenderer->materialCount(), materials);
    EXPECT_FALSE(paint().getTexture("_TextureSample2"));

    // Paint follows the decal that the car wears, not the one tried on.
    for (auto [worn, on] : {std::pair{0, 0}, {1, 1}, {5, 0}}) {
        LocalDB::updateCarCurSTATE("Golf", worn, Kind::Decal);
        fit(Kind::COLOR, 3);
        EXPECT_EQ(paint().getFloat("_kaiguan"), static_cast<float>(on)) << worn;
        EXPECT_EQ(paint().getColor("_Color0"), XGlobal::getColorBySaveKey(3));
    }
}

} // namespace
