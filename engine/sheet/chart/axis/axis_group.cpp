/*
 * Builds the scales of a chart's axes from its values, turns points of series into positions and
 * pixels, and fits the plot area to the labels around it. The ranges from valueRange() go into the
 * constructor, which gives each axis its scale; layout() then settles m_inner and places the axes,
 * and the drawing methods come last, as they use both. toDevice() reads m_inner at the time of the
 * call, so whoever changes the area has to lay the axes out again. The axis views own their
 * scales, and m_valueScales merely points to them.
 */
#include "engine/sheet/chart/axis/axis_group.h"

#include <numeric>

#include "engine/sheet/chart/axis/category_scale.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::chart {

// ---- Scales

namespace {

// Series whose secondary axis is deleted use the primary one.
bool UsesSecondaryScale(const ViewContext& context) {
    const auto& axis = context.data.secondaryValueAxis;
    // 3-D and radar charts have one value scale even if a series asks for the second, and a second
    // axis without a plotted series of its group gets no scale either.
    return axis && !axis->deleted && !context.chart.is3D() && context.chart.type != ChartType::radar &&
           std::ranges::any_of(context.values.plotted(),
                               [](const SeriesValues* series) { return series->axisGroup; });
}

// So that the outermost bubbles are within the plot.
DataRange WithRoomForBubbles(const ViewContext& context, DataRange range, const xlsChartAxis& axis) {
    constexpr double kShare = 0.1;
    if (!context.chart.isBubble() || range.isEmpty() || axis.valueScale.logarithmic) return range;
    // The room is a tenth of the span, or of the value itself where all are equal: 10 to 30
    // becomes 8 to 32, and a lone 50 becomes 45 to 55. A logarithmic range was returned unchanged
    // above, since the subtraction could take it to 0 or below.
    const double room = (range.max > range.min ? range.max - range.min : std::abs(range.max)) * kShare;
    range.add(range.min - room);
    range.add(range.max + room);
    return range;
}

// The line reaches beyond the X values of the series it belongs to, not beyond its own. With X
// from 1 to 5, a backcast of 1 and a forecast of 2, the range has to cover 0 to 7.
void AddForecast(DataRange& range, const ViewContext& context, const xlsChartTrendline& line) {
    if (line.forecast() == 0 && line.backcast() == 0) return;
    for (const double x : context.values.find(line.parent)->x) {
        range.add(x - line.backcast());
        range.add(x + line.forecast());
    }
}

DataRange xValueRange(const ViewContext& context, int32_t categoryGroup) {
    DataRange range;
    for (const SeriesValues* series : context.values.plotted()) {
        if (series->categoryGroup != categoryGroup || series->x.empty()) continue;
        for (int32_t point = 0; point < series->count(); ++point) {
            // An X value whose point is missing must not stretch the axis.
            if (!series->has(point)) continue;
            range.add(series->x[point]);
            if (series->xErrors.empty()) continue;
            range.add(series->x[point] - series->xErrors[point].below);
            range.add(series->x[point] + series->xErrors[point].above);
        }
    }
    // Trendlines are looked up among all series, and their forecasts are added after the points.
    for (const SeriesValues& series : context.values.series()) {
        if (series.isTrendline() && series.categoryGroup == categoryGroup)
            AddForecast(range, context, *series.model.trendline);
    }
    return range;
}

// Whether a category takes up a width of its own instead of a mere position. Columns, bars,
// stepped areas and a data table need that width, so they override the axis setting. A surface is
// ruled out first and has none even if the setting asks for it.
bool HasBands(const ViewContext& context, const xlsChartAxis& axis, int32_t categoryGroup) {
    if (context.chart.type == ChartType::surface) return false;
    return axis.categoryScale.between || DataTableView::isShown(context) ||
           std::ranges::any_of(context.values.plotted(), [&](const SeriesValues* series) {
               return series->categoryGroup == categoryGroup &&
                      (IsColumnOrBar(series->type) || series->type == ChartType::steppedArea);
           });
}

// A pie in a combination lies within the axes, but has nothing on them.
bool HasAxes(const SeriesValues& series) { return series.type != ChartType::pie; }

// Supplies the grouping and number format for a value axis. Without a match it falls back on the
// first plotted series, so there has to be at least one. For a category axis the result has no
// effect, as MakeValueScale() then takes its format from the categories.
const SeriesValues& FirstSeriesOf(const ViewContext& context, AxisId id) {
    const auto& all = context.values.plotted();
    const auto found = std::ranges::find_if(all, [&](const SeriesValues* series) {
        return HasAxes(*series) && series->axisGroup == (id == AxisId::secondaryValue);
    });
    return found == all.end() ? *all.front() : **found;
}

std::unique_ptr<AxisScale> MakeCategoryScale(const ViewContext& context, AxisId id) {
    const ChartValues& values = context.values;
    const xlsChartAxis& axis = *context.data.getAxis(id);
    const int32_t group = id == AxisId::secondaryCategory;
    // The order of the choices matters: X values make a value scale before dates are considered,
    // and plain categories are what remains.
    if (context.chart.isValueAxis(id)) return MakeValueScale(context, id, xValueRange(context, group));
    const bool hasBands = HasBands(context, axis, group);
    // A surface and a data table keep evenly spaced categories even if these are dates.
    if (context.chart.type != ChartType::surface && !DataTableView::isShown(context) &&
        DateScale::appliesTo(axis, values.categories(group)))
        return std::make_unique<DateScale>(axis, values, values.categories(group), hasBands);
    // The scale keeps this function, which refers to the chart's values, so they have to outlive
    // the axis. The group and the setting are copied.
    const auto textOf = [&values, group, joins = axis.categoryScale.joinsLevels](int32_t point) {
        return joins ? values.categoryText(point, group) : values.innermostCategoryText(point, group);
    };
    return std::make_unique<CategoryScale>(axis, values.categories(group).count(), hasBands, textOf);
}

}  // namespace

