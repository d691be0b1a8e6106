// Presentations of both formats. Opening one also fills the word-processor model, a page for each slide.
#pragma once

#include "engine/viewer/memo/document_reader.h"

namespace kx {

class CPage;
struct EngineContext;

std::unique_ptr<DocumentReader> OpenSlidesReader(const DocumentFile& file, MemoObject& document);

// Reads a slide of the open presentation into the word-processor model, as the page of this number. Null when
// there is no such slide.
CPage* LoadSlideIntoPage(EngineContext& context, int32_t slide, int32_t page);

}  // namespace kx
