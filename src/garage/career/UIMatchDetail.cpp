/*
 * Fills the page of the chosen career race and keeps its list of cars, its current car and its
 * race button in step. show picks a permitted car, then Init writes the race's facts and
 * refreshState builds the cards and selects one. Selecting runs in a circle: SelectItem tells the
 * cards, the selected card makes its car current and calls back UpdateRaceBtnState, which judges
 * that car. The race comes from PlayState and RaceState, and the strengths worked out here are
 * left in RaceState for others to read. Code that changes the car or the list should go through
 * this chain, or button and cards disagree.
 */
#include "garage/career/UIMatchDetail.h"
#include "core/Action.h"
#include "core/GameSounds.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/services/Analytics.h"
#include "engine/Maths.h"
#include "garage/GarageState.h"
#include "race/RaceState.h"
#include "ui/LanguageTerm.h"
#include "ui/UiState.h"

#include <algorithm>

#include <fmt/format.h>

#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/XUser.h"
#include "core/config/XGamePrefabs.h"
#include "core/helpers/Amount.h"
#include "economy/RewardTimers.h"
#include "engine/Describe.h"
#include "engine/Text.h"
#include "engine/ui/Ui.h"
#include "garage/career/RaceLooks.h"
#include "garage/showroom/CarRenderHelper.h"
#include "garage/windows/TopBar.h"
#include "race/RaceResult.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(UIMatchDetail);

using Strength = PlayState::AiType;

void UIMatchDetail::describe(Describe& d) {
    using U = UIMatchDetail;
    BaseUI::describe(d);
    d.field("fieldName", &U::fieldName)
        .field("modeInfo", &U::modeInfo)
        .field("bestTime", &U::bestTime)
        .field("limitCarInfo", &U::limitCarInfo)
        .field("minMap", &U::minMap)
        .field("matchType", &U::matchType)
        .field("matchSceneTypeImg", &U::matchSceneTypeImg)
        .field("starInfo", &U::starInfo)
        .field("spRecoveryParent", &U::spRecoveryParent)
        .field("raceBtn", &U::raceBtn)
        .field("carList", &U::carList)
        .field("carItemParent", &U::carItemParent)
        .field("raceBtn_green", &U::raceBtn_green)
        .field("raceBtn_yellow", &U::raceBtn_yellow)
        .field("raceBtn_red", &U::raceBtn_red)
        .field("btnPlayTxtObj", &U::btnPlayTxtObj)
        .field("btnGotoTxtObj", &U::btnGotoTxtObj)
        .field("btnUnlockTxtObj", &U::btnUnlockTxtObj)
        .field("btnMaintainTxtObj", &U::btnMaintainTxtObj)
        .field("btnMaintainingTxtObj", &U::btnMaintainingTxtObj)
        .field("btnDailyTxtObj", &U::btnDailyTxtObj)
        .handler("onClick", &U::onClick);
}

// --- coming and going

void UIMatchDetail::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    // Before Init, so that the list is built and judged with a car that may race here, if the
    // player has one.
    chooseOwnCar();
    Init();
    MsgFacade::registorMediator(this);
    if (AudioPlayer* player = AudioPlayer::Instance()) player->playMusic(std::string(nameOf(GameSounds::GarageMusic::xuanguan)));
}
void UIMatchDetail::hide(const Action& hideCompleteEvent) {
    BaseUI::hide(hideCompleteEvent);
    // Balances the registration in show. destroyed removes it too, for a page that goes away
    // without being hidden.
    MsgFacade::removeMediator(this);
}
void UIMatchDetail::Occupied(const std::string& name) {
    BaseUI::Occupied(name);
    // Hides the content but leaves the page's own object active.
    parts::show(object()->child(0), false);
}
void UIMatchDetail::ReleaseOccupied() {
    BaseUI::ReleaseOccupied();
    parts::show(object()->child(0), true);
    // The window that lay on top may have changed the current car, its upgrades or its repair, so
    // everything is read afresh.
    Init();
}
void UIMatchDetail::handleMsg(MsgType msgId, const MsgBody&, const Action&, const Action&) {
    // A finished download can change which cars have their models. The race's own texts stay as
    // they are, so cards and button are enough.
    if (msgId == MsgType::PreDownloadComplete || msgId == MsgType::CarRangeABDownloadComplete) refreshState();
}

