// Cryptographically secure random bytes, for keys and salts.
#pragma once

#include <cstdint>
#include <span>

namespace kx {

// Throws EngineError if the system cannot provide them.
void FillAtRandom(std::span<uint8_t> bytes);

}  // namespace kx
