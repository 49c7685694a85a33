#pragma once
// What the windows that sell have in common.

#include <string_view>

#include "economy/ShopOffers.h"
#include "ui/CoinsAnimation.h"

class SceneObject;
class Text;

namespace shop {

std::string_view nameOfOffer(const SceneObject& pressed); // the button's name; that of its card for a card's "BuyBtn"
const ShopOffers::GoldBox* boxOf(std::string_view name);  // null for anything else
void fly(fly_type type, const SceneObject& from, int count);

// `label`: of a button that pays for a video. It stands on the button, and that on a card, which a game without videos hides.
void showFreeMoney(Text* label, bool ready, std::string_view readyTerm = "Shop_Watch");
// The button for videos that pay diamonds some times a day. It is kept up to date, and hidden: no shop offers it.
// True: it counts down to the next one, and wants to be shown again in the next frame.
bool showVideoDiamonds(SceneObject* button);

} // namespace shop
