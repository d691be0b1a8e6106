/*
 * Maps a file below /system read-only, and unmaps it when the last owner of the returned span lets
 * go.
 */
#include "engine/common/stream/system_file.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <filesystem>

namespace kx {

std::shared_ptr<const std::span<const uint8_t>> MapSystemFile(const std::string& path) {
    using Bytes = std::span<const uint8_t>;
    std::error_code error;
    // `canonical` resolves links and dots, so /system/../data/x is refused; for a path that does
    // not exist it gives an empty one, refused too.
    if (!std::filesystem::canonical(path, error).string().starts_with("/system/")) return nullptr;
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return nullptr;
    const auto size = static_cast<size_t>(std::filesystem::file_size(path, error));
    void* const start = error ? MAP_FAILED : mmap(nullptr, size, PROT_READ, MAP_SHARED, file, 0);
    // The mapping stays after its descriptor is closed.
    close(file);
    if (start == MAP_FAILED) return nullptr;
    return {new Bytes(static_cast<const uint8_t*>(start), size), [](const Bytes* bytes) {
                munmap(const_cast<uint8_t*>(bytes->data()), bytes->size());
                delete bytes;
            }};
}

}  // namespace kx
