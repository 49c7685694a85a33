/*
 * Keeps the top bar in step with the player's data: balances, news marks, locks, licence progress
 * and picture. Messages arrive in handleMsg(), which passes them to the matching refresh, while
 * frame() moves the balances along and folds the key list on a press. One table from control names
 * to windows serves clicks, visibility and selection. started() draws everything at once; start()
 * repeats part of it a moment later and sets stands_, and from then on balances count to their new
 * value instead of jumping.
 */
#include "garage/windows/TopBar.h"

#include <cmath>

#include "core/Action.h"
#include "core/DelayInvoke.h"
#include "core/Enums.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/Amount.h"
#include "core/services/VornSdk.h"
#include "economy/Missions.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Input.h"
#include "engine/Maths.h"
#include "engine/Object.h"
#include "engine/Task.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/ImageEffect.h"
#include "engine/io/Resources.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "garage/GarageState.h"
#include "garage/windows/GarageScene.h"
#include "garage/windows/KeyDropdown.h"
#include "garage/workshop/SingleModData.h"
#include "online/AsyncImageDownload.h"
#include "online/OnlineState.h"
#include "tutorial/TutorialState.h"
#include "ui/CoinsAnimation.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UIProgressBar.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(TopBar);

namespace {

constexpr float kCount = 1; // seconds

struct Way {
    std::string_view control;
    UIPopup window;
};
// The names must match those of the scene objects, since clicks and visibility are looked up by
// them. Several controls may lead to one window, as the purses and their plus buttons do with the
// shop.
constexpr Way ways[] = {{"Mission", UIPopup::Mission},
                        {"Shop", UIPopup::Shop},
                        {"Btn-DiamondAdd", UIPopup::Shop},
                        {"Btn-MoneyAdd", UIPopup::Shop},
                        {"BG-Diamond", UIPopup::Shop},
                        {"BG-Money", UIPopup::Shop},
                        {"Mail", UIPopup::Mail},
                        {"Setting", UIPopup::Setting},
                        {"BtnActivity", UIPopup::Activity},
                        {"Inventory", UIPopup::Inventory},
                        {"DriverInfo", UIPopup::DriverInfo},
                        {"LoginReward", UIPopup::LoginReward}};

UIPopup windowOf(std::string_view control) {
    for (const Way& way : ways)
        if (way.control == control) return way.window;
    // Also the answer for controls that open no window, such as "BtnBack" and "KeyMain", which
    // OnClick() handles itself.
    return UIPopup::None;
}
// True if the UIManager has a window for the control. Without a UIManager nothing is there, and
// the buttons that depend on it are hidden or dead.
bool isThere(std::string_view control) {
    UIManager* windows = UIManager::Instance();
    return windows && windows->GetUI(std::string(nameOf(windowOf(control))));
}

void setUsable(SceneObject* button, bool usable) {
    if (auto* control = button ? button->get<Button>() : nullptr) control->interactable = usable;
}
void mark(SceneObject* button, bool news) {
    // The sign may have any of these three names, so one call serves buttons that are built
    // differently.
    for (const char* sign : {"New", "Hint", "Unread"}) parts::show(button, sign, news);
}

} // namespace

void TopBar::describe(Describe& d) {
    d.field("keyDropdown", &TopBar::keyDropdown)
        .field("starNumTxt", &TopBar::starNumTxt)
        .field("goldNum", &TopBar::goldNum)
        .field("diamondNum", &TopBar::diamondNum)
        .field("missionBtn", &TopBar::missionBtn)
        .field("mailBtn", &TopBar::mailBtn)
        .field("dailyRewardBtn", &TopBar::dailyRewardBtn)
        .field("inventoryBtn", &TopBar::inventoryBtn)
        .field("driverInfoBtn", &TopBar::driverInfoBtn)
        .field("activityBtn", &TopBar::activityBtn)
        .field("avatarImg", &TopBar::avatarImg)
        .field("expFillImg", &TopBar::expFillImg)
        .field("drivingLicenseImg", &TopBar::drivingLicenseImg)
        .field("topBarAniamtor", &TopBar::topBarAniamtor)
        .field("expFill", &TopBar::expFill)
        .field("topBtnList", &TopBar::topBtnList)
        .field("backBtnHelper", &TopBar::backBtnHelper)
        .field("backRoom", &TopBar::backRoom)
        .handler("OnClick", &TopBar::OnClick)
        .handler("OnBack", &TopBar::OnBack);
}

