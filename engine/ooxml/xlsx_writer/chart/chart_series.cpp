/*
 * Writes the `ser` element of one series: its number and name, formats, points, labels,
 * trendlines, error bars and the cells it draws. WriteChartSeries is the way in and makes a
 * SeriesWriter for each call, whose write() adds the children in the order of the schema. Cell
 * sources run through writeSource, which joins the formula from formulaOf with the current values,
 * so that a reader can draw the chart without calculating. What the current type cannot show is
 * kept in an extension at the end, and the same methods write it there. Nothing is changed in the
 * chart; all state is borrowed from the caller.
 */
#include "engine/ooxml/xlsx_writer/chart/chart_series.h"

#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/shapes/shape_draw.h"

namespace kx::xlsx::writer {

using namespace chart;

namespace {

class SeriesWriter {
public:
    SeriesWriter(const ChartFormatWriter& formats, const xlsChartObject& object,
                 const xlsChartTypeGroup& group, int32_t index)
        : m_formats(formats),
          m_chart(formats.chart),
          m_object(object),
          m_group(group),
          m_index(index),
          m_series(m_chart.seriesAt(index)) {}

    // The order of the calls is the order of the elements in the schema, and optional ones are
    // skipped by type. The tests here must agree with writeOwnExtension, or a trendline or error
    // bar is written twice or not at all.
    void write(XmlElementNode& element) const {
        using enum ChartType;
        const ChartType type = m_group.type;
        AddNumber(element, "idx", m_chart.numberOf(m_index));
        AddNumber(element, "order", m_chart.numberOf(m_index));
        writeSeriesText(element);
        // A surface series skips formats, points and labels. The formats of its points belong to
        // the bands, which are written at the end of the group.
        if (type != surface) {
            writeShapeProperties(element, m_series.frame);
            if (canInvert()) AddNumber(element, "invertIfNegative", m_series.invertNegative);
            if (hasMarkers()) m_formats.writeMarker(element, m_series.marker);
            if (IsPieOrDoughnut(type) && m_series.explosion > 0)
                AddNumber(element, "explosion", m_series.explosion);
            for (const auto& [number, point] : m_series.points) writeDataPoint(element, number, point);
            writeDataLabels(element);
        }
        if (hasCurves()) {
            writeTrendlines(element);
            writeErrorBars(element, false);
        }
        writeSource(element, IsScatterOrBubble(type) ? "xVal" : "cat", ValueKind::categories);
        writeSource(element, IsScatterOrBubble(type) ? "yVal" : "val", ValueKind::values);
        if (type == bubble) {
            writeSource(element, "bubbleSize", ValueKind::bubbleSizes);
            // lineMode serves several types: here it tells whether the bubbles are 3D, and below
            // whether a line is smooth.
            AddNumber(element, "bubble3D", m_series.lineMode == LineMode::bubble3D);
        }
        if (type == line || type == scatter)
            AddNumber(element, "smooth", m_series.lineMode == LineMode::smooth);
        if (IsColumnOrBar(type) && m_chart.data.is3D && m_series.barShape)
            AddVal(element, "shape", NameOfValue(kBarShapes, *m_series.barShape));
        writeExtensions(element);
    }

private:
    bool canInvert() const { return IsColumnOrBar(m_group.type) || m_group.type == ChartType::bubble; }
    // Decides where trendlines and error bars go: into the series itself if true, into the
    // extension if not. A 3D chart has none in the series.
    bool hasCurves() const {
        return !m_chart.data.is3D && (isCategoryChart(m_group.type) || IsScatterOrBubble(m_group.type));
    }
    bool hasMarkers() const { return m_group.type == ChartType::scatter || m_chart.isLineSeries(m_series); }

    // Where a series has markers, just the line and the shadow of the frame are passed on, and the
    // other fields keep their defaults, so a fill is not written for what is only a line.
    void writeShapeProperties(XmlElementNode& parent, const xlsChartFrameFormat& frame) const {
        m_formats.writeShapeProperties(
            parent, hasMarkers() ? xlsChartFrameFormat{.line = frame.line, .shadow = frame.shadow} : frame);
    }

