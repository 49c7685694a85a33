/*
 * Fills a leaderboard window from rankInfo, a list of text rows that both the window and its
 * scroll cells read. Opening it draws the rows still held from before and then asks for new ones;
 * an answer with rows replaces them, an empty one leaves them as they are. Row 0 goes into the
 * player's own line, and a cell fetches its row by index when the scroll list calls it. With no
 * rows at all, the panel gives way to a message.
 */
#include "economy/account/RankDlg.h"

#include <algorithm>
#include <stdexcept>

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/Amount.h"
#include "core/helpers/Tools.h"
#include "economy/shop/ShopDlg.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/io/Json.h"
#include "engine/ui/Ui.h"
#include "online/OnlineState.h"
#include "online/ZubCloud.h"
#include "online/ZubEventTable.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(RankDlg);
REGISTER_COMPONENT(RankItemScrollCallBack);

namespace {

constexpr const char* kEverywhere = "global"; // the flag of no country

// Of the present season; between two seasons the players meet in the list of the career.
std::string eventTag() {
    // The tag picks the leaderboard to ask for and, in setRankInfo(), the member that holds the
    // car, so both follow the same season.
    const std::string tag = XGameConfigs::seasonTag();
    return tag.empty() ? "career" : tag;
}

} // namespace

void RankDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("panel", &RankDlg::panel)
        .field("player", &RankDlg::player)
        .field("verticalScrollRect", &RankDlg::verticalScrollRect)
        .handler("commonClick", &RankDlg::commonClick);
}

void RankDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    globalRankGetting = friendRankGetting = false;
    // Rows kept from an earlier opening are on screen before the new answer is in. Without any,
    // request() puts up "Rank_Asking" right after.
    initRankList();
    // The callback holds nothing of the window, so it may come after the window is gone. An answer
    // that is no number leaves the time as it was.
    ZubCloud::Instance().RequestServerSecTime([](const std::string& answer) {
        if (const auto time = text::parseInt<std::int64_t>(answer)) LocalDB::updateServerTime(*time);
    });
    if (LocalDB::countryCode == "NONE") LocalDB::checkCountryCode();
    request();
}

void RankDlg::request() {
    globalRankGetting = true;
    if (rankInfo.empty()) say("Rank_Asking");
    // The window may be gone when the answer comes, so the Ref is tested first. The flag has to
    // fall before initRankList(), which would otherwise still say "Rank_Asking" after an empty
    // answer. Rows that come while the window is closed are kept for the next opening but not
    // drawn.
    requestLeaderboard(ZubEventTable::dataKey(eventTag()), others, [self = Ref<RankDlg>(this)](const auto& rows) {
        if (!self) return;
        self->globalRankGetting = false;
        if (!rows.empty()) self->take(rows);
        if (self->isShow) self->initRankList();
    });
}

void RankDlg::take(const std::vector<LeaderboardRow>& rows) {
    rankInfo.clear();
    // The order of the values must match the columns RANK, NAME, SCORE, CAR and COUNTRY, by which
    // the rows are read.
    for (const LeaderboardRow& row : rows)
        rankInfo.push_back({std::to_string(row.rank), row.name, amount(row.score), row.car, row.country});
}

// Swaps the list for the message; initRankList() swaps back once there are rows. The message is
// found through the panel's parent, so without a panel no term is written.
void RankDlg::say(const char* term) {
    SceneObject* failed = panel && panel->parent() ? panel->parent()->child("RankFailed") : nullptr;
    parts::show(panel, false);
    parts::show(failed, true);
    if (auto* text = failed ? failed->get<Text>("Detail") : nullptr) text->setTerm(term);
}

void RankDlg::initRankList() {
    if (rankInfo.empty()) {
        say(globalRankGetting ? "Rank_Asking" : "Rank_Offline");
        parts::write(player, "RankNum", "-1");
        parts::write(player, "Name", OnlineState::getPlayerName());
        parts::write(player, "Time", "00:00:00");
        return;
    }
    parts::show(panel, true);
    if (panel) parts::show(panel->parent(), "RankFailed", false);
    const auto& own = rankInfo.front();
    const std::string name = OnlineState::decodeUserName(own[NAME]);
    parts::write(player, "RankNum", own[RANK]);
    parts::write(player, "Name", name);
    parts::write(player, "Time", own[SCORE]);
    // The name on the board, decoded, is also handed to LocalDB whenever rows are drawn.
    LocalDB::updateDriverName(name);
    if (!verticalScrollRect) return;
    // The own row is no cell: 41 rows give 40 cells, 150 rows give 100, and a lone own row gives
    // none.
    verticalScrollRect->totalCount = std::min(static_cast<int>(rankInfo.size()) - 1, others);
    verticalScrollRect->RefillCells();
}

