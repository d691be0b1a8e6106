// The parameters for drawing a page: document, page, zoom, scroll position and rotation. EngineContext
// (context.h) is the view of the open document. To draw a page differently, for a tile, a thumbnail or the
// printer, change a copy:
//
//     PageView tile = context;
//     tile.scroll = {0, 480};
//     PaintPageContent(tile, bitmap);
//
// Copies share the ownership of the page and the document.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/api/protocol/document_kinds.h"
#include "engine/common/geometry.h"

namespace kx {

class MemoObject;
class MemoPage;

// In twips. A side is 0 if unknown.
struct PageSize {
    int32_t width = 0;
    int32_t height = 0;

    bool isKnown() const { return width > 0 && height > 0; }
    friend bool operator==(const PageSize&, const PageSize&) = default;
};

// The scroll position of a page of cells that scrolls cell by cell (IsSingleCanvasView, doc_state.h). Rows
// and columns count from 0.
struct GridPosition {
    struct Cell {
        int32_t row = 0;
        int32_t column = 0;
        friend bool operator==(const Cell&, const Cell&) = default;
    };

    Cell first;      // at the top left corner of the screen
    Cell count;      // of the rows and columns in use
    VxPoint offset;  // pixels of the first cell that are scrolled off
    PageSize pageSize;
};

struct PageView {
    // Bits of viewFlags. A view with neither of the first two shows whole pages, in tiles.
    static constexpr uint16_t kSingleBitmap = 2;  // the reflow view, in one bitmap
    static constexpr uint16_t kTextFit = 4;
    static constexpr uint16_t kUserOption = 16;  // kept when the mode changes
    static constexpr uint16_t kCaptionTicker = 32;
    static constexpr uint16_t kWholePages = 9;  // bits 1 and 8 have no separate meaning

    // The percentage at which a view of a single bitmap fits the screen.
    static constexpr int32_t kSingleBitmapFitZoom = 75;

    // ---- The document and its page. Text, sheets and slides that are being edited store their pages
    // elsewhere.
    DocumentKind kind = DocumentKind::pages;
    EngineKind engineKind = EngineKind::none;
    std::shared_ptr<MemoObject> document;
    std::shared_ptr<MemoPage> page;  // null until it is read
    PageSize expectedSize;           // of the page while it is not loaded
    int32_t currentPage = 0;         // from 1

    // ---- View parameters
    uint16_t viewFlags = kWholePages;
    int32_t zoom = 0;  // percent
    int32_t dpi = 96;
    int32_t rotation = 0;     // 0, 90, 180 or 270
    VxPoint scroll;           // the pixel of the page at the top left corner of the screen or bitmap
    GridPosition grid;        // used instead of `scroll` for a page of cells
    bool isPrinting = false;  // the page is drawn for printing
    bool showsMarks = true;   // highlights of search, selection and speech, only on the screen

    bool hasDocument() const { return document != nullptr; }
    bool hasCurrentPage() const { return page != nullptr; }
    bool hasFlag(uint16_t flag) const { return viewFlags & flag; }
    // Whether the pages belong to the word processor.
    bool isEdited() const { return kind == DocumentKind::text || kind == DocumentKind::slides; }
};

}  // namespace kx
