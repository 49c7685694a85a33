/*
 * Builds the season's row of steps from the configuration, then moves the row and its bar to the
 * player's standing. EventState turns the score into a level that counts the steps reached, so
 * step n is cell n - 1 throughout. Widths are read from the laid out cells, so init must run
 * before the bar is set. The opening growth ends in one closing action, which runs either when the
 * growth is done or when the window is disabled before that.
 */
#include "events/season/UIBattlePass.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "core/config/XGamePrefabs.h"
#include "core/helpers/Tools.h"
#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Task.h"
#include "engine/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "events/EventState.h"
#include "events/season/BattlePassItem.h"
#include "garage/windows/TopBar.h"
#include "online/AsyncImageDownload.h"
#include "online/OnlineState.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(UIBattlePass);

using League = XGameConfigs::EventLevelType;

void UIBattlePass::describe(Describe& d) {
    using U = UIBattlePass;
    BaseUI::describe(d);
    d.field("eventTimeTxt", &U::eventTimeTxt)
        .field("seasonLocalizationParams", &U::seasonLocalizationParams)
        .field("championItem", &U::championItem)
        .field("battlePassItemContent", &U::battlePassItemContent)
        .field("processBar", &U::processBar)
        .field("scrollRect", &U::scrollRect)
        .field("myselfAvatarRectTrans", &U::myselfAvatarRectTrans)
        .field("extraMyselfAvatarLeft", &U::extraMyselfAvatarLeft)
        .field("extraMyselfAvatarRight", &U::extraMyselfAvatarRight)
        .field("grandChampionEffect", &U::grandChampionEffect)
        .field("leagueTxt", &U::leagueTxt)
        .field("pointsTxt", &U::pointsTxt)
        .handler("onClick", &U::onClick);
}

// --- the window

static void setTopBar(bool shown) {
    if (!TopBar::instance) return;
    TopBar::instance->SetTopBarActive(shown);
    // Showing the bar leaves its star state as it is; only hiding touches that.
    if (!shown) TopBar::instance->SetTopBarStarState(false);
}

void UIBattlePass::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    MsgFacade::registorMediator(this);
    score = EventState::seasonScore();
    init();
    updateEventTime();
    if (seasonLocalizationParams && XGameConfigs::season())
        seasonLocalizationParams->setParameter("VALUE", std::to_string(XGameConfigs::season()->eventInfo.version + 1));
    writeStanding();
    setPlayerProcessbar();
    AudioPlayer::play("BattlePass_In");
    updateAvatar();
    setTopBar(false);
    const auto* tutor = Pim::UI_TutorManager::GetInstance();
    isTutoring = tutor && tutor->IsTutoring();
    if (!scrollRect) return;
    scrollRect->setEnabled(true);
    // The list works for the first 0.2 seconds even in a tutorial. The timer tests isTutoring
    // again, since OnGuideEnd may have cleared it meanwhile and the list must then stay usable.
    if (isTutoring)
        tween::timer(this, 0.2f, [this] {
            if (isTutoring && scrollRect) scrollRect->setEnabled(false);
        });
}

void UIBattlePass::hide(const Action& hideCompleteEvent) {
    BaseUI::hide(hideCompleteEvent);
    MsgFacade::removeMediator(this);
    EventState::updateHasCanReceiveBattlePassRewardState();
    setTopBar(true);
}

bool UIBattlePass::CanBack() {
    bool closed = false;
    // closeIntro stands before the || so that it is called for each cell, also after one has
    // closed. Anything closed uses up the step back, and the window stays.
    for (BattlePassItem* item : battlePassItems) closed = (item && item->closeIntro()) || closed;
    return !closed && !(championItem && championItem->closeIntro());
}

void UIBattlePass::Occupied(const std::string& uiName) {
    BaseUI::Occupied(uiName);
    object()->setActive(false);
    setTopBar(true);
}
void UIBattlePass::ReleaseOccupied() {
    BaseUI::ReleaseOccupied();
    object()->setActive(true);
    setTopBar(false);
}

