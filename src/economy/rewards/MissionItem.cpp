/*
 * Shows one mission as a row, pays its reward and leads to the place where it can be done.
 * updateState is the centre: it reads the mission's state from Missions and sets the texts, bar
 * and buttons from it, and a claim runs it again to show the result. placeFor decides where a
 * mission leads and serves twice, for showing the button and for following it, so both agree on
 * the target. The row keeps completed and rewardGetted for MissionDlg, which looks through them
 * for the next control to offer.
 */
#include "economy/rewards/MissionItem.h"

#include <algorithm>
#include <optional>

#include "core/AudioPlayer.h"
#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/MissionTypes.h"
#include "core/XGlobal.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/Tools.h"
#include "economy/Missions.h"
#include "economy/rewards/GoodsFlight.h"
#include "economy/rewards/MissionDlg.h"
#include "engine/Describe.h"
#include "engine/Maths.h"
#include "engine/Names.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Resources.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "ui/LanguageTerm.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(MissionItem);

using Mission = XGameConfigs::MissionType;
using ContentType = MissionTypes::ContentType;

namespace {

// Several missions share a picture, and a type that isn't listed gets the flag.
const char* iconOf(Mission type) {
    switch (type) {
    case Mission::Rank1st:
    case Mission::WinEvent:
        return "trophy";
    case Mission::DriftDistance:
        return "road";
    case Mission::FlyTime:
        return "plane";
    case Mission::SafeDrive:
        return "shield";
    case Mission::TotalKnockDownCar:
    case Mission::OneLevelKnockDown3Car:
    case Mission::OneLevelKnockDownCar:
        return "bomb";
    case Mission::CollectNitro:
        return "fire";
    case Mission::PerfectNitro:
        return "rocket";
    case Mission::RewriteRecord:
    case Mission::Timer:
        return "clock-o";
    case Mission::UpgradeCar:
    case Mission::FullLevelCar:
        return "line-chart";
    case Mission::PaintCar:
        return "paint-brush";
    case Mission::RefitCar:
        return "cogs";
    case Mission::MaintenanceCar:
        return "wrench";
    case Mission::SRangeCar:
    case Mission::ARangeCar:
    case Mission::BRangeCar:
    case Mission::CRangeCar:
    case Mission::DRangeCar:
    case Mission::TotalCar:
        return "car";
    case Mission::TotalStar:
    case Mission::PerfectLevel1:
    case Mission::PerfectLevel2:
    case Mission::PerfectLevel3:
    case Mission::PerfectLevel4:
    case Mission::PerfectLevel5:
        return "star";
    case Mission::Login:
    case Mission::CollectLoginReward:
        return "calendar-check-o";
    case Mission::WatchRewardAd:
        return "play-circle";
    case Mission::PurchaseInShop:
        return "shopping-cart";
    default:
        return "flag-checkered";
    }
}

struct Place {
    UIType kind = UIType::None; // None: the garage itself
    std::string name;
};
// Takes any enum that nameOf can name, so screens, pop-ups and tips end up as the same pair of
// kind and name.
template <typename Name> Place placeOf(UIType kind, Name name) { return {kind, std::string(nameOf(name))}; }

// The data may be absent; the test for it has to come before the other two.
bool ladderRuns() {
    const auto& ladder = EventState::activityMatchData;
    return ladder && ladder->enable && ladder->CheckActivityTimeIsLegal();
}

// Where a mission is played.
Place placeFor(Mission type) {
    switch (type) {
    case Mission::TotalMatch:
    case Mission::Classic:
    case Mission::Vs:
    case Mission::Elimination:
    case Mission::Timer:
    case Mission::TestDrive:
    case Mission::DriftDistance:
    case Mission::Rank1st:
    case Mission::TotalKnockDownCar:
    case Mission::OneLevelKnockDown3Car:
    case Mission::CollectNitro:
    case Mission::PerfectNitro:
    case Mission::TotalCareer:
    case Mission::OneLevelKnockDownCar:
        return placeOf(UIType::Screen, UIScreen::SelectMatch);
    case Mission::UpgradeCar:
        return placeOf(UIType::Popup, UIPopup::Upgrade);
    case Mission::PaintCar:
    case Mission::RefitCar:
        return placeOf(UIType::Popup, UIPopup::ModShop);
    case Mission::WatchRewardAd:
        return placeOf(UIType::Tip, UITip::VideoMainChest);
    case Mission::TotalEvent:
    case Mission::WinEvent:
    case Mission::EventScore: {
        const auto* season = XGameConfigs::season();
        // An event runs when it is enabled, has time left and began before the server's time.
        // Otherwise the player is led to the choice of events.
        const bool runs = season && season->eventInfo.enable && season->eventInfo.getLeftTime() > 0 &&
                          Tools::convertDateTimeToSecond(season->eventInfo.startTime) < LocalDB::serverTime;
        return placeOf(UIType::Screen, runs ? UIScreen::EventBattle : UIScreen::EventSelect);
    }
    case Mission::PurchaseInShop:
        return placeOf(UIType::Popup, UIPopup::Shop);
    case Mission::RaceInActivityLevel:
        return placeOf(UIType::Screen, ladderRuns() ? UIScreen::ActivityMatch : UIScreen::EventSelect);
    case Mission::CollectLoginReward:
        return placeOf(UIType::Popup, UIPopup::LoginReward);
    // The default Place has kind None: onGoto then closes the missions and opens nothing.
    default:
        return {};
    }
}

std::shared_ptr<Sprite> spriteOf(const Goods::NewGoodsData& good) {
    // Activity points have a picture of their own here; other goods take theirs from UiState.
    if (good.newGoodsType == Goods::NewGoodsType::HotPoint) return Resources::load<Sprite>("Sprites/hotPoint");
    return UiState::getGoodSprite(good);
}

// A lesson has to come first, or the window isn't there.
bool isHeldBack(Mission type) {
    if (!Missions::canBeDone(type) || (type == Mission::RaceInActivityLevel && !XGlobal::activityMatchData)) return true;
    const Place place = placeFor(type);
    const UIManager* windows = UIManager::Instance();
    // A mission of the garage needs no window. For the others the window has to be found, and
    // without a UIManager they count as held back.
    return place.kind != UIType::None && !(windows && windows->GetUI(place.name));
}

} // namespace

