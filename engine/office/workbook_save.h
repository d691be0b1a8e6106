// A workbook into a file of one of its formats. The old file stays as it was whenever that fails.
#pragma once

#include <cstdint>

#include "engine/common/text/utf8_text.h"

namespace kx {

class CStream;
namespace sheet {
class xlsSheet;
class xlsWorkbook;
}  // namespace sheet

enum class WorkbookFormat : uint8_t { xls, xlsx };

// False when something is missing: cells that the format could not hold or that had not been read, or content
// that only the format of the workbook's own file has. Yields. Throws EngineError; kErrorReadInPart when the
// target is the workbook's own file and holds cells or other content that was not read.
bool WorkbookSave(sheet::xlsWorkbook& workbook, const Utf8Text& target, WorkbookFormat format);

// For a workbook inside another file, whose place the empty stream takes; in its own format. Throws
// EngineError instead of leaving something out.
void WorkbookReplace(sheet::xlsWorkbook& workbook, CStream& target);

// In UTF-8, with tabs between the cells. `raw` leaves the number formats aside.
void SaveSheetAsText(sheet::xlsSheet& sheet, const Utf8Text& target, bool raw = false);

}  // namespace kx