    void writeExtensions(XmlElementNode& parent) const {
        // Built apart from the tree and attached only if something was put in, so no empty extLst
        // is written.
        auto extensions = std::make_unique<XmlElementNode>("c:extLst");
        writeInvertedFill(*extensions);
        writeOwnExtension(*extensions);
        if (!extensions->children().empty()) parent.appendChild(std::move(extensions));
    }

    // Whether there were automatic formats, and the trendlines and error bars that the type cannot show, for
    // when the chart gets another type.
    void writeOwnExtension(XmlElementNode& extensions) const {
        // Also built apart: its children decide whether it is needed, and the uri is set once that
        // is known.
        auto extension = std::make_unique<XmlElementNode>("c:ext");
        if (m_chart.automaticSeries.contains(m_index)) Add(*extension, "automatic");
        if (!hasCurves()) writeTrendlines(*extension);
        // With `true` this writes just the bars that write() left out, so it can be called for any
        // type.
        writeErrorBars(*extension, true);
        if (extension->children().empty()) return;
        extension->addAttribute("uri", kOwnExtension);
        extensions.appendChild(std::move(extension));
    }

    // The second colour of a solid fill is that of negative values.
    void writeInvertedFill(XmlElementNode& extensions) const {
        const sheet::xlsFillAttr& fill = m_series.frame.fill;
        // The second colour counts only if the fill is set by hand, is solid and has a back colour
        // other than the automatic one.
        const bool isChosen = !fill.automatic && fill.kind == sheet::xlsFillAttr::kSolid &&
                              fill.backColor != sheet::kAutomaticForeground;
        if (!canInvert() || !m_series.invertNegative || !isChosen) return;
        XmlElementNode& extension = Add(extensions, "ext");
        extension.addAttribute("uri", "{6F2FDCE9-48DA-4B69-8628-5D25D57E5C99}")
            .addAttribute("xmlns:c14", "http://schemas.microsoft.com/office/drawing/2007/8/2/chart");
        const sheet::xlsPalette& palette = m_formats.save.workbook.palette;
        drawingml::DmlShapeProps properties;
        // The inverted fill takes the opacity of the series, so positive and negative values are
        // equally transparent.
        properties.fill =
            drawingml::ToFill(toShapeFill(SolidFill(fill.backColor), m_series.frame.opacity, palette));
        writeShapeProps(extension.addChildElement("c14:invertSolidFillFmt"), "c14:spPr", properties);
    }

    // ---- Cells and values

    // Empty where the values alone are stored.
    std::string formulaOf(ValueKind kind) const {
        // Without a parsed formula the stored text is given back as it was. It is not tested
        // further, so a text with "#REF!" stays.
        const xlsSeriesFormula& source = m_object.refs[m_index][kind];
        if (!source.formula) return EscapedText(source.storedText);
        const std::string text =
            m_formats.save.formulaText(*source.formula, sheet::FormulaSite(m_object.sheet(), 0, 0));
        // Deleted references, array constants and quoted texts are no links to cells. The empty
        // result makes writeData store the values as literals.
        if (text.empty() || text.find("#REF!") != text.npos || text.starts_with('{') || text.starts_with('"'))
            return {};
        const size_t areaCount = source.areas(m_object.sheet()).size();
        // A text without "!" names no sheet, as with a defined name. It is valid in a chart only
        // behind a workbook, so it gets the prefix kOwnWorkbook, provided that it leads to cells;
        // otherwise it counts as no formula.
        if (text.find('!') == text.npos) return areaCount > 0 ? std::string(kOwnWorkbook) + text : "";
        // Several areas need parentheses: "Sheet1!$A$1:$A$3,Sheet1!$C$1:$C$3" has two and is
        // wrapped, while a single area or a text that already starts with "(" stays as it is.
        return areaCount > 1 && !text.starts_with('(') ? "(" + text + ")" : text;
    }

