#include "engine/Device.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <random>

#include "engine/Log.h"
#include "engine/io/Files.h"
#include "engine/io/Hash.h"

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

namespace {

constexpr const char* kIdFile = "device-id";
std::filesystem::path idHome; // the user's folder for it; "": none
mode_t usualMask = 022;       // of files that other programs write

// A disk that lost its power leaves zeros behind: with them as their id many players would be one.
bool isId(const std::string& text) {
    return text.size() == 32 &&
           std::ranges::all_of(text, [](char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f'); });
}

std::string newId() {
    std::random_device chance;
    std::string bytes;
    for (int i = 0; i < 8; ++i) bytes += std::to_string(chance());
    return hash::md5(bytes);
}

// `own`: what the persistent folder has. Whoever plays under the user's id holds its file as long as the game runs.
std::string idOfUser(const std::string& own) {
    const std::string fresh = isId(own) ? own : newId();
    if (idHome.empty()) return fresh;
    std::error_code ignored; // opening tells
    std::filesystem::create_directories(idHome, ignored);
    const int file = open((idHome / kIdFile).c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600); // proves who he is
    if (file < 0) return fresh;
    if (flock(file, LOCK_EX | LOCK_NB) == 0) {
        std::string known(32, ' ');
        if (pread(file, known.data(), known.size(), 0) != 32 || !isId(known)) {
            known = fresh;
            if (pwrite(file, known.data(), known.size(), 0) != 32) Log::warning("The id of this device cannot be kept");
        }
        if (!isId(own) || own == known) return known;
    }
    close(file);
    return fresh;
}

} // namespace

void Device::keepIdForUser() {
    const char* state = std::getenv("XDG_STATE_HOME");
    const char* home = std::getenv("HOME");
    if (state && *state)
        idHome = std::filesystem::path(state) / "racer";
    else if (home && *home)
        idHome = std::filesystem::path(home) / ".local/state/racer";
}

void Device::keepIdSecret(const std::filesystem::path& store) {
    namespace fs = std::filesystem;
    usualMask = umask(077);
    const fs::path& own = Files::persistent().root();
    std::error_code ignored; // there may be none yet
    // A folder that the player named stays as open as he made it.
    if (store.empty()) fs::permissions(own, fs::perms::owner_all, ignored);
    if (!idHome.empty()) fs::permissions(idHome, fs::perms::owner_all, ignored);
    for (const fs::directory_entry& file : fs::directory_iterator(store.empty() ? own : store, ignored)) {
        const std::string name = file.path().filename(); // with what was put aside, and what SQLite keeps beside it
        if (name.starts_with(kIdFile) || name.starts_with("settings.db") || name.starts_with("settings-copy.db"))
            fs::permissions(file, fs::perms::owner_read | fs::perms::owner_write, ignored);
    }
}

void Device::printWithoutWaiting() {
    for (const int out : {STDOUT_FILENO, STDERR_FILENO}) {
        struct stat about {};
        if (fstat(out, &about) != 0 || S_ISREG(about.st_mode)) continue;
        if (S_ISSOCK(about.st_mode)) { // cannot be opened
            fcntl(out, F_SETFL, O_NONBLOCK);
            continue;
        }
        // Opened once more: the shell and others who print there go on waiting.
        constexpr int way = O_WRONLY | O_NONBLOCK | O_NOCTTY | O_CLOEXEC;
        int own = open(("/proc/self/fd/" + std::to_string(out)).c_str(), way);
        if (own < 0 && isatty(out)) own = open("/dev/tty", way); // after su the terminal is another user's
        if (own < 0) continue;
        dup2(own, out);
        close(own);
    }
}

std::string Device::id() {
    static const std::string id = [] {
        const std::string own = Files::persistent().read(kIdFile).value_or(""), chosen = idOfUser(own);
        if (chosen != own) Files::persistent().write(kIdFile, chosen);
        return chosen;
    }();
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
        umask(usualMask);
        pid_t browser;
        _exit(posix_spawnp(&browser, opener, nullptr, nullptr, words, environ));
    }
    int status = 1;
    return child > 0 && waitpid(child, &status, 0) == child && status == 0;
}
