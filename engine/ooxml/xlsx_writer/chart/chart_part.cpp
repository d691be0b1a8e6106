// ECMA-376 21.2: the part of a chart. The colours of its series are spelled out, as the saved theme is not
// that of the workbook.
#include "engine/ooxml/xlsx_writer/chart/chart_part.h"

#include "engine/ooxml/xlsx_writer/chart/chart_series.h"
#include "engine/ooxml/xlsx_writer/values.h"

namespace kx::xlsx::writer {

using namespace chart;

namespace {

// For a chart that is printed by itself. Only those of workbooks have them.
void WritePrintSettings(XmlElementNode& element) {
    // CT_PageMargins requires all six attributes, so the table has to stay complete.
    constexpr std::pair<const char*, const char*> kInches[] = {
        {"b", "0.75"}, {"l", "0.7"}, {"r", "0.7"}, {"t", "0.75"}, {"header", "0.3"}, {"footer", "0.3"}};
    // The schema fixes this order: headerFooter, pageMargins, pageSetup. The first and last are
    // left empty.
    Add(element, "headerFooter");
    XmlElementNode& margins = Add(element, "pageMargins");
    for (const auto& [side, inches] : kInches) margins.addAttribute(side, inches);
    Add(element, "pageSetup");
}

// Writes one chart part and is used for a single call of writeChartSpace. The element tree hangs
// under c:chartSpace, and each method appends to the element it is given, in the order the schema
// asks for, so moving a call also moves its element in the file. Series go through
// WriteChartSeries and axes through WriteChartAxes, while m_formats handles fills, lines and
// texts.
class ChartPartWriter {
public:
    ChartPartWriter(XlsxWriter& save, const xlsChartObject& object, const std::string& part, CStream& output)
        : m_object(object),
          m_chart(object.savedForm(true)),
          m_data(m_chart.data),
          m_formats(save, m_chart, part),
          m_xml(output, "c:chartSpace") {}

    void writeChartSpace(const std::string& workbookId) {
        XmlElementNode& root =
            m_xml.root().addNamespace("xmlns:c").addNamespace("xmlns:a").addNamespace("xmlns:r");
        AddVal(root, "lang", m_chart.language.isEmpty() ? "en-US" : EscapedText(m_chart.language));
        AddNumber(root, "roundedCorners", m_chart.roundedCorners);
        // The default style is left out. Others are forced into the range from 1 to kStyleCount,
        // so 0 is written as 1.
        if (m_chart.style != xlsChartModel::kDefaultStyle)
            AddNumber(root, "style", std::clamp(m_chart.style, 1, xlsChartModel::kStyleCount));
        writeChart(Add(root, "chart"));
        m_formats.writeShapeProperties(root, m_chart.chartArea.frame);
        m_formats.writeTextProperties(root, m_chart.chartArea);
        // An empty id means that the chart sits in a workbook with its cells and gets print
        // settings. Otherwise externalData names the relationship to the workbook part that holds
        // the cells.
        if (workbookId.empty()) {
            WritePrintSettings(Add(root, "printSettings"));
        } else {
            Add(root, "externalData").addAttribute("r:id", workbookId);
        }
        m_xml.write();
    }

private:
    void writeChart(XmlElementNode& element) {
        if (m_chart.title.hasText())
            m_formats.writeTitle(element, m_chart.title, !m_chart.hasAutomaticTitle());
        // Without a title this has to be 1, or a reader may put an automatic title on the chart,
        // such as the name of its only series.
        AddNumber(element, "autoTitleDeleted", !m_chart.title.hasText());
        if (m_data.is3D) writeView3D(element);
        writePlotArea(Add(element, "plotArea"));
        if (m_chart.legend.shown) writeLegend(Add(element, "legend"));
        AddNumber(element, "plotVisOnly", m_data.plotVisibleOnly);
        AddVal(element, "dispBlanksAs", NameOfValue(kBlanks, m_data.blanksAs));
    }

