// Workbooks of both formats. Opening one also fills the spreadsheet model.
#pragma once

#include "engine/viewer/document_reader.h"

namespace kx {

std::unique_ptr<DocumentReader> OpenSheetReader(const DocumentFile& file, MemoObject& document);

}  // namespace kx
