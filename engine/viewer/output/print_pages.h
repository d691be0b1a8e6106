// Prints pages to pictures: files in a folder, or bitmaps that the app fetches page by page.
//
// Status().print has the pages, the output format and the margin (PrintEvent). Printing does not change the
// view, so the user can continue working.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/api/protocol/dispatcher.h"

namespace kx {

struct EngineContext;

// The bits of PrintEvent::options, which are stored in Status().print.
struct PrintOptions {
    static constexpr uint32_t kFormMask = 15;
    enum Form : uint32_t { kJpegFiles = 0, kPixels = 1, kPngFiles = 2 };  // others count as pixels
    static constexpr uint32_t kHasMargin = 16;
    // Wide pages of texts and presentations are printed across an upright paper.
    static constexpr uint32_t kTurnsWidePages = 0x100;
    static constexpr int kMarginShift = 16;  // the paper's size in percent of the page's, up to 150
    // While none of these is set, a spreadsheet is scaled as its page setup says.
    static constexpr uint32_t kKeepsSheetScale = 0xE0;
};

// In pixels.
struct PrintPaper {
    int32_t width = 0;
    int32_t height = 0;
    int32_t dpi = 0;
};

// That of the screen, or less: half of the free memory must do for the picture of a page of this size.
int32_t GetResolutionFor(double squareInches, int32_t screenDpi);

// `pageList` is a text such as "1,3,5-7"; if it is empty, all pages from the first to the last are printed.
// Without a folder the files are written to the temporary one. Returns true if every page was printed whole;
// the app is notified of each. Otherwise Status().print.currentPage is the first that was not.
bool PrintPagesToImages(EngineContext& context, const PrintPaper& paper, const std::string& pageList,
                        const std::string& folder, Dispatcher dispatcher);

// Writes the same pictures as the pages of one PDF file, for all pages or the listed ones. Throws EngineError
// on any failure, including a page that cannot be read; then no file is written. Returns false if something
// is missing on a page because it would take too long to draw, or finds no room in the memory.
bool PrintPagesToPdf(EngineContext& context, const std::string& path, std::vector<int32_t> pages);

}  // namespace kx
