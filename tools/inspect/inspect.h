// Prints the contents of a document as UTF-8 text: for "./run text" and "./run dump", and for tests that
// compare it with expected files. Not part of the engine library.
#pragma once

#include <string>

namespace kx {

class CWpDocument;
struct EngineContext;
namespace sheet {
class xlsWorkbook;
}

// ---- For an open document of any kind
// Body, tables, text boxes, notes and headers; cells as displayed, separated by tabs.
std::string DocumentText(EngineContext& context);
// Model and layout: pages, frames, lines and cells, with their positions.
std::string DocumentDump(EngineContext& context);

// ---- For documents of one kind
std::string TextOf(CWpDocument& document);
std::string DumpOf(CWpDocument& document);
// Both load missing sheets. The text has the results of the cells; the dump has the entry, result and format
// of each cell, and all other contents of a sheet.
std::string TextOf(sheet::xlsWorkbook& workbook);
std::string DumpOf(sheet::xlsWorkbook& workbook);
std::string TextOfPages(EngineContext& context);

}  // namespace kx
