/*
 * Runs the driver's profile window: it prints career, car and achievement totals, lets the player
 * pick a picture and a badge, and pays out licence rewards. Opening it refills the page and then
 * either starts a pending licence celebration or, if the message brings a new picture or badge,
 * turns to the matching tab. Choices are written to LocalDB first and the page is redrawn from
 * there. A celebration goes from startLevelUp to claim, which starts the next one while LocalDB
 * still reports a reward; playAnimation bars the way back in the meantime. A small separate
 * component writes the licence into a text.
 */
#include "garage/windows/DriverInfo.h"

#include <fmt/format.h>

#include "core/Action.h"
#include "core/AudioPlayer.h"
#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/config/XGameConfigs.h"
#include "core/config/XGamePrefabs.h"
#include "core/helpers/Amount.h"
#include "core/helpers/Tools.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "economy/Missions.h"
#include "economy/RewardVideos.h"
#include "engine/Describe.h"
#include "engine/Maths.h"
#include "engine/Object.h"
#include "engine/Task.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Settings.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "garage/GarageState.h"
#include "garage/windows/TopBar.h"
#include "online/OnlineState.h"
#include "online/PlayerPicture.h"
#include "tutorial/TutorialState.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/CoinsAnimation.h"
#include "ui/LanguageTerm.h"
#include "ui/Parts.h"
#include "ui/PictureTables.h"
#include "ui/UIManager.h"
#include "ui/UIProgressBar.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(DriverInfo);
REGISTER_COMPONENT(DynamicDriverLicenseTxt);

void DriverInfo::LicenseReward::describe(Describe& d) {
    d.field("gold", &LicenseReward::gold).field("diamond", &LicenseReward::diamond);
}

void DriverInfo::describe(Describe& d) {
    using I = DriverInfo;
    // The base class has described fields of its own, so its part has to be added before this
    // class's.
    BasePopupUI::describe(d);
    // The strings link the layout to fields and handlers. Odd spellings such as
    // "onDoubleRewradClick" belong to that link, so a changed string needs the same change in the
    // layout.
    d.field("bg", &I::bg)
        .field("avatarPanel", &I::avatarPanel)
        .field("avatarContent", &I::avatarContent)
        .field("brandContent", &I::brandContent)
        .field("avatarToggle", &I::avatarToggle)
        .field("brandToggle", &I::brandToggle)
        .field("inputTxt", &I::inputTxt)
        .field("avatarImg", &I::avatarImg)
        .field("brandImg", &I::brandImg)
        .field("licenseImg", &I::licenseImg)
        .field("expFill", &I::expFill)
        .field("careerTxt", &I::careerTxt)
        .field("starTxt", &I::starTxt)
        .field("carTxt", &I::carTxt)
        .field("achieveTxt", &I::achieveTxt)
        .field("drivingTimeTxt", &I::drivingTimeTxt)
        .field("get1stTxt", &I::get1stTxt)
        .field("expText", &I::expText)
        .field("colorChangeTextList", &I::colorChangeTextList)
        .field("DrivingLicenseUpgradePanel", &I::DrivingLicenseUpgradePanel)
        .field("DrivingLicenseReward_C", &I::DrivingLicenseReward_C)
        .field("DrivingLicenseReward_B", &I::DrivingLicenseReward_B)
        .field("DrivingLicenseReward_A", &I::DrivingLicenseReward_A)
        .field("DrivingLicenseReward_S", &I::DrivingLicenseReward_S)
        .handler("commonClick", &I::commonClick)
        .handler("onEndEdit", &I::onEndEdit)
        .handler("onClaimBtnClick", &I::onClaimBtnClick)
        .handler("onDoubleRewradClick", &I::onDoubleRewradClick);
}

static std::string share(int part, int whole) { return fmt::format("{}/{}", part, whole); }

// The career totals are counted here, once per object; fillPage only prints them.
void DriverInfo::created() { countCareer(); }
// Covers a window that is destroyed while open, when hide() has not taken the mediator out.
void DriverInfo::destroyed() { MsgFacade::removeMediator(this); }

