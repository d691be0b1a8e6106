// The hyperlink of a shape (pihlShape): a class id and a Hyperlink object with a URL moniker ([MS-OSHARED]
// 2.3.7).
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace kx::art {

// Returns the address; empty for a link of another kind, and for a damaged one.
std::u16string ReadShapeLink(std::span<const uint8_t> bytes);
std::vector<uint8_t> MakeShapeLink(std::u16string_view address);

}  // namespace kx::art
