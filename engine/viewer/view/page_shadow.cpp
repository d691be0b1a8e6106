#include "engine/viewer/view/page_shadow.h"

#include "engine/api/state/globals.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/viewer/view/page_rects.h"

namespace kx {

namespace {

struct Span {
    int32_t first;
    int32_t last;  // included
};

// The shadow along one side of the page, and the corner without shadow.
struct ShadowSide {
    Span corner;
    Span shadow;
};

// The shadow to the left or right of the page, from its top on or up to its bottom. A shadow that reaches the
// edge of the screen has no corner.
ShadowSide Beside(const VxRect& page, int32_t width, bool isBelow, bool hasCorner) {
    const int32_t corner = hasCorner ? width : 0;
    if (isBelow) return {{page.top, page.top + width - 1}, {page.top + corner, page.bottom + width - 1}};
    return {{page.bottom - width, page.bottom - 1}, {page.top - width, page.bottom - corner - 1}};
}

// The shadow above or below the page. This part begins one pixel before the page, where the other one ends.
ShadowSide Beyond(const VxRect& page, int32_t width, bool isRight, bool hasCorner) {
    const int32_t corner = hasCorner ? width : 0;
    if (isRight) {
        const int32_t first = hasCorner ? page.left + width - 1 : page.left;
        return {{page.left - 1, page.left + width - 2}, {first, page.right - 1}};
    }
    return {{page.right - width, page.right - 1}, {page.left - 1, page.right - corner - 1}};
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
    const bool isBelow = GetShadowCorner().isBelow, isRight = GetShadowCorner().isRight;

    const int32_t pageWidth = page.right - page.left, pageHeight = page.bottom - page.top;
    const bool isNarrow = pageWidth < screen.width(), isLow = pageHeight < screen.height();
    const bool hasRoomAbove = page.top > 0, hasRoomBelow = page.bottom < screen.height() - 1;

    if (isNarrow && width > 0) {
        const Span columns =
            isRight ? Span{page.right, page.right + width - 1} : Span{page.left - width - 1, page.left - 1};
        const ShadowSide side = Beside(page, width, isBelow, pageHeight + width < screen.height());
        Fill(screen, columns, side.corner, settings.backgroundColor);
        Fill(screen, columns, side.shadow, settings.edgeColor);
    }
    if (isLow && width > 0 && (isBelow ? hasRoomBelow : hasRoomAbove)) {
        const Span rows =
            isBelow ? Span{page.bottom, page.bottom + width - 1} : Span{page.top - width, page.top - 1};
        const ShadowSide side = Beyond(page, width, isRight, pageWidth + width < screen.width());
        Fill(screen, side.corner, rows, settings.backgroundColor);
        Fill(screen, side.shadow, rows, settings.edgeColor);
    }
    if (!settings.pageOutline) return;
    if (isNarrow) {
        Fill(screen, {page.left, page.left}, {page.top, page.bottom}, settings.outlineColor);
        Fill(screen, {page.right, page.right}, {page.top, page.bottom}, settings.outlineColor);
    }
    if (isLow && hasRoomAbove)
        Fill(screen, {page.left, page.right}, {page.top + 1, page.top + 1}, settings.outlineColor);
    if (isLow && hasRoomBelow)
        Fill(screen, {page.left, page.right}, {page.bottom, page.bottom}, settings.outlineColor);
}

}  // namespace kx