void UIBattlePass::GainFocus() {
    BaseUI::GainFocus();
    nameReward();
}

// Keys begin at what can be claimed, the latest first, or where the player stands.
void UIBattlePass::nameReward() {
    const auto level = static_cast<std::size_t>(EventState::getEventTotalLevel(score, false));
    if (!hasFocus || isTutoring || level == 0 || level > battlePassItems.size()) return;
    auto shown = [this](std::size_t i) { // the last step stands apart
        return battlePassItems[i]->object()->isActive() || !championItem ? battlePassItems[i].get() : championItem.get();
    };
    // Without a claim the focus falls on the step reached last. At level 5 the search goes through
    // cells 4, 3, 2, 1, 0 and stops at the first with a claim button.
    SceneObject* best = shown(level - 1)->vipItem;
    for (std::size_t i = level; i-- > 0;)
        if (SceneObject* claim = shown(i)->claimButton()) {
            best = claim;
            break;
        }
    Focus::main(best);
}

void UIBattlePass::handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) {
    if (!isShow) return;
    if (msgId == MsgType::OnGuideEnd) {
        isTutoring = false;
        if (scrollRect) scrollRect->setEnabled(true);
    }
    const bool* tip = msgId == MsgType::UpdateTipsState ? body.as<bool>() : nullptr;
    if (!tip || !grandChampionEffect) return;
    // Zero scale is how the effect is hidden. Were it saved too, a second tip message in a row
    // would overwrite the real scale and the effect could not come back.
    const bool hidden = grandChampionEffect->localScale() == Vec3(0);
    if (*tip && !hidden) lastLocalScale = grandChampionEffect->localScale();
    grandChampionEffect->setLocalScale(*tip ? Vec3(0) : lastLocalScale);
}

void UIBattlePass::onClick(SceneObject* go) {
    if (go->name == "RightPoint" || go->name == "LeftPoint") autoScrollToCurPos(true);
}

// --- what it shows

void UIBattlePass::init() {
    if (!XGameConfigs::season() || !battlePassItemContent || !XGamePrefabs::instance) return;
    std::size_t next = 0;
    for (const auto& league : XGameConfigs::season()->eventLevels)
        for (const auto& step : league.lowLevels) {
            // Cells from an earlier opening are filled again; a new one is cloned only when the
            // row is too short.
            if (next == battlePassItems.size()) {
                SceneObject* made = clone(XGamePrefabs::instance->battlePassItem.get(), battlePassItemContent->object());
                if (!made) return;
                battlePassItems.emplace_back(made->get<BattlePassItem>());
            }
            // A GrandChampion step fills both its cell and championItem. The cell stays in the
            // list, though inactive, so that indexes keep matching levels.
            const bool last = league.levelType == League::GrandChampion;
            for (BattlePassItem* item : {battlePassItems[next].get(), last ? championItem.get() : nullptr}) {
                if (!item) continue;
                item->uiBattlePass = this;
                item->LowLevel = step;
                item->level = league.levelType;
                item->updateItem();
            }
            battlePassItems[next++]->object()->setActive(!last);
            if (last && championItem) championItem->setCheckPointState(false);
        }
    for (std::size_t i = next; i < battlePassItems.size(); ++i) battlePassItems[i]->object()->setActive(false);
    if (myselfAvatarRectTrans) myselfAvatarRectTrans->object()->setAsLastSibling();
    Canvas::updateAll(); // the row's length is needed now
}

void UIBattlePass::updateEventTime() {
    if (const auto* season = XGameConfigs::season())
        parts::write(eventTimeTxt, Tools::convertSecondToDHMTime(std::max<std::int64_t>(0, season->eventInfo.getLeftTime())));
}

void UIBattlePass::writeStanding() {
    // need is what is missing to the next step: 120 points with 30 missing read "120 / 150". With
    // nothing missing, only the points are written.
    const int need = EventState::getNextEventLevelNeedScore(score, false);
    parts::write(leagueTxt, EventState::getEventLevelDescription(EventState::getEventLevelType(score)));
    parts::write(pointsTxt, need > 0 ? std::to_string(score) + " / " + std::to_string(score + need) : std::to_string(score));
}

