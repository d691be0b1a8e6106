// The open document and the state of its view. There is at most one (Globals().context): the open workers
// create it, and it is destroyed when the document is reset.
//
// Each module that stores state with the open document defines a small type for it in its own header, and has
// one member here. PageView contains only the parameters for drawing a single page, because it is copied for
// each drawing.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/viewer/draw/marks.h"
#include "engine/viewer/find/find_pages.h"
#include "engine/viewer/find/text_select.h"
#include "engine/viewer/memo/memo_search.h"
#include "engine/viewer/open/page_table.h"
#include "engine/viewer/output/speech.h"
#include "engine/viewer/view/hit_test.h"
#include "engine/viewer/view/page_view.h"
#include "engine/viewer/view/view_buffers.h"

namespace kx {

class CaptionTickerState;
class DocumentReader;
class DocumentView;
class PageLayoutView;
class PageTileCache;

// The view parameters that are restored at the end of a temporary mode.
struct SavedView {
    uint16_t viewFlags = PageView::kWholePages;
    int32_t zoom = 0;
    VxPoint scroll;
};

// Zoom, position and angle, saved while the app temporarily shows something else.
struct HeldView {
    int32_t rotation = 0;
    int32_t zoom = 0;
    VxPoint scroll;
};

struct EngineContext : PageView {
    EngineContext();
    ~EngineContext();
    EngineContext(const EngineContext&) = delete;
    EngineContext& operator=(const EngineContext&) = delete;

    bool isContinuous() const;
    // The view that currently shows the document. Valid as long as the context.
    DocumentView& view() const;

    // ---- The document
    std::unique_ptr<DocumentReader> reader;  // null if the whole document was read when it was opened
    bool isReading = false;                  // the reader is reading a page
    PageTable pages;
    std::string password;
    bool isOpening = false;  // only the open worker may use the context yet
    // More of the document is being read: jobs must wait for this task, not cancel it.
    bool isLoading = false;
    bool loadingFailed = false;  // the rest could not be read; retried by the next page request
    bool isPartTold = false;     // the app knows that the document was only read in part
    int32_t viewValue = -1;      // reported with each load

    std::vector<std::unique_ptr<DocumentView>> views;  // by ViewKind

    // ---- The pages on the screen. The layout owns the pages of the strip, with their tiles.
    std::unique_ptr<PageLayoutView> layout;
    std::unique_ptr<PageTileCache> tiles;  // of the single-page view
    ViewBuffers buffers;
    SavedView saved;
    std::optional<HeldView> held;

    // ---- Zoom and position
    int32_t zoomStep = 25;
    VxPoint zoomCentre{-1, -1};  // stays in place when zooming; -1 for the middle of the screen
    int32_t zoomBeforeTurn = 0;  // 0 for none
    VxPoint travel;              // the signs are the direction of the last scroll
    bool keepsPosition = true;   // else each page is scrolled to the start of its content
    MemoStretch topLine;         // of the reflow view that was left, until the page is read again
    VxPoint laidOutFor;  // the screen size for which the text was laid out; 0, 0 if the layout does not
                         // depend on it

    // ---- Overlays
    std::unique_ptr<CaptionTickerState> captionTicker;
    LineMarks marks;
    LinkState link;

    // ---- Drawing
    bool isPageStepDue = false;  // pages near the view must still be loaded or drawn
    uint32_t firstDrawTick = 0;
    bool hasZoomPreview = false;
    bool editsSheet = false;
    bool chartSheetsLoaded = false;  // chart sheets are read when the engine is idle
    bool continuousText = false;     // the editor shows its pages in a continuous strip
    int32_t slideShowState = -1;     // -1 while none runs
    bool playsAnimation = false;
    bool animationPending = false;  // the next frame of an animation is due
    struct TimedDisplay {
        bool enabled = false;
        bool showing = true;
        uint32_t startTick = 0;
    } timedDisplay;

    // ---- The screen area changed by the last edit
    VxRect editedArea{0, 0, 0, 0};
    bool editIsShown = false;

    // ---- Results of the last request
    PageSearch search;
    SpeechState speech;
    std::string text;
    TextSelection selection;
    int32_t replaceCount = 0;
};

}  // namespace kx
