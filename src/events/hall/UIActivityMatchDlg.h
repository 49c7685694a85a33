#pragma once

#include <memory>
#include <vector>

#include "core/MsgFacade.h"
#include "engine/Object.h"
#include "events/ActivityMatchData.h"
#include "garage/career/UIMatchDetailCarItem.h"
#include "ui/BaseUI.h"

class ActivityMatchRewardItem;
class Animator;
class RawImage;
class RectTransform;
class Text;

// The ladder of matches, the screen "ActivityMatch": its levels with what they pay, the race that comes next, the cars for it.
class UIActivityMatchDlg : public BaseUI, public MsgMediator, public MatchCarOwner {
public:
    static void describe(Describe& d);

    std::shared_ptr<ActivityMatchData> curActivityMatchData; // kept while the screen shows it, whatever is announced
    Ref<RectTransform> rewardItemContent, progressBarRect;
    std::vector<Ref<ActivityMatchRewardItem>> items;
    Ref<Text> winCountTxt, winCountProgressTxt, matchTypeTxtLoc, needTxt;
    Ref<Animator> winCountTxtAnimator;
    Ref<RawImage> trackImg;
    Ref<SceneObject> joinBtnContent, playBtnContent, startRacingBtn, replayBtn, joinFreeBtnTrans, joinDiamondBtnTrans,
        joinDiamond_BlackBtnTrans, joinVipBtnTrans, buyCarBtn, completeBtn;
    Ref<SceneObject> failedFlagContent; // a child for each lost race, whose first child is its mark
    Ref<SceneObject> carItemContent, noCarFlag;
    std::vector<Ref<UIMatchDetailCarItem>> carItems;
    std::vector<const XGameConfigs::Car*> canUseCarDataList;
    int curSelectItemIdx = 0;
    Ref<SceneObject> btnGotoTxtObj, btnMaintainTxtObj, btnMaintainingTxtObj; // labels of the car's button

    const XGameConfigs::Match* match() const override { return match_; }
    float needPerformance() const override { return match_ ? static_cast<float>(match_->needPerformance) : 0; }
    const XGameConfigs::Car* GetCarCfg(int itemIdx) const override;
    void SelectItem(int idx) override;
    void UpdateRaceBtnState(bool canUnlockState) override;
    void UpdateRaceBtnState() { UpdateRaceBtnState(false); }
    bool CheckCarCanUse(const XGameConfigs::Car& car) const; // now, and strong enough
    int GetCanSelectCarItemIdx() const;
    void OnClick(SceneObject* pressed);

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void GainFocus() override;
    void Occupied(const std::string& uiName) override;
    void ReleaseOccupied() override;
    bool CanBack() override;
    void created() override { MsgFacade::registorMediator(this); }
    void destroyed() override { MsgFacade::removeMediator(this); }
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

private:
    bool takeSeries(); // false: there is no ladder
    void leave();
    void rebuild();
    void RefreshLadder();
    void RefreshUI();
    void RefreshCars();
    void scrollToCar();
    void RefreshWinCountUI();
    void RefreshFailedFlag();
    void showWins();
    void showProgress();
    void showLosses();
    void BuyReplay();
    void StartRacing();
    void openCar();
    const XGameConfigs::Match* match_ = nullptr;
    bool carChosen_ = false; // since the screen opened; from then on only the player chooses another one
};