void UIBattlePass::frame() {
    if (++skip < 12) return;
    skip = 0;
    updateEventTime();
}

// --- the row and its bar

UIBattlePass::Row UIBattlePass::row() const {
    Row sizes;
    const auto* group = battlePassItemContent ? battlePassItemContent->object()->get<HorizontalGroup>() : nullptr;
    if (!battlePassItems.empty()) sizes.cell = battlePassItems.front()->object()->get<RectTransform>()->width();
    if (group) sizes.spacing = group->spacing.x, sizes.inset = group->padding.x;
    return sizes;
}

float UIBattlePass::getPlayerBarWidth(int playerScore) const {
    // The bar ends in the middle of the cell reached last, plus a tail towards the next. With cell
    // 200, spacing 20 and inset 30, level 2 gives 30 + 440 - 20 - 100 = 350, the middle of the
    // second cell. With 60 of the next 100 points, tail is 200 * 60 / 100 = 120 and the width 470.
    const Row sizes = row();
    const int level = EventState::getEventTotalLevel(playerScore, false);
    const float need = static_cast<float>(EventState::getNextEventLevelNeedScore(playerScore, false)),
                step = static_cast<float>(EventState::getNextEventLevelNeedAllScore(playerScore, false));
    const float lastWay = 0.5f * sizes.cell - 10; // no cell follows it
    // Used when no further step is left: the cell reached last is then the hidden one, so the bar
    // goes back a step and ends 10 units before the edge of the cell ahead of it. With the sizes
    // above, tail is 90 - 220 = -130.
    float tail = lastWay - sizes.step();
    if (step > 0) {
        const bool last = EventState::getEventLevelType(playerScore) == League::GrandChampion ||
                          EventState::checkNextLevelIsGrandChampion(score);
        tail = (last ? lastWay : sizes.cell) * (step - need) / step;
    }
    // Before the first step the sum can be negative: a quarter of the way gives 30 - 20 - 100 + 50
    // = -40, which becomes 0.
    return std::max(0.0f, sizes.inset + sizes.step() * static_cast<float>(level) - sizes.spacing - 0.5f * sizes.cell + tail);
}

// How many steps the season has.
static int steps() { return EventState::getEventTotalLevel(std::numeric_limits<int>::max(), false); }

float UIBattlePass::getScrollPos() const {
    const int level = EventState::getEventTotalLevel(score, false);
    if (level < 4) return 0;
    const float step = row().step();
    // Negative values move the row left. With 20 steps, level 10 puts 7 steps out of view; from
    // level 16 on the row rests near its end, at 10 units less than 14 steps.
    const float x = steps() - level - 1 > 3 ? -step * static_cast<float>(level - 3) : 10 - step * static_cast<float>(steps() - 6);
    // At 16:9 this adds nothing. A 2:1 screen gives 1.125 * 1280 - 1280 = 160 units to the right.
    const float aspect = static_cast<float>(Screen::width()) / static_cast<float>(std::max(1, Screen::height()));
    return x + std::max(0.0f, aspect / 1.7777777f * 1280 - 1280); // a wider screen shows more on the left
}

float UIBattlePass::within(float x) const {
    const auto* view = battlePassItemContent ? battlePassItemContent->parentRect() : nullptr;
    if (!view) return x;
    constexpr float room = 60; // for the player's picture, on narrow screens too
    // The end of the bar and the room after it must fit: a view of 1280 and a bar of 2000 allow
    // -780 at most.
    x = std::min(x, view->width() - getPlayerBarWidth(score) - room);
    // A row shorter than the view would make the lower limit positive; min holds it at 0, because
    // std::clamp needs its limits in order.
    return std::clamp(x, std::min(0.0f, view->width() - battlePassItemContent->width()), 0.0f);
}
void UIBattlePass::place(float x) {
    if (battlePassItemContent) battlePassItemContent->setAnchoredPosition({x, battlePassItemContent->anchoredPosition().y});
}
void UIBattlePass::setBar(float width) {
    if (processBar) processBar->setWidth(width);
    if (myselfAvatarRectTrans) myselfAvatarRectTrans->setAnchoredPosition({width, myselfAvatarRectTrans->anchoredPosition().y});
}
void UIBattlePass::setMoving(bool moving) {
    // The flag makes lateFrame watch the picture while the row moves. Each setMoving(true) needs a
    // setMoving(false) later, or input stays switched off.
    updateAvatarPos = moving;
    MsgFacade::sendMsg(MsgType::SetInteractable, !moving);
}

