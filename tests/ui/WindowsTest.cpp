/*
 * Builds windows in code and checks how UIManager opens, stacks and closes them, and how the
 * notices take turns. Calls and messages go to the real manager; what came of them is read back as
 * short strings, from the active objects, from the manager's stacks and from a Listener that keeps
 * the messages it hears. Frames pass only through run(), so without it a test looks at what
 * happens within the calls themselves.
 */
#include <gtest/gtest.h>

#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/ui/Ui.h"
#include "ui/BaseUI.h"
#include "ui/NoticeManager.h"
#include "ui/UIManager.h"

namespace {

// The small amount taken off keeps rounding in the sum from adding a step: 0.1 s is five frames,
// even if t comes out just below 0.1.
void run(float seconds) {
    for (float t = 0; t < seconds - 1e-4f; t += 0.02f) Engine::frame(0.02);
}

// Its closing animation, when it has one, takes 0.2 s.
template <typename Base> struct Window : Base {
    bool animated = false, refusesBack = false;
    // Only strings passed as data land here, so a test can tell whether a window was given its
    // data a second time.
    std::vector<std::string> given;
    void show(const Action& shown, const Action& hidden, const MsgBody& data) override {
        Base::show(shown, hidden, data);
        if (auto* text = data.template as<std::string>()) given.push_back(*text);
    }
    // With animated set, the close is over only when the coroutine calls HideAnimationEnd. The
    // this-> is needed: Base depends on the template argument, so a bare run would mean the free
    // function above.
    void PlayHideAnimation() override {
        if (animated)
            this->run(close());
        else
            Base::PlayHideAnimation();
    }
    Task close() {
        co_await seconds(0.2f);
        this->HideAnimationEnd();
    }
    bool CanBack() override { return !refusesBack; }
};

struct Listener : Component, MsgMediator {
    std::vector<std::pair<MsgType, MsgBody>> heard;
    void created() override { MsgFacade::registorMediator(this); }
    void handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) override { heard.emplace_back(msgId, body); }
    std::string told(MsgType kind) const { // "10" for true, then false
        std::string all;
        for (auto& [id, body] : heard)
            if (id == kind) all += body.valueOr(false) ? "1" : "0";
        return all;
    }
};

struct Windows : testing::Test {
    SceneObject* root = SceneObject::create("UI");
    Listener* bus = SceneObject::create("Bus")->add<Listener>();
    UIManager* manager = nullptr;
    SceneObject* tips = nullptr;

    Windows() {
        root->setActive(false); // the manager comes up when the windows stand
        auto* ui = root->add<UIManager>();
        ui->stateUIParent = layer<Window<BaseUI>>(UIType::Screen, {"MainMenu", "Garage", "SelectMatch", "LevelDetail"});
        ui->popupUIParent = layer<Window<BasePopupUI>>(UIType::Popup, {"Shop", "Mail", "Setting"});
        ui->tipUIParent = tips = layer<Window<BaseTip>>(UIType::Tip, {"NeedCar", "GetReward", "RateTip"});
        SceneObject::create("Mask", tips)->setActive(false);
        root->setActive(true);
        manager = UIManager::Instance();
    }
    template <typename W> SceneObject* layer(UIType kind, std::initializer_list<const char*> names) {
        SceneObject* parent = SceneObject::create(std::string(nameOf(kind)), root);
        for (const char* name : names) {
            SceneObject* object = SceneObject::create(name, parent);
            object->setActive(false);
            auto* window = object->add<W>();
            window->uiName = name;
            window->uIType = kind;
        }
        return parent;
    }
    template <typename Base = BaseUI> Window<Base>& window(const char* name) {
        // A window of another kind makes the cast throw, so pop-ups and tips have to be asked for
        // with their own base.
        return dynamic_cast<Window<Base>&>(*manager->GetUI(name));
    }

    // "Garage Shop*": what is seen, the one with the focus has a star, an occupied one a "o".
    std::string seen() {
        std::string all;
        // Lower layers come first, and within a layer the order is that of the children. The Mask
        // among the tips has no BaseUI and is left out.
        for (UIType kind : {UIType::Screen, UIType::Popup, UIType::Tip})
            for (SceneObject* o : root->child(nameOf(kind))->children())
                if (auto* w = o->get<BaseUI>(); w && o->isActive())
                    all += (all.empty() ? "" : " ") + w->uiName + (w->isOccupied ? "o" : "") + (w->hasFocus ? "*" : "");
        return all;
    }
    // Bottom first: the last name is the one on top.
    std::string stack(UIType kind) {
        std::string all;
        for (auto& name : *manager->GetStack(kind)) all += (all.empty() ? "" : " ") + name;
        return all;
    }
};

