/*
 * Starts the real game in several ways and checks the order of its start-up steps, its behaviour
 * on damaged data files, what the garage draws, which timers a pause stops, and how the picture
 * adapts to screen and quality. Most tests let a GameRun advance by seconds or until a condition
 * holds, then compare its log, the drawn views or the static state of XGlobal and LocalDB.
 * Listener counts the messages sent on the way. Because that state is static, a test sets the
 * values it depends on itself.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "app/GameLoader.h"
#include "app/GameSetup.h"
#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/XUser.h"
#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/DataNode.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "race/GameUI.h"
#include "testkit/GameRun.h"
#include "testkit/Paths.h"

namespace {

// Registered for exactly as long as it lives, so no message reaches a destroyed object. Declared
// after the GameRun in each test, it is also removed before the game is torn down.
struct Listener : MsgMediator {
    Listener() { MsgFacade::registorMediator(this); }
    ~Listener() override { MsgFacade::removeMediator(this); }
    void handleMsg(MsgType id, const MsgBody& body, const Action&, const Action&) override {
        // A back message without a value counts as coming from the screen; only an explicit false
        // counts as the key.
        if (id == MsgType::OnBack) ++(body.valueOr(true) ? screenBacks : keyBacks);
        if (id == MsgType::GetExtraDataSuccess) ++extraData;
    }
    int keyBacks = 0, screenBacks = 0, extraData = 0;
};

// The numbered steps of the log, without their numbers and without those of the season and of the garage's car and screen.
std::vector<std::string> steps(const GameRun& game, std::size_t from = 0) {
    std::vector<std::string> found;
    // Starting at an earlier log size shows only what a later scene load added. The cut two
    // characters past the bracket drops the number and the blank, so "[Step 7] XGlobal Init"
    // becomes "XGlobal Init".
    for (std::size_t i = from; i < game.log().size(); ++i)
        if (const std::string& line = game.log()[i];
            line.starts_with("[Step ") && line.find("setCarMod") == line.npos && line.find("CarView") == line.npos &&
            line.find("hasNewApkVersion") == line.npos && line.find("BattlePass") == line.npos)
            found.push_back(line.substr(line.find(']') + 2));
    return found;
}

TEST(StartUp, FirstAndLaterEntriesOfTheGarageFollowTheirOrder) {
    GameRun game;
    game.runUntil([] { return !GameLoader::firstEnter; }, 5, "the end of the first start-up");
    EXPECT_THAT(steps(game),
                testing::ElementsAre("XGameConfigs Init", "GameLoader Start", "XGlobal Init", "LocalDB Init",
                                     "XGlobal requestExtraData", "GameLoader DelayInit", "XGlobal requestRemoteConfig"));
    EXPECT_TRUE(XGlobal::ConfigInited);
    EXPECT_EQ(LocalDB::getTotalUnlockedCarCount(), 1);
    EXPECT_FALSE(XGlobal::firstNames.empty() || XGlobal::lastNames.empty() || XGlobal::tips.empty());

    // Without services or server the game still gets its opponents, a second after the start.
    Listener listener;
    game.runUntil([&] { return listener.extraData == 1; }, 2, "the extra data");
    EXPECT_TRUE(XGlobal::aiGenerated);
    game.runUntil([&] { return game.logged("UIMainMenu onStart"); }, 1, "the end of the title");

    XGlobal* global = XGlobal::instance;
    XUser* cars = XUser::instance;
    // A pause left over from before must not survive the reload; the scale is expected back at 1
    // below.
    Clock::setScale(0);
    const std::size_t before = game.log().size();
    World::load("Garage");
    game.run(0.5f);
    // The configuration and LocalDB are not initialised a second time, while XGlobal runs its Init
    // again on the same surviving object.
    EXPECT_THAT(steps(game, before), testing::ElementsAre("GameLoader Start", "XGlobal Init", "XGlobal requestExtraData",
                                                          "GameLoader DelayInit", "XGlobal requestRemoteConfig"));
    EXPECT_EQ(Clock::scale(), 1);
    EXPECT_EQ(World::all<XGlobal>(true), std::vector{global});
    EXPECT_EQ(XUser::instance, cars);
    game.press(Key::Escape);
    EXPECT_EQ(listener.keyBacks, 1);

    // Left before its delayed steps: those that need the garage are skipped.
    World::load("Garage");
    // A single frame is too short for the delayed steps, so they come due after the garage is
    // gone. The splash scene then leads back to the garage by itself.
    game.frame();
    World::load("SplashScene");
    game.run(1);
    EXPECT_EQ(World::sceneName(), "Garage");
}

TEST(StartUp, AMissingOrBrokenConfigurationFileEndsTheGameAtOnceAndIsNamed) {
    namespace fs = std::filesystem;
    // Takes the list from the folder, so a configuration file added later is covered too. Each one
    // gets its own process, which keeps one broken set-up from reaching the next.
    for (const auto& entry : fs::directory_iterator(dataFolder() + "/PIMData"))
        inNewProcess([name = entry.path().filename().string()] {
            const fs::path data = newStore(), file = data / "PIMData" / name;
            // Only PIMData is copied, as its files are damaged and deleted here; the rest is
            // linked. The canonical path makes the links absolute, since a relative target would
            // be resolved from the new folder.
            for (const auto& part : fs::directory_iterator(fs::canonical(dataFolder())))
                if (part.path().filename() != "PIMData") fs::create_symlink(part.path(), data / part.path().filename());
            fs::copy(dataFolder() + "/PIMData", data / "PIMData");
            setUpGame({data.string(), packFile(), newStore()});
            auto fault = [] {
                try {
                    XGameConfigs::instance->Init();
                } catch (const DataError& error) {
                    return std::string(error.what());
                }
                return std::string("the game went on");
            };
            SceneObject* holder = SceneObject::create("Configs");
            holder->setActive(false);
            XGameConfigs::instance = holder->add<XGameConfigs>();
            // The temporary stream closes at the end of the statement, so the text is on disk
            // before Init reads it. It breaks off on its second line, hence the ":2:" in the
            // message; a missing file is named without a line.
            std::ofstream(file) << "{\n\"a\": ";
            EXPECT_THAT(fault(), testing::HasSubstr("PIMData/" + name + ":2: "));
            fs::remove(file);
            EXPECT_THAT(fault(), testing::HasSubstr("PIMData/" + name + ": there is no such file"));
        });
}

TEST(StartUp, ThePlayersCarStandsInTheGarageAndInItsFloor) {
    GameRun game;
    game.run(1);
    destroyNow(World::find("UIRoot")); // has a camera of its own, for the windows
    game.frame();
    // One view is the mirror image in the floor and is drawn first. Low quality drops it, which
    // leaves a single view.
    ASSERT_EQ(game.drawn().views.size(), 2u);
    for (auto& view : game.drawn().views) EXPECT_TRUE(view.find("Car_Body")) << view.camera;
    EXPECT_FALSE(game.drawn().views.front().find("Floor")) << "the mirror looks up through it";
    LocalDB::updateHighQuality(false);
    game.run(0.1f);
    EXPECT_EQ(game.drawn().views.size(), 1u);
}

TEST(StartUp, TimersStandStillInAPauseExceptStamina) {
    GameRun game;
    game.run(1);
    EXPECT_GT(XGlobal::leftResetVideoMainChestTime, 0) << "the chest is filled before anybody can open it";
    // Set by hand to make the arithmetic plain: two seconds of pause take 299 to 297, while the
    // chest timer and the online time do not move.
    XGlobal::SP_LeftResumeFullTime = 299;
    XGlobal::leftResetVideoMainChestTime = 28800;
    const float online = LocalDB::onlineTime;
    Clock::setScale(0);
    game.run(2);
    EXPECT_EQ(LocalDB::onlineTime, online);
    EXPECT_EQ(XGlobal::leftResetVideoMainChestTime, 28800);
    EXPECT_NEAR(XGlobal::SP_LeftResumeFullTime, 297, 0.05f);
    EXPECT_EQ(XGlobal::SP, 7);
    Clock::setScale(1);
    game.run(2);
    EXPECT_NEAR(LocalDB::onlineTime, online + 2, 0.05f);
    // Near 28800 a float has steps of about 0.002, and rounding in every frame would add up past
    // this tolerance.
    EXPECT_NEAR(XGlobal::leftResetVideoMainChestTime, 28798, 0.01) << "neither faster nor slower, also with hours left";
}

TEST(StartUp, TheBackKeyWaitsForTheStartOfTheRace) {
    GameRun game;
    game.run(1);
    Listener listener;
    // A GameUI instance is what puts the back key on hold; setting readied releases it, and only
    // the second press counts.
    GameUI::instance = SceneObject::create("Race")->add<GameUI>();
    game.press(Key::Escape);
    EXPECT_EQ(listener.keyBacks, 0);
    XGlobal::readied = true;
    game.press(Key::Escape);
    EXPECT_EQ(listener.keyBacks, 1);
}

TEST(StartUp, PictureFollowsScreenAndQuality) {
    GameRun game;
    game.run(0.5f);
    using Ratio = XGlobal::ScreenRatio;
    // Sizes need not match a ratio exactly: 2400 by 1080 is about 2.22 and still falls under 2:1.
    struct {
        int width, height;
        Ratio ratio;
    } screens[] = {{2400, 1080, Ratio::Config2_1},
                   {1920, 1080, Ratio::Config16_9},
                   {1280, 800, Ratio::Config8_5},
                   {2048, 1536, Ratio::Config4_3}};
    for (auto& screen : screens) {
        Screen::setSize(screen.width, screen.height);
        XGlobal::detectDeviceRatio();
        EXPECT_EQ(XGlobal::curScreenRatio, screen.ratio) << screen.width;
    }

    Screen::setSize(2000, 1000);
    XGlobal::screenW = 2000, XGlobal::screenH = 1000;
    // The scale is only recalculated on the message, so it is sent before each reading.
    auto share = [] {
        MsgFacade::sendMsg(MsgType::UpdateQuality);
        return Screen::worldScale();
    };
    EXPECT_FLOAT_EQ(share(), 0.8f);
    // Loading a race must not change the share: it stays at 0.8 and falls to 0.6 only with low
    // quality, which also turns the glow off.
    XGlobal::loadingGameScene = true;
    EXPECT_FLOAT_EQ(share(), 0.8f);
    EXPECT_TRUE(LocalDB::blurState);
    LocalDB::updateHighQuality(false);
    EXPECT_FLOAT_EQ(share(), 0.6f);
    EXPECT_EQ(Screen::antiAliasing(), 2);
    EXPECT_FALSE(LocalDB::blurState);
    LocalDB::updateBlurState(true);
    share();
    EXPECT_TRUE(LocalDB::blurState) << "glow that the player wants stays on";
    EXPECT_TRUE(game.logged("graphics_high"));
    EXPECT_FALSE(game.logged("graphics_medium")) << "only the first of the two is reported";
}

} // namespace