    // A text among numbers is drawn as 0.
    static void writeItems(XmlElementNode& cache, const SeriesItems& values, bool asNumbers) {
        if (asNumbers)
            Add(cache, "formatCode")
                .addText(values.format ? EscapedText(values.format->sourceText()) : "General");
        // Counts the skipped items too, as the points are placed by idx. As numbers, the items 5,
        // empty and "n/a" give a ptCount of 3, with 5 at idx 0 and 0 at idx 2.
        AddNumber(cache, "ptCount", static_cast<double>(values.items.size()));
        for (int32_t index = 0; index < std::ssize(values.items); ++index) {
            const sheet::xlsOperand& item = values.items[index];
            // Among numbers, whatever is neither number nor text leaves a gap. Among texts, only
            // empty items do.
            if (asNumbers ? !item.isNumber() && !item.isText() : item.isEmpty()) continue;
            Add(Add(cache, "pt").addIntAttribute("idx", index), "v")
                .addText(!asNumbers      ? EscapedText(values.textOf(item))
                         : item.isText() ? "0"
                                         : NumberText(item.getValue()));
        }
    }

    // Gives the kind of data its element: "numLit" or "strLit" for bare values, and "numRef" or
    // "strRef" with the formula and a cache if there is one. The formula must come before the
    // cache.
    static void writeData(XmlElementNode& parent, const std::string& formula, const SeriesItems& values,
                          bool asNumbers) {
        const std::string kind = asNumbers ? "num" : "str";
        if (formula.empty()) return writeItems(Add(parent, kind + "Lit"), values, asNumbers);
        XmlElementNode& reference = Add(parent, kind + "Ref");
        Add(reference, "f").addText(formula);
        writeItems(Add(reference, kind + "Cache"), values, asNumbers);
    }

    // Levels are written from the inside out: first the names next to the points, then each outer
    // level. ptCount is the number of points, not of names.
    static void writeLevels(XmlElementNode& parent, const std::string& formula, const SeriesItems& values) {
        XmlElementNode& reference = Add(parent, "multiLvlStrRef");
        Add(reference, "f").addText(formula);
        XmlElementNode& cache = Add(reference, "multiLvlStrCache");
        AddNumber(cache, "ptCount", static_cast<double>(values.items.size()));
        std::vector<RefString> innermost;
        for (const sheet::xlsOperand& item : values.items) innermost.push_back(values.textOf(item));
        const auto write = [&](const std::vector<RefString>& names) {
            XmlElementNode& level = Add(cache, "lvl");
            // A level can be shorter or longer than the list of points, so the shorter of the two
            // ends the loop and no idx reaches ptCount.
            for (size_t point = 0; point < std::min(names.size(), values.items.size()); ++point) {
                // Blanks are left out and the others keep their place: the names "2023", "",
                // "2024", "" give points at idx 0 and 2.
                if (!names[point].isEmpty())
                    Add(Add(level, "pt").addIntAttribute("idx", static_cast<int32_t>(point)), "v")
                        .addText(EscapedText(names[point]));
            }
        };
        write(innermost);
        for (const std::vector<RefString>& names : values.outerLevels) write(names);
    }

