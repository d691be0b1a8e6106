// Overwrites a secret that nobody needs any more, which no compiler may leave out.
#pragma once

#include <cstddef>
#include <cstring>

namespace kx {

inline void Wipe(void* data, size_t size) {
    std::memset(data, 0, size);
    asm volatile("" : : "r"(data) : "memory");
}

}  // namespace kx