void MissionItem::describe(Describe& d) {
    d.handler("onGetReward", &MissionItem::onGetReward).handler("onGoto", &MissionItem::onGoto);
}

void MissionItem::updateState(int id, int index, ContentType tp) {
    itemId = id;
    itemIndex = index;
    type = tp;
    const auto state = Missions::missionState(tp, id);
    // A row without a mission is hidden and left at that, since everything below reads from the
    // mission.
    object()->setActive(state.mission);
    if (!state.mission) return;
    const XGameConfigs::MissionSet& mission = *state.mission;
    completed = state.completed;
    rewardGetted = state.rewardGetted;

    if (auto* icon = object()->get<Icon>("Icon")) icon->icon = iconOf(mission.type);
    if (auto* text = object()->get<Text>("Text")) {
        const LanguageTerm term = tp == ContentType::Achieve ? LanguageTerm::成就描述 : LanguageTerm::每日任务描述;
        // The terms are numbered from 1 and the ids from 0, so id 0 takes the term that ends in 1.
        text->setTerm(std::string(nameOf(term)) + std::to_string(id + 1));
        if (tp == ContentType::Achieve) text->setParameter("VALUE", std::to_string(mission.completeNum));
    }
    // Progress can run past the goal: 7 of 5 is shown as 5 / 5, and the bar stops at full.
    const int shown = std::min(state.progress, mission.completeNum);
    parts::write(object(), "Count", std::to_string(shown) + " / " + std::to_string(mission.completeNum));
    if (auto* fill = object()->get<Image>("Bar/Fill"))
        fill->fillAmount = static_cast<float>(shown) / static_cast<float>(std::max(1, mission.completeNum));
    if (auto* reward = object()->get<Image>("Reward/Icon")) reward->sprite = spriteOf(mission.newGoods);
    parts::write(object(), "Reward/Text", UiState::getNewGoodsDescription(mission.newGoods));

    // A claimed row keeps its text and icon and shows "Received" in place of these three.
    for (const char* part : {"Bar", "Count", "Reward"}) parts::show(object(), part, !rewardGetted);
    parts::show(object(), "Received", rewardGetted);
    parts::show(object(), "ClaimBtn", completed && !rewardGetted);
    // Never together with the claim button: that one needs a completed mission, this one an
    // unfinished one.
    parts::show(object(), "GotoBtn", tp != ContentType::Achieve && !completed && !rewardGetted && !isHeldBack(mission.type));
}

void MissionItem::onGetReward() {
    // The rows move by themselves at that time, and a claim would act on a row in motion.
    if (MissionDlg::autoScrolling) return;
    const auto state = Missions::missionState(type, itemId);
    // A refused claim ends here, before icons, sound or marks. Missions decides, not the row's own
    // flags, which may be older.
    if (!Missions::claimMissionReward(type, itemId)) return;
    // Comes before updateState, which hides "Reward", the part that the icons start from.
    flyToCounter(state.mission->newGoods, object()->child("Reward/Icon"));
    AudioPlayer::play("Item_get");
    updateState(itemId, itemIndex, type);
    // The mark drops in like a stamp: from 2.2 times its size it shrinks a little below 1 and
    // springs back. updateState has just made it visible.
    if (SceneObject* mark = object()->child("Received")) {
        mark->setLocalScale(Vec3(2.2f));
        tween::scale(mark, Vec3(1), 0.35f).ease(Ease::OutBack).unscaled();
    }
    // This row's button has gone, so the main control passes to the next reward that waits.
    if (auto* dialog = object()->getInParents<MissionDlg>()) dialog->nameWaiting();
}

void MissionItem::onGoto() {
    const auto state = Missions::missionState(type, itemId);
    UIManager* windows = UIManager::Instance();
    // The button isn't shown for achievements, and the handler refuses them as well.
    if (type == ContentType::Achieve || !state.mission || !windows) return;
    const Place place = placeFor(state.mission->type);
    // The missions close first, so that the window of the place opens in their stead and not over
    // them.
    windows->HideUI(UIPopup::Mission);
    if (place.kind != UIType::None) windows->ShowUI(place.kind, place.name);
}
