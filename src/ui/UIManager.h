#pragma once

#include <string>

#include "core/Action.h"
#include "core/MsgFacade.h"
#include "engine/Component.h"
#include "ui/UITypes.h"

// The garage's windows. NOT BUILT YET: there are none, every request is refused.
class UIManager : public Component {
public:
    static UIManager* Instance() { return nullptr; }
    void ShowUI(UIType, const std::string&, const MsgBody& = {}, const Action& = {}, const Action& = {}) {}
    void HideUI(UIType, const std::string&, const Action& = {}) {}
};
