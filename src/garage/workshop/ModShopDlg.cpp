/*
 * Lets the player browse paint and parts for the car in the garage, see them on it, and buy or fit
 * them. show() picks car and tab, OnModTabClick() passes the kind to setUp(), and that fills a
 * pool of reused entries and calls select(), which dresses the car through tryOn() and has
 * showButtons() offer what can be done. curUpState decides which pool entries() returns and which
 * kind the helpers work on, so it must be set before they run. An entry's position in the pool,
 * its place in the catalogue's list and curItemIdx are one and the same number.
 */
#include "garage/workshop/ModShopDlg.h"

#include "core/Action.h"
#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/config/XGamePrefabs.h"
#include "core/helpers/Amount.h"
#include "economy/RewardVideos.h"
#include "economy/shop/ShopDlg.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Input.h"
#include "engine/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Ui.h"
#include "garage/GarageState.h"
#include "garage/PartShop.h"
#include "garage/showroom/CarView.h"
#include "garage/showroom/DragRotateCamera.h"
#include "garage/workshop/ModShopItem.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(ModShopDlg);

void ModShopDlg::ModCameraSet::describe(Describe& d) {
    d.field("localPos", &ModCameraSet::localPos).field("localAngle", &ModCameraSet::localAngle);
}

void ModShopDlg::describe(Describe& d) {
    using S = ModShopDlg;
    BasePopupUI::describe(d);
    // These names are the link to the layout, as are the button names compared in onClick():
    // changing one here without the layout cuts the connection.
    d.field("tabContent", &S::tabContent)
        .field("wheelModCam", &S::wheelModCam)
        .field("spoilerModCam", &S::spoilerModCam)
        .field("hoodModCam", &S::hoodModCam)
        .field("exhaustModCam", &S::exhaustModCam)
        .field("sideSkirtsModCam", &S::sideSkirtsModCam)
        .field("bumpersFModCam", &S::bumpersFModCam)
        .field("bumpersRModCam", &S::bumpersRModCam)
        .field("decalModCam", &S::decalModCam)
        .field("nitroFxModCam", &S::nitroFxModCam)
        .field("licenseModCam", &S::licenseModCam)
        .field("operateGo", &S::operateGo)
        .field("operateGo_Color", &S::operateGo_Color)
        .field("itemContent", &S::itemContent)
        .field("itemContent_Color", &S::itemContent_Color)
        .field("btnGroup", &S::btnGroup)
        .field("partName", &S::partName)
        .handler("onClick", &S::onClick);
}

namespace {

using Kind = ModShopDlg::Kind;
using Price = XGameConfigs::PriceType;
using Route = XGameConfigs::UnlockType;

// Ties a kind to its toggle in tabContent, the term for its title and its camera place. The camera
// is a pointer to a member because the places are set in the layout for each window object.
struct Tab {
    Kind kind;
    const char *button, *term;
    ModShopDlg::ModCameraSet ModShopDlg::*camera;
};
// The row number is the tab index used by curTabIdx, by the toggles' listeners and by show(), so
// the order matters to all three. Paint and decals share one camera place.
constexpr Tab kTabs[] = {{Kind::COLOR, "Btn-Color", "ModShop_Color", &ModShopDlg::decalModCam},
                         {Kind::Decal, "Btn-Decal", "ModShop_Decal", &ModShopDlg::decalModCam},
                         {Kind::WHEEL, "Btn-Wheels", "ModShop_Wheels", &ModShopDlg::wheelModCam},
                         {Kind::TAIL, "Btn-Spoiler", "ModShop_Spoiler", &ModShopDlg::spoilerModCam},
                         {Kind::Hood, "Btn-Hood", "ModShop_Hood", &ModShopDlg::hoodModCam},
                         {Kind::BumpersF, "Btn-BumpersF", "ModShop_BumpersF", &ModShopDlg::bumpersFModCam},
                         {Kind::BumpersR, "Btn-BumpersR", "ModShop_BumpersR", &ModShopDlg::bumpersRModCam},
                         {Kind::Exhaust, "Btn-Exhaust", "ModShop_Exhaust", &ModShopDlg::exhaustModCam},
                         {Kind::SideSkirts, "Btn-SideSkirts", "ModShop_SideSkirts", &ModShopDlg::sideSkirtsModCam},
                         {Kind::License, "Btn-License", "ModShop_License", &ModShopDlg::licenseModCam},
                         {Kind::NitroFx, "Btn-Nirto", "ModShop_NitroFx", &ModShopDlg::nitroFxModCam}};

// The result of the search is used unchecked, so a kind without a row in kTabs must not get here.
// A new kind needs its row first.
const Tab& tabOf(Kind kind) { return *std::ranges::find(kTabs, kind, &Tab::kind); }

// A list shows so many entries at a time, so far apart.
struct ListShape {
    int visible;
    float pitch;
};
// Paint entries are narrower: seven fit at 164 units each, against five parts at 210.
// scrollToSelected() reckons with these numbers, so they have to match the layout.
ListShape shapeOf(Kind kind) { return kind == Kind::COLOR ? ListShape{7, 164} : ListShape{5, 210}; }

constexpr float kOpening = 0.62f; // seconds until the player may turn the car
constexpr float kLower = 0.4f;    // metres by which the camera aims lower here: the car stands above the list

} // namespace

