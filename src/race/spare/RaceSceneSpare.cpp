/*
 * Holds three separate helpers of the race scene: the switch between rain and dry looks, the
 * choice of a car's tail, and the colours of the event's opponent. For tails, InitTailData() has
 * to fill TailSpritIdx before TailIndexBybtn() can turn a button's position into a tail number.
 * SetAITailByIndex() takes such a number directly and doesn't use the list. The colour functions
 * pick the parts of the car and leave the painting to cartint.
 */
#include <algorithm>

#include "core/XGlobal.h"
#include "engine/graphics/Graphics.h"
#include "race/RaceScene.h"
#include "race/spare/CarTint.h"

// Spare: nothing in the game calls these.

void RaceScene::setRainEffect() {
    // Without a current match the scene is dry. The lights below are switched even when there is
    // no Environment to colour.
    const bool rain = XGlobal::curCfgMatch && XGlobal::curCfgMatch->rainEffect;
    if (Environment* around = Environment::current()) {
        around->skyTint = rain ? rainSkyboxColor : normalSkyboxColor;
        around->ambientSky = rain ? rainAmbientSkyColor : normalAmbientSkyColor;
        around->ambientEquator = rain ? rainEquatorColor : normalEquatorColor;
        around->ambientGround = rain ? rainGroundColor : normalGroundColor;
    }
    for (SceneObject* light : normalLight)
        if (light) light->setActive(!rain);
    for (SceneObject* light : rainLight)
        if (light) light->setActive(rain);
}

const std::vector<SceneObject*>& RaceScene::GetChildren(const SceneObject& root) { return root.children(); }

// Builds the list from button position to tail number. Position 0 is the stock tail, which is why
// the child named "Tail" is left out of the loop. Children "Tail", "Tail3" and "Tail12" give 0, 3,
// 12. A car without tails leaves the list empty.
void RaceScene::InitTailData(SceneObject* car) {
    TailSpritIdx.clear();
    const SceneObject* tails = car ? car->child("CarBody/Tails") : nullptr;
    if (!tails) return;
    TailSpritIdx.push_back(0);
    // The number is what follows the first four characters. The cut is limited to the name's
    // length, because substr() throws when it starts beyond the end; a name without digits there
    // gives 0.
    for (const SceneObject* tail : GetChildren(*tails))
        if (tail->name != "Tail")
            TailSpritIdx.push_back(std::atoi(tail->name.substr(std::min<std::size_t>(4, tail->name.size())).c_str()));
}

int RaceScene::TailIndexBybtn(int n) const {
    // A position outside the list gives 0, the same number as the stock tail.
    return n >= 0 && n < static_cast<int>(TailSpritIdx.size()) ? TailSpritIdx[static_cast<std::size_t>(n)] : 0;
}

void RaceScene::SetAITailByIndex(int index, SceneObject* car) {
    // Number 0 means the stock tail, so the car stays as it is.
    if (index == 0 || !car) return;
    if (SceneObject* stock = car->child("CarBody/Tails/Tail")) stock->setActive(false);
    if (SceneObject* tail = car->child("CarBody/Tails/Tail" + std::to_string(index))) tail->setActive(true);
}

// --- colours of the event's opponent

void RaceScene::setMaterialColor(MeshRenderer* renderer, Color color) { cartint::paint(renderer, color); }

// Looks at direct children only. An empty prefix matches all of them, and an empty shader name
// keeps the shaders they have.
void RaceScene::setBodyColor(const SceneObject* body, Color color, const std::string& shaderName, const std::string& namePrefix) {
    if (!body) return;
    for (SceneObject* part : body->children())
        if (part->name.starts_with(namePrefix)) cartint::paintPart(part->get<MeshRenderer>(), color, shaderName);
}

// The string of this overload is the name prefix, not a shader.
void RaceScene::setBodyColor(const SceneObject* body, Color color, const std::string& namePrefix) {
    setBodyColor(body, color, "", namePrefix);
}

void RaceScene::setAIOpponentCarShader(Color color, const std::string& shaderName) {
    if (!eventOpponentCarTrans) return;
    setBodyColor(eventOpponentCarTrans->child("CarBody/Meshes"), color, shaderName, "Car");
    // Wheels and spoiler take only the alpha of the colour, so they stay white but fade with the
    // body.
    cartint::whitenWheels(*eventOpponentCarTrans, color.a, shaderName);
    cartint::whitenTail(*eventOpponentCarTrans, color.a, shaderName);
}
