/*
 * Turns the names and numbers that the app sends into cells on the chart's sheet, and into series
 * that refer to those cells. ChartNumbers first reads from the old chart what must outlast the
 * change, then rebuilds the sheet with categories in column 0, series names in row 0 and a column
 * for each series, and then makes the references. SetSeries hands these to the chart and adapts
 * its lines and colours. The order matters, because the rebuilt sheet takes the place of the old
 * cells.
 */
#include "engine/ooxml/document_chart/chart_numbers.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/ooxml/xlsx_reader/chart_data_sheet.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx {

using namespace chart;

namespace {

// The numbers of a series before the change. Categories and sizes are empty for a series that has none of its
// own.
struct FormerSeries {
    std::shared_ptr<const sheet::xlsNumberFormat> format;
    SeriesItems categories;
    SeriesItems sizes;
};

// One difference from the shared categories makes the whole list the series' own. A shorter list
// that agrees as far as it goes counts as shared, and the empty result then leads ownColumnOr to
// column 0.
SeriesItems OwnCategories(const xlsChartObject& object, int32_t series) {
    const SeriesItems own = object.itemsOf(series, ValueKind::categories);
    for (int32_t point = 0; point < std::ssize(own.items); ++point)
        if (own.items[point] != object.getCategoryValue(point)) return own;
    return {};
}

// Sizes equal to the values are not kept apart: the empty result makes the series take its sizes
// from the column of its values.
SeriesItems OwnSizes(const xlsChartObject& object, int32_t series) {
    const SeriesItems own = object.itemsOf(series, ValueKind::bubbleSizes);
    return own.items == object.itemsOf(series, ValueKind::values).items ? SeriesItems() : own;
}

void SetSeries(xlsChartObject& object, std::vector<xlsChartRef> refs) {
    xlsChart& chart = object.chart;
    // Both this and the count of series must be taken before setSeriesRefs changes them.
    const bool variedByPoint = chart.variesColorsByPoint();
    int32_t known = 0;
    chart.data.forEachSeries([&](const xlsChartSeries& series) { known += !series.trendline; });
    const auto count = static_cast<int32_t>(refs.size());
    object.setSeriesRefs(std::move(refs));
    // Only a scatter chart that had no series so far gets series without lines; in other charts
    // the lines stay.
    for (int32_t index = 0; known == 0 && index < count && chart.type == ChartType::scatter; ++index)
        chart.data.findItem(index)->frame.line = NoLine();
    // The part has explicit colours for the points of a single series, which must be removed now that there
    // are several.
    if (variedByPoint && !chart.variesColorsByPoint() && count > 0) {
        for (auto& [number, point] : chart.data.findItem(0)->points) point.frame = {}, point.marker.reset();
    }
}

class ChartNumbers {
public:
    ChartNumbers(xlsChartObject& object, const TextChartEvent& request)
        : m_object(object),
          m_cells(object.sheet()),
          m_request(request),
          m_count(static_cast<int32_t>(std::min<size_t>(request.itemNames.size(), kMaxPoints))),
          m_formerCategories(object.itemsOf(0, ValueKind::categories)) {
        for (const std::string& name : std::span(request.itemNames).first(m_count))
            m_categories.push_back(Utf8ToRefString(name));
        // Without points there are no series either, whatever names the request has for them.
        const size_t series = m_count > 0 ? std::min<size_t>(request.seriesNames.size(), kMaxSeries) : 0;
        for (size_t index = 0; index < series; ++index) addColumn(index);
    }

    void fillCells(ChartType type) {
        xlsx::BuildChartDataSheet(m_cells, m_categories, m_columns);
        for (int32_t series = 0; series < std::ssize(m_former); ++series)
            for (int32_t row = 0; row < m_count && m_former[series].format; ++row)
                setFormat(row + 1, series + 1, *m_former[series].format);
        // One former number among the categories is enough to try all rows; restoreNumbers checks
        // each by its text.
        if (std::ranges::any_of(m_formerCategories.items, &sheet::xlsOperand::isNumber)) restoreNumbers();
        if (IsScatterOrBubble(type)) setPlaces();
    }