void ModShopDlg::created() {
    MsgFacade::registorMediator(this);
    // The counter goes up even where a toggle is missing, which keeps the captured index equal to
    // the row in kTabs. A toggle also reports being switched off; that is ignored, or leaving a
    // tab would open it again.
    for (int i = 0; const Tab& tab : kTabs) {
        if (auto* toggle = tabContent ? tabContent->get<Toggle>(tab.button) : nullptr)
            toggle->onValueChanged.add(this, [this, i](bool on) {
                if (on) OnModTabClick(i);
            });
        ++i;
    }
}
void ModShopDlg::destroyed() { MsgFacade::removeMediator(this); }

void ModShopDlg::handleMsg(MsgType msgId, const MsgBody&, const Action&, const Action&) {
    // The window is registered from created() to destroyed(), so messages reach it while it is
    // closed, too. Then garageCarName and the selection may be stale, and nothing is fitted.
    if (msgId != MsgType::GetFreeModSuccess || !isShow) return;
    // The player may have chosen another part while the video ran.
    if (const Part* part = selectedPart(); part && LocalDB::isCarStateUnlocked(garageCarName, part->saveKey, curUpState))
        applyMod();
    refreshEntries();
}

// What is stored for the car, not what it wears on the screen at the moment. setUp() and tryOn()
// rely on this difference to take tried-on parts off again.
int ModShopDlg::fitted(Kind kind) const { return LocalDB::getCarCurState(garageCarName, kind); }

// Looks the part up by position at each call, and gives null for an unknown car, for no selection
// and for a position past the list's end. Callers have to allow for that.
const XGameConfigs::ModConfig* ModShopDlg::selectedPart() const {
    const auto* car = catalogue::carAt(garageCarIdx);
    if (!car || curItemIdx < 0) return nullptr;
    const auto list = catalogue::partsOf(curUpState, *car);
    return curItemIdx < static_cast<int>(list.size()) ? list[static_cast<std::size_t>(curItemIdx)] : nullptr;
}

// --- opening and closing

void ModShopDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    if (!data.as<EnterModShopData>()) CarView::showOwnCar(); // else the part is only looked at
    CarView* view = CarView::Instance();
    if (!isShow || !view || !XGameConfigs::carAt(view->curCarIdx)) return;
    garageCarIdx = view->curCarIdx;
    garageCarName = CarCatalogue::getCarNameByIdx(garageCarIdx);
    clickCooling = false;
    if (auto* enter = data.as<EnterModShopData>()) enterModShopData = *enter;

    // The tab of the last visit opens again, or the first one if there was none. Data that names a
    // part overrides this: for wheels, the third row of kTabs, the subtraction gives tab 2.
    int tab = std::max(curTabIdx, 0);
    if (enterModShopData) {
        targetItemIdx = GarageState::getModIdxBySaveKey(enterModShopData->upState, garageCarName, enterModShopData->saveKey);
        tab = static_cast<int>(&tabOf(enterModShopData->upState) - kTabs);
    }
    // OnModTabClick() ignores the tab that is already current. Without this reset, reopening on
    // the same tab would set up no list, though the car may be a different one.
    curTabIdx = -1;
    if (UIManager* windows = UIManager::Instance()) windows->DisableUIInteractable(kOpening);
    setFreeViewLook(true);
    OnModTabClick(tab);
    setNewMarks();
    // The camera's move from setCamera() lasts 0.5 s, so it is over by the time the player gets
    // hold of the view after 0.62 s.
    after(kOpening, &ModShopDlg::startFreeView);
}

