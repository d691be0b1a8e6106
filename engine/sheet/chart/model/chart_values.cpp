/*
 * Takes a snapshot of the values behind a chart and answers questions about its texts and number
 * formats. The constructor does the loading in a fixed order: it refreshes the host, reads the
 * visible series in plot order, completes the trendlines from their parents, and then loads
 * categories and piles up stacked series. Pointers to the series are collected after the last one
 * is loaded, and trendlines are not among them. Missing numbers are NaN throughout. Categories are
 * kept per category group, with a second group where the chart has secondary categories.
 */
#include "engine/sheet/chart/model/chart_values.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <tuple>

#include "engine/sheet/chart/model/chart_host.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::chart {

using sheet::xlsOperand;

namespace {

constexpr double kMissing = NAN;

double NumberOf(const xlsOperand& value) {
    // The limits leave room for arithmetic: even 32000 values of 1e300 add up to 3.2e304, which a
    // double can hold. Numbers closer to zero than 1e-290 become 0.
    constexpr double kLargest = 1e300, kSmallest = 1e-290;
    if (value.isEmpty() || value.isError()) return kMissing;
    const double number = std::clamp(value.getValue(), -kLargest, kLargest);
    return std::abs(number) < kSmallest ? 0 : number;
}

// A name whose cell was deleted is as good as none, so that the next source of a name is tried.
bool IsBrokenName(const RefString& name) { return name.isEmpty() || name == "#REF!"; }

}  // namespace

// Adds magnitudes, so a negative value counts with its size: 3, -1 and a missing value give 4.
double SeriesValues::sumValues() const {
    double sum = 0;
    for (double value : y) sum += std::isnan(value) ? 0 : std::abs(value);
    return sum;
}

ChartValues::ChartValues(const xlsChart& chart) : m_chart(chart) {
    xlsChartHost* host = chart.getDataSource();
    if (!host) return;
    host->refreshData();
    const int32_t seriesCount = host->getSeriesCount();
    // With more than kMaxSeries series the count becomes 0, and the chart stays empty like one
    // without points.
    const int32_t pointCount = seriesCount <= kMaxSeries ? chart.getMaxPointCount() : 0;
    if (pointCount < 1 || pointCount > kMaxPoints) return;

    for (int32_t index : chart.data.plotOrder()) {
        const xlsChartSeries& model = *chart.data.findItem(index);
        // A trendline has no data in the host, so its parent decides whether it is loaded. It is
        // left out if the parent is absent, hidden, unknown to the host or itself a trendline.
        const xlsChartSeries* parent =
            model.trendline ? chart.data.findItem(model.trendline->parent) : &model;
        const int32_t source = model.trendline ? model.trendline->parent : index;
        if (parent && !parent->trendline && source < seriesCount && !host->isSeriesHidden(source))
            loadSeries(index, model);
    }
    // The host may have more series than the model describes. With 3 in the model and 5 in the
    // host, 3 and 4 get default settings. Holes within the model's list are not filled.
    for (int32_t index = chart.data.getSeriesCount(); index < seriesCount; ++index) {
        if (!host->isSeriesHidden(index))
            loadSeries(index, m_defaults.emplace_back(xlsChartSeries{.formatIndex = index}));
    }

    // Series pile up only if they share axis, type and grouping, so stacked columns never stand on
    // stacked lines.
    std::map<std::tuple<int32_t, ChartType, Grouping>, std::vector<SeriesValues*>> stacks;
    for (SeriesValues& series : m_series) {
        if (series.isTrendline()) {
            // Possible only now, since a parent may come after its trendline in the plot order.
            nameTrendline(series);
            continue;
        }
        m_plotted.push_back(&series);
        if (series.isStacked()) stacks[{series.axisGroup, series.type, series.grouping}].push_back(&series);
    }
    if (isEmpty()) return;
    // Set before the next steps, which take the length of their lists from it.
    m_pointCount = pointCount;
    loadCategories();
    for (const auto& [key, members] : stacks) stackUp(members);
}

void ChartValues::loadSeries(int32_t index, const xlsChartSeries& model) {
    SeriesValues& series = m_series.emplace_back(
        SeriesValues{index, model, m_chart.typeOf(model), m_chart.groupingOf(model),
                     m_chart.data.axisGroupOf(model), m_chart.categoryGroupOf(model),
                     m_chart.data.axisGroupOf(model) > 0 && m_chart.hasCrosswiseSecondary()});
    const xlsChartHost& host = *m_chart.getDataSource();
    if (index < host.getSeriesCount() && !series.isTrendline()) series.name = host.getSeriesNameText(index);
    // The name comes from the host, else from the model, else it is the default one. A trendline
    // stops after the model's name, and nameTrendline() makes one up if that is missing.
    if (IsBrokenName(series.name)) series.name = model.name;
    if (series.isTrendline()) return;
    if (IsBrokenName(series.name)) series.name = getDefaultName(index);
    series.sourceFormat = host.getSourceFormat(index, ValueKind::values);
    loadPoints(series);
}

