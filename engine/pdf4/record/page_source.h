// A page of an open document, as a device has the PDF core display it.
#pragma once

#include <cstdint>
#include <functional>

#include "engine/pdf4/items/display_item.h"

class PDFDoc;

namespace kx::pdf {

class PdfTypefaceCache;

// Thrown by `onProgress`, it ends the page with what has been drawn so far.
struct PageCutShort {};

struct PageSource {
    PDFDoc& document;
    PdfTypefaceCache& fonts;
    int32_t page = 1;
    bool showsAnnotations = true;
    bool isForText = false;  // images, patterns and shadings are left out
    // Called every few operators and image rows with the page's items so far. It may yield, and it stops the
    // page by throwing; the core is left in good order before that goes on to the caller.
    std::function<void(DisplayList& itemsSoFar)> onProgress;
};

}  // namespace kx::pdf
