#include "engine/Device.h"

#include <cstdlib>
#include <random>

#include "engine/Files.h"
#include "engine/Hash.h"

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

std::string Device::id() {
    static constexpr const char* kFile = "device-id";
    static std::string id;
    if (id.empty()) id = Files::persistent().read(kFile).value_or("");
    if (id.size() != 32) {
        std::random_device chance;
        std::string bytes;
        for (int i = 0; i < 8; ++i) bytes += std::to_string(chance());
        id = hash::md5(bytes);
        Files::persistent().write(kFile, id);
    }
    return id;
}