    // Call it once, after fillCells: ownColumnOr writes further cells and moves on to a new column
    // each time.
    std::vector<xlsChartRef> series(ChartType type) {
        std::vector<xlsChartRef> refs;
        for (int32_t col = 1; const FormerSeries& former : m_former) {
            refs.push_back(
                {{xlsSeriesFormula::buildRangeFormula(m_cells, {0, col}), column(col),
                  ownColumnOr(0, former.categories),
                  type == ChartType::bubble ? ownColumnOr(col, former.sizes) : xlsSeriesFormula()}});
            ++col;
        }
        return refs;
    }

private:
    void addColumn(size_t series) {
        const auto index = static_cast<int32_t>(series);
        m_former.push_back({m_object.itemsOf(index, ValueKind::values).format, OwnCategories(m_object, index),
                            OwnSizes(m_object, index)});
        xlsx::ChartDataSeries& column =
            m_columns.emplace_back(Utf8ToRefString(m_request.seriesNames[series]));
        // The values come series after series: with 3 points, series 1 takes those at 3 to 5. If
        // the request ends early, the rest of the column gets no values.
        for (size_t at = series * m_count; at < std::min((series + 1) * m_count, m_request.values.size());
             ++at)
            column.values.push_back(
                valueOf(index, static_cast<int32_t>(at - series * m_count), m_request.values[at]));
    }

    // The app has fewer digits of a number than the chart, and sends all back.
    sheet::xlsOperand valueOf(int32_t series, int32_t point, const std::string& text) const {
        // A point whose text is unchanged keeps its former operand with all digits; other texts
        // are parsed, and an empty one leaves the cell empty.
        const sheet::xlsOperand before = m_object.fillPoint(series, point).value;
        return Utf16ToUtf8(toText(before).view()) == text ? before : numberOf(text);
    }

    sheet::xlsOperand numberOf(const std::string& text) const {
        return text.empty() ? sheet::xlsOperand() : toNumber(Utf8ToRefString(text), m_cells.workbook());
    }

    void setFormat(int32_t row, int32_t col, const sheet::xlsNumberFormat& format) {
        sheet::xlsWorkbook& workbook = m_cells.workbook();
        m_cells.cells.getOrCreateCell(row, col).setXFIndex(
            workbook.addXF({.numberFormat = workbook.addNumFormat(format)}));
    }

    // The app sends numbers and dates as they are shown; as mere texts they would lose their places on the
    // axis, and its format.
    void restoreNumbers() {
        for (int32_t row = 0; row < m_count; ++row) {
            const sheet::xlsOperand number = row < std::ssize(m_formerCategories.items)
                                                 ? m_formerCategories.items[row]
                                                 : numberOf(m_request.itemNames[row]);
            // A number counts only if its text in the former format is exactly what the app sent.
            // So a renamed category stays a text, and a new row gets a number when its parsed name
            // reads the same again.
            if (!number.isNumber() || m_formerCategories.textOf(number) != m_categories[row]) continue;
            m_cells.setCellValue(row + 1, 0, number);
            if (m_formerCategories.format) setFormat(row + 1, 0, *m_formerCategories.format);
        }
    }

    // Names that do not parse as numbers stay texts in column 0.
    void setPlaces() {
        for (int32_t row = 0; row < m_count; ++row)
            if (const sheet::xlsOperand x = numberOf(m_request.itemNames[row]); x.isNumber())
                m_cells.setCellValue(row + 1, 0, x);
    }

    xlsSeriesFormula column(int32_t col) const {
        return xlsSeriesFormula::buildRangeFormula(m_cells, {1, col, m_count, col});
    }

    // What a series has of its own gets a column behind the numbers.
    xlsSeriesFormula ownColumnOr(int32_t shared, const SeriesItems& own) {
        if (own.items.empty()) return column(shared);
        // With 3 series the numbers fill columns 1 to 3, so the first column of a series' own is 4
        // and the next 5.
        const int32_t col = static_cast<int32_t>(m_columns.size()) + ++m_ownColumns;
        for (int32_t row = 0; row < std::min<int32_t>(m_count, own.items.size()); ++row) {
            m_cells.setCellValue(row + 1, col, own.items[row]);
            if (own.format) setFormat(row + 1, col, *own.format);
        }
        return column(col);
    }

    xlsChartObject& m_object;
    sheet::xlsSheet& m_cells;
    const TextChartEvent& m_request;
    const int32_t m_count;  // of the points
    const SeriesItems m_formerCategories;
    std::vector<RefString> m_categories;
    std::vector<xlsx::ChartDataSeries> m_columns;
    std::vector<FormerSeries> m_former;  // one for each column
    int32_t m_ownColumns = 0;
};

}  // namespace

void SetChartNumbers(xlsChartObject& object, const TextChartEvent& request, ChartType type) {
    ChartNumbers numbers(object, request);
    numbers.fillCells(type);
    SetSeries(object, numbers.series(type));
}

}  // namespace kx
