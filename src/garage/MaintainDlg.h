#pragma once

#include "ui/BaseUI.h"

// Repairs the current car. It hears the bus while it is closed, too.
class MaintainDlg : public BasePopupUI, public MsgMediator {
public:
    void handleMsg(MsgType, const MsgBody&, const Action&, const Action&) override {} // NOT BUILT YET
};
