/*
 * Lays out and draws a radar, with all its geometry resting on m_centre and m_radius. The layout
 * first shrinks the radius until the category names fit, and only then fits the value scale, since
 * rings, spokes and series all go through pointAt. Unfilled series are handed to the line view as
 * a ring, while filled ones become polygons here. Names are placed before the value labels, which
 * have to give way to them.
 */
#include "engine/sheet/chart/plot/radar_plot.h"

#include "engine/sheet/chart/plot/series_views.h"

namespace kx::chart {

namespace {

constexpr int32_t kMostSpokes = 120;
constexpr xlsChartItem kCategoryAxis{.kind = ItemKind::axis, .axis = AxisId::category};

// Every category has a spoke up to 120 of them; 121 give a step of 120 / 120 + 1 = 2. The step is
// at least 1, so loops that add it always advance.
int32_t SpokeStep(const ViewContext& context) { return (context.values.pointCount() - 1) / kMostSpokes + 1; }

}  // namespace

Point xlsChartRadarPlot::directionOf(int32_t category) const {
    // With 5 categories, category 1 lies at 72 degrees, or at -72 on a reversed axis.
    const double degrees = 360.0 * category / m_context.values.pointCount();
    return Bearing(m_context.data.categoryAxis.scale.reverse ? -degrees : degrees);
}

std::vector<std::pair<int32_t, TextBlock>> xlsChartRadarPlot::categoryLabels() const {
    constexpr int32_t kMostLines = 3;

    const xlsChartAxis& axis = m_context.data.categoryAxis;
    std::vector<std::pair<int32_t, TextBlock>> labels;
    if (!axis.hasTickLabels() || !m_context.data.radarAxisLabels) return labels;
    const TextStyle style{m_context.styleOf(axis.tickLabels).font};
    const int32_t width = m_context.area.width;
    for (int32_t category = 0; category < m_context.values.pointCount(); category += SpokeStep(m_context)) {
        // A name is as wide as its widest word, but between a fifth and two fifths of the area:
        // 100 to 200 pixels of 500.
        std::u16string text = m_context.values.categoryText(category);
        const int32_t length =
            std::clamp(WidestWord(m_context.painter, style, text), width / 5, width * 2 / 5);
        labels.emplace_back(category,
                            TextBlock(m_context.painter, style, std::move(text), length, kMostLines));
    }
    return labels;
}

// The box of a category's name, beyond the end of its spoke.
SheetRect xlsChartRadarPlot::labelBox(int32_t category, const TextBlock& text) const {
    const Point direction = directionOf(category);
    const Size size = text.size();
    // The box is centred on an upright spoke, and lies wholly to one side once the spoke's x
    // reaches a quarter. At 72 degrees x is about 0.95, so the box moves by half its width.
    const Point outwards{std::clamp(direction.x * 4, -1.0, 1.0) * size.width / 2,
                         direction.y * size.height / 2};
    // The label at the top also leaves room for that of the highest value.
    const int32_t gap = m_context.lineHeight(m_context.styleOf(m_context.data.valueAxis.tickLabels)) /
                        (category == 0 ? 2 : 3);
    return RectAround(m_centre + direction * (m_radius + gap + 1) + outwards, size);
}

void xlsChartRadarPlot::drawSpokes() const {
    const xlsChartData& data = m_context.data;
    // Visible gridlines of the category axis decide the look of the spokes. Failing those it is
    // the line of the value axis, or of the category axis if the former is deleted or invisible.
    const xlsChartAxis& axis =
        data.valueAxis.deleted || !data.valueAxis.line.isVisible() ? data.categoryAxis : data.valueAxis;
    const xlsLineAttr& own =
        data.categoryAxis.majorGrid.isVisible() ? data.categoryAxis.majorGrid.line : axis.line;
    for (int32_t category = 0; category < m_context.values.pointCount(); category += SpokeStep(m_context)) {
        m_context.scene.addLine(kCategoryAxis, m_context.formats.lineOf(own), m_centre, pointAt(category, 1));
    }
}

void xlsChartRadarPlot::drawOne(const SeriesValues& series, const ValueScale& scale) {
    const bool isFilled = m_context.data.isFilledRadar();
    std::vector<std::optional<Point>> places(m_context.values.pointCount());
    Polygon outline;
    for (int32_t point = 0; point < std::ssize(places); ++point) {
        // Values beyond the ends of the scale are held at the centre or on the outer ring.
        if (series.has(point))
            places[point] = pointAt(point, std::clamp(scale.position(series.y[point]), 0.0, 1.0));
        // The outline has corners on the drawn spokes only, and a missing value pulls its corner
        // to the centre. The ring of the line view leaves a gap there instead.
        if (point % SpokeStep(m_context) == 0) outline.push_back(places[point].value_or(m_centre));
        // Filled series never reach the line view, so their labels are placed here.
        if (isFilled && places[point]) m_labels.placeAtPoint(series, point, *places[point]);
    }
    if (isFilled)
        return m_context.scene.addPolygon(SeriesItem(series), m_context.formats.frameOf(series.model),
                                          outline);
    // Far more points than spokes would only blacken the circle.
    const int32_t stride =
        static_cast<int32_t>(std::ssize(places) * std::ssize(m_context.values.plotted()) / kMaxPoints + 1);
    // The stride only serves as a test: once the points of all series together reach kMaxPoints,
    // the unfilled outline of at most 120 corners stands in for the line and its markers.
    if (stride > 1) {
        return m_context.scene.addPolygon(SeriesItem(series),
                                          {NoFill(), m_context.formats.frameOf(series.model).line}, outline);
    }
    xlsChartLineSeriesView(m_context, m_labels, series).drawRing(places, m_context.area);
}

SheetRect xlsChartRadarPlot::draw(const PlotPlace& place) {
    const auto labels = categoryLabels();
    m_centre = CentreOf(place.rect).rounded();
    m_radius = std::min(place.rect.width, place.rect.height) / 2.0;
    const double leastRadius = m_radius / 3;
    for (const auto& [category, text] : labels) {
        // The radius gives way by one percent, but at least one pixel, until MovedInto has nothing
        // to move, and stops near a third of its first size. An inner place is the size of the
        // radar itself, so there the names may stick out.
        while (!place.isInner && m_radius - 1 > leastRadius &&
               MovedInto(labelBox(category, text), place.rect) != labelBox(category, text)) {
            m_radius -= std::max(m_radius / 100, 1.0);
        }
    }
    const SheetRect square =
        RectBetween(m_centre - Point{m_radius, m_radius}, m_centre + Point{m_radius, m_radius});

    xlsChartAxisGroupView axes(m_context, valueRange(m_context));
    const Track upright = [this](double position) { return pointAt(0, position); };
    // The scale is fitted to the final radius, so this must follow the loop above.
    axes.getValueAxisView().fitScale(m_radius, false);
    axes.getValueAxisView().layout({upright, Side::left, upright, Side::left});

    m_context.scene.addRect(kItem, m_context.data.plotArea, square);
    axes.getValueAxisView().drawGridlines([this](double position) {
        Polygon ring;
        for (int32_t category = 0; category < m_context.values.pointCount();
             category += SpokeStep(m_context)) {
            ring.push_back(pointAt(category, position));
        }
        // Repeating the first corner closes the ring.
        ring.push_back(ring.front());
        return ring;
    });
    // Filled series would cover the spokes, so for them the spokes are drawn afterwards.
    if (!m_context.data.isFilledRadar()) drawSpokes();
    for (const SeriesValues* series : m_context.values.plotted()) drawOne(*series, axes.valueScale(0));
    if (m_context.data.isFilledRadar()) drawSpokes();
    axes.getValueAxisView().drawLine();

    std::vector<SheetRect> taken;
    for (const auto& [category, text] : labels) {
        const SheetRect box = MovedInto(labelBox(category, text), m_context.area);
        // The earlier category wins where names collide, so the one at the top is always kept.
        if (OverlapsAny(box, taken)) continue;
        taken.push_back(box);
        m_context.scene.addText(kCategoryAxis, text, CentreOf(box));
    }
    // Value labels that would lie over a name are left out.
    axes.getValueAxisView().drawLabels();
    return square;
}

}  // namespace kx::chart
