// A file in which nothing can be read by others: all that reaches the disk is enciphered.
#pragma once

#include <cstdio>

namespace kx {

// Over an empty file, open to read and write, which the new one closes. Null, and the descriptor stays open,
// when there is no room for it. Throws EngineError.
std::FILE* OpenScratchFile(int descriptor);

}  // namespace kx
