// Who reads the bytes of the app's own fonts (GetSystemFontInfo in platform_java.h) shares their ownership:
// the app may take the fonts back at any time.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

namespace kx {

// Null for other bytes.
std::shared_ptr<const void> OwnerOfFontBytes(std::span<const uint8_t> font);

}  // namespace kx
