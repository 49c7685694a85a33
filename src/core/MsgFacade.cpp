#include "core/MsgFacade.h"

#include <algorithm>
#include <stdexcept>

#include "engine/DataNode.h"
#include "engine/Log.h"
#include "engine/Object.h"

namespace {

struct Entry {
    MsgMediator* mediator = nullptr;
    bool isObject = false; // a scene object can be dead before its memory is freed
    Ref<Object> object;
    bool dead() const { return !mediator || (isObject && !object); }
};

std::vector<Entry>& mediators() {
    static auto* list = new std::vector<Entry>; // outlives every listener
    return *list;
}

} // namespace

MsgMediator::~MsgMediator() {
    for (Entry& entry : mediators())
        if (entry.mediator == this) entry.mediator = nullptr;
}

void MsgFacade::registorMediator(MsgMediator* mediator) {
    auto& list = mediators();
    if (!mediator || std::ranges::any_of(list, [&](const Entry& e) { return e.mediator == mediator; })) return;
    auto* object = dynamic_cast<Object*>(mediator);
    list.push_back({mediator, object != nullptr, object});
}

void MsgFacade::removeMediator(MsgMediator* mediator) {
    auto& list = mediators();
    auto found = std::ranges::find(list, mediator, &Entry::mediator);
    if (mediator && found != list.end()) list.erase(found);
}

// The list may change under the walk: handlers come and go, and send further messages. Only the outermost walk drops the
// dead, because that moves the places of those behind them.
void MsgFacade::sendMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) {
    static int walks = 0;
    auto& list = mediators();
    ++walks;
    try {
        for (std::size_t i = list.size(); i-- > 0;) {
            if (i >= list.size()) throw std::out_of_range("the listeners after this one are gone");
            if (!list[i].dead())
                list[i].mediator->handleMsg(msgId, body, action1, action2);
            else if (walks == 1)
                list.erase(list.begin() + static_cast<std::ptrdiff_t>(i));
        }
    } catch (const DataError&) { // ends the game
        --walks;
        throw;
    } catch (const std::exception& failure) {
        Log::error("MsgFacade.sendMsg--msgId:::" + nameOrNumber(msgId) + "\n" + failure.what());
    }
    --walks;
}

void MsgFacade::CleanEmptyMediator() { std::erase_if(mediators(), &Entry::dead); }
