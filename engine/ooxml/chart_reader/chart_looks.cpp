/*
 * Turns the parsed nodes of a chart part into fonts, colours, lines, fills, markers, labels and
 * positions of the chart model. Building a ChartLooks gives the chart area its default font and
 * colour, for which the chart must already have its style. The reading methods lay the file's
 * values over those in the model, so defaults have to be in place before a call. Titles and labels
 * go through readTextElement, which joins font and rotation, frame and layout. Fonts and number
 * formats are added to the chart's workbook and referred to by index.
 */
#include "engine/ooxml/chart_reader/chart_looks.h"

#include "engine/common/lengths.h"
#include "engine/common/text/utf8.h"
#include "engine/ooxml/xlsx_reader/shape_looks.h"
#include "engine/sheet/chart/model/auto_format.h"
#include "engine/sheet/chart/model/chart_style.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::chart {

namespace {

constexpr int32_t kTextHeight = 10 * kTwipsPerPoint, kTitleHeight = 18 * kTwipsPerPoint;
constexpr int32_t kTitlePercent = 120;  // of the chart's font size, if it has one for all texts

// The drawing's colours and the model's have red and blue in opposite places.
ColorValue ValueOf(const dml::ResolvedColor& color) { return sheet::ExplicitColor(SwapRedBlue(color.color)); }

// The default properties of the first paragraph, then those of its first run: an element has only one font.
std::array<const dml::DmlRunProperties*, 2> RunPropertiesOf(const ChartTextBody* body) {
    if (!body || body->paragraphs.empty()) return {};
    const dml::TextParagraph& first = body->paragraphs.front();
    // The run comes last, so that its properties win over the paragraph's when applyBody applies
    // both in turn.
    return {first.pPr ? first.pPr->defaultRunProperties.get() : nullptr,
            first.runs.empty() ? nullptr : first.runs.front().rPr.get()};
}

// Empty for a text with fields, which is generated again.
RefString TextOf(const ChartNode& tx) {
    const auto hasField = [](const dml::TextParagraph& paragraph) {
        return std::ranges::any_of(paragraph.runs,
                                   [](const dml::TextRun& run) { return run.field.has_value(); });
    };
    // Text typed into the element wins over the cached text of a linked cell.
    if (tx.body)
        return std::ranges::any_of(tx.body->paragraphs, hasField) ? RefString()
                                                                  : RefString(tx.body->plainText());
    std::string text;
    // A reference to several cells has several cached points: "North" and "2020" become "North
    // 2020".
    for (const ChartNode::CachedPoint& point : tx["strRef"]["strCache"].points)
        text += (text.empty() ? "" : " ") + point.text;
    return Utf8ToRefString(text);
}

// The pattern of a text with fields: the type of each field stands in brackets for its text, except for cells
// outside the chart.
RefString PatternOf(const ChartTextBody* body) {
    if (!body) return {};
    std::u16string text;
    bool hasFields = false;
    for (const dml::TextParagraph& paragraph : body->paragraphs) {
        if (&paragraph != &body->paragraphs.front()) text += u'\n';
        for (const dml::TextRun& run : paragraph.runs) {
            // Fields of these two types take their text from cells, so their present text is kept
            // as it is.
            const bool isOfPoint = run.field && run.field->type != "CELLREF" && run.field->type != "TXLINK";
            // Any field counts here, also one of a cell, since TextOf returns nothing for a text
            // with either kind.
            hasFields |= run.field.has_value();
            // A run "Sales: " followed by a field of type VALUE gives "Sales: [VALUE]".
            text += run.isBreak ? u"\n" : isOfPoint ? u"[" + Utf8ToUtf16(run.field->type) + u"]" : run.text;
        }
    }
    return hasFields ? RefString(text) : RefString();
}

// Nothing for one that the layout chooses, or that stands on its head.
std::optional<int16_t> RotationOf(const ChartTextBody& body) {
    using enum dml::TextDirection;
    const auto flow = body.bodyPr ? body.bodyPr->vert : dml::BodyProperties().vert;
    if (flow == wordArtVert || flow == wordArtVertRtl) return kStackedText;
    const int32_t turn = flow == vert || flow == eaVert ? 90 : flow == vert270 ? -90 : 0;
    // A rotation of 0 that the file states is still a rotation; only a missing one leaves the
    // choice to the layout.
    if (!body.rotation && turn == 0) return {};
    // Brings the sum into -180 to 179. The added two turns keep the left side of % from being
    // negative, as the sum is at least -360 - 90. For 270 degrees: 270 + 720 + 180 = 1170, which
    // leaves 90, and so -90.
    const int32_t clockwise = (body.rotation.value_or(0) + turn + 2 * 360 + 180) % 360 - 180;
    if (std::abs(clockwise) > 90) return {};
    // The model counts counterclockwise, hence the sign.
    return RotationOfDegrees(-clockwise);
}

// A chart is in no cell, so what looks relative names a cell like any other, and has to follow it.
sheet::FormulaPtr WithAbsoluteReferences(const sheet::FormulaPtr& formula) {
    if (!formula) return nullptr;
    // The tokens are copied, because the given formula is const and may have other owners.
    std::vector<sheet::xlsFormulaToken> tokens(formula->tokens().begin(), formula->tokens().end());
    for (sheet::xlsFormulaToken& token : tokens) {
        auto* reference = std::get_if<sheet::TokenReference>(&token.data);
        if (!reference) continue;
        for (sheet::RefCorner* corner : {&reference->first, &reference->last})
            corner->rowRelative = corner->columnRelative = false;
    }
    return std::make_shared<const sheet::xlsCompiledFormula>(std::move(tokens), formula->arrayBlock());
}

}  // namespace

