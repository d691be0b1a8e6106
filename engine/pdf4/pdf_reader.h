// Opens PDF files. The pages of the reader have the right size but no content: pdf_module.h draws them.
#pragma once

#include "engine/viewer/memo/document_reader.h"

namespace kx {

std::unique_ptr<DocumentReader> OpenPdfDocument(const DocumentFile& file, MemoObject& document);

}  // namespace kx
