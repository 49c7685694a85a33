/*
 * Fills a pop-up that browses car parts by tab and passes the chosen one on to be equipped,
 * previewed or have its car unlocked. The body-part tab uses a recycling list with a row for each
 * car; the other tabs share a pool of cells that is refilled on a switch. Each of the two kinds
 * keeps its own selection, and chosen() hides that difference from the buttons. A click on a cell
 * ends in showButtons(), which reads the selection and so must run after it has changed. frame()
 * watches the top row of the car list to light the matching class button.
 */
#include "garage/workshop/InventoryDlg.h"

#include "core/Action.h"
#include "core/Enums.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/config/XGamePrefabs.h"
#include "engine/Describe.h"
#include "engine/motion/Tween.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Ui.h"
#include "garage/GarageState.h"
#include "garage/showroom/CarView.h"
#include "garage/workshop/ModShopDlg.h"
#include "ui/LanguageTerm.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(InventoryDlg);

void InventoryDlg::describe(Describe& d) {
    using I = InventoryDlg;
    BasePopupUI::describe(d);
    // onToggleClick is not among the handlers, because created() binds it in code.
    d.field("loopVerticalScroll", &I::loopVerticalScroll)
        .field("inventoryItemParent", &I::inventoryItemParent)
        .field("extraModPanel", &I::extraModPanel)
        .field("modPanel", &I::modPanel)
        .field("carLevelSelect", &I::carLevelSelect)
        .field("inventoryMask", &I::inventoryMask)
        .field("modToggle", &I::modToggle)
        .field("previewBtn", &I::previewBtn)
        .field("unLockCarBtn", &I::unLockCarBtn)
        .field("equipBtn", &I::equipBtn)
        .field("info", &I::info)
        .handler("onCarLevelBtnClick", &I::onCarLevelBtnClick)
        .handler("onClick", &I::onClick);
}

// The tabs are found as siblings of modToggle, so a new tab needs a Toggle under the same parent
// and a name that onToggleClick() understands.
void InventoryDlg::created() {
    if (!modToggle) return;
    for (SceneObject* tab : modToggle->object()->parent()->children())
        if (auto* toggle = tab->get<Toggle>()) toggle->onValueChanged.add(this, [this, toggle] { onToggleClick(toggle); });
}

void InventoryDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    if (!isShow) return;
    curCarIdx = CarView::Instance() ? CarView::Instance()->curCarIdx : LocalDB::curCarIdx;
    if (std::exchange(firstEnter, false)) {
        // Set without notice, because a notice would reach onToggleClick() and fill the tab a
        // second time.
        if (modToggle) modToggle->setIsOnWithoutNotify(true);
        return switchInventoryState(InventoryType::Mod);
    }
    const int car = curSelectCarIdx;
    switchInventoryState(curInventoryType);
    // On the way back the car tab returns to the car last chosen, though its part is not lit
    // again. The other tabs light the cell noted at the preview; a null one is ignored.
    if (!data.valueOr(false)) return;
    if (curInventoryType == InventoryType::Mod) {
        if (car >= 0) jumpTo(car);
    } else
        onInventoryItemClick(lastInventoryItem);
}

void InventoryDlg::frame() {
    if (curInventoryType != InventoryType::Mod || !loopVerticalScroll) return;
    // Held within 1000 either way, so a fling of 2500 goes on as 1000.
    loopVerticalScroll->velocity.y = maths::clamp(loopVerticalScroll->velocity.y, -1000.0f, 1000.0f);
    if (loopVerticalScroll->firstIndex() == curShowCarIdx) return;
    curShowCarIdx = loopVerticalScroll->firstIndex();
    setCurLevelSelect();
}

// --- tabs

void InventoryDlg::onToggleClick(const Toggle* toggle) {
    // A change of tab reports the toggle going off as well as the one coming on; the first is
    // dropped here.
    if (!toggle || !toggle->isOn()) return;
    const std::string& name = toggle->object()->name;
    // Tab names are the enum's own names except Nitro, which stands for NitroFx. An unknown name
    // becomes None and changes nothing.
    const InventoryType type =
        name == "Nitro" ? InventoryType::NitroFx : valueOf<InventoryType>(name).value_or(InventoryType::None);
    if (type != InventoryType::None) switchInventoryState(type);
}

