/*
 * Works out what a chart shows where that takes several fields of the model, visits the references
 * it holds to the workbook, and keeps the series in step with the host. The questions build on
 * each other: typeOf() settles what a series is drawn as, groupings, label positions and bar
 * direction follow from that, and axis directions from bar direction. ChartType::stock stands for
 * a combination, where the series' own types count. The rebind functions mostly go through
 * forEachText() and forEachFrame(), so a new text or frame has to be added there. Changes to the
 * model itself do not raise the revision; xlsChart does that.
 */
#include "engine/sheet/chart/model/chart.h"

#include <algorithm>

#include "engine/sheet/chart/model/chart_host.h"

namespace kx::chart {

// ---- Resolved from several fields

namespace {

// Counts the series that pass the test. Removed series leave holes, for which findItem() returns
// null, and trendlines share the list with the series they belong to, so both are skipped.
template <typename Test>
int32_t CountValueSeries(const xlsChartData& data, Test test) {
    int32_t count = 0;
    for (int32_t index = 0; index < data.getSeriesCount(); ++index) {
        const xlsChartSeries* series = data.findItem(index);
        count += series && !series->trendline && test(*series);
    }
    return count;
}

int32_t CountValueSeries(const xlsChartData& data) {
    return CountValueSeries(data, [](const xlsChartSeries&) { return true; });
}

// Whether all series of a combination that are on this value axis are scatter or bubble series.
bool HasOnlyXValues(const xlsChartData& data, int32_t axisGroup) {
    const auto uses = [&](const xlsChartSeries& series) { return data.axisGroupOf(series) == axisGroup; };
    const int32_t count = CountValueSeries(data, [&](const xlsChartSeries& series) {
        return uses(series) && IsScatterOrBubble(series.chartType);
    });
    // An axis group without series gives false, not true, so an unused axis is not taken for one
    // of X values.
    return count > 0 && count == CountValueSeries(data, uses);
}

}  // namespace

// Outside a combination the chart's type wins, whatever type the series itself has stored.
ChartType xlsChartModel::typeOf(const xlsChartSeries& series) const {
    if (type != ChartType::stock) return type;
    const ChartType own = series.chartType;
    const bool combines = isCategoryChart(own) || IsScatterOrBubble(own) || own == ChartType::pie;
    // Radar keeps its look of connected points by becoming a line; what else cannot be combined
    // becomes a column.
    return combines ? own : own == ChartType::radar ? ChartType::line : ChartType::column;
}

Grouping xlsChartModel::groupingOf(const xlsChartSeries& series) const {
    if (series.trendline || !isCategoryChart(typeOf(series))) return Grouping::standard;
    if (type != ChartType::stock) return data.grouping;
    // A grouping stored with the series wins, even for lines and areas. Without one, a combination
    // whose data.grouping is stacked stacks its columns, while its lines stay at their own values.
    return series.grouping.value_or(IsColumnOrBar(typeOf(series)) ? data.grouping : Grouping::standard);
}

bool xlsChartModel::isLineSeries(const xlsChartSeries& series) const {
    if (is3D()) return false;
    if (series.trendline) return true;
    switch (typeOf(series)) {
        case ChartType::line:
            return true;
        case ChartType::scatter:
            // A scatter series that shows only its markers is no line, so both the mode and the
            // line's visibility count.
            return series.lineMode != LineMode::none && series.frame.line.isVisible();
        case ChartType::radar:
            return !data.isFilledRadar();
        default:
            return false;
    }
}

// Takes the label's own position, then that of the series, then the usual one for the type. The
// comparisons rely on the order in which LabelPosition declares its values, so reordering that
// enum changes the results.
LabelPosition xlsChartModel::getPosition(const xlsChartDataLabel& label, const xlsChartSeries& series) const {
    using enum LabelPosition;
    const ChartType drawnAs = typeOf(series);
    // A pie keeps its choice of position even in 3-D; other types lose it there, and radar has
    // none at all.
    const bool hasChoice = drawnAs == ChartType::pie || !(is3D() || drawnAs == ChartType::radar);
    const LabelPosition own = !hasChoice                    ? automatic
                              : label.position == automatic ? series.label.position
                                                            : label.position;
    if (IsColumnOrBar(drawnAs)) {
        const LabelPosition usual = groupingOf(series) == Grouping::standard ? outsideEnd : centre;
        // outsideEnd is left out of the range on purpose: unstacked columns get it anyway as the
        // usual position, and stacked ones, where the next part would be in the way, get centre.
        return own > outsideEnd && own <= insideBase ? own : usual;
    }
    if (drawnAs == ChartType::pie) return own >= outsideEnd && own <= centre ? own : bestFit;
    if (drawnAs == ChartType::doughnut || drawnAs == ChartType::area) return centre;
    if (own >= above && own <= right) return own;
    // For points and lines, the positions meant for columns and pies collapse to centre, and
    // everything else becomes right.
    return own >= outsideEnd && own <= centre ? centre : right;
}

bool xlsChartModel::isScatterOrBubble() const {
    if (type != ChartType::stock) return IsScatterOrBubble(type);
    const int32_t count = CountValueSeries(
        data, [](const xlsChartSeries& series) { return IsScatterOrBubble(series.chartType); });
    return count > 0 && count == CountValueSeries(data);
}

bool xlsChartModel::isNotHorizontalBar() const {
    if (type != ChartType::stock) return type != ChartType::bar;
    const auto has = [this](ChartType wanted) {
        return CountValueSeries(data,
                                [&](const xlsChartSeries& series) { return typeOf(series) == wanted; }) > 0;
    };
    // Tests the types as drawn, so a series that typeOf() turns into a column also keeps the chart
    // upright. Bars with lines give false; bars with one column, or no series at all, give true.
    return !has(ChartType::bar) || has(ChartType::column);
}

bool xlsChartModel::hasSecondaryCategories() const {
    return data.secondaryValueAxis && data.secondaryCategoryAxis && !data.secondaryCategoryAxis->deleted &&
           isNotPie() && type != ChartType::radar && !is3D();
}

// Removes the second category axis when it would be drawn on the same side as the first, with
// labels in the same place, and has neither dates nor a title of its own. An axis of X values
// stays, since it has its own scale.
void xlsChartModel::dropRepeatedCategoryAxis() {
    const xlsChartAxis& first = data.categoryAxis;
    const std::optional<xlsChartAxis>& second = data.secondaryCategoryAxis;
    if (!second || !data.secondaryValueAxis || isValueAxis(AxisId::secondaryCategory)) return;
    const auto isAtEnd = [](const xlsChartAxis& values) {
        // The value axis stores where the category axis crosses it. Reversing swaps its ends: with
        // both crossAtMax and reverse set, the category axis lies on the same side as with
        // neither.
        return values.scale.crossAtMax != values.scale.reverse;
    };
    const bool hasDates = second->categoryScale.isDateAxis || second->categoryScale.autoDateAxis;
    // If the first axis is deleted, the second is the one that can show the categories, so it is
    // kept.
    const bool liesOnFirst = !first.deleted && second->labelPosition == first.labelPosition &&
                             isAtEnd(*data.secondaryValueAxis) == isAtEnd(data.valueAxis);
    if (liesOnFirst && !hasDates && !second->title) data.secondaryCategoryAxis.reset();
}

bool xlsChartModel::hasCrosswiseSecondary() const {
    return type == ChartType::stock && !isNotHorizontalBar() && HasOnlyXValues(data, 1);
}

bool xlsChartModel::isValueAxis(AxisId id) const {
    if (!IsCategoryAxis(id)) return id != AxisId::series;
    if (type != ChartType::stock || !hasSecondaryCategories()) return isScatterOrBubble();
    // With two category axes, each is judged by the series of its own group: the comparison gives
    // 1 for the secondary axis and 0 for the first. One may thus have X values while the other has
    // categories.
    return HasOnlyXValues(data, id == AxisId::secondaryCategory);
}

bool xlsChartModel::isVertical(AxisId id) const {
    const bool isSecondary = id == AxisId::secondaryCategory || id == AxisId::secondaryValue;
    const bool areCategoriesLevel = isNotHorizontalBar() || (isSecondary && hasCrosswiseSecondary());
    // Category and value axes are at right angles, hence the comparison. Among horizontal bars
    // areCategoriesLevel is false, so the category axis is vertical and the value axis level; for
    // a crosswise secondary pair it is true, and both turn round.
    return id != AxisId::series && IsCategoryAxis(id) != areCategoriesLevel;
}

bool xlsChartModel::is3D() const {
    const bool canBe = (isCategoryChart(type) && type != ChartType::steppedArea) ||
                       (type == ChartType::pie && data.ofPie.kind == OfPieKind::none);
    // A stored is3D flag is ignored for types without a 3-D form, such as stepped areas or a pie
    // with a second plot, so it may survive a change of type.
    return type == ChartType::surface || (data.is3D && canBe);
}

bool xlsChartModel::hasSeriesInDepth() const {
    if (!is3D() || !isNotPie()) return false;
    // Lines and surfaces are in depth whatever their grouping. Others share one depth if they are
    // stacked, and columns and bars also if they are clustered.
    return type == ChartType::line || type == ChartType::surface ||
           (!data.isStacked() && !(IsColumnOrBar(type) && data.clustered));
}

bool xlsChartModel::variesColorsByPoint() const {
    if (type == ChartType::surface) return true;
    if (!data.varyColors) return false;
    const bool isOneShape = type == ChartType::area || type == ChartType::steppedArea ||
                            (type == ChartType::radar && data.isFilledRadar());
    // Pies vary by point with any number of series. Other types do so with a single series, where
    // trendlines do not count, and not if it is drawn as one shape, which has no separate points
    // to colour.
    return IsPieOrDoughnut(type) || (!isOneShape && CountValueSeries(data) == 1);
}

// ---- References to the workbook

namespace {

template <typename Visit>
void ForEachDataLabel(xlsChartData& data, Visit visit) {
    data.forEachSeries([&](xlsChartSeries& series) {
        visit(series.label);
        for (auto& [index, point] : series.points) {
            if (point.label) visit(*point.label);
        }
    });
}

}  // namespace

// Fonts, text colours, frames and inheritance are all updated through this function. The chart
// area is visited too, so a caller that treats it differently has to compare addresses.
void xlsChartModel::forEachText(const std::function<void(xlsChartText&)>& visit) {
    visit(chartArea);
    visit(title);
    visit(legend);
    if (data.dataTable) visit(*data.dataTable);
    data.forEachAxis([&](xlsChartAxis& axis) {
        visit(axis.tickLabels);
        if (axis.title) visit(*axis.title);
        if (axis.valueScale.displayUnitsLabel) visit(*axis.valueScale.displayUnitsLabel);
    });
    // The reference wrapper avoids a copy of the std::function, as ForEachDataLabel takes its
    // visitor by value.
    ForEachDataLabel(data, std::cref(visit));
    data.forEachSeries([&](xlsChartSeries& series) {
        for (xlsChartLegendEntry& entry : series.legendEntries) {
            if (entry.format) visit(*entry.format);
        }
    });
}

// Elements without a cell are skipped. Cell and text are passed by reference, so the visitor can
// replace either.
void xlsChartModel::forEachCellText(const std::function<void(sheet::FormulaPtr&, RefString&)>& visit) {
    const auto visitLinked = [&](auto& element) {
        if (element.cell) visit(element.cell, element.text);
    };
    visitLinked(title);
    data.forEachAxis([&](xlsChartAxis& axis) {
        if (axis.title) visitLinked(*axis.title);
        if (axis.valueScale.displayUnitsLabel) visitLinked(*axis.valueScale.displayUnitsLabel);
    });
    ForEachDataLabel(data, visitLinked);
}

// Starts with the frames of all texts, so that these need not be listed again. Walls and floor are
// visited only where they are set.
void xlsChartModel::forEachFrame(const std::function<void(xlsChartFrameFormat&)>& visit) {
    forEachText([&](xlsChartText& text) { visit(text.frame); });
    for (xlsChartFrameFormat* frame : {&data.plotArea, &data.upBars, &data.downBars}) visit(*frame);
    for (auto* face : {&data.backWall, &data.sideWall, &data.floor}) {
        if (*face) visit(**face);
    }
    data.forEachSeries([&](xlsChartSeries& series) {
        visit(series.frame);
        for (auto& [index, point] : series.points) visit(point.frame);
    });
}

void xlsChartModel::rebindFonts(const std::function<int32_t(int32_t)>& newIndexOf) {
    forEachText([&](xlsChartText& text) {
        // A text without a font of its own is left without one, so it goes on inheriting from the
        // chart area.
        if (text.fontIndex) text.fontIndex = newIndexOf(*text.fontIndex);
    });
}

void xlsChartModel::remapNumberFormats(const std::function<int32_t(int32_t)>& newIndexOf) {
    // The index is not optional, so newIndexOf is also asked about formats that were never set and
    // needs an answer for the default index.
    const auto remap = [&](auto& labelled) { labelled.numFmt.index = newIndexOf(labelled.numFmt.index); };
    data.forEachAxis(remap);
    ForEachDataLabel(data, remap);
}

// Each colour must be visited once. If newColorOf turns A into B and B into C, a second visit
// would turn A into C. Colours within frames belong to forEachFrame(); the loops after it cover
// lines, error bars and markers, which are not part of a frame.
void xlsChartModel::rebindColors(const std::function<ColorValue(ColorValue)>& newColorOf) {
    const auto rebind = [&](ColorValue& color) { color = newColorOf(color); };
    const auto rebindIfSet = [&](std::optional<ColorValue>& color) {
        if (color) rebind(*color);
    };
    const auto rebindMarker = [&](xlsChartMarker& marker) {
        rebindIfSet(marker.borderColor);
        rebindIfSet(marker.fillColor);
    };
    forEachText([&](xlsChartText& text) { rebindIfSet(text.color); });
    forEachFrame([&](xlsChartFrameFormat& frame) {
        for (ColorValue* color : {&frame.fill.foreColor, &frame.fill.backColor, &frame.line.color})
            rebind(*color);
        if (frame.shadow) rebind(frame.shadow->color);
    });
    for (auto* lines : {&data.dropLines, &data.highLowLines, &data.seriesLines, &data.leaderLines}) {
        rebind(lines->line.color);
    }
    data.forEachAxis([&](xlsChartAxis& axis) {
        for (xlsLineAttr* line : {&axis.line, &axis.majorGrid.line, &axis.minorGrid.line})
            rebind(line->color);
    });
    data.forEachSeries([&](xlsChartSeries& series) {
        rebindMarker(series.marker);
        for (auto* bars : {&series.xErrorBars, &series.yErrorBars}) {
            if (*bars) rebind((*bars)->line.color);
        }
        for (auto& [index, point] : series.points) {
            if (point.marker) rebindMarker(*point.marker);
        }
    });
}

void xlsChartModel::resetTextInheritance() {
    forEachText([&](xlsChartText& text) {
        // The chart area is what the other texts inherit from, so it keeps its font and colour.
        if (&text != &chartArea) text.resetInheritance();
    });
}

// ---- The chart with its host and listeners

xlsChartListener::~xlsChartListener() = default;

void xlsChart::copyFrom(const xlsChartModel& other) {
    // Assigns only the model part. The revision is not in it and counts on, so that a layout made
    // before the copy is recognised as outdated.
    xlsChartModel::operator=(other);
    invalidate();
}

bool xlsChart::validate() {
    if (!m_DataSource) return false;
    m_DataSource->refreshData();
    const int32_t wanted = m_DataSource->getSeriesCount(), before = data.getSeriesCount();
    const int32_t seriesBefore = CountValueSeries(data);
    // Removing leaves a hole, so the indexes of later trendlines stay valid. removeSeries() also
    // takes away the trendlines of a removed series.
    for (int32_t index = wanted; index < before; ++index) {
        const xlsChartSeries* series = data.findItem(index);
        if (series && !series->trendline) data.removeSeries(index);
    }
    // Only holes at the end are cut off. With 2 series in the host and a list of three series and
    // a trendline of the first, index 2 becomes a hole and the count stays 4, because the
    // trendline is at 3.
    int32_t count = before;
    while (count > wanted && !data.findItem(count - 1)) --count;
    data.setSeriesCount(std::max(count, wanted));
    // The length alone does not show every change: in a case like that it stays 4 while the value
    // series go from 3 to 2.
    if (data.getSeriesCount() != before || CountValueSeries(data) != seriesBefore) invalidate();

    const int32_t points = getMaxPointCount();
    return wanted >= 1 && wanted <= kMaxSeries && points >= 1 && points <= kMaxPoints;
}

int32_t xlsChart::getMaxPointCount() const {
    int32_t most = 0;
    const int32_t count = m_DataSource ? m_DataSource->getSeriesCount() : 0;
    for (int32_t series = 0; series < count; ++series)
        most = std::max(most, m_DataSource->getPointCount(series));
    return most;
}

void xlsChart::notifyListeners() {
    // Comes before the calls, so that listeners already see the new revision.
    invalidate();
    // By index from the last one: a listener may remove itself meanwhile.
    for (size_t i = m_Listeners.size(); i-- > 0;) {
        // A listener may remove others as well, which can leave the list shorter than i.
        if (i < m_Listeners.size()) m_Listeners[i]->onChartChanged();
    }
}

}  // namespace kx::chart
