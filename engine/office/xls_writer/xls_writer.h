// Saves a workbook as XLS: the stream "Workbook" of a new compound file, in BIFF8 ([MS-XLS]).
#pragma once

#include "engine/common/text/utf8_text.h"

namespace kx {
class CStream;
namespace sheet {
class xlsWorkbook;
}
}  // namespace kx

namespace kx::xls {

// Returns false when the format could not store everything: cells beyond column IV and formats beyond the
// 4,050th are left out, and unsupported formulas are replaced by their values. First reads sheets that are
// not loaded yet, and recalculates. Yields. Throws EngineError; the old file is then unchanged.
bool XlsFileSave(sheet::xlsWorkbook& workbook, const Utf8Text& target);
// The same into an empty stream that takes the place of the workbook's own file. Throws EngineError, too, when that
// has something that cannot be taken over.
bool XlsFileWrite(sheet::xlsWorkbook& workbook, CStream& target);

}  // namespace kx::xls
