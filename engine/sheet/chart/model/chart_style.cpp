/*
 * Restyles a chart model in place when its style, type or depth changes. Walls and floor are first
 * created or removed to suit the chart, and then take the background colours of the style, since
 * painting skips a face that is absent. Styles 33 to 40 take their backgrounds from a table by
 * column, 41 to 48 share one dark pair with white text, and the others have none. Separate helpers
 * carry the colour of a series between a filled shape and a line, so that it survives the change.
 */
#include "engine/sheet/chart/model/chart_style.h"

namespace kx::chart {

using sheet::ExplicitColor;

namespace {

struct Backgrounds {
    uint32_t walls;  // also the plot area of a flat chart
    uint32_t floor;
};
constexpr Backgrounds kDarkBackgrounds{0x3F3F3F, 0x303030};
// By the style's column.
constexpr Backgrounds kTintedBackgrounds[] = {
    {0xFFF0EA, 0xC1B6B2}, {0xE8E8E8, 0xB0B0B0}, {0xE8E8E8, 0xB0B0B0}, {0xEAEEF6, 0xB2B5BA},
    {0xF6EAEA, 0xBAB2B2}, {0xF0F5EB, 0xB6B9B3}, {0xEEEBF1, 0xB5B3B7}, {0xEAF2F7, 0xB2B8BB},
};

// Pies and flat charts lose their walls and floor. Elsewhere a face that exists keeps its format,
// so that calling this again does no harm.
void ProvideWalls(xlsChartModel& chart) {
    xlsChartData& data = chart.data;
    if (!chart.is3D() || !chart.isNotPie()) {
        data.backWall = data.sideWall = data.floor = std::nullopt;
        return;
    }
    if (!data.backWall) data.backWall = xlsChartFrameFormat{.line = NoLine()};
    if (!data.sideWall) data.sideWall = xlsChartFrameFormat{.line = NoLine()};
    if (!data.floor) data.floor.emplace();
}

void FillBackgrounds(xlsChartModel& chart, const Backgrounds& colors) {
    const auto fill = [](std::optional<xlsChartFrameFormat>& face, uint32_t rgb) {
        // A fill that was set explicitly stays. A new face passes this test as long as its fill is
        // automatic.
        if (face && face->fill.automatic) face->fill = SolidFill(ExplicitColor(rgb));
    };
    fill(chart.data.backWall, colors.walls);
    fill(chart.data.sideWall, colors.walls);
    fill(chart.data.floor, colors.floor);
    // Unlike the faces, the plot area is overwritten whatever it had; adaptToDepth() therefore
    // saves its fill first.
    if (!chart.is3D()) chart.data.plotArea.fill = SolidFill(ExplicitColor(colors.walls));
}

void SetTextColors(xlsChartModel& chart, ColorValue color) {
    chart.chartArea.color = chart.title.color = chart.legend.color = color;
    chart.data.forEachAxis([&](xlsChartAxis& axis) {
        axis.tickLabels.color = color;
        if (axis.title) axis.title->color = color;
    });
    if (chart.data.leaderLines.isVisible()) chart.data.leaderLines.line.setColor(color);
}

void GiveLineColor(xlsChartFrameFormat& frame, xlsChartMarker& marker, ColorValue color, MarkerType type) {
    constexpr int32_t kLineWidth = 20;
    frame.line = SolidLine(color, kLineWidth);
    marker = {.automatic = false, .type = type, .borderColor = color, .fillColor = color};
}

// A line with the colour that the user has given to the series as columns or bands.
void TurnIntoLine(xlsChartSeries& series) {
    // Automatic formats suit every type, so there is nothing to transfer.
    if (series.frame.isAutomatic()) return;
    if (series.frame.fill.automatic || !series.frame.fill.isVisible()) {
        // There is no fill colour to take over, and with its line hidden too the series would
        // vanish as a line.
        if (!series.frame.line.isVisible()) series.frame.line = AutomaticLine();
        return;
    }
    const ColorValue color = series.frame.fill.foreColor;
    const MarkerType markerType = xlsChartMarker::defaultType(series.formatIndex);
    GiveLineColor(series.frame, series.marker, color, markerType);
    for (auto& [index, point] : series.points) {
        // Points with a format of their own get the marker type of the series, so that their
        // markers differ in colour but not in shape.
        if (!point.frame.isAutomatic()) GiveLineColor(point.frame, point.marker.emplace(), color, markerType);
    }
}

// The whole frame is replaced, so the band keeps the line's colour but not its width.
void TurnIntoBand(xlsChartSeries& series) {
    const xlsLineAttr line = series.frame.line;
    if (line.automatic || !line.isVisible()) return;
    series.frame = {.fill = SolidFill(line.color)};
}

}  // namespace

void adaptToDepth(xlsChartModel& chart) {
    if (chart.type == ChartType::line) {
        chart.data.forEachSeries([&](xlsChartSeries& series) {
            if (!series.trendline) chart.is3D() ? TurnIntoBand(series) : TurnIntoLine(series);
        });
    }
    const bool isDark = IsDarkStyle(chart.style);
    if (!chart.isNotPie() || !(IsTintedStyle(chart.style) || isDark)) return;
    // The table starts with column 0, which is style 40; style 33 takes the second entry.
    const Backgrounds colors = isDark ? kDarkBackgrounds : kTintedBackgrounds[StyleColumn(chart.style)];
    const xlsFillAttr walls = SolidFill(ExplicitColor(colors.walls)),
                      around = isDark ? SolidFill(kBlack) : NoFill();
    xlsFillAttr& plot = chart.data.plotArea.fill;
    // Taken before FillBackgrounds(), which overwrites the fill of a flat chart.
    const xlsFillAttr before = plot;
    ProvideWalls(chart);
    FillBackgrounds(chart, colors);
    // The fill counts as the style's if it is invisible or is what the style gives to a flat or a
    // 3-D chart. With style 35, a plot area of 0xEAEEF6 becomes unfilled when the chart turns 3-D,
    // while a red one stays red.
    const bool isOfStyle = !before.isVisible() || before == walls || before == around;
    plot = !isOfStyle ? before : chart.is3D() ? around : walls;
}

void applyStyleDefaults(xlsChartModel& chart) {
    ProvideWalls(chart);
    if (IsTintedStyle(chart.style)) FillBackgrounds(chart, kTintedBackgrounds[StyleColumn(chart.style)]);
    if (!IsDarkStyle(chart.style)) return;
    FillBackgrounds(chart, kDarkBackgrounds);
    // Replaces the wall colour that FillBackgrounds() has just given to a flat pie. In a 3-D chart
    // the walls have that colour, and the area around them is black.
    if (chart.is3D() || !chart.isNotPie()) chart.data.plotArea.fill = SolidFill(kBlack);
    chart.chartArea.frame.fill.setForeColor(kBlack);
    SetTextColors(chart, kWhite);
}

void setStyle(xlsChartModel& chart, int32_t style) {
    if (style < 1 || style > xlsChartModel::kStyleCount) return;
    chart.style = style;
    chart.styleApplied = true;
    chart.chartArea.frame = {.line = SolidLine(kGrey, 1)};
    chart.title.frame = chart.legend.frame = chart.data.plotArea = xlsChartFrameFormat::invisible();
    // Old walls would keep their explicit fills; applyStyleDefaults() makes new ones that can take
    // the colours of the style.
    chart.data.backWall = chart.data.sideWall = chart.data.floor = std::nullopt;
    chart.data.forEachSeries([](xlsChartSeries& series) {
        // A scatter series or stock chart without lines has none because of its type, not its style.
        const bool hasNoLine = !series.frame.line.automatic && !series.frame.line.isVisible();
        series.frame = {.line = hasNoLine ? NoLine() : AutomaticLine()};
        series.marker.borderColor = series.marker.fillColor = std::nullopt;
        for (auto& [index, point] : series.points) point.frame = {};
    });
    // Must come before the defaults of the style, which turn the texts white in a dark one.
    SetTextColors(chart, kBlack);
    applyStyleDefaults(chart);
}

void resetForNewChart(xlsChartModel& chart) {
    chart.chartArea.frame = {.line = SolidLine(sheet::kAutomaticForeground, 20)};
    if (!chart.isNotPie()) chart.data.plotArea = xlsChartFrameFormat::invisible();
    chart.data.valueAxis.majorGrid.line = AutomaticLine();
    chart.data.valueAxis.majorTicks.type = chart.data.categoryAxis.majorTicks.type = TickType::outside;
    chart.legend.setShown(true);
}

void changeChartType(xlsChartModel& chart, ChartType type) {
    const ChartType before = std::exchange(chart.type, type);
    if (before == type) return;
    // From pie to column the fills of the points go; from pie to doughnut they stay, since each
    // slice still needs its own.
    const bool dropsPointColors =
        before == ChartType::surface || (IsPieOrDoughnut(before) && !IsPieOrDoughnut(type));
    chart.data.forEachSeries([&](xlsChartSeries& series) {
        if (series.trendline) return;
        for (auto& [index, point] : series.points) {
            if (dropsPointColors) point.frame.fill = {};
        }
        if (type == ChartType::line) TurnIntoLine(series);
    });
}

}  // namespace kx::chart