void InventoryDlg::switchInventoryState(InventoryType type) {
    // Both selections are dropped before the type changes, so the last showButtons() finds nothing
    // chosen whichever tab was open, and the old cell does not stay lit when it is refilled with
    // another part.
    setItemSelectState(-1);
    curInventoryItem = nullptr;
    onModGridItemClick(nullptr);
    curInventoryType = type;
    const bool cars = type == InventoryType::Mod;
    parts::show(carLevelSelect, cars);
    parts::show(modPanel, cars);
    parts::show(extraModPanel, !cars);
    if (cars) {
        if (!loopVerticalScroll) return;
        loopVerticalScroll->totalCount = catalogue::carCount();
        loopVerticalScroll->RefillCells();
        return;
    }
    using Kind = StoreEnums::UpStateCar;
    // License is the fall-through, so a further tab type needs its own case above it.
    const auto list = type == InventoryType::Decal     ? GarageState::getDecalModDatas(false)
                      : type == InventoryType::Wheel   ? GarageState::getSingleModDatas(Kind::WHEEL, "", false)
                      : type == InventoryType::NitroFx ? GarageState::getSingleModDatas(Kind::NitroFx, "", false)
                                                       : GarageState::getSingleModDatas(Kind::License, "", false);
    curItemCount = static_cast<int>(list.size());
    autoExtendInventoryItem(list.size());
    // Surplus cells are hidden and kept: with 12 in the pool and 5 parts, cells 0 to 4 are filled
    // and shown, 5 to 11 are hidden.
    for (std::size_t i = 0; i < inventoryItems.size(); ++i) {
        inventoryItems[i]->object()->setActive(i < list.size());
        if (i < list.size()) inventoryItems[i]->updateInfo(list[i]);
    }
    if (auto* scroll = extraModPanel ? extraModPanel->get<ScrollRect>() : nullptr) scroll->setVerticalNormalizedPosition(1);
}

// Grows the pool up to count and does not shrink it. A cell's idx is its place in inventoryItems,
// by which setItemSelectState() finds it again.
void InventoryDlg::autoExtendInventoryItem(std::size_t count) {
    const XGamePrefabs* prefabs = XGamePrefabs::instance;
    while (prefabs && inventoryItems.size() < count) {
        SceneObject* made = clone(prefabs->InventoryItem.get(), inventoryItemParent);
        auto* cell = made ? made->get<UIInventoryItem>() : nullptr;
        // Without this way out, a prefab that lacks the component would keep the loop running, as
        // the pool would not grow.
        if (!cell) return;
        cell->inventoryDlg = this;
        cell->idx = static_cast<int>(inventoryItems.size());
        if (cell->button) cell->button->onClick.add(this, [this, cell] { onInventoryItemClick(cell); });
        inventoryItems.push_back(cell);
    }
}

// --- what is chosen

UIInventoryItem* InventoryDlg::chosen() const {
    // The cells of the car list belong to its rows and not to inventoryItems, hence a pointer of
    // their own.
    return curInventoryType == InventoryType::Mod ? curSelectGrid.get() : curInventoryItem.get();
}

void InventoryDlg::onInventoryItemClick(UIInventoryItem* item) {
    if (!item) return;
    // Set first, because setItemSelectState() ends in showButtons(), which reads it.
    curInventoryItem = item;
    setItemSelectState(item->idx);
}

void InventoryDlg::setItemSelectState(int idx) {
    auto light = [this](int i, bool state) {
        if (i >= 0 && i < static_cast<int>(inventoryItems.size()))
            inventoryItems[static_cast<std::size_t>(i)]->setSelectState(state);
    };
    // The old cell goes dark before the new one lights, so a second click on the same cell leaves
    // it lit. An index outside the pool, such as -1 for none, lights nothing.
    light(curSelectItemIdx, false);
    curSelectItemIdx = idx;
    light(idx, true);
    showButtons();
}

void InventoryDlg::onModGridItemClick(UIInventoryItem* item) {
    if (curSelectGrid) curSelectGrid->setSelectState(false);
    curSelectGrid = item;
    if (item) {
        // A list still gliding could carry the chosen row away and have it refilled, which drops
        // the choice through rowRefilled().
        if (loopVerticalScroll) loopVerticalScroll->StopMovement();
        // Left as it was when item is null, so show() can still find the car after the selection
        // has been cleared.
        curSelectCarIdx = item->ownerIdx();
        item->setSelectState(true);
    }
    showButtons();
}

void InventoryDlg::rowRefilled(const UIInventoryItem_Loop& row) {
    // A row filled anew stands for other parts. Keeping the choice would let the buttons act on a
    // part the player did not pick.
    if (curSelectGrid && std::ranges::find(row.inventoryItems, curSelectGrid) != row.inventoryItems.end())
        onModGridItemClick(nullptr);
}

void InventoryDlg::setPreviewBtn(bool state) { parts::show(previewBtn, state); }
void InventoryDlg::setUnlockCarBtn(bool state) { parts::show(unLockCarBtn, state); }

// A part can be tried on a car that is there and owned; for others the way leads to the car.
void InventoryDlg::showButtons() {
    const UIInventoryItem* item = chosen();
    const int carIdx = item ? item->ownerIdx() : -1;
    const XGameConfigs::Car* car = catalogue::carAt(carIdx);
    // With an item chosen, exactly one of preview and unlock shows, depending on this; with none
    // chosen, neither does.
    const bool usable = item && item->hasPart() && car && !car->standard.empty() && LocalDB::isCarUnlocked(carIdx, car->name);
    setPreviewBtn(usable);
    setUnlockCarBtn(item && !usable);
    // Equipping asks for more: the part itself unlocked, not yet equipped, and a tab other than
    // the car list, as onClick() also demands.
    parts::show(equipBtn, usable && item->singleMod.unlocked && !item->isEquiped && curInventoryType != InventoryType::Mod);
    parts::write(info, "Name", item ? item->singleMod.modName : "");
    parts::write(info, "Car",
                 !item              ? Localization::translate("Inventory_Choose")
                 : item->isShared() ? Localization::translate("Inventory_AllCars")
                                    : XGameConfigs::carShowName(carIdx));
}

