// The open PDF, for the rest of the engine. There is at most one; it lives as long as its reader
// (pdf_reader.h). The engine loop drives its view through engine/api/view/pdf.
//
// Without an open PDF these functions return null, 0 or nothing.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class EngineBitmap;
struct Annotation;
namespace pdf {
class PdfDocument;
}

pdf::PdfDocument* GetPdfDocument();
inline bool IsPdfModuleOpen() { return GetPdfDocument() != nullptr; }

// Renders one page at this resolution; 0 fits it to the screen. Returns null if there is no such page, or no
// memory for it. The bitmap is valid until the next call. May yield.
EngineBitmap* DrawPdfPage(int32_t page, int32_t dpi = 0);
EngineBitmap* DrawPdfPageToSize(int32_t page, int32_t width, int32_t height);
// Returns UTF-8 text in reading order, with one line for each paragraph. May yield.
std::string GetPdfPageText(int32_t page);

// In pixels.
struct PdfScrollInfo {
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 0;  // of the whole document
    int32_t height = 0;
};
PdfScrollInfo GetPdfScrollInfo();

// How many pixels the view can scroll left and up (`back`), and right and down (`ahead`), without turning a
// page.
struct PdfScrollRoom {
    VxPoint back;
    VxPoint ahead;
};
PdfScrollRoom GetPdfScrollRoom();

// In percent.
struct PdfZoomRange {
    int32_t minimum = 0;
    int32_t maximum = 0;
};
PdfZoomRange GetPdfZoomRange();
// At which this side of the page, however it is turned, fits the screen.
enum class PdfPageSide : uint8_t { width, height };
int32_t GetPdfFitZoom(PdfPageSide side);

// The bookmark of a reading position: the page at the top of the view, and the offset in pixels from its
// start.
struct PdfPlace {
    int32_t page = 1;
    VxPoint offset;
    int32_t zoom = 100;
    int32_t rotation = 0;
};
PdfPlace GetPdfPlace();
void GoToPdfPlace(const PdfPlace& place);
void GoToPdfPage(int32_t page);

// What the next touch selects: 1 text, 2 a picture, anything else nothing. Clears the current selection.
void SelectPdfObject(int32_t kind);
// Of the selected text, or else of the text that a search has found. In screen coordinates, one for each line.
std::vector<VxRect> GetPdfSelectionRects();
// Converts the rectangle of an annotation, as reported to the app, to screen coordinates; all 0 if it is not
// shown.
VxRect GetPdfAnnotRectForView(const Annotation& annotation);

// Processes one prefetch request: a neighbouring page, its text or a thumbnail. Yields.
void RefillPdfPageCache();
// Cancels all prefetch requests.
void StopPdfRendering();

}  // namespace kx
