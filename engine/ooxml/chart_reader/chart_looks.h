// Reads the fills, lines, fonts and positions of a chart's elements. Values that an element does not have are
// not changed.
#pragma once

#include "engine/ooxml/chart_reader/chart_names.h"
#include "engine/ooxml/chart_reader/chart_node.h"
#include "engine/ooxml/chart_reader/chart_reader.h"
#include "engine/sheet/chart/model/chart.h"
#include "engine/sheet/style/font.h"

namespace kx::chart {

void ReadLayout(const ChartNode& element, xlsChartManualLayout& layout);

// A reference to cells, as the charts of workbooks have them. Null for what cannot be read.
sheet::FormulaPtr ParseCells(std::string_view text, sheet::xlsSheet& home);

class ChartLooks {
public:
    // Reads the default font and colour for all texts of the chart.
    ChartLooks(const ChartPart& part, const ChartNode& chartSpace, xlsChart& chart);

    // A colour of the theme, such as "bg1" or "tx1".
    std::optional<ColorValue> schemeColor(std::string_view name) const;

    // A line with a width but no colour gets the colour of `automatic`, and vice versa.
    void readLine(const ChartNode& element, xlsLineAttr& line, const xlsLineAttr& automatic) const;
    void readFrame(const ChartNode& element, xlsChartFrameFormat& frame,
                   const xlsLineAttr& automatic = NoLine()) const;
    // The lines are visible if the element exists.
    void readLines(const ChartNode& element, xlsChartLines& lines) const;
    void convertMarker(const ChartNode& element, xlsChartMarker& marker, int32_t formatIndex) const;
    void readNumberFormat(const ChartNode& element, LabelNumberFormat& format) const;

    // Font, colour and rotation.
    void readTextLook(const ChartNode& element, xlsChartText& text) const;
    // Also its frame and position.
    void readTextElement(const ChartNode& element, xlsChartText& text) const;
    // A title without text in the file keeps its present text.
    void readTitle(const ChartNode& element, xlsChartTitle& title, bool isChartTitle) const;
    void readLabel(const ChartNode& element, xlsChartDataLabel& label) const;

private:
    // Null for a text of its own.
    sheet::FormulaPtr cellOf(const ChartNode& tx) const;
    void applyBody(const ChartTextBody* body, xlsChartText& text) const;

    const ChartPart& m_part;
    xlsChart& m_chart;
    sheet::xlsWorkbook& m_workbook;
    dml::ThemeContext m_theme;
    bool m_hasOwnSize = false;  // of the chart's font
};

}  // namespace kx::chart