bool HasSeriesRows(const xlsChart& chart) {
    // Stacked series stand on each other and clustered columns side by side, so they share one
    // row. A surface has rows whether or not the chart is 3-D.
    const bool sharesRow = chart.data.isStacked() || (IsColumnOrBar(chart.type) && chart.data.clustered);
    return chart.type == ChartType::surface || (chart.is3D() && !sharesRow);
}

ValueRanges valueRange(const ViewContext& context) {
    ValueRanges ranges;
    for (const SeriesValues* series : context.values.plotted()) {
        if (!HasAxes(*series)) continue;
        DataRange& range = ranges[series->axisGroup];
        // Both ends of a stacked piece count, since its own value says nothing of where it lies:
        // 30 on top of 50 needs 50 and 80 on the axis.
        if (series->isStacked()) {
            for (const auto& [base, top] : series->stack) {
                range.add(base);
                range.add(top);
            }
        } else {
            for (double value : series->y) range.add(value);
        }
        // These X values are on the axis of the bars.
        if (series->isCrosswise && series->categoryGroup == 0) {
            for (double x : series->x) ranges[0].add(x);
        }
        // Error bars can reach beyond the values, so their ends widen the range too.
        for (int32_t point = 0; point < std::ssize(series->yErrors); ++point) {
            if (series->has(point)) {
                range.add(series->lowest(point));
                range.add(series->highest(point));
            }
        }
    }
    return ranges;
}

std::unique_ptr<ValueScale> MakeValueScale(const ViewContext& context, AxisId id, const DataRange& range) {
    using Fit = ValueScale::Fit;
    const ChartValues& values = context.values;
    const xlsChartAxis& axis = *context.data.getAxis(id);
    const SeriesValues& first = FirstSeriesOf(context, id);
    const bool isX = IsCategoryAxis(id);
    const xlsNumberFormat* format = isX ? values.categories(id == AxisId::secondaryCategory).format
                                        : values.formatOf(axis.numFmt, first.sourceFormat);

    // Values on this axis are percentages such as 45. The axis's own percent format expects a
    // fraction, so it is given 45 / 100 = 0.45. A format linked to the cells, or one that is not a
    // percentage, is passed over, and the plain number gets a percent sign.
    if (!isX && first.grouping == Grouping::percentStacked) {
        const bool isOwnPercent =
            format && !axis.numFmt.linked && format->getCategory() == sheet::FormatCategory::percent;
        return std::make_unique<ValueScale>(
            axis, range, Fit::percent, [&values, format, isOwnPercent](double value) {
                return isOwnPercent ? values.formatValue(value / 100, format)
                                    : FormattedValue{values.format(value, nullptr) + u"%"};
            });
    }
    const bool isTight = context.chart.is3D() || context.chart.type == ChartType::radar;
    return std::make_unique<ValueScale>(
        axis, WithRoomForBubbles(context, range, axis),
        isX       ? Fit::xValues
        : isTight ? Fit::tight
                  : Fit::values,
        [&values, format](double value) { return values.formatValue(value, format); });
}

