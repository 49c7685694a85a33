/*
 * Measures the current car against the chosen race and makes the race button show the outcome.
 * UpdateRaceBtnState() first lets judgeCurrentCar() refresh the figures in XGlobal, then reads
 * them back for the colours and combines them with ownership, wear and download state for the
 * labels. canUseCars has to be filled beforehand, as an empty list dims the texts and hides the
 * rank.
 */
#include "race/UIMatchDetail.h"

#include <fmt/format.h>

#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/XUser.h"
#include "engine/Describe.h"
#include "engine/UiGraphics.h"
#include "engine/UiTheme.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(UIMatchDetail);

using Strength = XGlobal::AiType;

void UIMatchDetail::describe(Describe& d) {
    using U = UIMatchDetail;
    BaseUI::describe(d);
    d.field("raceBtn", &U::raceBtn)
        .field("raceBtn_green", &U::raceBtn_green)
        .field("raceBtn_yellow", &U::raceBtn_yellow)
        .field("raceBtn_red", &U::raceBtn_red)
        .field("btnPlayTxtObj", &U::btnPlayTxtObj)
        .field("btnGotoTxtObj", &U::btnGotoTxtObj)
        .field("btnUnlockTxtObj", &U::btnUnlockTxtObj)
        .field("btnMaintainTxtObj", &U::btnMaintainTxtObj)
        .field("btnMaintainingTxtObj", &U::btnMaintainingTxtObj)
        .field("btnDailyTxtObj", &U::btnDailyTxtObj);
}

static bool isTestDrive() {
    const XGameConfigs::Match* match = XGlobal::careerMatch();
    return match && match->kind().lendsCar;
}

void UIMatchDetail::judgeCurrentCar() {
    const int car = LocalDB::curCarIdx;
    XUser::CarData& data = XUser::instance->GetCarData(car);
    // The properties are brought up to date before Performance() is read for the comparison.
    data.updateCarProperty();
    XGlobal::curMatchNeedPerformance = static_cast<float>(XGlobal::getMatchPerformance(XGlobal::curBigLv, XGlobal::curSubLv));
    XGlobal::curCarPerformance = data.Performance();
    XGlobal::curCarMaxPerformance = XGlobal::CalcCarMaxPerformance(car);
    const float need = XGlobal::curMatchNeedPerformance, has = XGlobal::curCarPerformance;
    // With a need of 100, a car with 100 meets Fool, one with 90 meets Normal and one with 89
    // meets Crazy. A lent car or the upgrade guide gives Fool whatever the figures say.
    if (isTestDrive() || has >= need || LocalDB::upgradeGuideState)
        XGlobal::curMatchAiType = Strength::Fool;
    else
        XGlobal::curMatchAiType = need <= has + 10 ? Strength::Normal : Strength::Crazy;
}

void UIMatchDetail::UpdateRaceBtnState(bool canUnlockState) {
    judgeCurrentCar();
    const int carIdx = LocalDB::curCarIdx;
    const XGameConfigs::Car& car = XGameConfigs::instance->cars.at(static_cast<std::size_t>(carIdx));
    const bool test = isTestDrive();
    const bool worn = XGlobal::CheckCarMustMaintain(carIdx);
    const bool started = LocalDB::getCarStartMaintainTime(car.name) > 0;
    // Once maintenance has started, only its completion frees the car; before that, wear decides.
    const bool blocked = started ? !XGlobal::isCarMaintainComplete(carIdx) : worn;
    const bool owned = LocalDB::isCarUnlocked(carIdx, car.name);
    const bool needDownload = car.standard.empty() || car.lowpoly.empty();
    const bool daily = car.unlockPrice.priceType == XGameConfigs::PriceType::DailyGift;
    // A test drive needs no ownership, but the car must still be downloaded and not be blocked by
    // maintenance.
    const bool ready = !needDownload && !blocked && (owned || test);

    // Green, yellow or red by strength, whatever the tutorial makes of the opponents.
    const float need = XGlobal::curMatchNeedPerformance, has = XGlobal::curCarPerformance;
    const bool strong = test || has >= need, close = need <= has + 10;
    const char* color = !test && canUseCars.empty() ? "faint" : strong ? "good" : close ? "gold" : "bad";
    auto paint = [&](const char* path, const std::string& text) {
        auto* label = object()->get<Text>(path);
        if (!label) return;
        // An empty text keeps the label's wording and changes only its colour.
        if (!text.empty()) label->text = text;
        label->color = UiTheme::color(color).value_or(Color(1));
    };
    paint("DetailDlg/RaceBtn/Rank/Num", fmt::format("{}", need));
    paint("DetailDlg/RaceBtn/Rank/Text", "");
    if (auto* picture = object()->get<Image>("DetailDlg/RaceBtn"))
        picture->sprite = strong ? raceBtn_green : close ? raceBtn_yellow : raceBtn_red;

    using parts::show;
    show(object()->child("DetailDlg/RaceBtn/Rank"), !canUseCars.empty());
    show(raceBtn ? raceBtn->child("Lock") : nullptr, !ready);
    show(btnPlayTxtObj, ready);
    // A missing download comes before everything else: it shows this label and rules out all the
    // others. Otherwise it appears for a car that is neither owned, affordable, lent nor a daily
    // gift.
    show(btnGotoTxtObj, needDownload || (!owned && !canUnlockState && !test && !daily));
    show(btnUnlockTxtObj, !owned && !needDownload && canUnlockState && !test && !daily);
    show(btnMaintainTxtObj, owned && !needDownload && worn && !started);
    show(btnMaintainingTxtObj, owned && !needDownload && started);
    show(btnDailyTxtObj, !owned && !needDownload && daily);
}
