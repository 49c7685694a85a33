/*
 * Feeds push texts to XGlobal and checks which of them become a gift. A gift shows in two places
 * that must agree, the LocalDB::hasReturnGift flag and the XGlobal::returnGift object. Claiming it
 * ends with LocalDB::deleteReturnGift.
 */
#include <gmock/gmock.h>

#include "core/store/StoreKeys.h"
#include "online/Online.h"

namespace {

struct Push : Online {
    std::string gift(const std::string& id, const std::string& goods) {
        return json::write({{"mType", "0"}, {"mID", id}, {"goods", goods}});
    }
};

TEST_F(Push, AGiftForAPlayerWhoWasAwayComesOnce) {
    XGlobal::onReceiveNotificationData(gift("Gold", "t:1,i:1,n:500;t:1,i:2,n:20;broken,entry"));
    ASSERT_TRUE(LocalDB::hasReturnGift && XGlobal::returnGift);
    // Three entries come in, but "broken,entry" is dropped without spoiling the two readable ones.
    ASSERT_EQ(XGlobal::returnGift->goods.size(), 2u);
    EXPECT_EQ(XGlobal::returnGift->goods[1].goodsNum, 20);
    EXPECT_EQ(XGlobal::returnGift->goods[1].goodsId, Goods::GoodsId::Diamond);
    LocalDB::updateGold(7);
    LocalDB::deleteReturnGift();
    EXPECT_EQ(Settings::getFloat("Gold"), LocalDB::gold);
    XGlobal::onReceiveNotificationData(gift("Gold", "t:1,i:1,n:500"));
    EXPECT_FALSE(LocalDB::hasReturnGift || XGlobal::returnGift) << "claimed";

    // Gift b is left unclaimed, so the loop shows that a bad message also clears a waiting gift.
    XGlobal::onReceiveNotificationData(gift("b", "t:1,i:1,n:500"));
    for (const std::string& bad : {gift("c", ""), gift("d", "t:1,i:1,n:x"), gift("e", "t:1,i:1,n:-500"), gift("f", "a,b,c")}) {
        XGlobal::onReceiveNotificationData(bad);
        EXPECT_EQ(LocalDB::hasReturnGift, XGlobal::returnGift != nullptr) << bad;
        EXPECT_FALSE(LocalDB::hasReturnGift) << "no earlier gift stands in";
    }
    // With the key gone, a message below that stored something would bring it back.
    Settings::deleteKey(keys::returnGift.text);
    for (const char* other : {"", "nonsense", "[]", R"({"mType":1,"mID":"g"})", R"({"mID":"g"})"})
        XGlobal::onReceiveNotificationData(other);
    EXPECT_FALSE(Settings::hasKey(keys::returnGift.text));
}

} // namespace
