// Computes the positions of the pages at a zoom: one below the other, or side by side.
//
// Positions are pixels in the whole document; the scroll position is that of the view's top left corner.
// Until a page is measured it is assumed to have the size of the first one, so that a long document opens as
// fast as a short one.
#pragma once

#include <functional>

#include "engine/pdf4/render/page_cache.h"

namespace kx::pdf {

struct Arrangement {
    bool isStacked = true;       // else side by side
    bool isPageAtATime = false;  // else the view scrolls continuously

    friend bool operator==(const Arrangement&, const Arrangement&) = default;
};

// The horizontal alignment of stacked pages that are narrower than the view.
enum class Alignment : uint8_t { start, centre, end };

// How the pages are shown.
struct LayoutSettings {
    PixelSize view{1, 1};
    int32_t screenDpi = 96;
    double zoom = 100;     // percent
    int32_t rotation = 0;  // clockwise: 0, 90, 180 or 270
    Arrangement arrangement;
    Alignment alignment = Alignment::centre;
    bool isReflowed = false;

    // Pixels per inch of the page.
    double resolution() const { return zoom * 72 * screenDpi / 10000; }
};

// `portrait` fits the page as if the device were in portrait orientation.
enum class ZoomFit : uint8_t { page, width, height, portrait };

class PdfPageLayout {
public:
    // `sizeOf` returns the size of a page in base units.
    PdfPageLayout(int32_t pageCount, std::function<PixelSize(int32_t)> sizeOf,
                  const LayoutSettings& settings);

    int32_t pageCount() const { return static_cast<int32_t>(m_pages.size()); }
    const LayoutSettings& settings() const { return m_settings; }
    // Resets the lengths of reflowed pages.
    void setSettings(const LayoutSettings& settings);
    // Both return whether pages have moved.
    bool measurePages(PageSpan pages);
    bool setReflowLength(int32_t page, int32_t length);

    // The zoom at which the largest of the measured pages fits the view.
    double fitZoom(ZoomFit fit) const;
    double fitPageZoom() const { return zoomToFit(m_settings.view); }
    VxPoint gap() const;
    Box pageRect(int32_t page) const;
    PixelSize documentExtent() const;
    // Converts base units on the page, or pixels of its reflow, to positions in the document.
    CanvasMatrix pageToDocument(int32_t page) const;

    // The nearest page, measured only along the direction of the page sequence.
    int32_t pageAtPoint(VxPoint point) const;
    // At both ends of the document it is the first or last page, because these may never reach the centre.
    int32_t pageAtCentre(VxPoint scroll) const;
    PageSpan visiblePages(VxPoint scroll) const;
    // The range of valid scroll positions. A page that is shown singly is centred if it is smaller than the
    // view.
    Box scrollRange(int32_t currentPage) const;

private:
    struct PageMeasure {
        PixelSize size;  // base units, not turned
        bool isMeasured = false;
        int32_t reflowLength = 0;
    };

    bool isStacked() const { return m_settings.arrangement.isStacked; }
    int32_t along(VxPoint point) const { return isStacked() ? point.y : point.x; }
    PixelSize turned(PixelSize size) const;
    PixelSize scaled(PixelSize size) const;
    PixelSize shownSize(int32_t page) const;
    double zoomToFit(int32_t room, int32_t side) const;
    double zoomToFit(PixelSize room) const;
    int32_t alignedIn(int32_t room, int32_t width) const;
    void placePages();

    std::function<PixelSize(int32_t)> m_sizeOf;
    LayoutSettings m_settings;
    std::vector<PageMeasure> m_pages;
    PixelSize m_smallest;  // width and height separately, in base units and not rotated
    PixelSize m_largest;
    std::vector<int32_t> m_starts;  // the start of each page, followed by the end of the document
};

}  // namespace kx::pdf
