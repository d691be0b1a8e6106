// The fills, lines, texts and places of a chart's elements. Each operation appends to `parent`.
#pragma once

#include "engine/ooxml/chart_reader/chart_names.h"
#include "engine/ooxml/writer/drawingml/records.h"
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/sheet/chart/model/saved_form.h"

namespace kx::xlsx::writer {

// Of the extensions with what the format has no place for.
constexpr const char* kOwnExtension = "{8B0D6F5E-3C1A-4E57-9F42-7D1C5A60B3E9}";

// An element of the chart vocabulary; and one with its "val".
XmlElementNode& Add(XmlElementNode& parent, std::string_view name);
void AddVal(XmlElementNode& parent, std::string_view name, std::string_view value);
void AddNumber(XmlElementNode& parent, std::string_view name, double value);
void WriteLayout(XmlElementNode& parent, const chart::xlsChartManualLayout& layout, bool isPlot = false);

class ChartFormatWriter {
public:
    ChartFormatWriter(XlsxWriter& save, const chart::SavedChart& chart, std::string part)
        : save(save), chart(chart), m_part(std::move(part)) {}

    XlsxWriter& save;
    const chart::SavedChart& chart;

    void writeLine(XmlElementNode& parent, const sheet::xlsLineAttr& line) const;
    void writeShapeProperties(XmlElementNode& parent, const chart::xlsChartFrameFormat& frame) const;
    // Writes nothing for hidden lines.
    void writeLines(XmlElementNode& parent, std::string_view name, const chart::xlsChartLines& lines) const;
    void writeMarker(XmlElementNode& parent, const chart::xlsChartMarker& marker) const;
    void writeNumFmt(XmlElementNode& parent, const chart::LabelNumberFormat& format,
                     const sheet::xlsNumberFormat* ofCells = nullptr) const;
    void writeTextProperties(XmlElementNode& parent, const chart::xlsChartText& look) const;
    // With fields for their names in the pattern of a data label.
    void writeRichText(XmlElementNode& parent, const chart::xlsChartText& look, const RefString& text,
                       bool hasFields = false) const;
    // Without its text, the reader chooses one.
    void writeTitle(XmlElementNode& parent, const chart::xlsChartTitle& title, bool withText = true) const;

private:
    // The reference to the cell whose text it shows; empty for a text of its own.
    std::string cellOf(const chart::xlsChartText& look) const;
    drawingml::DmlTextBody bodyOf(const chart::xlsChartText& look) const;

    std::string m_part;
};

// The axes of a plot area.
void WriteChartAxes(XmlElementNode& plotArea, const ChartFormatWriter& formats,
                    const chart::xlsChartHost& host);
// Writes the ids of the two axes that a group of series uses.
void WriteAxisIds(XmlElementNode& element, const chart::SavedChart& chart,
                  const chart::xlsChartTypeGroup& group);

}  // namespace kx::xlsx::writer
