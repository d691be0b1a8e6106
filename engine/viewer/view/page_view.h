// How a page is looked at: which one, at what zoom, how far it is scrolled and turned. The open document's
// own view is one (EngineContext, context.h). Whoever draws a page in another way, for a tile, a thumbnail or
// the printer, changes a copy and hands that on:
//
//     PageView tile = context;
//     tile.scroll = {0, 480};
//     PaintPageContent(tile, bitmap);
//
// Copies share the page and the document, which live for as long as somebody looks at them.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/api/protocol/document_kinds.h"
#include "engine/common/geometry.h"

namespace kx {

class MemoObject;
class MemoPage;

// In twips. A side is 0 until somebody knows it.
struct PageSize {
    int32_t width = 0;
    int32_t height = 0;

    bool isKnown() const { return width > 0 && height > 0; }
    friend bool operator==(const PageSize&, const PageSize&) = default;
};

// Where a page of cells is that scrolls cell by cell (IsSingleCanvasView, doc_state.h). Rows and columns
// count from 0.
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
    static constexpr uint16_t kSingleBitmap = 2;  // the text laid out for the screen, in one bitmap
    static constexpr uint16_t kTextFit = 4;
    static constexpr uint16_t kUserOption = 16;  // kept when the mode changes
    static constexpr uint16_t kCaptionTicker = 32;
    static constexpr uint16_t kWholePages = 9;  // the two other bits, which stand for no mode

    // The percentage at which a view of a single bitmap fits the screen.
    static constexpr int32_t kSingleBitmapFitZoom = 75;

    // ---- What is looked at. Text, sheets and slides that are open for editing have their pages elsewhere.
    DocumentKind kind = DocumentKind::pages;
    EngineKind engineKind = EngineKind::none;
    std::shared_ptr<MemoObject> document;
    std::shared_ptr<MemoPage> page;  // null until it is read
    PageSize expectedSize;           // of the page, while it is not read
    int32_t currentPage = 0;         // from 1

    // ---- How
    uint16_t viewFlags = kWholePages;
    int32_t zoom = 0;  // percent
    int32_t dpi = 96;
    int32_t rotation = 0;     // 0, 90, 180 or 270
    VxPoint scroll;           // the page's pixel at the top left corner of the screen or bitmap
    GridPosition grid;        // in place of `scroll` for a page of cells
    bool isPrinting = false;  // the page is drawn onto paper
    bool showsMarks = true;   // of search, selection and speech: on the screen only

    bool hasDocument() const { return document != nullptr; }
    bool hasCurrentPage() const { return page != nullptr; }
    bool hasFlag(uint16_t flag) const { return viewFlags & flag; }
    // The word processor has the pages.
    bool isEdited() const { return kind == DocumentKind::text || kind == DocumentKind::slides; }
};

}  // namespace kx
