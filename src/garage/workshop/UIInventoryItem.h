#pragma once

#include "core/helpers/ScrollCellCallBack.h"
#include "garage/workshop/SingleModData.h"

class Button;
class Image;
class InventoryDlg;
class Text;

// A part in the inventory.
class UIInventoryItem : public Component {
public:
    static void describe(Describe& d);
    Ref<Image> icon;
    Ref<SceneObject> select, newFlag, lockFlag, equipedGo; // each may be missing
    Ref<Text> itemName, carName;
    Ref<Button> button;

    Ref<InventoryDlg> inventoryDlg;
    int idx = -1; // in its list
    SingleModData singleMod;
    bool isEquiped = false, isNew = false;

    void updateInfo(const SingleModData& mod);
    void refreshInfo();
    void updateNewState();
    void setSelectState(bool state); // looked at, it is no longer new
    void equip();                    // a part that all cars share goes on the garage's car
    int ownerIdx() const;            // of the car that the part fits; the garage's for a shared one
    bool isShared() const { return singleMod.carName.empty() || singleMod.carName == "All"; }
    bool hasPart() const { return singleMod.saveKey >= 0; }

private:
    void forgetNew();
};

// A car and its body parts.
class UIInventoryItem_Loop : public ScrollCellCallBack {
public:
    static void describe(Describe& d);
    Ref<SceneObject> itemContent;
    Ref<Text> carNameTxt;
    Ref<Image> carIcon;
    Ref<SceneObject> lockGo, equipedGo;

    int curIdx = -1; // car
    std::vector<Ref<UIInventoryItem>> inventoryItems;

    void created() override;
    void ScrollCellIndex(int idx) override { updateInfo(idx); }
    void updateInfo(int carIdx);
    static std::vector<SingleModData> partsOfCar(int carIdx);

private:
    Task fillParts(int carIdx);
    Ref<InventoryDlg> dialog_;
};
