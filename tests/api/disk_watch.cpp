/*
 * Takes the place of file functions of the C library and asks a permit before something is
 * created, written or renamed. A DiskWatch keeps the permit in one global, and the functions here
 * ask it through IsRefused. A refusal looks to the caller like a full disk, with errno set to
 * ENOSPC. The real functions are looked up with dlsym once each, and without a permit calls go
 * straight on to them.
 */
#include "tests/api/disk_watch.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <stdio_ext.h>

#include <cerrno>
#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <utility>

namespace {

using kx::DiskStep;

kx::DiskWatch::Permit g_permit;

// Whatever the permit itself does with files is not watched.
bool IsRefused(DiskStep step) {
    if (!g_permit) return false;
    // Taken out while it runs: file calls made by the permit then find none and do not ask again,
    // which would recurse.
    kx::DiskWatch::Permit permit = std::exchange(g_permit, nullptr);
    const bool isRefused = !permit(step);
    g_permit = std::move(permit);
    if (isRefused) errno = ENOSPC;
    return isRefused;
}

template <typename Function>
Function* Real(const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}  // namespace

namespace kx {

DiskWatch::DiskWatch(Permit permit) { g_permit = std::move(permit); }
DiskWatch::~DiskWatch() { g_permit = nullptr; }

}  // namespace kx

// The engine's library finds these before those of the C library.
extern "C" {

size_t fwrite(const void* data, size_t size, size_t count, FILE* file) {
    static auto* const real = Real<decltype(fwrite)>("fwrite");
    // A refused write still passes on half of the items, like a disk that fills up midway: 4 of 9,
    // or none of 1.
    return real(data, size, count > 0 && IsRefused(DiskStep::write) ? count / 2 : count, file);
}

int fflush(FILE* file) {
    static auto* const real = Real<decltype(fflush)>("fflush");
    return IsRefused(DiskStep::write) ? EOF : real(file);
}

// While it is watched nothing need outlive the machine, and waiting for the disk takes most of a save.
int fsync(int file) {
    static auto* const real = Real<decltype(fsync)>("fsync");
    if (!g_permit) return real(file);
    return IsRefused(DiskStep::write) ? -1 : 0;
}

int fclose(FILE* file) {
    static auto* const real = Real<decltype(fclose)>("fclose");
    // Must be asked before the real call, which ends the life of the stream. Even a refused close
    // closes the file.
    const bool isRefused = __fpending(file) > 0 && IsRefused(DiskStep::write);
    const int result = real(file);
    return isRefused ? EOF : result;
}

FILE* fopen(const char* path, const char* mode) {
    static auto* const real = Real<decltype(fopen)>("fopen");
    const bool writes = std::strpbrk(mode, "wa+");
    return writes && IsRefused(DiskStep::create) ? nullptr : real(path, mode);
}

int open(const char* path, int flags, ...) {
    static auto* const real = Real<int(const char*, int, ...)>("open");
    va_list arguments;
    va_start(arguments, flags);
    // The caller passes a third argument only with O_CREAT; reading it without one is undefined.
    const int mode = flags & O_CREAT ? va_arg(arguments, int) : 0;
    va_end(arguments);
    return flags & O_CREAT && IsRefused(DiskStep::create) ? -1 : real(path, flags, mode);
}

int mkostemp(char* path, int flags) {
    static auto* const real = Real<decltype(mkostemp)>("mkostemp");
    return IsRefused(DiskStep::create) ? -1 : real(path, flags);
}

int rename(const char* from, const char* to) {
    static auto* const real = Real<decltype(rename)>("rename");
    return IsRefused(DiskStep::rename) ? -1 : real(from, to);
}

}  // extern "C"
