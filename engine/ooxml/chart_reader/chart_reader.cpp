/*
 * Converts one chart part into the model of a chart object. ReadChartPart parses the part into a
 * tree, collects the groups of the plot area and hands both to XlsxChartReader, which works on
 * pointers into that tree. The type of the chart comes first, since most later steps ask for it,
 * then the series and the defaults of the style. Only then are the looks in the file laid over
 * them, for groups, series, axes, backgrounds, title and legend.
 */
#include "engine/ooxml/chart_reader/chart_reader.h"

#include "engine/common/text/utf8.h"
#include "engine/ooxml/chart_reader/chart_axes.h"
#include "engine/ooxml/chart_reader/chart_series.h"
#include "engine/ooxml/package/chart_lines.h"
#include "engine/ooxml/package/package.h"
#include "engine/sheet/chart/model/chart_style.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/model/workbook.h"

namespace kx::chart {

namespace {

constexpr int32_t kUsualGap = 150, kGreatestGap = 500;
constexpr size_t kMaxGroups = 16;

ChartType TypeOf(const ChartNode& group) {
    // The direction is checked first, because the table of groups gives columns for both kinds of
    // bars.
    return group["barDir"].val == "bar" ? ChartType::bar
                                        : ValueOfName(kGroups, group.name).value_or(ChartType::column);
}
Grouping GroupingOf(const ChartNode& group) {
    return group["grouping"].choice(kGroupings).value_or(Grouping::standard);
}
bool Is3D(const ChartNode& group) {
    // A surface counts as 3D under both of its names, also the one without "3D".
    return group.name.ends_with("3DChart") || TypeOf(group) == ChartType::surface;
}
// The model stores the space between bars, the file their overlap, so the sign changes: an overlap
// of 100 becomes a spacing of -100.
BarSpaces SpacesOf(const ChartNode& bars) {
    return {bars["gapWidth"].number(0, kGreatestGap).value_or(kUsualGap),
            -bars["overlap"].number(-100, 100).value_or(0)};
}
// Whether series of other types can stand beside this group: only in flat charts with categories,
// or in scatter charts.
bool CanCombine(const ChartNode& group) {
    const ChartType type = TypeOf(group);
    return !Is3D(group) && (isCategoryChart(type) || type == ChartType::scatter);
}

void ReadOfPie(const ChartNode& group, xlsChartOfPie& ofPie) {
    ofPie.kind = group["ofPieType"].val == "bar" ? OfPieKind::bar : OfPieKind::pie;
    // Comes first, since the lines below ask the model for the type, which may also be its default
    // if the file names none.
    SetIfGiven(ofPie.splitType, group["splitType"].choice(kSplitTypes));
    const ChartNode& split = group["splitPos"];
    // Here the file itself has to say "pos"; the model's default is not enough. With "percent", a
    // split of 25 goes to the percentage instead.
    if (group["splitType"].val == "pos") ofPie.splitPosition = split.number(0, kMaxPoints);
    if (ofPie.splitType == SplitType::value) SetIfGiven(ofPie.splitValue, split.real());
    if (ofPie.splitType == SplitType::percent) SetIfGiven(ofPie.splitPercent, split.number(0, 100));
    for (const ChartNode& point : group["custSplit"].all("secondPiePt"))
        ofPie.customSplit.push_back(point.number(0, kMaxPoints).value_or(0));
    SetIfGiven(ofPie.secondPlotSize, group["secondPieSize"].number(5, 200));
    ofPie.gapWidth = group["gapWidth"].number(0, kGreatestGap).value_or(kUsualGap);
}

void ReadView3D(const ChartNode& element, bool isPie, xlsChartView3D& view) {
    // The default for pies, set before the file's own angle so that this can replace it.
    if (isPie) view.rotation = 0;
    SetIfGiven(view.rotation, element["rotY"].number(0, 360));
    SetIfGiven(view.elevation, element["rotX"].number(-90, 90));
    SetIfGiven(view.perspective, element["perspective"].number(0, 240));
    SetIfGiven(view.depthPercent, element["depthPercent"].number(20, 2000));
    const std::optional<int32_t> height = element["hPercent"].number(5, 500);
    SetIfGiven(view.heightPercent, height);
    // Without a height in the file, the height is left to the layout.
    view.autoHeight = !height;
    // A missing element means perspective; only right-angled axes switch it off.
    view.perspectiveMode = element["rAngAx"].flag() != true;
    view.rotatesPie = isPie;
}

class XlsxChartReader {
public:
    XlsxChartReader(const ChartPart& part, const ChartNode& space, std::vector<const ChartNode*> groups,
                    xlsChartObject& object)
        : m_part(part),
          m_space(space),
          m_element(space["chart"]),
          m_groups(std::move(groups)),
          m_axes(m_element["plotArea"], m_groups),
          m_object(object),
          m_chart(object.chart),
          m_data(m_chart.data) {}

