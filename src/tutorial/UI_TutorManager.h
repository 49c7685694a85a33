#pragma once

#include "core/DelayInvoke.h"
#include "core/MsgFacade.h"
#include "core/Singleton.h"

namespace Pim {

// The menu tutorials.
class UI_TutorManager : public Singleton<UI_TutorManager> {
public:
    bool IsTutoring() const { return false; }     // NOT BUILT YET
    // NOT BUILT YET: ends as soon as it has begun.
    void RunTutorWithName(std::string_view) {
        DelayInvoke::DelayDo([] { MsgFacade::sendMsg(MsgType::OnGuideEnd); }, 0.01f, true);
    }
};

} // namespace Pim
