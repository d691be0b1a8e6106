// The format of one element of a chart as a dialog shows and changes it. Only settings that have been changed
// in the record are applied, so that one record can be applied to elements that differ in the others.
//
//     xlsChartFormatRecord record = createFormatRecord(chart, chart.legend);
//     record.font.bold.set(true);
//     applyFormatRecord(chart, chart.legend, record);
//
// Fonts and number formats are added to the workbook of the chart's host; without a host they are left out.
// The caller notifies.
#pragma once

#include "engine/sheet/chart/model/chart.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::chart {

template <typename T>
struct FormatSetting {
    T value{};
    bool changed = false;
    bool mixed = false;  // the points of the series have different values

    void set(T newValue) { value = std::move(newValue), changed = true, mixed = false; }
};

struct xlsChartFormatRecord {
    struct Font {
        FormatSetting<RefString> name;
        FormatSetting<int32_t> height;  // twips
        FormatSetting<bool> bold, italic, underline, strikeout;
        FormatSetting<std::optional<ColorValue>> color;
    } font;
    FormatSetting<HorizontalAlignment> hAlign;
    FormatSetting<VerticalAlignment> vAlign;

    struct Line {
        FormatSetting<int32_t> style, width;
        FormatSetting<ColorValue> color;
        FormatSetting<bool> automatic;
    } line;
    struct Fill {
        FormatSetting<int32_t> kind;
        FormatSetting<ColorValue> foreColor, backColor;
        FormatSetting<bool> automatic;
    } fill;
    struct Marker {
        FormatSetting<MarkerType> type;
        FormatSetting<std::optional<ColorValue>> borderColor, fillColor;
        FormatSetting<int32_t> size;
        FormatSetting<bool> automatic;
    } marker;

    FormatSetting<xlsNumberFormat> numberFormat;
    FormatSetting<bool> numberFormatLinked;
    FormatSetting<uint16_t> labelContent;  // LabelBits
    FormatSetting<LabelPosition> labelPosition;
};

xlsChartFormatRecord createFormatRecord(const xlsChart& chart, const xlsChartLines& lines);
xlsChartFormatRecord createFormatRecord(const xlsChart& chart, const xlsChartFrameFormat& frame);
xlsChartFormatRecord createFormatRecord(const xlsChart& chart, const xlsChartText& text);
xlsChartFormatRecord createFormatRecord(const xlsChart& chart, const xlsChartDataLabel& label);
xlsChartFormatRecord createFormatRecord(const xlsChart& chart, const xlsChartAxis& axis);
// With its marker and what its labels show.
xlsChartFormatRecord createFormatRecord(const xlsChart& chart, const xlsChartSeries& series);
xlsChartFormatRecord createFormatRecord(const xlsChart& chart, const xlsChartSeries& series, int32_t point);
// The plot area, and the contents of the labels of all series.
xlsChartFormatRecord createFormatRecord(const xlsChart& chart, const xlsChartData& data);

void applyFormatRecord(xlsChart& chart, xlsChartLines& lines, const xlsChartFormatRecord& record);
void applyFormatRecord(xlsChart& chart, xlsChartFrameFormat& frame, const xlsChartFormatRecord& record);
// A new font of the chart area becomes that of every text.
void applyFormatRecord(xlsChart& chart, xlsChartText& text, const xlsChartFormatRecord& record);
void applyFormatRecord(xlsChart& chart, xlsChartDataLabel& label, const xlsChartFormatRecord& record);
void applyFormatRecord(xlsChart& chart, xlsChartAxis& axis, const xlsChartFormatRecord& record);
// Settings for the labels of a series are also applied to those of its points.
void applyFormatRecord(xlsChart& chart, xlsChartSeries& series, const xlsChartFormatRecord& record);
void applyFormatRecord(xlsChart& chart, xlsChartSeries& series, int32_t point,
                       const xlsChartFormatRecord& record);

}  // namespace kx::chart
