/*
 * Turns colours, packed bits, pictures and dash styles into the state that a painter reads later;
 * nothing is drawn here. Pens and brushes share one routine that unpacks two-coloured patterns
 * into RGB 565 pictures. Every change of a brush's fill goes through reset(), which drops the
 * former gradient and picture, so that data of two kinds never mix. Arguments that a setter may
 * refuse without a change are therefore tested before the reset.
 */
#include "engine/paint/brush_pen.h"

#include <utility>

#include "engine/image/bitmap/rgb.h"

namespace kx {

namespace {

// Null when bits or memory are missing.
PixelBlockPtr MakePattern(std::span<const uint8_t> bits, uint32_t color1, uint32_t color0, int32_t width,
                          int32_t height) {
    if (width < 1 || height < 1) return nullptr;
    // The byte with the last bit of an unfinished row also begins the next one.
    size_t rowBytes = size_t(width) / 8;
    // The last row needs all its bytes, rounded up, the others only their whole ones. A pattern of
    // 12 x 3 has rows starting at bytes 0, 1 and 2 and needs 2 * 1 + 2 = 4 bytes.
    if (bits.size() < (size_t(height) - 1) * rowBytes + (size_t(width) + 7) / 8) return nullptr;

    PixelBlockPtr picture = DibCreateEngine(width, height);
    if (!picture) return nullptr;
    // Indexed by the bit itself, so the colour for clear bits comes first.
    const uint16_t pixels[] = {ColorToRgb565(color0), ColorToRgb565(color1)};
    for (int32_t y = 0; y < height; ++y) {
        const uint8_t* row = bits.data() + size_t(y) * rowBytes;
        uint16_t* target = picture->row16(height - 1 - y);
        // The highest bit is the leftmost pixel: x = 10 reads byte 1, shifted right by 5.
        for (int32_t x = 0; x < width; ++x) target[x] = pixels[row[x / 8] >> (7 - x % 8) & 1];
    }
    return picture;
}

}  // namespace

bool RasterPen::setBitPattern(int32_t penWidth, std::span<const uint8_t> bits, uint32_t color1,
                              uint32_t color0, int32_t patternWidth, int32_t patternHeight) {
    if (bits.empty() || patternWidth < 2 || patternHeight < 2) return false;
    PixelBlockPtr pattern;
    if (color1 != color0) {
        pattern = MakePattern(bits, color1, color0, patternWidth, patternHeight);
        if (!pattern) return false;
    }
    // The pattern is made before this call, so a failure leaves the pen as it was, and stored
    // after it, because setAll() releases the pattern.
    setAll(kPenSolid, penWidth, color1);
    m_pattern = std::move(pattern);
    return true;
}

std::vector<double> RasterPen::makeDashArray() const {
    // All lengths grow with the pen: a dash-dot line of width 3 gives 12, 6, 3, 6.
    double u = effectiveWidth;
    switch (style) {
        case kPenDot:
        case kPenDot + 1:
            return {u, u};
        case kPenDash:
            return {4 * u, 2 * u};
        case kPenDashDot:
            return {4 * u, 2 * u, u, 2 * u};
        case kPenLongDash:
            return {8 * u, 2 * u};
        case kPenLongDashDot:
            return {8 * u, 2 * u, u, 2 * u};
        case kPenLongDashDotDot:
        case kPenLongDashDotDot + 1:
            return {8 * u, 2 * u, u, 2 * u, u, 2 * u};
        default:
            return {};
    }
}

// The plain colour and the rotation flag survive.
void RasterBrush::reset(BrushKind kind) {
    m_kind = kind;
    m_gradient = {};
    m_picture = {};
}

void RasterBrush::setColor(uint32_t color) {
    reset(BrushKind::solid);
    m_color = RgbOf(color);
}

void RasterBrush::setGradient(GradientType type, uint8_t variant, uint32_t color1, uint32_t color2,
                              std::optional<GradientSpan> span) {
    if (color1 == color2) return setColor(color1);
    reset(BrushKind::gradient);
    m_gradient = {type, variant, color1, color2, span, {}};
}

void RasterBrush::setGradient(GradientType type, uint8_t variant, ColorStops stops) {
    if (stops.empty()) return setNone();
    reset(BrushKind::gradient);
    // The elements of a braced list are evaluated from left to right, so both colours are read
    // before the stops are moved away. getMidColor() needs them.
    m_gradient = {type, variant, stops.front().color, stops.back().color, {}, std::move(stops)};
}

uint32_t RasterBrush::getMidColor() const {
    auto middle = [this](int shift) {
        // Each channel is averaged apart and rounded down, so no carry reaches its neighbour: 0xFF
        // and 0x00 give 0x7F.
        return ((m_gradient.color1 >> shift & 0xFF) + (m_gradient.color2 >> shift & 0xFF)) / 2 << shift;
    };
    return middle(0) | middle(8) | middle(16);
}

bool RasterBrush::setBitPattern(std::span<const uint8_t> bits, uint32_t color1, uint32_t color0,
                                int32_t width, int32_t height) {
    if (color1 == color0) return setColor(color1), true;
    PixelBlockPtr pattern = MakePattern(bits, color1, color0, width, height);
    // Without a pattern the brush becomes solid in the plain colour it had before.
    reset(pattern ? BrushKind::bitPattern : BrushKind::solid);
    m_picture.pixels = std::move(pattern);
    return m_picture.pixels != nullptr;
}

bool RasterBrush::setPatternBitmap(PixelBlockPtr pixels, int32_t transparentColor, int32_t scalePercent,
                                   PixelBlockPtr opacity) {
    if (!pixels) return false;
    reset(BrushKind::picture);
    m_picture = {std::move(pixels), std::move(opacity), transparentColor, scalePercent};
    return true;
}

bool RasterBrush::setImageBrush(PixelBlockPtr pixels, PixelBlockPtr opacity, bool cover,
                                int32_t transparentColor, uint32_t rasterOperation) {
    if (!pixels) return false;
    reset(BrushKind::image);
    // The 100 only fills the place of the tile scale; an image takes its scale from the box.
    m_picture = {std::move(pixels), std::move(opacity), transparentColor, 100, cover, rasterOperation};
    return true;
}

}  // namespace kx
