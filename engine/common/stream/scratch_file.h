// An encrypted temporary file, which only this process can read.
#pragma once

#include <cstdio>
#include <string>

namespace kx {

// Takes ownership of the descriptor of an empty file, open for reading and writing. Returns null if there is
// no memory; then the caller keeps the descriptor. Throws EngineError if no key can be created.
std::FILE* OpenScratchFile(int descriptor);

// While one exists, a temporary file goes on in this folder when its own has become full.
class SpareFolder {
public:
    explicit SpareFolder(std::string path);
    ~SpareFolder();
    SpareFolder(const SpareFolder&) = delete;
    SpareFolder& operator=(const SpareFolder&) = delete;
};

}  // namespace kx
