#pragma once

#include "economy/Granting.h"
#include "ui/BaseUI.h"

class Animator;
class Image;
class Text;

// Shows what the player has got, one good after the other; a chest bursts open first. Everything in XGlobal::goodsToShow is the
// player's already, so nothing is lost when this is closed early. Data: a GetGoodTipDataPack, which it grants, or nothing.
class GetGoodTip : public BaseTip, public GoodsPacks {
public:
    static void describe(Describe& d);

    Ref<SceneObject> normalPanel, chestPanel;
    Ref<SceneObject> accPanel;        // "Acc" skips the opening of a chest
    Ref<SceneObject> boxAnimaContent; // a box for each kind of chest, named after it, with an animation "openbox"
    Ref<Image> goodIcon;
    Ref<Text> goodName, goodNum;

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    bool CanBack() override;       // goes on by a step: nothing that was won stays unseen
    void OnClick(SceneObject* go); // "Next...", "Ok...", "Preview...", "Acc"
    void destroyed() override;

private:
    void reveal(); // the next good, or the end
    void revealGood();
    void revealChest(SceneObject* box);
    Task open();                         // a chest: offers to skip, then the last buttons
    void showButtons(const char* panel); // "Nor" or "Chest"
    void skip();

    Goods::NewGoodsData _curNewGoods;
    bool revealing_ = false; // a good is on screen
    Ref<Animator> curChestAnimator;
    TaskHandle opening_;
};
