// How the cells of a conditional format look, as XLS files keep it ([MS-XLS] 2.5.92 DXFN): 32 bits, two bytes
// of options, and the parts that the bits announce, in their order.
#pragma once

#include <cstddef>
#include <cstdint>

namespace kx::xls::dxfn {

// The bits that are set for what stays as the cell has it.
constexpr int kKeepsLeft = 10, kKeepsRight = 11, kKeepsTop = 12, kKeepsBottom = 13;
constexpr int kKeepsPattern = 16, kKeepsPatternColor = 17, kKeepsFillColor = 18;
constexpr uint32_t kKeepsAll = 0x003FFFFF;
// The bits that announce a part.
constexpr int kHasNumberFormat = 25, kHasFont = 26, kHasAlignment = 27, kHasBorders = 28, kHasFill = 29;

// The font has its styles, and the styles that it leaves alone, in the same bits.
constexpr int kItalic = 1, kStrikeout = 7;
constexpr uint32_t kKeepsAllStyles = 0x9A;  // with outline and shadow
constexpr uint16_t kNormalWeight = 400, kBoldWeight = 700;
constexpr size_t kFontNameSize = 64;

}  // namespace kx::xls::dxfn