    void convertChartNode() {
        // The type has to be known before the rest, as checks such as isNotPie() and is3D() depend
        // on it.
        readType();
        // Needed by applyStyleDefaults, by the constructor of ChartLooks and by readBackgrounds.
        SetIfGiven(m_chart.style, m_space["style"].number(1, xlsChartModel::kStyleCount));
        m_chart.useStyleColors = true;
        m_chart.roundedCorners = m_space["roundedCorners"].flag() == true;
        m_chart.language = Utf8ToRefString(m_space["lang"].val.value_or(""));
        // A chart inside a workbook follows the date system of that workbook, so its own flag is
        // ignored there.
        if (m_part.home != ChartHome::workbook && m_space["date1904"].flag() == true)
            m_object.sheet().workbook().dateSystem = sheet::DateSystem::from1904;
        m_data.plotVisibleOnly = m_element["plotVisOnly"].flag() == true;
        // For charts without bars; groups of bars replace it in convertChartGroup.
        m_data.gapWidth = kUsualGap;
        SetIfGiven(m_data.blanksAs, m_element["dispBlanksAs"].choice(kBlanks));

        XlsxChartSeries series(m_object, m_part.home, AreLinesSmooth(m_part.package));
        for (const auto& [group, element] : seriesInOrder()) series.add(*group, *element, commonOf(*group));
        const int32_t seriesCount = m_data.getSeriesCount();
        // Has to run after the series exist and before any looks are read, or it would replace
        // what the file says.
        applyStyleDefaults(m_chart);

        const ChartLooks looks(m_part, m_space, m_chart);
        // In reverse order, so that the first group determines settings that they share.
        for (const ChartNode* group : m_groups | std::views::reverse) convertChartGroup(*group, looks);
        // The series and axes are formatted after the groups, and convertAxes requires the type
        // and series to be there.
        series.readFormats(looks);
        m_axes.convertAxes(looks, m_chart);
        readBackgrounds(looks);
        convertTitle(looks, seriesCount);
        convertLegend(looks);
        convertDataTable(m_element["plotArea"]["dTable"], looks);
        m_object.markDataStale();
    }

private:
    void readType() {
        const ChartNode& first = m_axes.primaryGroup();
        // Groups that differ only in grouping, such as stacked and plain columns, also make the
        // chart mixed.
        const bool isMixed = std::ranges::any_of(m_groups, [&](const ChartNode* group) {
            return TypeOf(*group) != TypeOf(first) || GroupingOf(*group) != GroupingOf(first);
        });
        // ChartType::stock stands for a chart whose series have types of their own: a barChart
        // with a lineChart gives this type, and commonOf gives the series column and line. If the
        // first group cannot be combined, its type holds for the chart.
        m_chart.type = isMixed && CanCombine(first) ? ChartType::stock : TypeOf(first);
        m_data.grouping = GroupingOf(first);
        // Bars without a grouping count as clustered, but those that say "standard" do not.
        m_data.clustered =
            IsColumnOrBar(TypeOf(first)) && first["grouping"].val.value_or("clustered") == "clustered";
        // Without the element, only pies vary their colours. Mixed charts other than pies never
        // do, whatever the file says.
        m_data.varyColors =
            first["varyColors"].flag().value_or(!m_chart.isNotPie()) && !(isMixed && m_chart.isNotPie());
        m_data.is3D = Is3D(first);
        m_data.contour = first.name == "surfaceChart";
        if (m_data.is3D) ReadView3D(m_element["view3D"], !m_chart.isNotPie(), m_data.view3D);
    }

    // Returns all series in their order, each with its group.
    std::vector<std::pair<const ChartNode*, const ChartNode*>> seriesInOrder() const {
        std::vector<std::pair<const ChartNode*, const ChartNode*>> series;
        for (const ChartNode* group : m_groups)
            for (const ChartNode& element : group->all("ser")) series.emplace_back(group, &element);
        // Series without a readable order get a key above the greatest possible one and go last;
        // equal keys keep the order of the file. Orders 1, none, 0 are thus sorted as 0, 1, none.
        std::ranges::stable_sort(series, {}, [](const auto& each) {
            return (*each.second)["order"].number(0, kMaxSeries - 1).value_or(kMaxSeries);
        });
        return series;
    }

