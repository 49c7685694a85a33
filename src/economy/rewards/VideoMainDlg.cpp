/*
 * Offers gold and diamonds for watching a video, and can close by itself. show() reads from the
 * data whether to count down, and init() fetches both amounts and writes them. frame() runs the
 * countdown until it ends or until onClick() starts a video, which stops it. Once the video has
 * paid, gold and diamonds fly from their labels, the dialog closes and RewardTimers is told to
 * claim the reward.
 */
#include "economy/rewards/VideoMainDlg.h"

#include <algorithm>
#include <cmath>

#include "core/Action.h"
#include "core/GoodsTypes.h"
#include "core/MsgFacade.h"
#include "core/helpers/Amount.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "economy/RewardTimers.h"
#include "economy/RewardVideos.h"
#include "economy/rewards/GoodsFlight.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/ui/Ui.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(VideoMainDlg);

void VideoMainDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("diamondTxt", &VideoMainDlg::diamondTxt)
        .field("goldTxt", &VideoMainDlg::goldTxt)
        .field("leftTimeTxt", &VideoMainDlg::leftTimeTxt)
        .field("leftTimeGo", &VideoMainDlg::leftTimeGo)
        .handler("onClick", &VideoMainDlg::onClick);
}

void VideoMainDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    autoHide = data.valueOr(false);
    // Set anew at each show, as an earlier countdown may have used it up.
    autoHideTime = 10;
    init();
    parts::write(leftTimeTxt, "10s");
    parts::show(leftTimeGo, autoHide);
}

void VideoMainDlg::init() {
    RewardTimers::getVideoMainReward(goldNum, diamondNum);
    parts::write(goldTxt, amount(goldNum));
    parts::write(diamondTxt, amount(diamondNum));
}

void VideoMainDlg::onClick(SceneObject* go) {
    if (go->name == "VideoMainBg" || go->name == "Btn-Close") return onBack();
    if (go->name != "Btn_VideoWatch") return;
    // Without a video the failure is only recorded: the dialog stays open, and a running countdown
    // goes on.
    if (!VornSdk::HasRewardAd()) return AnalyticsState::TrackEvent_Pim("AD_Video", "Video_Main", "Failed");
    autoHide = false; // the video takes longer
    parts::show(leftTimeGo, false);
    RewardVideos::showRewardAd([self = Ref<VideoMainDlg>(this)] {
        if (self) {
            flyToCounter({.newGoodsType = Goods::NewGoodsType::Gold}, self->goldTxt ? self->goldTxt->object() : nullptr);
            flyToCounter({.newGoodsType = Goods::NewGoodsType::Diamond}, self->diamondTxt ? self->diamondTxt->object() : nullptr);
            self->onBack();
        }
        // Outside the test, so the reward is claimed even if the dialog is gone when the video
        // ends.
        RewardTimers::claimVideoMainReward();
    });
}

void VideoMainDlg::frame() {
    if (!isShow || !autoHide) return;
    autoHideTime -= Clock::delta();
    // Rounded up: 9.2 left reads "10s", and "0s" comes only when the time is out.
    parts::write(leftTimeTxt, std::to_string(static_cast<int>(std::ceil(std::max(0.0f, autoHideTime)))) + "s");
    if (autoHideTime > 0) return;
    // Cleared first, so that later frames don't call onBack() again while the dialog closes.
    autoHide = false;
    onBack();
}