    void writeSource(XmlElementNode& parent, std::string_view name, ValueKind kind) const {
        // A copy of its own, so the format set below does not reach the chart.
        SeriesItems values = m_object.itemsOf(m_index, kind);
        const LabelNumberFormat& ofAxis = m_chart.data.categoryAxis.numFmt;
        // A pie is written without the axis that has their format.
        if (kind == ValueKind::categories && !m_chart.isNotPie() && !ofAxis.linked)
            values.format =
                std::make_shared<sheet::xlsNumberFormat>(m_formats.save.workbook.getNumFormat(ofAxis.index));
        const std::string formula = formulaOf(kind);
        // With neither formula nor items the element is left out. A formula without items is still
        // written, with a ptCount of 0, to keep the link.
        if (formula.empty() && values.items.empty()) return;
        XmlElementNode& element = Add(parent, name);
        // There are no levels without cells, be they deleted ones.
        if (!values.outerLevels.empty())
            return writeLevels(element, formula.empty() ? "#REF!" : formula, values);
        // Categories are numbers unless one of them is a text: 2020 and 2021 give a numRef, but
        // 2020 and "Q1" a strRef. The other kinds are numbers in any case, and a text among them
        // becomes 0.
        writeData(
            element, formula, values,
            kind != ValueKind::categories || std::ranges::none_of(values.items, &sheet::xlsOperand::isText));
    }

    void writeSeriesText(XmlElementNode& parent) const {
        // The text that the object finds for the name goes before the one stored in the series,
        // which is the fallback when that is empty.
        const RefString own = m_object.getSeriesNameText(m_index), name = own.isEmpty() ? m_series.name : own;
        // With a formula the name is written as a reference with a cache of one item. Without one
        // it is a plain `v`, and without a name there is no `tx` at all.
        if (const std::string formula = formulaOf(ValueKind::name); !formula.empty())
            return writeData(Add(parent, "tx"), formula, {{name}}, false);
        if (!name.isEmpty()) Add(Add(parent, "tx"), "v").addText(EscapedText(name));
    }

    // ---- Points and labels

    void writeDataPoint(XmlElementNode& parent, int32_t number, const xlsChartDataPoint& point) const {
        // A point with nothing of its own gets no element. One that has just a label ends here as
        // well; writeDataLabels writes that.
        if (point.frame.isAutomatic() && !point.marker && !point.explosion && !point.invertNegative) return;
        XmlElementNode& element = Add(parent, "dPt");
        AddNumber(element, "idx", number);
        if (canInvert()) AddNumber(element, "invertIfNegative", m_series.invertsNegative(number));
        if (hasMarkers() && point.marker) m_formats.writeMarker(element, *point.marker);
        AddNumber(element, "bubble3D", m_series.lineMode == LineMode::bubble3D);
        if (point.explosion) AddNumber(element, "explosion", *point.explosion);
        // A point that is here for another reason, such as its explosion, repeats the frame of the
        // series, so that its own element does not take away the look it had.
        writeShapeProperties(element, point.frame.isAutomatic() ? m_series.frame : point.frame);
    }

    // A position that its type has not makes the file invalid.
    void writeLabelPosition(XmlElementNode& element, const xlsChartDataLabel& label) const {
        using enum ChartType;
        const ChartType type = m_group.type;
        const LabelPosition position = m_chart.getPosition(label, m_series);
        // A pie has positions in 2D and 3D, the other types listed in 2D only. Types not named
        // here, such as doughnut, area and radar, get no dLblPos.
        const bool hasPositions =
            type == pie ||
            (!m_chart.data.is3D && (IsColumnOrBar(type) || IsScatterOrBubble(type) || type == line));
        // An automatic position is left to the reader. outsideEnd is valid only with standard
        // grouping, so on stacked columns it is dropped, while a position such as the centre is
        // kept.
        if (hasPositions && label.position != LabelPosition::automatic &&
            (position != LabelPosition::outsideEnd || m_group.grouping == Grouping::standard))
            AddVal(element, "dLblPos", NameOfValue(kLabelPositions, position));
    }

