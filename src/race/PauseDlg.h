#pragma once

#include "ui/SettingControls.h"

// Freezes the race: settings, go on, again, or back to the garage. Closing it applies the settings.
class PauseDlg : public SettingControls {
public:
    static void describe(Describe& d);

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void frame() override;

    void onClick(SceneObject* pressed);
    void handleValueChange(bool isOn) override;

private:
    void leave(MsgType message, const char* action);
    std::int64_t shownFrame_ = 0;
};
