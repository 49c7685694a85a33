// Animations as data, and the texts that type themselves.

#include <gtest/gtest.h>

#include "engine/Clock.h"
#include "engine/motion/Director.h"
#include "engine/ui/Ui.h"
#include "testkit/GameRun.h"
#include "tutorial/spare/GameActions.h"
#include "tutorial/spare/UI_TutorShowObject.h"
#include "ui/TW_Regular.h"

using namespace Pim;

namespace {

// Builds a sequence from JSON as an author would write it. Fields that are left out keep their
// defaults, which several tests below rely on.
ActionSequence parse(const char* json) {
    ActionSequence actions;
    actions.read(DataNode::parseJson(json, "test"));
    return actions;
}

} // namespace

TEST(TweenActions, StepsFollowOrRunBesideOneAnother) {
    GameRun game({.scene = ""});
    SceneObject* box = SceneObject::create("Box");
    // One after the other, the steps take: move and scale together until 1, delay until 2, move
    // along y until 3, then the log and the switching off. The second entry starts with the first
    // because of isParallel_. The checks are made at 0.5, 1.5 and 3.3.
    parse(R"({"tweenList_": [
        {"action": "Action_Transform_Move", "position_": [2, 0, 0], "easeType_": 1},
        {"action": "ActionScale", "scale_": [3, 3, 3], "relative_": false, "easeType_": 1, "isParallel_": true},
        {"action": "Action_Common_DelayTime", "delayTime_": 1},
        {"action": "Action_Transform_Move", "separateCoordinateAxis_": true, "axisType_": "Y", "separateAxisValue_": 5, "relative_": false},
        {"action": "Action_Common_CustomLog", "logInfo": "landed"},
        {"action": "Action_GameObject_ActivateOrDeActivate", "reverseSet": true}]})")
        .Run(box);
    game.run(0.5f);
    // Halfway through the first second: x has gone 1 of 2, and the scale is at 2 on its way from 1
    // to 3.
    EXPECT_NEAR(box->localPosition().x, 1, 0.05f);
    EXPECT_NEAR(box->localScale().x, 2, 0.05f) << "at the same time";
    game.run(1);
    EXPECT_NEAR(box->localPosition().x, 2, 1e-4f);
    EXPECT_NEAR(box->localPosition().y, 0, 1e-4f) << "waits";
    game.run(1.8f);
    EXPECT_NEAR(box->localPosition().y, 5, 1e-4f);
    // The second move sets one axis only, so x keeps what the first move gave it.
    EXPECT_NEAR(box->localPosition().x, 2, 1e-4f);
    EXPECT_TRUE(game.logged("landed"));
    EXPECT_FALSE(box->activeSelf());
}

TEST(TweenActions, LoopsCopiesAndTheirDescription) {
    GameRun game({.scene = ""});
    SceneObject* box = SceneObject::create("Box");
    // Each pass lasts 1, as the fade finds no CanvasGroup and adds no time. Yoyo turns every
    // second pass round: 0 to 1, 1 to 0, 0 to 1. At 1.5 the box is therefore at 0.5, and after the
    // third pass it rests at 1.
    ActionSequence there = parse(R"({"loopTime_": 3, "loopType_": "Yoyo", "tweenList_": [
        {"action": "Action_Transform_Move", "position_": [1, 0, 0], "relative_": false, "easeType_": 1},
        {"action": "Action_CanvasGroup_Fade"}]})");
    const std::unique_ptr<ActionBase> copy = there.Clone();
    // Emptying the original after cloning shows that the copy owns its actions.
    there.tweenList_.clear();
    copy->Run(box);
    game.run(1.5f);
    EXPECT_NEAR(box->localPosition().x, 0.5f, 0.05f) << "on the way back";
    game.run(1.6f);
    EXPECT_NEAR(box->localPosition().x, 1, 1e-3f);
    std::string lines;
    static_cast<ActionSequence&>(*copy).tweenList_[1]->GetDebugInfo(lines, box);
    EXPECT_EQ(lines, "<color=#ff0000>Pim.Action_CanvasGroup_Fade(CanvasGroup/透明度)</color>\n") << "there is no group to fade";
    // Without an object there is nothing to animate; the call returns an empty handle instead of
    // failing.
    EXPECT_FALSE(copy->Run(nullptr).state());
}

TEST(TweenActions, LeavingEndsComingIn) {
    GameRun game({.scene = ""});
    auto* shown = SceneObject::create("Box")->add<UI_TutorShowObject>();
    shown->RunOutAction(); // nothing authored
    shown->EnterAction_ = parse(R"({"tweenList_": [{"action": "ActionScale", "scale_": [9, 9, 9], "duration_": 2}]})");
    shown->OutAction_ =
        parse(R"({"tweenList_": [{"action": "ActionScale", "scale_": [0, 0, 0], "relative_": false, "duration_": 0.2}]})");
    shown->RunEnterAction();
    // The entering takes 2 and is still under way at 0.4 when the leaving starts, which is over at
    // about 0.6. If the first went on, it would keep writing the scale until 2 and the box would
    // end up large. The run of 2.5 reaches beyond that point.
    game.run(0.4f);
    shown->RunOutAction();
    game.run(2.5f);
    EXPECT_NEAR(shown->object()->localScale().x, 0, 1e-4f);
}

