// Reads the lines, fills, markers and texts of a chart's elements from the records in their blocks. Values
// without a record are not changed.
#pragma once

#include "engine/office/xls/chart/chart_block.h"
#include "engine/sheet/chart/model/axis.h"
#include "engine/sheet/chart/model/series.h"

namespace kx::xls {

class BiffReader;

// Reads the four modes and fractions of CrtLayout12 or CrtLayout12A, which begin at this offset.
void ReadLayoutFractions(const ChartBlock& record, size_t at, chart::xlsChartManualLayout& layout);
sheet::SheetRect RectAt(const ChartBlock& record, size_t at);
// The LabelBits of an AttachedLabel record.
uint16_t LabelContentOf(const ChartBlock& attachedLabel);

class ChartFormatReader {
public:
    explicit ChartFormatReader(BiffReader& file) : m_file(file) {}

    void readLine(std::span<const ChartBlock> records, sheet::xlsLineAttr& line) const;
    void readLineAndFill(std::span<const ChartBlock> records, chart::xlsChartFrameFormat& frame) const;
    // From a Frame block.
    void readFrame(const ChartBlock& block, chart::xlsChartFrameFormat& frame) const;
    void readMarker(const ChartBlock& record, chart::xlsChartMarker& marker) const;

    // ---- From a Text block
    void readFontAndColor(const ChartBlock& block, chart::xlsChartText& text) const;
    void readText(const ChartBlock& block, chart::xlsChartText& text) const;
    void readLabel(const ChartBlock& block, chart::xlsChartDataLabel& label) const;
    // The formula of a BRAI record; null for none.
    sheet::FormulaPtr readCells(const ChartBlock& link) const;
    // The text of its SeriesText record.
    RefString textOf(const ChartBlock& block) const;

    // From an Axis block.
    void readAxis(const ChartBlock& block, chart::xlsChartAxis& axis) const;

private:
    sheet::ColorValue colorOf(const ChartBlock& record, size_t rgbAt, size_t indexAt) const;
    void readFont(const ChartBlock& block, chart::xlsChartText& text) const;
    void readTicks(const ChartBlock& tick, chart::xlsChartAxis& axis) const;
    void readDisplayUnits(const ChartBlock& block, chart::xlsChartValueScale& scale) const;

    BiffReader& m_file;
};

}  // namespace kx::xls
