/*
 * Hands out the open document only if its kind fits: text for a note, slides or text for an
 * editor, otherwise null. For sheets, one check needs just an engine context, the other an open
 * document.
 */
#include "engine/api/exports/admission.h"

#include "engine/api/state/globals.h"
#include "engine/viewer/text_document/document_host.h"

namespace kx {

CWpDocument* AdmittedNote() {
    return HasOpenDocument() && GetDocumentKind() == DocumentKind::text ? GetOpenTextDocument() : nullptr;
}

CWpDocument* AdmittedEditor() {
    return HasOpenDocument() && GetDocumentKind() == DocumentKind::slides ? GetOpenTextDocument()
                                                                          : AdmittedNote();
}

bool IsSheetOpen() { return GetEngineContext() && IsSheetCanvas(); }
bool IsSheetAdmitted() { return HasOpenDocument() && IsSheetCanvas(); }

}  // namespace kx
