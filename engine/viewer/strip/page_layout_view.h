// The order of the pages on the view: one at a time, or all below each other in one strip that scrolls
// through the whole document.
//
// While single pages are shown, the open document's own view (PageView) says where the page is, and
// this object only answers for it. The strip has the pages near the screen here, each with its place, its
// content and its tiles (page_strip.h); what it shows of the current page is in PageView too.
//
// Places are pixels of the view before it is turned; rectangles end before their right and bottom. Requests
// that move the strip first end the job that draws it.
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

// Some documents can only be seen one page at a time.
bool CanShowContinuousLayout();

class PageLayoutView {
public:
    // What setMode answers when nothing changes.
    enum Refusal : int32_t { kSameMode = -1, kOtherKind = -2, kOnePage = -3, kNotPossible = -4 };

    explicit PageLayoutView(EngineContext& context);
    ~PageLayoutView();

    bool isContinuous() const { return m_isContinuous; }
    // 0 single pages, 1 a strip. 1 when the mode has changed, else a Refusal.
    int32_t setMode(int32_t mode);
    // A strip around the current page, which was here at the old zoom.
    void enterWithRect(const VxRect& pageRect, int32_t oldZoom);
    // After a change of the document or the screen: the strip as it must be now, or single pages where it is
    // no longer possible. The current page is scrolled to this position, or to its beginning.
    void refresh(std::optional<VxPoint> scroll = {});

    // ---- Where pages are
    // Centred, with room for its shadow.
    static VxPoint centredPosition(VxPoint pageSize, VxPoint screenSize);
    // The empty rectangle for a page that is not near the screen.
    VxRect findLayoutPageRect(int32_t page) const;
    // At which the largest page fits the screen; 0 while no page is known. Text that is laid out for the
    // screen has a fixed one.
    int32_t fitZoom() const;
    // As much of this movement as there is to see.
    VxPoint clampScrollDelta(VxPoint delta) const;
    // The strip as the app's scroll bars show it: a column of equal pages.
    struct ScrollInfo {
        VxPoint position;
        VxPoint size;
    };
    ScrollInfo virtualScrollInfo() const;
    bool isFirstPageFitted() const;

    // ---- Its pages. Those that are not near the screen are unknown here.
    // Begins anew with this page.
    void reset(int32_t page, int32_t mode);
    // The page was read, or is to be read again.
    void setEntryPageObject(int32_t page, std::shared_ptr<MemoPage> content);
    void releasePageObject(int32_t page);
    // Null for one that is not read, or not near the screen.
    MemoPage* findPage(int32_t page) const;
    // In the order of the document; only those that were read.
    void forEachPage(const std::function<void(int32_t page, MemoPage& content)>& visit) const;
    // Some page has this size.
    void updateLargestPage(PageSize size);
    // The page was laid out anew and is as large as this now, in pixels.
    void resizeEntryHeight(int32_t page, VxPoint size);

    // ---- The strip's part of the requests
    void goToPage(const EngineMessage& request);
    void invalidateSheetTiles();
    // Zooms so that this part of the screen fills it.
    void zoomToRect(const VxRect& rectangle);
    // Between whole pages and their text laid out for the screen.
    void toggleFixedMode();
    // The device has another size now, or was turned. False when memory is short: then all is as before.
    bool changeScreen(int32_t width, int32_t height, int32_t turnedBy);
    // The same while the app waits for the picture.
    bool pivotScreen(int32_t width, int32_t height, bool turned);

    // ---- Around a job
    // Makes the entry of the current page current, and reads the page when that is due.
    bool prepareCurrentPage(const EngineMessage& request);
    void renderCurrentPage(const EngineMessage& request);
    // Reads and draws the pages on the screen, each shown when it is done, and then those near it.
    void renderVisible(const EngineMessage& request);
    void makeThumbnails();

    // The pages on the screen, in a bitmap of context.buffers; null when memory is short. See view_paint.h.
    EngineBitmap* paint();
    size_t tileBytes() const;

private:
    friend class StripView;  // carries out the requests
    using Entry = std::shared_ptr<LayoutPageEntry>;

    // ---- What the strip is in
    VxPoint screenSize() const;
    VxRect screenRect() const;
    VxRect prefetchRect() const;  // pages and their pictures are kept for this area
    int32_t gapAtZoom() const;
    VxPoint sizeOf(int32_t page) const;
    VxPoint laidOutSizeOf(int32_t page) const;
    StripMeasure measure() const;

    // ---- Moving it
    void arrange(int32_t page, VxPoint corner);
    void rearrange();
    // The page at this point keeps it in place.
    void zoomAboutPoint(VxPoint point, int32_t zoom);
    void scrollBy(VxPoint delta);
    void restoreRelativeScroll();
    void noteRelativeScroll();
    void settleOnScreen(int32_t zoom, bool wasFitted, bool turned);
    void leaveContinuous();
    void clearTiles();

    // ---- The current page. The open document's own view follows it.
    Entry currentEntry() const;
    bool isCurrentPageSeen() const;
    void bindContextToEntry();
    // Takes the page that can be seen best.
    void updateCurrentPage();
    // The app is notified when it is another one than before.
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
    int32_t m_reportedPage = 0;  // the current one as the app knows it
    PageSize m_largestPage;      // of those that are known
    std::unique_ptr<PageEntryList> m_strip;
};

// Slides are a strip while the device is held upright.
void ApplySlideLayoutMode(EngineContext& context);

}  // namespace kx