void TopBar::created() {
    instance = this;
    // From here messages reach handleMsg(); destroyed() has to undo it, or they would go on to a
    // bar that is gone.
    MsgFacade::registorMediator(this);
    if (topBarAniamtor) topBarAniamtor->setBool("In", true);
}
void TopBar::destroyed() { MsgFacade::removeMediator(this); }

void TopBar::started() {
    if (UIManager* windows = UIManager::Instance()) garageBlur = windows->GetUIRoot()->child("ScreenCanvas/GarageBlur");
    // The texts and targets must be set before updateNums_Final(), which writes each target
    // through its text.
    gold_.text = goldNum;
    diamonds_.text = diamondNum;
    gold_.target = LocalDB::gold;
    diamonds_.target = LocalDB::diamond;
    updateNums_Final();
    showWhatIsThere();
    UpdateDrivingLicenseExpUI(false);
    run(start());
}

Task TopBar::start() {
    co_await realSeconds(0.3f); // the store and the garage's car come up meanwhile
    // Runs before stands_ is set, so balances that changed during the wait are shown at once,
    // without counting or colour.
    updateNums();
    stands_ = true;
    parts::write(starNumTxt, amount(LocalDB::totalStar));
    UpdateDrivingLicenseExpUI(false);
    // A class that was announced during the wait is kept; D is only the fallback.
    if (keyDropdown && keyDropdown->range == XGameConfigs::CarRange::None)
        keyDropdown->OnGarageCarChange(XGameConfigs::CarRange::D);
    InitInventoryNewCount();
    UpdateGuideUIState();
}

void TopBar::showWhatIsThere() {
    // A button whose window does not exist is taken off the bar altogether, not just greyed.
    for (auto& button : topBtnList)
        if (button) button->setActive(isThere(button->name));
    showPlus(true);
}

// The purses lead to the shop, unless the player is in it.
void TopBar::showPlus(bool leadsOn) {
    for (const Text* counter : {goldNum.get(), diamondNum.get()}) {
        SceneObject* purse = counter ? counter->object()->parent() : nullptr;
        if (!purse) continue;
        // The purse is found as the parent of its number, and its own name, "BG-Money" or
        // "BG-Diamond", is looked up in the table.
        setUsable(purse, leadsOn && isThere(purse->name));
        parts::show(purse, "Plus", leadsOn && isThere(purse->name));
    }
}

// --- what is new

void TopBar::setInventoryNewCount(int count) {
    // Stored even when there is no bar, so that a later refresh can still use it.
    inventoryNewCount = count;
    if (instance) instance->RefreshTopBarRedPointState();
}

void TopBar::InitInventoryNewCount() {
    int count = 0;
    auto add = [&](const std::vector<SingleModData>& items) {
        // Adds the result as a number, so a true counts as 1.
        for (const SingleModData& item : items) count += item.checkNewState();
    };
    using Kind = StoreEnums::UpStateCar;
    add(GarageState::getDecalModDatas(false));
    // Body parts belong to a car and are asked for car by car. Wheels, nitro effects and licence
    // plates are asked for once, with no car name; doing that inside the loop would count them
    // again for each car.
    for (const auto& car : catalogue::cars())
        for (Kind kind : {Kind::BumpersF, Kind::BumpersR, Kind::Exhaust, Kind::Hood, Kind::SideSkirts, Kind::TAIL})
            add(GarageState::getSingleModDatas(kind, car.name, true));
    for (Kind kind : {Kind::WHEEL, Kind::NitroFx, Kind::License}) add(GarageState::getSingleModDatas(kind, "", false));
    setInventoryNewCount(count);
}

void TopBar::RefreshTopBarRedPointState() {
    mark(missionBtn, Missions::missionRewardNoGettedCount > 0);
    mark(mailBtn, OnlineState::checkHasUnreadMail());
    mark(dailyRewardBtn, LocalDB::hasLoginReward);
    mark(activityBtn, !OnlineState::noticeDataList.empty());
    // While the mod guide holds the inventory locked, its news stays hidden too.
    mark(inventoryBtn, inventoryNewCount > 0 && !LocalDB::modGuideState);
    parts::show(driverInfoBtn, "LevelImage/New", LocalDB::drivingLicenseGuideState);
}

// --- what is still locked

