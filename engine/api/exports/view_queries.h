// What the app asks of the view beside its requests, and gets at once.
#pragma once

#include <cstdint>
#include <string>

#include "engine/api/protocol/dispatcher.h"
#include "engine/common/geometry.h"
#include "engine/pdf4/pdf_module.h"

namespace kx {

struct Annotation;

// The part of the screen that the last edit has changed, reported once; 0, 0, 0, 0 for all of it, and for
// none.
struct InvalidArea {
    VxRect area{0, 0, 0, 0};
    bool isDue = false;
};
InvalidArea VxGetInvalidRect_Editor() noexcept;

// Which part of the pages the screen shows, in pixels: of a strip of pages, or of the current one. All 0 for
// a text or presentation in the editor.
struct VxScreenPosition {
    VxPoint scroll;
    VxPoint size;  // of all that can be scrolled through
};
VxScreenPosition VxGetScreenPos() noexcept;

// The free bytes of the engine's heap, -1 when that is not enough to import anything, 0 without a document.
int32_t VxIsImportFuntionMemory() noexcept;

void VxPlayAniGif(bool play, Dispatcher dispatcher) noexcept;

// These are empty, or do nothing, for documents other than PDF. See pdf_module.h.
std::string VxGetPDFText(int32_t page) noexcept;
PdfScrollInfo VxGetScrollInfo_Pdf() noexcept;
void VxSelectPdfObject(int32_t kind) noexcept;
VxRect VxGetPDFAnnotRectForView(const Annotation& annotation) noexcept;

}  // namespace kx
