#pragma once

#include <vector>

#include "engine/Maths.h"
#include "ui/BaseUI.h"

class Text;
class RaceResult;
class XCarController;

// The table of all cars after a race; goes on while the others still drive.
class RaceOverDlg : public BasePopupUI {
public:
    static void describe(Describe& d);
    Ref<Text> bestRankTxt, bestTimeTxt, rankTxt;
    std::vector<Ref<SceneObject>> rankList;              // rows, the first place first; those without a car leave the list
    Color isMeColor{1, 0.54f, 0.16f, 1}, othersColor{1}; // of the rows' texts
    Color drivingColor{1};                               // of a time that still runs
    bool hiding = false;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void frame() override;
    void onClick(SceneObject* pressed);
    bool CanBack() override; // presses the button that leads on

private:
    void showBests(const RaceResult& result);
    void showRows();
    void fillRow(SceneObject* row, const XCarController& car);
    void showButtons(bool win);
    void allowBack();
    SceneObject* wayOn() const;
    bool usable_ = false;
    Task close(Action hideCompleteEvent);
};