// A match adds three possible stars and counts as done from its first star. A chapter whose four
// matches have 3, 1, 0 and 0 stars gives 2 of 4 matches and 4 of 12 stars.
void DriverInfo::countCareer() {
    curMatch = totalMatch = curStar = totalStar = 0;
    if (!XGameConfigs::instance) return;
    for (int bigLv = 0; const auto& chapter : XGameConfigs::instance->matchLevels) {
        for (int subLv = 0; subLv < static_cast<int>(chapter.matches.size()); ++subLv) {
            const int stars = LocalDB::getSubLevelStar(bigLv, subLv);
            totalMatch += 1;
            totalStar += 3;
            curStar += stars;
            curMatch += stars > 0;
        }
        ++bigLv;
    }
}

// --- opening and closing

void DriverInfo::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    // A second call on an open window is ignored, but one that comes while it is closing gets
    // through and opens it again.
    if (isShow && !isHiding()) return;
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    MsgFacade::registorMediator(this);
    GarageState::needPlayDrivingLicenseAnima = false;
    AudioPlayer::play("Pageopen");
    // Comes before fillPage, which prints the count of completed achievements held by Missions.
    Missions::checkMissionProgress();
    fillPage();
    // Does nothing while a licence reward is pending; claim calls it again after the last payment.
    CheckDrivingLicenseGuide();
    setAvatarOrBrandPanelState(false);
    // startLevelUp swaps these two panels, so each opening first goes back to the plain profile.
    parts::show(bg, true);
    parts::show(DrivingLicenseUpgradePanel, false);
    // A pending reward goes first: the message is then not looked at, and no picture tab opens.
    if (LocalDB::hasDrivingLicenseUpgradeReward) return startLevelUp();
    using Type = Goods::NewGoodsType;
    const auto* good = data.as<Goods::NewGoodsData>();
    if (!good || (good->newGoodsType != Type::Avatar && good->newGoodsType != Type::Brand)) return;
    // Opening the panel selects the picture tab, so the right tab can only be chosen after it.
    setAvatarOrBrandPanelState(true);
    if (Toggle* tab = good->newGoodsType == Type::Brand ? brandToggle : avatarToggle) tab->setIsOn(true);
}

void DriverInfo::hide(const Action& hideCompleteEvent) {
    if (!isShow) return;
    if (inputTxt) inputTxt->deactivate();
    setAvatarOrBrandPanelState(false);
    tween::kill(this);
    BasePopupUI::hide(hideCompleteEvent);
    MsgFacade::removeMediator(this);
}

// The back key closes the choice of pictures first.
bool DriverInfo::CanBack() {
    // During a celebration the back key does nothing at all. Only claim clears this flag.
    if (playAnimation) return false;
    if (!avatarPanel || !avatarPanel->activeSelf()) return true;
    setAvatarOrBrandPanelState(false);
    return false;
}

// The message body is not read. fillPage takes the login state from OnlineState, so a failed login
// goes the same way as a successful one.
void DriverInfo::handleMsg(MsgType msgId, const MsgBody&, const Action&, const Action&) {
    if (msgId == MsgType::FacebookLoginResult) fillPage();
}

// The guide waits until no reward is pending and no other tutorial runs. Its state is reset before
// the tutor starts, so a later call stops at the first line.
void DriverInfo::CheckDrivingLicenseGuide() {
    if (LocalDB::hasDrivingLicenseUpgradeReward || !LocalDB::drivingLicenseGuideState || isTutoring()) return;
    LocalDB::updateDrivingLicenseGuideState(false);
    if (auto* tutor = Pim::UI_TutorManager::GetInstance())
        tutor->RunTutorWithName(nameOf(TutorialState::UIGuideType::DriverInfo));
    if (TopBar::instance) TopBar::instance->RefreshTopBarRedPointState();
}

// --- the profile

void DriverInfo::fillPage() {
    parts::write(careerTxt, share(curMatch, totalMatch));
    parts::write(starTxt, share(curStar, totalStar));
    parts::write(carTxt, share(GarageState::GetCarCount_AlreadyHave(), static_cast<int>(XGameConfigs::instance->cars.size())));
    parts::write(achieveTxt,
                 share(Missions::curCompleteAchieveCount, static_cast<int>(XGameConfigs::instance->achievements.size())));
    parts::write(drivingTimeTxt, Tools::convertSecondToDHMTime(LocalDB::drvingTime));
    parts::write(get1stTxt, amount(LocalDB::get1stCount));
    fillLicense();
    refreshItems();
    updateFBState();
}

