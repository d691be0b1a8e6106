// The open PDF, for the rest of the engine. There is at most one; it lives as long as its reader
// (pdf_reader.h). The engine loop drives its view through engine/api/view/pdf.
//
// Without an open PDF the questions answer null, 0 or nothing.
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

// One page by itself, at this resolution; with 0 as large as fits the screen. Null when there is no such
// page, or no memory for it. The picture lasts until the next one. May yield.
EngineBitmap* DrawPdfPage(int32_t page, int32_t dpi = 0);
EngineBitmap* DrawPdfPageToSize(int32_t page, int32_t width, int32_t height);
// UTF-8, in reading order, with a line for each paragraph. May yield.
std::string GetPdfPageText(int32_t page);

// In pixels.
struct PdfScrollInfo {
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 0;  // of the whole document
    int32_t height = 0;
};
PdfScrollInfo GetPdfScrollInfo();

// How many pixels the view can go to the left and up, and to the right and down, without turning a page.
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

// The place to come back to: the page at the top of the view, and how many pixels the view has gone on from
// its start.
struct PdfPlace {
    int32_t page = 1;
    VxPoint offset;
    int32_t zoom = 100;
    int32_t rotation = 0;
};
PdfPlace GetPdfPlace();
void GoToPdfPlace(const PdfPlace& place);

// What the next touch selects: 1 text, 2 a picture, anything else nothing. Drops the selection that there is.
void SelectPdfObject(int32_t kind);
// On the screen, one for each line.
std::vector<VxRect> GetPdfSelectionRects();
// Where the rectangle of an annotation, as the app was told it, is on the screen; all 0 where it is not
// shown.
VxRect GetPdfAnnotRectForView(const Annotation& annotation);

// Makes one of the things that the view may soon need: a page next to it, its text, a thumbnail. Yields.
void RefillPdfPageCache();
// Forgets the others.
void StopPdfRendering();

}  // namespace kx
