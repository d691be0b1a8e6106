// A document that nobody sees: for converting text on its way into another one.
#pragma once

#include "engine/xwp/host/document_init.h"
#include "engine/xwp/model/document.h"

namespace kx {

// It is the current document instead of the user's during its lifetime, in which no other task may run.
class ScratchDocument {
public:
    explicit ScratchDocument(DocumentType type) { initDocument(document, type); }

private:
    struct UsersDocument {
        CWpDocument* const current = g_pCurrentDocument;
        ~UsersDocument() { g_pCurrentDocument = current; }
    } m_users;

public:
    CWpDocument document;
};

}  // namespace kx
