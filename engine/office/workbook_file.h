// A workbook from a file of any of its formats, told apart by what the file holds and not by its name: XLS,
// XLSX, protected or not, text with tabs between the cells, or a web page with tables.
#pragma once

#include <memory>

#include "engine/common/text/utf8_text.h"

namespace kx {

class CStream;
namespace sheet {
class xlsWorkbook;
}

// The sheets of an XLS or XLSX file are read when they are asked for (xlsWorkbook::ensureSheetLoaded); the
// workbook keeps the file open for that. Throws EngineError: kErrorCannotOpen, kErrorOldWorkbook, and for a
// password as DecryptionContext::unlock.
std::unique_ptr<sheet::xlsWorkbook> WorkbookOpen(const Utf8Text& path);
std::unique_ptr<sheet::xlsWorkbook> WorkbookOpen(std::shared_ptr<CStream> file);

// A single sheet in a format from before BIFF5.
constexpr int32_t kErrorOldWorkbook = -2;

}  // namespace kx