xlsChartAxisGroupView::xlsChartAxisGroupView(const ViewContext& context, ValueRanges ranges)
    : m_context(context), m_categoriesAreLevel(context.chart.isNotHorizontalBar()) {
    const ChartValues& values = context.values;
    m_CategoryAxisView.emplace(context, AxisId::category, MakeCategoryScale(context, AxisId::category));
    if (context.chart.hasSecondaryCategories()) {
        m_SecondaryCategoryAxisView.emplace(context, AxisId::secondaryCategory,
                                            MakeCategoryScale(context, AxisId::secondaryCategory));
    }
    if (DataTableView::isShown(context)) m_table.emplace(context);

    const bool hasSecondary = UsesSecondaryScale(context);
    // Without a second scale all series are measured on the first one, so it has to cover both
    // ranges. The same goes for a first range that is empty, which would leave the main axis
    // without bounds. The least positive value is handed over as well, because it cannot be
    // recovered from the minimum and maximum when the minimum is negative.
    if (!hasSecondary || ranges[0].isEmpty()) {
        for (double value : {ranges[1].min, ranges[1].leastPositive, ranges[1].max}) ranges[0].add(value);
    }
    auto scale = MakeValueScale(context, AxisId::value, ranges[0]);
    // Both groups start out with the main scale, so valueScale(1) is valid without a second axis,
    // and basePosition() can tell by the pointer whether there is one. The pointer is taken before
    // the move, which passes on the ownership but leaves the scale where it is.
    m_valueScales.fill(scale.get());
    m_ValueAxisView.emplace(context, AxisId::value, std::move(scale));
    if (hasSecondary) {
        scale = MakeValueScale(context, AxisId::secondaryValue, ranges[1]);
        m_valueScales[1] = scale.get();
        m_SecondaryValueAxisView.emplace(context, AxisId::secondaryValue, std::move(scale));
    }
    // The axis counts one category per plotted series, in their order. On a surface the series are
    // positions without a width.
    if (HasSeriesRows(context.chart) && context.data.seriesAxis) {
        const auto nameOf = [&values](int32_t row) {
            return std::u16string(values.plotted()[row]->name.view());
        };
        m_SeriesAxisView.emplace(
            context, AxisId::series,
            std::make_unique<CategoryScale>(*context.data.seriesAxis, std::ssize(values.plotted()),
                                            context.chart.type != ChartType::surface, nameOf));
    }
}

// ---- Positions

double xlsChartAxisGroupView::abscissaOf(const SeriesValues& series, int32_t point) const {
    // X values come first and are used as they are. Without dates, categories count from 1, so
    // point 0 gives 1. On an axis of dates, a point beyond the list or with a cell that is not a
    // number gives NaN.
    if (!series.x.empty()) return series.x[point];
    if (!categoryScale(series).hasDates()) return point + 1;
    const ChartCategories& dates = m_context.values.categories(series.categoryGroup);
    return point < dates.count() && dates.items[point].isNumber() ? dates.items[point].getValue() : NAN;
}

bool xlsChartAxisGroupView::canShow(const SeriesValues& series, int32_t point) const {
    if (!series.has(point)) return false;
    const double abscissa = abscissaOf(series, point);
    // NaN has to be ruled out here: it fails both comparisons in AxisScale::orient(), which would
    // make it a position 100 lengths before the axis instead of an error.
    return !std::isnan(abscissa) && categoryScale(series).canShow(abscissa) &&
           valueScale(series.axisGroup).canShow(series.plotted(point));
}

