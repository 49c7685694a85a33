#include "engine/Device.h"

#include <cstdlib>

std::string Device::locale() {
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(variable);
        if (!value || !*value) continue;
        std::string locale = value;
        locale.resize(std::min(locale.find_first_of(".@"), locale.size()));
        return locale == "C" || locale == "POSIX" ? "en" : locale;
    }
    return "en";
}