void ModShopDlg::startFreeView() {
    // The window may have been closed during the wait; turning the free view on then would undo
    // what hide() has set.
    if (!isShow || isHiding()) return;
    if (CarView* view = CarView::Instance()) view->SetCarFreePerspectiveState(true, true);
    focusSelected();
}

// The arrow keys choose parts here, and the list lies where the garage explains its own free view.
void ModShopDlg::setFreeViewLook(bool shop) {
    CarView* view = CarView::Instance();
    if (!view) return;
    // The camera's own arrowKeys serves as the memory of which look is in force. Opening finds it
    // true, clears it and lowers the aim by 0.4; a second call with the same argument finds it
    // changed and leaves the height alone. So lowering and raising stay paired, however often
    // hide() or show() runs.
    if (DragRotateCamera* camera = view->dragRotateCamera; camera && camera->arrowKeys == shop) {
        camera->arrowKeys = !shop;
        camera->normalPos.y += shop ? -kLower : kLower;
    }
    parts::show(view->dragRegionUI, "Hint", !shop);
}

void ModShopDlg::hide(const Action& hideCompleteEvent) {
    BasePopupUI::hide(hideCompleteEvent);
    // Stops a camera move that is still under way, which would otherwise go on pulling towards the
    // part's place against the return to the normal view below.
    tween::kill(this);
    CarView* view = CarView::Instance();
    if (!view) return;
    view->SetCarFreePerspectiveState(false, false);
    setFreeViewLook(false);
    view->SetCamera(CarView::CameraSetType::Normal, 0.2f);
    MsgFacade::sendMsg(MsgType::RefreshCarMod);
    view->SetNitroActive(false);
}

void ModShopDlg::frame() {
    if (!isShow || EventSystem::isTyping()) return;
    if (Input::wasPressed(Key::P))
        if (CarView* view = CarView::Instance()) view->SetCarFreePerspectiveState(true, true);
    if (Input::wasPressed(Key::K)) refreshEntries();
}

// --- kinds

std::vector<Toggle*> ModShopDlg::tabs() const {
    std::vector<Toggle*> all;
    for (const Tab& tab : kTabs) all.push_back(tabContent ? tabContent->get<Toggle>(tab.button) : nullptr);
    return all;
}

void ModShopDlg::setNewMarks() {
    for (const Tab& tab : kTabs)
        parts::show(tabContent, std::string(tab.button) + "/New", GarageState::checkThisCarHasFreeMod(garageCarIdx, tab.kind));
}

// Reached from a toggle as well as from show(). The toggles are set without notice, since a notice
// would call this method again.
void ModShopDlg::OnModTabClick(int tabIdx) {
    if (tabIdx < 0 || tabIdx >= static_cast<int>(std::size(kTabs)) || tabIdx == curTabIdx) return;
    curTabIdx = tabIdx;
    for (int i = 0; Toggle * toggle : tabs())
        if (toggle) toggle->setIsOnWithoutNotify(i++ == tabIdx);
    setUp(kTabs[tabIdx].kind);
}

