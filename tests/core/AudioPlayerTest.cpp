/*
 * Tests the player of sounds and music, then the clips that the game ships. AudioPlayerTest builds
 * a player with short lists of its own, where ids are positions: a to f are 0 to 5, the siren is
 * 6, and the music shop is 2. Its tests go through switching off, remembering, destroying and
 * sounds attached to objects. The last test loads the authored players instead and compares their
 * clips with the names in the enums and in the source code.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <set>

#include "core/AudioPlayer.h"
#include "core/GameSounds.h"
#include "core/LocalDB.h"
#include "economy/rewards/SpinLotteryDlg.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "testkit/Paths.h"

namespace {

// An empty name gives an entry without a clip, which still takes up a place in the list.
AudioPlayer::AudioSet entry(const std::string& name, bool loop = false, float volume = 1) {
    auto clip = std::make_shared<AudioClip>();
    clip->name = name;
    clip->length = 2;
    return {name.empty() ? nullptr : clip, volume, 1, loop, 1};
}

struct AudioPlayerTest : testing::Test {
    AudioPlayer* player = nullptr;
    void SetUp() override {
        SceneObject* object = SceneObject::create("Player");
        // The lists are filled while the object is inactive, so that they are complete when it is
        // activated.
        object->setActive(false);
        player = object->add<AudioPlayer>();
        for (const char* name : {"a", "b", "c", "d", "e", "f"}) player->sounds.push_back(entry(name));
        player->sounds.push_back(entry("siren", true));
        player->musics = {entry("night", true, 0.5f), entry(""), entry("shop", true)};
        object->setActive(true);
    }
    bool plays(const char* sound) const { return player->isSoundPlaying(std::string(sound)); }
    AudioSource* music(int id) const { return player->musicSrcs[static_cast<std::size_t>(id)]; }
};

TEST_F(AudioPlayerTest, SwitchingOffSilencesTheLastFive) {
    EXPECT_EQ(AudioPlayer::Instance(), player);
    player->playSound("siren");
    Engine::frame(0.5);
    for (const char* name : {"a", "b", "c", "d"}) player->playSound(name);
    player->playSound("siren"); // goes on, but counts as played
    // Still at 0.5 from the frame above: the second call did not start the siren anew.
    EXPECT_NEAR(player->soundSrcs[6]->position(), 0.5f, 0.001f);
    player->playSound("e");
    // Oldest first, at most five. After siren, a, b, c, d the list is 6, 0, 1, 2, 3; the siren
    // then moves to the end, and e pushes out 0, leaving 1, 2, 3, 6, 4.
    EXPECT_EQ(player->lastPlayedSounds, (std::vector<int>{1, 2, 3, 6, 4}));
    player->updateSoundState(false);
    EXPECT_TRUE(player->lastPlayedSounds.empty());
    // This one had dropped out of the list, so switching off does not reach it.
    EXPECT_TRUE(plays("a"));
    for (const char* name : {"b", "c", "d", "e", "siren"}) EXPECT_FALSE(plays(name)) << name;
    player->playSound("b");
    EXPECT_FALSE(plays("b"));
}

TEST_F(AudioPlayerTest, BesideTheLuckyWheelOnlyForcedSounds) {
    SpinLotteryDlg::isActive = true;
    player->playSound("a");
    player->playSound("b", true);
    EXPECT_FALSE(plays("a"));
    EXPECT_TRUE(plays("b"));
}

TEST_F(AudioPlayerTest, MusicIsRememberedWhileOff) {
    // The empty name holds the place of the missing clip, so names and ids stay in step.
    EXPECT_EQ(AudioPlayer::musicNames, (std::vector<std::string>{"night", "", "shop"}));
    player->updateMusicState(false);
    player->playMusic("shop");
    // An unknown name leaves the remembered choice alone; shop still starts below.
    player->playMusic("no such music");
    EXPECT_FALSE(music(2)->isPlaying());
    player->updateMusicState(true);
    EXPECT_TRUE(music(2)->isPlaying());

    Engine::frame(0.5);
    player->playMusic(2); // already playing
    EXPECT_NEAR(music(2)->position(), 0.5f, 0.001f);
    player->pauseMusic();
    player->resumeMusic();
    EXPECT_NEAR(music(2)->position(), 0.5f, 0.001f);
    player->playMusic("night");
    EXPECT_FALSE(music(2)->isPlaying());
    player->setMusicVolume(0.5f);
    EXPECT_FLOAT_EQ(player->getCurMusicVolume(), 0.25f);
    player->destroyMusic("night");
    EXPECT_EQ(player->getCurMusicVolume(), -1);
    player->playMusic("night"); // its name stays, its slot is empty
    EXPECT_EQ(player->curMusicId, 0);
}

TEST_F(AudioPlayerTest, WhatMeansNothingIsIgnored) {
    // Three ways of meaning nothing: a sound that was destroyed, an empty name and an unknown one.
    player->destroySound("a");
    for (const char* name : {"a", "", "no such sound"}) {
        player->playSound(name);
        player->stopSound(name);
        player->setSoundPitch(name, 2);
        player->PlayExistSound(name, true);
        player->StopExistSound(name, true);
        player->playCreatedSound(name, 1, true);
        EXPECT_EQ(player->getSoundSourceLength(std::string(name)), -1);
    }
    // Id 0 is the destroyed sound, but music 0 exists, so the clipless music 1 takes its place
    // there.
    for (const int id : {-1, 0, 99}) player->playSound(id), player->playMusic(id == 0 ? 1 : id), player->destroySound(id);
    EXPECT_TRUE(player->lastPlayedSounds.empty());
    EXPECT_FALSE(player->createSoundSource(nullptr, 1, 1, nullptr, false, true));
}

TEST_F(AudioPlayerTest, SoundsInTheSceneFollowThePlayersSetting) {
    LocalDB::soundVolume = 0.5f;
    SceneObject* car = SceneObject::create("Car");
    car->setPosition({3, 0, 0});
    AudioSource* horn = player->createSoundSource(car, 5, 0.5f, entry("horn").clip, true, true);
    EXPECT_TRUE(horn->isPlaying());
    EXPECT_TRUE(horn->positional);
    // The player's setting of 0.5 times the 0.5 asked for.
    EXPECT_FLOAT_EQ(horn->volume, 0.25f);
    EXPECT_EQ(horn->object()->position(), Vec3(3, 0, 0));
    LocalDB::soundOn = false;
    EXPECT_FALSE(player->createSoundSource(car, 5, 1, entry("horn").clip, false, true)->isPlaying());

    car->setActive(false);
    player->PlayExistSound("horn", true); // heard from the player instead
    // The two horns made on the car, the second silent, and a new one.
    ASSERT_EQ(player->createdSounds.size(), 3u);
    EXPECT_TRUE(player->createdSounds[2]->isPlaying());
    EXPECT_FLOAT_EQ(player->createdSounds[2]->volume, 0.5f);
    player->StopExistSound("horn", true); // the latest one
    EXPECT_EQ(player->createdSounds.size(), 2u);
    EXPECT_EQ(player->createdSounds[0].get(), horn);
    // From here on nothing is compared; the calls just have to cope with the car being gone.
    destroyNow(car);
    player->PlayExistSound("horn", true);
    player->setSoundVolume(0.1f);
}

// Spoken lines are left out of the game; everything else that it asks for by name must be there.
TEST(AuthoredSounds, EveryNamedClipExists) {
    Resources::mountFolder(dataFolder());
    Resources::mountPack(packFile());
    std::set<std::string> sounds;
    for (const char* path : {"Audio/Race", "Audio/Garage"}) {
        SceneObject* original = Resources::loadTemplate(path);
        ASSERT_TRUE(original) << path;
        const auto* player = clone(original)->get<AudioPlayer>();
        for (const AudioPlayer::AudioSet& set : player->sounds) {
            ASSERT_TRUE(set.clip) << path;
            EXPECT_EQ(set.clip->channels, 1) << set.clip->name;
            sounds.insert(set.clip->name);
        }
        const bool race = path == std::string("Audio/Race");
        for (int i = 0; i < (race ? 4 : 5); ++i) {
            // The enum value is the position in musicNames, so the two orders must agree.
            const std::string_view name = race ? nameOf(GameSounds::GameMusic(i)) : nameOf(GameSounds::GarageMusic(i));
            EXPECT_EQ(AudioPlayer::musicNames.at(static_cast<std::size_t>(i)), name);
        }
    }
    const auto isThere = [&](const std::string& name) {
        return name.starts_with("voice_") || name.starts_with("Guide_Voice") || sounds.contains(name);
    };
    for (int i = 0; i <= static_cast<int>(GameSounds::GameSound::Mod); ++i) {
        const std::string name(nameOf(GameSounds::GameSound(i)));
        EXPECT_TRUE(i == 58 || isThere(name)) << name;
    }

    int named = 0;
    // The first pattern takes a call up to its semicolon, the second the quoted words in it, so
    // playSound(won ? "a" : "b"); yields both a and b. The re marks are needed because the second
    // pattern itself contains a bracket followed by a quotation mark.
    const std::regex call(R"((?:AudioPlayer::play|playSound)\([^;]*;)"), text(R"re("(\w+)")re");
    for (const auto& entry : std::filesystem::recursive_directory_iterator(dataFolder() + "/../src")) {
        if (entry.path().extension() != ".cpp") continue;
        std::ifstream file(entry.path());
        const std::string code{std::istreambuf_iterator(file), {}};
        for (std::sregex_iterator at(code.begin(), code.end(), call), end; at != end; ++at) {
            const std::string found = at->str();
            for (std::sregex_iterator name(found.begin(), found.end(), text); name != end; ++name, ++named)
                EXPECT_TRUE(isThere((*name)[1])) << (*name)[1] << ", which " << entry.path().filename() << " plays";
        }
    }
    // Guards against a search that finds no calls and so passes.
    EXPECT_GT(named, 20);
}

} // namespace
