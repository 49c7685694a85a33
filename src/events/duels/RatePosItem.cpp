/*
 * Fills leaderboard rows from the rating dialog and animates a copy of the player's row.
 * ScrollCellIndex() gets a row index, updateData() asks the dialog for the player at that index,
 * and the player's own row is handed back to the dialog as myselfItem. The dialog is read once, in
 * created(), so EventRatingDlg::instance has to be set by then. RankChangeAnimationItem works
 * without the dialog, on its own object and a row it is given.
 */
#include "events/duels/RatePosItem.h"

#include "engine/Describe.h"
#include "engine/graphics/Graphics.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "events/duels/EventRatingDlg.h"
#include "events/season/LeagueBadge.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "online/PlayerPicture.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(RatePosItem);
REGISTER_COMPONENT(RankChangeAnimationItem);

void RatePosItem::describe(Describe& d) {
    ScrollCellCallBack::describe(d);
    d.field("rankNumTxt", &RatePosItem::rankNumTxt)
        .field("playerNameTxt", &RatePosItem::playerNameTxt)
        .field("starNumTxt", &RatePosItem::starNumTxt)
        .field("Select", &RatePosItem::Select)
        .field("countryImg", &RatePosItem::countryImg)
        .field("avatarImg", &RatePosItem::avatarImg)
        .field("medalImg", &RatePosItem::medalImg)
        .field("bgImg", &RatePosItem::bgImg)
        .field("myselfBg", &RatePosItem::myselfBg)
        .field("otherPlayerBg", &RatePosItem::otherPlayerBg)
        .field("num1Icon", &RatePosItem::num1Icon)
        .field("num2Icon", &RatePosItem::num2Icon)
        .field("num3Icon", &RatePosItem::num3Icon)
        .field("SubscribeIcon", &RatePosItem::SubscribeIcon)
        .field("battlepassVipIcon", &RatePosItem::battlepassVipIcon)
        .field("topStar", &RatePosItem::topStar);
}

void RatePosItem::created() { eventRatingDlg = EventRatingDlg::instance; }

void RatePosItem::ScrollCellIndex(int idx) {
    // Without a dialog there is no source of players, so the row hides itself.
    if (!eventRatingDlg) return object()->setActive(false);
    itemIdx = idx;
    updateData(idx);
    if (idx == eventRatingDlg->myselfItemIdx()) eventRatingDlg->myselfItem = object();
}

void RatePosItem::updateData(int idx) {
    // Cleared before the lookup, so that a row used again for another index does not keep the
    // previous player's picture.
    if (avatarImg) avatarImg->sprite = nullptr;
    const auto player = eventRatingDlg ? eventRatingDlg->getRankPlayerData(idx) : nullptr;
    if (!player) return;
    // Without a myselfPlayer nobody counts as the player, and the row gets the look of the others.
    const bool isMe = OnlineState::myselfPlayer && player->uid() == OnlineState::myselfPlayer->uid();
    const Color color = isMe ? eventRatingDlg->isMeColor : Color(1);
    for (Text* text : {playerNameTxt.get(), rankNumTxt.get(), topStar ? topStar->get<Text>("StarNum") : nullptr})
        if (text) text->color = color;
    parts::write(playerNameTxt, isMe ? OnlineState::getPlayerName() : player->user().name);
    parts::write(rankNumTxt, std::to_string(player->index));
    parts::show(Select, isMe);
    if (const auto& picture = isMe ? myselfBg : otherPlayerBg; bgImg && picture) bgImg->sprite = picture;
    parts::show(SubscribeIcon, true); // open to everybody, like the pass
    parts::show(battlepassVipIcon, true);

    if (countryImg) countryImg->sprite = UiState::getCountryIconSprite(player->user().country);
    showPlayerPicture(*this, lastAvatarUrl_, avatarImg, player->user().avatarUrl, player->user().defAvatar, isMe);
    // Needs both the row and the rank to match: row 1 with rank 2 shows num2Icon, while row 1 with
    // rank 1 shows no medal. Each pass also hides a medal left from the row's earlier use.
    for (int place = 0; SceneObject * medal : {num1Icon.get(), num2Icon.get(), num3Icon.get()}) {
        parts::show(medal, idx == place && player->index == place + 1);
        ++place;
    }
    showSmallLeague(medalImg, starNumTxt, player->curEventScore());
}

// The start height is not used: the item sets out from where it stands, so the caller has to place
// it first. Only y changes on the way, and the item hides on arrival.
void RankChangeAnimationItem::showAnimation(float, float endPos_y, LayoutElement* myLayoutElement, float myselfItemHeight,
                                            float duration) {
    const Ref<SceneObject> item = object();
    item->setActive(true);
    const Vec3 from = item->position();
    tween::move(item, {from.x, endPos_y, from.z}, duration).onComplete([item] { parts::show(item, false); });
    // Grows to 1.2 in the first half and shrinks back to 1 in the second, so a duration of 1 s
    // gives 0.5 s to each.
    tween::scale(item, Vec3(1.2f), duration / 2).onComplete([item, duration] {
        if (item) tween::scale(item, Vec3(1), duration / 2);
    });
    if (!myLayoutElement) return;
    const Ref<LayoutElement> row = myLayoutElement;
    // The row takes 0.8 s to reach its height whatever the duration of the move.
    tween::value(row, row->preferredSize.y, myselfItemHeight, 0.8f, [row](float height) { row->preferredSize.y = height; });
}
