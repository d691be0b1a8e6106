/*
 * Turns the chart model's looks and texts into chart XML, appending to the parent that the caller
 * passes. The free functions make single elements and layouts, while ChartFormatWriter adds what
 * depends on the workbook, such as fonts, palette, number formats and pictures. Shapes and text
 * bodies are first gathered in DrawingML records and then written by the shared DrawingML writer.
 * What the model calls automatic is mostly left out, which leaves the choice to the reader.
 * Elements appear in the order of the calls, so callers must keep to the order of the schema.
 */
#include "engine/ooxml/xlsx_writer/chart/chart_formats.h"

#include <ranges>

#include "engine/common/lengths.h"
#include "engine/common/text/utf8.h"
#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/sheet/chart/model/label_fields.h"
#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/shapes/shape_draw.h"

namespace kx::xlsx::writer {

using namespace chart;

XmlElementNode& Add(XmlElementNode& parent, std::string_view name) {
    return parent.addChildElement("c:" + std::string(name));
}

void AddVal(XmlElementNode& parent, std::string_view name, std::string_view value) {
    Add(parent, name).addAttribute("val", std::string(value));
}

// Flags and ids come through here as well, converted to double, so true counts as 1.
void AddNumber(XmlElementNode& parent, std::string_view name, double value) {
    AddVal(parent, name, NumberText(value));
}

// An empty "layout" is still written when no part is set, which means an automatic place.
void WriteLayout(XmlElementNode& parent, const xlsChartManualLayout& layout, bool isPlot) {
    XmlElementNode& element = Add(parent, "layout");
    const std::pair<std::string, xlsChartManualLayout::Fraction> parts[] = {
        {"x", layout.x}, {"y", layout.y}, {"w", layout.width}, {"h", layout.height}};
    if (std::ranges::none_of(parts, [](const auto& part) { return part.second.isSet(); })) return;
    XmlElementNode& manual = Add(element, "manualLayout");
    if (isPlot && layout.innerPlotArea) AddVal(manual, "layoutTarget", "inner");
    // Two loops, since the schema wants the modes of x, y, w and h before the first of their
    // values. A mode other than edge is left out, and readers then take the default, which is a
    // factor.
    for (const auto& [name, fraction] : parts) {
        if (fraction.mode == LayoutMode::edge) AddVal(manual, name + "Mode", "edge");
    }
    for (const auto& [name, fraction] : parts) {
        if (fraction.isSet()) AddNumber(manual, name, fraction.value);
    }
}

void ChartFormatWriter::writeLine(XmlElementNode& parent, const xlsLineAttr& line) const {
    writeShapeProperties(parent, {.line = line});
}

// Fill, line and shadow are decided one by one, so a frame with just a line of its own keeps an
// automatic fill. A picture is related to `m_part`, which must be the part that this XML goes
// into, because relationship ids hold within one part.
void ChartFormatWriter::writeShapeProperties(XmlElementNode& parent, const xlsChartFrameFormat& frame) const {
    if (frame.isAutomatic()) return;
    drawingml::DmlShapeProps properties;
    if (!frame.fill.automatic)
        properties.fill = drawingml::ToFill(
            toShapeFill(frame.fill, frame.opacity, save.workbook.palette),
            frame.fill.isPicture() ? save.relatePicture(m_part, frame.fill.pictureIndex) : "");
    if (!frame.line.automatic)
        properties.line = toShapeLine(frame.line, LineKind::single, save.workbook.palette);
    if (const auto& shadow = frame.shadow)
        properties.shadow = {{SwapRedBlue(save.workbook.palette.rgbOf(shadow->color)), shadow->opacity},
                             shadow->offset};
    writeShapeProps(parent, "c:spPr", properties);
}

void ChartFormatWriter::writeLines(XmlElementNode& parent, std::string_view name,
                                   const xlsChartLines& lines) const {
    if (lines.isVisible()) writeLine(Add(parent, name), lines.line);
}

void ChartFormatWriter::writeMarker(XmlElementNode& parent, const xlsChartMarker& marker) const {
    if (marker.automatic) return;
    XmlElementNode& element = Add(parent, "marker");
    // The format has no triangle that points down, so it is saved as an upright one.
    AddVal(
        element, "symbol",
        NameOfValue(kMarkers, marker.type == MarkerType::triangleDown ? MarkerType::triangle : marker.type));
    if (marker.type == MarkerType::none) return;
    // The model counts in twips, 20 to the point, so 100 becomes size 5 before the limits apply.
    AddNumber(element, "size",
              std::clamp(marker.size / kTwipsPerPoint, kLeastMarkerSize, kGreatestMarkerSize));
    xlsChartFrameFormat frame;
    // Having no fill goes before a colour. With neither, the fill stays as the frame has it by
    // default, and the border below works alike.
    if (marker.noFill || marker.fillColor)
        frame.fill = marker.noFill ? NoFill() : SolidFill(*marker.fillColor);
    if (marker.noBorder || marker.borderColor)
        frame.line = marker.noBorder ? NoLine() : SolidLine(*marker.borderColor);
    writeShapeProperties(element, frame);
}

// Formats of the cells are used if the axis or label is linked and the caller has them, otherwise
// the one at the model's index. "sourceLinked" keeps the model's setting in both cases.
void ChartFormatWriter::writeNumFmt(XmlElementNode& parent, const LabelNumberFormat& format,
                                    const xlsNumberFormat* ofCells) const {
    const xlsNumberFormat& shown =
        format.linked && ofCells ? *ofCells : save.workbook.getNumFormat(format.index);
    Add(parent, "numFmt")
        .addAttribute("formatCode", EscapedText(shown.sourceText()))
        .addIntAttribute("sourceLinked", format.linked);
}

// Returns exactly one paragraph without runs, whose default run properties hold the look.
// writeRichText relies on this and uses it as the pattern for its lines.
drawingml::DmlTextBody ChartFormatWriter::bodyOf(const xlsChartText& look) const {
    sheet::xlsFont font = save.workbook.fonts[chart.getFontIndex(look)];
    font.color = chart.getColor(look).value_or(font.color);
    drawingml::DmlTextBody body;
    // Stacked text is a special value and not an angle, so it is tested before the rotation is
    // converted.
    if (look.rotation == kStackedText) {
        body.bodyProps.vertical = "wordArtVert";
    } else if (look.rotation != 0 || !look.autoRotate) {
        // An angle of 0 is written if the text must not turn by itself, since leaving it out would
        // let the reader rotate it. DrawingML counts clockwise, hence the sign.
        body.bodyProps.rotation = -DegreesOfRotation(look.rotation);
    }
    body.paragraphs.push_back({{{.defRunProps = RunPropertiesOf(font, save.workbook.palette)}}});
    return body;
}

void ChartFormatWriter::writeTextProperties(XmlElementNode& parent, const xlsChartText& look) const {
    WriteTextBody(parent, "c:txPr", bodyOf(look));
}

namespace {

// Splits a line into plain runs and field runs. If "[X]" is a field, "a [X]" gives the run "a "
// and a field run of type "X", whose text keeps the brackets.
std::vector<drawingml::DmlRun> RunsOf(const drawingml::DmlRunProps& look, std::u16string_view line,
                                      bool hasFields) {
    std::vector<drawingml::DmlRun> runs;
    while (hasFields && !line.empty()) {
        const LabelField* const field = FieldAtStart(line);
        // The search starts at 1 so that a bracket that opens no field is taken as plain text.
        // Otherwise the length would be 0 and the loop would never end.
        const size_t length = field ? field->name.size() : std::min(line.find(u'[', 1), line.size());
        const std::u16string text(line.substr(0, length));
        const std::string type = field ? Utf16ToUtf8(text.substr(1, length - 2)) : "";
        runs.push_back({look, text, type});
        line.remove_prefix(length);
    }
    if (!hasFields) runs.push_back({look, std::u16string(line)});
    return runs;
}

}  // namespace

// Text from a cell is saved as a reference with the text as its one cached value, and carries no
// look, so the caller has to write that. Text of its own becomes a paragraph for each line, so
// "a\nb" gives two.
void ChartFormatWriter::writeRichText(XmlElementNode& parent, const xlsChartText& look, const RefString& text,
                                      bool hasFields) const {
    const std::string cell = cellOf(look);
    if (!cell.empty()) {
        XmlElementNode& reference = Add(Add(parent, "tx"), "strRef");
        Add(reference, "f").addText(cell);
        XmlElementNode& cache = Add(reference, "strCache");
        AddNumber(cache, "ptCount", 1);
        Add(Add(cache, "pt").addIntAttribute("idx", 0), "v").addText(EscapedText(text));
        return;
    }
    drawingml::DmlTextBody body = bodyOf(look);
    // Takes the pattern out and leaves the body without paragraphs, so that it does not end up as
    // an empty first line.
    const drawingml::DmlParagraph empty = std::exchange(body.paragraphs, {}).front();
    for (const auto line : text.view() | std::views::split(u'\n')) {
        body.paragraphs.emplace_back(empty).runs =
            RunsOf(*empty.paraProps->defRunProps, {line.begin(), line.end()}, hasFields);
    }
    WriteTextBody(Add(parent, "tx"), "c:rich", body);
}

void ChartFormatWriter::writeTitle(XmlElementNode& parent, const xlsChartTitle& title, bool withText) const {
    XmlElementNode& element = Add(parent, "title");
    if (withText) writeRichText(element, title, title.text);
    WriteLayout(element, title.layout);
    AddNumber(element, "overlay", title.overlay);
    writeShapeProperties(element, title.frame);
    // The look is written here if no rich text carries it, which is when the reader chooses the
    // words or they come from a cell.
    if (!withText || !cellOf(title).empty()) writeTextProperties(element, title);
}

std::string ChartFormatWriter::cellOf(const xlsChartText& look) const {
    if (!look.cell) return {};
    const std::string text =
        save.formulaText(*look.cell, sheet::FormulaSite(*save.workbook.sheets().front(), 0, 0));
    // A reference without a sheet, such as a defined name, gets the prefix for the own workbook.
    // One like Sheet1!$A$1 stays as it is.
    return text.find('!') == text.npos ? std::string(kOwnWorkbook) + text : text;
}

}  // namespace kx::xlsx::writer
