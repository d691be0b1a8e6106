// What the user has selected in a PDF, as it is reported when the finger is lifted.
#pragma once

#include <string>
#include <vector>

#include "engine/api/protocol/results.h"

namespace kx {

// With a PdfTextSelection; it is the event's number as well. The app has no listener for it, and asks for the
// selection when it needs it.
constexpr ResultCode kPdfSelectionResult{1536};

// In hundredths of a point, from the top left corner of the page.
struct PdfPageRect {
    float left = 0;
    float top = 0;
    float right = 0;
    float bottom = 0;
};

struct PdfTextSelection {
    struct Page {
        int32_t number = 0;
        std::vector<PdfPageRect> lines;
        std::string text;
    };
    std::vector<Page> pages;  // one, or two that follow each other
};

struct PdfPictureSelection {
    int32_t page = 0;
    PdfPageRect rect;
};

}  // namespace kx
