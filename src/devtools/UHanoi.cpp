/*
 * Plays the Towers of Hanoi in an immediate-mode interface, where drawDebug both draws the game
 * and reads its buttons. Start runs DoInit and then DoStart; from then on a press on a tower goes
 * to pressTower, which picks up a disc, puts it back or has DoMoveFloor move it. A full tower
 * other than the first wins and raises the stored level. Next only clears the flags, so the coming
 * Start builds the larger game.
 */
#include "devtools/UHanoi.h"

#include "engine/Describe.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Settings.h"

REGISTER_COMPONENT(UHanoi);

namespace {

constexpr const char* kLevel = "CurLevel";

// What does not fit into the box is cut off.
void texturedBox(DebugGui& gui, Rect place, std::string_view text) {
    // The scroll area is exactly as large as its content, so it never scrolls and serves only to
    // clip the text.
    gui.beginScroll(place, Vec2(0), {place.width, place.height});
    gui.box({0, 0, place.width, place.height}, text);
    gui.endScroll();
}

std::string repeated(std::string_view text, int times) {
    std::string all;
    for (int i = 0; i < times; ++i) all += text;
    return all;
}

} // namespace

void UHanoi::describe(Describe& d) {
    d.field("towerCount", &UHanoi::towerCount).field("btnWidth", &UHanoi::btnWidth).field("btnHeight", &UHanoi::btnHeight);
}

// The store holds the level less one, so a stored 0 is level 1.
int UHanoi::CurLevel() const { return Settings::getInt(kLevel) + 1; }
void UHanoi::setCurLevel(int level) { Settings::setInt(kLevel, level - 1); }

void UHanoi::DoInit() {
    lTowers.assign(static_cast<std::size_t>(towerCount), {});
    // Pushed from the largest down, so that back() is the smallest and top disc: level 1 gives 3,
    // 2, 1.
    for (int size = floorCount(); size >= 1; --size) lTowers[0].push_back(size);
    // One share more than there are towers leaves room for the wider press areas: a screen 1920
    // wide with 3 towers gives 480 here and areas of 576.
    floorWidth = static_cast<float>(Screen::width() / (towerCount + 1));
    floorHeight = static_cast<float>(Screen::height()) * 0.5f / static_cast<float>(CurLevel() + 3);
    towerWidth = floorWidth * 1.2f;
    // Level + 4 disc heights hold the level + 2 discs and the half-height base, with one and a
    // half to spare.
    towerHeight = floorHeight * static_cast<float>(CurLevel() + 4);
}

void UHanoi::DoStart() {
    ioperationCount = 0;
    bStarting = true;
    selectedTower.reset();
}

void UHanoi::DoMoveFloor(int moveToTower) {
    // Needs a selected tower with at least one disc; pressTower selects no empty one.
    auto& from = lTowers[static_cast<std::size_t>(*selectedTower)];
    auto& to = lTowers[static_cast<std::size_t>(moveToTower)];
    to.push_back(from.back());
    from.pop_back();
    selectedTower.reset();
    ++ioperationCount;
    // The first tower does not count, because all discs start there.
    if (moveToTower == 0 || static_cast<int>(to.size()) != floorCount()) return;
    bGameOver = true;
    // Stored at the win and not at Next, so leaving the game now keeps the progress. The label and
    // floorCount change at once, while lTowers holds the finished game until DoInit.
    setCurLevel(CurLevel() + 1);
    Settings::save();
}

void UHanoi::pressTower(int tower) {
    const auto& discs = lTowers[static_cast<std::size_t>(tower)];
    // The first press picks up, and a second on the same tower puts back. A press on a tower whose
    // top disc is smaller does nothing and keeps the selection.
    if (!selectedTower) {
        if (!discs.empty()) selectedTower = tower;
    } else if (*selectedTower == tower)
        selectedTower.reset();
    else if (discs.empty() || discs.back() > lTowers[static_cast<std::size_t>(*selectedTower)].back())
        DoMoveFloor(tower);
}

Rect UHanoi::area(int tower) const {
    const float ground = static_cast<float>(Screen::height()) * 0.8f;
    // The bottom edge lies at 80 % of the screen height, whatever the height of the tower; areas
    // stand 10 apart, starting 20 from the left.
    return {(towerWidth + 10) * static_cast<float>(tower) + 20, ground - towerHeight, towerWidth, towerHeight};
}

void UHanoi::drawDebug(DebugGui& gui) {
    gui.label({10, 10, 1000, 20}, "Level:" + std::to_string(CurLevel()));
    const float left = static_cast<float>(Screen::width() / 2) - btnWidth,
                top = static_cast<float>(Screen::height() / 2) - btnHeight;
    const Rect button{left, top, btnWidth, btnHeight};
    if (!bStarting) {
        if (!gui.button(button, "Start")) return;
        // DoInit must run before any tower is drawn or pressed, since it makes the lists and sizes
        // that both use.
        DoInit();
        DoStart();
    } else if (bGameOver) {
        gui.label({left, top - 30, btnWidth * 2, 30}, "Success! You spend " + std::to_string(ioperationCount) + " operations");
        if (gui.button(button, "Next")) bGameOver = bStarting = false;
    } else {
        // A winning press ends the loop, so the towers after it are not drawn in that call.
        for (int tower = 0; tower < towerCount && !bGameOver; ++tower) {
            if (selectedTower == tower) gui.box(area(tower));
            // The button covers the whole area and is drawn first, so the tower appears on top of
            // it.
            if (gui.button(area(tower), {})) pressTower(tower);
            drawTower(gui, tower);
        }
    }
}

void UHanoi::drawTower(DebugGui& gui, int tower) const {
    const Rect place = area(tower);
    const float ground = place.y + place.height, middle = place.x + towerWidth * 0.5f;
    static const std::string wood = repeated("|", 115), pole = repeated("=\r\n", 45);
    texturedBox(gui, {place.x, ground - floorHeight * 0.5f, towerWidth, floorHeight * 0.5f}, wood);
    texturedBox(gui, {middle - 10, place.y, 20, towerHeight}, pole);
    const auto& discs = lTowers[static_cast<std::size_t>(tower)];
    for (std::size_t height = discs.size(); height > 0; --height) {
        const float width = floorWidth * static_cast<float>(discs[height - 1]) * 0.15f;
        // The lowest disc has height 1 and its top edge 1.5 disc heights above the ground, so it
        // rests on the half-height base.
        gui.box({middle - width / 2, ground - floorHeight * (0.5f + static_cast<float>(height)), width, floorHeight});
    }
}
