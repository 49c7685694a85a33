/*
 * Checks the order and reach of message delivery by letting listeners write their names into one
 * shared string. send() empties the string, sends and returns it, so "CBA" means that C was served
 * first. A listener can carry a reaction that interferes in the middle of a delivery.
 */
#include <gtest/gtest.h>

#include "core/MsgFacade.h"
#include "engine/Component.h"
#include "engine/Log.h"
#include "engine/World.h"

namespace {

std::string story;

struct Listener : Component, MsgMediator {
    std::string name;
    std::function<void()> reaction; // once
    void handleMsg(MsgType, const MsgBody&, const Action&, const Action&) override {
        story += name;
        // Cleared before it runs, so a reaction that sends a message itself does not start again
        // in the nested delivery, and one that throws is gone too.
        if (auto once = std::exchange(reaction, nullptr)) once();
    }
};

struct MessageBus : testing::Test {
    Listener* listener(const std::string& name) {
        auto* made = SceneObject::create(name)->add<Listener>();
        made->name = name;
        MsgFacade::registorMediator(made);
        return made;
    }
    std::string send(MsgType message = MsgType::UpdateNums) {
        story.clear();
        MsgFacade::sendMsg(message);
        return story;
    }
    void TearDown() override {
        // Works on a copy, as destroying a root changes the list of roots.
        for (SceneObject* root : std::vector(World::roots())) destroyNow(root);
    }
    Listener *a = listener("A"), *b = listener("B"), *c = listener("C");
};

TEST_F(MessageBus, ServesTheNewestFirstAndEveryoneOnce) {
    MsgFacade::registorMediator(b);
    EXPECT_EQ(send(), "CBA");
}

TEST_F(MessageBus, AListenerThatThrowsEndsTheDeliveryButNotTheSender) {
    std::string logged;
    const int log = Log::subscribe([&](const std::string& message, const std::string&, LogType) { logged = message; });
    b->reaction = [] { throw std::runtime_error("broken"); };
    EXPECT_EQ(send(MsgType::OnBack), "CB");
    EXPECT_EQ(logged, "MsgFacade.sendMsg--msgId:::OnBack\nbroken");
    EXPECT_EQ(send(), "CBA");
    Log::unsubscribe(log);
}

TEST_F(MessageBus, ListenersMayComeAndGoDuringADelivery) {
    c->reaction = [&] { MsgFacade::removeMediator(c); };
    b->reaction = [&] { listener("D"); };
    EXPECT_EQ(send(), "CBA");
    // D joined too late for the delivery that added it. C has left by now and D is the newest.
    EXPECT_EQ(send(), "DBA");
}

TEST_F(MessageBus, DestroyedListenersAreNeverCalled) {
    b->reaction = [&] { destroyNow(a->object()); };
    destroyNow(c->object());
    EXPECT_EQ(send(), "B");
}

TEST_F(MessageBus, AMessageSentByAListenerArrivesEverywhereFirst) {
    c->reaction = [&] { MsgFacade::sendMsg(MsgType::OnUIShow, "Garage"); };
    // C writes its name and sends; the inner delivery adds CBA, then the outer one goes on with
    // BA.
    EXPECT_EQ(send(), "CCBABA");
}

TEST(MsgBody, KeepsTextsAndTellsTypesApart) {
    const MsgBody text("Garage");
    ASSERT_TRUE(text.as<std::string>());
    EXPECT_EQ(*text.as<std::string>(), "Garage");
    EXPECT_FALSE(text.as<bool>());
    EXPECT_TRUE(MsgBody().valueOr(true));
    EXPECT_FALSE(MsgBody(false).valueOr(true));
}

} // namespace
