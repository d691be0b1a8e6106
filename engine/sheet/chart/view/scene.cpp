/*
 * Keeps a chart as a flat list of figures that can be painted and searched repeatedly. The add
 * methods append in painting order; a figure holds only its bounds and indexes into shared tables
 * of formats, points and texts. Drawing runs through the list forwards, skipping what lies outside
 * the visible part, while hitTest runs backwards so that the topmost figure wins. Both respect the
 * clip that was in force when a figure was added.
 */
#include "engine/sheet/chart/view/scene.h"

#include <ranges>

#include "engine/common/finger_reach.h"
#include "engine/common/scoped_value.h"
#include "engine/paint/raster_painter.h"
#include "engine/sheet/paint/painter.h"

namespace kx::chart {

// ---- Building

Scene::Figure& Scene::add(const xlsChartItem& item, Shape shape, const xlsChartFrameFormat& look,
                          const SheetRect& bounds) {
    // Consecutive figures mostly share a few formats.
    constexpr size_t kRecentLooks = 8;
    const auto recent = m_looks.end() - static_cast<ptrdiff_t>(std::min(m_looks.size(), kRecentLooks));
    // If the format is not among the last eight, find returns the end and the index equals the
    // size, which is where the next line puts it. An older equal format is simply stored again,
    // which keeps the search short.
    const auto index = static_cast<uint32_t>(std::find(recent, m_looks.end(), look) - m_looks.begin());
    if (index == m_looks.size()) m_looks.push_back(look);
    return m_figures.emplace_back(
        Figure{.item = item, .bounds = bounds, .look = index, .shape = shape, .isClipped = m_clips});
}

Scene::Figure& Scene::add(const xlsChartItem& item, Shape shape, const xlsChartFrameFormat& look,
                          std::span<const Point> points) {
    Figure& figure = add(item, shape, look, BoundsOf(points));
    // The figure refers to its points by position: a triangle added when 10 points are stored gets
    // first 10 and count 3.
    figure.first = static_cast<uint32_t>(m_points.size());
    figure.count = static_cast<uint32_t>(points.size());
    m_points.insert(m_points.end(), points.begin(), points.end());
    return figure;
}

void Scene::addRect(const xlsChartItem& item, const xlsChartFrameFormat& look, const SheetRect& rect) {
    add(item, Shape::rect, look, rect);
}

void Scene::addEllipse(const xlsChartItem& item, const xlsChartFrameFormat& look, const SheetRect& rect,
                       bool shaded) {
    add(item, shaded ? Shape::shadedEllipse : Shape::ellipse, look, rect);
}

void Scene::addPolygon(const xlsChartItem& item, const xlsChartFrameFormat& look,
                       std::span<const Point> corners, int32_t shade) {
    // Fewer than three corners enclose nothing and are dropped.
    if (corners.size() >= 3) add(item, Shape::polygon, look, corners).shade = static_cast<int16_t>(shade);
}

void Scene::addFace(const xlsChartItem& item, const xlsChartFrameFormat& look, std::span<const Point> corners,
                    int32_t shade) {
    constexpr double kOverlap = 0.5;  // pixels
    // Opaque faces without a line are grown by half a pixel, so that neighbours overlap and no
    // seam shows between them. A visible line covers the seam anyway, and translucent faces would
    // show the overlap as a darker strip.
    if (look.line.isVisible() || look.opacity < 255) return addPolygon(item, look, corners, shade);
    addPolygon(item, look, Grown(corners, kOverlap), shade);
}

// A long line is split: the cost of the scan converter grows more than linearly for a line that crosses
// itself.
void Scene::addPolyline(const xlsChartItem& item, const xlsLineAttr& line, std::span<const Point> points) {
    constexpr size_t kLongestPiece = 256;
    if (!line.isVisible()) return;
    // Pieces share their end point, so the line has no gaps: 600 points give 0 to 255, 255 to 510
    // and 510 to 599. A single remaining point starts no piece.
    for (size_t start = 0; start + 1 < points.size(); start += kLongestPiece - 1) {
        add(item, Shape::polyline, {NoFill(), line},
            points.subspan(start, std::min(kLongestPiece, points.size() - start)));
    }
}

void Scene::addLine(const xlsChartItem& item, const xlsLineAttr& line, Point from, Point to) {
    constexpr double kLevel = 0.01;
    // Level and upright lines are moved to whole pixels to look sharp; sloping ones keep their
    // exact ends.
    if (std::abs(from.x - to.x) < kLevel || std::abs(from.y - to.y) < kLevel) {
        from = from.rounded();
        to = to.rounded();
    }
    addPolyline(item, line, std::array{from, to});
}

void Scene::addText(const xlsChartItem& item, TextBlock text, Point centre) {
    if (text.isEmpty()) return;
    // The index is that of the text pushed next, so nothing may be added to m_texts in between.
    add(item, Shape::text, xlsChartFrameFormat::invisible(), RectAround(centre, text.extent())).first =
        static_cast<uint32_t>(m_texts.size());
    m_texts.push_back({std::move(text), centre});
}

// ---- Drawing

namespace {

// The painter's own polygons have integer coordinates, which would make circles and slopes uneven.
void DrawPath(Painter& painter, std::span<const Point> points, bool closed) {
    const auto tools = painter.applyPenAndBrush();
    RasterPainter& canvas = painter.canvas;
    canvas.beginPath();
    // The canvas does not know the painter's origin, so it is added to each point by hand.
    canvas.moveTo(points[0].x + painter.origin.x, points[0].y + painter.origin.y);
    for (Point point : points.subspan(1))
        canvas.lineTo(point.x + painter.origin.x, point.y + painter.origin.y);
    if (closed) canvas.closeFigure();
    canvas.endPath();
    // The fill comes before the stroke, as it would otherwise cover the inner half of the line.
    if (closed) canvas.fillPath();
    canvas.strokePath();
    canvas.abortPath();
}

// The painter keeps the lines of a sheet thin when it zooms in; those of a chart grow with it.
xlsLineAttr Zoomed(xlsLineAttr line, const Painter& painter) {
    constexpr int32_t kWidestLine = 1440;
    // At a zoom of 200 a width of 15 becomes 30; below 100 it is left as it is.
    line.width = std::clamp(line.width, 0, kWidestLine) * std::max(painter.zoom(), 100) / 100;
    return line;
}

}  // namespace

void DrawShadow(Painter& painter, const xlsChartShadow& shadow, SheetRect rect) {
    constexpr int32_t kFarthest = 720;
    rect.offset(painter.twipToPixel(std::clamp(shadow.offset.x, -kFarthest, kFarthest)),
                painter.twipToPixel(std::clamp(shadow.offset.y, -kFarthest, kFarthest)));
    {
        // Limited to this block, so that the figure itself is not drawn with the opacity of the
        // shadow.
        const ScopedValue opacity(painter.canvas.state.opacity, shadow.opacity);
        painter.fillSolidRect(rect, shadow.color);
    }
    // Without a fill the shadow would show through the figure. This changes the fill for the
    // drawShape call that follows, so the painter's fill must be set before DrawShadow is called.
    if (!painter.fillAttr.isVisible()) painter.fillAttr = SolidFill(sheet::kAutomaticBackground);
}

void Scene::draw(Painter& painter, const Figure& figure) const {
    const xlsChartFrameFormat& look = lookOf(figure);
    // Has to come before the next test, because texts are stored with an invisible format.
    if (figure.shape == Shape::text) return textOf(figure).draw(painter, m_texts[figure.first].centre);
    if (look.isInvisible() && !look.shadow) return;
    painter.fillAttr = look.fill;
    painter.lineAttr = Zoomed(look.line, painter);
    painter.pendingShade = figure.shade;
    if (look.opacity < 255 && look.fill.isVisible()) {
        // The canvas has a common opacity for fill and line, so they are drawn separately.
        {
            // Hides the line for the fill pass only; it is restored at the end of the block for
            // the second pass, which draws the line at full opacity.
            const ScopedValue line(painter.lineAttr, NoLine());
            const ScopedValue opacity(painter.canvas.state.opacity, look.opacity);
            drawShape(painter, figure);
        }
        painter.fillAttr = NoFill();
        if (figure.shape == Shape::shadedEllipse) return;
    } else if (look.shadow && figure.shape == Shape::rect) {
        DrawShadow(painter, *look.shadow, figure.bounds);
    }
    drawShape(painter, figure);
}

void Scene::drawShape(Painter& painter, const Figure& figure) const {
    switch (figure.shape) {
        case Shape::rect:
            return painter.drawRect(figure.bounds);
        case Shape::ellipse:
            return painter.ellipse(figure.bounds);
        case Shape::shadedEllipse:
            return painter.drawShadedEllipse(figure.bounds);
        default:
            return DrawPath(painter, pointsOf(figure), figure.shape == Shape::polygon);
    }
}

void Scene::draw(Painter& painter) const {
    // Matches the limits above: the farthest shadow offset is 720, and a line of at most 1440
    // reaches half of that beyond its path. Raising either limit without this one would make
    // figures vanish at the edge of the view.
    constexpr int32_t kReach = 720;  // twips that a line or shadow goes beyond a figure's bounds

    SheetRect seen = SheetRect::fromCorners(painter.getCanvasClip());
    seen.offset(-painter.origin.x, -painter.origin.y);
    seen.inflate(painter.twipToPixel(kReach) + 1, painter.twipToPixel(kReach) + 1);
    std::optional<Painter::Clip> clip;
    for (const Figure& figure : m_figures) {
        // One clip serves a run of consecutive clipped figures and is dropped at the first one
        // that is not clipped.
        if (figure.isClipped && !clip) clip.emplace(painter, painter.toCanvas(m_clip));
        if (!figure.isClipped) clip.reset();
        if (figure.bounds.intersects(seen) && !(clip && clip->isEmpty())) draw(painter, figure);
    }
}

// ---- Finding

bool Scene::contains(const Figure& figure, Point point) const {
    const int32_t tolerance = FingerReach(3);  // beside a line

    const int32_t x = ToInt(std::floor(point.x)), y = ToInt(std::floor(point.y));
    SheetRect box = figure.bounds;
    // Only lines get a tolerance. The bounds must grow by it too, or a touch beside a level line
    // would be rejected here already.
    if (figure.shape == Shape::polyline) box.inflate(tolerance + 1, tolerance + 1);
    if (!box.containsPoint(x, y) || (figure.isClipped && !m_clip.containsPoint(x, y))) return false;
    switch (figure.shape) {
        case Shape::rect:
            return true;
        case Shape::text:
            return PolygonContains(textOf(figure).corners(m_texts[figure.first].centre), point);
        case Shape::polygon:
            return PolygonContains(pointsOf(figure), point);
        case Shape::polyline: {
            const auto points = pointsOf(figure);
            const auto isNear = [&](Point from, Point to) {
                return DistanceToSegment(point, from, to) <= tolerance;
            };
            // The predicate gets each pair of neighbouring points, so this finds the first segment
            // close enough.
            return std::ranges::adjacent_find(points, isNear) != points.end();
        }
        default: {
            const Point offset = point - CentreOf(box);
            // Scales the ellipse to a circle of diameter 1. In a box of 100 by 50, a point 40
            // right of and 10 below the centre gives 0.4 and 0.2, a length of about 0.45, and is
            // inside.
            return Point{offset.x / box.width, offset.y / box.height}.length() <= 0.5;
        }
    }
}

xlsChartItem Scene::hitTest(Point point) const {
    for (const Figure& figure : std::views::reverse(m_figures)) {
        // Figures of kind none are passed over, so a touch reaches what lies beneath them.
        if (figure.item.kind != ItemKind::none && contains(figure, point)) return figure.item;
    }
    return {};
}

std::vector<SheetRect> Scene::textBoxes() const {
    std::vector<SheetRect> boxes;
    for (const auto& [text, centre] : m_texts) {
        // Slanted texts are left out, since an upright box would not describe the space they take.
        if (text.degrees() % 90 == 0) boxes.push_back(RectAround(centre, text.extent()));
    }
    return boxes;
}

std::optional<SheetRect> Scene::boundsOf(const xlsChartItem& item) const {
    std::optional<SheetRect> bounds;
    for (const Figure& figure : m_figures) {
        if (figure.item != item) continue;
        // Starts from the first match, so that an empty rectangle does not enter the union. An
        // item can have several figures, such as the pieces of a long line.
        if (!bounds) bounds = figure.bounds;
        bounds->unionWith(figure.bounds);
    }
    return bounds;
}

}  // namespace kx::chart
