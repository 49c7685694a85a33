#pragma once

#include <vector>

#include "economy/account/CodeEntry.h"
#include "engine/Maths.h"
#include "ui/BaseUI.h"

// A fan of cards: the entry for redeem codes, then what the makers announce. A card that is pressed comes to the front.
class ActivityDlg : public BasePopupUI, public CodeEntry {
public:
    NESTED_ENUM(ActivityType, None, Notice = 2) // None: the code card
    struct ActivityUIData {
        bool isShow = false; // in front
        ActivityType activityType = ActivityType::None;
        Ref<SceneObject> panel;
    };
    static void describe(Describe& d);

    Ref<SceneObject> cdKeyPanel, cardTemplate;
    Vec2 startAnchor{0}, endAnchor{0}; // of the first and the last card
    std::vector<ActivityUIData> activityUIDatas;
    std::vector<Ref<SceneObject>> panelsInScreen; // from the front

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void GainFocus() override;
    void frame() override;
    void onClick(SceneObject* btn); // "Btn-Close", "Btn-CDKey", "Btn-FB"
    void onWritten() { sendByEnter(); }
    void resetTabData();
    void onToggleSelect(int index);
    void onMaskClick(SceneObject* mask);
    void setPanelsInScreenPos(bool enableTween);

    // Spare: nothing in the game calls these.
    void onCDKeyToggle(bool state); // shows or hides the code card

protected:
    Component* window() override { return this; }
    void codeAnswered(Result result) override;

private:
    Vec2 placeOf(std::size_t position) const;
    float sliding_ = 0; // seconds left
};
