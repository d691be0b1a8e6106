// Opens word-processor documents of all formats, including notes. Opening one fills the word-processor model,
// from which the pages for the viewer are created.
#pragma once

#include "engine/viewer/memo/document_reader.h"

namespace kx {

std::unique_ptr<DocumentReader> OpenTextReader(const DocumentFile& file, MemoObject& document);

// Creates an empty text document or presentation. `slideOption` is the app's choice of the first slide.
std::unique_ptr<DocumentReader> WpCreateNewDocument(DocumentKind kind, int32_t slideOption, MemoObject& document);

}  // namespace kx
