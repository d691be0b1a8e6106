// A temporary file whose contents only this process can read: everything is enciphered before it is written.
#pragma once

#include <cstdio>

namespace kx {

// Takes over the descriptor of an empty file, open for reading and writing. Null when there is no memory for
// it; the descriptor then stays the caller's. Throws EngineError without random numbers for a key.
std::FILE* OpenScratchFile(int descriptor);

}  // namespace kx
