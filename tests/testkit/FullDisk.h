#pragma once

#include <csignal>
#include <sys/resource.h>

// While it lives, no file of this process can grow beyond so many bytes.
struct FullDisk {
    rlimit before{};
    explicit FullDisk(rlim_t longest = 1) {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit full{longest, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }
    FullDisk(const FullDisk&) = delete;
};
