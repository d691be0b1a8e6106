/*
 * Copies the format of a chart element into a record and writes the changed settings back. The
 * Carry functions list the pairs of setting and field, and the load and apply helpers run them in
 * one direction or the other. The public overloads combine these helpers for each kind of element.
 * Apply helpers for markers, fonts and labels report whether a setting was changed, and callers
 * use that to decide whether a working copy is stored. Fonts and number formats are held by index,
 * and so they pass through the workbook of the chart's data source.
 */
#include "engine/sheet/chart/model/format_record.h"

#include "engine/sheet/chart/model/chart_host.h"
#include "engine/sheet/model/workbook.h"

namespace kx::chart {

namespace {

using Record = xlsChartFormatRecord;

// Each section lists its pairs of setting and field once; these two functions copy them in either direction.
constexpr auto kLoad = [](auto& setting, const auto& field) {
    // Leaves `changed` false, so a record that is applied straight after loading alters nothing.
    // The result only gives both directions the same signature.
    setting.value = field;
    return false;
};
constexpr auto kApply = [](const auto& setting, auto& field) {
    if (setting.changed) field = setting.value;
    return setting.changed;
};

// The flags are arguments, so every carry has run before they are combined. Joining the calls
// themselves with || would stop at the first changed setting and skip the rest.
template <typename... Flags>
bool Any(Flags... flags) {
    return (flags || ...);
}

bool CarryLine(auto carry, auto& section, auto& line) {
    return Any(carry(section.style, line.style), carry(section.color, line.color),
               carry(section.width, line.width));
}
bool CarryFill(auto carry, auto& section, auto& fill) {
    return Any(carry(section.kind, fill.kind), carry(section.foreColor, fill.foreColor),
               carry(section.backColor, fill.backColor));
}
bool CarryMarker(auto carry, auto& section, auto& marker) {
    return Any(carry(section.type, marker.type), carry(section.borderColor, marker.borderColor),
               carry(section.fillColor, marker.fillColor), carry(section.size, marker.size));
}
bool CarryFont(auto carry, auto& section, auto& font) {
    return Any(carry(section.name, font.name), carry(section.height, font.height),
               carry(section.bold, font.bold), carry(section.italic, font.italic),
               carry(section.underline, font.underline), carry(section.strikeout, font.strikeout));
}

// Null without a data source; callers then skip what needs the font or number format tables.
sheet::xlsWorkbook* WorkbookOf(const xlsChart& chart) {
    return chart.getDataSource() ? &chart.getDataSource()->getFormatContext() : nullptr;
}

// ---- Into the record

void loadLine(Record& record, const xlsLineAttr& line) {
    CarryLine(kLoad, record.line, line);
    // Kept out of CarryLine because applying needs it apart: any other changed setting switches
    // automatic off, and an explicit choice must come after that.
    record.line.automatic.value = line.automatic;
}

void loadFrame(Record& record, const xlsChartFrameFormat& frame) {
    loadLine(record, frame.line);
    CarryFill(kLoad, record.fill, frame.fill);
    record.fill.automatic.value = frame.fill.automatic;
}

void loadMarker(Record& record, const xlsChartMarker& marker) {
    CarryMarker(kLoad, record.marker, marker);
    record.marker.automatic.value = marker.automatic;
}

void loadFont(Record& record, const xlsChart& chart, const xlsChartText& text) {
    if (const auto* workbook = WorkbookOf(chart)) {
        CarryFont(kLoad, record.font, workbook->fonts[chart.getFontIndex(text)]);
    }
    // Outside the workbook check, since the color belongs to the text and not to the font table.
    record.font.color.value = chart.getColor(text);
}

void loadNumberFormat(Record& record, const xlsChart& chart, const LabelNumberFormat& format) {
    if (const auto* workbook = WorkbookOf(chart))
        record.numberFormat.value = workbook->getNumFormat(format.index);
    record.numberFormatLinked.value = format.linked;
}

void loadLabel(Record& record, const xlsChart& chart, const xlsChartDataLabel& label) {
    loadNumberFormat(record, chart, label.numFmt);
    record.labelContent.value = label.show;
    record.labelPosition.value = label.position;
}

// ---- Out of the record

void applyLine(const Record& record, xlsLineAttr& line) {
    // The order decides: a new color makes the line non-automatic, but a changed `automatic`
    // setting is applied last and wins over it.
    if (CarryLine(kApply, record.line, line)) line.automatic = false;
    if (record.line.automatic.changed) line.setAuto(record.line.automatic.value);
}

void applyFill(const Record& record, xlsFillAttr& fill) {
    if (CarryFill(kApply, record.fill, fill)) fill.automatic = false;
    if (record.fill.automatic.changed) fill.setAuto(record.fill.automatic.value);
}

bool applyMarker(const Record& record, xlsChartMarker& marker) {
    const bool changed = CarryMarker(kApply, record.marker, marker);
    if (changed) marker.automatic = false;
    // `automatic` is written after the line above may have cleared it, so an explicit choice wins
    // here too. Changing only that setting also counts as a change.
    return Any(kApply(record.marker.automatic, marker.automatic), changed);
}

// The result tells only whether the text got another font; a new color is applied even without a
// workbook, but is not reported.
bool applyFont(const Record& record, xlsChart& chart, xlsChartText& text) {
    kApply(record.font.color, text.color);
    sheet::xlsWorkbook* workbook = WorkbookOf(chart);
    if (!workbook) return false;
    // Edits a copy and adds it, because other texts may use the same font index. With no changed
    // font setting, nothing is added to the workbook.
    sheet::xlsFont font = workbook->fonts[chart.getFontIndex(text)];
    if (!CarryFont(kApply, record.font, font)) return false;
    text.fontIndex = workbook->addFont(font);
    return true;
}

bool applyNumberFormat(const Record& record, xlsChart& chart, LabelNumberFormat& format) {
    sheet::xlsWorkbook* workbook = WorkbookOf(chart);
    if (workbook && record.numberFormat.changed)
        format = {workbook->addNumFormat(record.numberFormat.value), false};
    return Any(kApply(record.numberFormatLinked, format.linked), record.numberFormat.changed);
}

bool applyLabel(const Record& record, xlsChart& chart, xlsChartDataLabel& label) {
    // A layout of the label's own is dropped when a position is chosen, even if it is the position
    // that it already had.
    if (record.labelPosition.changed) label.layout.reset();
    return Any(applyNumberFormat(record, chart, label.numFmt), kApply(record.labelContent, label.show),
               kApply(record.labelPosition, label.position));
}

// A marker that stops being automatic starts from what it looked like.
xlsChartMarker MarkerAsSeen(xlsChartMarker marker, const xlsChartSeries& series) {
    // Only the working copy gets the type. It must not be written back unless a marker setting has
    // been changed, or the default type would be stored in the model.
    if (marker.automatic) marker.type = xlsChartMarker::defaultType(series.formatIndex);
    return marker;
}

}  // namespace

Record createFormatRecord(const xlsChart&, const xlsChartLines& lines) {
    Record record;
    loadLine(record, lines.line);
    return record;
}

Record createFormatRecord(const xlsChart&, const xlsChartFrameFormat& frame) {
    Record record;
    loadFrame(record, frame);
    return record;
}

Record createFormatRecord(const xlsChart& chart, const xlsChartText& text) {
    Record record = createFormatRecord(chart, text.frame);
    loadFont(record, chart, text);
    record.hAlign.value = text.hAlign;
    record.vAlign.value = text.vAlign;
    return record;
}

Record createFormatRecord(const xlsChart& chart, const xlsChartDataLabel& label) {
    // The cast selects the overload for texts; without it this function would call itself forever.
    Record record = createFormatRecord(chart, static_cast<const xlsChartText&>(label));
    loadLabel(record, chart, label);
    return record;
}

Record createFormatRecord(const xlsChart& chart, const xlsChartAxis& axis) {
    Record record;
    loadLine(record, axis.line);
    loadFont(record, chart, axis.tickLabels);
    loadNumberFormat(record, chart, axis.numFmt);
    return record;
}

Record createFormatRecord(const xlsChart& chart, const xlsChartSeries& series) {
    Record record = createFormatRecord(chart, series.frame);
    loadMarker(record, MarkerAsSeen(series.marker, series));
    loadLabel(record, chart, series.label);
    for (const auto& [index, point] : series.points) {
        if (!point.label) continue;
        // The value stays that of the series' label, and one differing point is enough to set
        // `mixed`. If the series shows 1 and its points 1 and 4, the record holds 1 and is mixed.
        record.labelContent.mixed |= point.label->show != series.label.show;
        record.labelPosition.mixed |= point.label->position != series.label.position;
    }
    return record;
}

Record createFormatRecord(const xlsChart& chart, const xlsChartSeries& series, int32_t index) {
    const xlsChartDataPoint* point = series.findPoint(index);
    Record record =
        createFormatRecord(chart, point && !point->frame.isAutomatic() ? point->frame : series.frame);
    loadMarker(record, MarkerAsSeen(series.markerOf(index), series));
    loadLabel(record, chart, series.labelOf(index));
    return record;
}

Record createFormatRecord(const xlsChart& chart, const xlsChartData& data) {
    Record record = createFormatRecord(chart, data.plotArea);
    bool isFirst = true;
    for (int32_t index : data.plotOrder()) {
        const FormatSetting<uint16_t> content = createFormatRecord(chart, *data.findItem(index)).labelContent;
        // The first series in plot order supplies the value, and the others are compared with it:
        // contents 1, 1 and 4 give 1, mixed. A series whose own points differ makes the result
        // mixed as well. Without series the value stays 0.
        if (std::exchange(isFirst, false)) record.labelContent.value = content.value;
        record.labelContent.mixed |= content.mixed || content.value != record.labelContent.value;
    }
    return record;
}

void applyFormatRecord(xlsChart&, xlsChartLines& lines, const Record& record) {
    applyLine(record, lines.line);
}

void applyFormatRecord(xlsChart&, xlsChartFrameFormat& frame, const Record& record) {
    applyLine(record, frame.line);
    applyFill(record, frame.fill);
}

void applyFormatRecord(xlsChart& chart, xlsChartText& text, const Record& record) {
    applyFormatRecord(chart, text.frame, record);
    kApply(record.hAlign, text.hAlign);
    kApply(record.vAlign, text.vAlign);
    // Compares addresses, since only the chart's own area text passes its font on to the others. A
    // text that merely looks the same does not.
    if (applyFont(record, chart, text) && &text == &chart.chartArea) chart.resetTextInheritance();
}

void applyFormatRecord(xlsChart& chart, xlsChartDataLabel& label, const Record& record) {
    applyFormatRecord(chart, static_cast<xlsChartText&>(label), record);
    applyLabel(record, chart, label);
}

void applyFormatRecord(xlsChart& chart, xlsChartAxis& axis, const Record& record) {
    applyLine(record, axis.line);
    applyFont(record, chart, axis.tickLabels);
    applyNumberFormat(record, chart, axis.numFmt);
}

void applyFormatRecord(xlsChart& chart, xlsChartSeries& series, const Record& record) {
    applyFormatRecord(chart, series.frame, record);
    // Stored only after a change, which keeps an untouched automatic marker free of the type that
    // MarkerAsSeen filled in.
    if (xlsChartMarker marker = MarkerAsSeen(series.marker, series); applyMarker(record, marker)) {
        series.marker = marker;
    }
    applyLabel(record, chart, series.label);
    for (auto& [index, point] : series.points) {
        // Points without a label of their own are left alone, so that they don't acquire one here.
        if (point.label) applyLabel(record, chart, *point.label);
    }
}

void applyFormatRecord(xlsChart& chart, xlsChartSeries& series, int32_t index, const Record& record) {
    xlsChartMarker marker = MarkerAsSeen(series.markerOf(index), series);
    xlsChartDataLabel label = series.labelOf(index);
    xlsChartDataPoint* point = series.getPoint(index);
    if (!point) return;
    applyFormatRecord(chart, point->frame, record);
    // The marker and label are working copies that may come from the series. Storing them only
    // after a change keeps the point from getting formats of its own that nobody set.
    if (applyMarker(record, marker)) point->marker = marker;
    if (applyLabel(record, chart, label)) point->label = label;
    // Must stay the last step, as erasing the entry leaves `point` dangling. It drops points that
    // no longer differ from their series.
    if (point->hasSeriesFormat()) series.points.erase(index);
}

}  // namespace kx::chart
