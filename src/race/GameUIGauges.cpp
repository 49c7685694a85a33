// Nitro gauge, tips, the car's wear, licence and money.

#include <algorithm>
#include <charconv>
#include <cmath>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/helpers/Amount.h"
#include "engine/Clock.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Theme.h"
#include "engine/ui/Ui.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "race/RaceTime.h"
#include "race/lessons/LevelGuideManager.h"
#include "ui/Parts.h"
#include "ui/UINoise.h"
#include "ui/UIProgressBar.h"

using NosState = XCarController::NosState;
using parts::show;
using parts::write;

// --- nitro

void GameUI::drawNitro(float value) {
    // The shown value is kept here as well as in the slider, because updateNitroBar eases from it
    // and settleNitro tests it. Without a slider the looks of the gauge therefore still change.
    lastNitroNum = value;
    if (nitroSlider) nitroSlider->setValue(value);
}

// By now drawNitro has put the target into `lastNitroNum`, so a gauge that reached 1 turns Full
// and one that stopped at 0.6 drops from Add to None. With `added` false the look stays, which
// keeps Step1 or Step2 while the boost empties the gauge.
void GameUI::settleNitro(bool added) {
    if (added) setNitroState(lastNitroNum >= 1 ? NitroState::Full : NitroState::None);
}

void GameUI::updateNitroBar(float nitroNum, bool tween) {
    // The earlier tween has to go first: its completion would draw an outdated target and settle
    // the look for it.
    if (nitroTween.isRunning()) nitroTween.kill();
    if (nitroSlider) tween::kill(nitroSlider);
    // The car counts 0..100 and the gauge 0..1, so 45 becomes 0.45.
    const float target = targetNitroNum = nitroNum * 0.01f;
    const XCarController* player = RaceScene::player();
    // Compared with the value on screen, not with the last target. During a boost, or without a
    // player, a rise does not count as added, so the look of the boost is not replaced.
    const bool added = target > lastNitroNum && player && player->nitroState == NosState::None;
    if (added) setNitroState(lastNitroNum >= 1 ? NitroState::Full : NitroState::Add);
    if (tween)
        nitroTween = tween::value(this, 0, 1, 0.5f, [this, target](float) {
                         // The tween's own 0..1 is ignored; each frame covers part of the gap that
                         // is left. At 60 frames a second the part is 0.05: from 0.2 to 0.6 the
                         // first frame draws 0.22. After half a second about a fifth of the gap
                         // remains, which is why the completion draws the exact target. The cap at
                         // 1 keeps a long frame from passing the target.
                         drawNitro(maths::lerp(lastNitroNum, target, std::min(Clock::delta() * 3, 1.0f)));
                     }).onComplete([this, target, added] {
            drawNitro(target);
            settleNitro(added);
        });
    else {
        drawNitro(target);
        // The bar jumps, but the look waits a tenth of a second, or Add would be replaced before
        // it was seen.
        nitroTween = tween::timer(this, 0.1f, [this, added] { settleNitro(added); });
    }
    // The buttons read the car's own total rather than `nitroNum`, so they follow even where the
    // gauge is missing.
    refreshNitroButtons();
}

void GameUI::playerNitroStateChange(NosState nosState) {
    // A running tween ends in settleNitro, which puts Full or None. It has to be over before the
    // new state is set, or it could later cover the look of the boost.
    if (nitroTween.isRunning()) nitroTween.kill(true);
    setNitroState(nosState == NosState::Step1   ? NitroState::Step1
                  : nosState == NosState::Step2 ? NitroState::Step2
                                                : NitroState::None);
}

void GameUI::setNitroState(NitroState state) {
    // Repeats stop here, so holding one step counts as a single use below. Going from Step1 to
    // Step2 is a change and counts again.
    if (state == curNitroState) return;
    if (!levelComplete && (state == NitroState::Step1 || state == NitroState::Step2)) {
        ++LevelGuideManager::levelNitroCount;
        if (LevelGuideManager* hints = LevelGuideManager::instance) {
            hints->StopGuide(GuideTypes::GuideType::Nitro1);
            hints->StopGuide(GuideTypes::GuideType::Nitro2);
        }
    }
    auto effect = [this](NitroState look) -> SceneObject* {
        switch (look) {
        case NitroState::Add:
            return normalStateEffect;
        case NitroState::Full:
            return fullStateEffect;
        case NitroState::Step1:
            return step1StateEffect;
        case NitroState::Step2:
            return step2StateEffect;
        default:
            return nullptr;
        }
    };
    // The old effect is looked up before `curNitroState` is overwritten; the other way round it
    // would stay on screen beside the new one.
    show(effect(curNitroState), false);
    curNitroState = state;
    show(effect(state), true);
    if (barImg) barImg->color = state == NitroState::Step2 ? barNitroStep2Color : barNormalColor;
}

