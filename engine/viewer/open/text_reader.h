// Word-processor documents of all formats, notes among them, as pages that the viewer shows. Opening one also
// fills the word-processor model, from which the pages are made.
#pragma once

#include "engine/viewer/memo/document_reader.h"

namespace kx {

std::unique_ptr<DocumentReader> OpenTextReader(const DocumentFile& file, MemoObject& document);

// An empty document of the kind text or slides. `slideOption` is the app's choice of the first slide.
std::unique_ptr<DocumentReader> WpCreateNewDocument(DocumentKind kind, int32_t slideOption, MemoObject& document);

}  // namespace kx
