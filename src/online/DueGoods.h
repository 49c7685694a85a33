#pragma once
// Goods from the server: reading them, and paying them exactly once. The server is told first that the player takes them; when
// its answer is lost, the goods stand here until it becomes clear whether it heard.

#include <string>
#include <string_view>
#include <vector>

#include <nlohmann/json_fwd.hpp>

#include "core/Goods.h"

namespace due {

// [{"goods_type": .., "goods_id": .., "goods_num": ..}]. Throws std::invalid_argument for goods that this game does not have.
std::vector<Goods::NewGoodsData> readGoods(const nlohmann::ordered_json& list);

// Keys are "mail:" or "code:" and the id.
// On the disk at once. False, and nothing is promised, when the disk refuses: the server must not be told then.
bool promise(const std::string& key, const std::vector<Goods::NewGoodsData>& goods);
bool isPromised(const std::string& key);
void forget(const std::string& key);
std::vector<std::string> idsOf(std::string_view kind); // "mail:"
// Gives what was promised and forgets the promise, together or not at all. False when there is none. Save afterwards.
bool pay(const std::string& key, Goods::GoodSource source);

} // namespace due
