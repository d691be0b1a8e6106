// The open document as the user sees it. There is at most one (Globals().context): the open workers make it,
// and it goes when the document is reset.
//
// Who keeps something with the open document defines a small type for it in a header of its own, and has one
// member here. Only what belongs to the view of a single page is in PageView: that is copied for each
// drawing.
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

// What a mode that changes the view puts back when it ends.
struct SavedView {
    uint16_t viewFlags = PageView::kWholePages;
    int32_t zoom = 0;
    VxPoint scroll;
};

// Zoom, place and angle while the app shows something else for a while.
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
    // The one that shows the document now. It lasts as long as the context.
    DocumentView& view() const;

    // ---- The document
    std::unique_ptr<DocumentReader> reader;  // null when everything has been read at once
    bool isReading = false;                  // the reader is in the middle of a page
    PageTable pages;
    std::string password;
    bool isOpening = false;      // nobody but the open worker may use it yet
    bool isLoading = false;      // more of it is being read: jobs wait for that in place of ending it
    bool loadingFailed = false;  // the rest cannot be read, or not now; a page request tries again
    int32_t viewValue = -1;      // reported with each load

    std::vector<std::unique_ptr<DocumentView>> views;  // by ViewKind

    // ---- The pages on the screen. The layout has the pages of a strip, with their tiles.
    std::unique_ptr<PageLayoutView> layout;
    std::unique_ptr<PageTileCache> tiles;  // of the single-page view
    ViewBuffers buffers;
    SavedView saved;
    std::optional<HeldView> held;

    // ---- Zoom and place
    int32_t zoomStep = 25;
    VxPoint zoomCentre{-1, -1};  // stays in place when zooming; -1 for the middle of the screen
    int32_t zoomBeforeTurn = 0;  // 0 for none
    VxPoint travel;              // which way the view was scrolled last, by its signs
    float scrollRatio = -1;      // of the page's height, to restore after the next job; negative for none
    bool keepsPosition = true;   // else each page is shown from where its content begins
    RefString anchor;            // the name of the place on the page to go to next
    VxPoint laidOutFor;  // the screen size that the text was laid out for; 0, 0 when it does not matter

    // ---- What is shown with the pages
    std::unique_ptr<CaptionTickerState> captionTicker;
    LineMarks marks;
    LinkState link;

    // ---- Drawing
    bool isPageStepDue = false;  // pages near the view wait to be read or drawn
    uint32_t firstDrawTick = 0;
    bool hasZoomPreview = false;
    bool editsSheet = false;
    bool chartSheetsLoaded = false;  // they are read when the engine is idle
    bool continuousText = false;     // the editor shows its pages in one strip
    int32_t slideShowState = -1;     // -1 while none runs
    bool playsAnimation = false;
    bool animationPending = false;  // the next picture of an animation is due
    struct TimedDisplay {
        bool enabled = false;
        bool showing = true;
        uint32_t startTick = 0;
    } timedDisplay;

    // ---- What the last edit has changed of the screen
    VxRect editedArea{0, 0, 0, 0};
    bool editIsShown = false;

    // ---- What the last request found
    PageSearch search;
    SpeechState speech;
    std::string text;
    TextSelection selection;
    int32_t replaceCount = 0;
};

}  // namespace kx