void ChartValues::loadPoints(SeriesValues& series) const {
    const xlsChartHost& host = *m_chart.getDataSource();
    const BlanksAs blanksAs = m_chart.data.blanksAs;
    const int32_t count = std::max(host.getPointCount(series.index), 0);
    const auto numberOf = [blanksAs](const xlsOperand& value) {
        // Only an empty cell can become 0; an error stays missing under every setting.
        return value.isEmpty() && blanksAs == BlanksAs::zero ? 0 : NumberOf(value);
    };
    bool hasTextForX = false, hasX = false;
    series.y.reserve(count);
    for (int32_t point = 0; point < count; ++point) {
        const xlsChartPointValues values = host.fillPoint(series.index, point);
        series.y.push_back(numberOf(values.value));
        // An error is marked whatever the setting for blanks; with interpolation all points are.
        series.isBridged.push_back(values.value.isError() || blanksAs == BlanksAs::interpolated);
        if (IsScatterOrBubble(series.type)) series.x.push_back(numberOf(values.x));
        // Does not follow the setting for blanks: an empty size stays missing.
        if (series.type == ChartType::bubble) series.sizes.push_back(NumberOf(values.size));
        hasTextForX |= values.x.isText();
        hasX |= values.x.isNumber();
    }
    // If one X value is a text, all are replaced by 1, 2, 3.
    for (size_t point = 0; point < series.x.size(); ++point) {
        // The numbers are also used when there is no numeric X value at all.
        if (hasTextForX || !hasX) series.x[point] = static_cast<double>(point + 1);
        // A point without an X value has no place on the axis, so it loses its Y value too. With X
        // values of 2, an error and 5, the second point is missing.
        if (std::isnan(series.x[point])) series.y[point] = kMissing;
    }
    // A series without a single usable size gets bubbles of equal size. For other types the list
    // is empty and nothing happens.
    if (std::ranges::all_of(series.sizes, [](double size) { return std::isnan(size); })) {
        std::ranges::fill(series.sizes, 1);
    }
    // Comes last, since the error bars are computed from the final X and Y values.
    loadErrors(series);
}

// Only flat charts with axes show them, and shares of 100 percent have none.
void ChartValues::loadErrors(SeriesValues& series) const {
    const auto &across = series.model.xErrorBars, &up = series.model.yErrorBars;
    if (m_chart.is3D() || series.type == ChartType::radar || IsPieOrDoughnut(series.type)) return;
    const auto customOf = [&](ValueKind below, ValueKind above) {
        const xlsChartHost& host = *m_chart.getDataSource();
        return ErrorAmounts{host.getErrorAmounts(series.index, below),
                            host.getErrorAmounts(series.index, above)};
    };
    if (across && !series.x.empty())
        series.xErrors =
            ReachesOf(*across, series.x, customOf(ValueKind::errorsLeft, ValueKind::errorsRight));
    // Percent stacking rules out the vertical bars only.
    if (up && series.grouping != Grouping::percentStacked)
        series.yErrors = ReachesOf(*up, series.y, customOf(ValueKind::errorsDown, ValueKind::errorsUp));
}

void ChartValues::loadCategories() {
    const bool hasSecondary = m_chart.hasSecondaryCategories();
    for (int32_t group = 0; group <= int32_t{hasSecondary}; ++group) {
        int32_t count = 0;
        for (const SeriesValues* series : m_plotted) {
            if (series->categoryGroup == group) count = std::max(count, series->count());
        }
        // With two groups, each has as many categories as its longest series: 12 and 4 points give
        // 12 and 4 categories. A group without points falls back to the count of the chart, and
        // one whose series have no categories to those of the chart.
        loadCategories(group, hasSecondary ? firstWithCategories(group) : nullptr,
                       hasSecondary && count > 0 ? count : m_pointCount);
    }
    loadCategoryGroups();
}

