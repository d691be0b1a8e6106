// The bitmap of the visible part of the document.
//
// Scrolling moves the existing pixels and paints only the newly visible area. Pages that cannot be painted
// immediately, because they are not recorded yet or very complex, show their thumbnail or blank paper until
// drawVisiblePages finishes them.
#pragma once

#include "engine/pdf4/render/page_renderer.h"
#include "engine/pdf4/screen/page_layout.h"
#include "engine/pdf4/screen/reflow_segments.h"

namespace kx::pdf {

class PdfScreenView {
public:
    // Throws EngineError when memory is short.
    PdfScreenView(PdfPageRenderer& renderer, const LayoutSettings& settings);
    ~PdfScreenView() { m_renderer.onPreview = nullptr; }

    const PdfPageLayout& layout() const { return m_layout; }
    const LayoutSettings& settings() const { return m_layout.settings(); }
    VxPoint scroll() const { return m_scroll; }
    int32_t currentPage() const { return m_currentPage; }
    PageSpan visiblePages() const { return m_layout.visiblePages(m_scroll); }
    CanvasMatrix pageToScreenMatrix(int32_t page) const;

    // The caller must set the scroll position afterwards.
    void setSettings(const LayoutSettings& settings);
    // Measures the pages around it, and keeps the position of the view on that page.
    void setCurrentPage(int32_t page);
    // Limited to the scroll range of the layout.
    void setScroll(VxPoint scroll);
    // The distance of the bitmap from the scroll position during a sliding animation.
    VxPoint lag() const { return m_lag; }
    void setLag(VxPoint lag);
    void invalidate();
    // While set, thumbnails are scaled instead of drawing pages: for the frames of a zoom animation.
    void setHurried(bool isHurried) { m_isHurried = isHurried; }

    // Quick, and never yields.
    const PixelBlockPtr& picture();
    bool isComplete() const { return m_dirty.empty() && m_unfinished.empty(); }
    // Records and draws the missing pages. Yields; areas that were scrolled into view meanwhile are left to
    // the next call.
    void drawVisiblePages();
    // The text of a page; in reflow mode it is laid out, and the page gets the length of that layout. May
    // yield.
    std::shared_ptr<PdfTextPage> textOf(int32_t page);
    // In reflow mode, updates the boxes of a text that may have been evicted from the cache.
    void layOut(PdfTextPage& text) const;
    // Of the current page; empty unless it is reflowed.
    std::optional<ReflowSegments> reflowSegments() const;

private:
    // A part of a page that shows a placeholder.
    struct Unfinished {
        int32_t page = 0;
        VxRect area;  // on the screen
        friend bool operator==(const Unfinished&, const Unfinished&) = default;
    };

    VxRect bounds() const { return m_canvas.target()->bounds(); }
    VxRect screenRectOf(int32_t page) const;
    ReflowOptions reflowOptions() const;
    template <typename Change>
    void keepPlace(Change change);
    VxPoint clampScroll(VxPoint scroll) const;
    void shiftContent(VxPoint by);
    void invalidate(const VxRect& area);

    void paintArea(const VxRect& area);
    // Draws within the clip of the canvas. Returns false if only a placeholder was drawn.
    bool drawPage(int32_t page);
    void drawPageBase(int32_t page, const RenderContext& context);
    void drawPageFrame(int32_t page);
    void addUnfinished(const Unfinished& part);
    void finish(const Unfinished& part);

    PdfPageRenderer& m_renderer;
    PdfPageLayout m_layout;
    Canvas m_canvas;
    VxPoint m_scroll;
    VxPoint m_lag;
    int32_t m_currentPage = 1;
    bool m_isHurried = false;
    std::vector<VxRect> m_dirty;
    std::vector<Unfinished> m_unfinished;
    uint32_t m_generation = 0;  // changes whenever the pages move
};

}  // namespace kx::pdf