void TopBar::UpdateGuideUIState() {
    setUsable(inventoryBtn, !LocalDB::modGuideState);
    parts::show(inventoryBtn, "InventoryLockBg", LocalDB::modGuideState);

    const bool hasRaced = LocalDB::wasLevelFinished(0, 0);
    // Three cases: already shown leaves the button open and the cover off; not shown and no race
    // finished leaves it covered; not shown after the first race keeps it covered and starts the
    // unlocking. A button without a window gets neither use nor cover.
    auto lock = [&](SceneObject* button, const char* name, bool shown, void (*markShown)(bool)) {
        SceneObject* cover = button ? button->child(name) : nullptr;
        const bool there = button && isThere(button->name);
        setUsable(button, shown && there);
        parts::show(cover, !shown && there);
        if (shown || !hasRaced) return;
        // Recorded before the animation starts, so a call that comes while it runs finds the
        // button unlocked and does not start a second one.
        markShown(true);
        if (there) run(unlock(button, cover));
    };
    lock(driverInfoBtn, "DriverInfoLockBg", LocalDB::drivingLicenseUnlockAnimShown,
         &LocalDB::UpdateDrivingLicenseUnlockAnimShown);
    lock(missionBtn, "MissionLock", LocalDB::missionUnlockAnimShown, &LocalDB::UpdateMissionUnlockAnimShown);
}

// The cover stays for 2 seconds, its animator then plays for 1, and only after that is the button
// usable. The Refs are taken by value because the task outlives the call that started it.
Task TopBar::unlock(Ref<SceneObject> button, Ref<SceneObject> lock) {
    co_await realSeconds(2);
    if (auto* animator = lock ? lock->get<Animator>() : nullptr) animator->setEnabled(true);
    co_await realSeconds(1);
    setUsable(button, true);
    parts::show(lock, false);
}

void TopBar::SetGuideUI(TutorialState::UIGuideType guideType) {
    // Opens the inventory for the guide but leaves LocalDB::modGuideState alone, so
    // UpdateGuideUIState() would lock it again while that is set.
    if (guideType != TutorialState::UIGuideType::Mod) return;
    setUsable(inventoryBtn, true);
    parts::show(inventoryBtn, "InventoryLockBg", false);
}

// --- balances

void TopBar::updateNums() {
    // Comes before the early return below, which looks only at gold and diamonds and would miss a
    // change in keys.
    if (keyDropdown) keyDropdown->RefreshNum();
    const bool known = gold_.target == LocalDB::gold && diamonds_.target == LocalDB::diamond;
    if (countLeft_ > 0 && known) return; // many rewards are told of twice
    // New values during a count finish the old one first, so the next change is measured from a
    // full balance: a count from 500 to 800 that is told of 900 jumps to 800 and runs on by 100.
    if (countLeft_ > 0) updateNums_Final();
    gold_.target = LocalDB::gold;
    diamonds_.target = LocalDB::diamond;
    if (!stands_) return updateNums_Final();
    countLeft_ = kCount;
    for (Counter* counter : {&gold_, &diamonds_}) {
        // Signed: a loss gives a negative change, which colourChange() shows in another colour.
        counter->change = counter->target - counter->shown;
        colourChange(*counter);
    }
}

void TopBar::colourChange(const Counter& counter) {
    Text* text = counter.text;
    if (!text) return;
    // Drops the pulse and the timer of an earlier change. They may stop halfway, which is why size
    // and colour are set back by hand before the new ones start.
    tween::kill(text);
    text->object()->setLocalScale(Vec3(1));
    text->color = *UiTheme::color("text");
    if (counter.change == 0) return;
    text->color = *UiTheme::color(counter.change > 0 ? "gold" : "bad");
    // Out to 1.2 and back, 0.2 seconds each way, so it ends as the timer below restores the
    // colour.
    tween::value(text, 1, 1.2f, 0.2f, [text](float size) { text->object()->setLocalScale(Vec3(size)); }).loops(2, Loop::Yoyo);
    tween::timer(text, 0.4f, [text] { text->color = *UiTheme::color("text"); });
}

void TopBar::updateNums_Final() {
    countLeft_ = 0;
    for (Counter* counter : {&gold_, &diamonds_}) {
        // Takes the target itself, so no rounding from the count is left over.
        counter->shown = counter->target;
        parts::write(counter->text, amount(counter->target));
    }
}