// Name and picture are the social network's while the player is logged in there.
void DriverInfo::updateFBState() {
    startInputName();
    if (inputTxt) inputTxt->readOnly = OnlineState::fbLoginState;
    // The social picture needs all three: a login, the player's choice of it, and a connection. If
    // one is missing the address is left empty and the picture chosen in the game, defAvatarIdx,
    // is passed along with it.
    const bool worn = OnlineState::fbLoginState && LocalDB::useFBAvatar && VornSdk::IsNetworkConnected();
    showPlayerPicture(*this, lastAvatarUrl_, avatarImg, worn ? OnlineState::myFbImgUrl : "", LocalDB::defAvatarIdx, true);
}

// The game's page has no button for it.
void DriverInfo::switchSocialLogin() {
    // One control serves both ways: it logs out a player who is logged in, and otherwise logs in,
    // provided there is a connection.
    if (OnlineState::fbLoginState) return OnlineState::logoutFB({});
    if (!VornSdk::IsNetworkConnected()) return;
    // The answer can come after the window has been closed or destroyed, so the callback holds a
    // Ref and checks it before it starts the task.
    OnlineState::loginFB([self = Ref<DriverInfo>(this)] {
        if (self && self->isActive()) self->run(self->wearSocialPicture());
    });
}
// The login and the choice are tested after the wait, because either may change within that
// second. The index -1 tells onAvatarClick to take the social picture and leave the list alone.
Task DriverInfo::wearSocialPicture() {
    co_await realSeconds(1);
    if (OnlineState::fbLoginState && LocalDB::useFBAvatar) onAvatarClick(-1);
}

void DriverInfo::fillLicense() {
    // A need of 0 means that there is no further licence: the bar is full and the total is printed
    // against itself. With a total of 300 and a need of 400 the bar stands at 0.75; a total above
    // the need is held at 1.
    const int total = GarageState::allGotExp, need = GarageState::getNextLevelDrivingLicenseNeedExp();
    if (expFill) expFill->setValueNoTween(need ? std::min(1.0f, static_cast<float>(total) / static_cast<float>(need)) : 1);
    parts::write(expText, amount(total) + " / " + amount(need ? need : total));
    const auto& look = GarageState::getCurDriverLicenseUIInfo(PlayState::curDrivingLicense);
    if (licenseImg) licenseImg->sprite = Sprite::load(look.drivingLicenseIcon);
    for (Text* text : colorChangeTextList)
        if (text) text->color = UiTheme::color(look.color).value_or(Color(1));
}

void DriverInfo::startInputName() {
    // Also undoes an edit: onEndEdit calls it last, so the field ends up showing the name that is
    // really in use.
    if (inputTxt) inputTxt->setText(OnlineState::getPlayerName());
}

// The name that a player begins with may be longer than one he types. It stays until he changes it.
void DriverInfo::onEndEdit() {
    // The comparison must come before the cut to 12, or merely leaving the field would shorten a
    // longer starting name.
    if (!inputTxt || OnlineState::fbLoginState || inputTxt->text() == OnlineState::getPlayerName()) return;
    // Cuts to 12 UTF-16 units first and trims afterwards. Two spaces followed by "Anna Maria Lee"
    // are cut after "Maria" and stored as "Anna Maria". An entry of blanks becomes empty and is
    // dropped.
    const std::string name(text::trim(text::cutUtf16(inputTxt->text(), 12)));
    if (!name.empty()) LocalDB::updatePlayerChangedName(name);
    startInputName();
}

void DriverInfo::commonClick(SceneObject* control) {
    // All the window's plain buttons share this handler and are told apart by object name, so
    // renaming one in the layout disconnects it. During a tutorial, clicks on picture and badge
    // match no branch and do nothing.
    const bool badge = control->name == "Badge";
    if ((badge || control->name == "AvatarImg") && !isTutoring()) {
        setAvatarOrBrandPanelState(true);
        // Has to follow the opening of the panel, which selects the picture tab.
        if (badge && brandToggle) brandToggle->setIsOn(true);
    } else if (control->name == "AvatarSelectBackBtn")
        setAvatarOrBrandPanelState(false);
    else if (control->name == "Btn-ChangeName")
        switchSocialLogin();
    else if (control->name == "BackBtn") {
        // Drops a guide that was lined up, so it is no longer pending when the window closes.
        TutorialState::nextDynamicGuideType = TutorialState::UIGuideType::None;
        onBack();
    }
}

