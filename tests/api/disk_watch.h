// Stands between the engine and the disk: sees each step in which something is written, and can let it fail.
#pragma once

#include <functional>

namespace kx {

enum class DiskStep { create, write, rename };

class DiskWatch {
public:
    // Asked before each step: false lets it fail, as on a full disk.
    using Permit = std::function<bool(DiskStep)>;

    // One at a time.
    explicit DiskWatch(Permit permit);
    ~DiskWatch();
    DiskWatch(const DiskWatch&) = delete;
    DiskWatch& operator=(const DiskWatch&) = delete;
};

}  // namespace kx
