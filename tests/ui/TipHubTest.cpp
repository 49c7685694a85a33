// The hub's other panels, made in code: no scene has them yet.

#include <gtest/gtest.h>

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/VornSdk.h"
#include "economy/rewards/TipManager.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "testkit/GameRun.h"

namespace {

using Mode = TipManager::TipMode;

// Writes each message down as its name and a mark: "+ " for true, "- " for false, a plain space
// for a body that holds no bool. It asks first whether there is a bool at all, so false is not
// mistaken for nothing.
struct Listener : Component, MsgMediator {
    std::string heard;
    void created() override { MsgFacade::registorMediator(this); }
    void destroyed() override { MsgFacade::removeMediator(this); }
    void handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) override {
        heard += std::string(nameOf(msgId)) + (body.as<bool>() ? body.valueOr(false) ? "+ " : "- " : " ");
    }
};

struct TipHub : testing::Test {
    GameRun game{{.scene = ""}};
    SceneObject* root = SceneObject::create("Hub");
    TipManager* hub = nullptr;
    Listener* bus = nullptr;

    void SetUp() override {
        SceneObject::create("Configs")->add<XGameConfigs>();
        LocalDB::init();
        // No field of the hub is given MaskBg, so the hub has to find it by name; it stands before
        // the hub is added.
        make("MaskBg");
        hub = root->add<TipManager>();
        bus = SceneObject::create("Bus")->add<Listener>();
        game.frame();
    }
    // An object with all its parents; texts and pictures on the last one.
    SceneObject* make(const std::string& path) {
        // Creates only the missing steps, so asking again for a path gives the same object and the
        // tests use this as a lookup too. For "Exp/Text" the slash at 3 gives "Exp" and the start
        // moves to 4; then find gives npos, which min cuts to 8, and 9 ends the loop.
        SceneObject* at = root;
        for (std::size_t start = 0; start < path.size();) {
            std::size_t end = std::min(path.find('/', start), path.size());
            const std::string name = path.substr(start, end - start);
            SceneObject* next = at->child(name);
            at = next ? next : SceneObject::create(name, at);
            start = end + 1;
        }
        return at;
    }
    SceneObject* panel(const char* name) {
        SceneObject* object = make(name);
        object->setActive(false);
        return object;
    }
    Text* text(const std::string& path) { return make(path)->getOrAdd<Text>(); }
    // The click handlers are handed an object that shares nothing with the real button but its
    // name.
    SceneObject* pressed(const char* name) { return SceneObject::create(name); }
    // Empties the record as it reads it, so the next check sees only what came since; a bare call
    // throws the messages away.
    std::string heard() { return std::exchange(bus->heard, ""); }
};

TEST_F(TipHub, TheBackgroundIsDarkWhileAnyPanelIsOpen) {
    hub->cdkeyErrorTip = panel("Code");
    hub->eventServerCrashedTip = panel("Server");
    hub->netErrorTip = panel("Net");
    TipManager::showTip(Mode::CDKeyError);
    TipManager::showTip(Mode::EventServerCrashed);
    TipManager::showTip(Mode::NoCar, "Golf"); // no such panel here
    // One message for two opened panels: the state is announced when it changes, not for each
    // panel.
    EXPECT_EQ(heard(), "UpdateTipsState+ ");
    hub->onCloseCDKeyTip();
    EXPECT_TRUE(make("MaskBg")->isActive());
    hub->onCloseEventServerCrashedTip();
    EXPECT_FALSE(make("MaskBg")->isActive());
    TipManager::showTip(Mode::NetError);
    EXPECT_TRUE(TipManager::isActive());
    // Nobody closes this one: it goes by itself within 1.1 seconds.
    game.run(1.1f);
    EXPECT_FALSE(TipManager::isActive());
    TipManager::showTip(Mode::CDKeyError);
    EXPECT_TRUE(hub->onBack());
    EXPECT_FALSE(hub->onBack());
}

TEST_F(TipHub, ExperienceFlashesForTwoSecondsUpToTheHighestLicence) {
    hub->getExpTip = panel("Exp");
    Text* amount = text("Exp/Text");
    TipManager::showTip(Mode::GetExp, 120);
    game.run(1);
    TipManager::showTip(Mode::GetExp, 30);
    // The first flash would end at 2 s. The second call, at 1 s, starts the time anew, so the
    // panel is open at 2.5 s and gone at 3.1 s. Its text is 30, not 150: amounts are replaced, not
    // added.
    game.run(1.5f);
    EXPECT_TRUE(hub->getExpTip->isActive());
    EXPECT_EQ(amount->text, "+30");
    game.run(0.6f);
    EXPECT_FALSE(hub->getExpTip->isActive());
    XGlobal::curDrivingLicense = DrivingLicense::S;
    TipManager::showTip(Mode::GetExp, 30);
    EXPECT_FALSE(hub->getExpTip->isActive());
}

