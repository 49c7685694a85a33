/*
 * Fills one row of the season's leaderboard and handles a tap on its like button. created() finds
 * the leaderboard above the row once; from then on ScrollCellIndex() asks it for the player at a
 * list index and updateData() writes the fields. The tap looks the player up again through the
 * stored index, so the count it raises is the one in the shared list.
 */
#include "events/season/UIEventBattleRankItem.h"

#include "core/LocalDB.h"
#include "core/helpers/Amount.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/ui/Ui.h"
#include "events/season/LeagueBadge.h"
#include "events/season/UIEventBattleRank.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "online/PlayerPicture.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(UIEventBattleRankItem);

void UIEventBattleRankItem::describe(Describe& d) {
    using I = UIEventBattleRankItem;
    ScrollCellCallBack::describe(d);
    d.field("eventLevelIcon", &I::eventLevelIcon)
        .field("countryImg", &I::countryImg)
        .field("avatarImg", &I::avatarImg)
        .field("eventLevelStarNumTxt", &I::eventLevelStarNumTxt)
        .field("rankNumTxt", &I::rankNumTxt)
        .field("nameTxt", &I::nameTxt)
        .field("likeNumTxt", &I::likeNumTxt)
        .field("likeBtn", &I::likeBtn)
        .field("bgImg", &I::bgImg)
        .field("topThreeBg", &I::topThreeBg)
        .field("normalBg", &I::normalBg)
        .field("myselfBg", &I::myselfBg)
        .field("num1Icon", &I::num1Icon)
        .field("num2Icon", &I::num2Icon)
        .field("num3Icon", &I::num3Icon)
        .handler("onLikeClick", &I::onLikeClick);
}

void UIEventBattleRankItem::created() { battleRankDlg = object()->getInParents<UIEventBattleRank>(); }

void UIEventBattleRankItem::ScrollCellIndex(int idx) {
    itemIdx = idx;
    // List indexes count from 0 and ranks from 1: index 0 is shown as rank 1.
    if (battleRankDlg) updateData(battleRankDlg->getRankItemPlayer(idx), idx + 1);
}

// The season's tag is part of the key, so a like given under one tag does not count as given under
// another.
static std::string likeKey(const ParsePlayer& player) { return XGameConfigs::seasonTag() + player.uid(); }

void UIEventBattleRankItem::updateData(ParsePlayer* player, int rankIdx) {
    // Without a player the row keeps what it showed before.
    if (!player) return;
    const ZubUserTable& user = player->user();
    const bool isMe = OnlineState::myselfPlayer && player->uid() == OnlineState::myselfPlayer->uid();
    const bool topThree = rankIdx >= 1 && rankIdx <= 3;
    // Ranks 1 to 3 hide the number and show one medal instead; a rank of 0 or less reads "10000+".
    parts::write(rankNumTxt, rankIdx > 0 ? std::to_string(rankIdx) : "10000+");
    parts::show(rankNumTxt ? rankNumTxt->object() : nullptr, !topThree);
    parts::show(num1Icon, rankIdx == 1);
    parts::show(num2Icon, rankIdx == 2);
    parts::show(num3Icon, rankIdx == 3);
    if (countryImg) countryImg->sprite = UiState::getCountryIconSprite(user.country);
    showSmallLeague(eventLevelIcon, eventLevelStarNumTxt, player->curEventScore());
    parts::write(likeNumTxt, amount(player->event().likeNum));
    parts::write(nameTxt, isMe ? OnlineState::getPlayerName() : OnlineState::decodeUserName(user.name));
    // The own row's background goes before that of the top three: on rank 2 the player gets
    // myselfBg, yet keeps the medal.
    if (bgImg) bgImg->shape = isMe ? myselfBg : topThree ? topThreeBg : normalBg;

    showPlayerPicture(*this, lastAvatarUrl, avatarImg, isMe ? ownPictureAddress() : user.avatarUrl,
                      isMe ? LocalDB::defAvatarIdx : user.defAvatar, isMe);

    if (!likeBtn) return;
    likeBtn->object()->setActive(isMe || topThree);
    // The own row shows the button but cannot press it.
    likeBtn->interactable = !isMe && !OnlineState::isPlayerLiked(likeKey(*player));
}

void UIEventBattleRankItem::onLikeClick() {
    if (likeBtn) likeBtn->interactable = false;
    ParsePlayer* player = battleRankDlg ? battleRankDlg->getRankItemPlayer(itemIdx) : nullptr;
    if (!player || !player->eventTable || !XGameConfigs::season()) return Log::error("Like Failed");
    // A player already liked is left alone, so one key raises the count once.
    if (OnlineState::isPlayerLiked(likeKey(*player))) return;
    OnlineState::likePlayer(likeKey(*player));
    parts::write(likeNumTxt, amount(++player->eventTable->likeNum));
    player->saveEventLikeNumInfo({}, XGameConfigs::seasonTag());
}
