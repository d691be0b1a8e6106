// Workbooks of both formats as pages that the viewer shows. Opening one also fills the spreadsheet model,
// from which the pages are made.
#pragma once

#include "engine/viewer/memo/document_reader.h"

namespace kx {

std::unique_ptr<DocumentReader> OpenSheetReader(const DocumentFile& file, MemoObject& document);

// An empty workbook.
std::unique_ptr<DocumentReader> NewWorkbook(MemoObject& document);

}  // namespace kx
