/*
 * Turns the series elements of a parsed chart part into series of the chart object, in two phases.
 * add() appends a series with its cell references and cached values and remembers its elements;
 * readFormats() then goes over the remembered series for their looks, points, labels and error
 * bars, and appends their trendlines. The remembered elements are references into the element
 * tree, so the tree must live until readFormats() returns. One index addresses both a series and
 * its entry in m_object.refs, which relies on new series going to the end.
 */
#include "engine/ooxml/chart_reader/chart_series.h"

#include "engine/common/text/utf8.h"
#include "engine/sheet/chart/model/auto_format.h"
#include "engine/sheet/chart/model/saved_form.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::chart {

namespace {

// Null for an element without a usable index.
xlsChartDataPoint* PointOf(const ChartNode& element, xlsChartSeries& series) {
    return series.getPoint(element["idx"].number(-1, kMaxPoints).value_or(-1));
}

// The marker of a point starts as a copy of the series' marker, so that one must be converted
// first. Explosion and inversion stay unset when the element lacks them, which differs from a
// given 0 or false.
void ReadPoint(const ChartNode& element, const ChartLooks& looks, const xlsLineAttr& automatic,
               xlsChartSeries& series) {
    xlsChartDataPoint* point = PointOf(element, series);
    if (!point) return;
    looks.readFrame(element, point->frame, automatic);
    point->explosion = element["explosion"].number(0, kMaxExplosion);
    point->invertNegative = element["invertIfNegative"].flag();
    if (const ChartNode& marker = element["marker"])
        looks.convertMarker(marker, point->marker.emplace(series.marker), series.formatIndex);
}

// The colour of negative values.
void ReadInvertedFill(const ChartNode& extensions, const ChartLooks& looks, xlsFillAttr& fill) {
    for (const ChartNode& extension : extensions.all("ext")) {
        // A fresh format for each extension, so that an automatic fill afterwards means that it
        // had no colour to offer. The solid colour arrives as a foreground but is kept as the back
        // colour.
        xlsChartFrameFormat inverted;
        looks.readFrame(extension["invertSolidFillFmt"], inverted);
        if (!inverted.fill.automatic) fill.backColor = inverted.fill.foreColor;
    }
}

// With those in extensions, which have the curves that the type of the series cannot show.
std::vector<const ChartNode*> ElementsOf(const ChartNode& series, std::string_view name) {
    std::vector<const ChartNode*> elements;
    for (const ChartNode& element : series.all(name)) elements.push_back(&element);
    for (const ChartNode& extension : series["extLst"].all("ext"))
        for (const ChartNode& element : extension.all(name)) elements.push_back(&element);
    return elements;
}

}  // namespace

// Gives a list with an item for each index; points that the cache leaves out remain empty, and so
// do numbers that cannot be parsed, except #N/A.
SeriesItems XlsxChartSeries::readItems(const ChartNode& cache, bool areNumbers) {
    // For categories with several levels, the first one is the innermost.
    const std::vector<ChartNode::CachedPoint>& points = cache["lvl"] ? cache["lvl"].points : cache.points;
    // The declared count may be too small: with a ptCount of 3 and a point at index 4, it becomes
    // 5, so that the index is within the list.
    int32_t count = cache["ptCount"].number(0, kMaxPoints).value_or(0);
    for (const ChartNode::CachedPoint& point : points) count = std::max(count, point.index + 1);
    // All caches draw on the same room, which is checked before the list is allocated. One that
    // does not fit gives no items at all.
    if (count > m_roomForItems) return {};
    m_roomForItems -= count;

    SeriesItems read;
    read.items.resize(count);
    for (const auto& [index, text] : points) {
        if (!areNumbers) {
            read.items[index] = Utf8ToRefString(text);
        } else if (const std::optional<double> number = ParseReal(text)) {
            read.items[index] = *number;
        } else if (text == "#N/A") {
            read.items[index] = sheet::CellError::NA;
        }
    }
    // Outer levels use up the same room and get as many names as the innermost one has items. That
    // count did not consider their own points, hence the check of each index.
    for (const ChartNode& level :
         cache.all("lvl") | std::views::drop(1) | std::views::take(kMaxCategoryLevels - 1)) {
        if (count > m_roomForItems) break;
        m_roomForItems -= count;
        std::vector<RefString>& names = read.outerLevels.emplace_back(count);
        for (const auto& [index, text] : level.points) {
            if (index < count) names[index] = Utf8ToRefString(text);
        }
    }
    const auto format = xlsNumberFormat::parse(Utf8ToUtf16(cache["formatCode"].text));
    if (format && *format != xlsNumberFormat())
        read.format = std::make_shared<const xlsNumberFormat>(*format);
    return read;
}

