/*
 * Takes the answer to a rating prompt: both buttons close the tip, and "SubmitBtn" then leads on
 * to VornSdk::Rate() from three stars up, or to the feedback tip below that.
 */
#include "economy/account/RateTip.h"

#include "core/LocalDB.h"
#include "core/services/VornSdk.h"
#include "engine/Describe.h"
#include "engine/SceneObject.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(RateTip);

void RateTip::describe(Describe& d) {
    BaseTip::describe(d);
    d.handler("OnClick", &RateTip::OnClick);
}

void RateTip::OnClick(SceneObject* go) {
    if (go->name == "LatterBtn") onBack();
    if (go->name != "SubmitBtn") return;
    // Noted before the stars are looked at, so a low rating counts as rated too.
    LocalDB::updatePlayerRated(true);
    onBack();
    if (selectedRateStarCount > 2)
        VornSdk::Rate();
    else if (UIManager* windows = UIManager::Instance())
        windows->ShowUI(UITip::Feedback);
}
