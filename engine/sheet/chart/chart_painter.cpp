/*
 * Keeps one finished layout per chart and builds it again only when the key of revision, size,
 * zoom and resolution differs.
 */
#include "engine/sheet/chart/chart_painter.h"

#include "engine/sheet/chart/chart_layout.h"
#include "engine/sheet/chart/model/chart.h"
#include "engine/sheet/chart/model/chart_host.h"
#include "engine/sheet/paint/painter.h"

namespace kx::chart {

void DrawChart(Painter& painter, const xlsChart& chart, const SheetRect& rect) {
    xlsChartPainter(chart).draw(painter, rect);
}

xlsChartPainter::xlsChartPainter(const xlsChart& chart) : m_chart(chart) {}
// Defined here because destroying the unique_ptr needs the complete xlsChartLayout, which the
// header only declares.
xlsChartPainter::~xlsChartPainter() = default;

const xlsChartLayout& xlsChartPainter::layout(Painter& painter, int32_t width, int32_t height) {
    // The host invalidates the chart if its values have changed.
    if (xlsChartHost* host = m_chart.getDataSource()) host->refreshData();
    // Read after refreshData, which may change the revision.
    const Key key{m_chart.revision(), width, height, painter.zoom(), painter.resolution()};
    if (!m_layout || key != m_key) {
        // Should the constructor throw, no old layout remains that could pass for a current one.
        m_layout.reset();
        m_layout = std::make_unique<xlsChartLayout>(painter, m_chart, width, height);
        m_key = key;
    }
    return *m_layout;
}

void xlsChartPainter::draw(Painter& painter, const SheetRect& rect) {
    if (rect.hasArea()) layout(painter, rect.width, rect.height).draw(painter, {rect.x, rect.y});
}

}  // namespace kx::chart
