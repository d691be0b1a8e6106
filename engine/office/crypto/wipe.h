// Overwrites a secret in memory; the compiler cannot optimise this away.
#pragma once

#include <cstddef>
#include <cstring>

namespace kx {

inline void Wipe(void* data, size_t size) {
    std::memset(data, 0, size);
    asm volatile("" : : "r"(data) : "memory");
}

}  // namespace kx
