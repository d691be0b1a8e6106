// The cells that a name of another workbook stands for: in XLS files as a formula of one reference, in XLSX
// files as a text such as "=Sheet1!$A$1:$B$2".
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/sheet/formula/extern_book.h"

namespace kx::xls {

// From [MS-XLS] ExtNameParsedFormula. Empty for anything but cells on one sheet.
RefString TextOfExternName(std::span<const uint8_t> definition, const sheet::xlsExternBook& book);
std::vector<uint8_t> DefinitionOfExternName(std::u16string_view text, const sheet::xlsExternBook& book);

}  // namespace kx::xls
