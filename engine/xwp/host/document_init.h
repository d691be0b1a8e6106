// Initialises a newly constructed document for a reader or for the user.
#pragma once

#include <cstdint>

#include "engine/api/protocol/document_kinds.h"

namespace kx {

class CWpDocument;

enum class PageDefaults : uint8_t {
    byReader,  // formats with pages of their own get a first page without size and columns
    always,    // a new document
};

// Sets its type, default attributes, first pages and command engine. Plain text and HTML start in the
// continuous view.
void initDocument(CWpDocument& document, DocumentType type, PageDefaults pages = PageDefaults::byReader);

}  // namespace kx
