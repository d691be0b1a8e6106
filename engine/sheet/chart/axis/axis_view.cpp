/*
 * Lays out and draws one axis from its scale. fitScale lets the scale choose its steps for the
 * length of the axis; layout then stores the place of the axis and fits the labels to that scale.
 * The bounds, titles and drawing methods read what layout stored, so it has to run before them.
 * Positions from 0 to 1 come from the scale and become points through the tracks in m_place.
 */
#include "engine/sheet/chart/axis/axis_view.h"

#include "engine/sheet/chart/axis/data_table.h"

namespace kx::chart {

// The context and the axis model are kept as references and must outlive the view. An axis with
// this id must exist, since getAxis is dereferenced at once.
xlsChartAxisView::xlsChartAxisView(const ViewContext& context, AxisId id, std::unique_ptr<AxisScale> scale)
    : m_context(context),
      m_id(id),
      m_model(*context.data.getAxis(id)),
      m_pScale(std::move(scale)),
      m_title(xlsChartTitleView::ofAxis(context, id)),
      m_pUnitsView(xlsChartTitleView::ofDisplayUnits(context, id)) {}

// ---- Layout

void xlsChartAxisView::fitScale(double length, bool isHorizontal) {
    const FullSize fullSize(m_context.painter);
    const TextStyle style = m_context.styleOf(m_model.tickLabels);
    // Without tick labels each text has a width of 0. The lambda refers to locals, so the scale
    // may use it only during this call.
    const auto widthOf = [&](const std::u16string& text) {
        return m_model.hasTickLabels() ? TextBlock(m_context.painter, style, text).extent().width : 0;
    };
    m_pScale->fitToAxis({fullSize.lengthOf(length), m_context.lineHeight(style), isHorizontal, widthOf});
}

// A mark that crosses the axis has half its length on either side.
int32_t xlsChartAxisView::reachOf(const xlsChartTickMark& mark) const {
    return m_context.toPixels(mark.length) / (mark.type == TickType::cross ? 2 : 1);
}

int32_t xlsChartAxisView::getOuterExtent() const {
    const xlsChartTickMark& mark = m_model.majorTicks;
    const bool reachesOut =
        !m_model.deleted && (mark.type == TickType::outside || mark.type == TickType::cross);
    return reachesOut ? reachOf(mark) : 0;
}

// The place is stored and the old labels are dropped before the early returns, so an axis without
// labels can still draw its line, and a second call keeps nothing of the first.
void xlsChartAxisView::layout(AxisPlace place) {
    constexpr int32_t kLargestOffset = 1000;

    m_place = std::move(place);
    m_labels.clear();
    m_groups = {};
    // Seen from its end, an axis of a 3-D chart is a point.
    if (!m_model.hasTickLabels() || getAxisLength() < 2) return;
    // The header of the data table names the categories instead.
    if (m_id == AxisId::category && DataTableView::isShown(m_context)) return;
    const int32_t lineHeight = m_context.lineHeight(m_context.styleOf(m_model.tickLabels));
    // An offset of 100 at a line height of 15 gives 5 pixels beyond the tick marks. Dividing last
    // keeps the integer arithmetic exact to the pixel.
    const int32_t distance =
        getOuterExtent() + lineHeight * std::clamp(m_model.labelOffset, 0, kLargestOffset) / 300;
    m_labels = fitLabels(m_context, m_model, *m_pScale,
                         {m_place.labels, m_place.labelSide, distance, deepestLabel(distance)});
    // Groups start beyond the deepest of m_labels, so those are fitted first.
    if (m_id == AxisId::category && !m_pScale->hasNumbers() && !m_model.categoryScale.joinsLevels)
        layoutGroups(distance);
}

int32_t xlsChartAxisView::deepestLabel(int32_t distance) const {
    SheetRect room = m_context.room;
    cutTitles(room);
    const auto across = [this](const SheetRect& rect) {
        return IsLeftOrRight(m_place.labelSide) ? rect.width : rect.height;
    };
    // With 400 pixels of room, 500 of area and a distance of 10 the limits are 290 and 200, so
    // labels may be 200 deep. The result is at least 1 even if the distance uses up the room.
    return std::max(std::min(across(room) * 3 / 4 - distance, across(m_context.area) * 2 / 5), 1);
}

void xlsChartAxisView::layoutGroups(int32_t distance) {
    int32_t depth = 0;
    for (const TickLabel& label : m_labels)
        depth = std::max(depth, IsLeftOrRight(m_place.labelSide) ? label.box.width : label.box.height);
    m_groups =
        FitGroupLabels(m_context, m_model, *m_pScale, {m_place.labels, m_place.labelSide, distance + depth});
}

void xlsChartAxisView::unionBounds(SheetRect& bounds) const {
    for (const TickLabel& label : m_labels) bounds.unionWith(label.box);
    for (const TickLabel& label : m_groups.labels) bounds.unionWith(label.box);
    // Without a reach the axis line itself still counts.
    const Point reach = Towards(m_place.outside) * getOuterExtent();
    bounds.unionWith(RectBetween(m_place.line(0) + reach, m_place.line(1) + reach));
}

void xlsChartAxisView::cutTitles(SheetRect& room) const {
    for (const auto* title : {&m_title, &m_pUnitsView}) {
        // The second title is measured in the room that the first has left.
        if (*title) CutSide(room, m_place.labelSide, (*title)->depthIn(room, m_place.labelSide) + titleGap());
    }
}

// ---- Drawing

std::vector<double> xlsChartAxisView::spaced(std::vector<double> positions) const {
    constexpr double kClosest = 3;  // pixels
    // Thinning goes by number, not by measured gaps: 1000 positions on 600 pixels give a stride of
    // 6, while 100 give 1 and stay as they are. The lower limit of 1 avoids a division by zero on
    // an axis without length.
    const auto stride = static_cast<size_t>(positions.size() * kClosest / std::max(getAxisLength(), 1.0)) + 1;
    std::vector<double> kept;
    for (size_t i = 0; i < positions.size(); i += stride) kept.push_back(positions[i]);
    return kept;
}

void xlsChartAxisView::drawGridlines(const std::function<Polygon(double)>& across) const {
    const auto draw = [&](ItemKind kind, const xlsChartLines& lines, std::vector<double> positions) {
        const xlsLineAttr line = m_context.formats.lineOf(lines.line);
        for (double position : spaced(std::move(positions))) {
            const Polygon points = across(position);
            if (points.size() == 2) {
                m_context.scene.addLine(xlsChartItem::ofAxis(kind, m_id), line, points[0], points[1]);
            } else {
                m_context.scene.addPolyline(xlsChartItem::ofAxis(kind, m_id), line, points);
            }
        }
    };
    // Minor ticks may include the major ones, as in CategoryScale, so a position can get a line of
    // both kinds, the minor one first.
    if (m_model.minorGrid.isVisible())
        draw(ItemKind::minorGridlines, m_model.minorGrid, m_pScale->minorTicks());
    if (m_model.majorGrid.isVisible())
        draw(ItemKind::majorGridlines, m_model.majorGrid, m_pScale->majorTicks());
}

xlsLineAttr xlsChartAxisView::plainLine() const {
    xlsLineAttr line = m_context.formats.lineOf(m_model.line);
    line.startArrow = line.endArrow = {};
    return line;
}

void xlsChartAxisView::drawTicks(const xlsChartTickMark& mark, const std::vector<double>& positions) const {
    const Point reach = Towards(m_place.outside) * reachOf(mark);
    const xlsLineAttr line = plainLine();
    for (double position : spaced(positions)) {
        const Point at = m_place.line(position);
        // With a reach of 4 a mark runs from 0 to 4 outside, from -4 to 0 inside, and from -4 to 4
        // if it crosses.
        m_context.scene.addLine(xlsChartItem::ofAxis(ItemKind::axis, m_id), line,
                                mark.type == TickType::outside ? at : at - reach,
                                mark.type == TickType::inside ? at : at + reach);
    }
}

void xlsChartAxisView::drawLine() const {
    if (m_model.deleted || getAxisLength() < 2) return;
    // At a start() of 0 the line runs from 0 to 1, at 1 it runs back, and its arrows turn with it.
    m_context.scene.addLine(xlsChartItem::ofAxis(ItemKind::axis, m_id),
                            m_context.formats.lineOf(m_model.line), m_place.line(m_pScale->start()),
                            m_place.line(1 - m_pScale->start()));
    if (m_model.minorTicks.type != TickType::none) drawTicks(m_model.minorTicks, m_pScale->minorTicks());
    if (m_model.majorTicks.type != TickType::none) drawTicks(m_model.majorTicks, m_pScale->majorTicks());
}

void xlsChartAxisView::drawLabels() const {
    // Where labels of two axes overlap, that of the axis that was drawn first is kept.
    const std::vector<SheetRect> others = m_context.scene.textBoxes();
    const xlsChartItem item = xlsChartItem::ofAxis(ItemKind::axis, m_id);
    for (const auto& [text, box] : m_labels) {
        // The other boxes were taken before this loop, so labels of this axis can't push each
        // other out. Less height is tested than the box has, which lets close lines pass. The box
        // of a slanted label is larger than its text and isn't tested.
        SheetRect ink = box;
        ink.inflate(0, -box.height / 4);
        if (text.degrees() % 90 == 0 && OverlapsAny(ink, others)) continue;
        m_context.drawText(item, m_model.tickLabels, text, box);
    }
    for (const auto& [text, box] : m_groups.labels) m_context.drawText(item, m_model.tickLabels, text, box);
    for (const auto& [from, to] : m_groups.borders) m_context.scene.addLine(item, plainLine(), from, to);
}

void xlsChartAxisView::drawTitles(const SheetRect& labelled, const SheetRect& plot) const {
    const Side side = m_place.labelSide;
    const auto beyondLabels = [&](double position) {
        const Point along = m_place.line(position), edge = EdgeOf(labelled, side);
        return IsLeftOrRight(side) ? Point{edge.x, along.y} : Point{along.x, edge.y};
    };
    int32_t distance = titleGap();
    if (m_pUnitsView) {
        // It ends where the axis does.
        const Size size = m_pUnitsView->size();
        // The title is centred half its size before the end: 40 pixels on an axis of 200 give 1 -
        // 20 / 200 = 0.9. On a very short axis the divisor half + 1 keeps the position above 0.
        const double half = (IsLeftOrRight(side) ? size.height : size.width) / 2.0;
        m_pUnitsView->draw(
            RectBeside(beyondLabels(1 - half / std::max(getAxisLength(), half + 1)), side, distance, size),
            plot);
        distance += m_pUnitsView->thickness(side) + titleGap();
    }
    if (m_title) m_title->draw(RectBeside(beyondLabels(0.5), side, distance, m_title->size()), plot);
}

}  // namespace kx::chart
