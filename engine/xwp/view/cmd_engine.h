// The positions of the pages of a word-processor document, and the part of them that the view shows. The
// commands that edit are functions in xwp/edit; viewer/paint_xwp scrolls, zooms and paints.
//
// Three spaces: a page measures twips from its own corner; the layout space, also in twips, holds all pages,
// each at its origin; the view measures pixels from the corner of the screen.
//
// The conversions round like painting does: the page's origin and the position on the page separately, so
// that a page looks the same at every scroll position. A null page or an invalid page number means page 1.
#pragma once

#include <bitset>
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/model/frame_list.h"
#include "engine/xwp/view/packed_options.h"

namespace kx {

class CLine;
class CLocation;
class CPage;
class CPageList;
class CWpDocument;

enum class LayoutMode : uint8_t { singlePage = 0, continuous = 1 };

// Values of PackedOptions::kZoomMode.
enum ZoomMode : int32_t { kFreeZoom = 0, kFitPage = 1, kFitTextWidth = 4 };

// What an event changed on the screen. A selection handle that is dragged is drawn over the view.
enum class Repaint : uint8_t { none, handleDragged, wholeView };

enum class ViewSide : uint8_t { inside = 0, above = 1, below = 2, left = 3, right = 4 };

// Notified when zoom, scroll position or current page change.
class ViewListener {
public:
    virtual ~ViewListener() = default;
    virtual void onViewChanged() = 0;
};

class CCmdEngine {
public:
    explicit CCmdEngine(CWpDocument& document);

    CWpDocument& getDocument() const { return *m_pDoc; }
    void setListener(ViewListener* listener) { m_pListener = listener; }

    // ---- The view
    int32_t m_nResX;  // dots per inch
    int32_t m_nResY;
    VxPoint m_szView;  // pixels
    PackedOptions m_ViewOptions = PackedOptions::viewDefaults();
    LayoutMode m_nLayoutMode = LayoutMode::continuous;
    Repaint m_nRepaint = Repaint::none;
    bool m_bSlideShow = false;
    std::optional<int32_t> m_nBuildStep;  // while the slide that is shown is built up
    int32_t m_nActiveField = 0;           // has a box around it; 0 for none

    VxRect getViewRect() const { return {0, 0, m_szView.x, m_szView.y}; }
    int32_t getZoom() const { return m_nZoom; }
    // The top left corner of the view shows the same place as before. With relayout, all pages must be
    // prepared again.
    void setZoom(int32_t percent, bool relayout = false);
    ZoomMode getZoomMode() const;
    void setZoomMode(ZoomMode mode);

    // The pixel of the layout space in the view's corner; negative for a document that is centred.
    VxPoint getScrollPixels() const { return m_ptScroll; }
    void setScrollPixels(int32_t x, int32_t y);
    // The same in twips.
    VxPoint getViewOrg() const { return screenToLength(m_ptScroll); }
    void setViewOrg(int32_t x, int32_t y);
    // The nearest position that shows nothing beyond the document, or centres one that is smaller than the
    // view.
    VxPoint clampScroll(VxPoint scroll) const;
    void clampViewOrigin();

    // The parameters for painting a page at its place in the view.
    CDrawParams fillDrawParams(const CPage* page) const;

    // ---- The positions of the pages. Call the first two after adding, removing or resizing pages.
    void updatePagePositions(const CPageList& pages, int32_t fromPage);
    void updateDocumentExtent();
    // Both, for all pages that the user sees.
    void updatePages();
    VxPoint getPageOrigin(int32_t page) const;
    int32_t getPageTop(int32_t page) const { return getPageOrigin(page).y; }
    void setPageOrigin(int32_t page, VxPoint origin);

    VxPoint m_szDoc{11906, 16838};  // the extent of the layout space
    int32_t m_nMinLeftMargin = 0;   // of all pages
    int32_t m_nMinRightMargin = 0;
    // How far right and down the document's frames reach.
    VxPoint getFramesExtent() const;

    // ---- The visible pages
    int32_t m_nFirstVisiblePage = 1;
    int32_t m_nLastVisiblePage = 1;
    // Brings the visible range up to date. Scrolling does it too.
    void syncPageTable();
    bool isPageVisible(int32_t page) const {
        return m_nFirstVisiblePage <= page && page <= m_nLastVisiblePage;
    }

