/*
 * Shows how the race ended and leads the player out of it. show books the result, fills in the
 * place, the bests and the rows, and picks the buttons; frame then refills the rows from the
 * scene's ranked cars for as long as the window is shown. Two flags guard the way out: usable_
 * holds the back key off for the first 0.6 s, and hiding stops a second press of BtnNext. That
 * button leads to the garage after the tutorial and otherwise closes the window, with the rating
 * window to follow.
 */
#include "race/RaceOverDlg.h"

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/config/XGameConfigs.h"
#include "core/services/VornSdk.h"
#include "engine/Describe.h"
#include "engine/Task.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "online/OnlineState.h"
#include "race/GameUI.h"
#include "race/RacePlace.h"
#include "race/RaceResult.h"
#include "race/RaceScene.h"
#include "race/RaceTime.h"
#include "ui/LanguageTerm.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(RaceOverDlg);

void RaceOverDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("bestRankTxt", &RaceOverDlg::bestRankTxt)
        .field("bestTimeTxt", &RaceOverDlg::bestTimeTxt)
        .field("rankTxt", &RaceOverDlg::rankTxt)
        .field("rankList", &RaceOverDlg::rankList)
        .field("isMeColor", &RaceOverDlg::isMeColor)
        .field("othersColor", &RaceOverDlg::othersColor)
        .field("drivingColor", &RaceOverDlg::drivingColor)
        .handler("onClick", &RaceOverDlg::onClick);
}

static constexpr float kRowHeight = 50; // with the gap below it
// Decides between BtnBack and BtnNext for showButtons and wayOn alike, so that the back key
// presses the button that is on show.
static bool isActivity() { return PlayState::gameType == PlayState::GameType::Activity && !PlayState::eventRacing; }

void RaceOverDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    hiding = usable_ = false;
    const auto result = RaceScene::playerResult();
    if (!result) return;
    // Comes before showBests reads the stored bests, which thereby take in this race. The New mark
    // does not suffer: newRecord was settled when the result was made.
    result->book();
    const int rank = result->deeds.place;
    if (rankTxt && rank >= 1 && rank <= 6) rankTxt->text = placeText(rank);
    showBests(*result);
    const std::size_t rows = rankList.size();
    showRows();
    // showRows has dropped the rows without a car by now: six rows and four cars make the frame 2
    // * 50 lower.
    if (auto* frame = object()->get<RectTransform>("Frame")) // no empty room below few cars
        frame->setHeight(frame->height() - static_cast<float>(rows - rankList.size()) * kRowHeight);
    showButtons(result->win);
    after(0.6f, &RaceOverDlg::allowBack); // the player may still press the keys of the race
}

void RaceOverDlg::allowBack() { usable_ = true; }
SceneObject* RaceOverDlg::wayOn() const { return object()->descendant(isActivity() ? "BtnBack" : "BtnNext"); }

bool RaceOverDlg::CanBack() {
    if (SceneObject* button = usable_ ? wayOn() : nullptr) onClick(button);
    return false;
}

void RaceOverDlg::showBests(const RaceResult& result) {
    if (bestTimeTxt) {
        if (SceneObject* mark = bestTimeTxt->object()->child("New")) mark->setActive(result.newRecord);
        bestTimeTxt->object()->setActive(result.career);
        // The tutorial books no bests, so the race's own time is shown in their stead, and further
        // down the place 1.
        bestTimeTxt->text = translate(LanguageTerm::最好时间) + "  " +
                            raceTimeText(result.tutorial ? result.deeds.time
                                                         : LocalDB::getLevelBestTime(PlayState::curBigLv, PlayState::curSubLv));
    }
    if (bestRankTxt) {
        bestRankTxt->object()->setActive(result.career);
        bestRankTxt->text =
            translate(LanguageTerm::最好排名) + "  " +
            std::to_string(result.tutorial ? 1 : LocalDB::getLevelBestRank(PlayState::curBigLv, PlayState::curSubLv));
    }
}

// The order of those who still drive may change.
void RaceOverDlg::fillRow(SceneObject* row, const XCarController& car) {
    const bool isMe = &car == RaceScene::instance->playerCarEngine;
    if (SceneObject* mark = row->child("Select")) mark->setActive(isMe);
    auto write = [this, row, isMe](const char* name, const std::string& text) {
        auto* label = row->get<Text>(name);
        if (!label) return;
        if (!text.empty()) label->text = text;
        label->bold = isMe;
        label->color = isMe ? isMeColor : othersColor;
    };
    write("Lab-Player", isMe ? OnlineState::getPlayerName() : car.playerName);
    write("Lab-Car", XGameConfigs::carShowName(car.carName));
    write("Lab-Time", raceTimeText(car.totalRunTime));
    // Has to follow write, which gives the label the common colour of the others.
    if (auto* time = row->get<Text>("Lab-Time"); time && !isMe && car.isRacing()) time->color = drivingColor;
    // Sets weight and colour alone: write keeps the label's text when it is given none.
    write("Lab-Rank", "");
}

void RaceOverDlg::showRows() {
    const auto& cars = RaceScene::instance->rankedCars;
    // From the end, because erasing a row shifts those behind it, and row i must stay paired with
    // the car at place i.
    for (std::size_t i = rankList.size(); i-- > 0;) {
        SceneObject* row = rankList[i];
        if (!row) continue;
        row->setActive(i < cars.size());
        if (i < cars.size())
            fillRow(row, *cars[i]);
        else
            rankList.erase(rankList.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

void RaceOverDlg::frame() {
    if (isShow && RaceScene::instance) showRows();
}

void RaceOverDlg::showButtons(bool win) {
    auto show = [this](const char* name, bool state) {
        if (SceneObject* part = object()->descendant(name)) part->setActive(state);
    };
    const bool activity = isActivity();
    show("Complete", activity);
    show("BtnReplay", false);
    show("BtnNext", !activity);
    show("BtnBack", activity);
    if (!activity) return;
    show("Win_text", win);
    show("Lose_text", !win);
}

void RaceOverDlg::onClick(SceneObject* pressed) {
    if (pressed->name == "BtnShare") return VornSdk::Share();
    if (pressed->name == "BtnBack") {
        if (GameUI::instance) GameUI::instance->gameSettle("ActivityMatch", false);
        return;
    }
    if (pressed->name != "BtnNext" || hiding) return;
    hiding = true;
    // hiding stays set on this way out, so further presses do nothing until the window is shown
    // again.
    if (const auto result = RaceScene::playerResult(); result && result->tutorial)
        return MsgFacade::sendMsg(MsgType::BackToGarage);
    // Set before hide, so that it is in place when close reaches BasePopupUI::hide.
    setHideEvent([] { MsgFacade::sendMsg(MsgType::ShowRatingDlg); });
    hide({});
}

void RaceOverDlg::hide(const Action& hideCompleteEvent) {
    if (auto* animator = object()->get<Animator>()) animator->play("RaceOverOut");
    run(close(hideCompleteEvent));
}

// The action is taken by value: onClick passes a temporary, which is gone by the time the wait
// ends.
Task RaceOverDlg::close(Action hideCompleteEvent) {
    co_await seconds(0.5f);
    hiding = false;
    BasePopupUI::hide(hideCompleteEvent);
}
