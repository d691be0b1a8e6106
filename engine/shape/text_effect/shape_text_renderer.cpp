/*
 * Turns the text of a shape into filled and stroked polygons, and its shadow into shifted or
 * projected copies of them. The setup method has the outline built and warped, then scales it into
 * the box, so the drawing methods work on finished pixel coordinates and need a setup that
 * returned true. Text and shadows alike go through recordPath, which maps each point while
 * recording; a shadow thus needs no outline of its own and leaves the stored one as it is.
 */
#include "engine/shape/text_effect/shape_text_renderer.h"

#include <algorithm>
#include <cmath>

#include "engine/common/scoped_value.h"
#include "engine/paint/raster_painter.h"
#include "engine/paint/tool_selection.h"
#include "engine/shape/geometry/shade.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/shape/geometry/shape_shadow.h"
#include "engine/shape/text_effect/warps.h"

namespace kx {

bool ShapeTextRenderer::setup(const VxRect& box, const ShapeItem& shape, int32_t dpi, int32_t zoom) {
    m_shape = &shape;
    m_box = {std::min(box.left, box.right), std::min(box.top, box.bottom), std::max(box.left, box.right),
             std::max(box.top, box.bottom)};
    // An inch has 1440 twips and the zoom is in percent, hence 1440 * 100: 96 dpi at a zoom of 100
    // gives 1/15 pixel per twip.
    m_pixelsPerTwip = dpi * (zoom / 144000.0);
    m_outline = buildOutline(shape.textEffect);
    // buildOutline drops the contours of a text under 2 units wide or high, so this test also
    // keeps such a size out of the divisions below.
    if (m_outline.contours.empty() || !warpPoints(m_outline, shape.geometry.type())) return false;

    const double scaleX = (1.0 * m_box.right - m_box.left) / m_outline.size.x;
    const double scaleY = (1.0 * m_box.bottom - m_box.top) / m_outline.size.y;
    // In steps that a sum keeps exactly: whether an edge is upright must not depend on where the bitmap
    // begins.
    const auto inSteps = [](double length) { return std::round(length * 0x10000) / 0x10000; };
    // The corner of the box is added after the rounding, so points with equal rounded x stay equal
    // wherever the box lies. A length of 0.1 becomes 6554 / 65536.
    for (auto& contour : m_outline.contours) {
        for (OutlinePoint& point : contour)
            point = {m_box.left + inSteps(point.x * scaleX), m_box.top + inSteps(point.y * scaleY)};
    }
    return true;
}

template <typename Map>
void ShapeTextRenderer::recordPath(RasterPainter& painter, Map map) const {
    painter.beginPath();
    // Relies on at least one point in each contour, which both ways of adding a glyph in
    // text_outline.cpp provide.
    for (const auto& contour : m_outline.contours) {
        const OutlinePoint start = map(contour.front());
        painter.moveTo(start.x, start.y);
        for (const OutlinePoint& point : std::span(contour).subspan(1)) {
            const auto [x, y] = map(point);
            painter.lineTo(x, y);
        }
        painter.closeFigure();
    }
    painter.endPath();
}

// The strokes of a letter overlap, and so may neighbours.
static void FillLetters(RasterPainter& painter) {
    // Under the alternate rule, an area covered by two strokes would count as outside and show as
    // a hole.
    const ScopedValue rule(painter.state.fillRule, FillRule::winding);
    painter.fillPath();
}

void ShapeTextRenderer::draw(RasterPainter& painter) const {
    recordPath(painter, std::identity());
    // The fill comes before the stroke, or it would cover the inner half of the pen line.
    FillLetters(painter);
    painter.strokePath();
    painter.abortPath();
}

// ---- Shadows

template <typename Map>
void ShapeTextRenderer::fillCopy(RasterPainter& painter, uint32_t color, Map map) const {
    recordPath(painter, map);
    RasterBrush brush(color);
    // Declared after the brush, so that the selection ends before the brush is destroyed.
    const BrushSelection selection(painter, brush);
    FillLetters(painter);
    painter.abortPath();
}

void ShapeTextRenderer::fillCopyAt(RasterPainter& painter, uint32_t color, VxPoint twips) const {
    fillCopy(painter, color, [&](OutlinePoint point) {
        return OutlinePoint{point.x + twips.x * m_pixelsPerTwip, point.y + twips.y * m_pixelsPerTwip};
    });
}

// Applies a 2 by 2 matrix about an origin given as a fraction of the box from its middle, so 0 is
// the centre and half of kOne the right or bottom edge. With yToX at half of kOne, a point 40
// pixels above the origin leans 20 pixels to the left.
OutlinePoint ShapeTextRenderer::projectShadow(OutlinePoint point) const {
    constexpr double kOne = 0x10000 * kShadowFactorScale;

    const ShapeShadowFormat& shadow = m_shape->shadow;
    const auto [xToX, xToY, yToX, yToY] = shadow.scale;
    const double originX = m_box.left + (1.0 * m_box.right - m_box.left) * (0.5 + shadow.origin.x / kOne);
    const double originY = m_box.top + (1.0 * m_box.bottom - m_box.top) * (0.5 + shadow.origin.y / kOne);
    const double x = point.x - originX, y = point.y - originY;
    // A scale that the file does not give is 1.
    return {originX + (xToX ? xToX / kOne : 1) * x + yToX / kOne * y + shadow.offset.x * m_pixelsPerTwip,
            originY + xToY / kOne * x + (yToY ? yToY / kOne : 1) * y + shadow.offset.y * m_pixelsPerTwip};
}

void ShapeTextRenderer::drawShadow(RasterPainter& painter) const {
    constexpr int kEmbossPercent = 40;

    const ShapeShadowFormat& shadow = m_shape->shadow;
    const VxPoint offset = shadow.offsetInTwips();
    switch (shadow.type) {
        case ShapeShadowFormat::Type::none:
            return;
        case ShapeShadowFormat::Type::distorted:
            return fillCopy(painter, shadow.color,
                            [this](OutlinePoint point) { return projectShadow(point); });
        // Two copies lie on opposite sides of the text. The dark one is drawn last and wins where
        // they overlap, and its colour comes from the fill, not from the shadow.
        case ShapeShadowFormat::Type::embossed: {
            const uint32_t dark = ScaleChannels(m_shape->fill.color, kEmbossPercent);
            fillCopyAt(painter, ShadowHighlight(dark), offset);
            return fillCopyAt(painter, dark, {-offset.x, -offset.y});
        }
        case ShapeShadowFormat::Type::twice:
            // The second copy goes down first, so that the main shadow below lies over it.
            fillCopyAt(painter, ShadowHighlight(shadow.color), shadow.offset2);
            [[fallthrough]];
        default:
            // With the default scale a plain shift is enough; other scales need the full
            // projection.
            if (ScaleOf(shadow) == ShadowScale()) return fillCopyAt(painter, shadow.color, offset);
            return fillCopy(painter, shadow.color,
                            [this](OutlinePoint point) { return projectShadow(point); });
    }
}

}  // namespace kx