TEST_F(Windows, ScreensReplaceOneAnotherAndComeBack) {
    manager->ShowUI(UIScreen::Garage, "first");
    manager->ShowUI(UIScreen::Garage, "again"); // on top already
    manager->ShowUI(UIScreen::SelectMatch);
    manager->ShowUI(UIScreen::LevelDetail);
    EXPECT_EQ(seen(), "LevelDetail*");
    EXPECT_EQ(stack(UIType::Screen), "Garage SelectMatch LevelDetail");
    MsgFacade::sendMsg(MsgType::OnBack);
    EXPECT_EQ(seen(), "SelectMatch*");
    MsgFacade::sendMsg(MsgType::OnBack, false);
    EXPECT_EQ(seen(), "Garage*");
    // One entry: a screen that is on top already is not shown again, and coming back to it does
    // not repeat its data.
    EXPECT_EQ(window("Garage").given, std::vector<std::string>{"first"});
    window("Garage").refusesBack = true; // else the exit flow opens
    manager->OnBack(true);
    EXPECT_EQ(seen(), "Garage*");
}

TEST_F(Windows, PopupsAndTipsStackAsTheirKindSays) {
    manager->ShowUI(UIScreen::Garage);
    window<BasePopupUI>("Shop").monopolistic = true;
    manager->ShowUI(UIPopup::Shop);
    EXPECT_EQ(seen(), "Garageo Shop*");
    manager->ShowUI(UIPopup::Mail);
    // Mail takes the place of Shop, and with the monopolist gone Garage is no longer occupied.
    EXPECT_EQ(seen(), "Garage Mail*");
    manager->ShowUI(UITip::NeedCar);
    manager->ShowUI(UITip::GetReward);
    EXPECT_EQ(seen(), "Garage Mail NeedCar GetReward*");
    manager->ShowUI(UIPopup::Setting); // below the tips
    manager->ShowUI(UIScreen::SelectMatch);
    // A new screen and a new pop-up replace their own kind under the tips, but the focus stays
    // with the top tip.
    EXPECT_EQ(seen(), "SelectMatch Setting NeedCar GetReward*");
    manager->HideUI(UITip::NeedCar); // from below another one
    EXPECT_EQ(seen(), "SelectMatch Setting GetReward*");
    manager->OnBack(true);
    EXPECT_EQ(seen(), "SelectMatch Setting*");
    manager->OnBack(true);
    EXPECT_EQ(seen(), "SelectMatch*");
    EXPECT_EQ(stack(UIType::Popup), "");
}

TEST_F(Windows, ClosingAllTipsStopsAtOneThatRefuses) {
    manager->ShowUI(UIScreen::Garage);
    for (UITip tip : {UITip::NeedCar, UITip::GetReward, UITip::RateTip}) manager->ShowUI(tip);
    window<BaseTip>("GetReward").refusesBack = true;
    // Closing goes from the top: RateTip goes, GetReward refuses, and NeedCar below it is not
    // touched.
    EXPECT_FALSE(manager->ClearUIStack(UIType::Tip));
    EXPECT_EQ(stack(UIType::Tip), "NeedCar GetReward");
    window<BaseTip>("GetReward").refusesBack = false;
    EXPECT_TRUE(manager->ClearUIStack(UIType::Tip));
    EXPECT_EQ(seen(), "Garage*");
}

TEST_F(Windows, UnknownNamesAreLoggedAndChangeNothing) {
    std::vector<std::string> log;
    int id = Log::subscribe([&](const std::string& line, const std::string&, LogType) { log.push_back(line); });
    manager->ShowUI(UIScreen::Garage);
    manager->ShowUI(UITip::VideoMain);
    manager->ShowUI(UIType::Popup, "NeedCar");
    manager->HideUI(UIPopup::Upgrade);
    manager->HideUI(UIScreen::MainMenu); // known, but not open
    Log::unsubscribe(id);
    // Three lines for four calls that find nothing to do: hiding a window that exists but is
    // closed is not logged.
    EXPECT_EQ(log, (std::vector<std::string>{"Cant Get UI gameobject name:VideoMain", "This UI Is not Popup,name:NeedCar",
                                             "Cant Get UI gameobject name: Upgrade"}));
    EXPECT_EQ(seen(), "Garage*");
}

