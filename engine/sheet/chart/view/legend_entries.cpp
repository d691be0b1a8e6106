/*
 * Decides what a legend lists and how the key beside each text looks. ListLegendEntries takes
 * either the plotted series, reversed where the chart stacks or clusters them the other way, or
 * the points of the first series, and then appends trendlines. Each candidate is built by EntryOf
 * and passes through AddLegendEntry, which drops deleted ones and attaches their own text format.
 * DrawLegendKey later turns the key of an entry into figures of the scene.
 */
#include "engine/sheet/chart/view/legend_entries.h"

namespace kx::chart {

namespace {

// More than any legend has room for.
constexpr int32_t kMostEntries = 512;

LegendEntry EntryOf(const ViewContext& context, const SeriesValues& series, std::u16string text,
                    xlsChartFrameFormat look, const xlsChartMarker& marker) {
    LegendEntry entry{.text = std::move(text), .look = std::move(look)};
    // Keys are drawn without the shadow of the series. An entry that matches neither branch below
    // keeps the default key, a box.
    entry.look.shadow.reset();
    if (context.chart.isLineSeries(series.model) || series.type == ChartType::scatter) {
        entry.key = LegendEntry::Key::line;
        // A series with markers only still gets a line key, but with an invisible line, so that
        // just its marker appears.
        if (!HasConnectingLine(series)) entry.look.line = NoLine();
        if (!series.isTrendline() && marker.type != MarkerType::none) entry.marker = marker;
    } else if (series.type == ChartType::bubble) {
        entry.key =
            series.model.lineMode == LineMode::bubble3D ? LegendEntry::Key::ball : LegendEntry::Key::bubble;
    }
    return entry;
}

void AddPoints(std::vector<LegendEntry>& entries, const ViewContext& context, const SeriesValues& series) {
    // The rings of a doughnut share one list of points, so the count comes from the chart and not
    // from this ring. The formats below get the full count, even if the list is cut at
    // kMostEntries.
    const int32_t count = series.type == ChartType::doughnut ? context.values.pointCount() : series.count();
    for (int32_t point = 0; point < std::min(count, kMostEntries); ++point) {
        std::u16string text =
            series.x.empty() ? context.values.categoryText(point, series.categoryGroup)
                             : context.values.format(series.x[point],
                                                     context.values.categories(series.categoryGroup).format);
        AddLegendEntry(
            entries,
            EntryOf(context, series, std::move(text), context.formats.frameOf(series.model, point, count),
                    context.formats.markerOf(series.model, point, count)),
            series.model.findLegendEntry(point));
    }
}

void AddSeries(std::vector<LegendEntry>& entries, const ViewContext& context, const SeriesValues& series) {
    AddLegendEntry(entries, EntryOfSeries(context, series),
                   series.model.findLegendEntry(xlsChartLegendEntry::kWholeSeries));
}

// A vertical legend has the order on the screen: the top of a stack, or of a cluster of bars, comes first.
bool IsReversed(const xlsChart& chart) {
    // Horizontal bars are reversed unless stacked, wherever the legend is. For other charts it
    // takes a stack and a legend that is not above or below: stacked columns A, B, C are then
    // listed as C, B, A.
    if (!chart.isNotHorizontalBar()) return !chart.data.isStacked();
    return chart.isStackedChart() && chart.legend.position != LegendPosition::top &&
           chart.legend.position != LegendPosition::bottom;
}

}  // namespace

bool HasConnectingLine(const SeriesValues& series) {
    return series.isTrendline() || series.type == ChartType::line || series.model.lineMode != LineMode::none;
}

LegendEntry EntryOfSeries(const ViewContext& context, const SeriesValues& series) {
    return EntryOf(context, series, std::u16string(series.name.view()), context.formats.frameOf(series.model),
                   context.formats.markerOf(series.model));
}

void DrawLegendKey(const ViewContext& context, const xlsChartItem& item, const LegendEntry& entry,
                   Point centre, int32_t size, double length) {
    if (entry.key != LegendEntry::Key::line) {
        // A wide border would leave little of a small key.
        constexpr int32_t kWidestBorder = 15;  // twips
        xlsChartFrameFormat look = entry.look;
        look.line.width = std::min(look.line.width, kWidestBorder);
        // The box grows by the width of a visible border: a size of 9 with a border of 2 pixels
        // gives 11.
        const int32_t outer = size + (look.line.isVisible() ? context.toPixels(look.line.width) : 0);
        const SheetRect box = RectAround(centre, {outer, outer});
        if (entry.key == LegendEntry::Key::box) return context.scene.addRect(item, look, box);
        return context.scene.addEllipse(item, look, box, entry.key == LegendEntry::Key::ball);
    }
    // A twip is a twentieth of a point, so these limits are 3 and 7 points.
    constexpr int32_t kWidestLine = 60, kLargestMarker = 140;  // twips
    xlsLineAttr line = entry.look.line;
    line.width = std::min(line.width, kWidestLine);
    const Point half{length / 2, 0};
    context.scene.addLine(item, line, centre - half, centre + half);
    // Added after the line, because the scene draws in the order of adding and the marker belongs
    // on top.
    if (entry.marker)
        context.drawMarker(item, *entry.marker, centre, std::min(entry.marker->size, kLargestMarker));
}

bool showsSeries(const ViewContext& context) { return !context.chart.listsPoints(); }

void AddLegendEntry(std::vector<LegendEntry>& entries, LegendEntry entry,
                    const xlsChartLegendEntry* exception) {
    if (exception && exception->deleted) return;
    // The entry only borrows this format, so the chart's model must outlive the list.
    if (exception && exception->format) entry.format = &*exception->format;
    entries.push_back(std::move(entry));
}

std::vector<LegendEntry> ListLegendEntries(const ViewContext& context) {
    std::vector<LegendEntry> entries;
    if (showsSeries(context)) {
        std::vector<const SeriesValues*> order = context.values.plotted();
        if (IsReversed(context.chart)) {
            // In a combination only the bars, which come first.
            const auto others = std::ranges::stable_partition(order, [&](const SeriesValues* series) {
                return context.chart.type != ChartType::stock || series->type == ChartType::bar;
            });
            std::reverse(order.begin(), others.begin());
        }
        for (const SeriesValues* series : order) AddSeries(entries, context, *series);
    } else {
        // Needs at least one plotted series.
        AddPoints(entries, context, *context.values.plotted().front());
    }
    const xlsChart& chart = context.chart;
    const bool hasTrendlines = chart.isNotPie() && !chart.is3D() && chart.type != ChartType::radar;
    for (const SeriesValues& series : context.values.series()) {
        if (series.isTrendline() && hasTrendlines) AddSeries(entries, context, series);
    }
    return entries;
}

}  // namespace kx::chart
