// The page layout of the view: one page at a time, or all pages in one continuous strip.
//
// In the single-page layout the position of the page is in the open document's PageView, and this class only
// reads it. The strip stores the pages near the screen with their positions, contents and tiles
// (page_entry_list.h); the position of the current page is also in PageView.
//
// Positions are in pixels of the unrotated view; rectangles exclude their right and bottom edges. Requests
// that move the strip first cancel the job that draws it.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

class EngineBitmap;
class PageEntryList;
struct EngineContext;
struct EngineMessage;
struct LayoutPageEntry;
struct StripMeasure;

// False for documents that can only be shown one page at a time.
bool CanShowContinuousLayout();

class PageLayoutView {
public:
    // The results of setMode if nothing changes.
    enum Refusal : int32_t { kSameMode = -1, kOtherKind = -2, kOnePage = -3, kNotPossible = -4 };

    explicit PageLayoutView(EngineContext& context);
    ~PageLayoutView();

    bool isContinuous() const { return m_isContinuous; }
    // Mode 0 is single pages, 1 the strip. Returns 1 if the mode has changed, else a Refusal.
    int32_t setMode(int32_t mode);
    // Builds the strip around the current page, which had this rectangle at the old zoom.
    void enterWithRect(const VxRect& pageRect, int32_t oldZoom);
    // Updates the layout after a change of the document or the screen; changes to single pages if a strip is
    // no longer possible. Scrolls the current page to this position, or to its beginning.
    void refresh(std::optional<VxPoint> scroll = {});

    // ---- Positions
    // The scroll position of a centred page, with space for its shadow.
    static VxPoint centredPosition(VxPoint pageSize, VxPoint screenSize);
    // Returns an empty rectangle for a page that is not near the screen.
    VxRect findLayoutPageRect(int32_t page) const;
    // The zoom at which the largest page fits the screen; 0 while no page is known. In the reflow view it is
    // fixed.
    int32_t fitZoom() const;
    // Limits a scroll movement to the scroll range.
    VxPoint clampScrollDelta(VxPoint delta) const;
    // The values for the app's scroll bars, as if all pages had the same size.
    struct ScrollInfo {
        VxPoint position;
        VxPoint size;
    };
    ScrollInfo virtualScrollInfo() const;
    bool isFirstPageFitted() const;

    // ---- Pages near the screen. Others have no entry.
    // Rebuilds the layout with this page.
    void reset(int32_t page, int32_t mode);
    // Set and release the content of a page after it was read, or when it must be read again.
    void setEntryPageObject(int32_t page, std::shared_ptr<MemoPage> content);
    void releasePageObject(int32_t page);
    // Null for a page that is not loaded, or not near the screen.
    MemoPage* findPage(int32_t page) const;
    // Visits the loaded pages in the order of the document.
    void forEachPage(const std::function<void(int32_t page, MemoPage& content)>& visit) const;
    // Must be called for the size of each page that was read.
    void updateLargestPage(PageSize size);
    // Updates the size of a page, in pixels, after it was reflowed.
    void resizeEntryHeight(int32_t page, VxPoint size);

    // ---- Requests for the strip
    void goToPage(const EngineMessage& request);
    // The first page of which text is seen becomes the current one.
    void chooseFirstSeenPage();
    void invalidateSheetTiles();
    void clearTiles();
    // Enlarges this part of the screen to fill it.
    void zoomToRect(const VxRect& rectangle);
    // Adjusts the layout after the screen was resized or rotated. Returns false, and changes nothing, if
    // memory is short.
    bool changeScreen(int32_t width, int32_t height, int32_t turnedBy);
    // The same while the app waits for the picture.
    bool pivotScreen(int32_t width, int32_t height, bool turned);

    // ---- Drawing jobs
    // Activates the entry of the current page, and loads the page if necessary.
    bool prepareCurrentPage();
    void renderCurrentPage(const EngineMessage& request);
    // Loads and draws the pages on the screen, showing each when it is complete, and then those near it.
    void renderVisible(const EngineMessage& request);
    void makeThumbnails();

    // Composes the visible pages in a bitmap of context.buffers; returns null if memory is short. See
    // view_paint.h.
    EngineBitmap* paint();
    size_t tileBytes() const;

private:
    friend class StripView;  // carries out the requests
    using Entry = std::shared_ptr<LayoutPageEntry>;

    // ---- Dimensions
    VxPoint screenSize() const;
    VxRect screenRect() const;
    VxRect prefetchRect() const;  // pages and tiles are kept in this area
    int32_t gapAtZoom() const;
    VxPoint sizeOf(int32_t page) const;
    VxPoint laidOutSizeOf(int32_t page) const;
    StripMeasure measure() const;

    // ---- Moving the strip
    void arrange(int32_t page, VxPoint corner);
    void rearrange();
    // Zooms and keeps the page in place at this point.
    void zoomAboutPoint(VxPoint point, int32_t zoom);
    void scrollBy(VxPoint delta);
    void settleOnScreen(int32_t zoom, bool wasFitted, bool turned);
    void leaveContinuous();

    // ---- The current page. The open document's PageView is updated with it.
    Entry currentEntry() const;
    bool isCurrentPageSeen() const;
    void bindContextToEntry();
    // Chooses the page of which the largest fraction is visible; in a column of text, the first one.
    void updateCurrentPage();
    void makeCurrent(const Entry& entry);
    // Notifies the app if the current page has changed.
    void reportCurrentPage(const EngineMessage& request);

    // ---- Reading and drawing pages (strip_render.cpp)
    PageView viewOf(const LayoutPageEntry& entry) const;
    bool needsPage(const LayoutPageEntry& entry) const;
    bool needsDrawing(const LayoutPageEntry& entry, const VxRect& window) const;
    Entry findEntryToLoad(const VxRect& window) const;
    Entry findEntryToRender(const VxRect& window) const;
    bool loadEntryPage(LayoutPageEntry& entry);
    void prepareThumbnailTiles(LayoutPageEntry& entry) const;
    void queueVisible(const EngineMessage& request);
    bool renderEntry(LayoutPageEntry& entry, const VxRect& window, bool wholeTiles = true);
    void renderSeen(const EngineMessage& request);
    void paintPageFrame(EngineBitmap& screen, const VxRect& page) const;

    EngineContext& m_context;
    bool m_isContinuous = false;
    int32_t m_reportedPage = 0;  // the current page last reported to the app
    PageSize m_largestPage;      // of the pages read so far
    std::unique_ptr<PageEntryList> m_strip;
};

// Shows slides as a strip while the device is in portrait orientation.
void ApplySlideLayoutMode(EngineContext& context);

}  // namespace kx