// `element` is the wrapper, such as val or tx, and its first child is the source. A plain v
// becomes a single item. A reference has its values in a child whose name ends in Cache; without
// one, as in a literal, the source itself is read as the cache.
xlsSeriesFormula XlsxChartSeries::readSource(const ChartNode& element) {
    if (element.children.empty()) return {};
    const ChartNode& data = element.children.front();
    if (data.name == "v") return {.cache = {{Utf8ToRefString(data.text)}}};

    const auto cache = std::ranges::find_if(
        data.children, [](const ChartNode& each) { return each.name.ends_with("Cache"); });
    xlsSeriesFormula source{
        .cache = readItems(cache == data.children.end() ? data : *cache, data.name.starts_with("num"))};
    const std::string_view text = data["f"].text;
    if (m_home == ChartHome::workbook && !text.empty()) {
        source.formula = ParseCells(text, m_object.sheet());
    }
    // Outside workbooks, or when the text cannot be parsed as cells, the text itself is kept, so
    // that the reference is not lost.
    if (!source.formula) source.storedText = Utf8ToRefString(text);
    return source;
}

void XlsxChartSeries::add(const ChartNode& group, const ChartNode& element, const xlsChartSeries& common) {
    xlsChartData& data = m_object.chart.data;
    // Taken before the append, so it is the position that the new series gets. It also serves as
    // the format index when there is no idx.
    const int32_t index = data.getSeriesCount();
    const xlsChartRef cells{{readSource(element["tx"]), readSource(element[element["yVal"] ? "yVal" : "val"]),
                             readSource(element[element["xVal"] ? "xVal" : "cat"]),
                             readSource(element["bubbleSize"])}};
    xlsChartSeries* series = m_object.appendSeries(common, cells);
    if (!series) return;
    series->formatIndex = element["idx"].number(0, kMaxPoints).value_or(index);
    data.setAxisGroup(*series, common.axisGroup);
    m_added.push_back({group, element, index});
}

// Trendlines are appended as series, which changes the number of series, so they wait until each
// series has been converted. They go behind the added ones, whose indexes therefore stay valid.
void XlsxChartSeries::readFormats(const ChartLooks& looks) {
    for (const Added& added : m_added) convertSeries(added, looks);
    for (const Added& added : m_added) {
        for (const ChartNode* trendline : ElementsOf(added.element, "trendline"))
            convertTrendline(*trendline, added.index, looks);
    }
    for (const Added& added : m_added) {
        const std::vector<sheet::xlsOperand>& values =
            m_object.refs[added.index][ValueKind::values].cache.items;
        if (!ElementsOf(added.element, "automatic").empty())
            releaseAutomaticFormats(m_object.chart, added.index, static_cast<int32_t>(values.size()));
    }
}