    // Returns the settings that all series of a group start from.
    xlsChartSeries commonOf(const ChartNode& group) const {
        xlsChartSeries common{.chartType = TypeOf(group), .axisGroup = m_axes.isSecondary(group)};
        // In a chart of one kind, the grouping of the whole chart applies.
        if (m_chart.type == ChartType::stock) common.grouping = GroupingOf(group);
        const auto firstBars = std::ranges::find_if(
            m_groups, [](const ChartNode* each) { return IsColumnOrBar(TypeOf(*each)); });
        // The type is checked first because firstBars may only be dereferenced if there are bars,
        // which this group then proves. The chart itself has the spaces of the first group of
        // bars, so only others are stored with the series: with gaps of 150 and 50, the series of
        // the second group get 50.
        if (IsColumnOrBar(common.chartType) && SpacesOf(group) != SpacesOf(**firstBars))
            common.spaces = SpacesOf(group);
        return common;
    }

    void convertChartGroup(const ChartNode& group, const ChartLooks& looks) {
        if (group.name == "ofPieChart") ReadOfPie(group, m_data.ofPie);
        if (IsColumnOrBar(TypeOf(group))) {
            // Groups are converted from last to first, so the values of the first group of bars
            // remain.
            const auto [gapWidth, seriesSpacing] = SpacesOf(group);
            m_data.gapWidth = gapWidth;
            m_data.seriesSpacing = seriesSpacing;
        }
        // Settings that a group lacks are not touched, so a later group can supply what the first
        // does not state.
        SetIfGiven(m_data.barShape, group["shape"].choice(kBarShapes));
        SetIfGiven(m_data.view3D.gapDepth, group["gapDepth"].number(0, kGreatestGap));
        SetIfGiven(m_data.firstSliceAngle, group["firstSliceAng"].number(0, 360));
        SetIfGiven(m_data.holeSize, group["holeSize"].number(1, 90));
        SetIfGiven(m_data.bubbleScale, group["bubbleScale"].number(0, 300));
        SetIfGiven(m_data.showNegativeBubbles, group["showNegBubbles"].flag());
        if (group["sizeRepresents"].val == "w") m_data.bubbleSizeMode = BubbleSizeMode::width;
        // Radar and scatter charts share one field of the model for their style.
        SetIfGiven(m_data.radarStyle,
                   group[group["radarStyle"] ? "radarStyle" : "scatterStyle"].choice(kRadarStyles));
        SetIfGiven(m_data.wireframe, group["wireframe"].flag());

        looks.readLines(group["dropLines"], m_data.dropLines);
        looks.readLines(group["hiLowLines"], m_data.highLowLines);
        looks.readLines(group["serLines"], m_data.seriesLines);
        if (const ChartNode& bars = group["upDownBars"]) {
            m_data.upDownBars = true;
            SetIfGiven(m_data.upDownGapWidth, bars["gapWidth"].number(0, kGreatestGap));
            looks.readFrame(bars["upBars"], m_data.upBars);
            looks.readFrame(bars["downBars"], m_data.downBars);
        }
    }

    void readBackgrounds(const ChartLooks& looks) {
        xlsChartFrameFormat& area = m_chart.chartArea.frame;
        area.line = m_part.home == ChartHome::slide ? NoLine() : SolidLine(kGrey);
        // On a slide, a plain style lets the slide show through. A tinted style gets the
        // background colour there too, and a dark one keeps the fill it already has.
        if (m_part.home == ChartHome::slide && !IsDarkStyle(m_chart.style) && !IsTintedStyle(m_chart.style)) {
            area.fill = NoFill();
        } else if (!IsDarkStyle(m_chart.style)) {
            area.fill = SolidFill(looks.schemeColor("bg1").value_or(kWhite));
            // Only flat charts with a rectangular plot area get its fill, and not if the style has
            // given them one.
            const bool hasPlotRectangle =
                !m_chart.is3D() && m_chart.isNotPie() && m_chart.type != ChartType::radar;
            if (hasPlotRectangle && !m_data.plotArea.fill.isVisible()) m_data.plotArea.fill = area.fill;
        }
        // Follows the defaults above, so that the fill and line in the file win.
        looks.readFrame(m_space, area);
        looks.readFrame(m_element["plotArea"], m_data.plotArea);
        ReadLayout(m_element["plotArea"], m_data.plotLayout);
        for (const auto& [name, wall] : {std::pair{"backWall", &m_data.backWall},
                                         {"sideWall", &m_data.sideWall},
                                         {"floor", &m_data.floor}}) {
            // A wall without properties in the file stays as it is. One that the model lacks
            // starts invisible, so that only what the file states is drawn.
            if (m_element[name].spPr && m_chart.is3D())
                looks.readFrame(m_element[name],
                                *wall ? **wall : wall->emplace(xlsChartFrameFormat::invisible()));
        }
    }

