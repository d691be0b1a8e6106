/*
 * Converts between twips of a page and pixels of a bitmap that shows the page from a scroll offset
 * on. Towards pixels, a coordinate is scaled before the scroll is subtracted; the way back adds
 * the scroll first and then scales.
 */
#include "engine/viewer/draw/page_canvas.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {

namespace {

// About 67 million pixels, or 2 to the power of 26. Up to 31 such values can be added within
// int32_t.
constexpr int64_t kFarAway = 1 << 26;

int32_t WithinReach(int64_t pixels) { return static_cast<int32_t>(std::clamp(pixels, -kFarAway, kFarAway)); }

}  // namespace

int32_t PixelsOnPage(const PageView& view, int32_t twips) {
    return WithinReach(TwipsToPixels(twips, view.dpi, view.zoom));
}

PageCanvas::PageCanvas(const PageView& pageView, EngineBitmap& bitmap) : view(pageView) {
    painter.attachBitmap(&bitmap);
    painter.state.pageCorner = {-view.scroll.x, -view.scroll.y};
    m_shownPart = twipsOf(VxRect(0, 0, bitmap.width(), bitmap.height()));
}

// For example, a point 500 pixels into the page is at 380 if the view is scrolled by 120.
VxPoint PageCanvas::pixelOf(VxPoint twips) const {
    return {WithinReach(int64_t{lengthOf(twips.x)} - view.scroll.x),
            WithinReach(int64_t{lengthOf(twips.y)} - view.scroll.y)};
}

VxRect PageCanvas::pixelsOf(const VxRect& twips) const {
    return {pixelOf(twips.topLeft()), pixelOf({twips.right, twips.bottom})};
}

VxRect PageCanvas::twipsOf(const VxRect& pixels) const {
    const auto twips = [&](int32_t pixel, int32_t scroll) {
        return PixelsToTwips(WithinReach(int64_t{pixel} + scroll), view.dpi, view.zoom);
    };
    return {twips(pixels.left, view.scroll.x), twips(pixels.top, view.scroll.y),
            twips(pixels.right, view.scroll.x), twips(pixels.bottom, view.scroll.y)};
}

VxRect PageCanvas::twipsOf(const MemoRect& rect) {
    return {rect.x, rect.y, WrapAdd(rect.x, rect.width), WrapAdd(rect.y, rect.height)};
}

}  // namespace kx