sheet::FormulaPtr ParseCells(std::string_view text, sheet::xlsSheet& home) {
    // "[0]!Sales" is parsed as "Sales".
    if (text.starts_with(kOwnWorkbook)) text.remove_prefix(kOwnWorkbook.size());
    return WithAbsoluteReferences(parseFormulaText(Utf8ToUtf16(text), sheet::FormulaSite(home, 0, 0),
                                                   {.kind = sheet::FormulaKind::Reference}));
}

// A fraction is replaced only if its value can be read. A mode other than "edge", or none, counts
// as a factor, and values are cut to -1 to 1, so 1.7 becomes 1. The target of the layout is
// assigned in any case: without "inner" it becomes false.
void ReadLayout(const ChartNode& element, xlsChartManualLayout& layout) {
    const ChartNode& manual = element["layout"]["manualLayout"];
    const auto read = [&](std::string_view name, std::string_view mode,
                          xlsChartManualLayout::Fraction& fraction) {
        if (const std::optional<double> value = manual[name].real())
            fraction = {manual[mode].val == "edge" ? LayoutMode::edge : LayoutMode::factor,
                        std::clamp(*value, -1.0, 1.0)};
    };
    read("x", "xMode", layout.x);
    read("y", "yMode", layout.y);
    read("w", "wMode", layout.width);
    read("h", "hMode", layout.height);
    layout.innerPlotArea = manual["layoutTarget"].val == "inner";
}

ChartLooks::ChartLooks(const ChartPart& part, const ChartNode& chartSpace, xlsChart& chart)
    : m_part(part),
      m_chart(chart),
      m_workbook(chart.getDataSource()->getFormatContext()),
      m_theme{part.theme.theme, chartSpace.colorMap ? chartSpace.colorMap.get() : part.theme.map} {
    // The face is the theme's minor Latin font or, if it has none, that of the workbook's first
    // font.
    const std::optional<dml::DmlFontCollection>& faces = m_theme.theme.minorFont;
    const RefString face =
        faces && !faces->latin.empty() ? RefString(faces->latin) : m_workbook.fonts[0].name;
    // This has to come before applyBody, which takes the chart area's present font as the one to
    // change.
    chart.chartArea.fontIndex = m_workbook.addFont({.name = face, .height = kTextHeight});
    if (!IsDarkStyle(chart.style)) chart.chartArea.color = schemeColor("tx1");
    applyBody(chartSpace.body.get(), chart.chartArea);
    // Only the size in the default paragraph properties counts, not that of a run. readTitle
    // scales the chart title by it.
    const dml::DmlRunProperties* defaults = RunPropertiesOf(chartSpace.body.get()).front();
    m_hasOwnSize = defaults && defaults->size;
}

std::optional<ColorValue> ChartLooks::schemeColor(std::string_view name) const {
    const std::optional<dml::ResolvedColor> color =
        m_theme.theme.colorScheme.resolveSchemeColor(name, m_theme.map);
    return color ? std::optional(ValueOf(*color)) : std::nullopt;
}

// ---- Lines and fills

