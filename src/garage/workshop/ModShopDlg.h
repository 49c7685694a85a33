#pragma once

#include <optional>
#include <vector>

#include "core/MsgFacade.h"
#include "core/config/CarCatalogue.h"
#include "ui/BaseUI.h"

class ModShopItem;
class ScrollRect;
class Toggle;

// The shop for paint and parts: they are tried on the garage's car, to which the camera turns. Nothing that is only tried on is
// stored; closing the shop dresses the car anew.
class ModShopDlg : public BasePopupUI, public MsgMediator {
public:
    using Kind = StoreEnums::UpStateCar;
    struct EnterModShopData { // where it opens
        Kind upState = Kind::COLOR;
        int saveKey = 0; // of the part that is chosen there
    };
    struct ModCameraSet { // in the garage camera's parent
        Vec3 localPos{0}, localAngle{0};
        static void describe(Describe& d);
    };
    static void describe(Describe& d);

    // --- set in the layout
    Ref<SceneObject> tabContent; // "Btn-Color" and so on, each a toggle with a child "New"
    ModCameraSet wheelModCam, spoilerModCam, hoodModCam, exhaustModCam, sideSkirtsModCam, bumpersFModCam, bumpersRModCam,
        decalModCam, nitroFxModCam, licenseModCam;
    Ref<SceneObject> operateGo, operateGo_Color;     // lists of parts and of paints
    Ref<SceneObject> itemContent, itemContent_Color; // their entries
    Ref<SceneObject> btnGroup;                       // "Btn-Ad", "Btn-Apply", "BtnSubscription", "Btn-Buy", "Btn-DailyGift"
    Ref<SceneObject> partName;                       // what is tried on: "Text", "Kind"

    // --- state
    int curTabIdx = -1;
    std::optional<EnterModShopData> enterModShopData; // waits for the next list that is set up
    int targetItemIdx = -1;
    int garageCarIdx = 0;
    std::string garageCarName;
    int curItemIdx = -1, curSaveKey = -1; // position and part; -1 for none
    Kind curUpState = Kind::COLOR;
    std::vector<Ref<ModShopItem>> modItems, modItems_Color;
    bool clickCooling = false; // a part was tapped a moment ago

    void created() override;
    void destroyed() override;
    void frame() override;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

    void LeaveModShop() { onBack(); }
    void OnModTabClick(int tabIdx);
    void onModItemClick(ModShopItem* item);
    void onClick(SceneObject* control);
    void buyMod();
    void applyMod();
    void goBattlePassPage();

private:
    using Part = XGameConfigs::ModConfig;
    const Part* selectedPart() const;
    std::vector<Toggle*> tabs() const;
    std::vector<Ref<ModShopItem>>& entries() { return curUpState == Kind::COLOR ? modItems_Color : modItems; }
    void setUp(Kind kind);
    void select(int position);
    void tryOn(Kind kind, int saveKey);
    void showButtons();
    void refreshEntries();
    void scrollToSelected();
    void setCamera();
    void startFreeView();
    void setFreeViewLook(bool shop);
    void endCooling() { clickCooling = false; }
    void focusSelected();
    void setNewMarks();
    int fitted(Kind kind) const;
    std::optional<Kind> obstacle(const Part& part) const; // what is on the car and doesn't go with the part
    std::string wayTo(const Part& part, Kind obstacle) const;
};
