// The legend: its entries in a row, a column or a grid. Entries without room are left out.
#pragma once

#include "engine/sheet/chart/view/legend_entries.h"

namespace kx::chart {

class xlsChartLegendView {
public:
    xlsChartLegendView(const ViewContext& context, std::vector<LegendEntry> entries);

    // Places it at its side of `room`, which is reduced to the part left for the plot.
    void layout(SheetRect& room);
    void draw() const;

private:
    struct Cell {
        TextBlock text;
        SheetRect box;  // from the corner of the entries' area
    };

    Side side() const;
    TextStyle styleOf(const LegendEntry& entry) const;
    int32_t widestText() const;
    bool isCut() const;
    // Returns their total size.
    Size arrange(Size room, bool inRows);
    Size arrangeAboveOrBelow(Size room);
    Size extent() const;
    bool arrangeInOneRow(int32_t width);
    void arrangeInGrid(Size room, int32_t columns);
    // Spreads the entries over a size that was set by hand.
    void spread(Size taken, Size room);
    // What the file leaves open is as in an automatic legend.
    Size manualSize(Size automatic) const;

    const ViewContext& m_context;
    const xlsChartLegend& m_model;
    std::vector<LegendEntry> m_entries;
    int32_t m_lineHeight;
    int32_t m_keySize;
    int32_t m_keyColumn;  // with the gap before the text
    int32_t m_padding;
    std::vector<Cell> m_cells;  // of the first entries
    SheetRect m_rect;
};

}  // namespace kx::chart