void UIMatchDetail::onClick(SceneObject* pressed) {
    if (pressed->name != "RaceBtn") return;
    // The mode has to be set before RaceNow goes out, since whoever receives the message may read
    // it. The same message is sent whatever caption the button carries.
    PlayState::gameType = PlayState::GameType::Normal;
    PlayState::eventRacing = false;
    MsgFacade::sendMsg(MsgType::RaceNow);
    static constexpr std::pair<const char*, const char*> firstRaces[] = {{"FirstLevelStart", "tutorial_first_level_1_start"},
                                                                         {"Level2Start", "tutorial_first_level_2_start"},
                                                                         {"Level3Start", "tutorial_first_level_3_start"},
                                                                         {"first_level_4_start", "first_level_4_start"}};
    // curlv counts from 0, so 0 to 3 are the first four races and index the table directly. The
    // check also keeps -1 and later races out of it.
    if (PlayState::curlv >= 0 && PlayState::curlv < 4) {
        const auto& [tag, event] = firstRaces[PlayState::curlv];
        AnalyticsState::TrackGuideOnce(tag, event);
    }
}

// --- the race

void UIMatchDetail::Init() {
    const int chapter = PlayState::curBigLv, race = PlayState::curSubLv;
    const XGameConfigs::Match* chosen = match();
    if (!chosen) return;
    if (TopBar* bar = TopBar::instance) bar->SetTopBarKeyState(false);
    // Needed before refreshState, because the cards ask needPerformance() for this value to colour
    // themselves and to show their labels.
    RaceState::curMatchNeedPerformance = static_cast<float>(RaceState::getMatchPerformance(chapter, race));
    parts::write(bestTime, raceLooks::bestTime(chapter, race));
    if (fieldName) fieldName->setTerm(UiState::getSceneNameKey(*chosen));
    raceLooks::showCarRule(limitCarInfo, chapter, race);
    if (modeInfo) modeInfo->setTerm(chosen->kind().rulesTerm);
    if (matchType) matchType->setTerm(chosen->kind().nameTerm);
    raceLooks::showMap(minMap, *chosen);
    raceLooks::showTrack(matchSceneTypeImg, *chosen, false);
    fillGoals(*chosen);
    parts::show(spRecoveryParent, RewardTimers::SP > 7);
    refreshState();
}

// What each place pays now: also for the stars of the places below it.
void UIMatchDetail::fillGoals(const XGameConfigs::Match& chosen) {
    // won is the number of stars already earned in this race, and a row is open while it stands
    // for more. With won = 1, the rows for 3 and 2 stars show coins and the row for 1 star shows
    // its tick.
    const int number = RaceState::careerRaceNumber(), won = LocalDB::getSubLevelStar(PlayState::curBigLv, PlayState::curSubLv);
    const bool duel = chosen.kind().duel;
    for (int place = 1; SceneObject * row : starInfo) {
        // Rows 1, 2, 3 stand for 3, 2, 1 stars, and 4 - star further down turns that back into the
        // place. The count moves on before the row can be skipped, so a missing row does not shift
        // those after it.
        const int star = 4 - place++;
        // A duel has a winner and a loser, so just the row for first place is kept.
        parts::show(row, !duel || star == 3);
        if (!row || !row->activeSelf()) continue;
        const bool open = won < star;
        if (auto* text = row->get<Text>("Text")) {
            text->text = text::replace(translate(LanguageTerm::完成比赛名次), "{tmp}", UiState::getStarRankDetail(4 - star));
            text->color = *UiTheme::color(open ? "text" : "faint");
        }
        parts::show(row, "Get", !open);
        parts::show(row, "Coins", open);
        parts::write(row, "Coins/Num", amount(RaceResult::getCareerReward(number, won, star)));
        // Experience is shown in the first row alone, and just while its third star is still to be
        // won.
        parts::show(row, "ExpBg", open && star == 3);
        parts::write(row, "ExpBg/EXPNum", "+" + amount(GarageState::getMatchExp(PlayState::curBigLv, PlayState::curSubLv)));
    }
}

// --- cars

void UIMatchDetail::refreshState() {
    // The list first: the current car is looked up in it, and its position there is also the index
    // of its card.
    InitCanUsetCars();
    InitCurrentCar();
}

// Cards are reused. New ones are cloned until there is one for each car; when the list shrinks,
// the surplus cards are hidden and wait for a longer list. Card i stands for car i, and
// UpdateState fetches its car through GetCarCfg(i), so canUseCars must be filled before the loop.
void UIMatchDetail::InitCanUsetCars() {
    canUseCars = GarageState::getCanUseCars(match(), false, false, false);
    const SceneObject* original = XGamePrefabs::instance ? XGamePrefabs::instance->uiMatchDetailCarItem.get() : nullptr;
    // Without the prefab or the parent no card is added, which is why other code checks the number
    // of cards apart from the number of cars.
    while (original && carItemParent && carItemList.size() < canUseCars.size())
        carItemList.emplace_back(clone(original, carItemParent)->get<UIMatchDetailCarItem>());
    for (std::size_t i = 0; i < carItemList.size(); ++i) {
        const bool used = i < canUseCars.size();
        carItemList[i]->UpdateState(used, used ? CarCatalogue::getCarIdxByName(canUseCars[i]->name, 0) : 0, static_cast<int>(i),
                                    this, true);
    }
}