    void writeDataLabelContent(XmlElementNode& element, const xlsChartDataLabel& label,
                               bool isOfPoint) const {
        // A deleted label shows nothing, whatever its other bits say.
        uint16_t show = label.show & kLabelDeleted ? 0 : label.show;
        // The combined bit has no element of its own and is turned into the two that have one.
        if (show & kShowCategoryAndPercent) show |= kShowCategory | kShowPercent;
        // A point with its own text but no content bit would be hidden, as all switches would be
        // 0. Turning on the value makes the reader show the text in its place.
        if (isOfPoint && label.hasText() && !(show & kLabelContent)) show = kShowValue;
        // A linked format follows that of the cells and is not written.
        if (!label.numFmt.linked) m_formats.writeNumFmt(element, label.numFmt);
        m_formats.writeShapeProperties(element, label.frame);
        m_formats.writeTextProperties(element, label);
        writeLabelPosition(element, label);
        AddNumber(element, "showLegendKey", false);
        // All switches are written, also those that are off, since the schema demands the whole
        // group.
        for (const auto& [name, bit] : kLabelContents) AddNumber(element, name, (show & bit) != 0);
        Add(element, "separator").addText(label.separator == "\n" ? "\n" : EscapedText(label.separator));
    }

    void writeDataLabels(XmlElementNode& parent) const {
        const auto isShown = [](const auto& point) {
            return point.second.label && point.second.label->hasContent();
        };
        // If neither the series nor any of its points has content to show, dLbls is left out, and
        // with it the deletions of single labels, which have nothing to hide.
        if (!m_series.label.hasContent() && std::ranges::none_of(m_series.points, isShown)) return;
        XmlElementNode& labels = Add(parent, "dLbls");
        for (const auto& [number, point] : m_series.points) {
            if (!point.label) continue;
            XmlElementNode& element = Add(labels, "dLbl");
            AddNumber(element, "idx", number);
            // A label without content must be written as deleted, or the point would take over the
            // label of the series. The schema allows nothing else beside `delete`, hence the
            // `continue`.
            if (!point.label->hasContent()) {
                AddNumber(element, "delete", true);
                continue;
            }
            WriteLayout(element, point.label->layout);
            if (point.label->hasText()) m_formats.writeRichText(element, *point.label, point.label->text);
            // A text of its own goes before a pattern of fields, so rich text is written once at
            // most.
            const bool hasFields = !point.label->hasText() && !point.label->pattern.isEmpty();
            if (hasFields) m_formats.writeRichText(element, *point.label, point.label->pattern, true);
            writeDataLabelContent(element, *point.label, true);
            // Without it, other programs refuse the fields.
            if (hasFields)
                Add(Add(element, "extLst"), "ext")
                    .addAttribute("uri", "{CE6537A1-D6FC-4f65-9D91-7224C49458BB}")
                    .addAttribute("xmlns:c15", "http://schemas.microsoft.com/office/drawing/2012/chart")
                    .addChildElement("c15:dlblFieldTable");
        }
        // The settings of the whole series must follow the labels of single points.
        writeDataLabelContent(labels, m_series.label, false);
        if (!IsPieOrDoughnut(m_group.type)) return;
        AddNumber(labels, "showLeaderLines", m_chart.data.leaderLines.isVisible());
        m_formats.writeLines(labels, "leaderLines", m_chart.data.leaderLines);
    }

