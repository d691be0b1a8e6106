// The parameters for displaying a page of an open document on an output device.
#pragma once

#include <cstdint>
#include <functional>

#include "engine/pdf4/items/display_item.h"

class PDFDoc;

namespace kx::pdf {

class PdfTypefaceCache;

// Thrown by `onProgress` to end the page with the items recorded so far.
struct PageCutShort {};

struct PageSource {
    PDFDoc& document;
    PdfTypefaceCache& fonts;
    int32_t page = 1;
    bool showsAnnotations = true;
    bool isForText = false;  // images, patterns and shadings are left out
    // Called every few operators and image rows with the items recorded so far. It may yield, or throw to
    // stop the page; the core is left in a consistent state before the exception is rethrown to the caller.
    std::function<void(DisplayList& itemsSoFar)> onProgress;
};

}  // namespace kx::pdf
