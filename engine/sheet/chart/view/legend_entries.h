// The entries of a legend: the series of the chart, or the points of the first one.
#pragma once

#include "engine/sheet/chart/view/view_context.h"

namespace kx::chart {

struct LegendEntry {
    enum class Key : uint8_t { box, bubble, ball, line };

    std::u16string text;
    Key key = Key::box;
    xlsChartFrameFormat look;
    std::optional<xlsChartMarker> marker;  // on a line
    const xlsChartText* format = nullptr;  // in place of the legend's
};

bool showsSeries(const ViewContext& context);
// In display order, without deleted entries.
std::vector<LegendEntry> ListLegendEntries(const ViewContext& context);
// Adds it, with the format that the series has for it, unless it is deleted.
void AddLegendEntry(std::vector<LegendEntry>& entries, LegendEntry entry,
                    const xlsChartLegendEntry* exception);

bool HasConnectingLine(const SeriesValues& series);

LegendEntry EntryOfSeries(const ViewContext& context, const SeriesValues& series);
// A box or bubble of that size, or a line of that length.
void DrawLegendKey(const ViewContext& context, const xlsChartItem& item, const LegendEntry& entry,
                   Point centre, int32_t size, double length);

}  // namespace kx::chart
