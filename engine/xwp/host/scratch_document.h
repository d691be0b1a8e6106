// A document that nobody sees: for converting text on its way into another one.
#pragma once

#include "engine/xwp/host/document_init.h"
#include "engine/xwp/model/document.h"

namespace kx {

class ScratchDocument {
public:
    explicit ScratchDocument(DocumentType type) { initDocument(document, type); }

    CWpDocument document;
};

}  // namespace kx
