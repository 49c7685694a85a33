/*
 * Shows the parts a player can own and fits the chosen one to a car. The scroll list hands a row a
 * car index; the row collects that car's parts and passes them to its cells over several frames.
 * Cells are made when a car needs more than the row has, and are reused for later cars. Each cell
 * works on its own copy of the part and compares it with the garage's car to tell whether it is
 * fitted.
 */
#include "garage/workshop/UIInventoryItem.h"

#include "core/Enums.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/RoomCalls.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/config/XGamePrefabs.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/ui/Ui.h"
#include "garage/GarageState.h"
#include "garage/PartShop.h"
#include "garage/showroom/CarView.h"
#include "garage/workshop/InventoryDlg.h"
#include "garage/workshop/SingleModData.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(UIInventoryItem);
REGISTER_COMPONENT(UIInventoryItem_Loop);

void UIInventoryItem::describe(Describe& d) {
    using I = UIInventoryItem;
    d.field("icon", &I::icon)
        .field("select", &I::select)
        .field("newFlag", &I::newFlag)
        .field("lockFlag", &I::lockFlag)
        .field("equipedGo", &I::equipedGo)
        .field("itemName", &I::itemName)
        .field("carName", &I::carName)
        .field("button", &I::button);
}

static int garageCar() { return CarView::Instance() ? CarView::Instance()->curCarIdx : LocalDB::curCarIdx; }

int UIInventoryItem::ownerIdx() const { return isShared() ? garageCar() : CarCatalogue::getCarIdxByName(singleMod.carName, 0); }

void UIInventoryItem::updateInfo(const SingleModData& mod) {
    singleMod = mod;
    refreshInfo();
}

void UIInventoryItem::refreshInfo() {
    const int car = ownerIdx();
    const std::string shown = CarCatalogue::getCarNameByIdx(garageCar());
    // The key is looked up for the garage's car, and another car's part may have the same key. If
    // the garage's car wears key 3 and this cell holds key 3 of another car, only the second test
    // keeps it from counting as fitted. A shared part passes that test by itself.
    isEquiped = LocalDB::getCarCurState(shown, singleMod.UpState) == singleMod.saveKey && car == garageCar();
    parts::write(carName, isShared() ? "" : XGameConfigs::carShowName(car));
    parts::write(itemName, singleMod.modName);
    parts::show(equipedGo, isEquiped && singleMod.unlocked && LocalDB::isCarUnlocked(car, CarCatalogue::getCarNameByIdx(car)));
    if (icon) icon->sprite = GarageState::getModSprite(car, singleMod.UpState, singleMod.modIdx);
    parts::show(lockFlag, !singleMod.unlocked);
    parts::show(select, false);
    // Must follow the line that sets isEquiped, because a fitted part counts as looked at and
    // loses its mark here.
    updateNewState();
}

void UIInventoryItem::updateNewState() {
    isNew = singleMod.checkNewState();
    if (isNew && isEquiped) forgetNew();
    parts::show(newFlag, isNew);
}

void UIInventoryItem::forgetNew() {
    isNew = false;
    LocalDB::updateInventoryItemNewState(singleMod.UpState, singleMod.carName, singleMod.saveKey, false);
    RoomCalls::newPartsChanged(-1);
}

void UIInventoryItem::setSelectState(bool state) {
    parts::show(select, state);
    if (!state || !singleMod.checkNewState()) return;
    forgetNew();
    parts::show(newFlag, false);
}

void UIInventoryItem::equip() {
    if (!singleMod.unlocked) return;
    partShop::fit(CarCatalogue::getCarNameByIdx(ownerIdx()), singleMod.UpState, singleMod.saveKey);
    MsgFacade::sendMsg(MsgType::RefreshCarMod);
    if (inventoryDlg) inventoryDlg->refreshInventory();
}

// --- a row

void UIInventoryItem_Loop::describe(Describe& d) {
    using I = UIInventoryItem_Loop;
    ScrollCellCallBack::describe(d);
    d.field("itemContent", &I::itemContent)
        .field("carNameTxt", &I::carNameTxt)
        .field("carIcon", &I::carIcon)
        .field("lockGo", &I::lockGo)
        .field("equipedGo", &I::equipedGo);
}

void UIInventoryItem_Loop::created() {
    for (SceneObject* above = object(); above && !dialog_; above = above->parent()) dialog_ = above->get<InventoryDlg>();
}

std::vector<SingleModData> UIInventoryItem_Loop::partsOfCar(int carIdx) {
    using Kind = StoreEnums::UpStateCar;
    std::vector<SingleModData> all;
    const std::string car = CarCatalogue::getCarNameByIdx(carIdx);
    for (Kind kind : {Kind::BumpersF, Kind::BumpersR, Kind::Exhaust, Kind::SideSkirts, Kind::Hood, Kind::TAIL})
        for (SingleModData& part : GarageState::getSingleModDatas(kind, car, true)) all.push_back(std::move(part));
    return all;
}

void UIInventoryItem_Loop::updateInfo(int carIdx) {
    curIdx = carIdx;
    // The dialog hears of the change while the cells still hold the previous car's parts.
    if (dialog_) dialog_->rowRefilled(*this);
    const std::string car = CarCatalogue::getCarNameByIdx(carIdx);
    if (carIcon) carIcon->sprite = UiState::getCarImg(carIdx);
    parts::write(carNameTxt, XGameConfigs::carShowName(carIdx));
    parts::show(lockGo, !LocalDB::isCarUnlocked(carIdx, car));
    parts::show(equipedGo, carIdx == LocalDB::curCarIdx);

    // Fewer parts than before must leave no old cells: going from 12 parts to 8, the last 4 stay
    // hidden.
    for (const UIInventoryItem* item : inventoryItems) item->object()->setActive(false);
    run(fillParts(carIdx));
}

// A few parts a frame, row after row, and none in the frame that opens the window: each brings a picture.
Task UIInventoryItem_Loop::fillParts(int carIdx) {
    static std::int64_t lastFilled = -1;
    // lastFilled is shared by all rows. A row pausing between batches fills again one frame later,
    // so the gap of 2 keeps others out: after a batch in frame 100 they wait until 102, or longer
    // if frame 101 brought another batch.
    do co_await nextFrame();
    while (Clock::frame() < lastFilled + 2);

    const auto parts = partsOfCar(carIdx);
    const XGamePrefabs* prefabs = XGamePrefabs::instance;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (i > 0 && i % 10 == 0) co_await nextFrame();
        // A newer fill does not stop this one, so after each pause it must notice by itself that
        // the row now shows another car.
        if (curIdx != carIdx) co_return; // scrolled on
        lastFilled = Clock::frame();
        if (i == inventoryItems.size()) {
            SceneObject* made = prefabs ? clone(prefabs->InventoryModItem_Grid.get(), itemContent) : nullptr;
            auto* cell = made ? made->get<UIInventoryItem>() : nullptr;
            if (!cell) co_return;
            cell->inventoryDlg = dialog_;
            cell->idx = static_cast<int>(i);
            // Added once for the cell's life. It passes the cell and not the part, so it still
            // holds after a refill.
            if (cell->button && dialog_)
                cell->button->onClick.add(dialog_.get(), [dialog = dialog_, cell] { dialog->onModGridItemClick(cell); });
            inventoryItems.push_back(cell);
        }
        inventoryItems[i]->object()->setActive(true);
        inventoryItems[i]->updateInfo(parts[i]);
    }
}
