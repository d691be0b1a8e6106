// The selection in a PDF, which is reported when the finger is lifted.
#pragma once

#include <string>
#include <vector>

#include "engine/api/protocol/results.h"

namespace kx {

// The result code for a PdfTextSelection, also used as the event code. The app has no listener method for it,
// and queries the selection when it needs it.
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