    // The floor and the walls are siblings of view3D, so they are added to `parent` and not to
    // `element`.
    void writeView3D(XmlElementNode& parent) const {
        const xlsChartView3D& view = m_data.view3D;
        XmlElementNode& element = Add(parent, "view3D");
        AddNumber(element, "rotX", view.elevation);
        if (!view.autoHeight) AddNumber(element, "hPercent", view.heightPercent);
        // A 3D pie has no firstSliceAng element (writePieEnd writes it in 2D only), so its slice
        // angle travels as the rotation. With a first slice angle of 90 and rotatesPie unset, rotY
        // is 90 whatever view.rotation holds.
        AddNumber(element, "rotY",
                  m_chart.isNotPie() || view.rotatesPie ? view.rotation : m_data.firstSliceAngle);
        AddNumber(element, "depthPercent", view.depthPercent);
        // Right-angled axes are the opposite of perspective mode. The perspective value itself is
        // written in both cases.
        AddNumber(element, "rAngAx", !view.perspectiveMode);
        AddNumber(element, "perspective", view.perspective);
        // A missing side wall takes the format of the back wall, so a chart with only a back wall
        // gets both elements. It does not work the other way: with only a side wall, backWall is
        // skipped.
        for (const auto& [name, wall] : {std::pair{"floor", m_data.floor},
                                         {"sideWall", m_data.sideWall ? m_data.sideWall : m_data.backWall},
                                         {"backWall", m_data.backWall}}) {
            if (!wall) continue;
            XmlElementNode& surface = Add(parent, name);
            AddNumber(surface, "thickness", 0);
            m_formats.writeShapeProperties(surface, *wall);
        }
    }

    void writePlotArea(XmlElementNode& plotArea) {
        WriteLayout(plotArea, m_data.plotLayout, true);
        for (const xlsChartTypeGroup& group : m_chart.groups) {
            XmlElementNode& element = Add(plotArea, elementOf(group));
            writeGroupStart(element, group);
            for (int32_t index : group.series) {
                WriteChartSeries(element, m_formats, m_object, group, index);
                // The group's element gets more children after this, from the next series and from
                // writePieEnd or writeGroupEnd, so a flush must leave it open.
                m_xml.flush(element);
            }
            if (IsPieOrDoughnut(group.type))
                writePieEnd(element, group.type);
            else
                writeGroupEnd(element, group);
        }
        // Axes come after all type groups, and the groups point to them by the ids that
        // WriteAxisIds adds. The data table, the shape properties and the extension list have to
        // follow in that order.
        if (m_chart.isNotPie()) WriteChartAxes(plotArea, m_formats, m_object);
        if (m_data.dataTable && m_chart.isNotPie())
            writeDataTable(Add(plotArea, "dTable"), *m_data.dataTable);
        m_formats.writeShapeProperties(plotArea, m_data.plotArea);
        // For when a pie gets another type.
        if (!m_chart.isNotPie())
            WriteChartAxes(Add(Add(plotArea, "extLst"), "ext").addAttribute("uri", kOwnExtension), m_formats,
                           m_object);
    }

    void writeDataTable(XmlElementNode& element, const xlsChartDataTable& table) const {
        AddNumber(element, "showHorzBorder", table.hasRowLines);
        AddNumber(element, "showVertBorder", table.hasColumnLines);
        AddNumber(element, "showOutline", table.hasOutline);
        AddNumber(element, "showKeys", table.showsKeys);
        m_formats.writeShapeProperties(element, table.frame);
        m_formats.writeTextProperties(element, table);
    }

    // Looks at the type of the whole chart, not at that of a group, so the answer is the same for
    // each group.
    bool isOfPie() const { return m_chart.type == ChartType::pie && m_data.ofPie.kind != OfPieKind::none; }

    // ECMA-376 21.2.2.198: high, low and close, with or without the opening price.
    bool isStock(const xlsChartTypeGroup& group) const {
        // A 2D line group with standard grouping, high-low lines and 3 or 4 series becomes a
        // stockChart. With 2 or 5 series the same group stays a lineChart.
        return group.type == ChartType::line && group.grouping == Grouping::standard && !m_data.is3D &&
               m_data.hasHighLowLines() && (group.series.size() == 3 || group.series.size() == 4);
    }

    bool isSmooth(const xlsChartTypeGroup& group) const {
        // The first series decides for the whole group. The test for an empty group must come
        // first, as front() needs an element.
        return !group.series.empty() && m_chart.seriesAt(group.series.front()).lineMode == LineMode::smooth;
    }

    // The tests go from the special to the general: stock and of-pie charts are settled before the
    // table of names is used. Bars and columns share one element and are told apart by barDir in
    // writeGroupStart. In 3D the name gets "3D" before "Chart", as in "lineChart" to
    // "line3DChart", except for a surface drawn as a contour. insert() throws if the name lacks
    // "Chart", so the names in kGroups must contain it.
    std::string elementOf(const xlsChartTypeGroup& group) const {
        const ChartType type = group.type;
        if (isStock(group)) return "stockChart";
        if (isOfPie()) return "ofPieChart";
        std::string name(NameOfValue(kGroups, type == ChartType::bar ? ChartType::column : type));
        return m_data.is3D && !(type == ChartType::surface && m_data.contour)
                   ? name.insert(name.find("Chart"), "3D")
                   : name;
    }

