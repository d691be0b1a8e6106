// How high a single line of text is in each typeface. The heights are in a table, since the device may not
// have the font.
#pragma once

#include <cstdint>
#include <string_view>

namespace kx {

// The classes for typefaces that are not in the table.
constexpr int32_t kLatinFontClass = 49;
constexpr int32_t kFarFontClass = 90;

// The class of a typeface, by its exact name.
int32_t FontNameToNumber(std::u16string_view faceName, int32_t otherwise);
// The height of a single line in a class, in percent of the font's size.
double FontLineHeightPercent(int32_t number);

}  // namespace kx