std::vector<int32_t> xlsChartAxisGroupView::orderOf(const SeriesValues& series, int32_t count) const {
    std::vector<int32_t> order(count);
    std::iota(order.begin(), order.end(), 0);
    // Without dates the points are joined in the order of their cells.
    if (!categoryScale(series).hasDates()) return order;
    // A point without a date stays behind the one before it.
    std::vector<double> dates;
    // This loop relies on `order` still being 0, 1, 2 and so on, as `dates` is indexed by point
    // afterwards. A missing date at the very start counts as 0.
    for (const int32_t point : order) {
        const double date = abscissaOf(series, point);
        dates.push_back(!std::isnan(date) ? date : dates.empty() ? 0 : dates.back());
    }
    // Equal dates have to keep their order, or a point without a date could move ahead of the one
    // it follows. Dates of 5, none and 3 become 5, 5 and 3, which gives the order 2, 0, 1.
    std::ranges::stable_sort(order, {}, [&](int32_t point) { return dates[point]; });
    return order;
}

double xlsChartAxisGroupView::valuePosition(const SeriesValues& series, int32_t point) const {
    return valueScale(series.axisGroup).position(series.plotted(point));
}

double xlsChartAxisGroupView::basePosition(const SeriesValues& series, int32_t point) const {
    const ValueScale& scale = valueScale(series.axisGroup);
    if (series.isStacked()) return scale.position(series.stack[point].base);
    // The secondary axis crosses a category axis of its own, which is often not drawn. If that crossed at its
    // maximum, its columns would grow from the top down, so they start at 0.
    if (&scale != m_valueScales[0]) return std::clamp(scale.position(0), 0.0, 1.0);
    // On the main axis columns grow from the line of the category axis, wherever that crosses.
    return scale.getCrossingPosition();
}

Point xlsChartAxisGroupView::toDevice(double category, double value) const {
    // Pixels count downwards and positions upwards, hence the subtraction from the bottom. In an
    // area 200 wide and 100 high at (10, 10), category 0.25 and value 0.5 give (60, 60); with
    // horizontal bars the two change places, which gives (110, 85).
    const auto [across, up] = m_categoriesAreLevel ? std::pair(category, value) : std::pair(value, category);
    return {m_inner.x + across * m_inner.width, m_inner.bottom() - up * m_inner.height};
}

// ---- Layout

namespace {

// The side of an axis that faces this end of the other.
Side SideAt(double end, bool isHorizontal) {
    return isHorizontal ? (end < 0.5 ? Side::bottom : Side::top) : (end < 0.5 ? Side::left : Side::right);
}

// `trackAt` returns the line of the axis for a position along the `other` one.
AxisPlace PlaceAcross(const xlsChartAxisView& axis, const AxisScale& other, bool isHorizontal,
                      const std::function<Track(double)>& trackAt) {
    // start() is 1 on a reversed axis, so `low` is the end with the lowest values and not
    // necessarily the left or lower one.
    const double low = other.start(), high = 1 - low;
    const Side outside = SideAt(other.crossesAtEnd() ? high : low, isHorizontal);
    const Track line = trackAt(other.getCrossingPosition());
    // The setting moves the labels alone; the line stays at the crossing. If values run from -50
    // to 50 and cross at 0, the category line is at 0.5, and `low` puts its labels at the edge of
    // the area, clear of the negative columns.
    switch (axis.model().labelPosition) {
        case TickLabelPosition::low:
            return {line, outside, trackAt(low), SideAt(low, isHorizontal)};
        case TickLabelPosition::high:
            return {line, outside, trackAt(high), SideAt(high, isHorizontal)};
        default:
            return {line, outside, line, outside};
    }
}

// On the other side than the one that crosses there: for an axis whose own partner is not shown.
AxisPlace PlaceOpposite(const AxisScale& other, bool isHorizontal,
                        const std::function<Track(double)>& trackAt) {
    // An ordinary main axis is at position 0, so its counterpart goes to 1, the right or upper
    // edge. If the main one crosses at the end, the counterpart takes the start.
    const double end = other.crossesAtEnd() ? other.start() : 1 - other.start();
    return {trackAt(end), SideAt(end, isHorizontal), trackAt(end), SideAt(end, isHorizontal)};
}

}  // namespace