void ChartLooks::readLine(const ChartNode& element, xlsLineAttr& line, const xlsLineAttr& automatic) const {
    if (!element.spPr || !element.spPr->line) return;
    const dml::DmlLineProperties& given = *element.spPr->line;
    // The result may lack a colour, for example if the file states only a width. The steps below
    // fill such gaps from the line that was there before.
    dml::ResolvedLine drawn = ResolveLine(&given, nullptr, m_theme);
    // A fully transparent line is treated like one that is switched off.
    if (given.noFill || (drawn.color && drawn.color->alpha == 0)) {
        line = NoLine();
        return;
    }
    const bool hasColor = drawn.color.has_value();
    // Copied, because the conversion below overwrites `line`, and its old colour and width are
    // needed afterwards.
    const xlsLineAttr before = line.automatic ? automatic : line;
    // Without a colour there must be a visible line to take it from, and a width or dash that
    // changes something. Otherwise the line stays as it is.
    if (!hasColor && (!before.isVisible() || (!given.width && !given.presetDash))) return;
    // A placeholder for the conversion, replaced by the earlier colour below. A file with just a
    // width of 19050 EMU thus yields a line of 1.5 points in the colour it had.
    if (!hasColor) drawn.color.emplace();
    SetIfGiven(drawn.width, given.width);
    SetIfGiven(drawn.dash, given.presetDash);
    xlsx::XlsxLineFromDrawing(drawn, line);
    if (!hasColor) line.color = before.color;
    if (!given.width && before.isVisible()) line.width = before.width;
}

void ChartLooks::readFrame(const ChartNode& element, xlsChartFrameFormat& frame,
                           const xlsLineAttr& automatic) const {
    readLine(element, frame.line, automatic);
    if (!element.spPr) return;
    if (element.spPr->noFill) {
        frame.fill = NoFill();
    } else if (element.spPr->fill) {
        const dml::ResolvedFill fill = ResolveFill(element.spPr->fill.get(), nullptr, m_theme);
        // A solid fill whose colour cannot be resolved leaves the present fill alone. Other kinds
        // are converted even without a first colour.
        const bool isChosen = fill.firstColor() || fill.fill->kind() != dml::DmlFill::Kind::solid;
        if (isChosen) xlsx::FillFromDrawing(fill, m_part.pictureIndexOf, frame.fill);
        if (const auto color = fill.firstColor(); color && !frame.fill.isGradient())
            frame.opacity = color->alpha;
    }
    const auto shadow = ResolveShadow(dml::OrNull(element.spPr->effects), nullptr, m_theme);
    // Has to follow the fill, since a frame without a visible fill gets no shadow.
    if (shadow && frame.fill.isVisible())
        frame.shadow = {ValueOf(shadow->color),
                        shadow->color.alpha,
                        {EmuToTwips(shadow->offset.x), EmuToTwips(shadow->offset.y)}};
}

void ChartLooks::readLines(const ChartNode& element, xlsChartLines& lines) const {
    if (!element) return;
    // Set before reading, so that an element without line properties still shows a line.
    lines.line = AutomaticLine();
    readLine(element, lines.line, AutoFormat(m_chart).lineOf(lines.line));
}

void ChartLooks::convertMarker(const ChartNode& element, xlsChartMarker& marker, int32_t formatIndex) const {
    const std::optional<MarkerType> type = element["symbol"].choice(kMarkers);
    const std::optional<int32_t> size = element["size"].number(kLeastMarkerSize, kGreatestMarkerSize);
    if (!type && !size && !element.spPr) return;
    // A marker that was automatic and gets only a size or colours is given the default type for
    // its index. One that already had a type keeps it.
    if (type || marker.automatic) marker.type = type.value_or(xlsChartMarker::defaultType(formatIndex));
    marker.automatic = false;
    if (size) marker.size = *size * kTwipsPerPoint;

    // Starts empty, so a fill or line that is still automatic after reading was not in the file,
    // and the marker keeps its own.
    xlsChartFrameFormat frame;
    readFrame(element, frame);
    if (!frame.fill.automatic) marker.noFill = !frame.fill.isVisible();
    if (!frame.fill.automatic && !marker.noFill) marker.fillColor = frame.fill.foreColor;
    if (!frame.line.automatic) marker.noBorder = !frame.line.isVisible();
    if (!frame.line.automatic && !marker.noBorder) marker.borderColor = frame.line.color;
}

// ---- Texts

void ChartLooks::readNumberFormat(const ChartNode& element, LabelNumberFormat& format) const {
    const ChartNode& numFmt = element["numFmt"];
    // An empty or unreadable code changes nothing. The check of `val` is needed because flag()
    // takes a missing attribute for true, while here it has to mean that the format is not linked
    // to the source.
    if (const auto code =
            numFmt.text.empty() ? std::nullopt : xlsNumberFormat::parse(Utf8ToUtf16(numFmt.text)))
        format = {m_workbook.addNumFormat(*code), numFmt.val && numFmt.flag() == true};
}