void GameUI::refreshNitroButtons() {
    const XCarController* player = RaceScene::player();
    if (!player) return;
    // 99 already passes for full, so a total just short of 100 is enough.
    const bool full = player->totalNitro >= 99;
    // Below full the glow depends on there being more than 2 in the tank. At full it is left as it
    // was and the animators take over.
    if (!full)
        for (SceneObject* glow : {newBtnNitroRImg.get(), newBtnNitroLImg.get()}) show(glow, player->totalNitro > 2);
    // The animators hear of a change, not of every update: going from 98 to 99 sends true once,
    // and falling below 99 sends false once.
    if (nitroImgAnimatorState == full) return;
    nitroImgAnimatorState = full;
    for (Animator* animator : {newBtnNitroRAnimator.get(), newBtnNitroLAnimator.get()})
        if (animator) animator->setBool("state", full);
}

void GameUI::onNitroSliderValueChange(float value) {
    // The handle keeps its x and moves in y alone. Where the curve gives 0.5, the offset is -20 *
    // 0.5 = -10 units.
    if (handle) handle->setAnchoredPosition({handle->anchoredPosition().x, maxOffset * effectHeightCure.at(value)});
}

// --- tips

RectTransform* GameUI::tipPanel(TipType type) const {
    switch (type) {
    case TipType::FlyTime:
        return flyTimeTip;
    case TipType::DriftDis:
        return driftTip;
    case TipType::CityBreak:
        return cityBreakTip;
    case TipType::SafeDrive:
        return safeDriveTip;
    case TipType::BrushPast:
        return brushPastTip;
    case TipType::PerfectNitro:
        return perfectNitroTip;
    case TipType::KnockDown:
        return knockDownTip;
    case TipType::FlatSpin:
        return flatSpinTip;
    case TipType::BarrelRoll:
        return barrelRollTip;
    }
    return nullptr;
}

void GameUI::resetTip(TipType type, bool state) {
    RectTransform* panel = tipPanel(type);
    if (!panel) return;
    // Drops the timer of an earlier showing. Otherwise a tip renewed after 0.9 s would vanish 0.1
    // s later instead of staying its full second.
    tween::kill(panel);
    updateTips(panel, state);
    if (!state) return;
    Text* text = label(panel->object(), "Lab");
    // These four take their number from the counters. Safe drive, flight and drift get theirs from
    // the update methods below, which change the text but do not show the panel.
    if (type == TipType::PerfectNitro) write(text, std::to_string(perfectNitroCount));
    if (type == TipType::KnockDown) write(text, std::to_string(knockDownCount));
    if (type == TipType::FlatSpin) write(text, std::to_string(flatSpinCount));
    if (type == TipType::BarrelRoll) write(text, std::to_string(barrelRollCount));
    tween::timer(panel, 1, [this, panel] { updateTips(panel, false); });
}

void GameUI::updateTips(RectTransform* panel, bool state) {
    panel->object()->setActive(state);
    if (!state)
        std::erase(tipsList, panel);
    else if (std::ranges::find(tipsList, panel) == tipsList.end())
        tipsList.push_back(panel);
    // The list is laid out anew on every change: with `firstTipY` 0 the tips stand at 0, -63,
    // -126. When the oldest goes, the rest move up; a tip shown again while still listed keeps its
    // place.
    for (float y = firstTipY; RectTransform * shown : tipsList) {
        shown->setAnchoredPosition({shown->anchoredPosition().x, y});
        y -= 63;
    }
}

void GameUI::updateSafeCount(int count) {
    if (safeDriveTip) write(label(safeDriveTip->object(), "Lab"), "x" + std::to_string(count));
}
void GameUI::updateFlyTime(float time) {
    if (flyTimeTip) write(label(flyTimeTip->object(), "Lab"), shortDecimal(time) + "s");
}
void GameUI::updateDriftDis(float dis) {
    if (driftTip) write(label(driftTip->object(), "Lab"), std::to_string(maths::truncToInt(dis)));
}

// --- wear of the car

void GameUI::updateCarHp() {
    if (!carHpNoise) return;
    const float wear = LocalDB::getCarReducedMaintainNum(XGlobal::getCurCarName());
    // Wear runs from 0 to 100, the bar shows what is left: a wear of 30 fills 0.7.
    if (auto* bar = carHpNoise->object()->parent()->get<Image>("Hp")) bar->fillAmount = 1 - wear / 100;
}