void ModShopDlg::setUp(Kind kind) {
    const auto* car = catalogue::carAt(garageCarIdx);
    if (!car) return;
    // Must come before curUpState changes, as it needs the kind that is being left. Since this
    // happens at each change of list, a car wears at most one kind that is not its stored one, and
    // tryOn() can dress the others from fitted().
    tryOn(curUpState, fitted(curUpState)); // what was only tried on comes off
    curUpState = kind;
    const auto list = catalogue::partsOf(kind, *car);
    // A part asked for by show() is chosen once, in the list it belongs to; otherwise the choice
    // is the part on the car. The request is dropped right after, so later changes of tab are not
    // drawn back to it.
    const int chosen = enterModShopData && enterModShopData->upState == kind
                           ? targetItemIdx
                           : GarageState::getModIdxBySaveKey(kind, garageCarName, fitted(kind));
    enterModShopData.reset();

    const bool paint = kind == Kind::COLOR;
    auto& pool = entries();
    // The pool only grows. With 8 entries made and a list of 5, the last three are switched off
    // below and wait for a longer list. If an entry can't be made the loop has to stop, as the
    // size would never reach its goal.
    while (pool.size() < list.size()) {
        const XGamePrefabs* prefabs = XGamePrefabs::instance;
        SceneObject* made = !prefabs ? nullptr
                            : paint  ? clone(prefabs->uiColorListItem.get(), itemContent_Color)
                                     : clone(prefabs->uiTailListItem.get(), itemContent);
        auto* item = made ? made->get<ModShopItem>() : nullptr;
        if (!item) break;
        if (item->button) item->button->onClick.add(this, [this, item] { onModItemClick(item); });
        pool.push_back(item);
    }
    for (std::size_t i = 0; i < pool.size(); ++i) {
        // Parts that are not on display keep their entry, merely switched off. Leaving them out
        // would shift the positions after them away from the catalogue's.
        pool[i]->object()->setActive(i < list.size() && list[i]->displayState == XGameConfigs::DisplayState::Normal);
        if (i >= list.size()) continue; // one that is not listed may still be on the car
        // Before initItem(), because that works out whether the price shows and needs to know
        // whether the part goes with the car.
        pool[i]->setEnAbleState(!obstacle(*list[i]));
        pool[i]->initItem(kind, *list[i], garageCarName);
    }
    // select() takes the mark off the entry at curItemIdx. The old position belongs to the
    // previous list, perhaps even to the other pool, so it has to be forgotten first.
    curItemIdx = curSaveKey = -1;
    parts::show(operateGo, !paint);
    parts::show(operateGo_Color, paint);
    SceneObject* panel = paint ? operateGo_Color.get() : operateGo.get();
    if (auto* animator = panel ? panel->get<Animator>() : nullptr) animator->play("Operate_In");
    select(chosen);
    if (CarView* view = CarView::Instance()) view->SetNitroActive(kind == Kind::NitroFx);
    setCamera();
    after(0.12f, &ModShopDlg::scrollToSelected);
}

void ModShopDlg::setCamera() {
    CarView* view = CarView::Instance();
    if (UIManager* windows = UIManager::Instance()) windows->DisableUIInteractable(0.6f);
    if (!view || !view->mainCamera) return;
    view->setPauseState(0.51f);
    const ModCameraSet& place = this->*tabOf(curUpState).camera;
    const float haste = curUpState == Kind::BumpersF ? 6.0f : 9.0f;
    // A move to the previous tab's place may still be running, and two at once would pull the
    // camera both ways.
    tween::kill(this);
    tween::timer(this, 0.5f, [] {}).onStep([camera = view->mainCamera, place, haste] { // round the car, not through it
        if (!camera) return;
        // Each frame covers a share of the way that is left, so the move starts fast and settles
        // softly. At 60 frames a second and a haste of 9 the share is 0.15, and after 0.5 s less
        // than 1% remains; with 6 it is 0.1, and about 4% remains. The cap at 1 keeps a long frame
        // from overshooting.
        const float step = std::min(1.0f, Clock::delta() * haste);
        camera->setLocalPosition(maths::slerp(camera->localPosition(), place.localPos, step));
        camera->setLocalRotation(maths::slerp(camera->localRotation(), maths::euler(place.localAngle), step));
    });
}

void ModShopDlg::scrollToSelected() {
    const auto [visible, pitch] = shapeOf(curUpState);
    SceneObject* content = curUpState == Kind::COLOR ? itemContent_Color.get() : itemContent.get();
    const auto* car = catalogue::carAt(garageCarIdx);
    const int count = car ? static_cast<int>(catalogue::partsOf(curUpState, *car).size()) : 0;
    if (!content || count <= visible || curItemIdx < 0) return;
    // Puts the chosen entry first, unless that would leave a gap at the end. Of 9 parts with 5
    // visible, position 2 stays first and gives x = -445; for position 7 only two would follow
    // from there, so the list begins at 4 and x = -865.
    const int first = count - curItemIdx < visible ? count - visible : curItemIdx;
    auto* rect = content->get<RectTransform>();
    rect->setAnchoredPosition({-pitch * static_cast<float>(first) - 25, rect->anchoredPosition().y});
}

// --- parts

std::optional<ModShopDlg::Kind> ModShopDlg::obstacle(const Part& part) const {
    // Tests the part against the stored rear bumper and exhaust, in this order, and reports the
    // first that clashes. The part is taken to be of kind curUpState.
    for (const Kind other : {Kind::BumpersR, Kind::Exhaust})
        if (!GarageState::checkCurModCanUseTagertMod(garageCarIdx, other, fitted(other), curUpState, part.saveKey)) return other;
    return {};
}