void XlsxChartSeries::convertSeries(const Added& added, const ChartLooks& looks) {
    xlsChart& chart = m_object.chart;
    xlsChartSeries& series = *chart.data.findItem(added.index);
    const ChartNode& element = added.element;
    looks.readFrame(element, series.frame, AutoFormat(chart).frameOf(series).line);
    // The series of a stock chart have no lines, only high-low lines.
    if (added.group.name == "stockChart" && series.frame.line.automatic) series.frame.line = NoLine();
    looks.convertMarker(element["marker"], series.marker, series.formatIndex);
    const bool isLine = added.group.name == "lineChart" || added.group.name == "scatterChart";
    // An explicit flag wins. Without one, only line and scatter charts follow m_areLinesSmooth, so
    // a bar series is not smoothed.
    if (element["smooth"].flag().value_or(isLine && m_areLinesSmooth)) series.lineMode = LineMode::smooth;
    if (element["bubble3D"].flag() == true) series.lineMode = LineMode::bubble3D;
    series.barShape = element["shape"].choice(kBarShapes);
    series.invertNegative = element["invertIfNegative"].flag() == true;
    ReadInvertedFill(element["extLst"], looks, series.frame.fill);
    SetIfGiven(series.explosion, element["explosion"].number(0, kMaxExplosion));

    for (const ChartNode* bars : ElementsOf(element, "errBars")) convertErrorBars(*bars, added.index, looks);

    // Asked for again, since series.frame has been filled in after the first call. Points and
    // bands take this line as their automatic one.
    const xlsLineAttr line = AutoFormat(chart).frameOf(series).line;
    for (const ChartNode& point : element.all("dPt")) ReadPoint(point, looks, line, series);
    // Band formats belong to the group and not to one of its series, so they are read once, as
    // points of the chart's first series.
    if (added.index == 0) {
        for (const ChartNode& band : added.group["bandFmts"].all("bandFmt"))
            ReadPoint(band, looks, line, series);
    }

    // [MS-ODRAWXML] 2.24.3.17 datalabelsRange
    for (const ChartNode& extension : element["extLst"].all("ext"))
        if (extension["datalabelsRange"])
            m_object.refs[added.index][ValueKind::labelTexts] = readSource(extension);
    // Labels of the series replace those of the group as a whole, without merging. The series'
    // label is read before the single ones, which start as copies of it.
    const ChartNode& labels = element["dLbls"] ? element["dLbls"] : added.group["dLbls"];
    looks.readLabel(labels, series.label);
    for (const ChartNode& label : labels.all("dLbl")) {
        xlsChartDataPoint* point = PointOf(label, series);
        if (!point) continue;
        looks.readLabel(label, point->label.emplace(series.label));
    }
    // Leader lines belong to the whole chart: one series with them turns them on, and none turns
    // them off here.
    if (labels["showLeaderLines"].flag() == true) {
        chart.data.leaderLines.setVisible(true);
        looks.readLines(labels["leaderLines"], chart.data.leaderLines);
    }
}

// Without a direction they are along the value axis.
void XlsxChartSeries::convertErrorBars(const ChartNode& element, int32_t index, const ChartLooks& looks) {
    const bool isAcross = element["errDir"].val == "x";
    xlsChartSeries& series = *m_object.chart.data.findItem(index);
    xlsChartErrorBars& bars = (isAcross ? series.xErrorBars : series.yErrorBars).emplace();
    // When errBarType is both or missing, neither comparison excludes a side, so the bars go both
    // ways.
    bars.above = element["errBarType"].val != "minus";
    bars.below = element["errBarType"].val != "plus";
    bars.hasCaps = element["noEndCap"].flag() != true;
    SetIfGiven(bars.amount, element["errValType"].choice(kErrorAmounts));
    SetIfGiven(bars.value, element["val"].real());
    xlsChartRef& cells = m_object.refs[index];
    cells[isAcross ? ValueKind::errorsRight : ValueKind::errorsUp] = readSource(element["plus"]);
    cells[isAcross ? ValueKind::errorsLeft : ValueKind::errorsDown] = readSource(element["minus"]);
    looks.readLine(element, bars.line, SolidLine(sheet::kAutomaticForeground));
}

void XlsxChartSeries::convertTrendline(const ChartNode& element, int32_t parent, const ChartLooks& looks) {
    xlsChartTrendline trend{.parent = parent,
                            .type = element["trendlineType"].choice(kTrendTypes).value_or(TrendType::linear)};
    // A moving average has a period where the other types have an order. Both go into the same
    // field, each with its own upper limit.
    SetIfGiven(trend.order, trend.type == TrendType::movingAverage
                                ? element["period"].number(2, kMaxSeries)
                                : element["order"].number(2, xlsChartTrendline::kMaxOrder));
    trend.displayEquation = element["dispEq"].flag() == true;
    trend.displayRSquared = element["dispRSqr"].flag() == true;
    SetIfGiven(trend.forward, element["forward"].real());
    SetIfGiven(trend.backward, element["backward"].real());
    trend.intercept = element["intercept"].real();

    xlsChartSeries* series =
        m_object.appendSeries({.name = Utf8ToRefString(element["name"].text), .trendline = trend}, {});
    if (!series) return;
    looks.readLine(element, series->frame.line, AutoFormat(m_object.chart).frameOf(*series).line);
    looks.readLabel(element["trendlineLbl"], series->label);
}

}  // namespace kx::chart
