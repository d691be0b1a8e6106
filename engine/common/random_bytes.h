// Bytes that nobody can foretell, for keys and salts.
#pragma once

#include <cstdint>
#include <span>

namespace kx {

// Throws EngineError when the system has none.
void FillAtRandom(std::span<uint8_t> bytes);

}  // namespace kx
