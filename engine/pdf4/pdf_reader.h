// PDF files. The pages that this gives have the size of theirs and are otherwise empty: pdf_module.h draws
// them.
#pragma once

#include "engine/viewer/memo/document_reader.h"

namespace kx {

std::unique_ptr<DocumentReader> OpenPdfDocument(const DocumentFile& file, MemoObject& document);

}  // namespace kx