    // Adds the children that must stand before the first series. A stockChart has none of them,
    // and a surface has just wireframe, so both return before varyColors.
    void writeGroupStart(XmlElementNode& element, const xlsChartTypeGroup& group) const {
        using enum ChartType;
        if (isStock(group)) return;
        if (group.type == surface) return AddNumber(element, "wireframe", m_data.wireframe);
        if (IsColumnOrBar(group.type)) AddVal(element, "barDir", group.type == bar ? "bar" : "col");
        if (isCategoryChart(group.type)) {
            // Applies when the series are not stacked. In 2D such bars are "clustered"; in 3D they
            // are so only with the clustered flag, and otherwise "standard", which sets the series
            // one behind the other. Lines and areas get "standard" too.
            const bool isClustered = IsColumnOrBar(group.type) && (!m_data.is3D || m_data.clustered);
            AddVal(element, "grouping",
                   group.grouping != Grouping::standard ? NameOfValue(kGroupings, group.grouping)
                   : isClustered                        ? "clustered"
                                                        : "standard");
        }
        if (group.type == scatter)
            AddVal(element, "scatterStyle", isSmooth(group) ? "smoothMarker" : "lineMarker");
        if (group.type == radar) AddVal(element, "radarStyle", m_data.isFilledRadar() ? "filled" : "marker");
        if (isOfPie()) AddVal(element, "ofPieType", m_data.ofPie.kind == OfPieKind::bar ? "bar" : "pie");
        // varyColors comes last here because the schema places it after barDir, grouping and the
        // style elements, directly before the series.
        AddNumber(element, "varyColors", m_chart.variesColorsByPoint());
    }

    // Adds what follows the series of a pie or doughnut. These groups have no axis ids, unlike
    // those that end in writeGroupEnd.
    void writePieEnd(XmlElementNode& element, ChartType type) const {
        if (!isOfPie()) {
            if (!m_data.is3D) AddNumber(element, "firstSliceAng", m_data.firstSliceAngle);
            if (type == ChartType::doughnut) AddNumber(element, "holeSize", m_data.holeSize);
            return;
        }
        const xlsChartOfPie& ofPie = m_data.ofPie;
        AddNumber(element, "gapWidth", ofPie.gapWidth);
        // A split by position without a number writes neither splitType nor splitPos and leaves
        // the choice to the reader. With a position of 3, both are written, and splitPos is 3.
        if (ofPie.splitType != SplitType::position || ofPie.splitPosition)
            AddVal(element, "splitType", NameOfValue(kSplitTypes, ofPie.splitType));
        // A custom split lists its points one by one and has no splitPos.
        if (ofPie.splitType == SplitType::custom) {
            XmlElementNode& points = Add(element, "custSplit");
            for (int32_t point : ofPie.customSplit) AddNumber(points, "secondPiePt", point);
        } else if (ofPie.splitType != SplitType::position) {
            AddNumber(element, "splitPos",
                      ofPie.splitType == SplitType::value ? ofPie.splitValue : ofPie.splitPercent);
        } else if (ofPie.splitPosition) {
            AddNumber(element, "splitPos", *ofPie.splitPosition);
        }
        AddNumber(element, "secondPieSize", ofPie.secondPlotSize);
        m_formats.writeLines(element, "serLines", m_data.seriesLines);
    }

    // Adds what follows the series of the other types. The branches exclude each other, so a 3D
    // category group gets gapDepth but no overlap, high-low lines or up-down bars.
    void writeGroupEnd(XmlElementNode& element, const xlsChartTypeGroup& group) const {
        using enum ChartType;
        const bool isStacked = group.grouping != Grouping::standard;
        if (IsColumnOrBar(group.type)) AddNumber(element, "gapWidth", group.spaces.gapWidth);
        if (group.type == line || group.type == area)
            m_formats.writeLines(element, "dropLines", m_data.dropLines);
        if (m_data.is3D && isCategoryChart(group.type)) {
            AddNumber(element, "gapDepth", m_data.view3D.gapDepth);
            if (IsColumnOrBar(group.type)) AddVal(element, "shape", NameOfValue(kBarShapes, m_data.barShape));
        } else if (IsColumnOrBar(group.type)) {
            // Stacked bars must overlap fully to stand on each other. Otherwise the spacing is a
            // negative overlap: a seriesSpacing of 25 is written as -25, a gap of a quarter of a
            // bar.
            AddNumber(element, "overlap", isStacked ? 100 : -group.spaces.seriesSpacing);
            if (isStacked) m_formats.writeLines(element, "serLines", m_data.seriesLines);
        } else if (group.type == line) {
            m_formats.writeLines(element, "hiLowLines", m_data.highLowLines);
            if (m_data.upDownBars) writeUpDownBars(Add(element, "upDownBars"));
            // The schema of stockChart has no marker element, so a line group written as one must
            // go without it.
            if (!isStock(group)) AddNumber(element, "marker", true);
        } else if (group.type == bubble) {
            AddNumber(element, "bubbleScale", m_data.bubbleScale);
            AddNumber(element, "showNegBubbles", m_data.showNegativeBubbles);
            AddVal(element, "sizeRepresents", m_data.bubbleSizeMode == BubbleSizeMode::width ? "w" : "area");
        } else if (group.type == surface && !group.series.empty()) {
            // A surface has no formats of its own on its series. The points of the first series
            // hold those of the bands, and the key of a point is the number of the band.
            XmlElementNode& bands = Add(element, "bandFmts");
            for (const auto& [number, point] : m_chart.seriesAt(group.series.front()).points) {
                XmlElementNode& band = Add(bands, "bandFmt");
                AddNumber(band, "idx", number);
                m_formats.writeShapeProperties(band, point.frame);
            }
        }
        // The ids end the group in the schema, so additions for a type belong above this line.
        WriteAxisIds(element, m_chart, group);
    }

