// Opens workbooks of both formats in the viewer. Opening one fills the spreadsheet model, from which the
// pages are created.
#pragma once

#include "engine/viewer/memo/document_reader.h"

namespace kx {

std::unique_ptr<DocumentReader> OpenSheetReader(const DocumentFile& file, MemoObject& document);

// An empty workbook.
std::unique_ptr<DocumentReader> NewWorkbook(MemoObject& document);

}  // namespace kx
