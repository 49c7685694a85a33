#include "core/Options.h"

#include <algorithm>

float Option::value() const {
    return read ? read() : std::visit([](const auto& stored) { return static_cast<float>(store::read(stored)); }, key);
}

void Option::set(float value) const {
    if (write) return write(value);
    std::visit([value]<typename T>(const store::Key<T>& stored) { store::write(stored, static_cast<T>(value)); }, key);
}

// Each message once, that of the picture first: the others act on what it has set up.
void Option::tellAll() {
    std::vector<MsgType> messages{of(Setting::Quality).told};
    for (Setting setting : allValues<Setting>())
        if (const MsgType told = of(setting).told; told != MsgType::None && !std::ranges::count(messages, told))
            messages.push_back(told);
    for (MsgType message : messages) MsgFacade::sendMsg(message);
}
