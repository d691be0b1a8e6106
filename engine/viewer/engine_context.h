// The open document as the user sees it: which page, at what zoom and place, and what is known of its pages.
// There is at most one (Globals().context); it is made when a file is opened and goes when the document is
// reset.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/api/document_kinds.h"
#include "engine/common/geometry.h"
#include "engine/common/ref_string.h"

namespace kx {

class CaptionTicker;
class PageLayoutView;
class PageTileCache;

struct EngineContext {
    // Bits of viewFlags.
    static constexpr uint16_t kSingleBitmap = 2;  // a whole page in one bitmap, at a fixed zoom
    static constexpr uint16_t kTextFit = 4;
    static constexpr uint16_t kCaptionTicker = 32;

    EngineContext();
    virtual ~EngineContext();
    EngineContext(const EngineContext&) = delete;
    EngineContext& operator=(const EngineContext&) = delete;

    bool hasFlag(uint16_t flag) const { return viewFlags & flag; }
    bool isContinuous() const;

    // Document
    bool hasDocument = false;  // a document is loaded, at least in part
    bool hasCurrentPage = false;
    bool isLoading = false;      // more of it is being read: jobs wait for that in place of ending it
    bool loadingFailed = false;  // the rest cannot be read, or not now; a page request tries again
    DocumentKind kind = DocumentKind::pages;
    EngineKind engineKind = EngineKind::none;
    int32_t currentPage = 0;  // from 1

    // View
    uint16_t viewFlags = 9;
    int32_t zoom = 0;  // percent
    int32_t zoomStep = 25;
    bool usesPresetZoom = false;
    VxPoint scroll;          // the page's pixel at the top left corner of the screen
    int32_t rotation = 0;    // 0, 90, 180 or 270
    float scrollRatio = -1;  // of the page's height, to restore after the next job; negative for none
    VxPoint laidOutFor;      // the screen size that the text was laid out for; 0, 0 when it does not matter
    int32_t viewValue = -1;  // told with each load
    std::unique_ptr<PageLayoutView> layout;
    std::unique_ptr<PageTileCache> tiles;  // of the single-page view
    std::unique_ptr<CaptionTicker> captionTicker;

    // Drawing
    uint8_t redrawState = 0;  // 2: a page step is due
    uint32_t firstDrawTick = 0;
    bool isPrinting = false;
    bool hasZoomPreview = false;
    bool editsSheet = false;
    bool chartSheetsLoaded = false;  // they are read when the engine is idle
    bool continuousText = false;  // the editor shows its pages in one strip
    int32_t slideShowState = -1;  // -1 while none runs
    bool playsAnimation = false;
    bool animationPending = false;  // the next picture of an animation is due
    struct TimedDisplay {
        bool enabled = false;
        bool showing = true;
        uint32_t startTick = 0;
    } timedDisplay;

    // What the last edit has changed of the screen
    VxRect editedArea{0, 0, 0, 0};
    bool editIsShown = false;

    // What the last request found
    std::string text;
    VxRect selection{0, 0, 0, 0};
    int32_t replaceCount = 0;
};

// The text of a slide's notes, in place of an earlier one.
void SetSlideNoteText(EngineContext& context, int32_t slide, const RefString& text);

}  // namespace kx
