/*
 * Translates the stored attributes of a fill into a ShapeFill, paints figures with it, and
 * converts patterns of 8 x 8 bits from and to DIBs. The setters keep the kind of fill in step with
 * its colour and pattern number. The painting functions share one path: a FillTool gets its brush
 * from toShapeFill, puts it and the opacity into the painter, and takes them out again when the
 * function returns.
 */
#include "engine/xwp/drawing/fill.h"

#include <algorithm>
#include <cstring>

#include "engine/common/scoped_value.h"
#include "engine/paint/gradient_rings.h"
#include "engine/paint/raster_painter.h"
#include "engine/paint/tool_selection.h"
#include "engine/shape/geometry/fill_patterns.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/xwp/drawing/picture_data.h"
#include "engine/xwp/drawing/stroke.h"

namespace kx {

namespace {

constexpr size_t kPatternRowsAt = 48;  // in a DIB: after its header and two colours

uint32_t ResolvePalette(uint32_t color) {
    constexpr uint32_t kPaletteEntry = 0x10000000;
    static constexpr uint32_t kPalette[16] = {0x000000, 0x800000, 0x008000, 0x808000, 0x000080, 0x800080,
                                              0x008080, 0xC0C0C0, 0x808080, 0xFF0000, 0x00FF00, 0xFFFF00,
                                              0x0000FF, 0xFF00FF, 0x00FFFF, 0xFFFFFF};
    // The flag marks the low byte as an index: 0x10000009 gives 0xFF0000, which is blue, as red is
    // in the lowest byte. An index above 15 gives black.
    if (color == kNoColor || !(color & kPaletteEntry)) return color;
    return (color & 0xFF) < std::size(kPalette) ? kPalette[color & 0xFF] : 0;
}

struct Shading {
    GradientType type;
    uint8_t variant;
    bool swapsColors = false;
};

using enum GradientType;
// The gradient style is the index, so the order must stay. Styles 20 to 23 are the corner styles
// 16 to 19 with the two colours exchanged.
constexpr Shading GradientShadingTable[] = {
    {across, 1},       {across, 2},       {down, 1},         {down, 2},         {across, 3},
    {across, 4},       {down, 3},         {down, 4},         {diagonalDown, 1}, {diagonalDown, 2},
    {diagonalUp, 2},   {diagonalUp, 1},   {diagonalDown, 3}, {diagonalDown, 4}, {diagonalUp, 3},
    {diagonalUp, 4},   {corner, 1},       {corner, 2},       {corner, 3},       {corner, 4},
    {corner, 1, true}, {corner, 2, true}, {corner, 3, true}, {corner, 4, true}, {centre, 2},
    {centre, 1},
};

// Selects the fill's brush and opacity into the painter while it lives.
class FillTool {
public:
    FillTool(const CFillAttr& attr, RasterPainter& painter)
        : m_opacity(painter.state.opacity, attr.opacity),
          m_brush(attr.toShapeFill().plainBrush()),
          m_selection(painter, m_brush) {}

private:
    ScopedValue<uint8_t> m_opacity;
    // The brush must be declared before the selection that uses it: it is then built first, and
    // destroyed after the selection has ended.
    RasterBrush m_brush;
    BrushSelection m_selection;
};

}  // namespace

// ---- The record

void CFillAttr::setColor(uint32_t newColor) {
    // A pattern or gradient keeps its kind when it gets a new colour; a fill without a kind
    // becomes solid. The stops must go, since they would still hold the old colours.
    color = ResolvePalette(newColor);
    stops.clear();
    if (color == kNoColor) {
        kind = FillKind::none;
    } else if (kind == FillKind::none) {
        kind = FillKind::solid;
    }
}

void CFillAttr::setBackColor(uint32_t newColor) {
    // The kind stays as it is, for visibility depends on the first colour.
    backColor = ResolvePalette(newColor);
    stops.clear();
}

void CFillAttr::setPattern(int32_t number) {
    // The number is stored unchecked; toShapeFill tests its range. With -1 a pattern becomes
    // solid, while a gradient or picture stays what it is.
    pattern = number;
    if (number != -1) {
        kind = FillKind::pattern;
    } else if (kind == FillKind::pattern) {
        kind = FillKind::solid;
    }
}

ShapeFill CFillAttr::toShapeFill() const {
    if (!isVisible() || kind == FillKind::picture) return {};
    ShapeFill fill{.type = ShapeFill::Type::solid,
                   .color = color,
                   .backColor = backColor,
                   .opacity = opacity,
                   .turns = turns};
    if (kind == FillKind::pattern) {
        // Pattern numbers count from 1. One out of range gives an empty fill, not a solid one.
        if (pattern < 1 || pattern > kFillPatternCount) return {};
        fill.type = ShapeFill::Type::pattern;
        fill.pattern = pattern;
    } else if (const auto rings = RingVariantOfStyle(gradientStyle); kind == FillKind::gradient && rings) {
        fill.type = ShapeFill::Type::gradient;
        fill.gradientType = static_cast<uint8_t>(GradientType::focus);
        fill.gradientVariant = *rings;
        fill.stops = stops;
    } else if (kind == FillKind::gradient && gradientStyle >= 0 &&
               gradientStyle < std::ssize(GradientShadingTable)) {
        // The ring styles were looked up first, so this table serves the styles that they do not
        // claim.
        const Shading& shading = GradientShadingTable[gradientStyle];
        fill.type = ShapeFill::Type::gradient;
        fill.gradientType = static_cast<uint8_t>(shading.type);
        fill.gradientVariant = shading.variant;
        if (shading.swapsColors) std::swap(fill.color, fill.backColor);
        fill.stops = stops;
    }
    // A gradient whose style is in neither place still has the solid type from above and is
    // painted in its first colour.
    return fill;
}

// ---- Patterns as stored in files

std::optional<PatternBits> CFillAttr::readPatternBits(std::span<const uint8_t> dib, PatternRows rows) {
    PatternBits bits;
    const bool isPacked = rows == PatternRows::packed;
    // Packed rows need 48 + 8 = 56 bytes. Padded ones need 48 + 29 = 77, because the three filler
    // bytes after the last row may be absent. Row 0 is then byte 55 if packed, but byte 48 if
    // padded.
    if (dib.size() < kPatternRowsAt + (isPacked ? bits.size() : 4 * bits.size() - 3)) return {};
    for (size_t row = 0; row < bits.size(); ++row)
        bits[row] = dib[kPatternRowsAt + (isPacked ? bits.size() - 1 - row : 4 * row)];
    return bits;
}

int32_t CFillAttr::findPatternInPicture(std::span<const uint8_t> dib, PatternRows rows) {
    const std::optional<PatternBits> bits = readPatternBits(dib, rows);
    for (int32_t index = 0; index < kLastDrawnPattern; ++index) {
        // FillPattern counts from 1 and the result from 0, so a match with pattern 5 returns 4.
        // Missing bits equal no pattern, which leads to -1.
        if (FillPattern(index + 1) == bits) return index;
    }
    return -1;
}

std::unique_ptr<CPictureData> CFillAttr::makePatternPicture(int32_t index) {
    // A BITMAPINFOHEADER of 8 x 8 pixels at one bit each, then white and black.
    std::array<uint8_t, kPatternRowsAt + 32> dib{40, 0, 0, 0, 8, 0, 0, 0, 8, 0, 0, 0, 1, 0, 1, 0};
    // Bytes 40 to 42 make the first colour white; the second stays zero, which is black.
    dib[40] = dib[41] = dib[42] = 0xFF;
    const PatternBits& bits = FillPattern(index + 1);
    // Rows of a DIB are filled up to four bytes, so they start at 48, 52 and so on up to 76.
    // readPatternBits reads them back as padded rows.
    for (size_t row = 0; row < bits.size(); ++row) dib[kPatternRowsAt + 4 * row] = bits[row];

    HeapBlock bytes = HeapBlock::uninitialised(dib.size());
    std::memcpy(bytes.data(), dib.data(), dib.size());
    return std::make_unique<CPictureData>(SharedBytes(std::move(bytes)), kFormatDib);
}

// ---- Painting

int32_t GetCornerRadius(const VxRect& rect, int32_t cornerPercent) {
    const int32_t shorter = std::min(WrapSub(rect.right, rect.left), WrapSub(rect.bottom, rect.top));
    // Two corners share a side, hence 200: at 100 percent the radius is half the shorter side, and
    // a rectangle of 80 x 40 at 50 percent gets 40 * 50 / 200 = 10. Reversed rectangles get 0.
    return MulDivRound(std::max(shorter, 0), std::clamp(cornerPercent, 0, 100), 200);
}

void FillRectShaded(const CFillAttr& fill, RasterPainter& painter, const VxRect& rect) {
    const FillTool tool(fill, painter);
    painter.fillRect(rect.left, rect.top, rect.right, rect.bottom);
}

void FillRoundRect(const CFillAttr& fill, RasterPainter& painter, const VxRect& rect, int32_t cornerPercent) {
    const FillTool tool(fill, painter);
    // The painter is given the full width and height of the corner ellipse, twice the radius.
    const int32_t corner = 2 * GetCornerRadius(rect, cornerPercent);
    painter.fillRoundRect(rect.left, rect.top, rect.right, rect.bottom, corner, corner);
}

void FillEllipse(const CFillAttr& fill, RasterPainter& painter, const VxRect& rect) {
    const FillTool tool(fill, painter);
    painter.fillEllipse(rect.left, rect.top, rect.right, rect.bottom);
}

void FillPie(const CFillAttr& fill, RasterPainter& painter, const VxRect& rect, double start, double end) {
    const FillTool tool(fill, painter);
    painter.fillPie(rect.left, rect.top, rect.right, rect.bottom, static_cast<float>(start),
                    static_cast<float>(end));
}

void FillArcSegment(const CFillAttr& fill, RasterPainter& painter, const VxRect& rect, int32_t quadrant) {
    const FillTool tool(fill, painter);
    // The angles refer to the whole ellipse, so the box of the quarter is first extended to it.
    // Quadrant 2 runs from 180 to 270 degrees.
    const VxRect whole = CStrokeAttr::quadrantRect(rect, quadrant);
    const auto start = static_cast<float>(90 * quadrant);
    painter.fillChord(whole.left, whole.top, whole.right, whole.bottom, start, start + 90);
}

void FillPolygon(const CFillAttr& fill, RasterPainter& painter, std::span<const VxPoint> points) {
    const FillTool tool(fill, painter);
    painter.fillPolygon(points);
}

void FillPolyBezier(const CFillAttr& fill, RasterPainter& painter, std::span<const VxPoint> points) {
    // Without this, the unsigned size minus 1 below would wrap around.
    if (points.empty()) return;
    const FillTool tool(fill, painter);
    // A chain of curves has one starting point and three more per curve. Surplus points at the end
    // are dropped: of 9 points, 7 are used.
    painter.fillPolyBezier(points.first((points.size() - 1) / 3 * 3 + 1));
}

}  // namespace kx
