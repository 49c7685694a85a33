// The way between title, garage and races, as a player goes it.

#include <gtest/gtest.h>

#include <set>

#include "app/LoadingScreen.h"
#include "app/UIMainMenu.h"
#include "content/AssetBundleTool.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/VornSdk.h"
#include "economy/rewards/TipManager.h"
#include "engine/World.h"
#include "engine/graphics/Renderer.h"
#include "engine/io/Settings.h"
#include "engine/ui/Ui.h"
#include "engine/ui/WorldCover.h"
#include "events/CasinoStake.h"
#include "garage/windows/ProfileDialogs.h"
#include "garage/windows/TopBar.h"
#include "race/RaceScene.h"
#include "testkit/FullDisk.h"
#include "testkit/GameRun.h"
#include "testkit/Garage.h"
#include "ui/NoticeManager.h"
#include "ui/SmallTips.h"
#include "ui/UIManager.h"

namespace {

// Starts the whole game with its default scene, so each test begins at the title and has to walk
// to the garage first.
struct Played : testing::Test {
    GameRun game;
    bool isIn(const char* scene) { return World::sceneName() == scene; }
    // The scene already has its new name while the loading screen still lies over it. Waiting for
    // the button and for the end of the loading screen makes sure that the next key reaches the
    // garage.
    void toGarage() {
        game.runUntil([&] { return isIn("Garage") && game.isShown("Garage/Car/Races/Btn-Career") && !UILoading::instance; }, 20,
                      "the garage");
        game.frame();
    }
    // Outside a race there is no instance, so it is checked before its flag.
    bool isRacing() { return RaceScene::instance && RaceScene::instance->racingStarted; }
    int loadingScreens() { return static_cast<int>(World::all<UILoadingInit>(true).size()); }
};

TEST_F(Played, FromTheTitleIntoARaceAndBackByKeys) {
    game.runUntil([&] { return game.isShown("MainMenu"); }, 3, "the title screen");
    game.press(Key::Escape); // does nothing here
    EXPECT_TRUE(game.isShown("MainMenu"));
    toGarage();
    EXPECT_FALSE(game.isShown("MainMenu"));
    EXPECT_TRUE(UIMainMenu::GetCarABLoadCompletedState());

    game.press(Key::Escape);
    ASSERT_TRUE(game.isShown("QuitGame/Frame/YesBtn"));
    // The same key that opened the question closes it again, and the game goes on.
    game.press(Key::Escape);
    EXPECT_FALSE(game.isShown("QuitGame"));

    game.press(Key::Escape);
    game.press(Key::Enter); // "Stay"
    EXPECT_FALSE(game.isShown("QuitGame"));

    // The second round starts from what the first race left behind, so anything not cleaned up
    // would show here.
    for (int i = 0; i < 2; ++i) {
        for (const char* screen : {"SelectMatch", "LevelDetail", ""}) { // map, race, car
            game.press(Key::Enter);
            // The last step has an empty name because choosing the car opens no further window;
            // the wait for the track follows instead.
            if (*screen) game.runUntil([&] { return UIManager::Instance()->GetTopUIName() == screen; }, 1, screen);
            game.run(0.1f);
        }
        game.runUntil([&] { return isIn("Route66"); }, 5, "the track");
        game.runUntil([&] { return isRacing(); }, 3, "the race");
        game.run(3);
        EXPECT_EQ(loadingScreens(), 0);
        // Leaves in the middle of the race, without a finish or a results window.
        XGlobal::LoadGarageLevel("Garage");
        game.runUntil([&] { return isIn("Garage"); }, 5, "the garage");
        toGarage();
        EXPECT_EQ(UIManager::Instance()->GetTopUIName(), "Garage");
    }
}

// A second change of scenes begins while the loading screen of the last one is still about to go.
TEST_F(Played, QuickTapsThroughTheLoadingScreen) {
    toGarage();
    startNextRace(game);
    // The first change is already under way, so this call must not start a second one.
    XGlobal::LoadGameLevel("Route66"); // pressed twice
    game.runUntil([&] { return isIn("Route66"); }, 5, "the track");
    for (int i = 0; i < 3; ++i) {
        XGlobal::LoadGarageLevel("Garage");
        game.runUntil([&] { return isIn("Garage"); }, 5, "the garage");
        // Far too short for the loading screen to finish, so each change meets the remains of the
        // one before.
        game.run(0.2f);
        XGlobal::LoadGameLevel("Route66");
        game.runUntil([&] { return isIn("Route66"); }, 5, "the track");
    }
    game.runUntil([&] { return isRacing(); }, 3, "the race");
    // Leaves time for any late step of the earlier changes, which could otherwise pull the player
    // out of the race.
    game.run(3);
    EXPECT_TRUE(isIn("Route66"));
    EXPECT_EQ(loadingScreens(), 0);
}

TEST_F(Played, NoTwoRivalsHaveOneName) {
    toGarage();
    // Two first and four last names give eight pairs for five racers, so names drawn without a
    // check would soon repeat.
    XGlobal::firstNames = {"Ada", "Zoe"};
    XGlobal::lastNames = {"Falk", "Frost", "Holt", "Lang"};
    startNextRace(game);
    game.runUntil([&] { return isIn("Route66"); }, 5, "the track");
    std::set<std::string> names;
    for (const auto& racer : XGlobal::curCfgMatch->racers) names.insert(racer.name);
    // The set keeps equal names once, so two rivals with one name would make it smaller than five.
    EXPECT_EQ(names.size(), 5);
}

TEST_F(Played, EveryWindowFitsTheScreen) {
    toGarage();
    UIManager& windows = *UIManager::Instance();
    LocalDB::updateVideoMainChestRewardState(0, false); // else its window begins with a video
    // The bare garage must be without faults first, otherwise its own faults would be blamed on
    // the windows opened below.
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    for (auto& [name, window] : windows.mAllUI) {
        if (window->uIType == UIType::Screen) continue;
        // NeedCar is the one window here that is given a body, the name of the car it asks for.
        windows.ShowUI(window->uIType, name, name == "NeedCar" ? MsgBody("Camaro") : MsgBody());
        EXPECT_EQ(game.layoutFaults(), GameRun::Faults{}) << name;
        windows.HideUI(window->uIType, name);
    }
    NoticeManager::SetNotice(UINoticeType::Normal, std::string("The race cannot start: this car is being repaired, and it "
                                                               "will take another twelve minutes until it is ready."));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    // One reward, a handful and a long row stretch the panel differently, and the five-digit
    // amounts make the texts wide.
    for (int rewards : {1, 5, 8}) {
        TipManager::showTip(TipManager::TipMode::ClaimReward,
                            std::vector<Goods::GoodsData>(static_cast<std::size_t>(rewards),
                                                          {Goods::GoodsType::Money, Goods::GoodsId::Gold, 12500}));
        EXPECT_EQ(game.layoutFaults(), GameRun::Faults{}) << rewards << " rewards";
        // Without this the next list would wait behind the open one, and the same panel would be
        // measured again.
        game.press(Key::Escape); // claims them
        EXPECT_FALSE(TipManager::isActive());
    }
}

TEST_F(Played, EscapeClosesWhatLiesOnTopAndNeverQuitsByItself) {
    toGarage();
    TipManager::showTip(TipManager::TipMode::SnowStore);
    game.run(0.3f);
    // While the wait mask is up Escape must do nothing, not even close the store beneath it.
    NoticeManager::SetNotice(UINoticeType::WaitMask, true);
    game.press(Key::Escape);
    EXPECT_TRUE(game.isShown("TipManager/SnowStore"));
    NoticeManager::SetNotice(UINoticeType::WaitMask, false);
    // One press closes one thing: the store goes, and the question about quitting must not appear
    // with the same press.
    game.press(Key::Escape);
    EXPECT_FALSE(game.isShown("TipManager/SnowStore"));
    EXPECT_FALSE(game.isShown("QuitGame"));
    game.press(Key::Escape);
    game.run(0.3f);
    ASSERT_TRUE(game.isShown("QuitGame"));
    // Enter chooses staying, so a player who keeps pressing keys does not end the game by
    // accident.
    game.press(Key::Enter);
    game.run(0.3f);
    EXPECT_FALSE(game.isShown("QuitGame"));
    EXPECT_FALSE(World::isQuitting());
}

TEST_F(Played, WhoLeavesHearsWhetherHisProgressIsSaved) {
    toGarage();
    const auto says = [&] { return game.find("QuitGame/Frame/Text")->get<Text>()->text; };
    {
        // Saving fails as long as this object lives, that is until the end of the block. The value
        // set after it gives the game something it cannot write.
        const FullDisk full;
        Settings::setInt("Gold", 5);
        game.press(Key::Escape);
        ASSERT_TRUE(game.isShown("QuitGame"));
        EXPECT_EQ(says(), "Progress cannot be saved. Is the disk full?");
    }
    // The dialog stays open all the time, so its text has to change by itself once a later attempt
    // succeeds.
    game.run(8); // tries again
    EXPECT_EQ(says(), "Your progress is saved. The cars will wait for you.");
}

// --- tracks that must be fetched first

struct Bundles : AssetBundleTool {
    // Holds the completion callback instead of calling it. The test decides when the download ends
    // and whether it succeeded.
    BoolAction answer;
    std::vector<std::string> unloaded;
    // When set, the load throws before the callback is stored, so "answer" stays empty and must
    // not be called.
    bool broken = false;
    void LoadABByNamesAsync(const std::vector<std::string>&, const std::string&, GroupAction, BoolAction completeAction, bool,
                            int, bool) override {
        if (broken) throw std::runtime_error("disk full");
        answer = std::move(completeAction);
    }
    void UnloadSceneAb(const std::string& name, const std::string&, bool all, bool) override {
        unloaded.push_back(name + (all ? " all" : ""));
    }
};

// The garage is reached with the game's own content first; only then is the loader replaced and
// one track declared as fetched. At the end the player holds 1000 gold with 300 at stake, and the
// tests count from there.
struct Fetched : Played {
    Bundles* content = nullptr;
    Fetched() {
        toGarage();
        SceneObject* holder = SceneObject::create("Content");
        // The way to the track passes through the Loading scene. Without this the holder would go
        // with the garage, and both pointers to the loader would dangle.
        holder->keepAcrossScenes();
        AssetBundleTool::Instance = content = holder->add<Bundles>();
        XGameConfigs::instance->sceneABConfigList = {{"track_far", "Faraway"}};
        XGlobal::eventType = XGlobal::EventType::Casino;
        XGlobal::casinoInfo = std::make_shared<XGlobal::CasinoInfo>();
        // Adds the difference to reach exactly 1300, whatever the player had: with 500 it adds
        // 800. The stake then leaves 1000.
        LocalDB::updateGold(1300 - LocalDB::gold, false);
        CasinoStake::place(300);
    }
    void leave() {
        XGlobal::LoadGameLevel("Faraway");
        game.runUntil([&] { return isIn("Loading"); }, 2, "the loading screen");
        // Gives the loading screen time to ask for the bundle, so that "answer" is set before a
        // test calls it.
        game.run(0.2f);
    }
};

TEST_F(Fetched, AFailedDownloadLeadsBackAndPaysTheStake) {
    leave();
    content->answer(false);
    toGarage();
    EXPECT_EQ(LocalDB::gold, 1000 + 300);
    EXPECT_EQ(content->unloaded, std::vector<std::string>{"track_far all"});
    // Longer than the time limit of the download, which must have been dropped with the failure.
    // Otherwise the stake would be paid a second time.
    game.run(31); // the time limit no longer counts
    EXPECT_EQ(LocalDB::gold, 1300);
    EXPECT_TRUE(isIn("Garage") && !UILoading::instance);

    // The stake was given back, so this failure has nothing to return. Paying again would show
    // 1600.
    leave(); // a second try without a new stake
    content->answer(false);
    toGarage();
    EXPECT_EQ(LocalDB::gold, 1300);
}

TEST_F(Fetched, AnAnswerAfterTheTimeLimitChangesNothing) {
    leave();
    game.run(20);
    World::load("Loading"); // another screen steps aside for the one that waits
    // With the 0.2 and 20 seconds before, 29.7 have passed, just short of the limit. The stake is
    // therefore still out and the one loading screen still waits.
    game.run(9.5f);
    EXPECT_EQ(loadingScreens(), 1);
    EXPECT_EQ(LocalDB::gold, 1000);
    toGarage();
    EXPECT_TRUE(game.logged("AssetBundleTool Load Scene error, levelName:::Faraway, sceneABName:::track_far"));
    // The download succeeds after the player has been led back. It must neither start the race nor
    // touch the gold paid back.
    content->answer(true);
    game.run(3);
    EXPECT_TRUE(isIn("Garage"));
    EXPECT_EQ(LocalDB::gold, 1300);
}

TEST_F(Fetched, AFaultAtTheStartOfADownloadDecidesOnce) {
    content->broken = true;
    leave();
    toGarage();
    EXPECT_TRUE(game.logged("UILoaidng Catched Exception:::\ndisk full"));
    EXPECT_EQ(LocalDB::gold, 1300);
    // The exception has already decided the outcome. The time limit must not decide again, which
    // its log line would reveal.
    game.run(31);
    EXPECT_TRUE(isIn("Garage") && !UILoading::instance);
    EXPECT_FALSE(game.logged("AssetBundleTool Load Scene error"));
}

// --- small tips and profile

TEST_F(Played, AWatchedVideoPaysTheMissingMoneyOnce) {
    toGarage();
    UIManager& windows = *UIManager::Instance();
    // Brings the diamonds to exactly 10, so the sum after the video can be foreseen.
    LocalDB::updateDiamond(10 - LocalDB::diamond, false);
    VornSdk::use("{}");
    windows.ShowUI(UITip::NoMoneyTip, ConfigEnums::PriceType::Diamond);
    game.run(0.3f);
    EXPECT_FALSE(game.isShown("NoMoneyTip/Frame/VideoBtn"));
    game.tap("NoMoneyTip/Frame/BtnClose");
    VornSdk::use(R"({"rewardVideos": true, "rewardVideoPause": 100})");
    // Uses up the ready video, so the window opens while the pause of 100 seconds runs. The button
    // is then shown but covered, unlike above, where no videos are offered and it is missing.
    VornSdk::ShowRewardAd(100);
    game.run(1);
    windows.ShowUI(UITip::NoMoneyTip, ConfigEnums::PriceType::Diamond);
    game.run(0.3f);
    EXPECT_TRUE(game.isShown("NoMoneyTip/Frame/Diamond"));
    EXPECT_FALSE(game.isShown("NoMoneyTip/Frame/Coins/Num"));
    game.tap("NoMoneyTip/Frame/VideoBtn"); // no video is ready
    // 100 seconds are written as minutes and seconds, 01:40. The tap only explains the wait; it
    // neither pays nor closes the window.
    EXPECT_EQ(game.find("NoMoneyTip/Frame/VideoBtn/NoVideo/Text")->get<Text>()->text, "Next video in 01:40");
    EXPECT_TRUE(game.isShown("NoMoneyTip"));

    VornSdk::use(R"({"rewardVideos": true})");
    game.runUntil([&] { return !game.isShown("NoMoneyTip/Frame/VideoBtn/NoVideo"); }, 6, "the end of the cover");
    int pay = XGlobal::nomoney_diamond_video_config;
    game.tap("NoMoneyTip/Frame/VideoBtn");
    game.run(2);
    EXPECT_EQ(LocalDB::diamond, static_cast<float>(10 + pay));
    EXPECT_FALSE(game.isShown("NoMoneyTip"));
    // The bar at the top has to follow the new balance without being opened again.
    EXPECT_EQ(TopBar::instance->diamondNum->text, std::to_string(static_cast<int>(LocalDB::diamond)));
}

TEST_F(Played, NameAndPicture) {
    toGarage();
    UIManager& windows = *UIManager::Instance();
    windows.ShowUI(UITip::ChangeName);
    game.run(0.3f);
    auto* input = game.find("ChangeName/Frame/Input")->get<InputField>();
    std::string before = LocalDB::playerChangedName;
    input->setText("   ");
    game.tap("ChangeName/Frame/Submit");
    // A name of blanks is refused: the field returns to the old name, a notice explains it and the
    // dialog stays open.
    EXPECT_EQ(input->text(), before);
    EXPECT_TRUE(game.isShown("NoticeManager/Normal"));
    // Lifts the limit of the field itself, so that the whole text arrives and the dialog has to
    // shorten it.
    input->characterLimit = 0;
    // The flag is one sign made of two units, and the cut would fall between them. It is dropped
    // whole, since half of it would not be valid text, and the 11 units before it remain.
    input->setText("Fast driver\xF0\x9F\x8F\x81"); // the flag would be the 12th and 13th unit
    game.tap("ChangeName/Frame/Submit");
    EXPECT_EQ(LocalDB::playerChangedName, "Fast driver");
    EXPECT_FALSE(game.isShown("ChangeName"));

    auto& all = XGlobal::defAvatarSpriteList;
    for (auto& avatar : all) avatar.needDrivingLicenseLevel = DrivingLicense::S;
    all[2].needDrivingLicenseLevel = all[5].needDrivingLicenseLevel = DrivingLicense::D; // 0, 2 and 5 may be used
    LocalDB::updateDefAvatarIdx(2);
    windows.ShowUI(UITip::ChangeAvatar);
    game.run(0.3f);
    auto* dialog = game.find("ChangeAvatar")->get<ChangeAvatarDlg>();
    // The dialog counts only the pictures that may be used. Among 0, 2 and 5 the saved picture 2
    // stands at place 1.
    EXPECT_EQ(dialog->curAvatarIdx, 1);
    game.tap("ChangeAvatar/Frame/AvatarR");
    game.tap("ChangeAvatar/Frame/Submit");
    EXPECT_EQ(LocalDB::defAvatarIdx, 5); // its place in the whole list
    dialog->init();
    dialog->onClick(game.find("ChangeAvatar/Frame/AvatarR"));
    // The choice runs in a circle: from place 2 one step right leads to 0, and one step left leads
    // back to 2.
    EXPECT_EQ(dialog->curAvatarIdx, 0);
    dialog->onClick(game.find("ChangeAvatar/Frame/AvatarL"));
    EXPECT_EQ(dialog->curAvatarIdx, 2);
}

// --- the title screen alone

struct Title : testing::Test {
    // Declared before the configs, because members are initialised in order and scene objects need
    // a running game.
    GameRun game{{.scene = ""}};
    XGameConfigs* config = SceneObject::create("Configs")->add<XGameConfigs>();
    UIMainMenu* title = nullptr;
    // Builds the smallest title that can work. The text for the progress is set before show, which
    // may already write to it.
    void open() {
        title = SceneObject::create("MainMenu")->add<UIMainMenu>();
        title->uiName = "MainMenu";
        title->progressTxt = SceneObject::create("Text", title->object())->add<Text>();
        title->show({}, {}, {});
    }
    std::string shown() { return title->progressTxt->text; }
};

TEST_F(Title, TheFirstSignalLoadsTheCarsOnce) {
    open();
    int count = static_cast<int>(config->cars.size());
    MsgFacade::sendMsg(MsgType::SyncServerSuccess);
    MsgFacade::sendMsg(MsgType::GetExtraDataSuccess);
    // Both signals have arrived, yet each car is counted once. The cars are loaded while the first
    // signal is handled, so no time has to pass.
    EXPECT_EQ(title->totalLoadedCount, count);
    EXPECT_EQ(shown(), "100%");
    // Runs past the five seconds after which the title goes on by itself; that must not load the
    // cars once more.
    game.run(6);
    EXPECT_EQ(title->totalLoadedCount, count);
    EXPECT_FALSE(title->isShow);
}

TEST_F(Title, GoesOnWithoutSignalsAndWithoutCars) {
    // With no cars the share loaded would be 0 of 0, so the text must stay at 0% instead of
    // dividing by zero.
    config->cars.clear();
    open();
    // The title waits five seconds for a signal: at 4.9 it is still there, at 5.1 it has gone.
    game.run(4.9f);
    EXPECT_EQ(shown(), "0%");
    game.run(0.2f);
    EXPECT_FALSE(title->isShow);
}

TEST_F(Title, SaysThatItStillPreparesTheWorld) {
    // A renderer that can also prepare a world, and reports it as unfinished until the test sets
    // the flag. The title must wait for that even with all cars loaded.
    struct Slow final : Renderer, WorldPreparer {
        bool ready = false;
        void drawCamera(const CameraView&) override {}
        void drawInterface(const UiBatch&, const RenderTexture*) override {}
        bool prepare(const CameraView&) override { return false; }
        bool isPrepared() const override { return ready; }
    };
    auto renderer = std::make_shared<Slow>();
    Renderer::use(renderer);
    open();
    SceneObject* preparing = SceneObject::create("Preparing", title->object());
    preparing->setActive(false);
    MsgFacade::sendMsg(MsgType::SyncServerSuccess);
    // Longer than the five seconds of waiting for a signal, so that limit must not close the title
    // while the world is unfinished.
    game.run(6);
    EXPECT_TRUE(title->isShow);
    EXPECT_TRUE(preparing->activeSelf());
    renderer->ready = true;
    game.run(0.5f);
    EXPECT_FALSE(title->isShow);
}

TEST_F(Title, ANewPlayerStartsWithTheFirstRace) {
    struct Listener : MsgMediator {
        int guides = 0;
        void handleMsg(MsgType id, const MsgBody&, const Action&, const Action&) override {
            // The comparison adds 1 for the guide message and 0 for any other, so the test can
            // demand exactly one.
            guides += id == MsgType::ShowGuideScene;
        }
    } listener;
    MsgFacade::registorMediator(&listener);
    LocalDB::hasInnerGameForceGuide = true;
    open();
    MsgFacade::sendMsg(MsgType::SyncServerSuccess);
    game.run(3);
    EXPECT_EQ(listener.guides, 1);
}

} // namespace
