// Where the pages of a word-processor document lie, and which part of them the view shows. The commands that
// edit are functions in xwp/edit; viewer/paint_xwp scrolls, zooms and paints.
//
// Three spaces: a page measures twips from its own corner; the layout space, also in twips, holds all pages,
// each at its origin; the view measures pixels from the corner of the screen.
//
// The conversions round as painting does: the page's origin and the place on the page each by themselves. So
// a page looks the same wherever it is scrolled. A null page, and a number that is no page's, count as
// page 1.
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

// What the next repaint is for.
enum class Repaint : uint8_t {
    none = 0,
    wholeView = 1,
    handleDragged = 13,
    strokeStarted = 15,
    selection = 18,
    scrolled = 19,
};

enum class ViewSide : uint8_t { inside = 0, above = 1, below = 2, left = 3, right = 4 };

// Who shows the document, and keeps zoom, scroll position and page in records of its own.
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
    // The view's corner stays where it is in the document. With relayout, no page counts as prepared.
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

    // For painting a page where the view has it.
    CDrawParams fillDrawParams(const CPage* page) const;

    // ---- Where the pages lie. Whoever adds, removes or resizes pages calls the first two.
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

    // ---- Which pages are seen
    int32_t m_nFirstVisiblePage = 1;
    int32_t m_nLastVisiblePage = 1;
    bool m_bCurPageByArea = false;  // while the view is flung: the page that shows most is the current one
    // Brings the visible range up to date. Scrolling does it too.
    void syncPageTable();
    bool isPageVisible(int32_t page) const {
        return m_nFirstVisiblePage <= page && page <= m_nLastVisiblePage;
    }

    int32_t getCurPageNum() const { return m_nCurPage; }
    void setCurPageNum(int32_t page);
    // Finds it anew: the page of the selection or caret, with byView only while that is seen; else a visible
    // one.
    int32_t getCurrentPageNumber(bool byView);
    CPage* getCurrentPage(bool byView);  // null without pages
    void setCurPageFromCaret();
    int32_t getMostVisiblePage() const;
    // Null between and beside the pages.
    CPage* pageAtScreenPoint(VxPoint point, bool visibleOnly) const;

    // Makes a page the current one and scrolls to its top.
    void gotoPage(int32_t page);
    // Where the current page is smaller than the view. False when it is larger both ways.
    bool centerPageInView();
    // Brings a point of the layout space into the view's corner, along each axis on which it is not seen.
    void scrollToPoint(int32_t x, int32_t y);
    // Brings the corner of a frame near the view's corner, unless it is seen.
    void scrollToFrame(const CFrame& frame);
    // Passes over the first page's margins where its text is larger than the view.
    void scrollToFirstTextFrame();

    // Lets go of the decoded pictures and cached images of pages that are not seen: with force, or when
    // memory is short.
    void purgeFarPageCaches(bool force);

    // ---- From a page to the view, and back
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

    // On which side of the view a rectangle of a page lies wholly.
    ViewSide classifyRectAgainstView(const CPage* page, const VxRect& rect) const;

    // ---- What the note app allows. Note object types run from 1 to 99; others are never locked.
    void setResizeDisabled(int32_t noteObjType);
    void setRotateDisabled(int32_t noteObjType);
    bool isResizeLocked(int32_t noteObjType) const;
    bool isRotationLocked(int32_t noteObjType) const;
    bool offersRotationHandle() const { return !m_bNoRotateHandle; }
    bool m_bNoRotateHandle = false;
    bool m_bNoTapCaret = false;

    bool m_bKeepSelection = false;  // while text is read aloud: taps and scrolling end no selection

    // Frames whose cached images are stale once the document changes.
    CFrameRefList& getReleaseList() { return m_ReleaseList; }

private:
    using NoteObjectTypes = std::bitset<100>;

    // With what this page and all before it come to, so that a new page costs the same however many there
    // are.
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
    std::vector<PagePosition> m_PagePositions{1};  // never empty
    NoteObjectTypes m_aResizeDisabled;
    NoteObjectTypes m_aRotateDisabled;
    CFrameRefList m_ReleaseList;
};

}  // namespace kx
