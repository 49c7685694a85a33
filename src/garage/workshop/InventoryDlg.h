#pragma once

#include <vector>

#include "garage/workshop/UIInventoryItem.h"
#include "ui/BaseUI.h"

class RecyclingList;
class ScrollRect;
class Toggle;

// All parts of the game: the body parts car by car, and those that many cars share.
class InventoryDlg : public BasePopupUI {
public:
    NESTED_ENUM(InventoryType, None, Mod, Wheel, Decal, NitroFx, License)
    static void describe(Describe& d);

    // --- set in the layout
    Ref<RecyclingList> loopVerticalScroll; // a row for each car
    Ref<SceneObject> inventoryItemParent;  // cells of the other tabs
    Ref<SceneObject> extraModPanel, modPanel;
    Ref<SceneObject> carLevelSelect; // "D_level" to "S_level", each with "Select"
    Ref<SceneObject> inventoryMask;  // keeps the pointer away during a jump
    Ref<Toggle> modToggle;
    Ref<SceneObject> previewBtn, unLockCarBtn, equipBtn;
    Ref<SceneObject> info; // on the chosen part: "Name", "Car"

    // --- state
    std::vector<Ref<UIInventoryItem>> inventoryItems;
    bool firstEnter = true;
    Ref<UIInventoryItem> curInventoryItem, lastInventoryItem, curSelectGrid;
    int curItemCount = 0, curSelectItemIdx = -1;
    int curSelectCarIdx = -1; // car of curSelectGrid
    int curShowCarIdx = -1;   // the row at the top
    int curCarIdx = 0;
    InventoryType curInventoryType = InventoryType::None;

    // `data`: true to come back to what was chosen
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void created() override;
    void frame() override;

    void onToggleClick(const Toggle* toggle);
    void switchInventoryState(InventoryType type);
    void onCarLevelBtnClick(SceneObject* go);
    void onClick(SceneObject* go);
    void onInventoryItemClick(UIInventoryItem* item);
    void onModGridItemClick(UIInventoryItem* item); // null: none is chosen
    void rowRefilled(const UIInventoryItem_Loop& row);
    void setCurLevelSelect();
    void refreshInventory();
    void setPreviewBtn(bool state);
    void setUnlockCarBtn(bool state);
    float getTargetCarHeigtNormalizedValue(int carIdx) const; // share of the list's way that brings its row to the top

private:
    void jumpTo(int carIdx);
    UIInventoryItem* chosen() const;
    void showButtons();
    void autoExtendInventoryItem(std::size_t count);
    void setItemSelectState(int idx);
};
