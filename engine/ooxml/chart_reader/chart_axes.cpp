/*
 * Picks the axes of a plot area that a chart uses and copies their settings into the chart model.
 * The constructor decides which group of series is primary and which is secondary, and
 * `convertAxes` then finds the axes of both through `axisOf`. `ReadAxis` fills one axis from its
 * own element, while `ReadCrossing` fills an axis from the element of the axis that crosses it.
 * For that reason an axis is read before its crossing. Groups and axes are compared by address, so
 * two lookups match when they reach the same node.
 */
#include "engine/ooxml/chart_reader/chart_axes.h"

#include "engine/common/numbers.h"
#include "engine/sheet/chart/model/auto_format.h"

namespace kx::chart {

namespace {

constexpr int32_t kLastDay = 2958465;

bool IsAxis(const ChartNode& node) { return node.name.ends_with("Ax"); }

void ReadCategoryScale(const ChartNode& element, xlsChartCategoryScale& scale) {
    SetIfGiven(scale.labelSkip, element["tickLblSkip"].number(1, kMaxPoints));
    SetIfGiven(scale.markSkip, element["tickMarkSkip"].number(1, kMaxPoints));
    scale.joinsLevels = element["noMultiLvlLbl"].flag() == true;
    // The date settings below apply to date axes alone; other axes leave both date flags
    // untouched, and `ReadCrossing` branches on those flags later.
    if (element.name != "dateAx") return;
    (element["auto"].flag() == true ? scale.autoDateAxis : scale.isDateAxis) = true;
    scale.dateMin = element["scaling"]["min"].number(0, kLastDay);
    scale.dateMax = element["scaling"]["max"].number(0, kLastDay);
    scale.baseUnit = element["baseTimeUnit"].choice(kDateUnits);
    // Without a count there is no step, even if a unit is given. A count without a unit takes the
    // base unit, or days if that is missing too, so `baseUnit` has to be set before this is
    // called.
    const auto step = [&](std::string_view count,
                          std::string_view unit) -> std::optional<xlsChartCategoryScale::DateStep> {
        const std::optional<int32_t> units = element[count].number(1, kLastDay);
        if (!units) return {};
        return {{*units, element[unit].choice(kDateUnits).value_or(scale.baseUnit.value_or(DateUnit::days))}};
    };
    scale.dateMajor = step("majorUnit", "majorTimeUnit");
    scale.dateMinor = step("minorUnit", "minorTimeUnit");
}

// A missing number stays missing instead of turning into 0. With a factor of 100, a file value of
// 0.5 becomes 50.
std::optional<double> Scaled(const ChartNode& element, double factor) {
    const std::optional<double> value = element.real();
    return value ? std::optional(*value * factor) : std::nullopt;
}

void ReadValueScale(const ChartNode& element, const ChartLooks& looks, double factor,
                    xlsChartValueScale& scale) {
    const ChartNode& scaling = element["scaling"];
    scale.min = Scaled(scaling["min"], factor);
    scale.max = Scaled(scaling["max"], factor);
    scale.majorUnit = Scaled(element["majorUnit"], factor);
    scale.minorUnit = Scaled(element["minorUnit"], factor);
    // An empty optional compares as less than 2, so a missing base leaves the scale linear, as
    // does a base below 2.
    if (const std::optional<double> base = scaling["logBase"].real(); base >= 2)
        scale.logarithmic = true, scale.logBase = *base;

    constexpr double kUsualUnit = 1000;
    const ChartNode& units = element["dispUnits"];
    // A custom unit takes precedence over a built-in one. If the chosen one gives no positive
    // number, the presence of `dispUnits` alone still sets the unit to 1000.
    const std::optional<double> unit =
        units["custUnit"] ? units["custUnit"].real() : units["builtInUnit"].choice(kDisplayUnits);
    if (units) scale.displayUnit = unit > 0 ? *unit : kUsualUnit;
    if (const ChartNode& label = units["dispUnitsLbl"])
        looks.readTitle(label, scale.displayUnitsLabel.emplace(), false);
}

// `factor` converts the values of the file to those of the chart.
void ReadAxis(const ChartNode& element, const ChartLooks& looks, const xlsChart& chart, double factor,
              xlsChartAxis& axis) {
    constexpr int32_t kGreatestOffset = 1000;
    // An axis that is absent from the file counts as deleted. The reads below still run on the
    // empty node.
    axis.deleted = !element || element["delete"].flag() == true;
    axis.scale.reverse = element["scaling"]["orientation"].val == "maxMin";
    looks.readLine(element, axis.line, AutoFormat(chart).lineOf(AutomaticLine()));
    looks.readLines(element["majorGridlines"], axis.majorGrid);
    looks.readLines(element["minorGridlines"], axis.minorGrid);
    SetIfGiven(axis.majorTicks.type, element["majorTickMark"].choice(kTicks));
    SetIfGiven(axis.minorTicks.type, element["minorTickMark"].choice(kTicks));
    SetIfGiven(axis.labelPosition, element["tickLblPos"].choice(kLabelPlaces));
    SetIfGiven(axis.labelOffset, element["lblOffset"].number(0, kGreatestOffset));
    SetIfGiven(axis.labelAlignment, element["lblAlgn"].choice(kAlignments));
    looks.readNumberFormat(element, axis.numFmt);
    looks.readTextLook(element, axis.tickLabels);
    if (const ChartNode& title = element["title"]) {
        // The default text goes in first, so that `axis.title` exists for the next line and a
        // title element without text of its own can keep it.
        axis.setTitleText(xlsChartAxisTitle::getDefaultText());
        looks.readTitle(title, *axis.title, false);
        if (!axis.hasTitleText()) axis.title.reset();  // nobody sees one that was emptied
    }
    // The element decides the scale, not the place of the axis in the chart: a category axis given
    // as `valAx` gets a value scale. A missing element takes the other branch, so its value scale
    // is not read.
    if (element.name == "valAx")
        ReadValueScale(element, looks, factor, axis.valueScale);
    else
        ReadCategoryScale(element, axis.categoryScale);
}

// `crossing` states where it meets `crossed`, so the position lies on the scale of `crossed` and
// `factor` must be that of `crossed`. For example, a category axis with `crossesAt` 0.5 in a
// percent chart gives the value axis a `crossValue` of 50. The value and category forms are both
// filled, as the kind of `crossed` is not checked.
void ReadCrossing(const ChartNode& crossing, double factor, xlsChartAxis& crossed) {
    crossed.scale.crossAtMax = crossing["crosses"].val == "max";
    crossed.valueScale.crossValue = crossing["crosses"].val == "min" ? xlsChartValueScale::kCrossAtMin
                                                                     : Scaled(crossing["crossesAt"], factor);
    xlsChartCategoryScale& categories = crossed.categoryScale;
    // These flags come from `ReadCategoryScale`, so `ReadAxis` must have run on `crossed`. On a
    // date axis the position is a day number from 0; otherwise it is a category number counted
    // from 1, and the existing value stays if none is given.
    if (categories.isDateAxis || categories.autoDateAxis) {
        categories.dateCross = crossing["crossesAt"].number(0, kLastDay);
    } else {
        SetIfGiven(categories.crossCategory, crossing["crossesAt"].number(1, kMaxPoints));
    }
}

}  // namespace

// `groups` must not be empty, because its front is the primary group until a better one is found.
ChartAxes::ChartAxes(const ChartNode& plotArea, std::span<const ChartNode* const> groups)
    : m_plotArea(plotArea), m_primary(groups.front()) {
    // The first axes in the file are the primary ones, even if the first group uses others.
    const auto first = std::ranges::find_if(plotArea.children, IsAxis);
    // Dereferences `first`, so it may run only after the check below that the plot area has an
    // axis at all.
    const auto usesFirst = [&](const ChartNode* group) {
        return &axisOf(*group, kCategory) == &*first || &axisOf(*group, kValue) == &*first;
    };
    if (first == plotArea.children.end()) return;
    if (const auto found = std::ranges::find_if(groups, usesFirst); found != groups.end()) m_primary = *found;
    // The first group whose value axis differs from the primary one becomes secondary. If bars use
    // axes 1 and 2, a line uses 3 and 4, and the file lists axis 3 first, the line is primary and
    // the bars are secondary.
    for (const ChartNode* group : groups) {
        const ChartNode& axis = axisOf(*group, kValue);
        if (!m_secondary && axis && &axis != &axisOf(*m_primary, kValue)) m_secondary = group;
    }
}

// `place` is an index into the axis ids of the group, and the id found there is matched with the
// axes of the plot area. Without a match, the axis at the same index within an extension is taken.
// If that fails too, the result is an empty node, which callers test before use.
const ChartNode& ChartAxes::axisOf(const ChartNode& group, Place place) const {
    for (const ChartNode& id : group.all("axId") | std::views::drop(int32_t{place}) | std::views::take(1)) {
        for (const ChartNode& axis : m_plotArea.children) {
            if (IsAxis(axis) && axis["axId"].val == id.val) return axis;
        }
    }
    // Those that a pie keeps for another type.
    for (const ChartNode& extension : m_plotArea["extLst"].all("ext"))
        for (const ChartNode& axis : extension.children | std::views::filter(IsAxis) |
                                         std::views::drop(int32_t{place}) | std::views::take(1))
            return axis;
    return m_plotArea[{}];
}

void ChartAxes::convertAxes(const ChartLooks& looks, xlsChart& chart) const {
    // Percent-stacked groups hold fractions in the file but percentages in the chart, so a maximum
    // of 1 becomes 100.
    const auto factorOf = [](const ChartNode& group) {
        return group["grouping"].val == "percentStacked" ? 100 : 1;
    };
    xlsChartData& data = chart.data;
    const ChartNode &categories = axisOf(*m_primary, kCategory), &values = axisOf(*m_primary, kValue);
    // Returning here keeps `ReadAxis` from marking both axes as deleted. A pie still gets grey
    // major gridlines on its value axis.
    if (!categories && !values) {
        if (!chart.isNotPie()) data.valueAxis.majorGrid.line = SolidLine(kGrey);
        return;
    }
    ReadAxis(categories, looks, chart, 1, data.categoryAxis);
    ReadAxis(values, looks, chart, factorOf(*m_primary), data.valueAxis);
    // Each call pairs one axis element with the other axis of the chart. The factor belongs to the
    // axis being crossed: that of the group for values, 1 for categories.
    ReadCrossing(categories, factorOf(*m_primary), data.valueAxis);
    ReadCrossing(values, 1, data.categoryAxis);
    // The setting is stored with the value axis in the file but describes the categories. When it
    // is missing, area charts start on the category and other types between categories.
    data.categoryAxis.categoryScale.between =
        values["crossBetween"] ? values["crossBetween"].val != "midCat" : chart.type != ChartType::area;

    if (const ChartNode& depth = axisOf(*m_primary, kSeries))
        ReadAxis(depth, looks, chart, 1, data.seriesAxis.emplace());
    // The secondary value axis is not created here; unless the chart already has one, the
    // secondary group's axes are ignored.
    if (!m_secondary || !data.secondaryValueAxis) return;
    const ChartNode &ownCategories = axisOf(*m_secondary, kCategory),
                    &ownValues = axisOf(*m_secondary, kValue);
    ReadAxis(ownValues, looks, chart, factorOf(*m_secondary), *data.secondaryValueAxis);
    ReadCrossing(ownCategories, factorOf(*m_secondary), *data.secondaryValueAxis);
    // The crossing above is read even when the secondary category axis is then left out because it
    // is missing, shared with the primary group or deleted.
    if (!ownCategories || &ownCategories == &categories || ownCategories["delete"].flag() == true) return;
    ReadAxis(ownCategories, looks, chart, 1, data.secondaryCategoryAxis.emplace());
    ReadCrossing(ownValues, 1, *data.secondaryCategoryAxis);
    data.secondaryCategoryAxis->categoryScale.between = ownValues["crossBetween"].val != "midCat";
    // Comes last, once the secondary category axis has its settings and crossing.
    chart.dropRepeatedCategoryAxis();
}

}  // namespace kx::chart
