#pragma once

#include <vector>

#include "engine/Names.h"
#include "ui/BaseUI.h"

class Text;
class Toggle;

// The garage's shop: gold for diamonds, money for videos, VIP levels. Data: a ShopTabState, what brought the player here.
class ShopDlg : public BasePopupUI {
public:
    NESTED_ENUM(ShopTabState, None, Gold, Diamond, Vip, CarGift, NoGold, NoDiamond)
    struct VipDetail { // one level's row; a text with a parameter names the discount
        static void describe(Describe& d);
        std::vector<Ref<Text>> details;
    };
    static void describe(Describe& d);

    Ref<Toggle> diamondTg;
    Ref<SceneObject> diamondContent, vipContent; // the two pages
    Ref<Text> curVipLvTxt, cardVipLvTxt;
    Ref<Text> goldCountDownTxt, diamondCountDownTxt; // labels of the buttons for free money
    Ref<SceneObject> freeCoinBtn;                    // diamonds for a video
    std::vector<VipDetail> vipDetails;
    bool rewardAdsFreeCoinCountingDown = false;
    int curVipPage = 0; // as asked for, also beyond the last row

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void frame() override;

    void commonClick(SceneObject* btn);
    void onDiamondTab(bool state);
    void onVipTab(bool state);
    void updateVipPage(int page);
    void updateVipState();
    void updateFreeCoinState(bool ready); // its pause is over
    void updateFreeDiamondState(bool ready);
    void checkRewardAdsFreeCoinState();

    // Spare: nothing in the game calls these.
    void getFreeMoneySuccess() { updateFreeMoney(); }
    void setShopTab(ShopTabState) {}

private:
    void greet(ShopTabState tab);
    void updateFreeMoney();
    bool playsMusic_ = false;
};