TEST(TweenActions, NamedOnesAreUniqueByNameAndDescription) {
    GameRun game({.scene = ""});
    auto& all = *GameActionManager::GetInstance();
    ASSERT_TRUE(all.GameActionsData());
    EXPECT_TRUE(all.GetActionByName("PopIn"));
    const ActionSequence none(false);
    ASSERT_TRUE(all.AddGameAction("Blink", "Twice", &none));
    // Either a known name or a known description is enough for a refusal.
    EXPECT_FALSE(all.AddGameAction("Blink", "Another"));
    EXPECT_FALSE(all.AddGameAction("Another", "Twice"));
    EXPECT_EQ(all.GetAllActionsDescription().back(), "Twice");
    // Pushed straight into the list, past the checks of AddGameAction, to get two entries with one
    // name. InitFindDic then builds the lookup anew, logs the duplicate and keeps the first.
    all.m_GameActionsData->m_Actions.push_back(std::make_shared<GameAction>("Blink", "The second one"));
    all.InitFindDic();
    EXPECT_TRUE(game.logged("GameAction 名称重复:Blink"));
    EXPECT_EQ(all.GetActionByName("Blink")->m_Description, "Twice");
    EXPECT_TRUE(all.DeleteGameActionByDescription("Twice"));
    EXPECT_FALSE(all.DeleteGameActionByDescription("Twice"));
    // InitFindDic is not called again here, so deleting has to renew the lookup itself; the name
    // now leads to the entry that was hidden before.
    EXPECT_EQ(all.GetActionByName("Blink")->m_Description, "The second one");
}

TEST(Typewriter, TypesInRealTimeAndTellsOnce) {
    GameRun game({.scene = ""});
    SceneObject* label = SceneObject::create("Label", SceneObject::create("Canvas")->add<Canvas>()->object());
    label->add<RectTransform>();
    auto* text = label->add<Text>();
    text->text = "abc";
    auto* typing = label->add<TW_Regular>();
    typing->charTime = 0.05f;
    typing->pointer = 2;
    std::string order;
    // The marks are written down in the order of the calls. "21" below shows that the handler
    // added last is told first, and that each is told once.
    for (char mark : {'1', '2'}) typing->addOnCompleteEvent([&order, mark] { order += mark; });
    // Game time stands still from here on, so the text can only advance by real time.
    Clock::setScale(0);
    std::vector<std::string> seen;
    for (int i = 0; i < 30; ++i) {
        game.frame(0.02f);
        // Only changes are noted, as one text stays for several frames: a character takes 0.05 and
        // a frame 0.02.
        if (seen.empty() || seen.back() != text->text) seen.push_back(text->text);
    }
    // Characters not yet typed are blanks, so the text has its full length from the start. The
    // cursor takes the place of the next one and is gone at the end.
    EXPECT_EQ(seen, (std::vector<std::string>{"_  ", "a_ ", "ab_", "abc"}));
    EXPECT_EQ(order, "21");
    typing->StartTypewriter();
    // 0.3 is six times charTime, yet one long frame must not type several characters at once.
    game.frame(0.3f); // a hitch types nothing
    EXPECT_EQ(text->text, "_  ");
    typing->SkipTypewriter();
    game.run(0.2f);
    EXPECT_EQ(text->text, "abc");
    EXPECT_EQ(order, "21");
}

TEST(Typewriter, ATaskTypesOneCharacterWhateverItsPace) {
    GameRun game({.scene = ""});
    SceneObject* label = SceneObject::create("Label", SceneObject::create("Canvas")->add<Canvas>()->object());
    label->add<RectTransform>();
    auto* text = label->add<Text>();
    // The ä takes two bytes in UTF-8 but has to be typed as one character, and the line break
    // counts as one too. That makes four characters.
    text->text = "äb\nc";
    auto* typing = label->add<TW_Regular>();
    // Typing must not begin by itself, since the tasks started in the loop do all of it. Their
    // charTime of 0.9 is far longer than the frame of 0.02 after which each must be finished.
    typing->LaunchOnStart = false;
    typing->charTime = 0.9f;
    int completed = 0;
    typing->addOnCompleteEvent([&] { ++completed; });
    game.frame();
    std::vector<std::string> seen;
    for (int i = 0; i < 6; ++i) {
        const std::string& whole = typing->ORIGINAL_TEXT;
        const TaskHandle step =
            typing->run(i == 0 ? typing->MakeTypewriterText(whole, "_")
                               : typing->MakeTypewriterTextWithNewLine(whole, "_", TW_Regular::MakeList(whole)));
        // The flag is down while a task is at work and up again when it is done, except after the
        // last one, which finds nothing left to type.
        EXPECT_FALSE(typing->start);
        seen.push_back(text->text);
        game.frame(0.02f);
        EXPECT_FALSE(step.isRunning());
        EXPECT_EQ(typing->start, i < 5) << "beyond the end nothing goes on";
    }
    EXPECT_EQ(seen, (std::vector<std::string>{"_   ", "ä_\n ", "äb_ ", "äb\n_", "äb\nc", "äb\nc"}));
    // The whole text is shown twice, in the fifth and sixth round, but completion is told once.
    EXPECT_EQ(completed, 1);
}

TEST(Films, AClipIsToldWhoPlaysIt) {
    GameRun game({.scene = ""});
    auto* film = SceneObject::create("Welcome")->add<PlayableDirector>();
    film->duration = 5;
    film->clips = {{"InnerTimelinePlayableAsset", 0, 1}};
    film->Play();
    // The clip is created, with the name of the object that plays it, by Play itself; no frame has
    // passed.
    EXPECT_TRUE(game.logged("InnerTimelimePlayableAsset CreatePlayable, owner:::Welcome"));
    game.run(1.1f);
    EXPECT_TRUE(game.logged("CG1PlayableBehaviour.OnBehaviourPause"));
    // The film's duration is 5, but its one clip is over at 1, and the film stops with it.
    EXPECT_FALSE(film->isPlaying()) << "it ends with its clip, as the first film does";
}