// Loads the categories of one series, or of the whole chart if it is null.
void ChartValues::loadCategories(int32_t group, const SeriesValues* series, int32_t count) {
    constexpr int32_t kWholeChart = -1;
    const xlsChartHost& host = *m_chart.getDataSource();
    ChartCategories& categories = m_categories[group];
    for (int32_t point = 0; point < count; ++point) {
        categories.items.push_back(series ? host.fillPoint(series->index, point).x
                                          : host.getCategoryValue(point));
    }
    // A single given category is enough to prevent numbering; the empty ones then stay blank.
    categories.areNumbered = std::ranges::all_of(categories.items, &xlsOperand::isEmpty);
    for (int32_t point = 0; categories.areNumbered && point < count; ++point)
        categories.items[point] = point + 1;
    categories.sourceFormat =
        host.getSourceFormat(series ? series->index : kWholeChart, ValueKind::categories);
    const AxisId axis = group ? AxisId::secondaryCategory : AxisId::category;
    categories.format = formatOf(m_chart.data.getAxis(axis)->numFmt, categories.sourceFormat);
}

RefString ChartValues::textOf(const xlsChartText& look, const RefString& own) const {
    return look.cell ? m_chart.getDataSource()->getCellText(look.cell, own) : own;
}

RefString ChartValues::labelText(const SeriesValues& series, int32_t point) const {
    return m_chart.getDataSource()->getLabelText(series.index, point);
}

RefString ChartValues::titleText(const xlsChartAxis& axis) const {
    return axis.title ? textOf(*axis.title, axis.title->text) : RefString();
}

RefString ChartValues::titleText() const {
    const RefString text = textOf(m_chart.title, m_chart.title.text);
    // The name of the series replaces the title only while that still has its default text and was
    // not deleted. A default series name would say no more than the title, so it is not used.
    if (!m_chart.isNamedBySeries(m_plotted.size()) || m_chart.autoTitleDeleted ||
        !m_chart.title.isDefaultText())
        return text;
    const SeriesValues& only = *m_plotted.front();
    return only.name == getDefaultName(only.index) ? text : only.name;
}

// The first in plot order that has at least one category that is not empty. Null if the group has
// no such series.
const SeriesValues* ChartValues::firstWithCategories(int32_t group) const {
    const xlsChartHost& host = *m_chart.getDataSource();
    const auto hasCategories = [&](const SeriesValues* series) {
        int32_t point = 0;
        while (point < series->count() && host.fillPoint(series->index, point).x.isEmpty()) ++point;
        return series->categoryGroup == group && point < series->count();
    };
    const auto found = std::ranges::find_if(m_plotted, hasCategories);
    return found == m_plotted.end() ? nullptr : *found;
}

// The end of a group also ends the groups of the levels within it.
void ChartValues::loadCategoryGroups() {
    const std::vector<std::vector<RefString>> levels = m_chart.getDataSource()->getOuterCategories();
    // Kept from level to level, working from the outermost inwards. If the outer names are at
    // points 0 and 3 and the inner ones at 0 and 2, the inner level has groups at 0, 2 and 3, the
    // last without a name.
    std::vector<bool> begins(pointCount());
    for (const std::vector<RefString>& names : levels | std::views::reverse) {
        std::vector<CategoryGroup> groups;
        for (int32_t point = 0; point < m_categories[0].count(); ++point) {
            const RefString name = point < std::ssize(names) ? names[point] : RefString();
            // Point 0 always starts a group, named or not, so that there is one to count in below.
            if (point == 0 || !name.isEmpty()) begins[point] = true;
            if (begins[point]) groups.push_back({point, 0, name});
            ++groups.back().count;
        }
        // Inserting at the front restores the order from the inner levels to the outer ones, on
        // which categoryText() relies.
        m_categories[0].groups.insert(m_categories[0].groups.begin(), std::move(groups));
    }
}

void ChartValues::nameTrendline(SeriesValues& trend) const {
    constexpr const char* kPrefixes[] = {"Poly.(", "Expon.(",        "Log.(",
                                         "Power(", " per.Mov.Avg.(", "Linear ("};

    const xlsChartTrendline& line = *trend.model.trendline;
    // Never null: the constructor loads a trendline only if its parent passes the same tests and
    // is loaded too.
    const SeriesValues& parent = *find(line.parent);
    trend.axisGroup = parent.axisGroup;
    trend.categoryGroup = parent.categoryGroup;
    trend.isCrosswise = parent.isCrosswise;
    if (!IsBrokenName(trend.name)) return;
    const TrendType type =
        line.type == TrendType::polynomial && line.order <= 1 ? TrendType::linear : line.type;
    // The period comes before the prefix: a moving average of order 3 over "Sales" is called "3
    // per.Mov.Avg.(Sales)".
    trend.name = type == TrendType::movingAverage ? RefString::number(line.order) : RefString();
    if (static_cast<size_t>(type) < std::size(kPrefixes)) trend.name += kPrefixes[static_cast<size_t>(type)];
    trend.name += parent.name + ")";
}

