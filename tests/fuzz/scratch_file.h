// A file that exists for one run of a fuzz target, for readers that want a path.
#pragma once

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <span>
#include <string>

#include "engine/common/stream/stream.h"

namespace kx {

class ScratchFile {
public:
    explicit ScratchFile(const std::string& ending, std::span<const uint8_t> bytes = {})
        : m_path("/dev/shm/kx-fuzz-" + std::to_string(getpid()) + ending) {
        if (!bytes.empty())
            std::ofstream(m_path, std::ios::binary)
                .write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
    }
    ~ScratchFile() { std::filesystem::remove(m_path); }
    ScratchFile(const ScratchFile&) = delete;
    ScratchFile& operator=(const ScratchFile&) = delete;

    const std::string& path() const { return m_path; }

private:
    std::string m_path;
};

inline HeapBlock WholeFile(CStream& file) {
    file.seek(0);
    return file.readRest();
}

}  // namespace kx