void ChartLooks::applyBody(const ChartTextBody* body, xlsChartText& text) const {
    if (!body) return;
    const sheet::xlsFont inherited = m_workbook.fonts[m_chart.getFontIndex(text)];
    sheet::xlsFont font = inherited;
    for (const dml::DmlRunProperties* run : RunPropertiesOf(body)) {
        if (run) xlsx::ApplyRunProperties(*run, m_theme, font);
    }
    // The colour is kept with the text and taken out of the font again. A text that differs in
    // colour alone therefore adds no font to the workbook.
    if (font.color != inherited.color) text.color = std::exchange(font.color, inherited.color);
    if (font != inherited) text.fontIndex = m_workbook.addFont(font);

    const std::optional<int16_t> rotation = RotationOf(*body);
    // The chart area only carries defaults for other texts, so it gets no rotation.
    if (rotation && &text != &m_chart.chartArea) text.setRotation(*rotation, false);
}

void ChartLooks::readTextLook(const ChartNode& element, xlsChartText& text) const {
    applyBody(element["tx"].body ? element["tx"].body.get() : element.body.get(), text);
}

void ChartLooks::readTextElement(const ChartNode& element, xlsChartText& text) const {
    readTextLook(element, text);
    readFrame(element, text.frame);
    ReadLayout(element, text.layout);
}

void ChartLooks::readTitle(const ChartNode& element, xlsChartTitle& title, bool isChartTitle) const {
    // Titles start from the chart area's font, made bold. For the chart title, an own size of 10
    // points (200 twips) gives 240 twips, or 12 points; without one it is 18 points. Other titles
    // keep the chart's size.
    sheet::xlsFont font = m_workbook.fonts[m_chart.getFontIndex(m_chart.chartArea)];
    font.bold = true;
    if (isChartTitle) font.height = m_hasOwnSize ? font.height * kTitlePercent / 100 : kTitleHeight;
    // Must be set before readTextElement, which applies the file's properties to the title's
    // current font.
    title.fontIndex = m_workbook.addFont(font);
    readTextElement(element, title);
    title.overlay = element["overlay"].flag() == true;
    if (!element["tx"]) return;
    title.cell = cellOf(element["tx"]);
    title.text = TextOf(element["tx"]);
}

sheet::FormulaPtr ChartLooks::cellOf(const ChartNode& tx) const {
    const std::string_view text = tx["strRef"]["f"].text;
    // Only charts in workbooks follow their cells. Elsewhere the cached text is used alone.
    const bool isLinked = m_part.home == ChartHome::workbook && !text.empty();
    return isLinked ? ParseCells(text, *m_workbook.sheets().front()) : nullptr;
}

void ChartLooks::readLabel(const ChartNode& element, xlsChartDataLabel& label) const {
    if (!element) return;
    // A deleted label shows nothing, and the rest of its element is not read.
    if (element["delete"].flag() == true) {
        label.show = 0;
        return;
    }
    // A content that the element does not mention keeps its present bit, so a single label can
    // start from the settings of its series.
    for (const auto& [name, bit] : kLabelContents) {
        if (const std::optional<bool> shown = element[name].flag())
            label.show = *shown ? label.show | bit : label.show & ~bit;
    }
    // Percentages and bubble sizes are dropped for chart types that have none, even if the file
    // asks for them. The separator below depends on the remaining bits.
    if (m_chart.isNotPie()) label.show &= ~kShowPercent;
    if (!m_chart.isBubble()) label.show &= ~kShowBubbleSize;
    const ChartNode& separator = element["separator"];
    if (separator) {
        // An empty separator element means a line break.
        label.separator = Utf8ToRefString(separator.text.empty() ? "\n" : separator.text);
    } else if (element.name == "dLbls") {
        // Only the element for a whole group of labels gets a default: a line break between
        // category and percentage, else a comma. A single label keeps the separator it has.
        label.separator = label.show == (kShowCategory | kShowPercent) ? "\n" : ", ";
    }
    SetIfGiven(label.position, element["dLblPos"].choice(kLabelPositions));
    readNumberFormat(element, label.numFmt);
    readTextElement(element, label);
    label.text = TextOf(element["tx"]);
    label.cell = cellOf(element["tx"]);
    // TextOf returns nothing for a text with fields, and only then is a pattern needed.
    label.pattern = label.text.isEmpty() ? PatternOf(element["tx"].body.get()) : RefString();
}

}  // namespace kx::chart
