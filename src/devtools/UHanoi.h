#pragma once
#include <optional>
#include <vector>

#include "engine/Component.h"
#include "engine/ui/Debug.h"

// The Towers of Hanoi: bring all discs to another tower, never a larger one on a smaller one. Every level has a disc more.
class UHanoi : public Component, public DebugPanel {
public:
    static void describe(Describe& d);
    int towerCount = 3;
    float towerWidth = 0, towerHeight = 0; // of the area that one presses
    std::vector<std::vector<int>> lTowers; // sizes of the discs, from bottom to top
    bool bStarting = false;                // a game runs, or shows its result
    float btnWidth = 200, btnHeight = 100;
    float floorWidth = 0, floorHeight = 0; // height of a disc
    std::optional<int> selectedTower;      // whose top disc is picked up
    int ioperationCount = 0;               // moves in this game
    bool bGameOver = false;                // won

    int CurLevel() const; // from 1; kept in the player's store
    void setCurLevel(int level);
    int floorCount() const { return CurLevel() + 2; } // discs

    void DoInit();
    void DoStart();
    void DoMoveFloor(int moveToTower); // the selected tower's top disc
    void pressTower(int tower);
    void drawDebug(DebugGui& gui) override;

private:
    void drawTower(DebugGui& gui, int tower) const;
    Rect area(int tower) const;
};
