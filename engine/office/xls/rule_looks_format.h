// The cell format of a conditional format in XLS files ([MS-XLS] 2.5.92 DXFN): 32 flags, two bytes of
// options, and the parts whose flags are set, in their order.
#pragma once

#include <cstddef>
#include <cstdint>

namespace kx::xls::dxfn {

// The flags for properties that are not changed.
constexpr int kKeepsLeft = 10, kKeepsRight = 11, kKeepsTop = 12, kKeepsBottom = 13;
constexpr int kKeepsPattern = 16, kKeepsPatternColor = 17, kKeepsFillColor = 18;
constexpr uint32_t kKeepsAll = 0x003FFFFF;
// The flags for the existing parts.
constexpr int kHasNumberFormat = 25, kHasFont = 26, kHasAlignment = 27, kHasBorders = 28, kHasFill = 29;

// The font has two fields with these bits: the styles, and the styles that are not changed.
constexpr int kItalic = 1, kStrikeout = 7;
constexpr uint32_t kKeepsAllStyles = 0x9A;  // including outline and shadow
constexpr uint16_t kNormalWeight = 400, kBoldWeight = 700;
constexpr size_t kFontNameSize = 64;

}  // namespace kx::xls::dxfn
