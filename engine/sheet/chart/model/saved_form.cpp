/*
 * Turns a copy of a chart into what file writers need, and undoes the colour part of that for
 * readers. The constructor works in a fixed order: trendlines go to the end of `order`, series are
 * gathered into type groups, plot and legend layouts are completed, and automatic formats become
 * explicit last, if asked. The lookups then read `groups` and `order`. Series that had automatic
 * formats are noted in automaticSeries, and releaseAutomaticFormats makes automatic again whatever
 * still looks like the automatic result.
 */
#include "engine/sheet/chart/model/saved_form.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/sheet/chart/model/auto_format.h"

namespace kx::chart {

namespace {

// For plot and legend. The file formats differ in which of the two forms of the position they store.
void CompleteLayout(xlsChartManualLayout& layout) {
    constexpr double kUnits = xlsChartManualLayout::kChartUnits;
    // Both x and y must be edges for the fractions to give a rectangle. With any other mix of set
    // modes neither branch runs, and the layout stays as it is.
    if (layout.x.mode == LayoutMode::edge && layout.y.mode == LayoutMode::edge) {
        const auto units = [&](const xlsChartManualLayout::Fraction& length, double start) {
            // A length stored as an edge is the far side, so the start comes off: a right edge of
            // 0.75 with x at 0.25 gives 0.5 * 4000 = 2000, the same as a factor of 0.5.
            return ToInt((length.value - (length.mode == LayoutMode::edge ? start : 0)) * kUnits);
        };
        layout.rect = {units(layout.x, 0), units(layout.y, 0), units(layout.width, layout.x.value),
                       units(layout.height, layout.y.value)};
        layout.autoPosition = false;
        layout.autoSize = !layout.rect.hasArea();
    } else if (!layout.x.isSet() && !layout.y.isSet() && !layout.isAutoPosition()) {
        layout.x = {LayoutMode::edge, layout.rect.x / kUnits};
        layout.y = {LayoutMode::edge, layout.rect.y / kUnits};
        if (layout.isAutoSize()) return;
        layout.width = {LayoutMode::factor, layout.rect.width / kUnits};
        layout.height = {LayoutMode::factor, layout.rect.height / kUnits};
    }
}

}  // namespace

SavedChart::SavedChart(const xlsChart& chart, bool fixesColors)
    : xlsChartModel(chart), order(chart.data.plotOrder()) {
    // The returned range starts at the first trendline: order {0, 1, 2, 3} with 1 as a trendline
    // becomes {0, 2, 3, 1}, and valueSeriesCount is 3.
    const auto trendlines =
        std::ranges::stable_partition(order, [&](int32_t index) { return !seriesAt(index).trendline; });
    valueSeriesCount = static_cast<int32_t>(trendlines.begin() - order.begin());
    data.is3D = is3D();
    data.forEachSeries([&](xlsChartSeries& series) {
        if (!series.trendline && typeOf(series) == ChartType::scatter && series.lineMode == LineMode::none)
            series.frame.line = NoLine();
    });
    // XLS has a setting for the labels around a radar, the others those of its axis.
    if (type == ChartType::radar) {
        data.radarAxisLabels &= data.categoryAxis.hasTickLabels();
        if (!data.radarAxisLabels) data.categoryAxis.labelPosition = TickLabelPosition::none;
    }
    // Needs valueSeriesCount and data.is3D from above. It may replace the primary axes, so it must
    // run before fixColors resolves their lines.
    collectTypeGroups();
    CompleteLayout(data.plotLayout);
    CompleteLayout(legend.layout);
    if (fixesColors) fixColors(chart);
}

int32_t SavedChart::numberOf(int32_t index) const {
    return static_cast<int32_t>(std::ranges::find(order, index) - order.begin());
}

int32_t SavedChart::firstSeriesOn(int32_t axisGroup) const {
    const auto found = std::ranges::find_if(groups, [&](const xlsChartTypeGroup& group) {
        return group.axisGroup == axisGroup && !group.series.empty();
    });
    return found == groups.end() ? 0 : found->series.front();
}

bool SavedChart::hasXValues(int32_t axisGroup) const {
    // Also true for an axis pair without groups, as the groups of the other pair are passed over.
    return std::ranges::all_of(groups, [&](const xlsChartTypeGroup& group) {
        return group.axisGroup != axisGroup || IsScatterOrBubble(group.type);
    });
}

xlsChartAxis SavedChart::secondaryCategoryAxis() const {
    if (data.secondaryCategoryAxis) return *data.secondaryCategoryAxis;
    const xlsChartAxis& first = data.categoryAxis;
    // Hidden, with the direction and scales of the first axis but the opposite crossAtMax.
    return {.deleted = true,
            .scale = {first.scale.reverse, !first.scale.crossAtMax},
            .categoryScale = first.categoryScale,
            .valueScale = first.valueScale};
}

void SavedChart::collectTypeGroups() {
    const auto storedAs = [](ChartType drawn) {
        return drawn == ChartType::steppedArea ? ChartType::area
               : drawn == ChartType::stock     ? ChartType::column
                                               : drawn;
    };
    for (int32_t index : std::span(order).first(valueSeriesCount)) {
        const xlsChartSeries& series = seriesAt(index);
        const xlsChartTypeGroup own{storedAs(typeOf(series)), groupingOf(series),
                                    data.is3D || !isNotPie() ? 0 : data.axisGroupOf(series),
                                    spacesOf(series)};
        // Type and axis pair alone decide. Grouping and spaces come from the group's first series,
        // and later ones with other values join it all the same.
        const auto found = std::ranges::find_if(groups, [&](const xlsChartTypeGroup& group) {
            return group.type == own.type && group.axisGroup == own.axisGroup;
        });
        (found == groups.end() ? groups.emplace_back(own) : *found).series.push_back(index);
    }
    // A chart without value series still needs a group, as front() below and back() in
    // hasSecondaryAxis require one.
    if (groups.empty()) groups.push_back({storedAs(type), data.grouping, 0, spacesOf({})});
    std::ranges::stable_sort(groups, {}, &xlsChartTypeGroup::axisGroup);
    // After the sort, a first group off axis 0 means that no series uses the primary axes. The
    // secondary ones then take their place, and hasSecondaryAxis becomes false.
    if (groups.front().axisGroup == 0) return;
    data.valueAxis = *data.secondaryValueAxis;
    if (data.secondaryCategoryAxis) data.categoryAxis = *data.secondaryCategoryAxis;
    for (xlsChartTypeGroup& group : groups) group.axisGroup = 0;
}

void SavedChart::fixColors(const xlsChart& chart) {
    const AutoFormat automatic(chart);
    data.forEachAxis([&](xlsChartAxis& axis) {
        for (xlsLineAttr* line : {&axis.line, &axis.majorGrid.line, &axis.minorGrid.line})
            *line = automatic.lineOf(*line);
    });
    for (xlsLineAttr* line : {&data.seriesLines.line, &data.leaderLines.line})
        *line = automatic.lineOf(*line);
    if (data.dataTable) data.dataTable->frame.line = automatic.lineOf(data.dataTable->frame.line);
    // Where they are left out, a reader takes others: a grey border around the chart, none around its legend.
    for (xlsChartFrameFormat* frame : {&chartArea.frame, &title.frame, &legend.frame, &data.plotArea}) {
        frame->line = automatic.lineOf(frame->line);
        frame->fill.automatic = false;
    }
    for (std::optional<xlsChartFrameFormat>* face : {&data.backWall, &data.sideWall, &data.floor}) {
        if (*face && (*face)->fill.automatic)
            (*face)->fill = automatic.usesStyleColors() ? NoFill() : SolidFill(kSilver);
    }
    if (type == ChartType::surface) return;
    for (int32_t index : order) fixColorsOf(index, chart, automatic);
}

void SavedChart::fixColorsOf(int32_t index, const xlsChart& chart, const AutoFormat& automatic) {
    xlsChartSeries& series = *data.findItem(index);
    // Points and series are both resolved from this snapshot, so overwriting one format cannot
    // affect the next.
    const xlsChartSeries before = series;
    if (before.frame.fill.automatic || before.frame.line.automatic || before.marker.automatic)
        automaticSeries.insert(index);
    const xlsChartHost* host = chart.getDataSource();
    const int32_t count = host ? std::min(host->getPointCount(index), kMaxPoints) : 0;
    const bool isPieOfStock = type == ChartType::stock && typeOf(series) == ChartType::pie;
    const bool varies = !series.trendline && (variesColorsByPoint() || isPieOfStock);
    if (varies) {
        // The slice for the second plot has the number after the last point.
        const bool hasSecondPlot = type == ChartType::pie && data.ofPie.kind != OfPieKind::none;
        // Called to create missing entries, so that the loop below gives each slice its own
        // colour. With 5 points these are 0 to 4, and also 5 if there is a second plot.
        for (int32_t point = 0; point < count + hasSecondPlot; ++point) series.getPoint(point);
    }
    for (auto& [number, point] : series.points) {
        // Where colours do not vary, a fully automatic point stays so and follows the series. One
        // with only its line set is resolved, as its fill is still automatic.
        if (varies || !point.frame.isAutomatic()) point.frame = automatic.frameOf(before, number, count);
        if (varies || point.marker) point.marker = automatic.markerOf(before, number, count);
    }
    // Points that are added later must not get the colour of one that is there.
    if (!varies || !before.frame.isAutomatic()) series.frame = automatic.frameOf(before);
    series.marker = automatic.markerOf(before);
}

namespace {

// The automatic flag is left out on purpose of comparing looks, and the colour counts only for a
// visible fill.
bool LooksSame(const xlsFillAttr& one, const xlsFillAttr& other) {
    return one.kind == other.kind && (!one.isVisible() || one.foreColor == other.foreColor);
}

bool LooksSame(const xlsLineAttr& one, const xlsLineAttr& other) {
    return one.style == other.style &&
           (!one.isVisible() || (one.color == other.color && one.width == other.width));
}

bool LooksSame(const xlsChartMarker& one, const xlsChartMarker& other) {
    return one.type == other.type && one.size == other.size && one.fillColor == other.fillColor &&
           one.borderColor == other.borderColor && one.noFill == other.noFill &&
           one.noBorder == other.noBorder;
}

// The line comes first, as an automatic one may have the colour of the fill.
template <typename Resolve>
void Release(xlsChartFrameFormat& frame, Resolve resolve) {
    // Each part is made automatic before `resolve` reads the frame. An explicit red line stays
    // automatic if that gives red too, and is put back if it gives blue.
    const xlsChartFrameFormat before = frame;
    frame.line = AutomaticLine();
    if (!before.line.automatic && !LooksSame(before.line, resolve().line)) frame.line = before.line;
    frame.fill = {};
    // LooksSame does not see opacity, so a translucent explicit fill is kept even where its colour
    // matches.
    const bool isOpaque = before.opacity == UINT8_MAX;
    if (!before.fill.automatic && !(isOpaque && LooksSame(before.fill, resolve().fill)))
        frame.fill = before.fill;
}

}  // namespace

void releaseAutomaticFormats(xlsChart& chart, int32_t index, int32_t pointCount) {
    const AutoFormat automatic(chart);
    xlsChartSeries& series = *chart.data.findItem(index);
    // The series goes before its points, whose automatic formats are resolved from it.
    Release(series.frame, [&] { return automatic.frameOf(series); });
    const xlsChartMarker marker = std::exchange(series.marker, {});
    if (!marker.automatic && !LooksSame(marker, automatic.markerOf(series))) series.marker = marker;
    for (auto& [number, point] : series.points) {
        Release(point.frame, [&] { return automatic.frameOf(series, number, pointCount); });
        const std::optional<xlsChartMarker> own = std::exchange(point.marker, std::nullopt);
        if (own && !LooksSame(*own, automatic.markerOf(series, number, pointCount))) point.marker = own;
    }
    // Removes entries with nothing of their own left, such as those that saving added for colours.
    // A point with a label or explosion stays.
    std::erase_if(series.points, [](const auto& point) { return point.second.hasSeriesFormat(); });
}

}  // namespace kx::chart
