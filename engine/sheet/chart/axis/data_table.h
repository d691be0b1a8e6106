// The table of a chart's values below its plot: a column for each category, whose name is at the top, and a
// row for each series. Rows that find no room are left out.
#pragma once

#include "engine/sheet/chart/view/legend_entries.h"

namespace kx::chart {

class DataTableView {
public:
    // Only 2-D charts whose categories run from left to right have one.
    static bool isShown(const ViewContext& context);

    explicit DataTableView(const ViewContext& context);

    void layout(const SheetRect& plot);
    // Without the plot.
    const SheetRect& bounds() const { return m_bounds; }
    void draw() const;

private:
    struct Cell {
        TextBlock text;
        Point centre;
    };

    double columnWidth() const { return 1.0 * m_values.width / m_context.values.pointCount(); }
    // In column `point` of a row with that middle.
    Point centreOf(int32_t point, double y) const;
    std::u16string valueText(const SeriesValues& series, int32_t point) const;
    // The width of the widest word in the names of the categories.
    int32_t widestWord() const;
    int32_t widestValue() const;
    // The style for texts of this width, which is made smaller if a column has no room for them.
    TextStyle styleFor(int32_t widest) const;
    void addNames();
    void addValues();

    const ViewContext& m_context;
    const xlsChartDataTable& m_model;
    const TextStyle m_style;
    const int32_t m_lineHeight;
    const int32_t m_rowHeight;
    std::vector<LegendEntry> m_entries;  // of the series
    std::vector<Cell> m_cells;
    SheetRect m_bounds, m_values;  // those of the values are without the names around them
};

}  // namespace kx::chart
