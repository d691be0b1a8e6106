// The fills, lines, fonts and places of a chart's elements. What an element does not say stays as it is.
#pragma once

#include "engine/ooxml/chart_reader/chart_names.h"
#include "engine/ooxml/chart_reader/chart_node.h"
#include "engine/ooxml/chart_reader/chart_reader.h"
#include "engine/sheet/chart/model/chart.h"
#include "engine/sheet/style/font.h"

namespace kx::chart {

void ReadLayout(const ChartNode& element, xlsChartManualLayout& layout);

class ChartLooks {
public:
    // Reads the font and colour that all texts of the chart start from.
    ChartLooks(const ChartPart& part, const ChartNode& chartSpace, xlsChart& chart);

    // Of the theme: "bg1", "tx1".
    std::optional<ColorValue> schemeColor(std::string_view name) const;

    // A line that has a width but no colour takes that of `automatic`, and the other way round.
    void readLine(const ChartNode& element, xlsLineAttr& line, const xlsLineAttr& automatic) const;
    void readFrame(const ChartNode& element, xlsChartFrameFormat& frame,
                   const xlsLineAttr& automatic = NoLine()) const;
    // They are shown where the element exists.
    void readLines(const ChartNode& element, xlsChartLines& lines) const;
    void convertMarker(const ChartNode& element, xlsChartMarker& marker, int32_t formatIndex) const;
    void readNumberFormat(const ChartNode& element, LabelNumberFormat& format) const;

    // Font, colour and rotation.
    void readTextLook(const ChartNode& element, xlsChartText& text) const;
    // Also its frame and place.
    void readTextElement(const ChartNode& element, xlsChartText& text) const;
    // One that has no text in the file keeps its own.
    void readTitle(const ChartNode& element, xlsChartTitle& title, bool isChartTitle) const;
    void readLabel(const ChartNode& element, xlsChartDataLabel& label) const;

private:
    void applyBody(const ChartTextBody* body, xlsChartText& text) const;

    const ChartPart& m_part;
    xlsChart& m_chart;
    sheet::xlsWorkbook& m_workbook;
    dml::ThemeContext m_theme;
    bool m_hasOwnSize = false;  // of the chart's font
};

}  // namespace kx::chart