// Columns stack their negative values below the axis; lines and areas add them up.
void ChartValues::stackUp(const std::vector<SeriesValues*>& members) const {
    const bool splitSigns = IsColumnOrBar(members.front()->type);
    const bool inPercent = members.front()->grouping == Grouping::percentStacked;
    // Every member gets an entry for each point of the chart, even where its own list is shorter.
    // A missing value has no height and leaves the pile as it is.
    for (SeriesValues* series : members) series->stack.resize(pointCount());
    for (int32_t point = 0; point < pointCount(); ++point) {
        const auto valueOf = [&](const SeriesValues* series) {
            return series->has(point) ? series->y[point] : 0;
        };
        double total = 0, above = 0, below = 0;
        // Shares are of the sum of magnitudes: 3 and -1 become 75 and -25 percent. A total of 0
        // would mean a division by zero, so the values are then left alone.
        for (const SeriesValues* series : members) total += std::abs(valueOf(series));
        for (SeriesValues* series : members) {
            const double value = inPercent && total > 0 ? valueOf(series) / total * 100 : valueOf(series);
            // As columns, 3, -2 and 4 reach from 0 to 3, 0 to -2 and 3 to 7. As lines they use one
            // pile: 0 to 3, 3 to 1 and 1 to 5.
            double& pile = splitSigns && value < 0 ? below : above;
            series->stack[point] = {pile, pile + value};
            pile += value;
        }
    }
}

// Searches by the index of the series, which differs from its place in the list when the plot
// order does. Null for a series that was not loaded.
const SeriesValues* ChartValues::find(int32_t index) const {
    const auto found = std::ranges::find(m_series, index, &SeriesValues::index);
    return found == m_series.end() ? nullptr : &*found;
}

std::u16string ChartValues::innermostCategoryText(int32_t point, int32_t categoryGroup) const {
    const ChartCategories& categories = m_categories[categoryGroup];
    return point < categories.count() ? format(categories.items[point], categories.format) : std::u16string();
}

std::u16string ChartValues::categoryText(int32_t point, int32_t categoryGroup) const {
    std::u16string text = innermostCategoryText(point, categoryGroup);
    for (const std::vector<CategoryGroup>& groups : m_categories[categoryGroup].groups) {
        // The group that contains the point is the last one that starts at or before it: with
        // groups at 0, 3 and 6, point 4 is in the second. There always is one, since the first
        // starts at 0.
        const RefString& name =
            std::prev(std::ranges::upper_bound(groups, point, {}, &CategoryGroup::first))->name;
        // Each outer name goes in front, so the outermost level is read first.
        if (!name.isEmpty()) text = std::u16string(name.view()) + u' ' + text;
    }
    return text;
}

const xlsNumberFormat* ChartValues::formatOf(const LabelNumberFormat& own,
                                             const xlsNumberFormat* source) const {
    // A linked label whose cells have no format of their own falls through to its stored index.
    // Null stands for General.
    if (own.linked && source) return source;
    return own.index > 0 ? &workbook().getNumFormat(own.index) : nullptr;
}

FormattedValue ChartValues::formatValue(const xlsOperand& value, const xlsNumberFormat* format) const {
    if (value.isText() || value.isEmpty()) return {std::u16string(value.getText().view())};
    sheet::xlsFormattedText shown;
    // General also steps in when the format is faulty or cannot show the value, so a number is
    // never left without a text.
    if (!format || format->isBadCode() || !format->formatValue(value, shown, workbook().dateSystem)) {
        xlsNumberFormat::builtIn(0).formatValue(value, shown);
    }
    // Formats for cells may add blanks for alignment, which would shift a centred label.
    sheet::trimSpaces(shown.text);
    return {std::move(shown.text), shown.colour};
}

double ChartValues::displayUnitOf(const SeriesValues& series) const {
    // The group is 1 only if the secondary value axis exists, so the pointer is not null.
    const xlsChartAxis& axis =
        *m_chart.data.getAxis(series.axisGroup ? AxisId::secondaryValue : AxisId::value);
    // At least 1, so that a unit that is not set leaves the values unscaled.
    return m_chart.isNotPie() ? std::max(axis.valueScale.displayUnit, 1.0) : 1;
}

sheet::xlsWorkbook& ChartValues::workbook() const { return m_chart.getDataSource()->getFormatContext(); }

}  // namespace kx::chart
