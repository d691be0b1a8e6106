/*
 * Measures what stands around the plot of a chart, so that two states of the same chart can be
 * compared. One object is built before a change; afterwards dropOutgrownPlaces builds a second
 * from the changed chart and clears the fixed places if anything has grown.
 */
#include "engine/sheet/chart/edit/chart_room.h"

#include <algorithm>

#include "engine/sheet/chart/model/chart_host.h"
#include "engine/sheet/chart/model/chart_values.h"
#include "engine/sheet/model/workbook.h"

namespace kx::chart {

ChartRoom::ChartRoom(const xlsChart& chart)
    : m_type(chart.type), m_is3D(chart.is3D()), m_legendSide(chart.legend.position) {
    const ChartValues values(chart);
    const auto sizeOf = [&](const xlsChartText& text) {
        return chart.getDataSource()->getFormatContext().fonts[chart.getFontIndex(text)].height;
    };
    // Adds two numbers per element, also for a missing one, which gives two zeros. All lists are
    // thus equally long and can be compared place by place.
    const auto add = [&](const xlsChartText& text, int32_t length) {
        m_amounts.push_back(length);
        m_amounts.push_back(length > 0 ? sizeOf(text) : 0);
    };
    const auto entries =
        static_cast<int32_t>(chart.listsPoints() ? values.pointCount() : values.plotted().size());
    add(chart.title, values.titleText().length());
    add(chart.legend, chart.legend.shown ? entries : 0);
    for (const AxisId id : {AxisId::category, AxisId::value, AxisId::series, AxisId::secondaryCategory,
                            AxisId::secondaryValue}) {
        const xlsChartAxis* axis = chart.data.getAxis(id);
        add(axis && axis->title ? *axis->title : chart.chartArea,
            axis ? values.titleText(*axis).length() : 0);
        add(axis ? axis->tickLabels : chart.chartArea, axis && axis->hasTickLabels());
    }
}

bool ChartRoom::isSmallerThan(const ChartRoom& other) const {
    // Another type, depth or legend side counts as outgrown whatever the amounts are.
    if (m_type != other.m_type || m_is3D != other.m_is3D || m_legendSide != other.m_legendSide) return true;
    // True if a single amount has grown: a title going from 10 to 12 characters is enough, while
    // one that shrinks keeps its place.
    return !std::ranges::equal(m_amounts, other.m_amounts, std::ranges::greater_equal());
}

void ChartRoom::dropOutgrownPlaces(xlsChart& chart) const {
    if (!isSmallerThan(ChartRoom(chart))) return;
    chart.data.plotLayout.reset();
    chart.legend.layout.reset();
    chart.title.layout.reset();
}

}  // namespace kx::chart
