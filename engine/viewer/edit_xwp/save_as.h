// Saves the open word-processor document, note or presentation, in the format given by the file's extension.
#pragma once

#include <cstdint>

namespace kx {

struct EngineContext;
struct SaveEvent;

// Returns 1 if the file now contains the document: it was written, or it is the document's own file and
// nothing was changed. 16 if it was written without some contents that no other file has: a format has no
// place for them (FindLostContents), or they could not be read. The document stays modified then. Otherwise
// returns an error code, and an existing file is unchanged. A PDF file gets a picture of each page, or of the
// listed ones, and does not change the document's modified state. Yields.
int32_t XwpSaveAs(EngineContext& context, const SaveEvent& request);

}  // namespace kx