// Windows that open others from their callbacks: never two pop-ups, nobody with the focus below another.
TEST_F(Windows, CallbacksOpenFurtherWindows) {
    manager->ShowUI(UIScreen::Garage);
    manager->ShowUI(UIPopup::Shop, {}, {}, [&] { manager->ShowUI(UIPopup::Mail); });
    manager->HideUI(UIPopup::Shop);
    EXPECT_EQ(seen(), "Garage Mail*");

    manager->ShowUI(UIPopup::Shop, {}, {}, [&] { manager->ShowUI(UIPopup::Mail); });
    // Setting pushes Shop out, whose callback asks for Mail in the middle of this call; the window
    // of the outer call wins.
    manager->ShowUI(UIPopup::Setting);
    EXPECT_EQ(seen(), "Garage Setting*");
    EXPECT_EQ(stack(UIType::Popup), "Setting");

    // Here the callback comes from showing: Mail is the later wish and replaces Shop, which has
    // just opened.
    manager->ShowUI(UIPopup::Shop, {}, [&] { manager->ShowUI(UIPopup::Mail); });
    EXPECT_EQ(seen(), "Garage Mail*");
    EXPECT_EQ(stack(UIType::Popup), "Mail");

    manager->HideUI(UIPopup::Mail);
    manager->ShowUI(UIScreen::SelectMatch, {}, {}, [&] { manager->ShowUI(UIScreen::LevelDetail); });
    manager->ShowUI(UIScreen::MainMenu);
    EXPECT_EQ(seen(), "MainMenu*");

    // Shop asks for itself whenever it is hidden, which could go round without end; opening Mail
    // must come to a stop with Mail on top. It is a std::function because an auto lambda could not
    // name itself.
    std::function<void()> endless = [&] { manager->ShowUI(UIPopup::Shop, {}, {}, endless); };
    endless();
    manager->ShowUI(UIPopup::Mail);
    EXPECT_EQ(manager->PeekUI(UIType::Popup), "Mail");
}

TEST_F(Windows, AWindowReopenedWhileItClosesStays) {
    window("SelectMatch").animated = window("Garage").animated = true;
    manager->ShowUI(UIScreen::Garage);
    manager->ShowUI(UIScreen::SelectMatch);
    // The close takes 0.2 s, so OnBack reopens Garage halfway. The second that follows runs past
    // the old end, which must not hide the window.
    run(0.1f); // Garage still fades
    manager->OnBack(true);
    run(1);
    EXPECT_EQ(seen(), "Garage*");
    EXPECT_TRUE(window("Garage").isShow);

    int closed = 0;
    window("Garage").hide([&] { // opened again from its own callback
        ++closed;
        window("Garage").show({}, {}, {});
    });
    run(1);
    EXPECT_EQ(closed, 1);
    EXPECT_TRUE(window("Garage").isShow && window("Garage").object()->isActive());
}

TEST_F(Windows, ShowAndHideAreAnnounced) {
    std::string order;
    // Notes how many messages were out when a callback ran. "shown0 hidden1" means that each
    // callback comes before the message of its own step: none is out at the first, only the one of
    // showing at the second.
    auto note = [&](const char* what) {
        return [&order, what, this] { order += what + std::to_string(bus->heard.size()) + " "; };
    };
    BaseUI& shop = window<BasePopupUI>("Shop");
    shop.show(note("shown"), note("hidden"), {});
    shop.hide({});
    shop.hide({}); // inactive: announced only
    EXPECT_EQ(order, "shown0 hidden1 ");
    ASSERT_EQ(bus->heard.size(), 3u);
    EXPECT_EQ(bus->heard[2].first, MsgType::OnUIHide);
    EXPECT_EQ(*bus->heard[2].second.as<std::string>(), "Shop");
}

TEST_F(Windows, TheGarageIsBlurredOnlyWhileItsPopupIsOpen) {
    auto& shop = window<BasePopupUI>("Shop");
    shop.enableGarageBlur = true;
    shop.show({}, {}, {});
    // The blur must not wait for game time, which stands still here.
    Clock::setScale(0);
    run(0.2f);
    EXPECT_EQ(bus->told(MsgType::SetGarageBlurState), "11");
    shop.hide({});
    shop.show({}, {}, {});
    shop.hide({});
    run(0.2f);
    // Opening sends true at once and again a little later. The second opening is closed before
    // that, so its repeat is dropped and the row ends with 0.
    EXPECT_EQ(bus->told(MsgType::SetGarageBlurState), "11010");
}

