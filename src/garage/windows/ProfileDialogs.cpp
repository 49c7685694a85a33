/*
 * Lets the player change the name and the picture kept in LocalDB. Each dialog loads the stored
 * value when shown, keeps changes to itself, and writes them back only on "Submit", before it
 * closes with onBack(). The name is cut, trimmed and checked for emptiness; the picture is chosen
 * by stepping round a list.
 */
#include "garage/windows/ProfileDialogs.h"

#include <algorithm>

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/services/Analytics.h"
#include "engine/Describe.h"
#include "engine/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Ui.h"
#include "garage/windows/TopBar.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(ChangeAvatarDlg);
REGISTER_COMPONENT(ChangeNameDlg);

namespace {

constexpr std::size_t kLongestName = 12; // UTF-16 units

} // namespace

void ChangeNameDlg::describe(Describe& d) {
    BaseTip::describe(d);
    d.field("inputTxt", &ChangeNameDlg::inputTxt)
        .handler("commonClick", &ChangeNameDlg::commonClick)
        .handler("onEndEdit", &ChangeNameDlg::onEndEdit);
}

void ChangeNameDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseTip::show(showCompleteEvent, hideCompleteEvent, data);
    if (inputTxt) inputTxt->setText(LocalDB::playerChangedName);
    AnalyticsState::TrackGuideOnce("ChangeName", "tutorial_user_name");
}

void ChangeNameDlg::commonClick(SceneObject* btn) {
    if (btn->name != "Submit" || !inputTxt) return;
    // Cuts once more, in case the field has not reported the end of editing. Trimming follows, so
    // two spaces and twelve letters leave ten letters.
    onEndEdit();
    std::string newName(text::trim(inputTxt->text()));
    if (newName.empty()) {
        // Nothing is stored, and the dialog stays open with the old name.
        inputTxt->setText(LocalDB::playerChangedName);
        NoticeManager::SetNotice(UINoticeType::Normal, translate(LanguageTerm::名字不能为空));
        return;
    }
    LocalDB::updatePlayerChangedName(newName);
    inputTxt->setText("");
    onBack();
}

void ChangeNameDlg::onEndEdit() {
    if (inputTxt) inputTxt->setText(std::string(text::cutUtf16(inputTxt->text(), kLongestName)));
}

// Spare: nothing in the game calls these.

void ChangeAvatarDlg::describe(Describe& d) {
    BaseTip::describe(d);
    d.field("avatar", &ChangeAvatarDlg::avatar).handler("onClick", &ChangeAvatarDlg::onClick);
}

void ChangeAvatarDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseTip::show(showCompleteEvent, hideCompleteEvent, data);
    init();
}

void ChangeAvatarDlg::init() {
    sprites = UiState::getCanUseAvatarIdx();
    maxAvatarCount = static_cast<int>(sprites.size());
    // A stored picture that is not in the list gives the index past the end, which the remainder
    // turns into the first: 5 % 5 is 0. The max keeps an empty list from dividing by zero.
    updateAvatar(static_cast<int>(std::ranges::find(sprites, LocalDB::defAvatarIdx) - sprites.begin()) %
                 std::max(maxAvatarCount, 1));
    AnalyticsState::TrackGuideOnce("ChangeAvatar", "tutorial_user_avatar");
}

void ChangeAvatarDlg::onClick(SceneObject* go) {
    if (maxAvatarCount == 0) return;
    // Adding the count before taking 1 off avoids a negative index: of 5 pictures, 0 steps back to
    // 4.
    if (go->name == "AvatarL") updateAvatar((curAvatarIdx + maxAvatarCount - 1) % maxAvatarCount);
    if (go->name == "AvatarR") updateAvatar((curAvatarIdx + 1) % maxAvatarCount);
    if (go->name != "Submit") return;
    // Stores the picture's own number, not its place in `sprites`.
    LocalDB::updateDefAvatarIdx(sprites[static_cast<std::size_t>(curAvatarIdx)]);
    if (TopBar::instance) TopBar::instance->UpdateTopBarAvatarImg();
    onBack();
}

void ChangeAvatarDlg::updateAvatar(int index) {
    if (maxAvatarCount == 0) return;
    curAvatarIdx = maths::clamp(index, 0, maxAvatarCount - 1);
    if (avatar) avatar->sprite = UiState::getDefAvatar(sprites[static_cast<std::size_t>(curAvatarIdx)]);
}
