/*
 * Shows how many keys the player has for the car classes D to S, one class to a row. A new car
 * class reorders the rows, and each row then finds its icon and count in one table. Opening and
 * closing is an animation during which input is held back and canFold stays false.
 */
#include "garage/windows/KeyDropdown.h"

#include "core/LocalDB.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/Amount.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Resources.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Events.h"
#include "ui/Parts.h"
#include "ui/PictureTables.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(KeyDropdown);
REGISTER_COMPONENT(KeyDropdownData);

using CarRange = XGameConfigs::CarRange;

namespace {

constexpr float kMoves = 0.6f; // seconds

struct Keys {
    CarRange range;
    // A reference, so the table, though built once, gives the count as it stands when a row is
    // written.
    const float& count;
    const std::string& icon;
};
const Keys* keysOf(CarRange range) {
    static const Keys all[] = {{CarRange::D, LocalDB::dKey, PictureTables::keyIcon.dKey},
                               {CarRange::C, LocalDB::cKey, PictureTables::keyIcon.cKey},
                               {CarRange::B, LocalDB::bKey, PictureTables::keyIcon.bKey},
                               {CarRange::A, LocalDB::aKey, PictureTables::keyIcon.aKey},
                               {CarRange::S, LocalDB::sKey, PictureTables::keyIcon.sKey}};
    for (const Keys& keys : all)
        if (keys.range == range) return &keys;
    // None, the class that rows start with, ends here; the callers then show no icon and "0".
    return nullptr;
}

} // namespace

void KeyDropdownData::describe(Describe& d) {
    d.field("keyIcon", &KeyDropdownData::keyIcon).field("numTxt", &KeyDropdownData::numTxt);
}

void KeyDropdownData::RefrshUI(CarRange newRange) {
    curRange = newRange;
    const Keys* keys = keysOf(curRange);
    if (keyIcon) keyIcon->sprite = keys ? Resources::load<Sprite>(keys->icon) : nullptr;
    RefreshKeyNum();
}

void KeyDropdownData::RefreshKeyNum() {
    const Keys* keys = keysOf(curRange);
    parts::write(numTxt, keys ? amount(keys->count) : "0");
}

void KeyDropdown::describe(Describe& d) {
    d.field("keyList", &KeyDropdown::keyList).field("dropdownAnimator", &KeyDropdown::dropdownAnimator);
}

void KeyDropdown::SetDropdownState(bool unfoldState) {
    // Without this a repeated call would hold input again for a move that changes nothing.
    if (unfold == unfoldState) return;
    unfold = unfoldState;
    if (dropdownAnimator) dropdownAnimator->setInteger("unfold", unfold ? 1 : 2);
    if (UIManager* windows = UIManager::Instance()) windows->DisableUIInteractable(kMoves);
    canFold = false;
    tween::timer(this, kMoves, [this] { canFold = true; });
}

void KeyDropdown::OnGarageCarChange(CarRange carRange) {
    if (range == carRange) return;
    range = carRange;
    // The class of the garage's car leads and the rest keep their order: B gives B, D, C, A, S.
    std::vector<CarRange> order{range};
    for (CarRange other : {CarRange::D, CarRange::C, CarRange::B, CarRange::A, CarRange::S})
        if (other != range) order.push_back(other);
    // Stops at the shorter of the two, so a layout with fewer rows drops the last classes.
    for (std::size_t i = 0; i < keyList.size() && i < order.size(); ++i)
        if (keyList[i]) keyList[i]->RefrshUI(order[i]);
}

void KeyDropdown::RefreshNum() {
    for (auto& row : keyList)
        if (row) row->RefreshKeyNum();
}

void KeyDropdown::PlayFadeAnimation() {
    if (dropdownAnimator) dropdownAnimator->setTrigger("fade");
}
