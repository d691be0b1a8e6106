// The part of the document that is in view, as a picture.
//
// Scrolling moves the pixels that are there and paints only what comes into sight. What can't be painted at
// once (a page that is not recorded yet, or a heavy one) shows its thumbnail or bare paper, until
// drawVisiblePages finishes it.
#pragma once

#include <set>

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

    // The caller then says where the view is to be.
    void setSettings(const LayoutSettings& settings);
    // Measures the pages around it, and keeps the view where it was on that page.
    void setCurrentPage(int32_t page);
    // As near as the layout allows.
    void setScroll(VxPoint scroll);
    // How far the picture is behind the place that the view has jumped to, while it slides there.
    VxPoint lag() const { return m_lag; }
    void setLag(VxPoint lag);
    void invalidate();
    // While set, thumbnails are scaled in place of drawing pages: for the steps of a zoom.
    void setHurried(bool isHurried) { m_isHurried = isHurried; }

    // Quick, and never yields.
    const PixelBlockPtr& picture();
    bool isComplete() const { return m_dirty.empty() && m_unfinished.empty(); }
    // Records and draws what the picture lacks. Yields; what has scrolled meanwhile is left for the next
    // call.
    void drawVisiblePages();
    // The text of a page; in reflow mode laid out for the view, and given its room. May yield.
    std::shared_ptr<PdfTextPage> textOf(int32_t page);
    // In reflow mode, brings the boxes of a text up to date that the cache may have let go.
    void layOut(PdfTextPage& text) const;
    // Of the current page; none unless it is reflowed.
    std::optional<ReflowSegments> reflowSegments() const;

private:
    VxRect bounds() const { return m_canvas.target()->bounds(); }
    VxRect screenRectOf(int32_t page) const;
    ReflowOptions reflowOptions() const;
    template <typename Change>
    void keepPlace(Change change);
    VxPoint clampScroll(VxPoint scroll) const;
    void shiftContent(VxPoint by);
    void invalidate(const VxRect& area);

    void paintArea(const VxRect& area);
    // Into the clip of the canvas. False when it is only a stand-in.
    bool drawPage(int32_t page);
    void drawPageBase(int32_t page, const RenderContext& context);
    void drawPageFrame(int32_t page);
    void finishPage(int32_t page);

    PdfPageRenderer& m_renderer;
    PdfPageLayout m_layout;
    Canvas m_canvas;
    VxPoint m_scroll;
    VxPoint m_lag;
    int32_t m_currentPage = 1;
    bool m_isHurried = false;
    std::vector<VxRect> m_dirty;
    std::set<int32_t> m_unfinished;  // pages of which a stand-in is in view
    uint32_t m_generation = 0;       // changes whenever the pages move
};

}  // namespace kx::pdf