    int32_t getCurPageNum() const { return m_nCurPage; }
    void setCurPageNum(int32_t page);
    // Determine it again: the page of the selection or caret, else a visible one. By the view, it is always
    // a visible one.
    enum class PageBy : uint8_t { view, focus };
    int32_t getCurrentPageNumber(PageBy by = PageBy::view);
    CPage* getCurrentPage(PageBy by = PageBy::view);  // null without pages
    void setCurPageFromCaret();
    // Called when the user has scrolled or gone to a page: while it is visible, it stays the current one,
    // even if the caret is in view on another.
    void chooseCurPage(int32_t page);
    // Called when the caret or a selection is used again.
    void returnToFocus() { m_bCurPageByArea = false; }
    int32_t getMostVisiblePage() const;  // the current one, unless more is seen of another
    // Only visible pages are found. Null outside of all pages.
    CPage* pageAtScreenPoint(VxPoint point) const;

    // Makes a page the current one and scrolls to its top.
    void gotoPage(int32_t page);
    // Only in the directions in which the current page is smaller than the view. False when it is larger in
    // both.
    bool centerPageInView();
    // Scrolls a point of the layout space to the view's corner, along each axis on which it is not visible.
    void scrollToPoint(int32_t x, int32_t y);
    // Scroll the corner of a part of a page, or of a frame, near the view's corner, unless it is visible.
    void scrollToPart(const CPage& page, const VxRect& part);
    void scrollToFrame(const CFrame& frame);
    // Scrolls past the margins of the first page when its text is larger than the view.
    void scrollToFirstTextFrame();

    // Releases the decoded pictures and cached images of invisible pages.
    enum class Purge : uint8_t { whenShortOfMemory, always };
    void purgeFarPageCaches(Purge when = Purge::whenShortOfMemory);

    // ---- Conversions between pages and the view
    VxPoint docToScreenPoint(const CPage* page, VxPoint point) const;
    VxRect docToScreenRect(const CPage* page, const VxRect& rect) const;
    VxRect pageRectToScreenByNumber(int32_t page, const VxRect& rect) const;
    // Its size in pixels does not depend on its place.
    VxRect pageRectToScreen(const CPage* page, const VxRect& rect) const;
    VxRect getPageScreenRect(const CPage& page) const;
    int32_t pageXToScreen(const CPage* page, int32_t x) const { return docToScreenPoint(page, {x, 0}).x; }
    int32_t pageYToScreen(const CPage* page, int32_t y) const { return docToScreenPoint(page, {0, y}).y; }

    VxPoint screenToPagePoint(const CPage* page, VxPoint point) const;
    VxRect screenToPageRect(const CPage* page, const VxRect& rect) const;
    int32_t screenToPageX(const CPage* page, int32_t x) const { return screenToPagePoint(page, {x, 0}).x; }
    int32_t screenToPageY(const CPage* page, int32_t y) const { return screenToPagePoint(page, {0, y}).y; }
    VxPoint screenToLayout(VxPoint point) const { return screenToLength(point += m_ptScroll); }

    VxPoint lengthToScreen(VxPoint twips) const;
    VxPoint screenToLength(VxPoint pixels) const;
    int32_t lengthToScreenY(int32_t twips) const { return lengthToScreen({0, twips}).y; }
    int32_t screenToLengthY(int32_t pixels) const { return screenToLength({0, pixels}).y; }

    // The side of the view beyond which the whole rectangle is; `inside` when it is at least partly visible.
    ViewSide classifyRectAgainstView(const CPage* page, const VxRect& rect) const;

    // ---- What the note app allows. Note object types run from 1 to 99; all others are allowed everything.
    void setResizeDisabled(int32_t noteObjType);
    void setRotateDisabled(int32_t noteObjType);
    bool isResizeAllowed(int32_t noteObjType) const;
    bool isRotateAllowed(int32_t noteObjType) const;
    bool offersRotationHandle() const { return !m_bNoRotateHandle; }
    bool m_bNoRotateHandle = false;
    bool m_bNoTapCaret = false;

    bool m_bKeepSelection = false;  // while text is read aloud: taps and scrolling end no selection

private:
    using NoteObjectTypes = std::bitset<100>;

    // Extent and margins are those of this and all earlier pages, so that appending a page takes constant
    // time.
    struct PagePosition {
        VxPoint origin;
        VxPoint extent;
        int32_t minLeftMargin = 0;
        int32_t minRightMargin = 0;
    };

    VxPoint placePage(int32_t page) const;
    VxPoint getPageSize(int32_t page) const;
    VxPoint getLongPageExtent(const CPage& page) const;
    int32_t getFocusPage() const;
    void notify();

    CWpDocument* m_pDoc;
    ViewListener* m_pListener = nullptr;
    int32_t m_nZoom = 100;
    VxPoint m_ptScroll;
    int32_t m_nCurPage = 1;
    bool m_bCurPageByArea = false;                 // not by the caret or the selection
    std::vector<PagePosition> m_PagePositions{1};  // never empty
    NoteObjectTypes m_aResizeDisabled;
    NoteObjectTypes m_aRotateDisabled;
};

}  // namespace kx
