#include "engine/jni/records/sheet_records.h"

#include "engine/common/lengths.h"

namespace kx {
namespace {

// A write-only range.
RecordField CellsOutput(const char* name, const CellRange& cells) {
    return {[name, cells](const JavaRecord& record) {
                SheetRange range{cells};
                Nested(name, TableOf(range)).fill(record);
            },
            nullptr};
}

std::vector<char16_t> AsChars(const std::array<uint8_t, 5>& bytes) { return {bytes.begin(), bytes.end()}; }

}  // namespace

RecordTable TableOf(SheetRange& r) {
    return {"RANGE",
            {
                Int("nRow1", r.cells.row1),
                Int("nCol1", r.cells.column1),
                Int("nRow2", r.cells.row2),
                Int("nCol2", r.cells.column2),
                Int("nLeft", r.place.left),
                Int("nTop", r.place.top),
                Int("nRight", r.place.right),
                Int("nBottom", r.place.bottom),
            }};
}

RecordTable TableOf(VxSheetInfo& r) {
    return {"SHEET_INFO",
            {
                Text("szSheetName", r.name),
                Int("bProtectSheet", r.isProtected),
                Int("bFreeze", r.hasFrozenPanes),
                Int("bPageBreak", r.showsPageBreaks),
                Int("bArabic", r.isRightToLeft),
            }};
}

RecordTable TableOf(VxCellInfo& r) {
    return {"SHEET_CELL_INFO",
            {
                Nested("tRowHeader", TableOf(r.rowHeader)),
                Nested("tColumnHeader", TableOf(r.columnHeader)),
                Int("wRowHeight", r.rowHeight),
                Int("wColWidth", r.columnWidth),
                Nested("tActiveRange", TableOf(r.active)),
                Nested("tSelectedRange", TableOf(r.selected)),
                Nested("tEditTextRange", TableOf(r.text)),
            }};
}

RecordTable TableOf(VxCellFormatInfo& r) {
    return {"SHEET_FORMAT_INFO",
            {
                Int("wFormat", r.number.category),
                Int("wDecimalPlaces", r.number.decimalPlaces),
                Int("bSeparate", r.number.separator),
                Int("wCurrency", r.number.currency),
                Int("wNegative", r.number.negative),
                Int("wDate", r.number.date),
                Int("wTime", r.number.time),
                Int("wFraction", r.number.fraction),
                Int("wHorizontalAlignment", r.alignment.horizontal),
                Int("wVerticalAlignment", r.alignment.vertical),
                Text("szFontName", r.font),
                Int("nFontSize", r.fontSize),
                Color("dwFontColor", r.fontColor),
                Int("bBold", r.bold),
                Int("bItalic", r.italic),
                Int("bUnderLine", r.underline),
                Int("bStrikeout", r.strikeout),
                Int("dwFontMask", r.fontMask),
                Int("dwBorderStyle", r.borderStyles),
                Color("dwBorderLeftColor", r.borderColors[0]),
                Color("dwBorderTopColor", r.borderColors[1]),
                Color("dwBorderRightColor", r.borderColors[2]),
                Color("dwBorderBottomColor", r.borderColors[3]),
                Color("dwBorderVerticalColor", r.borderColors[4]),
                Color("dwBorderHorizontalColor", r.borderColors[5]),
                Color("dwFillColor", r.fillColor),
                Int("dwCellType", r.cellType),
                Boolean("bWrap", r.wrap),
            }};
}

// ---- Charts

RecordTable TableOf(std::optional<InsertChartEvent>& chart) {
    const InsertChartEvent r = chart.value_or(InsertChartEvent{});
    return {"GUI_SHEET_CHART_EVENT",
            {
                Output("nResult", Flag(chart.has_value())),
                Output("nType", r.type),
                Output("nChart", r.type),
                CellsOutput("tRange", r.range),
                Output("nSeriesIn", r.seriesIn),
                Output("szTitle", r.title),
                Output("szXAxis", r.xAxisTitle),
                Output("szYAxis", r.yAxisTitle),
                Output("nLegend", r.legend),
                Output("nDimension", r.dimension),
                Output("bStacked", r.stacked),
                Output("bPercent", r.percent),
                Output("bCluster", r.clustered),
            }};
}

RecordTable TableOf(ChartTitleEvent& r) {
    return {"GUI_SHEET_CHART_TITLEINFO_EVENT",
            {
                Output("nType", r.chart),
                Int("nChart", r.chart),
                Int("nChartStyle", r.style),
                Boolean("bShowTitle", r.showTitle),
                Boolean("bShowBorder", r.showBorder),
            }};
}

RecordTable TableOf(ChartAxesEvent& r) {
    return {"GUI_SHEET_CHART_AXESINFO_EVENT",
            {
                Output("nType", r.chart),
                Int("nChart", r.chart),
                Output("bAxesInfo", AsChars(r.info)),
                Output("bExistAxes", AsChars(r.exists)),
            }};
}

RecordTable TableOf(ChartDataLabelEvent& r) {
    return {"GUI_SHEET_CHART_DATALABELINFO_EVENT",
            {
                Output("nType", r.chart),
                Int("nChart", r.chart),
                Int("nFlag", r.flags),
                Int("nLabelPos", r.position),
            }};
}

RecordTable TableOf(VxChartFonts& r) {
    std::vector<int32_t> points;
    for (int32_t twips : r.sizes) points.push_back(twips / kTwipsPerPoint);
    return {"CHART_FONTDATA",
            {Output("fNames", std::vector(r.names.begin(), r.names.end())), Output("fSizes", points)}};
}

}  // namespace kx
