#include "engine/Device.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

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

bool Device::openWebPage(const std::string& address) {
    if (!address.starts_with("https://") && !address.starts_with("http://")) return false;
    if (address.find_first_of(std::string(" \t\r\n\0", 5)) != std::string::npos) return false;
    char opener[] = "xdg-open";
    std::string text = address;
    char* words[] = {opener, text.data(), nullptr};
    // Twice removed, so that the browser's end leaves nothing to wait for; no shell reads the address.
    const pid_t child = fork();
    if (child == 0) {
        pid_t browser;
        _exit(posix_spawnp(&browser, opener, nullptr, nullptr, words, environ));
    }
    int status = 1;
    return child > 0 && waitpid(child, &status, 0) == child && status == 0;
}
