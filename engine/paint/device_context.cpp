/*
 * Limits drawing to the 16-bit surface and writes glyphs, single pixels and plain rectangles into
 * it. Rectangles are clamped to the surface when they are set: zeros stand for no limit, and
 * kNoPixels for a limit that lets nothing through. The glyph functions all end in drawGlyphOpaque,
 * which cuts the glyph to the bitmap and the given rectangle, and weights its coverage with the
 * mask of the clip region. GlyphColor then writes the pixel; setPixel ends in the same step, with
 * the opacity as coverage.
 */
#include "engine/paint/device_context.h"

#include <algorithm>
#include <utility>

#include "engine/common/task/work_budget.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/pixel_blend.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/font/glyph_record.h"
#include "engine/image/font/text_measure.h"
#include "engine/paint/brush_pen.h"
#include "engine/paint/clip_region.h"

namespace kx {

namespace {

// Set, and without any pixel.
constexpr VxRect kNoPixels(1, 1, -1, -1);

// A colour as text is drawn in it.
struct GlyphColor {
    uint16_t pixel;
    uint32_t word;  // 0x00BBGGRR

    explicit GlyphColor(uint32_t color) : pixel(ColorToRgb565(color)), word(color) {
        if (color & kRawPixel) {
            // Widens the three fields to bytes and leaves their low bits zero: raw white, 0xFFFF,
            // becomes 0x00F8FCF8. Only blending uses this word.
            word = (pixel >> 8 & 0xF8) | (pixel >> 3 & 0xFC) << 8 |
                   static_cast<uint32_t>(pixel << 3 & 0xF8) << 16;
        }
    }

