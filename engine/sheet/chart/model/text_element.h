// The elements of a chart that show text in a frame: the chart area, titles, the legend and data labels. An
// element without a font or colour of its own uses the chart area's (xlsChart::getFontIndex, getColor).
#pragma once

#include "engine/common/text/ref_string.h"
#include "engine/sheet/chart/model/frame_format.h"
#include "engine/sheet/chart/model/manual_layout.h"
#include "engine/sheet/formula/formula_ptr.h"

namespace kx::chart {

struct xlsChartText {
    xlsChartFrameFormat frame = xlsChartFrameFormat::invisible();
    xlsChartManualLayout layout;
    std::optional<int32_t> fontIndex;  // of the workbook's fonts
    // Replaces the colour of the font.
    std::optional<ColorValue> color;
    HorizontalAlignment hAlign = HorizontalAlignment::centre;
    VerticalAlignment vAlign = VerticalAlignment::centre;
    int16_t rotation = 0;  // see DegreesOfRotation
    // With a rotation of 0 the layout may turn it: tick labels that have no room, the title of an upright
    // axis.
    bool autoRotate = true;
    // Where a title or label shows the text of a cell. Its own text is for when that cannot be read.
    sheet::FormulaPtr cell;

    void setRotation(int16_t code, bool automatic) { rotation = code, autoRotate = automatic; }
    void resetInheritance() { fontIndex.reset(), color.reset(); }

    friend bool operator==(const xlsChartText&, const xlsChartText&) = default;
};

// The title of the chart, of an axis, or of its display units.
struct xlsChartTitle : xlsChartText {
    RefString text;
    // For the chart's title: it is drawn over the plot, which does not make room for it.
    bool overlay = false;

    bool hasText() const { return !text.isEmpty() || cell; }
    // The text "title" in the language of the device.
    static RefString getDefaultText();
    bool isDefaultText() const { return !cell && text == getDefaultText(); }

    friend bool operator==(const xlsChartTitle&, const xlsChartTitle&) = default;
};

struct xlsChartAxisTitle : xlsChartTitle {
    static RefString getDefaultText();
    bool isDefaultText() const { return text == getDefaultText(); }
    RefString getDrawText() const { return hasText() ? text : getDefaultText(); }

    friend bool operator==(const xlsChartAxisTitle&, const xlsChartAxisTitle&) = default;
};

struct xlsChartLegend : xlsChartText {
    bool shown = false;
    bool overlay = false;  // as of the title
    LegendPosition position = LegendPosition::right;

    // A legend that becomes visible is placed at the right.
    void setShown(bool show);
    // Also resets its manual position.
    void setPosition(LegendPosition side);

    friend bool operator==(const xlsChartLegend&, const xlsChartLegend&) = default;
};

// A table of the values below the category axis. Its lines have the format of its frame.
struct xlsChartDataTable : xlsChartText {
    bool hasRowLines = true;
    bool hasColumnLines = true;
    bool hasOutline = true;
    bool showsKeys = true;  // as a legend does

    xlsChartDataTable() { frame.line = AutomaticLine(); }

    friend bool operator==(const xlsChartDataTable&, const xlsChartDataTable&) = default;
};

// The number format of labels.
struct LabelNumberFormat {
    int32_t index = 0;   // of the workbook's number formats
    bool linked = true;  // the format of the cells is used instead, where they have one
    friend bool operator==(const LabelNumberFormat&, const LabelNumberFormat&) = default;
};

struct xlsChartDataLabel : xlsChartText {
    uint16_t show = 0;  // LabelBits
    LabelPosition position = LabelPosition::automatic;
    LabelNumberFormat numFmt;
    RefString text;  // shown instead of the contents selected by `show`
    // The same with those contents in it, as in u"Sum: [VALUE]". Only XLSX files have such texts.
    RefString pattern;
    RefString separator = "\n";

    // Its own, or that of a cell.
    bool hasText() const { return !text.isEmpty() || cell; }
    bool hasOwnText() const { return hasText() || !pattern.isEmpty(); }
    // Each point has its own of the series' cells for labels.
    static constexpr std::u16string_view kCellField = u"[CELLRANGE]";
    bool hasCellField() const { return pattern.view().find(kCellField) != std::u16string_view::npos; }
    bool hasContent() const {
        return ((show & kLabelContent) && !(show & kLabelDeleted)) || hasText() || hasCellField();
    }

    friend bool operator==(const xlsChartDataLabel&, const xlsChartDataLabel&) = default;
};

// The name of a series that has none: "series3" for index 2.
RefString getDefaultName(int32_t index);

}  // namespace kx::chart
