// Saving the open word-processor document, note or presentation, in the format that the file's name asks for.
#pragma once

#include <cstdint>

namespace kx {

struct EngineContext;
struct SaveEvent;

// 1 only when the file holds the document: it was written, or it is the document's own and nothing was
// changed. Else an error code, and an old file is as it was. A PDF file gets a picture of each page, or of
// the listed ones, and leaves the document as modified as it was. Yields.
int32_t XwpSaveAs(EngineContext& context, const SaveEvent& request);

}  // namespace kx
