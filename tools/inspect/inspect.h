// What the engine holds of a document, as UTF-8 text: for "./run text" and "./run dump", and for tests that
// compare it with expected files. No part of the engine itself.
#pragma once

#include <string>

namespace kx {

class CWpDocument;
struct EngineContext;
namespace sheet {
class xlsWorkbook;
}

// ---- Of the open document, whatever its kind
// Body, tables, text boxes, notes and headers; cells as they are shown, with tabs between them.
std::string DocumentText(EngineContext& context);
// Model and layout: pages, frames, lines and cells, with their places.
std::string DocumentDump(EngineContext& context);

// ---- Of one kind
std::string TextOf(CWpDocument& document);
std::string DumpOf(CWpDocument& document);
// Both read the sheets that are missing. The text is of the results that the cells have; the dump has each
// cell's entry, result and format, and all else that a file keeps of a sheet.
std::string TextOf(sheet::xlsWorkbook& workbook);
std::string DumpOf(sheet::xlsWorkbook& workbook);
std::string TextOfPages(EngineContext& context);

}  // namespace kx
