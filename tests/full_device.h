#pragma once
#include <sys/resource.h>

#include <csignal>

// As on a full device: this process can make files, but nothing that it writes gets into them.
inline void fill_device(bool is_full) {
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit size{};
    getrlimit(RLIMIT_FSIZE, &size);
    size.rlim_cur = is_full ? 0 : size.rlim_max;
    setrlimit(RLIMIT_FSIZE, &size);
}