    void convertTitle(const ChartLooks& looks, int32_t seriesCount) {
        m_chart.autoTitleDeleted = m_element["autoTitleDeleted"].flag() == true;
        // A single series with a name gives the chart its title unless that was deleted. The count
        // is checked before front(), which needs at least one entry.
        const bool hasAutomaticTitle = !m_chart.autoTitleDeleted && seriesCount == 1 &&
                                       !m_object.refs.front()[ValueKind::name].isEmpty();
        if (!m_element["title"] && !hasAutomaticTitle) return;
        // Set first, because readTitle leaves the text alone if the title has none of its own.
        m_chart.title.text = xlsChartTitle::getDefaultText();
        looks.readTitle(m_element["title"], m_chart.title, true);
        // A text of its own is shown even if it is the default one.
        if (m_element["title"]["tx"]) m_chart.autoTitleDeleted = true;
    }

    void convertDataTable(const ChartNode& element, const ChartLooks& looks) {
        if (!element) return;
        // Created even if the element is empty; borders and keys that it does not mention are off.
        xlsChartDataTable& table = m_data.dataTable.emplace();
        table.hasRowLines = element["showHorzBorder"].flag() == true;
        table.hasColumnLines = element["showVertBorder"].flag() == true;
        table.hasOutline = element["showOutline"].flag() == true;
        table.showsKeys = element["showKeys"].flag() == true;
        looks.readTextElement(element, table);
    }

    void convertLegend(const ChartLooks& looks) {
        const ChartNode& element = m_element["legend"];
        if (!element) return;
        m_chart.legend.setShown(true);
        m_chart.legend.setPosition(
            element["legendPos"].choice(kLegendPositions).value_or(LegendPosition::right));
        m_chart.legend.overlay = element["overlay"].flag() == true;
        // Before the entries, since each format of an entry starts as a copy of the legend's.
        looks.readTextElement(element, m_chart.legend);

        const std::vector<int32_t> order = m_data.plotOrder();
        for (const ChartNode& entry : element.all("legendEntry")) {
            // A legend that lists points takes the index as a point of the first series in plot
            // order, otherwise it is a place in that order. An index of 2 is the third point of a
            // pie, but the third series of a column chart.
            const int32_t index = entry["idx"].number(0, kMaxPoints).value_or(0),
                          position = m_chart.listsPoints() ? 0 : index;
            // Also passes over entries if there are no series at all.
            if (position >= std::ssize(order)) continue;
            xlsChartLegendEntry& added = m_data.findItem(order[position])->legendEntries.emplace_back();
            if (m_chart.listsPoints()) added.index = index;
            added.deleted = entry["delete"].flag() == true;
            if (entry.body) looks.readTextLook(entry, added.format.emplace(m_chart.legend));
        }
    }

    // The order of these members matters, as it is the order of their initialization: m_axes is
    // built from m_element and m_groups, and m_data refers into m_chart. The references reach into
    // the caller's tree and object, which have to outlive the reader.
    const ChartPart& m_part;
    const ChartNode& m_space;
    const ChartNode& m_element;
    const std::vector<const ChartNode*> m_groups;
    const ChartAxes m_axes;
    xlsChartObject& m_object;
    xlsChart& m_chart;
    xlsChartData& m_data;
};

}  // namespace

// Returns false, with the object still unchanged, if the part cannot be parsed or has no group of
// a known type.
bool ReadChartPart(const ChartPart& part, xlsChartObject& object) {
    ChartNode root;
    if (!part.package.parseItem(part.name, {&root})) return false;
    const ChartNode& space = root["chartSpace"];
    // Pointers into `root`, which therefore has to stay in place until the conversion is done.
    std::vector<const ChartNode*> groups;
    for (const ChartNode& child : space["chart"]["plotArea"].children) {
        if (ValueOfName(kGroups, child.name) && groups.size() < kMaxGroups) groups.push_back(&child);
    }
    // ChartAxes and readType rely on a first group.
    if (groups.empty()) return false;
    XlsxChartReader(part, space, std::move(groups), object).convertChartNode();
    return true;
}

}  // namespace kx::chart