void UIBattlePass::autoScrollToCurPos(bool tween) {
    parts::show(extraMyselfAvatarLeft, false);
    parts::show(extraMyselfAvatarRight, false);
    if (myselfAvatarRectTrans) myselfAvatarRectTrans->object()->setActive(true);
    if (!battlePassItemContent) return;
    const int level = EventState::getEventTotalLevel(score, false);
    // The limits differ from those of getScrollPos: with 20 steps the row goes to its end from
    // level 14 on, and up to level 6 it stays at 0.
    float x = 10 - row().step() * static_cast<float>(steps() - 6);
    if (steps() - level - 1 > 5) x = level - 3 > 3 ? -row().step() * static_cast<float>(level - 3) : 0;
    x = within(x);
    // Speed left over from a drag would work against the tween, so the list is stopped first.
    if (scrollRect) scrollRect->StopMovement();
    if (!tween) return place(x);
    setMoving(true);
    tween::value(this, battlePassItemContent->anchoredPosition().x, x, 0.5f, [this](float at) { place(at); }).onComplete([this] {
        setMoving(false);
    });
}

void UIBattlePass::setCurLevelState(int tempScore, bool tween) {
    const std::size_t level = static_cast<std::size_t>(EventState::getEventTotalLevel(tempScore, false));
    // At level 0 no cell is current. The value of tween reaches only the current cell; the others
    // get true.
    for (std::size_t i = 0; i < battlePassItems.size(); ++i)
        battlePassItems[i]->setCurLevelState(i + 1 == level, i + 1 != level || tween);
}
void UIBattlePass::setBattlePassItemState(int tempScore) {
    const std::size_t level = static_cast<std::size_t>(EventState::getEventTotalLevel(tempScore, false));
    for (std::size_t i = 0; i < battlePassItems.size(); ++i) {
        battlePassItems[i]->setCheckPointState(i < level);
        battlePassItems[i]->setCurLevelState(false, true);
    }
}

// The bar grows by the last step, or by what the player has of the next one.
void UIBattlePass::setPlayerProcessbar() {
    if (!XGameConfigs::season()) return;
    parts::show(extraMyselfAvatarLeft, false);
    parts::show(extraMyselfAvatarRight, false);
    LocalDB::updateEventScore_Show(EventState::seasonTag(), score);
    const float need = static_cast<float>(EventState::getNextEventLevelNeedScore(score, false)),
                step = static_cast<float>(EventState::getNextEventLevelNeedAllScore(score, false));
    const int level = EventState::getEventTotalLevel(score, false);
    // Right after a step is reached the whole next one is missing, so need equals step. Testing
    // level keeps the index level - 1 from going below 0.
    const bool reachedNow = need == step && score != 0 && level > 0; // just this far
    // With step 100 and need 40 this is 0.6, so a cell of 200 makes way 120: the bar starts at 350
    // and grows to 470.
    const float grown = reachedNow ? 1 : step > 0 ? (step - need) / step : 0;
    // This gives a checkpoint to each step reached, so it must come first: the one just reached
    // then loses its own until endFill brings it back.
    setBattlePassItemState(score);
    if (reachedNow)
        battlePassItems[static_cast<std::size_t>(level - 1)]->setCheckPointState(false);
    else
        setCurLevelState(score, true);
    const float x = within(getScrollPos()), way = row().cell * grown;
    setBar(std::max(0.0f, getPlayerBarWidth(score) - way));
    // The row starts as far right of its goal as the bar starts short of its own, so both travel
    // together, but no further right than 0.
    place(std::min(0.0f, x + way));
    setMoving(true);
    // Set before the task starts, so that onDisabled finds it if the growth is cut short.
    finish_ = [this, level, reachedNow] { endFill(level, reachedNow); };
    run(fill(x));
}

