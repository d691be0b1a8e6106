/*
 * Builds the table as a list of centred texts and then draws it with its lines and legend keys.
 * layout first fixes the width of the columns, then the height of the header, and last the cells
 * of names and values, which depend on both. draw reads the rectangles and cells that layout left.
 * Names, values and keys find their series by the same row number, in the order of plotted().
 */
#include "engine/sheet/chart/axis/data_table.h"

namespace kx::chart {

namespace {

constexpr int32_t kMostLines = 3;  // of a category's name
// The scene takes the whole table as part of the category axis.
const xlsChartItem kTable = xlsChartItem::ofAxis(ItemKind::axis, AxisId::category);

}  // namespace

bool DataTableView::isShown(const ViewContext& context) {
    const xlsChart& chart = context.chart;
    const bool hasColumns = isCategoryChart(chart.type) || chart.type == ChartType::stock;
    // At least one point is needed because columnWidth divides by their number.
    return context.data.dataTable && hasColumns && !chart.is3D() && chart.isNotHorizontalBar() &&
           context.values.pointCount() > 0;
}

// The chart must have a data table, which isShown checks, as it is dereferenced here.
DataTableView::DataTableView(const ViewContext& context)
    : m_context(context),
      m_model(*context.data.dataTable),
      m_style(context.styleOf(m_model)),
      m_lineHeight(context.lineHeight(m_style)),
      m_rowHeight(m_lineHeight * 5 / 4) {
    for (const SeriesValues* series : context.values.plotted())
        m_entries.push_back(EntryOfSeries(context, *series));
}

void DataTableView::layout(const SheetRect& plot) {
    constexpr double kWidestShare = 0.3, kTallestShare = 0.5;  // of the chart

    int32_t widest = 0;
    for (const LegendEntry& entry : m_entries)
        widest = std::max(widest, TextBlock(m_context.painter, m_style, entry.text).size().width);
    const int32_t keys = m_model.showsKeys ? m_lineHeight * 2 : 0;
    const int32_t names =
        std::min(widest + keys + m_lineHeight / 2, ToInt(m_context.area.width * kWidestShare));
    // In an area 400 pixels high with rows of 20, ten rows are the limit, and of twelve series the
    // last two are left out.
    const int32_t rows = std::clamp(ToInt(m_context.area.height * kTallestShare / m_rowHeight), 1,
                                    static_cast<int32_t>(m_entries.size()));

    m_cells.clear();
    // columnWidth needs this width from here on; y is moved down once the height of the header is
    // known.
    m_values = {plot.x, plot.bottom(), plot.width, rows * m_rowHeight};
    int32_t header = m_rowHeight;
    std::vector<TextBlock> categories;
    // Columns narrower than a line height get no names, and the header keeps the height of one
    // row.
    if (columnWidth() >= m_lineHeight) {
        const TextStyle style = styleFor(widestWord());
        for (int32_t point = 0; point < m_context.values.pointCount(); ++point) {
            categories.emplace_back(m_context.painter, style, m_context.values.categoryText(point),
                                    ToInt(columnWidth()) - 2, kMostLines);
            header = std::max(header, categories.back().size().height + m_lineHeight / 4);
        }
    }
    m_values.y += header;
    for (int32_t point = 0; point < std::ssize(categories); ++point)
        m_cells.push_back({std::move(categories[point]), centreOf(point, m_values.y - header / 2.0)});
    m_bounds = {plot.x - names, plot.bottom(), names + plot.width, header + m_values.height};
    addNames();
    addValues();
}

Point DataTableView::centreOf(int32_t point, double y) const {
    // On a reversed axis of 5 points, point 0 is in column 4.
    const int32_t column =
        m_context.data.categoryAxis.scale.reverse ? m_context.values.pointCount() - 1 - point : point;
    return {m_values.x + (column + 0.5) * columnWidth(), y};
}

void DataTableView::addNames() {
    const int32_t keys = m_model.showsKeys ? m_lineHeight * 2 : 0, room = m_values.x - m_bounds.x - keys;
    for (int32_t row = 0; row * m_rowHeight < m_values.height; ++row) {
        TextBlock name(m_context.painter, m_style, m_entries[row].text, std::max(room - m_lineHeight / 4, 1),
                       1);
        // Cells hold centres, so half the width is added to align the names on the left. It is
        // read before the name is moved into its cell.
        const double x = m_bounds.x + keys + m_lineHeight / 4.0 + name.size().width / 2.0;
        m_cells.push_back({std::move(name), {x, m_values.y + (row + 0.5) * m_rowHeight}});
    }
}

std::u16string DataTableView::valueText(const SeriesValues& series, int32_t point) const {
    return series.has(point) ? m_context.values.format(series.y[point], series.sourceFormat)
                             : std::u16string();
}

int32_t DataTableView::widestWord() const {
    // Starts at 1 because styleFor divides by it.
    int32_t widest = 1;
    for (int32_t point = 0; point < m_context.values.pointCount(); ++point)
        widest =
            std::max(widest, WidestWord(m_context.painter, m_style, m_context.values.categoryText(point)));
    return widest;
}

int32_t DataTableView::widestValue() const {
    int32_t widest = 1;
    // Series whose rows were left out are measured too, and can make the font smaller.
    for (const SeriesValues* series : m_context.values.plotted()) {
        for (int32_t point = 0; point < series->count(); ++point)
            widest = std::max(widest,
                              TextBlock(m_context.painter, m_style, valueText(*series, point)).size().width);
    }
    return widest;
}

// The font is made smaller before names are broken within words and values left out.
TextStyle DataTableView::styleFor(int32_t widest) const {
    constexpr double kSmallest = 0.6, kSpare = 0.95;  // since glyphs have whole pixels
    TextStyle style = m_style;
    const double share = (columnWidth() - 2) / widest;
    // A column of 82 pixels and a text of 100 give a share of 0.8 and about 0.76 of the font
    // height. The factor stops at 0.6, so a text may still be too wide.
    if (share < 1) style.font.height = ToInt(style.font.height * std::max(share * kSpare, kSmallest));
    return style;
}

void DataTableView::addValues() {
    if (columnWidth() < m_lineHeight) return;
    const TextStyle style = styleFor(widestValue());
    const double room = columnWidth() - 2;
    for (int32_t row = 0; row * m_rowHeight < m_values.height; ++row) {
        const SeriesValues& series = *m_context.values.plotted()[row];
        for (int32_t point = 0; point < series.count(); ++point) {
            TextBlock text(m_context.painter, style, valueText(series, point));
            // A value that is still too wide is left out whole, not cut, since part of a number
            // would mislead. One pixel over is let pass.
            if (!text.isEmpty() && text.size().width <= room + 1)
                m_cells.push_back({std::move(text), centreOf(point, m_values.y + (row + 0.5) * m_rowHeight)});
        }
    }
}

void DataTableView::draw() const {
    Scene& scene = m_context.scene;
    const xlsLineAttr line = m_context.formats.lineOf(m_model.frame.line);
    const auto draw = [&](double x, double y, double toX, double toY) {
        scene.addLine(kTable, line, {x, y}, {toX, toY});
    };
    const double left = m_bounds.x, top = m_bounds.y, right = m_bounds.right(), bottom = m_bounds.bottom();
    // The outline goes around the empty corner above the names, so its left side starts below the
    // header. The top gets no line here.
    if (m_model.hasOutline) {
        draw(left, m_values.y, left, bottom);
        draw(left, bottom, right, bottom);
        draw(right, top, right, bottom);
        draw(left, m_values.y, m_values.x, m_values.y);
        draw(m_values.x, top, m_values.x, m_values.y);
    }
    for (int32_t y = m_values.y; m_model.hasRowLines && y < m_values.bottom(); y += m_rowHeight)
        draw(left, y, right, y);
    // Lines need half the width that texts do. Each is the left edge of a column; the right edge
    // of the last belongs to the outline.
    if (m_model.hasColumnLines && columnWidth() >= m_lineHeight / 2.0) {
        for (int32_t column = 0; column < m_context.values.pointCount(); ++column)
            draw(m_values.x + column * columnWidth(), top, m_values.x + column * columnWidth(), bottom);
    }
    // Two line heights were set aside for keys, so their middle is one line height from the left.
    for (int32_t row = 0; m_model.showsKeys && row * m_rowHeight < m_values.height; ++row)
        DrawLegendKey(m_context, kTable, m_entries[row],
                      {left + m_lineHeight, m_values.y + (row + 0.5) * m_rowHeight}, m_lineHeight * 9 / 20,
                      m_lineHeight * 1.5);
    for (const auto& [text, centre] : m_cells) scene.addText(kTable, text, centre);
}

}  // namespace kx::chart