// Names the part to put on first: if there is one, one that goes with the car as it is.
std::string ModShopDlg::wayTo(const Part& part, Kind obstacle) const {
    const Part* first = nullptr;
    for (const Part* other : catalogue::partsOf(obstacle, *catalogue::carAt(garageCarIdx))) {
        auto goesWith = [&](int saveKey) {
            return GarageState::checkCurModCanUseTagertMod(garageCarIdx, obstacle, other->saveKey, curUpState, saveKey);
        };
        if (!goesWith(part.saveKey)) continue;
        if (!first) first = other;
        // A candidate that suits the wanted part may still clash with the part of this kind now on
        // the car, and then couldn't be put on first. One that suits both ends the search; failing
        // that, the first that suits the wanted part is named, and "-" if there is none.
        if (goesWith(fitted(curUpState))) {
            first = other;
            break;
        }
    }
    return text::replace(Localization::translate(obstacle == Kind::BumpersR ? "排气不兼容" : "后包不兼容"), "{tmp}",
                         first ? first->modName : "-");
}

// Also what hangs on the part: the rear bumper carries plate and exhaust, the exhaust the flames.
void ModShopDlg::tryOn(Kind kind, int saveKey) {
    CarView* view = CarView::Instance();
    SceneObject* car = view ? view->CurCarTrans() : nullptr;
    if (!car) return;
    GarageState::setCarMod(kind, saveKey, car, true, garageCarName);
    // The carried parts go back on in their stored form and in the order in which they hang on
    // each other: plate and exhaust after the bumper, flames after the exhaust.
    auto again = [&](Kind carried) { GarageState::setCarMod(carried, fitted(carried), car, true, garageCarName); };
    if (kind == Kind::BumpersR) {
        again(Kind::License);
        again(Kind::Exhaust);
    }
    if (kind == Kind::BumpersR || kind == Kind::Exhaust) again(Kind::NitroFx);
    view->SetNitroActive(curUpState == Kind::NitroFx);
}

void ModShopDlg::onModItemClick(ModShopItem* item) {
    if (!item || clickCooling) return;
    // For 0.2 s further taps are dropped, so that a double tap doesn't count as choosing the part
    // and then confirming it.
    clickCooling = true;
    after(0.2f, &ModShopDlg::endCooling);
    const auto& pool = entries();
    const auto position =
        static_cast<int>(std::ranges::find(pool, item, [](const auto& entry) { return entry.get(); }) - pool.begin());
    // The first tap on an entry selects it. A tap on the one already selected moves the focus on
    // to the first button found in btnGroup.
    if (position != curItemIdx) {
        select(position);
        return focusSelected();
    }
    for (const auto* button : btnGroup->getAllInChildren<Button>(false)) // Enter tries on, then leads on to buying or fitting
        return Focus::lead(button->object());
}

void ModShopDlg::select(int position) {
    auto& pool = entries();
    if (position < 0 || position >= static_cast<int>(pool.size()) || !pool[static_cast<std::size_t>(position)]->curModConfig)
        return;
    ModShopItem& item = *pool[static_cast<std::size_t>(position)];
    // A part that clashes is not tried on: the notice names what to change first, and the previous
    // selection stays with its mark and its buttons.
    if (const auto kind = obstacle(*item.curModConfig)) {
        NoticeManager::SetNotice(UINoticeType::Normal, wayTo(*item.curModConfig, *kind));
        return showButtons();
    }
    if (curItemIdx >= 0) parts::show(pool[static_cast<std::size_t>(curItemIdx)]->selectFlag, false);
    curItemIdx = position;
    curSaveKey = item.curModConfig->saveKey;
    parts::show(item.selectFlag, true);
    tryOn(curUpState, curSaveKey);
    showButtons();
}