// Rereads the cells in use without rebuilding the tab, so the choice and the scroll position stay.
void InventoryDlg::refreshInventory() {
    if (curInventoryType == InventoryType::Mod || curInventoryType == InventoryType::None) return;
    for (int i = 0; i < curItemCount; ++i) inventoryItems[static_cast<std::size_t>(i)]->refreshInfo();
    if (curInventoryItem) curInventoryItem->setSelectState(true);
    showButtons();
}

void InventoryDlg::onClick(SceneObject* go) {
    UIInventoryItem* item = chosen();
    UIManager* windows = UIManager::Instance();
    CarView* view = CarView::Instance();
    if (!item || !item->hasPart() || !windows || !view) return;
    // Worked out before onBack() can run below. A shared part has no single car and falls to car
    // 0.
    const int car = item->isShared() ? 0 : item->ownerIdx();
    if (go->name == "EquipBtn") {
        if (curInventoryType != InventoryType::Mod) item->equip();
    } else if (go->name == "PreviewBtn") {
        // A shared part is tried on the car already in view; a part of another car brings that car
        // in first.
        if (!item->isShared() && car != LocalDB::curCarIdx) view->updateCurCar(car, true, false, false);
        // Null on the car tab, where show() goes by curSelectCarIdx instead.
        lastInventoryItem = curInventoryItem;
        windows->ShowUI(UIPopup::ModShop, ModShopDlg::EnterModShopData{item->singleMod.UpState, item->singleMod.saveKey});
    } else if (go->name == "UnlockCarBtn") {
        onBack();
        if (windows->GetTopScreenName() != nameOf(UIScreen::Garage)) windows->ShowUI(UIScreen::Garage);
        view->updateCurCar(car, false, false, false);
    }
}

// --- classes

// All rows are equally high.
float InventoryDlg::getTargetCarHeigtNormalizedValue(int carIdx) const {
    // Content height plus one spacing, divided by the rows, is the step from row to row. Ten rows
    // of 100 with spacing 10 make 1090, so the step is 110. With a viewport of 400 there are 690
    // to scroll: car 3 has 330 above it and gives about 0.48, car 8 has 880, is capped at 690 and
    // gives 1.
    const RecyclingList* list = loopVerticalScroll;
    if (carIdx <= 0 || !list || !list->content || !list->viewport || list->totalCount <= 0) return 0;
    const float allHeight = list->content->size().y, allScrollHeight = allHeight - list->viewport->size().y;
    if (allScrollHeight <= 0) return 0;
    const float above = static_cast<float>(carIdx) * (allHeight + list->spacing) / static_cast<float>(list->totalCount);
    return std::min(above, allScrollHeight) / allScrollHeight;
}

void InventoryDlg::jumpTo(int carIdx) {
    if (!loopVerticalScroll) return;
    // The scroll position counts from the bottom, 1 being the top, so a share of 0.48 is set as
    // 0.52.
    loopVerticalScroll->setVerticalNormalizedPosition(1 - getTargetCarHeigtNormalizedValue(carIdx));
    loopVerticalScroll->RefreshCells();
}

void InventoryDlg::onCarLevelBtnClick(SceneObject* go) {
    const auto& cars = catalogue::cars();
    const auto found = std::ranges::find(cars, CarCatalogue::getCarRange(go->name.substr(0, 1)), &XGameConfigs::Car::carRangeId);
    // The goal is the first car of the class; a class without cars leads to row 0.
    const int target = found == cars.end() ? 0 : static_cast<int>(found - cars.begin());
    if (target == curShowCarIdx || !loopVerticalScroll) return;
    // A far goal is approached by a jump to three rows short of it, which keeps the glide brief:
    // from row 2 to 20 the list jumps to 17 and glides on, from 20 to 5 it jumps to 8. Up to three
    // rows away it glides all the way.
    const int near = maths::clamp(target + (target > curShowCarIdx ? -3 : 3), 0, catalogue::carCount() - 1);
    if (std::abs(target - curShowCarIdx) > 3) jumpTo(near);
    loopVerticalScroll->ScrollToCell(target, 3000);
    parts::show(inventoryMask, true);
    tween::timer(this, 1, [this] { parts::show(inventoryMask, false); }); // also when the window closes meanwhile
}

void InventoryDlg::setCurLevelSelect() {
    const XGameConfigs::Car* car = catalogue::carAt(curShowCarIdx);
    if (!car || !carLevelSelect) return;
    // A range named D gives D_level; that child is lit and its siblings go dark.
    const std::string button = std::string(nameOf(car->carRangeId)) + "_level";
    for (SceneObject* child : carLevelSelect->children()) parts::show(child, "Select", child->name == button);
}
