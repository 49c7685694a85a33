/*
 * Shows a row of cards with one in front and the others masked. activityUIDatas holds the cards in
 * a fixed order, the code card first, while panelsInScreen holds the same panels from front to
 * back. resetTabData() fills both and has to run before onToggleSelect(), which rotates only the
 * second. frame() then slides the panels to the places that placeOf() works out. Sending a code is
 * left to CodeEntry, which reports back through codeAnswered().
 */
#include "economy/account/ActivityDlg.h"

#include <algorithm>

#include "core/Action.h"
#include "core/LocalDB.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/ui/Ui.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(ActivityDlg);

void ActivityDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    describeEntry<ActivityDlg>(d);
    d.field("cdKeyPanel", &ActivityDlg::cdKeyPanel)
        .field("cardTemplate", &ActivityDlg::cardTemplate)
        .field("startAnchor", &ActivityDlg::startAnchor)
        .field("endAnchor", &ActivityDlg::endAnchor)
        .handler("onClick", &ActivityDlg::onClick)
        .handler("onMaskClick", &ActivityDlg::onMaskClick);
}

void ActivityDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    parts::show(cdKeyPanel, "Buttons/Btn-FB", hasSocialPage());
    resetTabData();
    onToggleSelect(0);
    // Cancels the slide that onToggleSelect() has just begun, so the cards stand in their places
    // from the start.
    setPanelsInScreenPos(false);
}
void ActivityDlg::GainFocus() {
    BasePopupUI::GainFocus();
    showCodeEntry();
}

// --- the cards

void ActivityDlg::resetTabData() {
    // Only the cloned cards are destroyed. The code card has the type None and is used again
    // below.
    for (ActivityUIData& card : activityUIDatas)
        if (card.activityType == ActivityType::Notice && card.panel) destroyNow(card.panel);
    activityUIDatas = {{.panel = cdKeyPanel}};
    parts::show(cardTemplate, false);
    for (const OnlineState::NoticeData& notice : OnlineState::noticeDataList) {
        if (!cardTemplate) break;
        SceneObject* card = clone(cardTemplate, cardTemplate->parent());
        card->setActive(true);
        card->setAsFirstSibling();
        parts::write(card, "Content/View/Content/Text", notice.content);
        activityUIDatas.push_back({.activityType = ActivityType::Notice, .panel = card});
    }
    panelsInScreen.clear();
    for (const ActivityUIData& card : activityUIDatas) panelsInScreen.push_back(card.panel);
    setPanelsInScreenPos(false);
}

void ActivityDlg::onMaskClick(SceneObject* mask) {
    // The pressed mask lies somewhere inside its card, so the card is found by descent; a mask
    // outside them all changes nothing.
    const auto pressed = std::ranges::find_if(activityUIDatas, [&](const auto& card) { return mask->isChildOf(card.panel); });
    if (pressed != activityUIDatas.end()) onToggleSelect(static_cast<int>(pressed - activityUIDatas.begin()));
}

// The index counts in activityUIDatas, not in the order on screen, which changes with each choice.
void ActivityDlg::onToggleSelect(int index) {
    if (index < 0 || index >= static_cast<int>(activityUIDatas.size())) return;
    for (int i = 0; i < static_cast<int>(activityUIDatas.size()); ++i) {
        ActivityUIData& card = activityUIDatas[static_cast<std::size_t>(i)];
        card.isShow = i == index;
        parts::show(card.panel, "Mask", !card.isShow);
        if (card.activityType == ActivityType::Notice) parts::show(card.panel, "Content", card.isShow);
    }
    // Those before it go behind the last one.
    SceneObject* front = activityUIDatas[static_cast<std::size_t>(index)].panel;
    const auto chosen = std::ranges::find_if(panelsInScreen, [&](const auto& panel) { return panel.get() == front; });
    for (auto passed = panelsInScreen.begin(); passed != chosen; ++passed)
        if (*passed) (*passed)->get<RectTransform>()->setAnchoredPosition(endAnchor);
    // With A, B, C on screen and C chosen the order becomes C, A, B; with B chosen it becomes B,
    // C, A. The cards passed over were put at endAnchor above, so they slide in from the back
    // instead of crossing the chosen one.
    std::rotate(panelsInScreen.begin(), chosen, panelsInScreen.end());
    setPanelsInScreenPos(true);
    if (front) Focus::main(front->child("Btn-Close"));
}

// Spreads the cards evenly: three of them between x 0 and 100 stand at 0, 50 and 100, and a single
// one stands in the middle at 50. Needs at least one panel, which holds because it is called only
// from loops over the panels.
Vec2 ActivityDlg::placeOf(std::size_t position) const {
    const std::size_t last = panelsInScreen.size() - 1;
    const float part = last == 0 ? 0.5f : static_cast<float>(position) / static_cast<float>(last);
    return {startAnchor.x + (endAnchor.x - startAnchor.x) * part, startAnchor.y};
}

void ActivityDlg::setPanelsInScreenPos(bool enableTween) {
    constexpr float slide = 0.5f;
    sliding_ = enableTween && panelsInScreen.size() > 1 ? slide : 0;
    // Goes from the back to the front, so that the front card becomes the last sibling and is
    // drawn over the others. Testing before the decrement keeps the unsigned index from wrapping
    // below 0.
    for (std::size_t i = panelsInScreen.size(); i-- > 0;) {
        if (!panelsInScreen[i]) continue;
        if (sliding_ == 0) panelsInScreen[i]->get<RectTransform>()->setAnchoredPosition(placeOf(i));
        panelsInScreen[i]->setAsLastSibling();
    }
}

void ActivityDlg::frame() {
    if (sliding_ <= 0) return;
    sliding_ -= Clock::delta();
    // Each frame covers a part of the way that is left, a fifth of it at 0.02 seconds, and the
    // limit of 1 stops a long frame from overshooting. The last frame takes the whole rest, so the
    // cards end exactly in place.
    const float part = sliding_ <= 0 ? 1 : std::min(Clock::delta() * 10, 1.0f);
    for (std::size_t i = 0; i < panelsInScreen.size(); ++i)
        if (auto* rect = panelsInScreen[i] ? panelsInScreen[i]->get<RectTransform>() : nullptr)
            rect->setAnchoredPosition(glm::mix(rect->anchoredPosition(), placeOf(i), part));
}

// --- the code card

void ActivityDlg::onClick(SceneObject* btn) {
    if (btn->name == "Btn-Close") onBack();
    if (btn->name == "Btn-CDKey") sendCode();
    // The page stays shut while curUIForceGuideIdx is 0 or more.
    if (btn->name == "Btn-FB" && LocalDB::curUIForceGuideIdx < 0) openSocialPage();
}

void ActivityDlg::codeAnswered(Result result) {
    UIManager* windows = UIManager::Instance();
    if (!windows || result == Result::Empty) return;
    if (result == Result::Given)
        NoticeManager::SetNotice(UINoticeType::Normal, translate(LanguageTerm::认证成功));
    else if (result == Result::NotMarked)
        windows->ShowUI(UITip::NetworkError);
    else
        windows->ShowUI(UITip::CDKError);
}

// Spare: nothing in the game calls these.

void ActivityDlg::onCDKeyToggle(bool state) { parts::show(cdKeyPanel, state); }
