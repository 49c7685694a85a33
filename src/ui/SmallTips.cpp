/*
 * Fills small dialogs and carries out their buttons. Each describe() registers the tip's OnClick
 * through describeTip(), and OnClick compares the pressed object's name, so a name it does not
 * know does nothing. Tips with varying content set it in show(), after BaseTip::show(), from the
 * message data: a kind of update, a car name or a price type. Data of another type is no error:
 * the tip then keeps the content it had.
 */
#include "ui/SmallTips.h"

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/helpers/Amount.h"
#include "core/services/VornSdk.h"
#include "engine/Describe.h"
#include "engine/io/Settings.h"
#include "engine/ui/Ui.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(NetworkErrorTip);
REGISTER_COMPONENT(ServerCrashTip);
REGISTER_COMPONENT(SeasonLimitedTip);
REGISTER_COMPONENT(EventCloseTip);
REGISTER_COMPONENT(NoEnoughKeyTip);
REGISTER_COMPONENT(FBFollowTip);
REGISTER_COMPONENT(NeedCarTip);
REGISTER_COMPONENT(NoMoneyTip);
REGISTER_COMPONENT(QuitGameTip);
REGISTER_COMPONENT(UpdateApkTip);

namespace {

// A template, because each tip declares an OnClick of its own and the handler needs the member
// pointer of that very class.
template <typename Tip> void describeTip(Describe& d) {
    BaseTip::describe(d);
    d.handler("OnClick", &Tip::OnClick);
}

} // namespace

void NetworkErrorTip::describe(Describe& d) { describeTip<NetworkErrorTip>(d); }
void ServerCrashTip::describe(Describe& d) { describeTip<ServerCrashTip>(d); }
void SeasonLimitedTip::describe(Describe& d) { describeTip<SeasonLimitedTip>(d); }
void EventCloseTip::describe(Describe& d) { describeTip<EventCloseTip>(d); }
void NoEnoughKeyTip::describe(Describe& d) { describeTip<NoEnoughKeyTip>(d); }

void NetworkErrorTip::OnClick(SceneObject* pressed) {
    if (pressed->name == "BtnClose") onBack();
}
void ServerCrashTip::OnClick(SceneObject* pressed) {
    if (pressed->name == "BtnClose") onBack();
}
void SeasonLimitedTip::OnClick(SceneObject* pressed) {
    if (pressed->name == "BtnClose") onBack();
}
void EventCloseTip::OnClick(SceneObject* pressed) {
    if (pressed->name == "BtnClose") onBack();
}
void NoEnoughKeyTip::OnClick(SceneObject* pressed) {
    if (pressed->name == "Confirm") onBack();
}

// --- leaving the game

void QuitGameTip::describe(Describe& d) { describeTip<QuitGameTip>(d); }
void QuitGameTip::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    // Saving comes first, so that isFailing() can go by a fresh attempt when frame() picks the
    // text. frame() is called once by hand at the end, so that the tip has the right text from the
    // start and not only after the next frame.
    Settings::save();
    BaseTip::show(showCompleteEvent, hideCompleteEvent, data);
    frame();
}
void QuitGameTip::frame() { // the disk may get room meanwhile, or fill
    if (auto* text = object()->get<Text>("Frame/Text"))
        text->setTerm(Settings::isFailing() ? "Store_NotWritten" : "QuitGame_Text");
}
void QuitGameTip::OnClick(SceneObject* pressed) {
    if (pressed->name == "YesBtn") VornSdk::ForceQuit();
    if (pressed->name == "NoBtn") onBack();
}

// --- a newer version

void UpdateApkTip::describe(Describe& d) {
    describeTip<UpdateApkTip>(d);
    d.field("seasonContent", &UpdateApkTip::seasonContent).field("normalContent", &UpdateApkTip::normalContent);
}
void UpdateApkTip::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseTip::show(showCompleteEvent, hideCompleteEvent, data);
    if (auto* type = data.as<UpdateApkType>()) UpdateUI(*type);
}
void UpdateApkTip::UpdateUI(UpdateApkType type) {
    // One part goes on and the other off, so a tip that is shown again with another type does not
    // keep the old part. A part that was not assigned is skipped.
    if (seasonContent) seasonContent->setActive(type == UpdateApkType::Season);
    if (normalContent) normalContent->setActive(type == UpdateApkType::Normal);
}
void UpdateApkTip::OnClick(SceneObject* pressed) {
    // This button does not close the tip; the two names below do.
    if (pressed->name == "BtnUpdate") VornSdk::GetApp(VornSdk::GetConfig(VornSdk::CONFIG_KEY_PACKAGE_NAME));
    if (pressed->name == "BtnLater" || pressed->name == "CloseBtn") onBack();
}

// Spare: nothing in the game calls these.

using PriceType = ConfigEnums::PriceType;

void FBFollowTip::describe(Describe& d) { describeTip<FBFollowTip>(d); }

void NeedCarTip::describe(Describe& d) {
    describeTip<NeedCarTip>(d);
    d.field("carNameTxt", &NeedCarTip::carNameTxt);
}

void NeedCarTip::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseTip::show(showCompleteEvent, hideCompleteEvent, data);
    if (auto* carName = data.as<std::string>()) UpdateUI(*carName);
}

void NeedCarTip::UpdateUI(const std::string& carName) {
    if (carNameTxt) carNameTxt->text = XGameConfigs::carShowName(carName);
}

void NeedCarTip::OnClick(SceneObject* pressed) {
    if (pressed->name == "CloseBtn") onBack();
}

void NoMoneyTip::describe(Describe& d) {
    describeTip<NoMoneyTip>(d);
    d.field("diamondLow", &NoMoneyTip::diamondLow)
        .field("coinsLow", &NoMoneyTip::coinsLow)
        .field("diamondNumTxt", &NoMoneyTip::diamondNumTxt)
        .field("coinsTxt", &NoMoneyTip::coinsTxt);
}

void NoMoneyTip::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseTip::show(showCompleteEvent, hideCompleteEvent, data);
    // Without a price type in the data the one from the last showing stays, which is Gold at
    // first.
    noMoneyType = data.valueOr(noMoneyType);
    const bool videos = VornSdk::OffersRewardAds(); // the way out that the tip offers
    parts::show(object(), "Frame/VideoBtn", videos);
    if (auto* text = object()->get<Text>("Frame/Text")) text->setTerm(videos ? "NoMoney_Text" : "NoMoney_Plain");
    // Without videos both flags are false, so neither the gold nor the diamond part shows and the
    // plain text stands alone. With videos just the part of the missing currency shows, and only
    // its amount is written.
    const bool isGold = videos && noMoneyType == PriceType::Gold, isDiamond = videos && noMoneyType == PriceType::Diamond;
    if (diamondLow) diamondLow->setActive(isDiamond);
    if (coinsTxt) coinsTxt->object()->setActive(isGold);
    if (isGold && coinsTxt) coinsTxt->text = amount(XGlobal::nomoney_gold_video_config);
    if (isDiamond && diamondNumTxt) diamondNumTxt->text = amount(XGlobal::nomoney_diamond_video_config);
}

void NoMoneyTip::OnClick(SceneObject* pressed) {
    if (pressed->name == "VideoBtn")
        XGlobal::watchVideoForMoney(noMoneyType, [self = Ref<NoMoneyTip>(this)] {
            if (self) self->onBack();
        });
    if (pressed->name == "BtnClose") onBack();
}
