// Parts onto car models: the garage's, racing cars' and those drawn into pictures.

#include <fmt/format.h>

#include "content/AssetBundleTool.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/config/CarCatalogue.h"
#include "core/helpers/LogUtil.h"
#include "engine/Log.h"
#include "garage/showroom/CarInGarage.h"
#include "vehicle/XCarController.h"
#include "vehicle/parts/XSpoiler.h"
#include "vehicle/wheels/WheelUtil.h"

using namespace catalogue;
using DecalLook = XGameConfigs::DecalMaterialProperty;
using Renderers = std::vector<Ref<MeshRenderer>>;

namespace {

constexpr Color kOwnColors(1, 1, 1, 0); // the decal keeps the colours of its picture

// What both kinds of model carry. Null fields: the model has no component that holds them.
struct Model {
    SceneObject* root = nullptr;
    SceneObject* body = nullptr; // below it lie the parts
    Renderers *paint = nullptr, *decal = nullptr;
    Ref<SceneObject>*bumper = nullptr, *exhaust = nullptr;
    std::vector<Ref<SceneObject>>* nitro = nullptr;
    Ref<XSpoiler>* spoiler = nullptr;

    // A show car has its parts right below the root, a racing car below "CarBody". The fields
    // point into the car's component and are no copies: a bumper fitted in one call is found by
    // the exhaust, nitro and plate calls that follow.
    Model(SceneObject* carRoot, bool show) : root(carRoot), body(show ? carRoot : carRoot->child("CarBody")) {
        if (show)
            hold(carRoot->get<CarInGarage>());
        else
            hold(carRoot->get<XCarController>());
    }
    // The two components only need members of the same names, not a common base. All six fields
    // are set together or, without a component, all stay null.
    template <typename Car> void hold(Car* car) {
        if (!car) return;
        paint = &car->colorModRenderers;
        decal = &car->decalModRenderers;
        bumper = &car->curBumpersR;
        exhaust = &car->curExhaust;
        nitro = &car->curNitroFxs;
        spoiler = &car->xSpolier;
    }
    SceneObject* at(const char* path) const { return body ? body->child(path) : nullptr; }
    SceneObject* fitted(Ref<SceneObject>* part) const { return part ? part->get() : nullptr; }
};

bool isPaint(const Material& material) { return material.name.find("Car_Body_Basic") != std::string::npos; }
bool isMovingDecal(const Material& material) { return material.name.find("Car_Body_Dynamic") != std::string::npos; }

// The one that is to be seen among alternatives; null for all off.
void showOnly(const SceneObject& alternatives, const SceneObject* chosen) {
    for (SceneObject* part : alternatives.children()) part->setActive(part == chosen);
}

// --- body parts

SceneObject* fitBodyPart(const Model& car, UpStateCar kind, int position) {
    const char* path = kind == UpStateCar::TAIL       ? "Mod/Mod_Spoiler"
                       : kind == UpStateCar::Hood     ? "Mod/Mod_Hood"
                       : kind == UpStateCar::BumpersF ? "Mod/Mod_Bumpers_F"
                       : kind == UpStateCar::BumpersR ? "Mod/Mod_Bumpers_R"
                                                      : "Mod/Mod_SideSkirts";
    SceneObject* holder = car.at(path);
    if (!holder || holder->childCount() == 0) return nullptr;
    // An index past the end picks a part at random, so the car shows some part rather than none.
    // With 4 parts that starts at position 4, and two calls may then give different looks.
    if (position >= holder->childCount()) position = rng::range(0, holder->childCount());
    SceneObject* part = holder->child(position);
    showOnly(*holder, part);
    if (kind == UpStateCar::TAIL && car.spoiler) *car.spoiler = part->get<XSpoiler>();
    // Exhausts and the plate's mount lie below the rear bumper, and flames below the exhaust. The
    // bumper therefore has to be fitted first, then the exhaust, then the nitro.
    if (kind == UpStateCar::BumpersR && car.bumper) *car.bumper = part;
    return part;
}

SceneObject* fitWheels(const Model& car, int position) {
    SceneObject* holder = car.at("Wheels");
    if (!holder) return nullptr;
    showOnly(*holder, nullptr);
    // Walks a copy of the list, because destroying a child changes the holder's own. It clears out
    // wheels named "Wheel_" so that sets don't pile up.
    for (SceneObject* added : std::vector(holder->children()))
        if (added->name.find("Wheel_") != std::string::npos) destroyNow(added);
    // Position 0 stands for the stock wheels, the holder's first child. The loader counts its sets
    // from 0, so position 3 asks it for set 2.
    if (position < 1) {
        SceneObject* stock = holder->child(0);
        if (stock) stock->setActive(true);
        return stock;
    }
    auto* loader = holder->get<Pim::Car::WheelUtil>();
    return loader ? loader->AddWheel(holder, position - 1) : nullptr;
}

SceneObject* fitExhaust(const Model& car, int saveKey) {
    SceneObject* bumper = car.fitted(car.bumper);
    if (!bumper) {
        Log::error("Current car curBumpersR is Null!!");
        return nullptr;
    }
    // The number is padded to two digits: key 3 looks for "Mod_Exhaust_03", key 12 for
    // "Mod_Exhaust_12". A bumper without that one falls back to "Mod_Exhaust_00".
    SceneObject* exhaust = bumper->child(fmt::format("Mod_Exhaust_{:02}", saveKey));
    if (!exhaust) exhaust = bumper->child("Mod_Exhaust_00");
    for (SceneObject* part : bumper->children())
        if (part->name.find("Exhaust") != std::string::npos) part->setActive(part == exhaust);
    // The pointer needs no test, since a bumper was found and hold() sets both fields together. If
    // even the fallback is absent, null is stored and fitNitro() stops with its message.
    return *car.exhaust = exhaust;
}

void fitNitro(const Model& car, int position, bool isCarForShow) {
    const SceneObject* exhaust = car.fitted(car.exhaust);
    if (!exhaust) {
        Log::error(isCarForShow ? "Cant find curExhaust  :garageCar" : "Cant find curExhaust :xCar");
        return;
    }
    for (SceneObject* old : *car.nitro) destroyNow(old);
    car.nitro->clear();
    const SceneObject* effect = nullptr;
    // Flames sit two levels below the exhaust: two pipes with one mount each get two flames.
    // Clones go under a mount, so the lists being walked here don't change.
    for (const SceneObject* pipe : exhaust->children())
        for (SceneObject* mount : pipe->children()) {
            // Loaded at the first mount and kept for the others; an exhaust without mounts loads
            // nothing.
            if (!effect) effect = Resources::loadTemplate("NitroFx/NitroFx_" + std::to_string(position));
            SceneObject* flame = clone(effect, mount);
            if (!flame) return;
            // No offset and no turn, so the flame takes the place and direction of its mount.
            flame->setLocalPosition(Vec3(0));
            flame->setLocalRotation(Quat(1, 0, 0, 0));
            for (const char* later : {"Fire", "Nitro2"})
                if (SceneObject* part = flame->child(later)) part->setActive(false);
            car.nitro->push_back(flame);
        }
}

SceneObject* fitPlate(const Model& car, int position) {
    const SceneObject* bumper = car.fitted(car.bumper);
    const SceneObject* mount = bumper ? bumper->child("PlatePostion") : nullptr;
    if (!mount) {
        Log::error((bumper ? "Cant Find PlatePostion!" : "Cant Find curBumpersR!") + car.root->name);
        return nullptr;
    }
    // The old plate goes only after a mount has been found, so a car without one keeps the plate
    // it has.
    destroyNow(car.at("Plate"));
    const SceneObject* original = Resources::loadTemplate("License/License_" + std::to_string(position));
    if (!original) original = Resources::loadTemplate("License/License_0");
    SceneObject* plate = clone(original, car.body);
    if (!plate) return nullptr;
    // The plate hangs on the body, not on the bumper, so it has to copy the mount's place. It
    // won't follow a bumper fitted later; the plate must then be fitted again.
    plate->setPlace(mount->position(), mount->rotation());
    plate->setLocalScale(mount->localScale());
    // The next call finds the old plate by this name. Under the template's name it would stay, and
    // plates would lie on top of each other.
    plate->name = "Plate";
    return plate;
}

// --- paint and decals

void paint(const Renderers& renderers, Color color, bool showDecal) {
    for (MeshRenderer* renderer : renderers)
        for (int i = 0; renderer && i < renderer->materialCount(); ++i) {
            // The shared material is enough for the test; material() is asked for only where
            // something is going to be written.
            const auto shared = renderer->sharedMaterial(i);
            if (!shared || !isPaint(*shared)) continue;
            Material& material = *renderer->material(i);
            material.setColor("_Color0", color);
            if (showDecal) material.setColor("_Date_Color", kOwnColors);
            // Written in both cases, so a repaint also switches the picture off on a car without a
            // still decal. A moving decal has a material of its own and doesn't use this switch.
            material.setFloat("_kaiguan", showDecal ? 1 : 0);
        }
}

std::shared_ptr<Texture> picture(const std::string& path) { return path.empty() ? nullptr : Resources::load<Texture>(path); }

std::shared_ptr<Material> movingDecal(const DecalLook& look) {
    const std::string& path = XGameConfigs::instance->dynamicMaterial.material;
    const auto original = path.empty() ? nullptr : Resources::load<Material>(path);
    if (!original) return nullptr;
    // Works on a copy, so the textures and speeds of one decal don't end up in the loaded template
    // that others start from.
    auto overlay = original->copy();
    auto put = [&](const char* property, const std::string& file, Vec2 tiling) {
        const auto texture = picture(file);
        // Set even when it is null, or the template's own picture would remain. The tiling matters
        // only with a texture.
        overlay->setTexture(property, texture);
        if (texture) overlay->setTextureScale(property, tiling);
    };
    put("_Texture", look.decal, look.decal_Tiling);
    put("_Distortion_Tex", look.distortion, look.distortion_Tiling);
    overlay->setFloat("_U_Speed", look.u_Speed);
    overlay->setFloat("_V_Speed", look.v_Speed);
    overlay->setFloat("_Distortion_Power", look.distortion_Power);
    overlay->setFloat("_Rotation_Auto", look.rotation_Auto ? 1 : 0);
    return overlay;
}

void applyDecal(const Renderers& renderers, const DecalLook& look, int saveKey) {
    const auto still = look.isDynamic ? nullptr : picture(look.decal);
    for (MeshRenderer* renderer : renderers) {
        if (!renderer) continue;
        const auto overlay = look.isDynamic ? movingDecal(look) : nullptr;
        // Without the template there is nothing to lay on top, and the other renderers would fare
        // no better. The materials of this one are still untouched.
        if (look.isDynamic && !overlay) return;
        std::vector<std::shared_ptr<Material>> materials;
        for (int i = 0; i < renderer->materialCount(); ++i) {
            auto material = renderer->sharedMaterial(i);
            // Leaves out the layer of an earlier moving decal. Body and old layer become body and
            // new layer, two materials and not three, and a still decal gets rid of the layer
            // altogether.
            if (material && isMovingDecal(*material)) continue;
            if (material && isPaint(*material)) {
                material = renderer->material(i);
                // Key 0 switches the still picture off. For a moving decal `still` is null and the
                // switch is 0 as well, so no earlier picture shows beneath the layer.
                const bool shown = !look.isDynamic && saveKey > 0;
                material->setTexture("_TextureSample2", still);
                if (shown) material->setColor("_Date_Color", kOwnColors);
                material->setFloat("_kaiguan", shown ? 1 : 0);
            }
            materials.push_back(std::move(material));
        }
        if (overlay) materials.push_back(overlay);
        renderer->setMaterials(std::move(materials));
    }
}

// Runs `ready` once the picture has a path: at once, or when the content bundles have it; never when they don't.
void fetch(std::string& path, const std::string& bundleName, const Action& ready) {
    // With neither a path nor a bundle name there is nothing to wait for, and `ready` runs too. A
    // decal without a distortion picture would otherwise never be applied.
    if (!path.empty() || bundleName.empty()) return callIfSet(ready);
    AssetBundleTool* bundles = AssetBundleTool::Instance;
    if (!bundles || !XGlobal::instance) return;
    // May run long after fetch() has returned and then writes through the reference, so `path` has
    // to belong to something that lasts. Once written, later calls find the path and run `ready`
    // at once.
    auto arrived = [&path, ready](const std::string& found) {
        if (found.empty()) return;
        path = found;
        callIfSet(ready);
    };
    XGlobal::instance->run(bundles->GetPrefabByName(XGameConfigs::instance->decalABGroupName, bundleName, arrived));
}

void fitDecal(const Renderers& renderers, DecalLook& look, int saveKey) {
    // The records are the configuration's own and last as long as the program.
    auto missing = std::make_shared<int>(2);
    // Both fetches share this counter, and whichever ends last applies the decal; if one never
    // arrives, the car stays as it is. The renderers are copied because the caller's list may be
    // gone by then. The look is held by reference, so that applyDecal() sees the paths that were
    // filled in meanwhile.
    const Action ready = [missing, renderers, &look, saveKey] {
        if (--*missing == 0) applyDecal(renderers, look, saveKey);
    };
    fetch(look.decal, look.decalABName, ready);
    fetch(look.distortion, look.distortionABName, ready);
}

} // namespace

