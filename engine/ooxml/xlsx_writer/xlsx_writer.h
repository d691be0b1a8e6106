// Saves a workbook as XLSX (ECMA-376 18).
//
// Only the formats that cells use are written, under new numbers. A formula that could not be compiled goes
// back as it came, with its result.
#pragma once

#include "engine/common/text/utf8_text.h"

namespace kx {
class CStream;
namespace sheet {
class xlsWorkbook;
}
}  // namespace kx

namespace kx::xlsx {

// False when cells beyond column XFD, or what a damaged file has beside its cells, were left out. Reads the
// sheets that are missing and recalculates first. Yields. Throws EngineError, and the old file stays as it
// was then.
bool XlsxFileSave(sheet::xlsWorkbook& workbook, const Utf8Text& target);
// The same into an empty stream that takes the place of the workbook's own file. Throws EngineError, too,
// when that has something that cannot be taken over.
bool XlsxFileWrite(sheet::xlsWorkbook& workbook, CStream& target);

}  // namespace kx::xlsx