TEST_F(Windows, TipsShareOneMask) {
    SceneObject* mask = tips->child("Mask");
    manager->ShowUI(UITip::NeedCar);
    EXPECT_TRUE(mask->isActive());
    manager->ShowUI(UITip::RateTip);
    manager->HideUI(UITip::RateTip);
    EXPECT_TRUE(mask->isActive()); // the lower one is still open
    manager->HideUI(UITip::NeedCar, [&] { manager->ShowUI(UITip::GetReward); });
    EXPECT_TRUE(mask->isActive()); // under the one that follows
}

TEST_F(Windows, InputComesBackAfterTheLastCall) {
    SceneObject* input = SceneObject::create("EventSystem");
    input->add<EventSystem>();
    manager->ShowUI(UIScreen::Garage);
    manager->ShowUI(UIPopup::Shop);
    manager->DisableUIInteractable(1);
    run(0.5f);
    manager->DisableUIInteractable(1);
    manager->OnBack(true);
    // 1.4 s in: the first call ran out at 1.0, but the second, made at 0.5, holds until 1.5. The
    // step back was ignored meanwhile.
    run(0.9f);
    EXPECT_EQ(seen(), "Garage Shop*");
    EXPECT_FALSE(input->isActive());
    run(0.2f);
    EXPECT_TRUE(input->isActive());
    manager->DisableUIInteractable(1);
    manager->SetUIInteractable(true);
    manager->OnBack(true);
    EXPECT_EQ(seen(), "Garage*");
}

// --- notices

struct Notices : testing::Test {
    SceneObject* root = SceneObject::create("Notices");
    Listener* bus = SceneObject::create("Bus")->add<Listener>();
    SceneObject *toast = SceneObject::create("Toast", root), *network = SceneObject::create("Network", root);
    Text* text = SceneObject::create("Text", toast)->add<Text>();
    Notices() {
        auto* manager = root->add<NoticeManager>();
        manager->normalNotice = toast;
        manager->netWorkingNotice = network;
        toast->setActive(false);
        network->setActive(false);
    }
    std::string shown() const { return toast->isActive() ? text->text : ""; }
};

TEST_F(Notices, TextsWaitForOneAnother) {
    for (const char* line : {"one", "two", "three"}) NoticeManager::SetNotice(UINoticeType::Normal, line);
    EXPECT_EQ(shown(), "one");
    // Each line has about two seconds: "one" until 2, "two" until 4, "three" until 6. The checks
    // fall at 1.9, 2.1, 4.1 and 6.1.
    run(1.9f);
    EXPECT_EQ(shown(), "one");
    run(0.2f);
    EXPECT_EQ(shown(), "two");
    run(2);
    EXPECT_EQ(shown(), "three");
    run(2);
    EXPECT_EQ(shown(), "");
    NoticeManager::SetNotice(UINoticeType::Normal, "later");
    EXPECT_EQ(shown(), "later");
}

TEST_F(Notices, AHammeredButtonDoesNotFillTheLine) {
    for (int i = 0; i < 20; ++i) NoticeManager::SetNotice(UINoticeType::Normal, "no gold");
    NoticeManager::SetNotice(UINoticeType::Normal, "news");
    run(2.1f);
    run(2);
    // Twenty calls make two turns, not twenty: "no gold" shows until 2 and once more until 4, then
    // "news" comes.
    EXPECT_EQ(shown(), "news");
}

TEST_F(Notices, TheNetworkNoticeClosesOneSecondAfterTheFirstRequest) {
    NoticeManager::SetNotice(UINoticeType::NetWorking);
    run(0.5f);
    NoticeManager::SetNotice(UINoticeType::NetWorking);
    // 0.98 s after the first request, and 1.04 s after the next run: the second request at 0.5
    // does not prolong the notice.
    run(0.48f);
    EXPECT_TRUE(network->isActive());
    run(0.06f);
    EXPECT_FALSE(network->isActive());
    NoticeManager::SetNotice(UINoticeType::NetWorking);
    destroyNow(root); // the hide that is due finds nothing
    run(2);
    NoticeManager::SetNotice(UINoticeType::NetWorking);
    // True on opening, false on closing, true on opening again. The repeated request adds nothing,
    // and once the manager is gone neither the pending hide nor a new request sends anything.
    EXPECT_EQ(bus->told(MsgType::UpdateTipsState), "101");
}

} // namespace
