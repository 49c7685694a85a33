/*
 * Turns wishes such as "show this car" into clicks and key presses, and lets the game run on in
 * between so that it can answer. The clicks go through click(), which refuses a covered control,
 * so a caller learns at once that something is in the way. settle() then clears the front with the
 * help of answer(), and the claiming methods begin with it to start from a known window. The
 * repeated steps are limited in number, so a window that will not close ends an attempt instead of
 * hanging the career.
 */
#include "careertable/Menus.h"

#include "app/LoadingScreen.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "economy/rewards/HotPointLadder.h"
#include "engine/ui/Ui.h"
#include "garage/showroom/CarView.h"
#include "race/RaceScene.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/UIManager.h"

std::string Menus::top() { return UIManager::Instance() ? UIManager::Instance()->GetTopUIName() : ""; }

std::string Menus::focus() {
    const SceneObject* control = EventSystem::current() ? EventSystem::current()->focus() : nullptr;
    return control ? control->name : "";
}

bool Menus::touring() {
    auto* tutor = Pim::UI_TutorManager::GetInstance();
    return tutor && tutor->IsTutoring();
}

bool Menus::inGarage() { return UIManager::Instance() && !UILoading::instance && !RaceScene::instance; }

// Asks before each frame, so a condition that already holds costs no time. It is asked once more
// at the end, so a success in the last frame still counts; it must therefore bear being asked
// twice.
bool Menus::wait(const std::function<bool()>& condition, float limit) {
    for (float waited = 0; waited < limit && !condition(); waited += 0.02f) game.frame();
    return condition();
}

bool Menus::click(SceneObject* control, float rest) {
    if (!control || !control->isActive() || !EventSystem::current()) return false;
    // The frames after scrolling may destroy the control. The Ref shows that, where the bare
    // pointer would dangle.
    const Ref<SceneObject> kept = control;
    if (auto* list = control->getInParents<ScrollRect>()) {
        list->scrollTo(*control->get<RectTransform>());
        game.run(0.3f);
        if (!kept) return false;
    }
    InputEvent event;
    event.position = control->get<RectTransform>()->screenRect().center();
    // The first hit decides. A part inside the control, such as its label, counts as the control;
    // anything else in front ends the attempt before an event is sent.
    const auto hits = EventSystem::current()->hits(event.position);
    if (hits.empty() || !hits.front().object->isChildOf(control)) return false;
    // One frame for each event, so that the game sees moving, pressing and releasing one after the
    // other.
    for (auto kind : {InputEvent::Kind::PointerMove, InputEvent::Kind::PointerDown, InputEvent::Kind::PointerUp}) {
        event.kind = kind;
        Input::push(event);
        game.frame();
    }
    game.run(rest);
    return true;
}

void Menus::press(Key key, float rest) {
    game.press(key);
    game.run(rest);
}

void Menus::followTour() {
    for (int step = 0; step < 60 && touring(); ++step) press(Key::Enter);
}

// Looks every half second and returns only when the window was in front at two looks running, so
// that one popping up late is still noticed. It can also end with the garage in front, or with the
// garage left: whoever needs the window must check top() afterwards.
void Menus::settle(const std::string& window) {
    std::string last;
    for (int step = 0, tries = 0; step < 100 && inGarage(); ++step) {
        game.run(0.5f);
        followTour();
        const std::string front = top();
        if (front == window && last == window) return;
        if (front == "Garage" && last == "Garage") return; // that window is gone
        tries = front == last ? tries + 1 : 0;
        last = front;
        if (front != window && front != "Garage" && inGarage()) answer(front, tries);
    }
}

// Tries the window's own button first and falls back on the keys when that click fails. A window
// that gives nothing gets Escape three times, then Enter once (tries 3, 7, 11), in case it cannot
// be escaped. wantsOffer must be set before a car sale appears, as calling an empty std::function
// throws.
void Menus::answer(const std::string& window, int tries) {
    if (window == "LoginReward" && tries < 2 && click("LoginReward/Frame/Body/Btn-Reward", 1.5f)) return;
    if (window == "DriverInfo" && click("DriverInfo/LevelUp/Frame/Buttons/ClaimBtn", 1.5f)) return;
    if (window == "CarSale" && click(tries < 2 && wantsOffer() ? "CarSale/Offer/TestCar" : "CarSale/Offer/Btn-NotBuy")) return;
    const bool gives = window.starts_with("Get") || (window == "Mail" && tries < 5);
    game.press(gives || tries % 4 == 3 ? Key::Enter : Key::Escape);
}

bool Menus::showCar(int car) {
    settle();
    for (int step = 0; step < 40 && inGarage(); ++step) {
        // Read anew after each click, so a click that did not move the floor is simply repeated.
        const int shown = CarView::Instance()->curCarIdx;
        if (shown == car) return true;
        if (!click(shown < car ? "Garage/Car/Btn-ArrowR" : "Garage/Car/Btn-ArrowL")) settle();
    }
    return false;
}

// What the page's ladder has ready, else the first row that can be claimed.
SceneObject* Menus::nextClaim(SceneObject& page) {
    if (!page.activeSelf()) return nullptr;
    // The ladder's answer is final, even when it is null: the rows below it are not searched.
    if (auto* ladder = page.get<HotPointLadder>()) return ladder->waiting();
    if (auto* button = page.get<Selectable>(); button && page.name == "ClaimBtn") return button->isUsable() ? &page : nullptr;
    for (SceneObject* child : page.children())
        if (SceneObject* found = nextClaim(*child)) return found;
    return nullptr;
}

void Menus::claimMissions() {
    settle();
    if (Missions::missionRewardNoGettedCount == 0 || !click("TopBar/Bar/Right/Mission")) return;
    const std::string body = "Mission/Dialog/Frame/Body/";
    for (const std::string tab : {"Day", "Week", "Achieve"}) {
        settle("Mission");
        if (!click(body + "Tabs/" + tab)) continue;
        for (int claims = 0; claims < 40; ++claims) {
            // Searched again after each claim, since claiming can change the rows and make old
            // pointers useless.
            SceneObject* next = nextClaim(*game.find(body + tab + "Page"));
            if (!next) break;
            if (!click(next) || top() != "Mission") settle("Mission");
        }
    }
    settle();
}

void Menus::claimSeason() {
    settle();
    if (!XGlobal::checkHasCanReceiveBattlePassReward() || !click("Garage/Car/Offers/BtnSubscription", 1.2f)) return;
    for (int claims = 0; claims < 12 && XGlobal::checkHasCanReceiveBattlePassReward(); ++claims) {
        settle("EventBattlePass");
        // Enter may only be pressed on this page; in another window it would press whatever has
        // the focus there.
        if (top() != "EventBattlePass") break;
        press(Key::Enter); // the keys stand on the next reward
    }
    settle();
}