void xlsChartAxisGroupView::placeAxisLines(const SheetRect& inner) {
    const bool level = m_categoriesAreLevel;
    // Both scales are fitted before either axis is laid out, because the place of each depends on
    // where the other's scale has its crossing.
    m_CategoryAxisView->fitScale(level ? inner.width : inner.height, level);
    m_ValueAxisView->fitScale(level ? inner.height : inner.width, !level);
    // The track fixes the value and leaves the category free. It goes through toDevice() and so
    // follows m_inner, which has to equal `inner` by now, as layout() sees to.
    const auto categoriesAt = [this](double value) -> Track {
        return [this, value](double category) { return toDevice(category, value); };
    };
    const auto valuesAt = [this](double category) -> Track {
        return [this, category](double value) { return toDevice(category, value); };
    };
    const AxisScale& categories = m_CategoryAxisView->scale();
    m_CategoryAxisView->layout(
        PlaceAcross(*m_CategoryAxisView, m_ValueAxisView->scale(), level, categoriesAt));
    m_ValueAxisView->layout(PlaceAcross(*m_ValueAxisView, categories, !level, valuesAt));
    if (m_table) m_table->layout(inner);
    placeSecondaryAxes(inner);
}

void xlsChartAxisGroupView::placeSecondaryAxes(const SheetRect& inner) {
    const bool isCrosswise = m_context.chart.hasCrosswiseSecondary();
    // Crosswise series run across the main direction: beside horizontal bars, their categories are
    // level.
    const bool level = m_categoriesAreLevel || isCrosswise;
    const auto categoriesAt = [=, this](double value) -> Track {
        return [=, this](double category) {
            // The arguments are swapped so that the exchange within toDevice() for horizontal bars
            // is undone.
            return isCrosswise ? toDevice(value, category) : toDevice(category, value);
        };
    };
    // Built from the other track, so that the crosswise swap is decided in one place.
    const auto valuesAt = [=](double category) -> Track {
        return [=](double value) { return categoriesAt(value)(category); };
    };
    // Fitted ahead of the category axis, whose layout reads the crossing of this scale.
    if (m_SecondaryValueAxisView)
        m_SecondaryValueAxisView->fitScale(level ? inner.height : inner.width, !level);
    if (m_SecondaryCategoryAxisView) {
        m_SecondaryCategoryAxisView->fitScale(level ? inner.width : inner.height, level);
        // Without a second value axis, m_valueScales[1] is the main scale, so the categories go to
        // the side opposite the main category axis.
        m_SecondaryCategoryAxisView->layout(
            m_SecondaryValueAxisView
                ? PlaceAcross(*m_SecondaryCategoryAxisView, *m_valueScales[1], level, categoriesAt)
                : PlaceOpposite(*m_valueScales[1], level, categoriesAt));
    }
    if (m_SecondaryValueAxisView) {
        // Without second categories, the axis goes opposite the main axis that runs parallel to
        // it. To find that end it needs the scale of the main axis at right angles to it, which is
        // the value axis when the series are crosswise.
        m_SecondaryValueAxisView->layout(
            m_SecondaryCategoryAxisView
                ? PlaceAcross(*m_SecondaryValueAxisView, m_SecondaryCategoryAxisView->scale(), !level,
                              valuesAt)
                : PlaceOpposite((isCrosswise ? *m_ValueAxisView : *m_CategoryAxisView).scale(), !level,
                                valuesAt));
    }
}

std::vector<const xlsChartAxisView*> xlsChartAxisGroupView::views() const {
    // Axes that the chart does not have are left out. The order here is also the order of drawing.
    std::vector<const xlsChartAxisView*> all;
    for (const auto* view : {&m_CategoryAxisView, &m_ValueAxisView, &m_SecondaryCategoryAxisView,
                             &m_SecondaryValueAxisView, &m_SeriesAxisView}) {
        if (*view) all.push_back(&**view);
    }
    return all;
}