    void writeUpDownBars(XmlElementNode& element) const {
        AddNumber(element, "gapWidth", m_data.upDownGapWidth);
        m_formats.writeShapeProperties(Add(element, "upBars"), m_data.upBars);
        m_formats.writeShapeProperties(Add(element, "downBars"), m_data.downBars);
    }

    void writeLegend(XmlElementNode& element) const {
        AddVal(element, "legendPos", NameOfValue(kLegendPositions, m_chart.legend.position));
        for (int32_t index : m_chart.order) {
            const xlsChartSeries& series = m_chart.seriesAt(index);
            for (const xlsChartLegendEntry& entry : series.legendEntries) {
                const bool isOfPoint = entry.index != entry.kWholeSeries;
                // Entries are kept when they match what the legend lists, points or series; those
                // of trendlines are kept regardless. In a legend that lists points, the entry of
                // point 2 is written with idx 2, and an entry for the whole series is dropped.
                const bool isListed = series.trendline || isOfPoint == m_chart.listsPoints();
                // An entry that is neither deleted nor formatted says nothing and is left out.
                if (!isListed || (!entry.deleted && !entry.format)) continue;
                XmlElementNode& added = Add(element, "legendEntry");
                AddNumber(added, "idx", isOfPoint ? entry.index : m_chart.numberOf(index));
                // Deletion wins over a format, since a legendEntry holds one or the other.
                if (entry.deleted)
                    AddNumber(added, "delete", true);
                else
                    m_formats.writeTextProperties(added, *entry.format);
            }
        }
        WriteLayout(element, m_chart.legend.layout);
        AddNumber(element, "overlay", m_chart.legend.overlay);
        m_formats.writeShapeProperties(element, m_chart.legend.frame);
        m_formats.writeTextProperties(element, m_chart.legend);
    }

    const xlsChartObject& m_object;
    // Must be declared before the members below: m_data refers into it and m_formats is built from
    // it, and members are initialised in the order of declaration.
    const SavedChart m_chart;
    const xlsChartData& m_data;
    const ChartFormatWriter m_formats;
    XmlWriter m_xml;
};

}  // namespace

// Each call uses up a number, even if no part is written afterwards. With chartNumber at 0 the
// name is "xl/charts/chart1.xml".
std::string NewChartPart(XlsxWriter& save) {
    return "xl/charts/chart" + std::to_string(++save.chartNumber) + ".xml";
}

std::string ChartPartType() { return OfficeContentType("drawingml.chart+xml"); }

void WriteChartSpace(XlsxWriter& save, const xlsChartObject& object, const std::string& part, CStream& output,
                     const std::string& workbookId) {
    // The writer is a temporary that is gone at the end of this statement, so `output` is not used
    // beyond it.
    ChartPartWriter(save, object, part, output).writeChartSpace(workbookId);
}

// Returns the id of the relationship from the drawing to the new chart, which the drawing needs to
// show it.
std::string writeChartPart(XlsxWriter& save, const xlsChartObject& object, const std::string& drawingPart,
                           const std::string& workbookPart) {
    const std::string part = NewChartPart(save);
    // The workbook is related before the part is written, because its id goes into the
    // externalData element of the content.
    const std::string workbookId =
        workbookPart.empty()
            ? ""
            : save.packageWriter.relate(part, OfficeRelationshipType("package"), workbookPart);
    WriteChartSpace(save, object, part, save.packageWriter.openPart(part, ChartPartType()), workbookId);
    return save.packageWriter.relate(drawingPart, OfficeRelationshipType("chart"), part);
}

}  // namespace kx::xlsx::writer
