// Printing makes pictures of pages: files in a folder, or pixels that the app takes page by page.
//
// Status().print says which pages, in which form and with which margin (PrintEvent). The user can go on with
// the document meanwhile: the view stays as it is.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/api/protocol/dispatcher.h"

namespace kx {

struct EngineContext;

// PrintEvent::options, as Status().print keeps them.
struct PrintOptions {
    static constexpr uint32_t kFormMask = 15;
    enum Form : uint32_t { kJpegFiles = 0, kPixels = 1, kPngFiles = 2 };  // others count as pixels
    static constexpr uint32_t kHasMargin = 16;
    static constexpr int kMarginShift = 16;  // the paper's size in percent of the page's, up to 150
    // While none of these is set, a spreadsheet is scaled as its page setup says.
    static constexpr uint32_t kKeepsSheetScale = 0xF0;
};

// In pixels.
struct PrintPaper {
    int32_t width = 0;
    int32_t height = 0;
    int32_t dpi = 0;
};

// `pageList` names the pages, as in "1,3,5-7"; without it they run from the first to the last. Without a
// folder the files go to the temporary one. True when every page was printed; the app is notified of each.
bool PrintPagesToImages(EngineContext& context, const PrintPaper& paper, const std::string& pageList,
                        const std::string& folder, Dispatcher dispatcher);

// The same sheets of paper as the pages of one PDF file: of all pages, or of those listed. What fails is
// thrown as an EngineError, a page that cannot be read included; then there is no file.
void PrintPagesToPdf(EngineContext& context, const std::string& path, std::vector<int32_t> pages);

}  // namespace kx
