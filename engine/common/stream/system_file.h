// Files of the system as a part of the address space, which takes no memory of the app's. No other file is
// read like this: the process would end when it gets shorter.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace kx {

// The bytes are there as long as their owner, which is returned. Null for a file of anybody else.
std::shared_ptr<const std::span<const uint8_t>> MapSystemFile(const std::string& path);

}  // namespace kx
