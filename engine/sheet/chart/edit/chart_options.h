// The choices of the app's chart dialog, in its codes: the same for sheets, documents and slides.
#pragma once

#include "engine/sheet/chart/model/chart.h"

namespace kx::chart {

// Nothing for an unknown code.
std::optional<ChartType> TypeOfAppCode(uint16_t code);
uint16_t AppCodeOf(ChartType type);
// The positions of data labels are those of LabelPosition, and this for shown ones where they usually are.
constexpr int16_t kLabelsShown = 10;
// Which positions the app's menu offers.
enum OfferedLabels : uint16_t {
    kInStacks = 15,
    kOnColumns = 31,
    kOnPies = 55,
    kAroundPoints = 963,
    kOnOrOff = 1025
};
// 0 for none.
uint16_t LegendCodeOf(const xlsChartLegend& legend);
void SetLegendByCode(xlsChartLegend& legend, uint16_t code);

struct ChartKind {
    ChartType type = ChartType::column;
    Grouping grouping = Grouping::standard;
    bool is3D = false;
    bool clustered = true;  // of 3-D columns
};
// Changes the type, and adapts series, axes and view to it. A chart that is of this kind already is not
// changed.
void SetChartKind(xlsChartModel& chart, ChartKind kind, bool isNew);
// For a chart that has its series. Its fonts are added to the workbook.
void StartNewChart(xlsChartModel& chart, const ChartKind& kind, sheet::xlsWorkbook& workbook);
// A title that has no font of its own gets that of titles in new charts. An automatic one stays so when it is
// given the text that it shows.
void SetTitleText(xlsChart& chart, const RefString& text, sheet::xlsWorkbook& workbook);
// One that shows the text of a cell goes on doing so when it is given that text. An empty text removes it.
void SetAxisTitle(const xlsChart& chart, xlsChartAxis& axis, const RefString& text);

}  // namespace kx::chart
