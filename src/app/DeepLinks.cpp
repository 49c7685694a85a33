// Links from outside that ask for a window of the garage.

#include <algorithm>

#include "app/UIMainMenu.h"
#include "core/LocalDB.h"
#include "garage/windows/GarageScene.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/UIManager.h"

using Link = OnlineState::DeepLinkType;

bool OnlineState::CheckCanJumpFromMainMenu() {
    return UIManager::Instance() && !LocalDB::hasInnerGameForceGuide && UIMainMenu::localCarABLoadCompleted;
}

// Jumping straight to a window asks for more than the main menu's own conditions: no tutorial may
// be running, the menu must exist, and something else must be on top of it. The null test comes
// first because the later terms use the pointer.
bool OnlineState::CheckCanJumpToTargetPageAtNow() {
    UIManager* windows = UIManager::Instance();
    const std::string title(nameOf(UIScreen::MainMenu));
    return windows && !Pim::UI_TutorManager::GetInstance()->IsTutoring() && windows->GetUI(title) && CheckCanJumpFromMainMenu() &&
           windows->GetTopScreenName() != title;
}

void OnlineState::OnDeepLinkReceived(const std::string& text) {
    static constexpr std::pair<std::string_view, Link> links[] = {{"LoginReward", Link::LoginReward},
                                                                  {"EmailReward", Link::Mail},
                                                                  {"SpecialEvent", Link::ActivityMatch},
                                                                  {"BattlePass", Link::EventBattle}};
    const auto* known = std::ranges::find(links, text, &std::pair<std::string_view, Link>::first);
    const Link link = known == std::end(links) ? Link::None : known->second;
    const bool toEvents = link == Link::ActivityMatch || link == Link::EventBattle;
    // Leaving here keeps DeepLinkData untouched, so an earlier link that still waits is not lost.
    if (toEvents && LocalDB::eventGuideState) return;

    const bool now = CheckCanJumpToTargetPageAtNow();
    // A link that can be followed at once leaves nothing waiting. Otherwise it replaces the one
    // stored before, and an unknown text stores None.
    DeepLinkData = now ? Link::None : link;
    UIManager* windows = UIManager::Instance();
    if (!windows) return;
    if (now) {
        if (link == Link::None) return;
        GarageScene::openLink(link);
        // Popups are cleared only for the two event links, and only if clearing the tips returned
        // true.
        if (windows->ClearUIStack(UIType::Tip) && toEvents) windows->ClearUIStack(UIType::Popup);
    } else if (windows->GetTopScreenName() == nameOf(UIScreen::MainMenu) && CheckCanJumpFromMainMenu())
        windows->ShowUI(UIScreen::Garage); // it opens the link's window
}
