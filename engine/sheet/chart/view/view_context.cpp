/*
 * Converts the model's twips, fractions and fonts into pixels, styles and rectangles for the
 * views, and adds framed texts and markers to the scene. A view measures with framedExtent, places
 * the result with one of the manual layout methods, and passes the box to drawText; both ends use
 * the same frame margin, so the box must have the measured size. Manual positions are moved into
 * the chart's area at the end. FullSize stands apart and changes the painter's zoom for a scope.
 */
#include "engine/sheet/chart/view/view_context.h"

#include "engine/sheet/model/workbook.h"
#include "engine/sheet/paint/painter.h"

namespace kx::chart {

namespace {

constexpr int32_t kInset = 144;     // twips
constexpr int32_t kFullSize = 100;  // percent

// A fraction of an extent in pixels. Limited, since files may contain any number.
int32_t Share(double fraction, int32_t extent) {
    constexpr double kFarthest = 4;
    return RoundToInt(std::clamp(fraction, -kFarthest, kFarthest) * extent);
}

// With an extent of 400, a value of 0.1 means pixel 40 in edge mode, but 40 pixels beyond the
// automatic start in factor mode.
int32_t StartOf(const xlsChartManualLayout::Fraction& fraction, int32_t automatic, int32_t extent) {
    if (!fraction.isSet()) return automatic;
    return Share(fraction.value, extent) + (fraction.mode == LayoutMode::factor ? automatic : 0);
}

// In edge mode the value is the far edge, so the start is taken off: 0.75 of 400 with a start at
// 100 leaves 200. A length that is not positive falls back to the automatic one.
int32_t LengthOf(const xlsChartManualLayout::Fraction& fraction, int32_t automatic, int32_t start,
                 int32_t extent) {
    const int32_t length = Share(fraction.value, extent) - (fraction.mode == LayoutMode::edge ? start : 0);
    return fraction.isSet() && length > 0 ? length : automatic;
}

}  // namespace

// The zoom is saved in the initialiser list, before it is changed here, and the destructor
// restores it. Nested objects must therefore end in reverse order.
FullSize::FullSize(Painter& painter) : m_painter(painter), m_zoom(painter.zoom()) {
    painter.setZoom(kFullSize);
}
FullSize::~FullSize() { m_painter.setZoom(m_zoom); }

// At a zoom of 200, 50 pixels on the screen are 25 at full size.
double FullSize::lengthOf(double pixels) const { return pixels * kFullSize / m_zoom; }

// The painter, chart and scene are kept by reference and must outlive the context. `room` starts
// as the whole area and may be reduced later, while `area` stays. The inset shrinks with small
// charts: one of 100 by 60 pixels gets at most 5.
ViewContext::ViewContext(Painter& measurer, const xlsChart& shown, const SheetRect& rect, Scene& target)
    : painter(measurer),
      chart(shown),
      data(shown.data),
      values(shown),
      formats(shown),
      scene(target),
      area(rect),
      room(rect),
      inset(std::min({measurer.twipToPixel(kInset), rect.width / 20, rect.height / 12})) {}

// Negative widths count as 0, and nothing is longer than an inch.
int32_t ViewContext::toPixels(int32_t twips) const {
    constexpr int32_t kLongest = 1440;
    return painter.twipToPixel(std::clamp(twips, 0, kLongest));
}

TextStyle ViewContext::styleOf(const xlsChartText& text) const {
    constexpr int32_t kSmallestFont = 20, kLargestFont = 8180;

    // The font is a copy, so the limits and the colour below do not reach the workbook.
    TextStyle style{painter.workbook.fonts[chart.getFontIndex(text)]};
    style.font.height = std::clamp(style.font.height, kSmallestFont, kLargestFont);
    style.font.color = chart.getColor(text).value_or(style.font.color);
    if (text.hAlign == HorizontalAlignment::left) style.alignment = sheet::TextAlignX::left;
    if (text.hAlign == HorizontalAlignment::right) style.alignment = sheet::TextAlignX::right;
    style.degrees = DegreesOfRotation(text.rotation);
    style.stacked = text.rotation == kStackedText;
    return style;
}

int32_t ViewContext::frameMargin(const xlsChartText& format) const {
    constexpr int32_t kMargin = 30;
    if (format.frame.isInvisible()) return 0;
    // The line's width is added to the padding, so that a thick frame does not touch the text.
    // framedExtent counts the margin on both sides.
    return toPixels(kMargin) + (format.frame.line.isVisible() ? toPixels(format.frame.line.width) : 0);
}

Size ViewContext::framedExtent(const xlsChartText& format, const TextBlock& text) const {
    const Size extent = text.extent();
    return {extent.width + 2 * frameMargin(format), extent.height + 2 * frameMargin(format)};
}

void ViewContext::drawText(const xlsChartItem& item, const xlsChartText& format, TextBlock text,
                           const SheetRect& box) const {
    if (text.isEmpty()) return;
    // At right angles the frame is the box itself. At other angles the box is only the bounding
    // box, so the frame follows the corners of the turned text.
    if (!format.frame.isInvisible() && text.degrees() % 90 == 0) {
        scene.addRect(item, format.frame, box);
    } else if (!format.frame.isInvisible()) {
        scene.addPolygon(item, format.frame, text.corners(CentreOf(box), frameMargin(format)));
    }
    // The text comes after its frame to be drawn on top of it, and is moved only now because the
    // frame still needed its corners.
    scene.addText(item, std::move(text), CentreOf(box));
}

void ViewContext::drawMarker(const xlsChartItem& item, const xlsChartMarker& marker, Point centre,
                             int32_t size) const {
    constexpr int32_t kOutline = 15;  // twips

    // An even edge has a whole half, so with the rounded centre the corners fall on whole pixels:
    // 7 becomes 8, which is 4 to each side.
    const int32_t edge = std::max((toPixels(size) + 1) & ~1, 2);
    // A colour is read only if its fill or border is in use, and must then be set.
    const xlsChartFrameFormat look{marker.noFill ? NoFill() : SolidFill(*marker.fillColor),
                                   marker.noBorder ? NoLine() : SolidLine(*marker.borderColor, kOutline)};
    // Shapes without an area can show their fill colour only as their line.
    const xlsLineAttr stroke =
        marker.noBorder && !marker.noFill ? SolidLine(*marker.fillColor, kOutline) : look.line;
    centre = centre.rounded();
    // Takes coordinates from -1 to 1 with y pointing down, so at(0, -1) is the middle of the top
    // edge.
    const auto at = [&](double x, double y) { return centre + Point{x, y} * (edge / 2.0); };
    switch (marker.type) {
        case MarkerType::none:
            return;
        case MarkerType::diamond:
            return scene.addPolygon(item, look, std::array{at(0, -1), at(1, 0), at(0, 1), at(-1, 0)});
        case MarkerType::triangle:
            return scene.addPolygon(item, look, std::array{at(0, -1), at(1, 1), at(-1, 1)});
        case MarkerType::triangleDown:
            return scene.addPolygon(item, look, std::array{at(0, 1), at(1, -1), at(-1, -1)});
        case MarkerType::circle:
            return scene.addEllipse(item, look, RectAround(centre, {edge, edge}));
        case MarkerType::shortBar:
        case MarkerType::longBar:
            return scene.addRect(item, look, RectAround(centre, {edge, std::max(edge / 5, 2)}));
        case MarkerType::star:
            // A star is the cross of the next case with a vertical line through it.
            scene.addLine(item, stroke, at(0, -1), at(0, 1));
            [[fallthrough]];
        case MarkerType::x:
            scene.addLine(item, stroke, at(-1, -1), at(1, 1));
            return scene.addLine(item, stroke, at(1, -1), at(-1, 1));
        case MarkerType::plus:
            scene.addLine(item, stroke, at(0, -1), at(0, 1));
            return scene.addLine(item, stroke, at(-1, 0), at(1, 0));
        default:
            return scene.addRect(item, look, RectAround(centre, {edge, edge}));
    }
}

SheetRect ViewContext::applyManualLayout(const xlsChartManualLayout& layout, SheetRect rect) const {
    const auto scaled = [](int32_t units, int32_t extent) {
        return Share(static_cast<double>(units) / xlsChartManualLayout::kChartUnits, extent);
    };
    // The layout's rectangle gives the position only if neither fraction does. Its units are
    // shares of the whole chart.
    if (layout.hasRect() && !layout.autoPosition && !layout.x.isSet() && !layout.y.isSet()) {
        rect.setPosition(scaled(layout.rect.x, area.width), scaled(layout.rect.y, area.height));
    }
    if (layout.rect.hasArea() && !layout.autoSize) {
        rect.setSize(scaled(layout.rect.width, area.width), scaled(layout.rect.height, area.height));
    }
    // The position must be final before the size is set, because lengths in edge mode are counted
    // from it.
    rect.setPosition(StartOf(layout.x, rect.x, area.width), StartOf(layout.y, rect.y, area.height));
    // The limits require an area of at least one pixel each way. A size no larger than the area
    // lets the last step move the rectangle inside.
    rect.setSize(std::clamp(LengthOf(layout.width, rect.width, rect.x, area.width), 1, area.width),
                 std::clamp(LengthOf(layout.height, rect.height, rect.y, area.height), 1, area.height));
    return MovedInto(rect, area);
}

SheetRect ViewContext::applyManualOffset(const xlsChartManualLayout& layout, SheetRect rect,
                                         const SheetRect& base, int32_t units) const {
    // If either fraction is set, the offsets are ignored, and the direction without a fraction
    // stays automatic. Fractions refer to the chart, not to `base`.
    if (layout.x.isSet() || layout.y.isSet()) {
        rect.setPosition(StartOf(layout.x, rect.x, area.width), StartOf(layout.y, rect.y, area.height));
    } else if (!layout.isAutoPosition()) {
        // An offset of 100 in units of 1000 with a base 400 wide moves the rectangle by 40 pixels.
        rect.offset(Share(static_cast<double>(layout.rect.x) / units, base.width),
                    Share(static_cast<double>(layout.rect.y) / units, base.height));
    }
    return MovedInto(rect, area);
}

}  // namespace kx::chart