// Null for an index outside the list; a card answers that by hiding itself.
const XGameConfigs::Car* UIMatchDetail::GetCarCfg(int itemIdx) const {
    return itemIdx >= 0 && itemIdx < static_cast<int>(canUseCars.size()) ? canUseCars[static_cast<std::size_t>(itemIdx)]
                                                                         : nullptr;
}

// Somebody who comes with a car that may not race here gets his own strongest one that may.
void UIMatchDetail::chooseOwnCar() {
    const XGameConfigs::Match* chosen = match();
    // A race that lends its car needs no car of the player's, so his choice is left alone.
    if (!chosen || chosen->kind().lendsCar) return;
    int best = -1;
    float strength = 0;
    for (const XGameConfigs::Car* car : GarageState::getCanUseCars(chosen, false, true, true)) {
        const int carIdx = CarCatalogue::getCarIdx(*car);
        // The current car is permitted, so it stays, even if a stronger one is in the list.
        if (carIdx == LocalDB::curCarIdx) return;
        XUser::CarData& data = XUser::instance->GetCarData(carIdx);
        // Brings the figures up to date before the strength is taken from them.
        data.updateCarProperty();
        // The test for best < 0 accepts the first car even at strength 0, and the strict
        // comparison keeps the earlier of two equals: 40, 55, 55 picks the second.
        if (const float its = data.Performance(); best < 0 || its > strength) {
            best = carIdx;
            strength = its;
        }
    }
    // If no car qualifies, the current one stays and InitCurrentCar has to cope with it.
    if (best >= 0) GarageState::lendCar(best);
}

void UIMatchDetail::InitCurrentCar() {
    // No card can be selected here, so nothing would call back for the button; it is updated
    // directly.
    if (canUseCars.empty()) return UpdateRaceBtnState(false);
    // Asks for the current car's name at each call, so the same search can be repeated after
    // chooseOwnCar.
    auto find = [&] { return std::ranges::find(canUseCars, GarageState::getCurCarName(), &XGameConfigs::Car::name); };
    auto current = find();
    if (current == canUseCars.end()) chooseOwnCar(), current = find(); // back from a window that showed another one
    // Still not in the list, for instance because the race lends its car and chooseOwnCar did
    // nothing. The last car is taken then; stepping back from the end is valid because an empty
    // list has already returned.
    if (current == canUseCars.end()) {
        --current;
        const int carIdx = CarCatalogue::getCarIdxByName((*current)->name, 0);
        GarageState::lendCar(carIdx);
    }
    // This also updates the race button, through the selected card.
    SelectItem(static_cast<int>(current - canUseCars.begin()));
    after(0.02f, &UIMatchDetail::scrollToCurrentCar); // new cards have no places yet
}

// As little as needed to see its neighbours too.
void UIMatchDetail::scrollToCurrentCar() {
    // Searched again because this runs a moment later, when the list or the current car may have
    // changed.
    const auto current = std::ranges::find(canUseCars, GarageState::getCurCarName(), &XGameConfigs::Car::name);
    if (!carList || current == canUseCars.end()) return;
    const int idx = static_cast<int>(current - canUseCars.begin()), last = static_cast<int>(canUseCars.size()) - 1;
    // Bringing the cards two places to either side into view shows the current one between them.
    // The clamp handles the ends: of 10 cars, the first scrolls to cards 2 and 0, the last to 9
    // and 7.
    for (const int neighbour : {idx + 2, idx - 2})
        if (const auto cell = static_cast<std::size_t>(std::clamp(neighbour, 0, last)); cell < carItemList.size())
            carList->scrollTo(*carItemList[cell]->object()->get<RectTransform>());
}

// All cards are told, so the old frame goes as the new one comes. The loop must not be cut short
// at the match, or later cards would keep their frames.
void UIMatchDetail::SelectItem(int idx) {
    for (int i = 0; UIMatchDetailCarItem * cell : carItemList) cell->UpdateSelectState(i++ == idx);
}

// --- the race button

static bool isTestDrive() {
    const XGameConfigs::Match* match = RaceState::careerMatch();
    return match && match->kind().lendsCar;
}

