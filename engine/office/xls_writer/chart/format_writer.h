// Writes the records of the lines, fills, markers, texts and axes of a chart: the inverse of
// xls/chart/format_reader.h.
#pragma once

#include "engine/office/xls/chart/chart_records.h"
#include "engine/office/xls_writer/chart/drawn_places.h"
#include "engine/office/xls_writer/save_state.h"
#include "engine/sheet/chart/model/saved_form.h"

namespace kx::xls {

// The element to which a text belongs. [MS-XLS] 2.4.182
struct TextLink {
    chart_codes::TextOwner owner;
    int32_t series = 0;
    int32_t point = 0;
};

class ChartFormatWriter {
public:
    ChartFormatWriter(BiffRecordWriter& records, SaveState& save, const chart::SavedChart& chart,
                      TitlePlaces titles = {})
        : m_records(records), m_save(save), m_chart(chart), m_titles(std::move(titles)) {}

    BiffRecordWriter& beginRecord(ChartRecordId id) const {
        return m_records.beginRecord(static_cast<Record>(id));
    }
    // With the header of a record that older programs ignore.
    BiffRecordWriter& beginFuture(ChartRecordId id) const { return beginOldFuture(id).zeros(8); }
    // The same with the short header.
    BiffRecordWriter& beginOldFuture(ChartRecordId id) const {
        return beginRecord(id).u32(static_cast<uint16_t>(id));
    }
    // Writes the children of the record before it.
    template <typename Write>
    void block(Write write) const {
        beginRecord(ChartRecordId::Begin);
        write();
        beginRecord(ChartRecordId::End);
    }
    // A setting that older programs ignore: the last record of the block that it belongs to.
    void writeToken(chart_codes::TokenParent parent, chart_codes::TokenTag tag, bool value) const;
    void writeToken(chart_codes::TokenParent parent, chart_codes::TokenTag tag, int32_t value) const;
    void writeToken(chart_codes::TokenParent parent, chart_codes::TokenTag tag, double value) const;
    void addRect(const sheet::SheetRect& rect) const;
    void addFractions(const chart::xlsChartManualLayout& layout) const;
    void writePos(uint16_t topLeftMode, uint16_t bottomRightMode, const sheet::SheetRect& rect) const;
    // Programs ignore the fractions when the checksum doesn't fit the place in the older records.
    void writeLayout(const chart::xlsChartManualLayout& layout, uint32_t checksum, uint16_t flags = 0) const;

    void writeLine(const sheet::xlsLineAttr& line, uint16_t flags = 0) const;
    void writeArea(const sheet::xlsFillAttr& fill, bool invertsNegative = false) const;
    // Only for fills that are more than a palette colour.
    void writeFillEffects(const sheet::xlsFillAttr& fill, uint8_t opacity = UINT8_MAX) const;
    void writeLineAndFill(const chart::xlsChartFrameFormat& frame) const;
    void writeFrame(const chart::xlsChartFrameFormat& frame) const;
    void writeMarker(const chart::xlsChartMarker& marker) const;
    void writeAttachedLabel(const chart::xlsChartDataLabel& label) const;

    // A Text block with only a font and a colour.
    void writeTextLook(const chart::xlsChartText& look) const;
    void writeTitle(const chart::xlsChartText& look, const RefString& text, TextLink link,
                    bool isDeleted = false) const;
    void writeLabel(const chart::xlsChartDataLabel& label, chart::LabelPosition position,
                    TextLink link) const;

    // `wall` is null for none.
    void writeAxis(const chart::xlsChartAxis& axis, chart::AxisKind kind, bool hasValues,
                   const chart::xlsChartFrameFormat* wall) const;

private:
    BiffRecordWriter& beginToken(chart_codes::TokenParent parent, chart_codes::TokenTag tag,
                                 chart_codes::TokenType type, uint32_t size) const;
    uint32_t rgbOf(sheet::ColorValue color) const;
    uint32_t indexOf(sheet::ColorValue color) const;
    sheet::ColorValue colorOf(const chart::xlsChartText& look) const;
    void writeText(const chart::xlsChartText& look, uint16_t flags, chart::LabelPosition position) const;
    sheet::SheetRect offsetOf(const chart::xlsChartText& look) const;
    void writeTextLayout(const chart::xlsChartText& look) const;
    void writeTextContent(const chart::xlsChartText& look, const RefString& text,
                          const chart::LabelNumberFormat& format) const;
    void writeValueRange(const chart::xlsChartAxis& axis) const;
    void writeUnitsLabel(const chart::xlsChartTitle& label) const;
    void writeCategoryRange(const chart::xlsChartAxis& axis) const;

    BiffRecordWriter& m_records;
    SaveState& m_save;
    const chart::SavedChart& m_chart;
    const TitlePlaces m_titles;
};

}  // namespace kx::xls
