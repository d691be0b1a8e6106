// Saves a workbook as XLS: the stream "Workbook" of a new compound file, in BIFF8 ([MS-XLS]).
#pragma once

#include "engine/common/text/utf8_text.h"

namespace kx::sheet {
class xlsWorkbook;
}

namespace kx::xls {

// False when the format could not hold everything: cells beyond column IV or formats beyond the 4,050th are
// left out then, and a formula that it cannot express has become its value. Reads the sheets that are missing
// and recalculates first. Yields. Throws EngineError, and the old file stays as it was then.
bool XlsFileSave(sheet::xlsWorkbook& workbook, const Utf8Text& target);

}  // namespace kx::xls