// Works on LocalDB's current car, so it has to run again after a change of car or of its upgrades.
void UIMatchDetail::judgeCurrentCar() {
    const int car = LocalDB::curCarIdx;
    XUser::CarData& data = XUser::instance->GetCarData(car);
    data.updateCarProperty();
    RaceState::curMatchNeedPerformance =
        static_cast<float>(RaceState::getMatchPerformance(PlayState::curBigLv, PlayState::curSubLv));
    RaceState::curCarPerformance = data.Performance();
    RaceState::curCarMaxPerformance = CarCatalogue::CalcCarMaxPerformance(car);
    const float need = RaceState::curMatchNeedPerformance, has = RaceState::curCarPerformance;
    // With a need of 60, a car of 60 or more meets Fool, one from 50 to just under 60 Normal, and
    // a weaker one Crazy. A test drive and a pending upgrade guide get Fool at any strength.
    if (isTestDrive() || has >= need || LocalDB::upgradeGuideState)
        PlayState::curMatchAiType = Strength::Fool;
    else
        PlayState::curMatchAiType = need <= has + 10 ? Strength::Normal : Strength::Crazy;
}

// Combines ownership, repair, download and price into the button's look. canUnlockState comes from
// the selected card, whose green arrow says that the car can be bought.
void UIMatchDetail::UpdateRaceBtnState(bool canUnlockState) {
    // First, because the colours below use the strengths it leaves in RaceState.
    judgeCurrentCar();
    const int carIdx = LocalDB::curCarIdx;
    const XGameConfigs::Car& car = XGameConfigs::instance->cars.at(static_cast<std::size_t>(carIdx));
    const bool test = isTestDrive();
    const bool worn = GarageState::CheckCarMustMaintain(carIdx);
    const bool started = LocalDB::getCarStartMaintainTime(car.name) > 0;
    // Once a repair has begun, its completion alone decides; wear counts just before that. A worn
    // car whose repair is complete is therefore free to race.
    const bool blocked = started ? !GarageState::isCarMaintainComplete(carIdx) : worn;
    const bool owned = GarageState::mayRace(carIdx);
    const bool needDownload = car.standard.empty() || car.lowpoly.empty();
    const bool daily = car.unlockPrice.priceType == XGameConfigs::PriceType::DailyGift;
    // The lock on the button is the exact opposite of this. Owning the car is not required on a
    // test drive, but its models and its repair are.
    const bool ready = !needDownload && !blocked && (owned || test);

    // Green, yellow or red by strength, whatever the tutorial makes of the opponents.
    const float need = RaceState::curMatchNeedPerformance, has = RaceState::curCarPerformance;
    const bool strong = test || has >= need, close = need <= has + 10;
    // On a test drive the need is passed as the car's strength too, so the comparison comes out as
    // good. With no car to choose from, the number is faint.
    const Color color =
        !test && canUseCars.empty() ? *UiTheme::color("faint") : raceLooks::strengthColor(test ? need : has, need);
    // An empty text recolours the label and keeps its words, as for the caption beside the number.
    auto paint = [&](const char* path, const std::string& text) {
        auto* label = object()->get<Text>(path);
        if (!label) return;
        if (!text.empty()) label->text = text;
        label->color = color;
    };
    paint("DetailDlg/RaceBtn/Rank/Num", fmt::format("{}", need));
    paint("DetailDlg/RaceBtn/Rank/Text", "");
    if (auto* picture = object()->get<Shape>("DetailDlg/RaceBtn"))
        picture->shape = strong ? raceBtn_green : close ? raceBtn_yellow : raceBtn_red;

    using parts::show;
    show(object()->child("DetailDlg/RaceBtn/Rank"), !canUseCars.empty());
    show(raceBtn ? raceBtn->child("Lock") : nullptr, !ready);
    show(btnPlayTxtObj, ready);
    // A missing download leads here before any question of price. For a car that is not owned, is
    // no daily gift and is not being test driven, canUnlockState decides between this caption and
    // the one for unlocking.
    show(btnGotoTxtObj, needDownload || (!owned && !canUnlockState && !test && !daily));
    show(btnUnlockTxtObj, !owned && !needDownload && canUnlockState && !test && !daily);
    show(btnMaintainTxtObj, owned && !needDownload && worn && !started);
    show(btnMaintainingTxtObj, owned && !needDownload && started);
    show(btnDailyTxtObj, !owned && !needDownload && daily);
}

// Spare: nothing in the game calls these.

Task UIMatchDetail::RenderCar() {
    // The smaller of the two counts skips spare hidden cards. Both are read again after each wait,
    // so a list that shrinks in between is not overrun.
    for (std::size_t i = 0; i < std::min(canUseCars.size(), carItemList.size()); ++i) {
        const UIMatchDetailCarItem* cell = carItemList[i];
        if (auto* picture = cell ? cell->object()->getInChildren<CarRenderHelper>() : nullptr)
            picture->renderPlayersCar(cell->curCarIdx);
        // Spreads the drawing over several frames instead of doing all cars in one.
        co_await nextFrame();
    }
}
