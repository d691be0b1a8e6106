// Where the pages of a document lie at a zoom: one below the other, or side by side. Arithmetic only.
//
// Places are pixels of the whole document; the scroll position is the one at the view's top left corner. A
// page is taken to be as large as the first until it is measured, so that a long document opens as soon as a
// short one.
#pragma once

#include <functional>

#include "engine/pdf4/render/page_cache.h"

namespace kx::pdf {

struct Arrangement {
    bool isStacked = true;       // else side by side
    bool isPageAtATime = false;  // else the view scrolls on from page to page

    friend bool operator==(const Arrangement&, const Arrangement&) = default;
};

// Where a page lies across a stack of pages when the view has room beside it.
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

    // Pixels to an inch of the page.
    double resolution() const { return zoom * 72 * screenDpi / 10000; }
};

// `portrait` fits the page as it does while the device is upright.
enum class ZoomFit : uint8_t { page, width, height, portrait };

class PdfPageLayout {
public:
    // `sizeOf` answers a page's size in base units.
    PdfPageLayout(int32_t pageCount, std::function<PixelSize(int32_t)> sizeOf,
                  const LayoutSettings& settings);

    int32_t pageCount() const { return static_cast<int32_t>(m_pages.size()); }
    const LayoutSettings& settings() const { return m_settings; }
    // Reflowed pages lose their lengths.
    void setSettings(const LayoutSettings& settings);
    // Both are true when pages have moved.
    bool measurePages(PageSpan pages);
    bool setReflowLength(int32_t page, int32_t length);

    // At which the largest of the measured pages fits the view.
    double fitZoom(ZoomFit fit) const;
    double fitPageZoom() const { return zoomToFit(m_settings.view); }
    VxPoint gap() const;
    Box pageRect(int32_t page) const;
    PixelSize documentExtent() const;
    // From base units on the page, or the pixels of its reflow.
    CanvasMatrix pageToDocument(int32_t page) const;

    // The nearest one, by the direction in which pages follow each other.
    int32_t pageAtPoint(VxPoint point) const;
    // At the two ends of the document its first and last page, which may never reach the centre.
    int32_t pageAtCentre(VxPoint scroll) const;
    PageSpan visiblePages(VxPoint scroll) const;
    // The scroll positions from the least to the greatest. A page that is shown by itself is centred where it
    // is smaller than the view.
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
    PixelSize m_smallest;  // each side by itself, in base units and not turned
    PixelSize m_largest;
    std::vector<int32_t> m_starts;  // of the pages, and last the end of the document
};

}  // namespace kx::pdf