void TopBar::frame() {
    // The time is taken off only while a count runs. It uses the unscaled clock, so the count goes
    // on when the game's time is stopped.
    if (countLeft_ > 0 && (countLeft_ -= Clock::unscaledDelta()) < 0.001f)
        updateNums_Final();
    else if (countLeft_ > 0)
        for (Counter* counter : {&gold_, &diamonds_}) {
            // Works back from the target by the share of time left: target 800, change 300 and
            // 0.25 seconds left give 725.
            counter->shown = std::round(counter->target - counter->change * countLeft_ / kCount);
            parts::write(counter->text, amount(counter->shown));
        }
    const bool pressed = Input::mousePressed(0) || Input::mousePressed(1) || Input::anyTouch() || Input::anyKeyPressed();
    if (pressed) foldKeys();
}

// Tells whether the list was open, not whether it folds now: while it is still moving the answer
// is true, but nothing is started.
bool TopBar::foldKeys() {
    if (!keyDropdown || !keyDropdown->Unfold()) return false;
    if (keyDropdown->canFold) keyDropdown->SetDropdownState(false);
    return true;
}

void TopBar::fly(const CoinsAnimationData& flight) const {
    auto startOf = [](const Text* text) { // where its number begins
        const auto corners = text->rect()->worldCorners();
        return (corners[0] + corners[1]) * 0.5f;
    };
    // Stays at the origin for a type with no counter here, or when its control is not set. The
    // flight is still played, so completeAction is handed on in those cases too.
    Vec3 target(0);
    if (flight.type == fly_type::Coin && goldNum)
        target = startOf(goldNum);
    else if (flight.type == fly_type::Gem && diamondNum)
        target = startOf(diamondNum);
    else if (flight.type == fly_type::exp && avatarImg)
        target = avatarImg->object()->position();
    else if (flight.type >= fly_type::dKey && flight.type <= fly_type::sKey && keyDropdown)
        target = keyDropdown->object()->position();
    CoinsAnimation::Play(flight.type, flight.source, target, flight.count, 15, flight.completeAction, true);
}

// --- the driver

void TopBar::UpdateDrivingLicenseExpUI(bool lerp) {
    const auto& look = GarageState::getCurDriverLicenseUIInfo(PlayState::curDrivingLicense);
    if (expFillImg) expFillImg->color = UiTheme::color(look.color).value_or(Color(1));
    if (drivingLicenseImg) drivingLicenseImg->sprite = Resources::load<Sprite>(look.drivingLicenseIcon);
    const int need = GarageState::getNextLevelDrivingLicenseNeedExp();
    // A need of 0 fills the bar and avoids dividing by it; otherwise 30 of 120 gives 0.25.
    if (expFill) expFill->setValueNoTween(need ? static_cast<float>(GarageState::allGotExp) / static_cast<float>(need) : 1);
    // The effect needs a caller that asks for it, a next level, a class below S and a bar that has
    // been drawn before, so the first drawing stays quiet.
    if (need && lerp && initDrivingLicenseExpUI && PlayState::curDrivingLicense != DrivingLicense::S && expFillImg) {
        parts::show(expFillImg->object(), "ui_shengji", false); // from its start
        parts::show(expFillImg->object(), "ui_shengji", true);
    }
    initDrivingLicenseExpUI = true;
}

void TopBar::UpdateTopBarAvatarImg() {
    if (!avatarImg) return;
    // The local picture goes up first and stays if the online one is not wanted, has no address or
    // fails to load.
    avatarImg->sprite = UiState::getPlayerLocalAvatar();
    const std::string address = VornSdk::GetMePictureURL();
    if (!OnlineState::fbLoginState || !LocalDB::useFBAvatar || address.empty()) return;
    auto show = [this](const std::string&, std::shared_ptr<Texture> picture) {
        // Runs when the download ends, so the image is checked again.
        if (picture && avatarImg) avatarImg->sprite = Sprite::create(std::move(picture), Vec2(0));
    };
    run(AsyncImageDownload::Instance().downloadImage(address, show, 128, 128, 10));
}

// --- the bar itself

void TopBar::SetTopBarActive(bool state) {
    if (topBarAniamtor) topBarAniamtor->setBool("In", state);
}

void TopBar::SetTopBarStarState(bool state) {
    if (starNumTxt) parts::show(starNumTxt->object()->parent(), state);
}

