// An encrypted temporary file, which only this process can read.
#pragma once

#include <cstdio>

namespace kx {

// Takes ownership of the descriptor of an empty file, open for reading and writing. Returns null if there is
// no memory; then the caller keeps the descriptor. Throws EngineError if no key can be created.
std::FILE* OpenScratchFile(int descriptor);

}  // namespace kx