// --- pictures and badges

void DriverInfo::setAvatarOrBrandPanelState(bool on) {
    parts::show(avatarPanel, on);
    if (on && avatarToggle) avatarToggle->setIsOn(true);
}

namespace {

bool isFree(const PictureTables::AvatarInfo& info, bool owned) {
    // Any one of three is enough: an entry without a save key, one unlocked by itself, or a
    // licence that is high enough. An entry that needs B is open to B, A and S, since licences
    // rise from D to S.
    return info.saveKey == 0 || owned || PlayState::curDrivingLicense >= info.needDrivingLicenseLevel;
}

void fillItem(const SceneObject& item, const PictureTables::AvatarInfo& info, bool usable, bool chosen) {
    // An entry without a sprite name clears the picture, so the clone does not keep the one from
    // its prefab.
    if (auto* picture = item.get<Image>("Avatar")) picture->sprite = info.sprite.empty() ? nullptr : Sprite::load(info.sprite);
    parts::write(&item, "Name", info.name);
    parts::show(&item, "Select", chosen);
    parts::show(&item, "DriverLevelLock", !usable);
    parts::write(&item, "DriverLevelLock/Text",
                 text::replace(translate(LanguageTerm::需要驾驶级别), "{tmp}", nameOf(info.needDrivingLicenseLevel)));
    if (auto* button = item.get<Button>()) button->interactable = usable;
}

} // namespace

// Clones are made once and kept; later calls only refill them. Both lists go through the same
// lambda, which differs by list, prefab, parent, unlock test and click method.
void DriverInfo::refreshItems() {
    const XGamePrefabs* prefabs = XGamePrefabs::instance;
    auto fill = [&](auto& items, const auto& list, const SceneObject* original, SceneObject* parent, auto owned, int chosen,
                    void (DriverInfo::*choose)(int)) {
        // Starts at the number of clones already there, so a repeated call adds nothing. Without
        // prefab or parent no clone is made and the filling loop has nothing to do.
        while (prefabs && original && parent && items.size() < list.size()) {
            SceneObject* item = clone(original, parent);
            // Captured by value below, so each button keeps its own place in the list.
            const int index = static_cast<int>(items.size());
            if (auto* button = item->get<Button>()) button->onClick.add(this, [this, choose, index] { (this->*choose)(index); });
            items.push_back(item);
        }
        for (std::size_t i = 0; i < items.size() && i < list.size(); ++i)
            fillItem(*items[i], list[i], isFree(list[i], owned(list[i].saveKey)), static_cast<int>(i) == chosen);
    };
    // While the social picture is worn the chosen index is -1, which equals no position, so no
    // item is marked.
    fill(avatarItemList, PictureTables::defAvatarSpriteList, prefabs ? prefabs->avatarItem.get() : nullptr, avatarContent,
         &LocalDB::isAvatarUnlocked, LocalDB::useFBAvatar && OnlineState::fbLoginState ? -1 : LocalDB::defAvatarIdx,
         &DriverInfo::onAvatarClick);
    fill(brandItemList, PictureTables::brandList, prefabs ? prefabs->brandItem.get() : nullptr, brandContent,
         &LocalDB::isBrandUnlocked, LocalDB::brandIdx, &DriverInfo::onBrandClick);
    if (brandImg) brandImg->sprite = UiState::getBrandIcon(LocalDB::brandIdx);
}

