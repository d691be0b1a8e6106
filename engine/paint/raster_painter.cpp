/*
 * Holds the target bitmap, the selected drawing objects and the clipping, and turns calls for
 * shapes into records. Each record goes to `draw` together with the parts wanted: the outline, the
 * inside or both. Attaching a bitmap sets up the surface and its renderer and discards the clip
 * mask of the one before. A mask set directly takes precedence over the clip region, so the
 * functions that change or replace the region drop the mask.
 */
#include "engine/paint/raster_painter.h"

#include <utility>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/font/text_measure.h"
#include "engine/paint/clip_region.h"
#include "engine/paint/raster/pixels565.h"
#include "engine/paint/raster/scan_converter.h"

namespace kx {

namespace {

// The renderer writes 16-bit pixels only, so other depths are refused before anything is attached.
bool CanBePainted(const PixelBlockPtr& pixels) { return pixels && pixels->bitCount == 16; }

// Returns the previous object, so that the caller can select it again later. Null changes nothing
// and returns null.
template <typename Object>
Object* Select(Object*& selected, Object* object) {
    return object ? std::exchange(selected, object) : nullptr;
}

}  // namespace

// The painter owns a default pen, font and clip region and starts with them selected, so these
// three pointers are set before the first call to a select function.
RasterPainter::RasterPainter()
    : m_rasterizer(std::make_unique<ScanlineRasterizer>()),
      m_defaultClipRegion(std::make_unique<ClipRegion>()),
      m_defaultFont(std::make_unique<CTextMeasure>()) {
    m_pen = &m_defaultPen;
    m_font = m_defaultFont.get();
    m_clipRegion = m_defaultClipRegion.get();
}

// Defined here, where the types held by the unique_ptr members are complete, as deleting them
// requires.
RasterPainter::~RasterPainter() = default;

// ---- The bitmap

bool RasterPainter::attachBitmap(EngineBitmap* bitmap) {
    // Checked before any member changes, so a failed call leaves the former bitmap attached.
    if (!bitmap || !CanBePainted(bitmap->pixels())) return false;
    // A bitmap made by attachPixels is released when another takes its place, but not when it is
    // attached again itself. Only a plain pointer to the new one is kept: a caller's bitmap must
    // outlive its use here.
    if (bitmap != m_ownBitmap.get()) m_ownBitmap.reset();
    m_bitmap = bitmap;
    m_surface = bitmap->pixels();
    m_renderer = std::make_unique<SurfaceRenderer>(*m_surface);
    m_shapeClip = {0, 0, 0, 0};
    m_clipMask.reset();
    // clipMask ignores a region whose size differs from the surface, so the region has to follow
    // each new bitmap.
    if (m_clipRegion) m_clipRegion->setSize(width(), height());
    return true;
}

bool RasterPainter::attachPixels(PixelBlockPtr pixels) {
    if (!CanBePainted(pixels)) return false;
    auto bitmap = std::make_unique<EngineBitmap>();
    bitmap->setPixels(std::move(pixels));
    // Attach first, then take ownership: after the move `bitmap` is null. The pointer kept by
    // attachBitmap stays valid, because moving a unique_ptr leaves the object where it is.
    attachBitmap(bitmap.get());
    m_ownBitmap = std::move(bitmap);
    return true;
}

void RasterPainter::detachSurface() {
    // The renderer was made for the pixels of the surface, so it goes before them.
    m_renderer.reset();
    m_surface.reset();
    m_bitmap = nullptr;
    m_ownBitmap.reset();
}

void RasterPainter::fillTarget(uint8_t red, uint8_t green, uint8_t blue) {
    // Red is in the lowest byte: red 255, green 128 and blue 0 give 0x0080FF.
    if (m_bitmap) m_bitmap->fill(red | green << 8 | blue << 16);
}

// ---- What is drawn with

RasterPen* RasterPainter::selectPen(RasterPen* pen) { return Select(m_pen, pen); }
RasterBrush* RasterPainter::selectBrush(RasterBrush* brush) { return Select(m_brush, brush); }
CTextMeasure* RasterPainter::selectFont(CTextMeasure* font) { return Select(m_font, font); }

// Unlike the other select functions, this one accepts null, which leaves the painter without a
// region; selectClipPath then fails.
ClipRegion* RasterPainter::selectClipRegion(ClipRegion* region) {
    m_clipMask.reset();
    return std::exchange(m_clipRegion, region);
}

// Clears the selected region itself, even if it belongs to the caller.
void RasterPainter::resetClipRegion() {
    m_clipMask.reset();
    if (m_clipRegion) m_clipRegion->clear();
}

bool RasterPainter::setClipMask(const uint8_t* mask, int32_t maskWidth, int32_t maskHeight) {
    // A mask must have one byte row for each row of the surface at its exact size; null needs no
    // size.
    if (!m_surface || (mask && (maskWidth != width() || maskHeight != height()))) return false;
    // Null counts as a mask that is set: clipMask then returns null without asking the region.
    // Only the pointer is stored, so the mask must stay in memory while it is in use.
    m_clipMask = mask;
    return true;
}

const uint8_t* RasterPainter::clipMask() const {
    if (m_clipMask) return *m_clipMask;
    // A region of another size gives no mask at all, since its rows would not match those of the
    // surface.
    bool fits = m_clipRegion && m_clipRegion->width() == width() && m_clipRegion->height() == height();
    return fits ? m_clipRegion->buildMask() : nullptr;
}

// ---- Paths

void RasterPainter::beginPath(bool clear) {
    m_pathOpen = true;
    // Without `clear`, new figures are appended to those already recorded.
    if (clear) m_recorder.clear();
}

void RasterPainter::abortPath() {
    m_pathOpen = false;
    m_recorder.clear();
}

void RasterPainter::closeFigure() {
    // The first value tells this marker from those of addFigureFlag; outside an open path both
    // calls are ignored.
    if (m_pathOpen) m_recorder.add(FigureMarker{true, 1});
}

void RasterPainter::addFigureFlag(uint8_t value) {
    if (m_pathOpen) m_recorder.add(FigureMarker{false, value});
}

bool RasterPainter::selectClipPath(CombineMode mode) {
    // The path must be finished first. The region is tried last, so it stays untouched if another
    // condition fails.
    if (m_pathOpen || !m_surface || !m_clipRegion || !m_clipRegion->addPath(m_recorder, mode)) return false;
    // Otherwise a mask set earlier would hide the new region.
    m_clipMask.reset();
    return true;
}

// ---- Shapes: each is a record, drawn or kept (figure.h says how they look)

void RasterPainter::moveTo(double x, double y) {
    // In an open path the move becomes part of the recording and the painter's own position stays
    // as it was; otherwise only that position changes.
    if (m_pathOpen) {
        m_recorder.add(MoveRecord{x, y});
    } else {
        m_x = x;
        m_y = y;
    }
}

void RasterPainter::lineTo(double x, double y) { draw(LineRecord{x, y}, Parts::stroke); }

void RasterPainter::drawLine(int32_t x1, int32_t y1, int32_t x2, int32_t y2) {
    // Without a surface nothing is recorded either, even in an open path.
    if (!m_surface) return;
    moveTo(x1, y1);
    lineTo(x2, y2);
}

// The functions for point lists below differ only in the kind and the parts they pass; the result
// is that of `draw` for the record.
bool RasterPainter::draw(PointsRecord::Kind kind, Points points, Parts parts) {
    return draw(PointsRecord{kind, {points.begin(), points.end()}}, parts);
}
bool RasterPainter::strokePolyline(Points points) {
    return draw(PointsRecord::polyline, points, Parts::stroke);
}
bool RasterPainter::polylineTo(Points points) {
    return draw(PointsRecord::polylineTo, points, Parts::stroke);
}
bool RasterPainter::polyBezier(Points points) {
    return draw(PointsRecord::polyBezier, points, Parts::stroke);
}
bool RasterPainter::polyBezierTo(Points points) {
    return draw(PointsRecord::polyBezierTo, points, Parts::stroke);
}
bool RasterPainter::drawPolyBezier(Points points) {
    return draw(PointsRecord::polyBezier, points, Parts::both);
}
bool RasterPainter::fillPolyBezier(Points points) {
    return draw(PointsRecord::polyBezier, points, Parts::fill);
}
bool RasterPainter::drawPolygon(Points points) { return draw(PointsRecord::polygon, points, Parts::both); }
bool RasterPainter::fillPolygon(Points points) { return draw(PointsRecord::polygon, points, Parts::fill); }
bool RasterPainter::strokePolygon(Points points) {
    return draw(PointsRecord::polygon, points, Parts::stroke);
}

// All polygons go into one record with their counts, so they reach `draw` as one shape and not one
// after another.
bool RasterPainter::draw(Points points, Counts counts, Parts parts) {
    return draw(PolyPolygonRecord{{points.begin(), points.end()}, {counts.begin(), counts.end()}}, parts);
}
bool RasterPainter::drawPolyPolygon(Points points, Counts counts) {
    return draw(points, counts, Parts::both);
}
bool RasterPainter::fillPolyPolygon(Points points, Counts counts) {
    return draw(points, counts, Parts::fill);
}
bool RasterPainter::framePolyPolygon(Points points, Counts counts) {
    return draw(points, counts, Parts::stroke);
}

// For this and the following shapes, `draw` in the name means outline and inside, `fill` the
// inside alone and `frame` the outline alone. The edges are passed on in the order given.
void RasterPainter::drawRect(int32_t l, int32_t t, int32_t r, int32_t b) {
    draw(RectRecord{{l, t, r, b}}, Parts::both);
}
void RasterPainter::fillRect(int32_t l, int32_t t, int32_t r, int32_t b) {
    draw(RectRecord{{l, t, r, b}}, Parts::fill);
}
void RasterPainter::frameRect(int32_t l, int32_t t, int32_t r, int32_t b) {
    draw(RectRecord{{l, t, r, b}}, Parts::stroke);
}
void RasterPainter::drawEllipse(int32_t l, int32_t t, int32_t r, int32_t b) {
    draw(EllipseRecord{{l, t, r, b}}, Parts::both);
}
void RasterPainter::fillEllipse(int32_t l, int32_t t, int32_t r, int32_t b) {
    draw(EllipseRecord{{l, t, r, b}}, Parts::fill);
}
void RasterPainter::frameEllipse(int32_t l, int32_t t, int32_t r, int32_t b) {
    draw(EllipseRecord{{l, t, r, b}}, Parts::stroke);
}
void RasterPainter::drawRoundRect(int32_t l, int32_t t, int32_t r, int32_t b, int32_t cornerWidth,
                                  int32_t cornerHeight) {
    draw(RoundRectRecord{{l, t, r, b}, cornerWidth, cornerHeight}, Parts::both);
}
void RasterPainter::fillRoundRect(int32_t l, int32_t t, int32_t r, int32_t b, int32_t cornerWidth,
                                  int32_t cornerHeight) {
    draw(RoundRectRecord{{l, t, r, b}, cornerWidth, cornerHeight}, Parts::fill);
}
void RasterPainter::frameRoundRect(int32_t l, int32_t t, int32_t r, int32_t b, int32_t cornerWidth,
                                   int32_t cornerHeight) {
    draw(RoundRectRecord{{l, t, r, b}, cornerWidth, cornerHeight}, Parts::stroke);
}

// The direction is read from the state now, so changing it later does not turn an arc that is
// already recorded.
void RasterPainter::arc(int32_t l, int32_t t, int32_t r, int32_t b, float start, float end) {
    draw(ArcRecord{{l, t, r, b}, start, end, ArcRecord::open, state.arcDirection}, Parts::stroke);
}
// Differs from arc only in its kind, which ties the start of the arc to the current point.
void RasterPainter::arcTo(int32_t l, int32_t t, int32_t r, int32_t b, float start, float end) {
    draw(ArcRecord{{l, t, r, b}, start, end, ArcRecord::fromCurrentPoint, state.arcDirection}, Parts::stroke);
}
void RasterPainter::drawChord(int32_t l, int32_t t, int32_t r, int32_t b, float start, float end) {
    draw(ArcRecord{{l, t, r, b}, start, end, ArcRecord::open, state.arcDirection}, Parts::both);
}
void RasterPainter::fillChord(int32_t l, int32_t t, int32_t r, int32_t b, float start, float end) {
    draw(ArcRecord{{l, t, r, b}, start, end, ArcRecord::open, state.arcDirection}, Parts::fill);
}
// A pie needs a kind of its own, because its two straight sides are not part of the arc.
void RasterPainter::drawPie(int32_t l, int32_t t, int32_t r, int32_t b, float start, float end) {
    draw(ArcRecord{{l, t, r, b}, start, end, ArcRecord::pie, state.arcDirection}, Parts::both);
}
void RasterPainter::fillPie(int32_t l, int32_t t, int32_t r, int32_t b, float start, float end) {
    draw(ArcRecord{{l, t, r, b}, start, end, ArcRecord::pie, state.arcDirection}, Parts::fill);
}
void RasterPainter::framePie(int32_t l, int32_t t, int32_t r, int32_t b, float start, float end) {
    draw(ArcRecord{{l, t, r, b}, start, end, ArcRecord::pie, state.arcDirection}, Parts::stroke);
}

void RasterPainter::fillSolidRectRGB(int32_t left, int32_t top, int32_t right, int32_t bottom, uint8_t red,
                                     uint8_t green, uint8_t blue) {
    // Packs the colour as fillTarget does: red 1, green 2 and blue 3 give 0x030201.
    fillSolidRect(left, top, right, bottom, red | green << 8 | blue << 16);
}

}  // namespace kx
