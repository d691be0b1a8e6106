/*
 * Draws a moving sprite straight into the page's block and repairs the page from a saved copy.
 * Either way of starting fills the same state, and m_page is set only once the copy exists, so the
 * operations test m_page alone. Each operation restores what the last one covered, draws, and
 * records the new area in m_shown for the next.
 */
#include "engine/image/bitmap/drag_preview.h"

#include "engine/image/bitmap/pixel_blend.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/bitmap/pixel_rotate.h"
#include "engine/image/bitmap/stretch_draw.h"

namespace kx {

namespace {

// Everything that an object covers while it turns, with a little room for rounding.
VxRect TurningArea(const VxRect& rect) {
    // The square covers the object at any angle, so neither the saved copy nor m_shown depends on
    // the current one.
    VxRect square =
        RotatedBoundingSquare(rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top);
    square.inflate(2, 2);
    return square;
}

}  // namespace

bool DragPreview::init(PixelBlockPtr page, PixelBlockPtr sprite) {
    *this = {};
    if (!page || !sprite) return false;
    m_background = DibDuplicate(*page);
    if (!m_background) return false;
    m_page = std::move(page);
    // The bounds must be read before the sprite is moved away in the next line.
    m_place = sprite->bounds();
    m_sprite = std::move(sprite);
    return true;
}

bool DragPreview::begin(PixelBlockPtr page, PixelBlockPtr sprite, const VxRect& rect) {
    *this = {};
    if (!page || !sprite) return false;
    VxRect area = Overlap(TurningArea(rect), page->bounds());
    if (!HasInside(area)) return false;
    m_background = DibCrop(*page, area);
    if (!m_background) return false;
    // The copy starts here on the page, and restoring needs this offset. Straight drawing passes
    // no offset, so it relies on the full copy that init makes.
    m_backgroundPlace = area.topLeft();
    m_page = std::move(page);
    m_sprite = std::move(sprite);
    m_place = rect;
    return true;
}

void DragPreview::rotate(int32_t angle) {
    if (!m_page) return;
    // An empty place restores all that was shown, because turned drawing leaves parts of its
    // square untouched, where the old image would remain.
    restoreAround({0, 0, 0, 0});
    showTurned(*m_sprite, angle);
}

void DragPreview::move(int32_t x, int32_t y, int32_t angle) {
    if (!m_page) return;
    m_place = m_sprite->bounds().offsetBy(x, y);
    if (angle != 0) return rotate(angle);
    restoreAround(m_place);
    showStraight(*m_sprite, x, y);
}

void DragPreview::moveResize(int32_t x, int32_t y, int32_t width, int32_t height, int32_t angle) {
    if (!m_page) return;
    m_place = {x, y, x + width, y + height};
    VxRect visible = Overlap(m_place, m_page->bounds());
    // An unturned image is blended from the saved background, so the part it will cover needs no
    // restoring first.
    restoreAround(angle == 0 ? visible : VxRect(0, 0, 0, 0));
    if (!HasInside(visible)) return;
    // Unturned, only the visible part is scaled, which limits the block to the page's size.
    // Turning needs the whole image, as it goes around the centre of the whole place.
    PixelBlockPtr image = scaledSprite(angle == 0 ? visible : m_place);
    if (!image) return;
    if (angle == 0) {
        showStraight(*image, visible.left, visible.top);
    } else {
        showTurned(*image, angle);
    }
}

void DragPreview::restoreAround(const VxRect& place) {
    for (const VxRect& strip : Outside(m_shown, place)) {
        DibRestoreRects(*m_page, m_backgroundPlace.x, m_backgroundPlace.y, &strip, nullptr, *m_background);
    }
    m_shown = {0, 0, 0, 0};
}

void DragPreview::showTurned(const PixelBlock& image, int32_t angle) {
    VxPoint centre(m_place.left + (m_place.right - m_place.left) / 2,
                   m_place.top + (m_place.bottom - m_place.top) / 2);
    DibDrawRotated(*m_page, centre.x, centre.y, image, angle, true, true);
    m_shown = TurningArea(m_place);
}

void DragPreview::showStraight(const PixelBlock& image, int32_t x, int32_t y) {
    DibHalfBlendOverlay(*m_page, *m_background, x, y, image);
    m_shown = image.bounds().offsetBy(x, y);
}

PixelBlockPtr DragPreview::scaledSprite(const VxRect& window) const {
    PixelBlockPtr scaled = DibCreateEngine(window.right - window.left, window.bottom - window.top);
    if (!scaled) return nullptr;
    VxRect image = m_place;
    // With a place of {-30, 10, 70, 60} and a window of {0, 10, 70, 60}, the block is 70 by 50 and
    // the image is drawn at {-30, 0, 70, 50}, so its left 30 columns are cut off.
    DibDrawScaled(*scaled, image.offsetBy(-window.left, -window.top), scaled->bounds(), *m_sprite);
    return scaled;
}

}  // namespace kx
