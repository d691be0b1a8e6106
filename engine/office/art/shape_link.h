// The hyperlink of a shape (pihlShape): a class id and a Hyperlink object ([MS-OSHARED] 2.3.7).
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kx::art {

// Returns the address, with a place in the document behind "#"; without an address that is in the same
// document. Empty for a link of another kind, such as one to a file, and for a damaged one.
std::u16string ReadShapeLink(std::span<const uint8_t> bytes);
// Such an address as a URL: a place of its own would make some programs lose the document's text.
std::vector<uint8_t> MakeShapeLink(std::u16string_view address);

}  // namespace kx::art
