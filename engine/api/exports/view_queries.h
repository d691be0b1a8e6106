// The exported functions for the view, which return immediately.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/api/protocol/dispatcher.h"
#include "engine/common/geometry.h"
#include "engine/pdf4/pdf_module.h"

namespace kx {

struct Annotation;

// The part of the screen that the last edit has changed, reported once; 0, 0, 0, 0 for the whole screen, or
// if there is no change.
struct InvalidArea {
    VxRect area{0, 0, 0, 0};
    bool isDue = false;  // whether the app need only draw this area again, instead of the whole screen
};
InvalidArea VxGetInvalidRect_Editor() noexcept;

// The scroll position in the strip of pages, or on the current page, in pixels. All 0 for a text or
// presentation in the editor.
struct VxScreenPosition {
    VxPoint scroll;
    VxPoint size;  // of the scrollable content
};
VxScreenPosition VxGetScreenPos() noexcept;

// ---- Points. Both return no value if the page is unknown.

struct VxPagePoint {
    int32_t page = 0;
    VxPoint point;  // twips from the page's corner
};
// The page at a point of the screen. Between two pages, and beside them, it is the current one.
std::optional<VxPagePoint> VxGetTouchInfo(VxPoint pixel) noexcept;
std::optional<VxPoint> VxGetTouchInfo(const VxPagePoint& place) noexcept;

// ---- Pictures

// The open picture; empty for other documents.
struct VxImageInfo {
    int32_t width = 0;
    int32_t height = 0;
    int32_t bitCount = 0;
};
VxImageInfo VxGetImageInfo() noexcept;

// Save the screen, as a JPEG file, or a part of it. See screen_capture.h.
bool VxSaveScreenCapture(const std::string& path) noexcept;
bool VxSaveScreenCaptureEx(const std::string& path, int32_t format, const VxRect& part) noexcept;

// ---- Memory and animations

// The free bytes of the engine's heap; -1 if there are too few for an import, 0 if no document is open.
int32_t VxIsImportFuntionMemory() noexcept;

void VxPlayAniGif(bool play, Dispatcher dispatcher) noexcept;

// These return empty values, or do nothing, for documents other than PDF. See pdf_module.h.
std::string VxGetPDFText(int32_t page) noexcept;
PdfScrollInfo VxGetScrollInfo_Pdf() noexcept;
void VxSelectPdfObject(int32_t kind) noexcept;
VxRect VxGetPDFAnnotRectForView(const Annotation& annotation) noexcept;

}  // namespace kx
