// The tables of a sheet (ECMA-376 18.5). Those that are damaged stay plain cells.
#pragma once

#include <optional>
#include <string>

#include "engine/sheet/model/sheet.h"

namespace kx {
class OpcPackage;
}

namespace kx::xlsx {

// Adds them to the sheet. Gives the filter that it shows if it has none of its own: that of its first table
// with one.
std::optional<sheet::xlsAutoFilter> ReadTables(sheet::xlsSheet& sheet, OpcPackage& package,
                                               const std::string& sheetPart);

}  // namespace kx::xlsx
