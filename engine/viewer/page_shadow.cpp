#include "engine/viewer/page_shadow.h"

#include "engine/api/globals.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/pixel_copy.h"

namespace kx {

namespace {

struct Span {
    int32_t first;
    int32_t last;  // included
};

// What lies along one side of the page: the shadow, and the corner where it has not begun yet.
struct ShadowSide {
    Span corner;
    Span shadow;
};

// A shadow that falls towards greater numbers begins late and ends beyond the page; the other way round it
// begins before it. Where it reaches the screen's edge it has no corner.
ShadowSide FallsForward(Span page, int32_t width, bool hasCorner) {
    return {{page.first, page.first + width - 1}, {page.first + (hasCorner ? width : 0), page.last + width}};
}
ShadowSide FallsBack(Span page, int32_t width, bool hasCorner) {
    return {{page.last - width + 1, page.last}, {page.first - width, page.last - (hasCorner ? width : 0)}};
}

void Fill(EngineBitmap& screen, Span x, Span y, uint32_t color) {
    const VxRect area =
        Overlap({x.first, y.first, x.last + 1, y.last + 1}, {0, 0, screen.width(), screen.height()});
    if (!HasInside(area)) return;
    DibFillRect(*screen.pixels(), area.left, area.top, area.right - area.left, area.bottom - area.top, color,
                255);
}

}  // namespace

void DrawPageShadow(EngineBitmap& screen, const VxRect& page) {
    if (!screen.hasPixels()) return;
    const ViewerProperties& settings = Globals().properties;
    const int32_t width = settings.pageEdgeWidth;
    // The corner of the page at which the shadow lies: 0 bottom right, then counter-clockwise.
    const bool isBelow = settings.pageEdgePosition == 0 || settings.pageEdgePosition == 3;
    const bool isRight = settings.pageEdgePosition <= 1;

    const Span columns{page.left, page.right - 1}, rows{page.top, page.bottom - 1};
    const int32_t pageWidth = page.right - page.left, pageHeight = page.bottom - page.top;
    const bool isNarrow = pageWidth < screen.width(), isLow = pageHeight < screen.height();
    const bool hasRoomAbove = page.top > 0, hasRoomBelow = page.bottom < screen.height() - 1;

    if (isNarrow && width > 0) {
        const Span beside =
            isRight ? Span{page.right, page.right + width - 1} : Span{page.left - width, page.left - 1};
        const bool hasCorner = pageHeight + width < screen.height();
        const ShadowSide side =
            isBelow ? FallsForward(rows, width, hasCorner) : FallsBack(rows, width, hasCorner);
        Fill(screen, beside, side.corner, settings.backgroundColor);
        Fill(screen, beside, side.shadow, settings.edgeColor);
    }
    if (isLow && width > 0 && (isBelow ? hasRoomBelow : hasRoomAbove)) {
        const Span beyond =
            isBelow ? Span{page.bottom, page.bottom + width - 1} : Span{page.top - width, page.top - 1};
        const bool hasCorner = pageWidth + width < screen.width();
        ShadowSide side =
            isRight ? FallsForward(columns, width, hasCorner) : FallsBack(columns, width, hasCorner);
        Fill(screen, side.corner, beyond, settings.backgroundColor);
        Fill(screen, side.shadow, beyond, settings.edgeColor);
    }
    if (!settings.pageOutline) return;
    if (isNarrow) {
        Fill(screen, {page.left, page.left}, {page.top, page.bottom}, settings.outlineColor);
        Fill(screen, {page.right, page.right}, {page.top, page.bottom}, settings.outlineColor);
    }
    if (isLow && hasRoomAbove)
        Fill(screen, {page.left, page.right}, {page.top, page.top}, settings.outlineColor);
    if (isLow && hasRoomBelow)
        Fill(screen, {page.left, page.right}, {page.bottom, page.bottom}, settings.outlineColor);
}

}  // namespace kx