    void writeTrendlines(XmlElementNode& parent) const {
        // A trendline is a series of its own in the model, whose parent is the index of the series
        // it belongs to. So all series are searched, and those with this one as parent become
        // children of its element.
        for (int32_t index : m_chart.order) {
            const xlsChartSeries& curve = m_chart.seriesAt(index);
            if (!curve.trendline || curve.trendline->parent != m_index) continue;
            const xlsChartTrendline& trend = *curve.trendline;
            XmlElementNode& element = Add(parent, "trendline");
            if (!curve.name.isEmpty()) Add(element, "name").addText(EscapedText(curve.name));
            m_formats.writeLine(element, curve.frame.line);
            AddVal(element, "trendlineType", NameOfValue(kTrendTypes, trend.type));
            // `order` has two uses, the degree of a polynomial and the period of a moving average.
            // Both start at 2, so an order of 1 is written as 2, and only the degree has an upper
            // limit.
            if (trend.type == TrendType::polynomial)
                AddNumber(element, "order", std::clamp(trend.order, 2, xlsChartTrendline::kMaxOrder));
            if (trend.type == TrendType::movingAverage)
                AddNumber(element, "period", std::max(trend.order, 2));
            if (trend.forward != 0) AddNumber(element, "forward", trend.forward);
            if (trend.backward != 0) AddNumber(element, "backward", trend.backward);
            // Tests whether an intercept is set, not its value, so a line forced through 0 is
            // written with 0.
            if (trend.intercept) AddNumber(element, "intercept", *trend.intercept);
            AddNumber(element, "dispRSqr", trend.displayRSquared);
            AddNumber(element, "dispEq", trend.displayEquation);
            // The label holds the equation or R squared, so it is left out when neither is shown.
            if (!trend.displayEquation && !trend.displayRSquared) continue;
            XmlElementNode& label = Add(element, "trendlineLbl");
            WriteLayout(label, curve.label.layout);
            if (curve.label.hasText()) m_formats.writeRichText(label, curve.label, curve.label.text);
            m_formats.writeNumFmt(label, curve.label.numFmt);
            m_formats.writeShapeProperties(label, curve.label.frame);
            m_formats.writeTextProperties(label, curve.label);
        }
    }

    // Writes the error bars that the chart's type shows, or the others.
    void writeErrorBars(XmlElementNode& parent, bool areHidden) const {
        // In the series only scatter and bubble charts need the direction. In the extension it is
        // written for each type, as nothing else there tells x from y.
        const bool hasDirection = areHidden || IsScatterOrBubble(m_group.type);
        for (const auto& [direction, bars, isShown] :
             {std::tuple{"x", &m_series.xErrorBars, hasCurves() && IsScatterOrBubble(m_group.type)},
              {"y", &m_series.yErrorBars, hasCurves()}}) {
            // Skips bars that are not set and those that belong in the other call. A 2D column
            // chart with both kinds has its y bars in the series and its x bars in the extension.
            if (!*bars || isShown == areHidden) continue;
            const xlsChartErrorBars& own = **bars;
            XmlElementNode& element = Add(parent, "errBars");
            if (hasDirection) AddVal(element, "errDir", direction);
            // Bars that go neither way are written as "plus", since the missing lower half is
            // tested first.
            AddVal(element, "errBarType", !own.below ? "plus" : !own.above ? "minus" : "both");
            AddVal(element, "errValType", NameOfValue(kErrorAmounts, own.amount));
            AddNumber(element, "noEndCap", !own.hasCaps);
            // Custom amounts have a source for each side, and standardError is worked out from the
            // data and needs no number. The other kinds write a single value.
            if (own.amount == ErrorAmount::custom) {
                const bool isAcross = bars == &m_series.xErrorBars;
                writeSource(element, "plus", isAcross ? ValueKind::errorsRight : ValueKind::errorsUp);
                writeSource(element, "minus", isAcross ? ValueKind::errorsLeft : ValueKind::errorsDown);
            } else if (own.amount != ErrorAmount::standardError) {
                AddNumber(element, "val", own.value);
            }
            m_formats.writeLine(element, own.line);
        }
    }

    const ChartFormatWriter& m_formats;
    const SavedChart& m_chart;
    const xlsChartObject& m_object;
    const xlsChartTypeGroup& m_group;
    // The index in the model, used to look things up. The number in the file comes from numberOf
    // and can differ.
    const int32_t m_index;
    const xlsChartSeries& m_series;
};

}  // namespace

void WriteChartSeries(XmlElementNode& parent, const ChartFormatWriter& formats, const xlsChartObject& object,
                      const xlsChartTypeGroup& group, int32_t index) {
    // An index past the object's own series writes nothing. The test comes before Add, so no empty
    // `ser` is left in the group.
    if (index < object.getSeriesCount())
        SeriesWriter(formats, object, group, index).write(Add(parent, "ser"));
}

}  // namespace kx::xlsx::writer