// Derives the buttons from the selected part alone; without one, the buttons are hidden and the
// texts emptied. An unowned part on sale for diamonds brings "Btn-Buy" with the diamond icon; an
// owned one brings "Btn-Apply", or "Fitted" if it is the stored one. Has to be called again
// whenever ownership or the fitted part changes.
void ModShopDlg::showButtons() {
    const Part* part = selectedPart();
    const bool owned = part && LocalDB::isCarStateUnlocked(garageCarName, part->saveKey, curUpState);
    const bool sold = part && !owned && partShop::isForSale(*part);
    const bool forMoney = part && (part->priceType == Price::Gold || part->priceType == Price::Diamond);
    const bool reward = part && (part->unlockType == Route::ChestLimit || part->unlockType == Route::BattlePass ||
                                 part->priceType == Price::BattlePassLimit);
    parts::show(btnGroup, "Btn-Ad", sold && part->priceType == Price::Video);
    parts::show(btnGroup, "Btn-Buy", sold && forMoney);
    parts::show(btnGroup, "Btn-Apply", owned && fitted(curUpState) != part->saveKey);
    parts::show(btnGroup, "BtnSubscription", part && !owned && reward);
    parts::show(btnGroup, "BtnSubscription/Lock", LocalDB::battlePassGuideState);
    parts::show(btnGroup, "Btn-DailyGift", part && !owned && part->priceType == Price::DailyGift);
    parts::show(btnGroup, "Fitted", owned && fitted(curUpState) == part->saveKey);
    if (auto* currency = btnGroup ? btnGroup->get<Image>("Btn-Buy/Icon") : nullptr; currency && part)
        currency->sprite = Sprite::load(part->priceType == Price::Diamond ? "Sprites/diamond" : "Sprites/gold");
    parts::write(btnGroup, "Btn-Buy/Text", part ? amount(part->price) : "");
    parts::write(partName, "Text", part ? part->modName : "");
    parts::write(partName, "Kind", Localization::translate(tabOf(curUpState).term));
}

void ModShopDlg::refreshEntries() {
    for (ModShopItem* item : entries())
        if (item && item->object()->activeSelf()) item->updateItemState();
}

void ModShopDlg::focusSelected() {
    if (curItemIdx >= 0) Focus::main(entries()[static_cast<std::size_t>(curItemIdx)]->object());
}

// --- buttons

void ModShopDlg::onClick(SceneObject* control) {
    // May be null. The video branch needs the part at once and checks it here, while buyMod() and
    // applyMod() look it up and check for themselves.
    const Part* part = selectedPart();
    if (control->name == "Btn-Ad" && part)
        RewardVideos::GetFreeMod(static_cast<int>(curUpState), garageCarIdx, part->saveKey);
    else if (control->name == "Btn-Apply")
        applyMod();
    else if (control->name == "BtnSubscription")
        goBattlePassPage();
    else if (control->name == "Btn-Buy")
        buyMod();
    else if (control->name == "Btn-DailyGift")
        UIManager::Instance()->ShowUI(UIPopup::LoginReward);
}

static void playFor(Kind kind) { AudioPlayer::play(kind == Kind::Decal ? "Decal" : kind == Kind::NitroFx ? "Nitro" : "Mod"); }

void ModShopDlg::buyMod() {
    const Part* part = selectedPart();
    if (!part) return;
    partShop::buy(
        garageCarIdx, curUpState, *part, [this] { playFor(curUpState); },
        [part] {
            const bool gold = part->priceType == Price::Gold;
            UIManager::Instance()->ShowUI(UIPopup::Shop, gold ? ShopDlg::ShopTabState::NoGold : ShopDlg::ShopTabState::NoDiamond);
        });
    // Without this, focusSelected() could draw the focus to an entry of a window that is closed or
    // closing.
    if (!isShow || isHiding()) return;
    refreshEntries();
    showButtons();
    setNewMarks();
    focusSelected();
}

void ModShopDlg::applyMod() {
    const Part* part = selectedPart();
    // Ownership is checked again here, whoever calls. The part is already to be seen on the car
    // since select() tried it on, so nothing is dressed after fitting; just the marks and buttons
    // have to follow.
    if (!part || !LocalDB::isCarStateUnlocked(garageCarName, part->saveKey, curUpState)) return;
    partShop::fit(garageCarName, curUpState, part->saveKey);
    playFor(curUpState);
    refreshEntries();
    showButtons();
    focusSelected();
}

void ModShopDlg::goBattlePassPage() {
    // "BtnSubscription" can be pressed even while its lock shows, so the refusal has to happen
    // here.
    if (LocalDB::battlePassGuideState || LocalDB::eventGuideState)
        return NoticeManager::SetNotice(UINoticeType::Normal, translate(LanguageTerm::尚未达到解锁条件));
    UIManager::Instance()->ShowUI(UIScreen::EventBattlePass);
    LeaveModShop();
}