Task UIBattlePass::fill(float x) {
    co_await seconds(0.2f);
    const float width = getPlayerBarWidth(score);
    bool follows = battlePassItemContent; // until the player takes the row
    for (float time = 0; time < 1.5f; time += Clock::delta()) {
        // Each frame covers a share of what is left, 5 per cent at 60 frames a second, so the
        // motion slows down. min keeps a very long frame from overshooting.
        const float part = std::min(1.0f, 3 * Clock::delta());
        if (processBar) setBar(processBar->width() + (width - processBar->width()) * part);
        // Once the player drags, this stays false: the bar grows on, but the row is left to him.
        follows = follows && !(scrollRect && scrollRect->isDragging());
        if (follows) {
            const float at = battlePassItemContent->anchoredPosition().x;
            place(at + (x - at) * part);
        }
        co_await nextFrame();
    }
    // Easing leaves about 1 per cent of the way after 1.5 seconds, so the row is set on its goal
    // here and the bar in endFill.
    if (follows) place(x);
    callIfSet(std::exchange(finish_, {}));
}

void UIBattlePass::endFill(int level, bool reachedNow) {
    setBar(getPlayerBarWidth(score));
    if (reachedNow) {
        setCurLevelState(score, true);
        battlePassItems[static_cast<std::size_t>(level - 1)]->setCheckPointState(true);
    }
    setMoving(false);
}

// A growth cut short jumps to its end state and input comes back. Taking finish_ out before the
// call keeps it from running twice.
void UIBattlePass::onDisabled() { callIfSet(std::exchange(finish_, {})); }

// --- the player's picture

void UIBattlePass::showAvatar(const std::shared_ptr<Sprite>& picture) {
    const std::pair<SceneObject*, const char*> markers[] = {
        {myselfAvatarRectTrans ? myselfAvatarRectTrans->object() : nullptr, "Avatar"},
        {extraMyselfAvatarLeft, "PlayerAvatar"},
        {extraMyselfAvatarRight, "PlayerAvatar"}};
    for (const auto& [marker, name] : markers)
        if (auto* image = marker ? marker->get<Image>(name) : nullptr) image->sprite = picture;
}

void UIBattlePass::updateAvatar() {
    // The local picture serves at once and stays if no other arrives.
    showAvatar(UiState::getPlayerLocalAvatar());
    const std::string address = VornSdk::GetMePictureURL();
    if (!OnlineState::fbLoginState || !LocalDB::useFBAvatar || address.empty() || !VornSdk::IsNetworkConnected()) return;
    auto take = [this](const std::string&, std::shared_ptr<Texture> picture) {
        if (picture) showAvatar(Sprite::create(std::move(picture), Vec2(0)));
    };
    auto& pictures = AsyncImageDownload::Instance();
    run(address.starts_with("http") ? pictures.downloadImage(address, take, 128, 128, 10)
                                    : pictures.loadLocalImage(address, take));
}

void UIBattlePass::lateFrame() {
    // While the row rests there is nothing to compare. updateAvatarPos covers moves made by place,
    // which need not show as dragging or speed.
    if (!myselfAvatarRectTrans || !scrollRect || (!updateAvatarPos && scrollRect->velocity.x == 0 && !scrollRect->isDragging()))
        return;
    const float x = myselfAvatarRectTrans->object()->position().x;
    // Once the picture has passed a side marker, that marker takes its place and the picture goes
    // off.
    const bool left = extraMyselfAvatarLeft && extraMyselfAvatarLeft->position().x > x,
               right = extraMyselfAvatarRight && extraMyselfAvatarRight->position().x < x;
    parts::show(extraMyselfAvatarLeft, left);
    parts::show(extraMyselfAvatarRight, right);
    myselfAvatarRectTrans->object()->setActive(!left && !right);
}