TEST_F(TipHub, ARecommendationOffersWhatItsCallerAllows) {
    hub->upgradeTip = panel("Advice");
    for (const char* part : {"Bg/BtnGroup/BtnContinue", "Bg/BtnGroup/BtnGoto", "Bg/BtnGroup/BtnUpgrade", "Bg/Content2"})
        make("Advice/" + std::string(part));
    std::string ran;
    TipManager::RecommendTipValue value;
    value.showContinueBtn = value.showGotoBtn = true;
    value.continueAction = [&] { ran += "c"; };
    value.closeAction = [&] { ran += "x"; };
    TipManager::showTip(Mode::RecommendTip, value);
    EXPECT_EQ(hub->pim_dottingEvent, "BuyCar");
    EXPECT_TRUE(make("Advice/Bg/Content2")->isActive());
    EXPECT_FALSE(make("Advice/Bg/BtnGroup/BtnUpgrade")->isActive());
    heard();
    hub->onUpgradeTipClick(pressed("BtnContinue"));
    EXPECT_EQ(heard(), "StartRace ");
    EXPECT_FALSE(hub->upgradeTip->isActive());
    value.showContinueBtn = false;
    TipManager::showTip(Mode::RecommendTip, value);
    EXPECT_EQ(hub->pim_dottingEvent, "BuyCarOnly");
    hub->onUpgradeTipClick(pressed("CloseBtn"));
    // Continue ran its own action and not the closing one as well, which would give "cxx".
    EXPECT_EQ(ran, "cx");
    TipManager::showTip(Mode::RecommendTip); // without its value
    EXPECT_FALSE(hub->upgradeTip->isActive());
}

TEST_F(TipHub, AGoodCanBeAppliedWhenItsCarIsOwned) {
    using Type = Goods::NewGoodsType;
    hub->getGoodTip = panel("Good");
    Text* count = text("Good/Num");
    SceneObject* apply = make("Good/BtnGroup/ApplyBtn");
    LocalDB::updateModGuideState(false);
    int shown = 0;
    auto show = [&](Goods::NewGoodsData good) {
        TipManager::showTip(Mode::GetGoods, std::vector{good}, std::vector<Action>{[&] { ++shown; }});
    };
    const std::string other = XGlobal::getCarNameByIdx(1);
    show({.newGoodsType = Type::SKey, .goods_Value_Int = 3, .goods_Value_Str = ""});
    EXPECT_TRUE(count->object()->isActive());
    EXPECT_EQ(count->text, "3");
    EXPECT_FALSE(apply->isActive());
    hub->onGetRewardTipCommonClick(pressed("OkBtn"));
    show({.newGoodsType = Type::ModHood, .goods_Value_Int = 1, .goods_Value_Str = other});
    EXPECT_FALSE(apply->isActive());
    LocalDB::updateCarUnlocked(1, other, true);
    // The same good as before; between the two calls only the ownership of the car has changed.
    show({.newGoodsType = Type::ModHood, .goods_Value_Int = 1, .goods_Value_Str = other});
    EXPECT_TRUE(apply->isActive());
    heard();
    hub->onGetRewardTipCommonClick(pressed("ApplyBtn"));
    EXPECT_EQ(heard(), "ApplyGood UpdateTipsState- CheckPopUpState ");
    // The actions run while the tip opens, so the second good counts too, though no button closed
    // it.
    EXPECT_EQ(shown, 3);
    EXPECT_FALSE(TipManager::isActive());

    // An action that throws is logged behind the name of the mode, and the exception does not
    // reach the caller of showTip.
    TipManager::showTip(Mode::GetGoods, std::vector<Goods::NewGoodsData>(1),
                        std::vector<Action>{[] { throw std::runtime_error("no such car"); }});
    EXPECT_TRUE(game.logged("GetGoods Errorno such car"));
    EXPECT_TRUE(hub->getGoodTip->isActive()); // the player can still close it
}

} // namespace
