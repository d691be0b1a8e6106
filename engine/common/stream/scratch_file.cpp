/*
 * Gives a descriptor the face of a C FILE whose contents are encrypted on their way to the disk.
 * The C library calls the functions set up in Open, and these lead to a ScratchFile, which runs
 * the cipher over the bytes before a write and after a read. The keystream depends on the place in
 * the file, so `position` has to follow the offset of the descriptor. When the disk is full,
 * write() moves the file once to the folder set by SpareFolder and goes on there.
 */
#include "engine/common/stream/scratch_file.h"

#include <fcntl.h>
#include <sys/types.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdlib>
#include <memory>
#include <utility>

#include "engine/common/stream/scratch_cipher.h"

namespace kx {

namespace {

// Never destroyed, so that files which are flushed while the process ends can still use it.
std::string& Spare() {
    static auto& folder = *new std::string;
    return folder;
}

// Copies the encrypted bytes as they are. Each keeps its place, so the same keystream still fits.
// A short write counts as failure.
bool CopyAll(int from, int to) {
    std::array<uint8_t, 4096> piece;
    const off_t size = ::lseek(from, 0, SEEK_END);
    for (off_t place = 0; place < size;) {
        const ssize_t got = ::pread(from, piece.data(), piece.size(), place);
        if (got <= 0 || ::write(to, piece.data(), static_cast<size_t>(got)) != got) return false;
        place += got;
    }
    return true;
}

struct ScratchFile {
    int descriptor;
    ScratchCipher cipher = {};
    size_t position = 0;
    bool hasMoved = false;

    ssize_t read(char* buffer, size_t count) {
        const ssize_t got = ::read(descriptor, buffer, count);
        if (got > 0) pass(reinterpret_cast<uint8_t*>(buffer), static_cast<size_t>(got));
        return got;
    }

    // How much of it is stored.
    size_t write(const char* data, size_t count) {
        // The caller's data is const, so it is encrypted in a copy, piece by piece.
        std::array<uint8_t, 4096> piece;
        size_t done = 0;
        while (done < count) {
            const size_t size = std::min(count - done, piece.size());
            std::copy_n(data + done, size, piece.begin());
            const size_t start = position;
            pass(piece.data(), size);
            const ssize_t stored = ::write(descriptor, piece.data(), size);
            const bool isFull = stored < 0 && errno == ENOSPC;
            // pass() has advanced by the whole piece, but less may be stored. If 1000 of 4096
            // bytes at 8192 are, the position becomes 9192, and the rest is encrypted anew from
            // there.
            position = start + static_cast<size_t>(std::max<ssize_t>(stored, 0));
            // Nothing of this piece was stored, so after the move it is tried again at the same
            // position.
            if (isFull && move()) continue;
            if (stored <= 0) break;
            done += static_cast<size_t>(stored);
        }
        return done;
    }

    off_t seek(off_t offset, int origin) {
        const off_t reached = ::lseek(descriptor, offset, origin);
        if (reached >= 0) position = static_cast<size_t>(reached);
        return reached;
    }

private:
    // The descriptor then is that of the new file.
    bool move() {
        // The one attempt is only used up if there is a spare folder, and it is used up even if it
        // fails.
        if (Spare().empty() || std::exchange(hasMoved, true)) return false;
        std::string path = Spare() + ".XXXXXX";
        const int next = mkostemp(path.data(), O_CLOEXEC);
        if (next < 0) return false;
        ::unlink(path.c_str());
        const auto place = static_cast<off_t>(position);
        // dup3 comes last, when the copy is complete and stands at the right place. It puts the
        // new file under the old number, so nobody who holds the descriptor notices, and closes
        // the old file.
        const bool isDone = CopyAll(descriptor, next) && ::lseek(next, place, SEEK_SET) == place &&
                            ::dup3(next, descriptor, O_CLOEXEC) >= 0;
        ::close(next);
        return isDone;
    }

    void pass(uint8_t* bytes, size_t count) {
        // The cipher needs the position of the first byte, so it runs before the advance.
        cipher.apply(position, {bytes, count});
        position += count;
    }
};

ScratchFile& FileOf(void* cookie) { return *static_cast<ScratchFile*>(cookie); }

int Close(void* cookie) {
    // Frees the ScratchFile even if closing the descriptor fails.
    const std::unique_ptr<ScratchFile> file(&FileOf(cookie));
    return ::close(file->descriptor);
}

// The C libraries of phones and of desktops have the same thing under two names.
#ifdef __BIONIC__

std::FILE* Open(ScratchFile* file) {
    return funopen(
        file,
        [](void* cookie, char* buffer, int count) {
            return static_cast<int>(FileOf(cookie).read(buffer, static_cast<size_t>(count)));
        },
        [](void* cookie, const char* data, int count) {
            const size_t done = FileOf(cookie).write(data, static_cast<size_t>(count));
            // funopen expects -1 for an error, while a partial write reports its count.
            return done > 0 || count == 0 ? static_cast<int>(done) : -1;
        },
        [](void* cookie, fpos_t offset, int origin) -> fpos_t { return FileOf(cookie).seek(offset, origin); },
        Close);
}

#else

std::FILE* Open(ScratchFile* file) {
    const cookie_io_functions_t functions = {
        [](void* cookie, char* buffer, size_t count) { return FileOf(cookie).read(buffer, count); },
        [](void* cookie, const char* data, size_t count) {
            // fopencookie expects 0 for an error, not a negative number, so the count can be
            // passed on as it is.
            return static_cast<ssize_t>(FileOf(cookie).write(data, count));
        },
        [](void* cookie, off64_t* offset, int origin) {
            *offset = FileOf(cookie).seek(static_cast<off_t>(*offset), origin);
            return *offset < 0 ? -1 : 0;
        },
        Close};
    return fopencookie(file, "w+", functions);
}

#endif

}  // namespace

// The process has one such path: a second object replaces it, and the end of either clears it.
// Files that have already moved are not affected.
SpareFolder::SpareFolder(std::string path) { Spare() = std::move(path); }
SpareFolder::~SpareFolder() { Spare().clear(); }

std::FILE* OpenScratchFile(int descriptor) {
    auto file = std::make_unique<ScratchFile>(ScratchFile{.descriptor = descriptor});
    std::FILE* opened = Open(file.get());
    // From here on Close frees it. On failure the struct is deleted, but it has no destructor that
    // would close the descriptor.
    if (opened) file.release();
    return opened;
}

}  // namespace kx
