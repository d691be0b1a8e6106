/*
 * Turns the codes and choices of the chart dialog into changes of the chart model, and back.
 * SetChartKind does most of the work: it stores the new type, refits series and plot to it while
 * the type before is still at hand, then settles grouping, overlap and depth, each step reading
 * what the earlier ones stored. StartNewChart runs the same path with isNew set and then lays
 * fonts and colours over the result. The title setters first compare a text with the one shown, so
 * that confirming the dialog unchanged does not cut a title off from its cells.
 */
#include "engine/sheet/chart/edit/chart_options.h"

#include <algorithm>

#include "engine/sheet/chart/model/chart_style.h"
#include "engine/sheet/chart/model/chart_values.h"
#include "engine/sheet/model/workbook.h"

namespace kx::chart {

using enum ChartType;

namespace {

// By the app's codes.
constexpr ChartType kTypes[] = {column,   bar,   pie,     line,   scatter, area,
                                doughnut, radar, surface, bubble, stock,   steppedArea};
constexpr LegendPosition kLegendSides[] = {LegendPosition::left, LegendPosition::top, LegendPosition::right,
                                           LegendPosition::bottom, LegendPosition::corner};

// A series keeps its colour, from line to fill and back, except where colours vary by point.
void CarryColor(const xlsChartModel& chart, ChartType before, xlsChartSeries& series) {
    // Tested against the type of the series after the change, not that of the chart, because the
    // series of a stock chart are lines and columns of their own.
    const auto hasLines = [](ChartType type) { return type == line || type == scatter || type == radar; };
    const auto goesByPoints = [](ChartType type) { return IsPieOrDoughnut(type) || type == surface; };
    const xlsChartFrameFormat old = series.frame;
    // Going from pie to doughnut leaves all colours alone. Any other change to or from a type that
    // is coloured by points, such as column to pie, drops the formats of series, marker and
    // points, since a colour set for one would be wrong for the other.
    if (goesByPoints(before) || goesByPoints(chart.type)) {
        if (IsPieOrDoughnut(before) && IsPieOrDoughnut(chart.type)) return;
        series.frame = {};
        series.marker = {};
        // Only the label of a point outlives the reset. Points without one then hold nothing, so
        // their entries are erased.
        for (auto& [number, point] : series.points) point = {.label = std::move(point.label)};
        std::erase_if(series.points, [](const auto& entry) { return !entry.second.label; });
    } else if (hasLines(before) && !hasLines(series.chartType)) {
        // A red line becomes red columns. A line that was automatic or hidden has no colour to
        // pass on, so the fill stays automatic too.
        series.frame = {};
        if (!old.line.automatic && old.line.isVisible()) series.frame.fill = SolidFill(old.line.color);
    }
}

// Only pies have shares to show.
void ShowValuesForShares(xlsChartSeries& series) {
    const auto change = [](xlsChartDataLabel& label) {
        // The combined flag is split first, so that its percentage is seen by the next line and
        // becomes a value. A label with only kShowCategoryAndPercent ends with category and value,
        // and both percent flags are cleared last.
        if (label.show & kShowCategoryAndPercent) label.show |= kShowCategory | kShowPercent;
        if (label.show & kShowPercent) label.show |= kShowValue;
        label.show &= ~(kShowPercent | kShowCategoryAndPercent);
    };
    change(series.label);
    for (auto& [index, point] : series.points)
        if (point.label) change(*point.label);
}

// The last series of a new combination is a line over columns.
void AdaptSeries(xlsChartModel& chart, ChartType before) {
    const std::vector<int32_t> order = chart.data.plotOrder();
    for (int32_t index : order) {
        xlsChartSeries& series = *chart.data.findItem(index);
        if (series.trendline) continue;
        // Read before chartType is overwritten below: in a stock chart each series was drawn by
        // its own type, which decides whether its colour sat in a line or a fill.
        const ChartType drawnBefore = before == stock ? series.chartType : before;
        // With three series in a stock chart the first two become columns and the third a line. A
        // single series stays a column, as there would be nothing for the line to lie over.
        series.chartType = chart.type != stock                         ? chart.type
                           : order.size() > 1 && index == order.back() ? line
                                                                       : column;
        series.grouping.reset();
        series.spaces.reset();
        series.lineMode = LineMode::straight;
        if (IsPieOrDoughnut(before) && chart.isNotPie()) ShowValuesForShares(series);
        // Comes before the line is changed below, because the colour is taken from the old line.
        if (before != chart.type) CarryColor(chart, drawnBefore, series);
        // Scatter charts start as points without connecting lines. A marker type of none is
        // therefore replaced by the default marker, or the series would vanish.
        if (chart.type == scatter) {
            series.frame.line = NoLine();
            for (auto& [number, point] : series.points) {
                if (!point.frame.line.automatic)
                    point.frame.line = NoLine();  // it was the border of a column
            }
            if (series.marker.type == MarkerType::none) series.marker = {};
        } else if (!series.frame.line.isVisible()) {
            // A hidden line, as scatter charts leave behind, would make a line chart invisible. An
            // automatic one is resolved by type later: AutoFormat gives columns none and line
            // series a coloured one.
            series.frame.line = AutomaticLine();
        }
    }
}

// Puts the plot back to the defaults of the new type. It relies on chart.type being the new one
// already, and clears special forms such as contour, pie of pie and radar styles that the new type
// may not have.
void AdaptPlot(xlsChartModel& chart) {
    xlsChartData& data = chart.data;
    data.varyColors = !chart.isNotPie();
    data.categoryAxis.categoryScale.between =
        chart.type != area && chart.type != steppedArea && chart.type != surface;
    data.highLowLines.setNone();
    // Has to be asked before the next line clears the contour flag. A value axis that was hidden
    // for the view from above comes back.
    if (data.contour) data.valueAxis.deleted = false;  // it is not seen from above
    data.upDownBars = data.contour = false;
    data.ofPie = {};
    data.radarStyle = RadarStyle::standard;
    data.seriesSpacing = 0;
    if (!chart.isNotPie()) data.plotArea = xlsChartFrameFormat::invisible();
    // Only stock charts may keep a second pair of axes.
    if (chart.type != stock) data.setAxisCount(1);
    // Titles of vertical axes are turned by the layout.
    data.forEachAxis([](xlsChartAxis& axis) {
        if (axis.title) {
            axis.title->setRotation(0, true);
            axis.title->layout.reset();
        }
    });
}

}  // namespace

std::optional<ChartType> TypeOfAppCode(uint16_t code) {
    // The table has 12 types, so codes 0 to 11 are valid and 12 gives nothing.
    return code < std::size(kTypes) ? std::optional(kTypes[code]) : std::nullopt;
}

// A type that is not in the table gives 12, the table's size, which TypeOfAppCode turns down.
uint16_t AppCodeOf(ChartType type) { return static_cast<uint16_t>(std::ranges::find(kTypes, type) - kTypes); }

// Codes count from one in the order of kLegendSides: left is 1, corner is 5.
uint16_t LegendCodeOf(const xlsChartLegend& legend) {
    return legend.shown
               ? static_cast<uint16_t>(std::ranges::find(kLegendSides, legend.position) - kLegendSides + 1)
               : 0;
}

void SetLegendByCode(xlsChartLegend& legend, uint16_t code) {
    // Codes above 5 are ignored, which also keeps the index code - 1 below within the table.
    // Hiding with 0 leaves the stored position as it was.
    if (code == LegendCodeOf(legend) || code > std::size(kLegendSides)) return;
    legend.setShown(code != 0);
    if (code != 0) legend.setPosition(kLegendSides[code - 1]);
}

static void SetGrouping(xlsChartModel& chart, ChartKind kind) {
    xlsChartData& data = chart.data;
    const bool hadPercent = data.grouping == Grouping::percentStacked;
    const bool isLineInDepth = kind.is3D && kind.type == line;
    // Types without categories, and lines in 3-D, cannot be stacked, so the requested grouping is
    // dropped for them.
    data.grouping = isCategoryChart(kind.type) && !isLineInDepth ? kind.grouping : Grouping::standard;
    // Limits and format are touched only when percentages come or go. Between standard and stacked
    // the user's limits stay.
    if (hadPercent == data.isPercentStacked()) return;
    // Limits that were set for values do not suit percentages.
    for (const AxisId id : {AxisId::value, AxisId::secondaryValue}) {
        xlsChartAxis* axis = data.getAxis(id);
        if (!axis) continue;
        xlsChartValueScale& scale = axis->valueScale;
        scale.min = scale.max = scale.majorUnit = scale.minorUnit = scale.crossValue = std::nullopt;
    }
    // Files give the axis of percentages their format.
    if (hadPercent && data.valueAxis.numFmt.linked) data.valueAxis.numFmt = {};
}

static void ResetView3D(xlsChartModel& chart) {
    constexpr int32_t kRotation = 15, kElevation = 20;
    xlsChartData& data = chart.data;
    data.view3D = {.rotation = kRotation, .elevation = kElevation};
    if (chart.type == surface) {
        data.view3D.perspectiveMode = true;
        data.view3D.perspective = 0;
    }
    // The series axis exists just when series stand behind each other. SetChartKind compares the
    // two to notice that the arrangement has changed.
    if (chart.hasSeriesInDepth())
        data.seriesAxis.emplace();
    else
        data.seriesAxis.reset();
}

// The order of steps matters: the old type and depth are noted first, series and plot are adapted
// to the new type, and the overlap, clustering and depth that follow depend on the grouping set
// before them. With isNew, everything is adapted even if the type is the same.
void SetChartKind(xlsChartModel& chart, ChartKind kind, bool isNew) {
    xlsChartData& data = chart.data;
    const ChartType before = chart.type;
    const bool changesType = isNew || before != kind.type, was3D = chart.is3D();
    if (changesType) {
        changeChartType(chart, kind.type);
        AdaptSeries(chart, before);
        AdaptPlot(chart);
    }
    // A stock chart that stays one keeps its grouping.
    if (changesType || kind.type != stock) SetGrouping(chart, kind);
    // Needed where the type stays, as AdaptPlot has set 0 otherwise. Going from stacked to plain
    // columns, a spacing of -100 would leave the columns on top of each other.
    if (!data.isStacked() && data.seriesSpacing == -100 && kind.type != stock) data.seriesSpacing = 0;
    // Flat columns that are not stacked always count as clustered; the choice in kind.clustered
    // matters for 3-D ones only.
    data.clustered = IsColumnOrBar(kind.type) && !data.isStacked() && (kind.clustered || !kind.is3D);
    data.is3D = kind.is3D;
    // The wish is stored first and then replaced by the chart's own answer, so the flag never
    // claims a depth that the chart does not report.
    data.is3D = chart.is3D();
    const bool changesDepth = chart.hasSeriesInDepth() != data.seriesAxis.has_value();
    // A chart that was 3-D already, with the same type and arrangement, keeps the rotation its
    // user gave it.
    if (data.is3D && (changesType || !was3D || changesDepth)) ResetView3D(chart);
    if (!isNew && (chart.is3D() != was3D || changesType)) adaptToDepth(chart);
}

namespace {

void AddTitleFont(xlsChartModel& chart, sheet::xlsWorkbook& workbook) {
    constexpr int32_t kLeastHeight = 280, kPercentOfText = 120;
    const sheet::xlsFont& text = workbook.fonts[chart.getFontIndex(chart.chartArea)];
    // Text of height 200 would give 240, which is raised to 280; text of 300 gives 360.
    const int32_t height = std::max(kLeastHeight, text.height * kPercentOfText / 100);
    chart.title.fontIndex = workbook.addFont({.name = text.name, .height = height, .bold = true});
}

}  // namespace

void StartNewChart(xlsChartModel& chart, const ChartKind& kind, sheet::xlsWorkbook& workbook) {
    constexpr int32_t kUsualGap = 150, kTextHeight = 200;
    SetChartKind(chart, kind, true);
    resetForNewChart(chart);
    chart.data.gapWidth = kUsualGap;
    chart.data.plotVisibleOnly = chart.useStyleColors = true;
    // Must come before AddTitleFont, which derives the title's size from the font of the chart
    // area.
    chart.chartArea.fontIndex = workbook.addFont({.name = workbook.fonts[0].name, .height = kTextHeight});
    AddTitleFont(chart, workbook);
    chart.chartArea.frame = {SolidFill(kWhite), SolidLine(kGrey)};
    chart.data.valueAxis.majorGrid.line = SolidLine(kGrey);
}

void SetTitleText(xlsChart& chart, const RefString& text, sheet::xlsWorkbook& workbook) {
    // A default text or a linked cell can change later, so such a title is left alone when given
    // what it shows. Any other text is stored as fixed and ends the link to the cell.
    const bool followsCells = chart.title.isDefaultText() || chart.title.cell;
    if (followsCells && text == ChartValues(chart).titleText()) return;
    chart.title.text = text;
    chart.title.cell = nullptr;
    // Font index 0 counts as no font of its own, just like a missing one.
    if (!text.isEmpty() && chart.title.fontIndex.value_or(0) == 0) AddTitleFont(chart, workbook);
}

void SetAxisTitle(const xlsChart& chart, xlsChartAxis& axis, const RefString& text) {
    if (text != ChartValues(chart).titleText(axis)) axis.setTitleText(text);
}

}  // namespace kx::chart
