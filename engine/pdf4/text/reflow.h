// Reflows a page for a small screen: paragraphs are broken into lines of a readable size, pictures and tables
// are scaled to fit, one below the other in reading order. All results are in pixels.
#pragma once

#include "engine/image/bitmap/pixel_block.h"
#include "engine/pdf4/items/item_painter.h"
#include "engine/pdf4/text/text_records.h"

namespace kx::pdf {

struct ReflowOptions {
    // Where the text continues when it has filled the view.
    enum class Flow : uint8_t { endless, screenBelow, screenBeside };

    PixelSize view;
    int32_t margin = 5;
    double resolution = 72;  // pixels per inch of the page
    int32_t screenDpi = 96;  // a finer screen needs more pixels for letters of a readable size
    Flow flow = Flow::endless;
    bool skipsImages = false;
    bool ignoresColours = false;  // blocks have no background, and text that would need one is black

    friend bool operator==(const ReflowOptions&, const ReflowOptions&) = default;
};

struct PdfReflowLine {
    Box box;
    DisplayList runs;
    std::vector<Box> underlines;
};

struct PdfReflowBlock {
    Box box;
    const PdfTextBlock* source = nullptr;
    std::vector<PdfReflowLine> lines;  // of text
    CanvasMatrix fromPage;             // of a picture or table, which is drawn from the page's own items
};

struct ReflowedPage {
    ReflowOptions options;
    std::vector<PdfReflowBlock> reflowBlocks;
    int32_t length = 0;  // its height, or with Flow::screenBeside its width

    // Does not draw the paper. The context's matrix converts the pixels of this layout.
    void draw(const RenderContext& context) const;
};

// Also sets the reflow boxes of the blocks and their characters.
ReflowedPage Reflow(std::vector<PdfTextBlock>& blocks, const ReflowOptions& options);

}  // namespace kx::pdf