    void draw(uint16_t& target, uint8_t coverage, DrawMode mode) const {
        if (coverage == 255) {
            // The mode matters at full coverage only; partial coverage is blended whatever the
            // mode.
            target = mode == DrawMode::exclusiveOr ? target ^ pixel : pixel;
        } else if (coverage != 0) {
            target = BlendPixelAlpha565(target, word, coverage);
        }
    }
};

void FillCell(PixelBlock& surface, const VxRect& cell, uint16_t pixel) {
    // A cell that is clipped away may have reversed edges, and std::fill would then run past the
    // row.
    if (cell.left >= cell.right) return;
    for (int32_t row = cell.top; row < cell.bottom; ++row)
        std::fill(surface.row16(row) + cell.left, surface.row16(row) + cell.right, pixel);
}

}  // namespace

DrawMode DeviceContext::setDrawMode(DrawMode mode) { return std::exchange(m_drawMode, mode); }

// ---- Rectangles that limit the drawing

VxRect DeviceContext::clampRect(const VxRect& rect) const {
    if (!m_surface || rect.isDegenerate()) return {0, 0, 0, 0};
    VxRect clamped = Overlap(rect, {0, 0, width(), height()});
    // A rectangle beside the bitmap must remain a limit. Zeros would read as unset, and drawing
    // would be let through everywhere.
    return HasInside(clamped) ? clamped : kNoPixels;
}

void DeviceContext::setClipRect(const VxRect& rect) { m_clipRect = m_shapeClip = clampRect(rect); }

void DeviceContext::intersectClipRect(int32_t left, int32_t top, int32_t right, int32_t bottom) {
    VxRect rect(left, top, right, bottom);
    if (rect.isDegenerate()) return clearClipRect();
    // The limit can only shrink here: a clip of 10, 10, 60, 40 and a new rectangle of 40, 0, 100,
    // 50 give 40, 10, 60, 40.
    if (isSet(m_clipRect)) rect = Overlap(rect, m_clipRect);
    if (rect.left <= 0 && rect.top <= 0 && rect.right >= width() && rect.bottom >= height())
        return clearClipRect();
    setClipRect(rect.isDegenerate() ? kNoPixels : rect);
}

void DeviceContext::setFirstPaintRect(const VxRect& rect) {
    m_firstPaintRect = clampRect(rect);
    trimPaintRects();
}

// Trimming shortens the first rectangle in place, and its lost rows are not kept. After the second
// one has moved, the first must be set again to regain them.
void DeviceContext::setSecondPaintRect(const VxRect& rect) {
    m_secondPaintRect = clampRect(rect);
    trimPaintRects();
}

void DeviceContext::clearPaintRects() { m_firstPaintRect = m_secondPaintRect = {0, 0, 0, 0}; }

// Otherwise what is blended would be blended twice where the two overlap.
void DeviceContext::trimPaintRects() {
    VxRect& first = m_firstPaintRect;
    const VxRect& second = m_secondPaintRect;
    if (!isSet(first) || !isSet(second)) return;
    if (second.left >= first.right || first.left >= second.right) return;
    // With the first on rows 20 to 100 and the second on rows 0 to 40, the first now starts at 40.
    // If the first has rows 0 to 100 and the second 60 to 120, the other branch ends the first at
    // 60.
    if (second.bottom < first.bottom && first.top < second.bottom) {
        first.top = second.bottom;
    } else if (first.top < second.top && second.top < first.bottom) {
        first.bottom = second.top;
    }
}

bool DeviceContext::ptVisible(int32_t x, int32_t y) const {
    return !m_clipRegion || m_clipRegion->isVisible(x, y);
}

// ---- Pixels

void DeviceContext::setPixel(int32_t x, int32_t y, uint32_t color) {
    // This also returns without a bitmap, because width() and height() are 0 then; m_surface is
    // used unchecked below.
    if (x < 0 || y < 0 || x >= width() || y >= height()) return;
    const VxRect& clip = m_clipRect;
    if (isSet(clip) && (x < clip.left || x >= clip.right || y < clip.top || y >= clip.bottom)) return;
    if (!ptVisible(x, y)) return;
    // The opacity takes the place of a glyph's coverage: 255 writes the plain colour or combines
    // it, 0 changes nothing, and values between are blended.
    GlyphColor(color).draw(m_surface->row16(y)[x], state.opacity, m_drawMode);
}

void DeviceContext::fillRectRGB(int32_t left, int32_t top, int32_t right, int32_t bottom, uint8_t red,
                                uint8_t green, uint8_t blue) {
    SortCorners(left, top, right, bottom);
    left = std::max(left, 0);
    // The last pixel is the limit, because the corners are included. Without a bitmap it is -1, so
    // the function returns before m_surface is used.
    right = std::min(right, width() - 1);
    if (left > right) return;
    top = std::max(top, 0);
    bottom = std::min(bottom, height() - 1);
    if (top > bottom) return;
    constexpr int64_t kPixelsPerOperation = 64;
    // Paid before the work is done, and in 64 bits so that the product can't overflow. Corners 639
    // and 479 pixels apart cost 1 + 306081 / 64 = 4783.
    WorkBudget::spend(1 + (int64_t{right} - left) * (bottom - top) / kPixelsPerOperation);
    uint16_t pixel = RgbToRgb565(red, green, blue);
    for (int32_t y = top; y <= bottom; ++y) {
        uint16_t* row = m_surface->row16(y);
        if (m_drawMode == DrawMode::exclusiveOr) {
            // Filling again with the same colour restores the old pixels.
            for (int32_t x = left; x <= right; ++x) row[x] ^= pixel;
        } else {
            std::fill(row + left, row + right + 1, pixel);
        }
    }
}

bool DeviceContext::stretchBitmap(int32_t x, int32_t y, int32_t width, int32_t height,
                                  const EngineBitmap& source, int32_t srcX, int32_t srcY, int32_t srcWidth,
                                  int32_t srcHeight) {
    return m_bitmap && m_bitmap->stretchFrom(x, y, width, height, source, srcX, srcY, srcWidth, srcHeight);
}

// ---- Text

void DeviceContext::textOut(const RefString& text, int32_t x, int32_t y, std::span<const uint16_t> advances) {
    if (m_font && !text.isEmpty()) m_font->drawString(*this, x, y, text.view(), advances);
}

void DeviceContext::drawGlyph(const VxRect* clip, int32_t x, int32_t y, const GlyphRecord& glyph,
                              uint32_t color) {
    // Without a background the cell isn't used, so its size can be 0.
    drawGlyphOpaque(clip, x, y, glyph, color, kNoColor, 0, 0);
}

void DeviceContext::drawGlyphOpaque(const VxRect* clip, int32_t x, int32_t y, const GlyphRecord& glyph,
                                    uint32_t color, uint32_t background, int32_t advance,
                                    int32_t cellHeight) {
    constexpr int32_t kFar = 1 << 24;  // nothing shows there, and sums can't overflow
    x = std::clamp(x, -kFar, kFar);
    y = std::clamp(y, -kFar, kFar);
    VxRect limits(0, 0, width(), height());
    if (clip) limits = Overlap(limits, *clip);

    if (background != kNoColor) {
        // The cell is one column wider than the advance: at x = 10 with an advance of 8 it covers
        // columns 10 to 18. It also limits the glyph itself, so parts that overhang the cell are
        // cut off, unlike with kNoColor.
        limits = Overlap(limits, {x, y, x + advance + 1, y + cellHeight});
        FillCell(*m_surface, limits, ColorToRgb565(background));
    }

    const GlyphColor paint(color);
    const uint32_t* const ownColors = glyph.colors.get();
    // The mask is indexed with the width of the surface, so a region of another size can't be
    // used. The glyph is then drawn unmasked, as it is when buildMask returns null.
    const bool hasRegion =
        m_clipRegion && m_clipRegion->width() == width() && m_clipRegion->height() == height();
    const uint8_t* const mask = hasRegion ? m_clipRegion->buildMask() : nullptr;
    int32_t left = x + glyph.left, top = y + glyph.top;
    VxRect area = Overlap(limits, {left, top, left + glyph.width, top + glyph.rows});
    constexpr int64_t kOperations = 4, kPixelsPerOperation = 16;
    // A glyph area of 12 by 16 pixels costs 4 + 192 / 16 = 16. An area without inside counts as 0,
    // since two negative sides would give a positive product.
    WorkBudget::spend(kOperations +
                      (HasInside(area) ? int64_t{area.width()} * area.height() : 0) / kPixelsPerOperation);
    for (int32_t row = area.top; row < area.bottom; ++row) {
        // Counts from the top of the glyph, not of the clipped area, so rows above the clip are
        // skipped in the coverage too.
        const size_t first = size_t(row - top) * size_t(glyph.width);
        std::span<const uint8_t> coverage = glyph.pixels().subspan(first);
        uint16_t* pixels = m_surface->row16(row);
        const uint8_t* const visible = mask ? mask + size_t(row) * size_t(width()) : nullptr;
        for (int32_t column = area.left; column < area.right; ++column) {
            const size_t i = size_t(column - left);
            // A glyph with its own colours has one for each pixel, at the same index as the
            // coverage, and they replace the colour passed in.
            const GlyphColor& own = ownColors ? GlyphColor(ownColors[first + i]) : paint;
            // Adding 255 keeps both ends exact: 255 and 255 give 65280 >> 8 = 255, which draw
            // needs to copy instead of blend. A mask of 255 leaves any coverage as it is, and 128
            // with 128 gives 64.
            const int covered = visible ? (coverage[i] * visible[column] + 255) >> 8 : coverage[i];
            own.draw(pixels[column], static_cast<uint8_t>(covered), m_drawMode);
        }
    }
}

void DeviceContext::drawGlyphClipped(int32_t x, int32_t y, const GlyphRecord& glyph, uint32_t color) {
    drawGlyphOpaqueClipped(x, y, glyph, color, kNoColor, 0, 0);
}

void DeviceContext::drawGlyphOpaqueClipped(int32_t x, int32_t y, const GlyphRecord& glyph, uint32_t color,
                                           uint32_t background, int32_t advance, int32_t cellHeight) {
    auto draw = [&](const VxRect* clip) {
        drawGlyphOpaque(clip, x, y, glyph, color, background, advance, cellHeight);
    };
    // The glyph is drawn once for each paint rectangle that is set. This relies on trimPaintRects,
    // as antialiased edges would get darker or denser if blended twice. The clip rectangle counts
    // only when neither is set.
    if (isSet(m_secondPaintRect)) draw(&m_secondPaintRect);
    if (isSet(m_firstPaintRect)) draw(&m_firstPaintRect);
    if (!isSet(m_secondPaintRect) && !isSet(m_firstPaintRect))
        draw(isSet(m_clipRect) ? &m_clipRect : nullptr);
}

uint32_t DeviceContext::setPenColor(uint32_t color) { return m_pen ? m_pen->setColor(color) : kNoColor; }

uint32_t DeviceContext::setPenColorRGB(uint8_t red, uint8_t green, uint8_t blue) {
    return m_pen ? m_pen->setColorRGB(red, green, blue) : kNoColor;
}

}  // namespace kx
