/*
 * Carries out the state changes and shapes of a metafile on a painter, which gets its earlier
 * settings back at the end. Setters store a value in the state that save() and restore() copy as a
 * whole, and pass it on to the painter, pen or brush. Pen and font depend on the mapping and
 * follow its changes, but the font is rebuilt only when it is asked for. Shapes given as boxes are
 * mapped here, while lines and curves arrive in pixels. Clipping is a rectangle together with a
 * region, which saved states share until it changes.
 */
#include "engine/image/metafile/metafile_state.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/image/font/font_widths.h"

namespace kx {

namespace {

// What a file could ask for without end.
constexpr size_t kMostObjects = 65536;
constexpr size_t kMostSavedStates = 100;
// Once the region has had this many changes, further ones are ignored until the clip is cleared or
// an earlier state returns.
constexpr size_t kMostClipParts = 100;

// Far outside any picture, but without overflow in later calculations.
constexpr double kFarAway = 1 << 21;

int32_t ToPixel(double position) {
    // Halves go up on both sides of zero, 2.5 to 3 and -2.5 to -2, so that a shift by whole pixels
    // does not change the size of a shape.
    return ToInt(std::clamp(std::floor(position + 0.5), -kFarAway, kFarAway));
}

constexpr int32_t kNarrowest = 10, kWidest = 1000;  // of letters, in percent of their own width

int32_t Widening(const VxRect& target, PixelSize ownSize) {
    constexpr double kRounding = 0.03;  // of small pictures
    // QuotientOrOne() does not return 0 here, so `down` can be a divisor. A picture of 100 x 100
    // drawn at 200 x 100 gives 200 percent, and at 102 x 100 still 100.
    const double across = QuotientOrOne(double(target.right) - target.left, ownSize.width),
                 down = QuotientOrOne(double(target.bottom) - target.top, ownSize.height),
                 ratio = std::abs(across / down);
    return std::abs(ratio - 1) < kRounding ? 100 : std::clamp(ToInt(ratio * 100), kNarrowest, kWidest);
}

}  // namespace

MetafileCanvas::MetafileCanvas(RasterPainter& targetPainter, const VxRect& targetRect, PixelSize ownSize)
    : painter(targetPainter),
      target(targetRect),
      m_widening(Widening(targetRect, ownSize)),
      m_stateBefore(painter.state),
      m_drawModeBefore(painter.setDrawMode(DrawMode::copy)),
      m_clipRectBefore(painter.getClipRect()),
      m_penSelection(painter, m_pen),
      m_brushSelection(painter, m_brush),
      m_clipBefore(painter.selectClipRegion(nullptr)) {
    painter.state = {.pageCorner = m_stateBefore.pageCorner};
    m_state.clipRect = m_clipRectBefore;
    updateMapping();
    useBrush();
}

MetafileCanvas::~MetafileCanvas() {
    // A path that the metafile left open must not go on in what the page draws next.
    painter.abortPath();
    painter.state = m_stateBefore;
    painter.setDrawMode(m_drawModeBefore);
    painter.setClipRect(m_clipRectBefore);
    painter.selectClipRegion(m_clipBefore);
}

// Has to follow a change of the mapping: the pen's width is given in units, and so is the size of
// the font, which is marked for another build.
void MetafileCanvas::updateMapping() {
    m_toPixels = m_state.mapping.toPixels();
    m_turn = m_state.mapping.getTurn();
    usePen();
    m_hasFont = false;
}

VxPoint MetafileCanvas::mapPoint(int32_t x, int32_t y) const {
    double pixelX, pixelY;
    m_toPixels.transformPoint(x, y, pixelX, pixelY);
    return {ToPixel(pixelX), ToPixel(pixelY)};
}

int32_t MetafileCanvas::mapWidth(int32_t units) const {
    // The length of a mapped unit along x, which a rotation does not change: with a = 0 and b = 2,
    // 5 units are 10 pixels.
    return ToPixel(std::fabs(units * std::hypot(m_toPixels.a, m_toPixels.b)));
}
int32_t MetafileCanvas::mapHeight(int32_t units) const {
    return ToPixel(std::fabs(units * std::hypot(m_toPixels.c, m_toPixels.d)));
}

VxRect MetafileCanvas::mapBox(const VxRect& box) const {
    const VxPoint corners[] = {mapPoint(box.left, box.top), mapPoint(box.right, box.top),
                               mapPoint(box.left, box.bottom), mapPoint(box.right, box.bottom)};
    return BoundingRectOfPoints(corners);
}

VxRect MetafileCanvas::mapDeviceBox(const VxRect& box) const {
    // The box is already past the world transform and the window, so only the last step is
    // applied, and of it only scale and shift.
    const VxMatrix2D& device = m_state.mapping.device;
    return {ToPixel(box.left * device.a + device.tx), ToPixel(box.top * device.d + device.ty),
            ToPixel(box.right * device.a + device.tx), ToPixel(box.bottom * device.d + device.ty)};
}

VxRect MetafileCanvas::uprightBox(const VxRect& box) const {
    if (m_turn == 0) return {mapPoint(box.left, box.top), mapPoint(box.right, box.bottom)};
    double middleX, middleY;
    m_toPixels.transformPoint((double(box.left) + box.right) / 2, (double(box.top) + box.bottom) / 2, middleX,
                              middleY);
    // The matrix without its rotation: two scales, the second one negative for mirrored units.
    const double scaleX = std::hypot(m_toPixels.a, m_toPixels.b),
                 scaleY = (m_toPixels.a * m_toPixels.d - m_toPixels.b * m_toPixels.c) / scaleX;
    // A quarter turn with a scale of 2 and no shift has a = 0, b = 2, c = -2, d = 0. A box from
    // (0, 0) to (10, 4) then has its centre at (-4, 10) and half sides of 10 and 4, which gives
    // (-14, 6, 6, 14).
    const double halfWidth = (double(box.right) - box.left) / 2 * scaleX,
                 halfHeight = (double(box.bottom) - box.top) / 2 * scaleY;
    return {ToPixel(middleX - halfWidth), ToPixel(middleY - halfHeight), ToPixel(middleX + halfWidth),
            ToPixel(middleY + halfHeight)};
}

void MetafileCanvas::setTextColor(uint32_t color) {
    m_state.textColor = RgbOf(color);
    m_font.setColor(m_state.textColor);
    // Pattern brushes contain the text colour.
    useBrush();
}

void MetafileCanvas::setBackgroundColor(uint32_t color) {
    m_state.backgroundColor = RgbOf(color);
    // Patterns and opaque hatches contain this colour.
    useBrush();
}

void MetafileCanvas::setBackgroundMode(uint32_t mode) {
    constexpr uint32_t kTransparent = 1;
    m_state.hasBackground = m_state.hasTextBackground = mode != kTransparent;
    useBrush();
}

void MetafileCanvas::setFillMode(uint32_t mode) {
    constexpr uint32_t kAlternate = 1;
    painter.state.fillRule = m_state.fillRule = mode == kAlternate ? FillRule::evenOdd : FillRule::winding;
}

void MetafileCanvas::setArcDirection(uint32_t direction) {
    constexpr uint32_t kClockwise = 2;
    painter.state.arcDirection = m_state.arcDirection =
        direction == kClockwise ? ArcDirection::clockwise : ArcDirection::counterClockwise;
}

void MetafileCanvas::setRasterOperation(uint32_t operation) {
    m_state.drawMode = static_cast<DrawMode>(operation);
    painter.setDrawMode(m_state.drawMode);
}

void MetafileCanvas::save() {
    // The oldest state makes room, so that the latest ones can still be restored and memory stays
    // limited.
    if (m_saved.size() >= kMostSavedStates) m_saved.erase(m_saved.begin());
    m_saved.push_back(m_state);
}

void MetafileCanvas::restore(int32_t number) {
    if (m_saved.empty()) return;
    const auto count = static_cast<int32_t>(m_saved.size());
    // A positive number counts from the oldest state, a negative one back from the latest, and 0
    // is taken as -1. With 5 saved, -2 gives index 3: the fourth state returns, the fifth is
    // dropped and three stay saved.
    const int32_t index = number > 0 ? number - 1 : count + std::min(number, -1);
    m_saved.resize(std::clamp(index, 0, count - 1) + 1);
    m_state = std::move(m_saved.back());
    m_saved.pop_back();
    painter.abortPath();
    // The replaced state may have been the last owner of the region in use, so the painter must
    // get the restored one, or none, before it draws again.
    painter.selectClipRegion(m_state.clip.get());
    painter.setClipRect(m_state.clipRect);
    painter.setDrawMode(m_state.drawMode);
    painter.state.fillRule = m_state.fillRule;
    painter.state.arcDirection = m_state.arcDirection;
    m_font.setColor(m_state.textColor);
    updateMapping();
    useBrush();
}

// ---- Objects

void MetafileCanvas::addObject(MetafileObject object) {
    const auto free = std::ranges::find_if(
        m_objects, [](const MetafileObject& entry) { return std::holds_alternative<std::monostate>(entry); });
    // If no entry is free, the search ends at the size of the table, and the object is appended.
    replaceObject(static_cast<size_t>(free - m_objects.begin()), std::move(object));
}

void MetafileCanvas::replaceObject(size_t index, MetafileObject object) {
    if (index >= kMostObjects) return;
    if (index >= m_objects.size()) m_objects.resize(index + 1);
    m_objects[index] = std::move(object);
}

void MetafileCanvas::selectObject(size_t index) {
    if (index < m_objects.size()) select(m_objects[index]);
}

// Copies the object into the state, so that its entry may be deleted or replaced while it is
// selected. An unused entry or a MetafileOther changes nothing.
void MetafileCanvas::select(const MetafileObject& object) {
    if (auto* pen = std::get_if<MetafilePenObject>(&object)) {
        m_state.pen = *pen;
        usePen();
    } else if (auto* brush = std::get_if<MetafileBrushObject>(&object)) {
        m_state.brush = *brush;
        useBrush();
    } else if (auto* font = std::get_if<MetafileFontObject>(&object)) {
        m_state.font = *font;
        m_hasFont = false;
    }
}

void MetafileCanvas::usePen() {
    const MetafilePenObject& pen = m_state.pen;
    m_pen.setAll(pen.style, mapWidth(pen.width), pen.color);
    m_pen.cap = pen.cap;
    m_pen.join = pen.join;
}

void MetafileCanvas::useBrush() {
    const MetafileBrushObject& brush = m_state.brush;
    switch (brush.kind) {
        case MetafileBrushObject::Kind::hollow:
            return m_brush.setNone();
        case MetafileBrushObject::Kind::solid:
            return m_brush.setColor(brush.color);
        case MetafileBrushObject::Kind::hatch:
            if (m_state.hasBackground) {
                m_brush.setBitPattern(brush.bits, brush.color, m_state.backgroundColor);
            } else {
                // The gaps take the inverted colour, which cannot be that of the lines, and the
                // bitmap is set again with it as the transparent colour.
                const uint32_t gaps = RgbOf(~brush.color);
                m_brush.setBitPattern(brush.bits, brush.color, gaps);
                m_brush.setPatternBitmap(m_brush.picture().pixels, static_cast<int32_t>(gaps));
            }
            return;
        case MetafileBrushObject::Kind::pattern:
            // The reverse of a hatch: set bits take the background colour and clear bits that of
            // the text.
            m_brush.setBitPattern(brush.bits, m_state.backgroundColor, m_state.textColor);
            return;
        case MetafileBrushObject::Kind::picture:
            m_brush.setPatternBitmap(brush.picture);
            return;
    }
}

// The engine's font size is the height of the characters. A positive height in a metafile is that of a line,
// and is converted.
const CTextMeasure& MetafileCanvas::font() {
    if (std::exchange(m_hasFont, true)) return m_font;
    constexpr int32_t kAnyHeight = 16;
    // Larger letters would be almost completely outside the picture.
    const int32_t largest = 2 * std::max({painter.width(), painter.height(), kAnyHeight});
    const MetafileFontObject& font = m_state.font;
    const int32_t height = font.height == 0 ? kAnyHeight : std::clamp(mapHeight(font.height), 1, largest);
    auto setSize = [&](int32_t size) {
        m_font.setFont(size, font.isBold, font.isUnderlined, font.isStruckOut, font.isItalic);
    };
    m_font.setFaceName(font.isSymbolFont() ? u"Symbol" : std::u16string_view(font.faceName));
    m_font.setScale(100);
    setSize(height);
    if (font.height > 0) {
        const int32_t lineHeight = m_font.getAscent() + m_font.getDescent();
        // If letters of 20 pixels need a line of 25, the size becomes 20 * 20 / 25 = 16, whose
        // line is about 20 high.
        if (lineHeight > 0) setSize(std::max(1, MulDivRound(height, height, lineHeight)));
    }
    // Some programs repeat the height in place of the width, and mean the font's own.
    if (font.width != 0 && font.width != std::abs(int64_t{font.height})) {
        constexpr std::u16string_view kLetters = u"abcdefghijklmnopqrstuvwxyz";
        // The alphabet is measured at the size of the width table and converted to the size in
        // use, which is set again afterwards. If it is 260 pixels wide and the file wants 5 per
        // letter, the scale is 26 * 5 * 100 / 260 = 50 percent.
        const int32_t size = m_font.setSize(kWidthTableSize),
                      natural = MulDivRound(m_font.getPlainStringWidth(kLetters), size, kWidthTableSize),
                      wanted = mapWidth(ToInt(double(font.width) * std::ssize(kLetters)));
        m_font.setSize(size);
        if (natural > 0 && wanted > 0)
            m_font.setScale(std::clamp(MulDivRound(wanted, 100, natural), kNarrowest, kWidest));
    } else {
        m_font.setScale(m_widening);
    }
    return m_font;
}

// ---- Drawing

void MetafileCanvas::moveTo(VxPoint point) {
    m_position = point;
    painter.moveTo(point.x, point.y);
}
void MetafileCanvas::lineTo(VxPoint point) {
    m_position = point;
    painter.lineTo(point.x, point.y);
}

void MetafileCanvas::polylineTo(RasterPainter::Points points) {
    if (painter.polylineTo(points)) m_position = points.back();
}
void MetafileCanvas::polyBezierTo(RasterPainter::Points points) {
    if (painter.polyBezierTo(points)) m_position = points.back();
}

void MetafileCanvas::drawRect(const VxRect& box) {
    const VxPoint corner = mapPoint(box.left, box.top), right = mapPoint(box.right, box.top),
                  below = mapPoint(box.left, box.bottom);
    // The painter's rectangle has sides along the pixel axes; a sheared or turned one is drawn as
    // a polygon of its four mapped corners.
    if (m_turn == 0 && corner.y == right.y && corner.x == below.x) {
        const VxRect at = uprightBox(box);
        painter.drawRect(at.left, at.top, at.right, at.bottom);
    } else {
        painter.drawPolygon({{corner, right, mapPoint(box.right, box.bottom), below}});
    }
}

void MetafileCanvas::drawEllipse(const VxRect& box) {
    drawInBox(box, [this](const VxRect& at) { painter.drawEllipse(at.left, at.top, at.right, at.bottom); });
}

void MetafileCanvas::drawRoundRect(const VxRect& box, VxPoint corner) {
    drawInBox(box, [&](const VxRect& at) {
        painter.drawRoundRect(at.left, at.top, at.right, at.bottom, mapWidth(corner.x), mapHeight(corner.y));
    });
}

// As a path, for it has corners where the arc begins and ends.
void MetafileCanvas::drawChord(const VxRect& ellipse, float from, float to) {
    // Within a path that the file has opened, the chord only becomes a part of it and is not drawn
    // here. The position from before is then set again, since the chord must not move it.
    const bool isInPath = painter.isPathOpen();
    if (!isInPath) painter.beginPath();
    painter.arc(ellipse.left, ellipse.top, ellipse.right, ellipse.bottom, from, to);
    painter.closeFigure();
    if (isInPath) return moveTo(m_position);
    painter.endPath();
    // Filled first, so that the outline lies on top.
    painter.fillPath();
    painter.strokePath();
    painter.abortPath();
}

// `start` and `end` are in pixels and need not lie on the ellipse, for only their direction from
// the centre counts.
void MetafileCanvas::drawArc(ArcKind kind, const VxRect& box, VxPoint start, VxPoint end) {
    drawInBox(box, [&](VxRect at) {
        at.normalize();
        painter.setFillBoundsRect(at);  // a turned arc turns about the centre of its ellipse
        const double centreX = (double(at.left) + at.right) / 2, centreY = (double(at.top) + at.bottom) / 2;
        // A flat box must not lead to a division by 0 in angleOf().
        const double radiusX = std::max(1.0, (double(at.right) - at.left) / 2),
                     radiusY = std::max(1.0, (double(at.bottom) - at.top) / 2);
        // Undoes the turn, then divides by the radii to get the angle on a circle: for radii of
        // 100 and 50, a point 100 to the right and 50 up gives 45 degrees.
        auto angleOf = [&](VxPoint point) {
            RotatePointAround(VxPoint::fromDoubles(centreX, centreY), point, m_turn);
            return static_cast<float>(
                RadToDeg(std::atan2((centreY - point.y) / radiusY, (point.x - centreX) / radiusX)));
        };
        auto pointAt = [&](float angle) {
            const double radians = DegToRad(angle);
            VxPoint point = VxPoint::fromDoubles(centreX + radiusX * std::cos(radians),
                                                 centreY - radiusY * std::sin(radians));
            RotatePointAround(VxPoint::fromDoubles(centreX, centreY), point, 360 - m_turn);
            return point;
        };
        const float from = angleOf(start), to = angleOf(end);
        // Except for arcTo, equal angles mean the full ellipse and not an empty arc.
        const bool isWhole = from == to;
        switch (kind) {
            case ArcKind::arc:
                return isWhole ? painter.frameEllipse(at.left, at.top, at.right, at.bottom)
                               : painter.arc(at.left, at.top, at.right, at.bottom, from, to);
            case ArcKind::arcTo:
                if (m_turn == 0) {
                    painter.arcTo(at.left, at.top, at.right, at.bottom, from, to);
                    m_position = pointAt(to);
                    return;
                }
                // pointAt() has already turned the point, so the painter must not turn the
                // connecting line again; the arc itself needs the rotation.
                painter.state.rotation = 0;
                lineTo(pointAt(from));
                painter.state.rotation = m_turn;
                painter.arc(at.left, at.top, at.right, at.bottom, from, to);
                return moveTo(pointAt(to));
            case ArcKind::chord:
                if (isWhole) return painter.drawEllipse(at.left, at.top, at.right, at.bottom);
                return drawChord(at, from, to);
            case ArcKind::pie:
                return isWhole ? painter.drawEllipse(at.left, at.top, at.right, at.bottom)
                               : painter.drawPie(at.left, at.top, at.right, at.bottom, from, to);
        }
    });
    painter.clearFillBounds();
}

// ---- Clipping

ClipRegion* MetafileCanvas::changeClip() {
    if (m_state.clipParts >= kMostClipParts) return nullptr;
    ++m_state.clipParts;
    if (!m_state.clip) {
        m_state.clip = std::make_shared<ClipRegion>(painter.width(), painter.height());
    } else if (m_state.clip.use_count() > 1) {
        // Saved states share the region, so it is copied before it changes, or restore() would
        // bring back a different clip.
        m_state.clip = std::make_shared<ClipRegion>(*m_state.clip);
    }
    painter.selectClipRegion(m_state.clip.get());
    return m_state.clip.get();
}

void MetafileCanvas::intersectClip(const VxRect& area) {
    constexpr VxRect kOutside(-2, -2, -1, -1);
    // An empty area must hide everything, which a rectangle beyond the corner of the canvas does.
    const VxRect& rect = area.isDegenerate() ? kOutside : area;
    painter.intersectClipRect(rect.left, rect.top, rect.right, rect.bottom);
    m_state.clipRect = painter.getClipRect();
}

void MetafileCanvas::excludeClip(const VxRect& rect) {
    if (ClipRegion* clip = combineClip(CombineMode::subtract))
        clip->addRect(rect.left, rect.top, rect.right, rect.bottom, CombineMode::subtract);
}

void MetafileCanvas::clearClip() {
    // Deselected before the reset below, which can free the region.
    painter.selectClipRegion(nullptr);
    painter.clearClipRect();
    m_state.clip.reset();
    m_state.clipParts = 0;
    m_state.clipRect = painter.getClipRect();
}

ClipRegion* MetafileCanvas::combineClip(CombineMode mode) {
    ClipRegion* clip = changeClip();
    if (!clip) return nullptr;
    const bool adds = mode == CombineMode::unite || mode == CombineMode::exclusiveOr;
    // Rectangle and region both limit the drawing, so for the modes that only take away, the
    // rectangle can stay as it is.
    if (adds && m_state.clipRect != m_clipRectBefore) {
        // What is added may lie outside the rectangle, which becomes a part of the region.
        const VxRect rect = std::exchange(m_state.clipRect, m_clipRectBefore);
        clip->addRect(rect.left, rect.top, rect.right, rect.bottom, CombineMode::intersect);
        painter.setClipRect(m_clipRectBefore);
    }
    // A new region is empty but stands for no limit, so the whole canvas is filled in before
    // something is taken away from it.
    if (clip->isEmpty() && (mode == CombineMode::subtract || mode == CombineMode::exclusiveOr))
        clip->addRect(0, 0, painter.width(), painter.height(), CombineMode::unite);
    return clip;
}

void MetafileCanvas::selectClipPath(CombineMode mode) {
    if (combineClip(mode)) painter.selectClipPath(mode);
}

void MetafileCanvas::selectClipRects(std::span<const VxRect> rects, CombineMode mode) {
    // The rectangle alone can express this, and needs no region.
    if (rects.size() == 1 && mode == CombineMode::intersect) return intersectClip(rects.front());
    std::vector<VxPoint> corners;
    for (const VxRect& rect : rects)
        for (const VxPoint corner : {rect.topLeft(), VxPoint(rect.right, rect.top),
                                     VxPoint(rect.right, rect.bottom), VxPoint(rect.left, rect.bottom)})
            corners.push_back(corner);
    // The rectangles go in with one call, so that the mode applies to them together: two separate
    // ones intersected in turn would leave nothing. Two give 8 corners and the counts {4, 4}.
    if (ClipRegion* clip = combineClip(mode))
        clip->addPolyPolygon(corners, std::vector<int32_t>(rects.size(), 4), mode);
}

}  // namespace kx