// Fits one kind of part and returns the object now in place. Paint, decals and nitro give null
// even when they worked, so null doesn't mean failure. Body parts, wheels, nitro and plates are
// found by an index worked out from the saved key, whereas exhausts, colours and decals use the
// key itself.
SceneObject* GarageState::setCarMod(UpStateCar upState, int saveKey, SceneObject* carRoot, bool isCarForShow,
                                    const std::string& carName) {
    LogUtil::LogStep(fmt::format("XGlobal setCarMod {} {} {} {} {}", nameOrNumber(upState), saveKey,
                                 carRoot ? carRoot->name : "null", isCarForShow ? "True" : "False", carName));
    if (!carRoot || !XGameConfigs::instance) return nullptr;
    saveKey = std::max(saveKey, 0);
    const Model car(carRoot, isCarForShow);

    switch (upState) {
    case UpStateCar::TAIL:
    case UpStateCar::Hood:
    case UpStateCar::BumpersF:
    case UpStateCar::BumpersR:
    case UpStateCar::SideSkirts:
        return fitBodyPart(car, upState, getModIdxBySaveKey(upState, carName, saveKey));
    case UpStateCar::WHEEL:
        return fitWheels(car, getModIdxBySaveKey(upState, carName, saveKey));
    case UpStateCar::Exhaust:
        return fitExhaust(car, saveKey);
    case UpStateCar::COLOR: {
        const int decal = LocalDB::getCarCurState(carName, UpStateCar::Decal); // what the car wears, whatever is tried on
        const auto* record = decal > 0 ? getDecalModConfig(carName, decal) : nullptr;
        if (car.paint) ::paint(*car.paint, getColorBySaveKey(saveKey), record && !record->decalProperty.isDynamic);
        return nullptr;
    }
    case UpStateCar::Decal:
        // Passes on the configuration's own record, not a copy, because fitDecal() stores fetched
        // paths in it and holds on to it until the pictures have come.
        if (auto* record = getDecalModConfig(carName, saveKey); record && car.decal && !car.decal->empty())
            fitDecal(*car.decal, record->decalProperty, saveKey);
        return nullptr;
    case UpStateCar::NitroFx:
        fitNitro(car, getModIdxBySaveKey(upState, "", saveKey), isCarForShow);
        return nullptr;
    case UpStateCar::License:
        return fitPlate(car, getModIdxBySaveKey(upState, "", saveKey));
    }
    return nullptr;
}

void GarageState::readDecalAB() {
    // The return comes before the flag is set, so a call made without a configuration doesn't use
    // up the single run.
    if (hasReadDecal || !XGameConfigs::instance) return;
    hasReadDecal = true;
    auto readAll = [](std::vector<XGameConfigs::DecalModConfig>& decals) {
        // By reference, because fetch() fills the paths in later. A copy would be gone by then,
        // and the record would stay empty.
        for (auto& decal : decals) {
            fetch(decal.decalProperty.decal, decal.decalProperty.decalABName, {});
            fetch(decal.decalProperty.distortion, decal.decalProperty.distortionABName, {});
        }
    };
    readAll(XGameConfigs::instance->normal_Decal);
    // The cars are taken by reference for the same reason. Decals whose paths have arrived by the
    // time they are tried on need no more waiting.
    for (XGameConfigs::Car& car : cars()) readAll(car.mod_Decal);
}
