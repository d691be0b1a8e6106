// Presentations of both formats. Opening one also fills the word-processor model, a page for each slide.
#pragma once

#include "engine/viewer/document_reader.h"

namespace kx {

std::unique_ptr<DocumentReader> OpenSlidesReader(const DocumentFile& file, MemoObject& document);

}  // namespace kx
