// Columns of an XLS file are measured in digits of its font, those of an XLSX file in digits of a fixed
// width. One that we made of an XLSX workbook says so in a stream of its own, which other programs pass over.
#pragma once

#include <string_view>

namespace kx::xls {

// One byte: xlsWorkbook::digitWidth.
inline constexpr std::u16string_view kDigitWidthStream = u"kxDigitWidth";

}  // namespace kx::xls
