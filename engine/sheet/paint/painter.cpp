/*
 * Draws areas, lines and splines on a canvas with the painter's current attributes, colours and
 * scale. An operation builds a PenAndBrush, which keeps the tools selected until the scope ends,
 * then adds the origin to its coordinates and calls the canvas. The pending values are meant for
 * one drawing: making the brush from the attributes takes the span, and building the PenAndBrush
 * clears the shade. The last decoded picture is kept across drawings.
 */
#include "engine/sheet/paint/painter.h"

#include <cmath>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/image/codec/image_load.h"
#include "engine/paint/raster_painter.h"
#include "engine/shape/geometry/fill_patterns.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/paint/brushes.h"

namespace kx::sheet {

Painter::Painter(RasterPainter& target, const xlsWorkbook& book, int32_t dpi, int32_t zoom)
    : canvas(target), workbook(book), m_dpi(std::max(dpi, 1)), m_zoom(std::max(zoom, 1)) {
    resetAttributes();
    setFont(workbook.fonts[0]);
}

// Defined here because the unique_ptr needs the complete EngineBitmap, which the header only
// declares.
Painter::~Painter() = default;

// ---- Pen and brush

void Painter::resetAttributes() {
    lineAttr = {};
    lineAttr.setAuto(true);
    fillAttr = {};
}

uint32_t Painter::colorRef(ColorValue color) const { return RgbOf(workbook.palette.colorRef(color)); }

// Lines get thinner with the zoom, but no thicker than at 100 percent.
RasterPen Painter::makePen(int32_t shade) const {
    constexpr int32_t kGreyPatterns[] = {8, 6, 7};  // entries, from kDarkGrey on
    constexpr uint32_t kWhite = 0xFFFFFF;

    // Zero has to be tested, as darkenColor would return black for it.
    const uint32_t color =
        shade == 0 ? colorRef(lineAttr.color) : darkenColor(colorRef(lineAttr.color), shade);
    const int32_t width = TwipsToPixels(lineAttr.width, m_dpi, std::min(m_zoom, 100));
    RasterPen pen(lineAttr.style, width, color);
    // Unsigned subtraction: styles below kDarkGrey wrap and fail the test, while kMediumGrey, 11,
    // gives index 1, entry 6 and pattern 7.
    if (const auto grey = static_cast<size_t>(lineAttr.style) - xlsLineAttr::kDarkGrey;
        grey < std::size(kGreyPatterns)) {
        pen.setBitPattern(width, FillPattern(kGreyPatterns[grey] + 1), color, kWhite);
    }
    pen.join = lineAttr.strokeStyle;
    return pen;
}

const EngineBitmap* Painter::fillPicture() {
    // The index is remembered before loading, so a picture that is missing or cannot be decoded
    // gives null without another attempt until the index changes.
    if (std::exchange(m_pictureIndex, fillAttr.pictureIndex) == fillAttr.pictureIndex) return m_picture.get();
    m_picture.reset();
    xlsBlip* blip = workbook.getBlip(fillAttr.pictureIndex);
    const SharedBytes file = blip ? blip->loadData() : SharedBytes();
    auto picture = std::make_unique<EngineBitmap>();
    if (file && picture->decodeMemory(file.span(), {})) m_picture = std::move(picture);
    return m_picture.get();
}

RasterBrush Painter::makeBrush() {
    // Only reads pendingShade, because the pen made afterwards needs it too; PenAndBrush clears
    // it.
    RasterBrush brush = FillBrush(fillAttr, workbook.palette, pendingShade == 0 ? 100 : pendingShade);
    brush.gradient().span = std::exchange(pendingSpan, {});
    const EngineBitmap* picture = fillAttr.isPicture() ? fillPicture() : nullptr;
    if (!picture) return brush;
    if (fillAttr.kind == xlsFillAttr::kTiledPicture) {
        brush.setPatternBitmap(picture->pixels(), -1, m_zoom, picture->mask());
    } else {
        brush.setImageBrush(picture->pixels(), picture->mask());
    }
    return brush;
}

// The brush is made as an argument, before the other constructor resets pendingShade, so both
// tools are darkened alike.
Painter::PenAndBrush::PenAndBrush(Painter& painter) : PenAndBrush(painter, painter.makeBrush()) {}

// The tools are built before the selections that use them and destroyed after them, so the order
// of the members in the class matters.
Painter::PenAndBrush::PenAndBrush(Painter& painter, RasterBrush ownBrush)
    : pen(painter.makePen(std::exchange(painter.pendingShade, 0))),
      brush(std::move(ownBrush)),
      m_penSelection(painter.canvas, pen),
      m_brushSelection(painter.canvas, brush) {}

// ---- Scale and place

void Painter::setZoom(int32_t zoom) {
    m_zoom = std::max(zoom, 1);
    realizeFont();
}

int32_t Painter::twipToPixel(int32_t twips) const { return TwipsToPixels(twips, m_dpi, m_zoom); }
int32_t Painter::pixelToTwip(int32_t pixels) const { return PixelsToTwips(pixels, m_dpi, m_zoom); }

void Painter::offsetWindow(int32_t dx, int32_t dy) {
    // The current point moves the opposite way to keep its place on the canvas: with origin 0 and
    // point 10, an offset of 5 gives -5 and 15, still pixel 10.
    origin -= {dx, dy};
    m_currentPoint += {dx, dy};
}

VxRect Painter::toCanvas(const SheetRect& rect) const {
    return SheetRect{rect.x + origin.x, rect.y + origin.y, rect.width, rect.height}.corners();
}

std::vector<VxPoint> Painter::toCanvas(Points points) const {
    std::vector<VxPoint> moved(points.begin(), points.end());
    for (VxPoint& point : moved) point += origin;
    return moved;
}

VxRect Painter::getCanvasClip() const {
    const VxRect& clip = canvas.getClipRect();
    // A clip without area counts as no clip, so the whole canvas is returned.
    return SheetRect::fromCorners(clip).hasArea() ? clip : VxRect(0, 0, canvas.width(), canvas.height());
}

Painter::Clip::Clip(Painter& painter, const VxRect& rect)
    : m_canvas(painter.canvas), m_before(m_canvas.getClipRect()) {
    SheetRect left = SheetRect::fromCorners(painter.getCanvasClip());
    m_isEmpty = !left.intersectWith(SheetRect::fromCorners(rect));
    // When nothing is left, the canvas keeps its former clip and would still draw there, so
    // callers have to test isEmpty().
    if (!m_isEmpty) m_canvas.setClipRect(left.corners());
}

// Nested clips have to end in reverse order, as each puts back what it found.
Painter::Clip::~Clip() { m_canvas.setClipRect(m_before); }

// ---- Areas

void Painter::drawRect(const SheetRect& rect) {
    // Made even when neither part is visible, so that a pending shade or span does not reach the
    // next drawing.
    const PenAndBrush tools(*this);
    const auto [left, top, right, bottom] = toCanvas(rect);
    if (fillAttr.isVisible()) canvas.fillRect(left, top, right, bottom);
    if (lineAttr.isVisible()) canvas.frameRect(left, top, right, bottom);
}

void Painter::frameRect(const SheetRect& rect) {
    // The empty brush bypasses makeBrush: pendingSpan waits for the next fill, while pendingShade
    // is used up.
    const PenAndBrush tools(*this, {});
    const auto [left, top, right, bottom] = toCanvas(rect);
    canvas.frameRect(left, top, right, bottom);
}

void Painter::fillRect(const SheetRect& rect) { fillWith(rect, makeBrush()); }

void Painter::fillWith(const SheetRect& rect, RasterBrush brush) {
    const PenAndBrush tools(*this, std::move(brush));
    const auto [left, top, right, bottom] = toCanvas(rect);
    if (rect.width != 0 && rect.height != 0) canvas.fillRect(left, top, right, bottom);
}

void Painter::ellipse(const SheetRect& rect) {
    const PenAndBrush tools(*this);
    const auto [left, top, right, bottom] = toCanvas(rect);
    canvas.drawEllipse(left, top, right, bottom);
}

void Painter::fillEllipse(const SheetRect& rect) {
    const PenAndBrush tools(*this);
    const auto [left, top, right, bottom] = toCanvas(rect);
    canvas.fillEllipse(left, top, right, bottom);
}

void Painter::drawShadedEllipse(const SheetRect& rect) {
    constexpr int32_t kRimShade = 150;
    constexpr uint8_t kLightAtTopLeft = 4;

    RasterBrush ball;
    ball.setGradient(GradientType::focus, kLightAtTopLeft,
                     darkenColor(colorRef(fillAttr.foreColor), kRimShade), colorRef(kAutomaticBackground));
    const PenAndBrush tools(*this, std::move(ball));
    const auto [left, top, right, bottom] = toCanvas(rect);
    canvas.fillEllipse(left, top, right, bottom);
}

void Painter::polygon(Points points) { drawPolygon16(points, true); }

void Painter::fillPolygon(Points points) {
    const PenAndBrush tools(*this);
    canvas.fillPolygon(toCanvas(points));
}

void Painter::drawPolygon16(Points points, bool close) {
    const PenAndBrush tools(*this);
    // Comes after the tools, so an empty polygon also uses up the pending values, and before
    // front(), which needs a point.
    if (points.empty()) return;
    std::vector<VxPoint> corners = toCanvas(points);
    if (fillAttr.isVisible()) canvas.fillPolygon(corners);
    if (close) corners.push_back(corners.front());
    canvas.strokePolyline(corners);
}

void Painter::fillCellRect(const SheetRect& rect, const xlsFill& fill) {
    fillWith(rect, CellBrush(fill, workbook.palette));
}

void Painter::fillSolidRect(const SheetRect& rect, ColorValue color, uint8_t opacity) {
    // Puts the canvas's opacity back when the scope ends, also when the drawing throws.
    struct Opacity {
        uint8_t& value;
        uint8_t before;
        ~Opacity() { value = before; }
    } restored{canvas.state.opacity, std::exchange(canvas.state.opacity, opacity)};
    fillWith(rect, RasterBrush(colorRef(color)));
}

void Painter::fillListOverlaps(std::span<const VxRect> rects, const SheetRect& bounds, ColorValue color,
                               uint8_t opacity) {
    for (const VxRect& rect : rects) {
        SheetRect part = bounds;
        if (part.intersectWith(SheetRect::fromCorners(rect))) fillSolidRect(part, color, opacity);
    }
}

void Painter::fillGradientRect(const SheetRect& rect, ColorValue from, ColorValue to, bool sideways) {
    RasterBrush brush;
    brush.setGradient(sideways ? GradientType::across : GradientType::down, 1, colorRef(from), colorRef(to));
    fillWith(rect, std::move(brush));
}

// Uses fixed colours: in an XLSX workbook the palette has theme colours where others have window colours.
void Painter::drawBevel(const SheetRect& rect, bool pressed) {
    constexpr ColorValue kLight = ExplicitColor(0xFFFFFF), kFace = ExplicitColor(0xC0C0C0),
                         kShadow = ExplicitColor(0x404040);
    const auto [x, y, width, height] = rect;
    // Three layers leave one-pixel edges. For 10 by 10, the second covers 9 by 9 from (1, 1) and
    // spares the top and left edges; the third, 8 by 8, spares the right and bottom ones.
    fillSolidRect(rect, pressed ? kShadow : kLight);
    fillSolidRect({x + 1, y + 1, width - 1, height - 1}, pressed ? kLight : kShadow);
    fillSolidRect({x + 1, y + 1, width - 2, height - 2}, kFace);
}

// ---- Lines

void Painter::line(VxPoint from, VxPoint to) {
    const PenAndBrush tools(*this, {});
    // Kept without the origin, since lineTo passes it back through here, where the origin is added
    // again.
    m_currentPoint = to;
    from += origin;
    to += origin;
    canvas.drawLine(from.x, from.y, to.x, to.y);
}

void Painter::lineTo(VxPoint point) { line(m_currentPoint, point); }

void Painter::polyline(Points points) {
    const PenAndBrush tools(*this, {});
    canvas.strokePolyline(toCanvas(points));
}

void Painter::drawSpline(Points points, int32_t steps, double tension) {
    polyline(splinePoints(points, steps, tension));
}

std::vector<VxPoint> splinePoints(Painter::Points points, int32_t steps, double tension) {
    const size_t count = points.size();
    if (count < 2) return {points.begin(), points.end()};
    const bool isClosed = count >= 3 && points.front() == points.back();
    steps = std::max(steps, 2);

    std::vector<VxPoint> curve;
    // Each stretch yields its start and the steps in between; the very last point is added after
    // the loop. Four points with 10 steps give 31.
    for (size_t i = 0; i + 1 < count; ++i) {
        // A closed curve takes its neighbours from across the seam, skipping the repeated point.
        // An open one uses its end point as its own neighbour.
        const VxPoint before = i > 0 ? points[i - 1] : points[isClosed ? count - 2 : 0];
        const VxPoint after = i + 2 < count ? points[i + 2] : points[isClosed ? 1 : count - 1];
        for (int32_t step = 0; step < steps; ++step) {
            const double u = static_cast<double>(step) / steps;
            const auto at = [&](int32_t VxPoint::*axis) {
                const double p1 = points[i].*axis, p2 = points[i + 1].*axis;
                // These are the slopes at both ends; tension 0 makes them zero and the stretch
                // straight. With p1 = 0, p2 = 10, neighbours 0 and 20 and tension 0.5 they are 5
                // and 10, and u = 0.5 gives 4.375, rounded to 4.
                const double m1 = tension * (p2 - before.*axis), m2 = tension * (after.*axis - p1);
                const double square = 3 * (p2 - p1) - 2 * m1 - m2, cube = 2 * (p1 - p2) + m1 + m2;
                return ToInt(std::floor(p1 + u * (m1 + u * (square + u * cube)) + 0.5));
            };
            curve.emplace_back(at(&VxPoint::x), at(&VxPoint::y));
        }
    }
    curve.push_back(points.back());
    return curve;
}

VxPoint rotatePoint(VxPoint point, VxPoint centre, double radians) {
    const double dx = 1.0 * point.x - centre.x, dy = 1.0 * point.y - centre.y;
    const double sine = std::sin(radians), cosine = std::cos(radians);
    // With y growing downwards, (10, 0) turned a quarter about (0, 0) becomes (0, -10), above the
    // centre.
    return {ToInt(centre.x + std::round(cosine * dx + sine * dy)),
            ToInt(centre.y + std::round(cosine * dy - sine * dx))};
}

}  // namespace kx::sheet