void GameUI::updateCarHpNoiseState() {
    if (!carHpNoise) return;
    const SceneObject* around = carHpNoise->object()->parent();
    const float wear = LocalDB::getCarReducedMaintainNum(XGlobal::getCurCarName());
    write(around->get<Text>("Num"), shortDecimal(100 - wear));
    // The bar's animator switches at a wear of 80, that is with 20 or less left in "Num".
    if (auto* bar = around->get<Animator>("Hp")) bar->setBool("State", wear >= 80);
}

void GameUI::carWorn() {
    updateCarHpNoiseState();
    if (carHpNoise) {
        UINoise* noise = carHpNoise;
        // Ends the timer of an earlier hit, which would stop the new disturbance before its second
        // is over.
        tween::kill(noise);
        noise->scanLineJitter = noise->horizontalShake = 1;
        tween::timer(noise, 1, [noise] { noise->scanLineJitter = noise->horizontalShake = 0; });
    }
    updateCarHp();
}

// --- licence and money

void GameUI::updateDriverInfo(bool) {
    const auto& look = XGlobal::getCurDriverLicenseUIInfo(XGlobal::curDrivingLicense);
    if (moneyPanel) {
        if (auto* badge = moneyPanel->get<Image>("Driver/LevelImage"))
            badge->sprite = Resources::load<Sprite>(look.drivingLicenseIcon);
        // A colour that can't be read falls back to white.
        if (auto* fill = moneyPanel->get<Image>("Driver/ExpBar/FG")) fill->color = UiTheme::color(look.color).value_or(Color(1));
    }
    const int need = XGlobal::getNextLevelDrivingLicenseNeedExp();
    // The bar jumps to its value whatever the argument says. 30 points of 120 give 0.25; where no
    // more points are needed it is full, which also avoids dividing by zero.
    if (expFillBar) expFillBar->setValueNoTween(need > 0 ? static_cast<float>(XGlobal::allGotExp) / static_cast<float>(need) : 1);
}

void GameUI::updateNums() {
    // A count still under way is closed first, so that `lastGolds` and `lastDiamonds` stand on
    // their old targets and the new steps start from there.
    if (isUpdating) finishMoney();
    Text *gold = label(moneyPanel, "BG-diamond/Lab-Money"), *diamonds = label(moneyPanel, "BG-diamond/Lab-Diamond");
    targetGolds = LocalDB::gold;
    targetDiamonds = LocalDB::diamond;
    // The way is split over 50 frames: from 1000 to 1500 adds 10 a frame. Spending gives a
    // negative step, which popMoney shows in red.
    increaseNumGold = (targetGolds - lastGolds) / 50;
    increaseNumDiamonds = (targetDiamonds - lastDiamonds) / 50;
    increaseTimer = 50;
    isUpdating = true;
    popMoney(gold, increaseNumGold);
    popMoney(diamonds, increaseNumDiamonds);
}

void GameUI::popMoney(Text* text, float step) {
    if (!text) return;
    // The timer for the colour hangs on the text, the scaling on its object, so both are ended. A
    // pop cut short may leave the text large and tinted, hence the reset before the test for a
    // zero step.
    tween::kill(text);
    tween::kill(text->object());
    text->object()->setLocalScale(Vec3(1));
    text->color = Color(1);
    if (step == 0) return;
    text->color = step > 0 ? Color(1, 0.85f, 0.2f, 1) : Color(1, 0.28f, 0.34f, 1);
    tween::scale(text->object(), Vec3(1.2f), 0.2f);
    // Starts when the growing ends; the timer below turns the text white at 0.4 s, as the
    // shrinking finishes.
    tween::scale(text->object(), Vec3(1), 0.2f).delay(0.2f);
    tween::timer(text, 0.4f, [text] { text->color = Color(1); });
}

void GameUI::countMoney() {
    // Fifty calls make the fifty steps and the next one finishes, replacing what rounding left
    // over with the exact amounts.
    if (increaseTimer <= 0) return finishMoney();
    --increaseTimer;
    lastGolds += increaseNumGold;
    lastDiamonds += increaseNumDiamonds;
    write(label(moneyPanel, "BG-diamond/Lab-Money"), amount(lastGolds));
    write(label(moneyPanel, "BG-diamond/Lab-Diamond"), amount(lastDiamonds));
}

void GameUI::finishMoney() {
    isUpdating = false;
    increaseTimer = 0;
    lastGolds = targetGolds;
    lastDiamonds = targetDiamonds;
    // Written from the stored amounts, as a float is exact for whole numbers only up to
    // 16,777,216.
    write(label(moneyPanel, "BG-diamond/Lab-Money"), amount(LocalDB::gold));
    write(label(moneyPanel, "BG-diamond/Lab-Diamond"), amount(LocalDB::diamond));
}