void RankDlg::commonClick(SceneObject* btn) {
    if (btn->name == "Close") return onBack();
    UIManager* windows = UIManager::Instance();
    if (btn->name != "Change" || !windows || globalRankGetting || friendRankGetting) return; // races have no windows
    // Level 0 already allows a new name; only a negative one leads to the shop.
    if (LocalDB::vipLv >= 0)
        MsgFacade::sendMsg(MsgType::ShowChangeNameDlg);
    else
        windows->ShowUI(UIPopup::Shop, ShopDlg::ShopTabState::Vip);
}

void RankDlg::onBack() {
    if (UIManager::Instance()) return BasePopupUI::onBack();
    hide({});
    MsgFacade::sendMsg(MsgType::ShowMaintainDlg);
}

// --- a row

void RankItemScrollCallBack::describe(Describe& d) {
    ScrollCellCallBack::describe(d);
    d.field("rankNumTxt", &RankItemScrollCallBack::rankNumTxt)
        .field("playerNameTxt", &RankItemScrollCallBack::playerNameTxt)
        .field("playerTimeTxt", &RankItemScrollCallBack::playerTimeTxt)
        .field("carNameTxt", &RankItemScrollCallBack::carNameTxt)
        .field("countryImg", &RankItemScrollCallBack::countryImg);
}

void RankItemScrollCallBack::ScrollCellIndex(int idx) {
    if (!rankDlg) rankDlg = object()->getInParents<RankDlg>();
    // Cell 0 stands for row 1, as row 0 is the player's own. With 3 rows, cells 0 and 1 are
    // filled, while cell 2 would need row 3 and is left untouched. A negative idx needs its own
    // test: -1 would come out as place 0, the own row.
    const std::size_t place = static_cast<std::size_t>(idx) + 1;
    if (!rankDlg || idx < 0 || place >= rankDlg->rankInfo.size()) return;
    const auto& row = rankDlg->rankInfo[place];
    parts::write(rankNumTxt, std::to_string(text::parseInt(row[RankDlg::RANK]).value_or(0)));
    parts::write(playerNameTxt, OnlineState::decodeUserName(row[RankDlg::NAME]));
    parts::write(playerTimeTxt, row[RankDlg::SCORE]);
    parts::write(carNameTxt, XGameConfigs::carShowName(row[RankDlg::CAR]));
    if (countryImg) countryImg->sprite = UiState::getCountryIconSprite(row[RankDlg::COUNTRY]);
}

// Spare: nothing in the game calls these.

void RankDlg::setRankInfo(const std::string& dataStr) {
    rankInfo.clear();
    const Json list = json::parseForeign(dataStr);
    if (!list.is_array()) return;
    // Each row starts blank with the flag "global", so a row without "cid" keeps that flag.
    rankInfo.resize(list.size(), {"", "", "", "", kEverywhere});
    try {
        for (std::size_t i = 0; i < list.size(); ++i) {
            const auto rank = text::parseInt(json::textOf(json::member(list[i], "r")));
            const auto time = text::parseInt(json::textOf(json::member(list[i], "s")));
            // The throw leaves the whole loop, not just this row. If row 2 has no rank, rows 0 and
            // 1 stay filled and the list keeps its length.
            if (!rank || !time) throw std::invalid_argument("row " + std::to_string(i) + " has no rank or time");
            auto& row = rankInfo[i];
            row[RANK] = std::to_string(*rank);
            row[SCORE] = Tools::convertToMinuteTime(*time);
            const std::string about = json::textOf(json::member(list[i], "i"));
            if (about.empty()) continue;
            const Json info = json::parseForeign(about);
            if (!info.is_object()) throw std::invalid_argument("row " + std::to_string(i) + " says nothing of its player");
            row[NAME] = json::textOf(json::member(info, "nick"));
            // The season's car goes before the general one: with the tag "career", "career_car" is
            // read first, and "car" only if that is empty.
            const std::string seasonCar = json::textOf(json::member(info, eventTag() + "_car"));
            row[CAR] = !seasonCar.empty() ? seasonCar : json::textOf(json::member(info, "car"));
            if (const std::string country = json::textOf(json::member(info, "cid")); !country.empty()) row[COUNTRY] = country;
        }
    } catch (const std::invalid_argument& failure) {
        Log::error(std::string("parse rank json data error:::\n") + failure.what());
    }
}