SheetRect xlsChartAxisGroupView::labelledBounds() const {
    SheetRect bounds = m_inner;
    for (const xlsChartAxisView* view : views()) view->unionBounds(bounds);
    if (m_table) bounds.unionWith(m_table->bounds());
    return bounds;
}

// Labels take room from the area, and a smaller area changes scales and labels. So the area is only ever
// reduced, by as much as the labels still exceed the room, which ends after a few rounds.
void xlsChartAxisGroupView::layout(const PlotPlace& place,
                                   const std::function<void(const SheetRect&)>& placeAxes) {
    constexpr int32_t kMostRounds = 5;
    constexpr int32_t kLeastShare = 4;  // the area keeps a quarter of the room

    // m_inner is set before the call because the tracks read it.
    placeAxes(m_inner = place.rect);
    // The given rectangle is the area itself, so labels may reach beyond it.
    if (place.isInner) return;
    SheetRect room = place.rect;
    for (const xlsChartAxisView* view : views()) {
        // Titles are taken off the room first, one axis after another, so the rounds below have
        // just the remainder to fit into.
        if (place.isAutomatic) view->cutTitles(room);
    }
    const Size least{room.width / kLeastShare, room.height / kLeastShare};
    for (int32_t round = 0; round < kMostRounds; ++round) {
        const SheetRect bounds = labelledBounds(), before = m_inner;
        const auto cut = [&](Side side, int32_t excess) {
            // Worked out anew for each side, as the cut before may have used up some of it. With a
            // room 400 wide the area keeps 100: if it is 130 wide and labels exceed the left by
            // 50, it loses 30, and the right side can then take nothing more.
            const int32_t spare =
                IsLeftOrRight(side) ? m_inner.width - least.width : m_inner.height - least.height;
            CutSide(m_inner, side, std::min(excess, spare));
        };
        cut(Side::left, room.x - bounds.x);
        cut(Side::right, bounds.right() - room.right());
        cut(Side::bottom, bounds.bottom() - room.bottom());
        cut(Side::top, room.y - bounds.y);
        // Nothing was cut, so the axes already match the area. Otherwise they are placed again,
        // even in the last round, since a smaller area can change scales and labels.
        if (m_inner == before) return;
        placeAxes(m_inner);
    }
}

void xlsChartAxisGroupView::layout(const PlotPlace& place) {
    layout(place, [this](const SheetRect& inner) { placeAxisLines(inner); });
}

// ---- Drawing

void xlsChartAxisGroupView::drawBackground() const {
    // The area comes first, so that the gridlines are drawn over its fill.
    m_context.scene.addRect({ItemKind::plot}, m_context.data.plotArea, m_inner);
    const auto atValue = [this](double value) { return Polygon{toDevice(0, value), toDevice(1, value)}; };
    const auto atCategory = [this](double category) {
        return Polygon{toDevice(category, 0), toDevice(category, 1)};
    };
    m_CategoryAxisView->drawGridlines(atCategory);
    m_ValueAxisView->drawGridlines(atValue);
    // Index 0 holds lines at a category and index 1 lines at a value. Crosswise categories run in
    // the direction of the main values, so each second axis then takes the other's kind of line.
    const std::function<Polygon(double)> across[] = {atCategory, atValue};
    const bool isCrosswise = m_context.chart.hasCrosswiseSecondary();
    if (m_SecondaryCategoryAxisView) m_SecondaryCategoryAxisView->drawGridlines(across[isCrosswise]);
    if (m_SecondaryValueAxisView) m_SecondaryValueAxisView->drawGridlines(across[!isCrosswise]);
}

void xlsChartAxisGroupView::drawForeground() const {
    // All lines are drawn before the first label, so that no axis draws its line across the labels
    // of another.
    for (const xlsChartAxisView* view : views()) view->drawLine();
    if (m_table) m_table->draw();
    // Taken once for all axes, so that their titles are placed against the same bounds.
    const SheetRect labelled = labelledBounds();
    for (const xlsChartAxisView* view : views()) {
        view->drawLabels();
        view->drawTitles(labelled, m_inner);
    }
}

}  // namespace kx::chart