// A negative index stands for the social network's picture. It leaves defAvatarIdx as it was, so
// the earlier choice comes back after a logout.
void DriverInfo::onAvatarClick(int idx) {
    const auto& list = PictureTables::defAvatarSpriteList;
    if (idx >= static_cast<int>(list.size())) return;
    if (idx >= 0) {
        const auto& info = list[static_cast<std::size_t>(idx)];
        // The button of a locked item is not interactable, but this method is public and can be
        // called without it.
        if (!isFree(info, LocalDB::isAvatarUnlocked(info.saveKey))) return;
        LocalDB::updateDefAvatarIdx(idx);
    }
    // Choosing a picture from the list therefore also turns the social one off.
    LocalDB::updateUseFBAvatarState(idx < 0);
    refreshItems();
    updateFBState();
    if (TopBar::instance) TopBar::instance->UpdateTopBarAvatarImg();
}

void DriverInfo::onBrandClick(int idx) {
    const auto& list = PictureTables::brandList;
    // Unlike pictures, badges have no special negative choice.
    if (idx < 0 || idx >= static_cast<int>(list.size())) return;
    const auto& info = list[static_cast<std::size_t>(idx)];
    if (!isFree(info, LocalDB::isBrandUnlocked(info.saveKey))) return;
    LocalDB::updateBrandIdx(idx);
    refreshItems();
}

// --- a new licence

const DriverInfo::LicenseReward* DriverInfo::getDrivingLicenseReward(int step) const {
    // The index is the step, not the licence: step 0 is the rise from D to C, step 3 the one from
    // A to S.
    const LicenseReward* rewards[] = {&DrivingLicenseReward_C, &DrivingLicenseReward_B, &DrivingLicenseReward_A,
                                      &DrivingLicenseReward_S};
    // A step outside the table gives null, and startLevelUp and claim both stop on it.
    return step >= 0 && step < 4 ? rewards[step] : nullptr;
}

std::shared_ptr<Sprite> DriverInfo::getDrivingLicenseUpgradeIcon(int step) {
    // Here the number is the licence itself, D being 0, so there are five icons but four rewards.
    if (step < 0 || step > static_cast<int>(License::S)) return nullptr;
    return Sprite::load(GarageState::getCurDriverLicenseUIInfo(static_cast<License>(step)).drivingLicenseIcon);
}

// Shows one step. At step 1 the old icon is C, the new one B, and the amounts come from
// DrivingLicenseReward_B.
void DriverInfo::startLevelUp() {
    const int step = LocalDB::driverLicenseUpgradeAnimationStep;
    const LicenseReward* reward = getDrivingLicenseReward(step);
    // Returns before anything is changed. Past this point the way back is closed and only claim
    // opens it again.
    if (!reward || !DrivingLicenseUpgradePanel) return;
    MsgFacade::sendMsg(MsgType::SetCanBackState, false);
    playAnimation = true;
    const auto& now = GarageState::getCurDriverLicenseUIInfo(static_cast<License>(step + 1));
    const SceneObject* panel = DrivingLicenseUpgradePanel;
    if (auto* image = panel->get<Image>("Frame/LevelIcon")) image->sprite = getDrivingLicenseUpgradeIcon(step);
    if (auto* image = panel->get<Image>("Frame/LevelIcon_upgrade")) image->sprite = getDrivingLicenseUpgradeIcon(step + 1);
    parts::write(panel, "Frame/CanUnlockCar",
                 text::replace(Localization::translate("DriverInfo_CanUnlock"), "{tmp}", nameOf(static_cast<License>(step + 1))));
    if (auto* text = panel->get<Text>("Frame/CanUnlockCar")) text->color = UiTheme::color(now.color).value_or(Color(1));
    parts::write(panel, "Frame/Rewards/IconDiamond/Text", "x " + amount(reward->diamond));
    parts::write(panel, "Frame/Rewards/IconCoin/Text", "x " + amount(reward->gold));
    parts::show(panel, "Frame/Buttons/DoubleBtn", RewardVideos::hasRewardVideos());
    parts::show(DrivingLicenseUpgradePanel, true);
    parts::show(bg, false);
    AudioPlayer::play("LevelUP");
    // claim starts the same music again, but only after the last pending licence.
    if (AudioPlayer* player = AudioPlayer::Instance()) player->pauseMusic(player->curMusicId);
    if (UIManager* windows = UIManager::Instance()) windows->DisableUIInteractable(1.5f);
    after(0.3f, &DriverInfo::hideBackBtn); // the window manager has shown it by then
}
void DriverInfo::hideBackBtn() {
    // Runs late, so it asks again whether a celebration is on; otherwise it could hide the button
    // that claim has just brought back.
    if (playAnimation && TopBar::instance) TopBar::instance->UpdateTopBarBackBtnState(false);
}