void TopBar::SetTopBarKeyState(bool state) {
    const bool changed = keyShow != state;
    keyShow = state;
    if (keyShow)
        SetTopBarStarState(false);
    else
        run(DelayInvoke::RunIgnoreTimeScale([this] { SetTopBarStarState(!keyShow); }, 0.2f));
    // Sent only on a real change, as a repeated trigger would leave the keys in the opposite
    // state.
    if (changed && keyDropdown) keyDropdown->PlayFadeAnimation(); // each one turns it round
}

void TopBar::UpdateTopBarBackBtnState(bool state) {
    if (backBtnHelper) backBtnHelper->SetState(state);
    parts::show(backRoom, state);
}

void TopBar::OnClick(SceneObject* go) {
    // Clicks less than 0.5 seconds after the last accepted one are dropped for the whole bar. A
    // dropped click does not restart the wait, and a negative time switches the check off.
    if (lastClickBtnTime >= 0 && Clock::realTime() - lastClickBtnTime < 0.5f) return;
    lastClickBtnTime = Clock::realTime();
    if (go->name == "BtnBack") return OnBack();
    if (go->name == "KeyMain" && keyDropdown) return keyDropdown->SetDropdownState(!keyDropdown->Unfold());
    const UIPopup window = windowOf(go->name);
    UIManager* windows = UIManager::Instance();
    if (windows && window != UIPopup::None) windows->ShowUI(window);
}

void TopBar::OnBack() {
    // Has its own pause of 0.7 seconds, because it is also a handler of its own and can be reached
    // without OnClick(). backCD is true when it may run.
    if (!backCD) return;
    backCD = false;
    run(DelayInvoke::RunIgnoreTimeScale([this] { backCD = true; }, 0.7f));
    MsgFacade::sendMsg(MsgType::OnBack);
}

void TopBar::select(std::string_view window, bool shown) {
    // While the shop is open the purses lose their plus and cannot be clicked; closing it brings
    // them back.
    if (window == nameOf(UIPopup::Shop)) showPlus(!shown);
    for (auto& button : topBtnList)
        if (button && nameOf(windowOf(button->name)) == window) return parts::show(button, "Select", shown);
}

// A body is used only if it holds the type that the message expects; otherwise the message is
// passed over. Senders must therefore keep to these types, such as a window's name as std::string
// for OnUIShow and OnUIHide.
void TopBar::handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) {
    switch (msgId) {
    case MsgType::UpdateNums:
        return updateNums();
    case MsgType::PlayCoinsAnimation:
        if (auto* flight = body.as<CoinsAnimationData>()) fly(*flight);
        return;
    case MsgType::UpdateDrivingLicenseExp:
        return UpdateDrivingLicenseExpUI(true);
    case MsgType::UpdateNewMissionRewardTip:
    case MsgType::UpdateMailNoticeActivityState:
    case MsgType::UpdateOperateMenuBtn:
        // One refresh serves these three, since it works out the marks afresh from the stored
        // data.
        return RefreshTopBarRedPointState();
    case MsgType::FacebookLoginResult:
        return UpdateTopBarAvatarImg();
    case MsgType::SwitchGarageUIKeyState:
        if (auto* range = body.as<XGameConfigs::CarRange>(); range && keyDropdown) keyDropdown->OnGarageCarChange(*range);
        return;
    case MsgType::SetGarageBlurState:
        if (auto* state = body.as<bool>()) {
            parts::show(garageBlur, *state);
            const Camera* camera = Camera::main();
            // The blur has two halves, the cover in the UI and the lens on the main camera, and
            // both follow the same state; either may be absent.
            if (Defocus* lens = camera ? camera->object()->get<Defocus>() : nullptr) lens->amount = *state ? 1 : 0;
        }
        return;
    case MsgType::OnGuideTriggered:
        if (auto* guide = body.as<TutorialState::UIGuideType>()) SetGuideUI(*guide);
        return;
    case MsgType::OnUIShow:
    case MsgType::OnUIHide:
        if (auto* window = body.as<std::string>()) select(*window, msgId == MsgType::OnUIShow);
        return;
    default:
        return;
    }
}

// Spare: nothing in the game calls these.

void TopBar::RefreshTop(int refreshType) {
    if (!topBarAniamtor) return;
    topBarAniamtor->setInteger("State", refreshType);
    // Puts the state back to 0 after 0.3 seconds, so a call acts as a short pulse and the same
    // value can be sent again.
    run(DelayInvoke::RunIgnoreTimeScale([this] { topBarAniamtor->setInteger("State", 0); }, 0.3f));
}