// Paid and booked together: a player who leaves in between finds the reward again, or has it.
void DriverInfo::claim(int times) {
    // Has to be fetched before the step moves on, or the next licence's reward would be paid.
    const LicenseReward* reward = getDrivingLicenseReward(LocalDB::driverLicenseUpgradeAnimationStep);
    // Once paid, a further call stops here, unless the next celebration has already begun.
    if (!playAnimation || !LocalDB::hasDrivingLicenseUpgradeReward || !reward) return;
    {
        // The braces end the group before any message goes out, so listeners to UpdateNums find
        // gold, diamonds and step already booked.
        const Settings::Group together;
        LocalDB::updateGold(static_cast<float>(reward->gold * times), false);
        LocalDB::updateDiamond(static_cast<float>(reward->diamond * times), false);
        LocalDB::updateDriverLicenseUpgradeStep(1);
    }
    MsgFacade::sendMsg(MsgType::UpdateNums);
    // Only the number of flying icons; the sum paid is the reward multiplied by times.
    const int icons = times > 1 ? 5 : 3;
    for (const auto& [kind, part] :
         {std::pair{fly_type::Gem, "Frame/Rewards/IconDiamond"}, {fly_type::Coin, "Frame/Rewards/IconCoin"}})
        if (const SceneObject* source = DrivingLicenseUpgradePanel->child(part))
            MsgFacade::sendMsg(MsgType::PlayCoinsAnimation, CoinsAnimationData{kind, source->position(), icons, {}});

    // Must be cleared before startLevelUp, which sets it again for the next licence.
    playAnimation = false;
    parts::show(DrivingLicenseUpgradePanel, false);
    // A player who rose by several licences is paid one at a time. Until the last, the profile
    // stays hidden, the music paused and the way back closed.
    if (LocalDB::hasDrivingLicenseUpgradeReward) return startLevelUp();
    MsgFacade::sendMsg(MsgType::SetCanBackState, true);
    parts::show(bg, true);
    if (AudioPlayer* player = AudioPlayer::Instance()) player->playMusic(player->curMusicId);
    if (UIManager* windows = UIManager::Instance()) windows->CheckBackBtn();
    // The call in show() was held back by the pending reward, so the guide gets its chance here.
    CheckDrivingLicenseGuide();
    Focus::main(World::find("TopBar/Back/BtnBack"));
}

void DriverInfo::onClaimBtnClick() { claim(1); }

void DriverInfo::onDoubleRewradClick() {
    // Without an ad nothing is paid or lost: the panel stays, and the single reward can still be
    // claimed.
    if (!VornSdk::HasRewardAd()) return AnalyticsState::TrackEvent_Pim("AD_Video", "DriverUpgarde", "Failed");
    // The ad may outlast the window. The payment needs the window, the tracking does not; an
    // unpaid reward stays booked for the next opening.
    RewardVideos::showRewardAd([self = Ref<DriverInfo>(this)] {
        if (self) self->claim(2);
        AnalyticsState::TrackEvent_Pim("AD_Video", "DriverUpgarde", "Success");
    });
}

// Spare: nothing in the game calls these.

void DynamicDriverLicenseTxt::describe(Describe& d) {
    using T = DynamicDriverLicenseTxt;
    d.field("driverLicenseTxt", &T::driverLicenseTxt)
        .field("delaySet", &T::delaySet)
        .field("delaySettingTime", &T::delaySettingTime);
}

void DynamicDriverLicenseTxt::onEnabled() {
    if (delaySet)
        run(setLater());
    else
        set();
}

Task DynamicDriverLicenseTxt::setLater() {
    co_await realSeconds(delaySettingTime);
    set();
}

void DynamicDriverLicenseTxt::set() {
    // Works on the text as it stands, so the first run uses up the placeholder. A later run
    // changes nothing unless "{tmp}" has been written into the text again.
    if (driverLicenseTxt)
        driverLicenseTxt->text = text::replace(driverLicenseTxt->text, "{tmp}", nameOf(PlayState::curDrivingLicense));
}
