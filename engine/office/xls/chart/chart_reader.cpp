/*
 * Builds a chart object from the record tree of one chart substream. The ChartFormat blocks are
 * first gathered into groups, which settle the type of the chart and the settings its series
 * share; then the series are read, next the cached cells that belong to them, then axes and texts.
 * The later steps find a series through m_indexes, which maps its number in the file to its index
 * in the chart, so the order of these steps matters. The records stay in the tree, and the reader
 * keeps only references to them, so the tree has to outlive it.
 */
#include "engine/office/xls/chart/chart_reader.h"

#include "engine/common/lengths.h"
#include "engine/office/xls/chart/format_reader.h"
#include "engine/office/xls/chart/value_units.h"
#include "engine/office/xls/formula_decoder.h"
#include "engine/office/xls/xls_reader.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::xls {

using namespace chart;
using namespace chart_codes;
using enum ChartRecordId;

namespace {

constexpr int32_t kGreatestGap = 500;
constexpr size_t kMaxGroups = 16;

// A ChartFormat block: series of one type on one pair of axes.
struct Group {
    // Points into the record tree, or to the static empty block that read() uses for a chart
    // without a type.
    const ChartBlock* block;
    int32_t axisGroup = 0;
    ChartType type = ChartType::column;
    Grouping grouping = Grouping::standard;

    const ChartBlock& operator[](ChartRecordId id) const { return (*block)[id]; }
    uint16_t number() const { return block->u16(18); }
};

Group GroupOf(const ChartBlock& block, int32_t axisGroup) {
    // The percent bit follows the stacked bit and wins over it: with stackedBit 0, flags of 1 give
    // stacked, and 2 or 3 give percentStacked.
    const auto groupingAt = [](const ChartBlock& record, size_t at, int32_t stackedBit) {
        return record.bit(at, stackedBit + 1) ? Grouping::percentStacked
               : record.bit(at, stackedBit)   ? Grouping::stacked
                                              : Grouping::standard;
    };
    const auto of = [&](ChartType type, Grouping grouping = Grouping::standard) {
        return Group{&block, axisGroup, type, grouping};
    };
    if (block[Line]) return of(ChartType::line, groupingAt(block[Line], 0, 0));
    if (block[Area]) return of(ChartType::area, groupingAt(block[Area], 0, 0));
    // A BopPop without a Pie record reads a hole size of 0 from the empty block, and so becomes a
    // pie.
    if (block[Pie] || block[BopPop]) return of(block[Pie].u16(2) > 0 ? ChartType::doughnut : ChartType::pie);
    if (block[Scatter]) return of(block[Scatter].bit(4, 0) ? ChartType::bubble : ChartType::scatter);
    if (block[Radar] || block[RadarArea]) return of(ChartType::radar);
    if (block[Surf]) return of(ChartType::surface);
    // This is also the fallback: without a Bar record every flag reads as 0, which gives standard
    // columns.
    return of(block[Bar].bit(4, 0) ? ChartType::bar : ChartType::column, groupingAt(block[Bar], 4, 1));
}

// [MS-XLS] 2.4.15
BarSpaces SpacesOf(const ChartBlock& bar) {
    return {std::min<int32_t>(bar.u16(2), kGreatestGap), std::clamp<int32_t>(bar.i16(0), -100, 100)};
}

// [MS-XLS] 2.4.23, 2.4.24
void ReadOfPie(const ChartBlock& record, const ChartBlock& custom, xlsChartOfPie& ofPie) {
    ofPie.kind = record.u8(0) == 2 ? OfPieKind::bar : OfPieKind::pie;
    ofPie.secondPlotSize = std::clamp<int32_t>(record.i16(8), 5, 200);
    ofPie.gapWidth = std::min<int32_t>(record.u16(10), kGreatestGap);
    // Any value but 0 here leaves the split settings as they were, and the fields after it are not
    // looked at.
    if (record.u8(1)) return;
    ofPie.splitType = EnumOr(record.u16(2), SplitType::custom, SplitType::position);
    ofPie.splitPosition = record.u16(4);
    ofPie.splitPercent = std::min<int32_t>(record.u16(6), 100);
    ofPie.splitValue = record.f64(12);
    for (int32_t point = 0; point + 1 < custom.u16(0); ++point) {
        // The count is one more than the number of points read, and the bits are aligned to the
        // end of the last byte, so unused bits come first. With a count of 11, (8 - 3) % 8 = 5
        // bits are skipped: point 0 is bit 5, mask 0x04 of the first byte, and point 9 is bit 14.
        // The last bit belongs to no point here.
        const int32_t bit = point + (8 - custom.u16(0) % 8) % 8;
        if (custom.u8(2 + bit / 8) & 0x80 >> bit % 8) ofPie.customSplit.push_back(point);
    }
}

// [MS-XLS] 2.4.46
void ReadView3D(const ChartBlock& record, xlsChartModel& chart) {
    xlsChartView3D& view = chart.data.view3D;
    view.rotation = std::clamp<int32_t>(record.i16(0), 0, 360);
    view.elevation = std::clamp<int32_t>(record.i16(2), -90, 90);
    view.perspective = std::clamp<int32_t>(record.i16(4), 0, 200);
    view.heightPercent = std::clamp<int32_t>(record.u16(6), 5, 500);
    view.depthPercent = std::clamp<int32_t>(record.i16(8), 20, 2000);
    view.gapDepth = std::min<int32_t>(record.u16(10), kGreatestGap);
    view.perspectiveMode = record.bit(12, 0);
    // This and the next settings depend on the chart's type, which therefore has to be set before
    // this call.
    view.rotatesPie = !chart.isNotPie();
    view.autoHeight = chart.isNotPie() && record.bit(12, 2);
    chart.data.is3D = true;
    chart.data.clustered = record.bit(12, 1);
    // A surface seen from straight above, without rotation, is a contour chart, so this uses the
    // clamped angles.
    chart.data.contour = chart.type == ChartType::surface && view.rotation == 0 && view.elevation == 90;
}

// [MS-XLS] 2.4.47
BarShape ShapeOf(const ChartBlock& record) {
    using enum BarShape;
    constexpr BarShape kShapes[2][3] = {{box, pyramid, pyramidToMax}, {cylinder, cone, coneToMax}};
    // Any base but 0 counts as round, and the taper is limited to the last column, so no value in
    // the file can index outside the table.
    return kShapes[record.u8(0) != 0][std::min<int32_t>(record.u8(1), 2)];
}

class BiffChartReader {
public:
    // The members are initialised in the order of their declaration: m_chart is bound through the
    // object, and m_data through m_chart, so m_data must stay declared after it.
    BiffChartReader(BiffReader& file, const ChartBlock& substream, xlsChartObject& object)
        : m_file(file),
          m_formats(file),
          m_substream(substream),
          m_block(substream[Chart]),
          m_object(object),
          m_chart(object.chart),
          m_data(m_chart.data) {}

    bool read() {
        for (const ChartBlock& axes : m_block.all(AxisParent)) {
            for (const ChartBlock& group : axes.all(ChartFormat)) {
                // The comparison turns the number of the axes into 0 for the primary and 1 for the
                // secondary ones, the form that hasPercentages searches for.
                if (m_groups.size() < kMaxGroups) m_groups.push_back(GroupOf(group, axes.u16(0) != 0));
            }
        }
        if (!m_block) return false;
        // Some programs leave out the type and the axes while a chart has no series.
        static const ChartBlock kUsualType;
        // Remembered before the substitute group is added, since the axes are marked as deleted
        // below only if the file has a type of its own.
        const bool hasType = !m_groups.empty();
        // From here on m_groups is not empty, which readType and readSeries rely on when they take
        // its front. The empty block gives a standard column chart, and is static because the
        // group keeps a pointer to it.
        if (!hasType) m_groups.push_back(GroupOf(kUsualType, 0));
        readSettings();
        readType();
        // In reverse order, so that the first group determines settings that they share.
        for (const Group& group : m_groups | std::views::reverse) readGroup(group);
        // One entry is added for each Series record, even an ignored one, so that positions in
        // m_indexes match the numbers by which other records refer to series. Trendlines and error
        // bars look up their parent here, and find it only if it came earlier.
        for (const ChartBlock& series : m_block.all(Series)) m_indexes.push_back(readSeries(series));
        if (m_data.hasHighLowLines()) m_data.forEachSeries([&](xlsChartSeries& series) { unjoin(series); });
        for (const ChartBlock& kind : m_substream.all(SIIndex)) readCache(kind);
        // Has to come before readAxes, or it would overwrite what is read there. An axis without a
        // record of its own thus stays deleted.
        m_data.categoryAxis.deleted = m_data.valueAxis.deleted = hasType && m_chart.isNotPie();
        if (m_data.secondaryValueAxis) m_data.secondaryValueAxis->deleted = true;
        for (const ChartBlock& axes : m_block.all(AxisParent)) readAxes(axes);
        m_chart.dropRepeatedCategoryAxis();
        if (m_block[Dat]) readDataTable(m_block[Dat]);
        readTexts();
        // Comes last because it looks at the colours of series, points and axes and at the number
        // of cached values, all of which the steps above fill in.
        m_chart.useStyleColors |= m_hasStyle && !hasAutomaticColors();
        m_object.markDataStale();
        return true;
    }

private:
    void readSettings() {
        // The width and height are fixed-point numbers of points with 16 fraction bits;
        // ReadChartSubstream converts them to the size of the anchor.
        m_chart.bounds = {0, 0, m_block.i32(8), m_block.i32(12)};
        if (m_file.records.isBiff8()) m_chart.chartArea.frame = xlsChartFrameFormat::invisible();
        m_formats.readFrame(m_block[Frame], m_chart.chartArea.frame);
        m_data.plotVisibleOnly = m_block[ShtProps].u16(0) & kPlotVisibleOnly;
        m_data.blanksAs = EnumOr(m_block[ShtProps].u8(2), BlanksAs::interpolated, BlanksAs::gaps);
        // Both parts have to be above 0, or the zoom keeps its default; this also keeps 0 out of
        // the denominator.
        if (const ChartBlock& zoom = m_block[Scl]; zoom.u16(0) > 0 && zoom.u16(2) > 0)
            m_chart.zoomNumerator = zoom.u16(0), m_chart.zoomDenominator = zoom.u16(2);
        if (const std::optional<double> style = m_substream.tokenValue(kStyleToken)) {
            m_chart.style = std::clamp(ToInt(*style), 1, xlsChartModel::kStyleCount);
            m_hasStyle = true;
        }
    }

    void readType() {
        const Group& first = m_groups.front();
        // Groups that differ only in grouping count as mixed too, for example stacked columns
        // beside standard ones.
        const bool isMixed = std::ranges::any_of(m_groups, [&](const Group& each) {
            return each.type != first.type || each.grouping != first.grouping;
        });
        const bool canCombine =
            !first[Chart3d] && (isCategoryChart(first.type) || first.type == ChartType::scatter);
        // ChartType::stock stands for any combination of groups here, not just for prices. Each
        // series keeps the type of its own group, and readSeries then stores its grouping as well.
        // A mixed chart that cannot be combined, such as one in 3D, takes the type of the first
        // group for the whole chart.
        m_chart.type = isMixed && canCombine ? ChartType::stock : first.type;
        // The colours of its bands are not in the file.
        m_chart.useStyleColors = m_hasStyle && m_chart.type == ChartType::surface;
        m_data.grouping = first.grouping;
        m_data.varyColors = first.block->bit(16, 0);
        // ReadView3D asks for the type of the chart, so it has to follow the assignment of
        // m_chart.type.
        if (first[Chart3d]) ReadView3D(first[Chart3d], m_chart);
    }

    void readGroup(const Group& group) {
        if (const ChartBlock& bar = group[Bar]) {
            const auto [gapWidth, seriesSpacing] = SpacesOf(bar);
            m_data.gapWidth = gapWidth;
            m_data.seriesSpacing = seriesSpacing;
        } else if (const ChartBlock& pie = group[Pie]) {
            m_data.firstSliceAngle = pie.u16(0) % 360;
            // A size of 0 means a pie without a hole, so the default hole size is kept in case the
            // chart becomes a doughnut.
            if (pie.u16(2) > 0) m_data.holeSize = std::min<int32_t>(pie.u16(2), 90);
            m_data.leaderLines.setVisible(pie.bit(4, 1));
        } else if (group[BopPop]) {
            ReadOfPie(group[BopPop], group[BopPopCustom], m_data.ofPie);
        } else if (group.type == ChartType::bubble) {
            m_data.bubbleScale = std::min<int32_t>(group[Scatter].u16(0), 300);
            if (group[Scatter].u16(2) == 2) m_data.bubbleSizeMode = BubbleSizeMode::width;
            m_data.showNegativeBubbles = group[Scatter].bit(4, 1);
        } else if (group.type == ChartType::radar) {
            if (group[RadarArea]) m_data.radarStyle = RadarStyle::filled;
            // Takes the flag from whichever of the two records the group has, with Radar first.
            m_data.radarAxisLabels = group[group[Radar] ? Radar : RadarArea].bit(0, 0);
        } else if (group[Surf]) {
            m_data.wireframe = !group[Surf].bit(0, 0);
            m_data.phongShading = group[Surf].bit(0, 1);
        }

        // The first field of a CrtLine is an index into this array, so the order of the entries
        // must not change. Greater numbers than kLeaderLines are skipped.
        xlsChartLines* const lines[] = {&m_data.dropLines, &m_data.highLowLines, &m_data.seriesLines,
                                        &m_data.leaderLines};
        for (const ChartBlock& kind : group.block->all(CrtLine)) {
            if (kind.u16(0) <= kLeaderLines)
                m_formats.readLine(group.block->behind(kind), lines[kind.u16(0)]->line);
        }
        bool isUp = true;
        for (const ChartBlock& bars : group.block->all(DropBar)) {
            m_data.upDownBars = true;
            m_data.upDownGapWidth = std::min<int32_t>(bars.u16(0), kGreatestGap);
            // The first DropBar of a group describes the up bars and the next one the down bars;
            // nothing but their order tells them apart, and exchange flips the flag after its
            // first use.
            m_formats.readLineAndFill(bars.children,
                                      std::exchange(isUp, false) ? m_data.upBars : m_data.downBars);
        }
        if (group[Legend]) readLegend(group[Legend]);
    }

    // [MS-XLS] 2.4.152
    void readLegend(const ChartBlock& block) {
        constexpr int32_t kUnits = xlsChartManualLayout::kChartUnits;
        xlsChartLegend& legend = m_chart.legend;
        const SheetRect rect = RectAt(block, 0);
        const ChartBlock& layout = block[CrtLayout12];
        // The newer layout record holds the side in bits 1 to 4, so a field of 6 gives side 3.
        // Without that record the side is a whole byte of the legend itself.
        const uint32_t side = layout ? layout.u16(16) >> 1 & 0xF : block.u8(16);
        // Used when the side is not one of the known positions: a vertical legend goes left if it
        // starts in the first quarter of the width, otherwise right, and a horizontal one goes top
        // or bottom by the half it starts in.
        const LegendPosition nearest =
            block.bit(18, 4)      ? (rect.x < kUnits / 4 ? LegendPosition::left : LegendPosition::right)
            : rect.y < kUnits / 2 ? LegendPosition::top
                                  : LegendPosition::bottom;
        legend.setShown(true);
        legend.setPosition(EnumOr(side, LegendPosition::left, nearest));
        legend.overlay = block.tokenValue(kOverlayToken) == 1;
        legend.frame = {};
        m_formats.readFrame(block[Frame], legend.frame);
        m_formats.readFontAndColor(block[Text], legend);
        ReadLayoutFractions(layout, 18, legend.layout);
        // The rectangle is used only if the position is not automatic, the fractions read above
        // have not already placed the legend, and it has an area.
        if (block.bit(18, 0) || !legend.layout.isFullyAutomatic() || !rect.hasArea()) return;
        legend.layout.rect = rect;
        legend.layout.autoPosition = false;
        legend.layout.autoSize = block[Pos].u16(2) != kInPoints;
    }

    // [MS-XLS] Dat
    void readDataTable(const ChartBlock& block) {
        xlsChartDataTable& table = m_data.dataTable.emplace();
        table.hasRowLines = block.bit(0, 0);
        table.hasColumnLines = block.bit(0, 1);
        table.hasOutline = block.bit(0, 2);
        table.showsKeys = block.bit(0, 3);
        // The font and the frame of the table are stored in a Legend block within the Dat block,
        // not directly in it.
        m_formats.readFontAndColor(block[Legend][Text], table);
        m_formats.readFrame(block[Legend][Frame], table.frame);
    }

    // ---- Series

    // [MS-XLS] 2.4.29
    xlsChartRef readSources(const ChartBlock& block) const {
        xlsChartRef cells;
        for (const ChartBlock& link : block.all(Brai)) {
            // The first byte of a link is an index into the formulas, so links of unknown kinds
            // have to be dropped before it is used.
            if (link.u8(0) > static_cast<uint8_t>(ValueKind::bubbleSizes)) continue;
            xlsSeriesFormula& source = cells.formulas[link.u8(0)];
            source.formula = m_formats.readCells(link);
            if (link.u16(4) != 0 && m_file.workbook.hasNumFormat(link.u16(4)))
                source.cache.format =
                    std::make_shared<const xlsNumberFormat>(m_file.workbook.getNumFormat(link.u16(4)));
        }
        // A name stored as text goes to the cache, so the series has a name even without a cell to
        // take it from.
        if (const RefString name = m_formats.textOf(block); !name.isEmpty())
            cells[ValueKind::name].cache.items = {name};
        return cells;
    }

    // Called first with the format of the group and then with that of the series, so settings are
    // mostly changed only if their record is present; what the series leaves out is kept from the
    // group.
    void readSeriesFormat(const ChartBlock& block, xlsChartSeries& series) const {
        m_formats.readLineAndFill(block.children, series.frame);
        m_formats.readMarker(block[MarkerFormat], series.marker);
        if (block[AreaFormat]) series.invertNegative = block[AreaFormat].u16(10) & kInvertNegative;
        if (block[PieFormat]) series.setExplosion(block[PieFormat].u16(0));
        if (block[AttachedLabel]) series.label.show = LabelContentOf(block[AttachedLabel]);
        if (block[Chart3DBarShape] && m_data.is3D) series.barShape = ShapeOf(block[Chart3DBarShape]);
        if (const ChartBlock& flags = block[SerFmt])
            series.lineMode = flags.bit(0, 0)   ? LineMode::smooth
                              : flags.bit(0, 1) ? LineMode::bubble3D
                                                : LineMode::straight;
        if (block[SerFmt].bit(0, 2)) series.frame.shadow.emplace();
    }

    void readPointFormat(const ChartBlock& block, xlsChartSeries& series) {
        xlsChartDataPoint* point = series.getPoint(block.u16(0));
        if (!point) return;
        m_formats.readLineAndFill(block.children, point->frame);
        // An automatic marker is not stored, so the point goes on using the marker of its series.
        if (block[MarkerFormat] && !(block[MarkerFormat].u16(10) & kAutomatic))
            m_formats.readMarker(block[MarkerFormat], point->marker.emplace());
        // Only a difference from the series is stored, so the format of the whole series has to be
        // read before its points.
        if (block[PieFormat] && block[PieFormat].u16(0) != series.explosion)
            point->setExplosion(block[PieFormat].u16(0));
        if (block[AttachedLabel])
            m_pointContents.push_back(
                {m_data.getSeriesCount(), block.u16(0), LabelContentOf(block[AttachedLabel])});
    }

    // [MS-XLS] 2.4.250
    std::optional<xlsChartTrendline> readTrendline(const ChartBlock& block) const {
        const ChartBlock& record = block[SerAuxTrend];
        // Parents are numbered from 1, so parent 1 is m_indexes[0]. A missing SerParent reads as 0
        // and wraps round to the greatest size_t, which the bounds check then rejects.
        const size_t parent = block[SerParent].u16(0) - size_t{1};
        if (!record || parent >= m_indexes.size() || m_indexes[parent] < 0) return {};
        xlsChartTrendline trend{
            m_indexes[parent],  EnumOr(record.u8(0), TrendType::movingAverage, TrendType::polynomial),
            record.u8(1),       record.u8(10) != 0,
            record.u8(11) != 0, record.f64(12),
            record.f64(20)};
        // A polynomial of order 1 is a straight line. This has to be checked before the clamp
        // below, which would turn order 1 into 2.
        if (trend.type == TrendType::polynomial && trend.order < 2) trend.type = TrendType::linear;
        trend.order =
            std::clamp(trend.order, 2,
                       trend.type == TrendType::movingAverage ? kMaxSeries : xlsChartTrendline::kMaxOrder);
        // Bytes 8 and 9 are the top 16 bits of the number at offset 2. They are compared directly
        // because f64() returns 0 for a number that is not finite, which would look like an
        // intercept of 0.
        if (record.u16(8) != kNoInterceptHigh >> 16) trend.intercept = record.f64(2);
        return trend;
    }

    // [MS-XLS] 2.4.249: a separate series for each side of the points.
    void readErrorBar(const ChartBlock& block) {
        const ChartBlock& record = block[SerAuxErrBar];
        const size_t number = block[SerParent].u16(0) - size_t{1};
        // The parent is looked up by its number less 1, as for trendlines; an ignored parent has
        // the index -1 there.
        xlsChartSeries* parent = number < m_indexes.size() ? m_data.findItem(m_indexes[number]) : nullptr;
        if (!parent || record.u8(0) < kErrorRight || record.u8(0) > kErrorDown) return;
        const bool isAbove = record.u8(0) == kErrorRight || record.u8(0) == kErrorUp;
        std::optional<xlsChartErrorBars>& bars =
            record.u8(0) <= kErrorLeft ? parent->xErrorBars : parent->yErrorBars;
        // Both sides start switched off, since each record describes just one. A record for the
        // opposite side finds the bars already there, switches on its own side and replaces the
        // amount, caps and line that both share.
        if (!bars) bars.emplace(xlsChartErrorBars{.above = false, .below = false});
        (isAbove ? bars->above : bars->below) = true;
        bars->amount = EnumOr(record.u8(1), ErrorAmount::standardError, ErrorAmount::fixed);
        bars->hasCaps = record.u8(2) != 0;
        bars->value = record.f64(4);
        xlsChartFrameFormat look;
        m_formats.readLineAndFill(block[DataFormat].children, look);
        bars->line = look.line;
        const ErrorAmountsPlace amounts{m_indexes[number], KindOf(static_cast<ErrorSide>(record.u8(0)))};
        // The cells with the amounts belong to the parent, under a kind that tells the side, as
        // this record makes no series of its own.
        m_object.refs[amounts.series][amounts.kind] = readSources(block)[ValueKind::values];
        // read() adds the entry for this record only after readSeries returns, so the present size
        // is the number of this record. If it is the third Series record, the key is 2, and
        // readCache sends the cells of column 2 to the parent.
        m_errorAmounts[static_cast<uint16_t>(m_indexes.size())] = amounts;
    }

    // Returns its index; -1 for a series that is ignored.
    int32_t readSeries(const ChartBlock& block) {
        const int32_t index = m_data.getSeriesCount();
        xlsChartSeries series{.formatIndex = index, .trendline = readTrendline(block)};
        // Error bars are read before the check for the greatest number of series, so they still
        // reach their parent when the chart is full.
        if (block[SerAuxErrBar]) readErrorBar(block);
        // Apart from trendlines, a record with a parent is no series of its own, so error bars end
        // here.
        if (index == kMaxSeries || (block[SerParent] && !series.trendline)) return -1;
        if (series.trendline) {
            series.name = m_formats.textOf(block);
        } else {
            // The series names its group by number; if no group has that number, it joins the
            // first one.
            const auto found = std::ranges::find(m_groups, block[SerToCrt].u16(0), &Group::number);
            const Group& group = found == m_groups.end() ? m_groups.front() : *found;
            series.chartType = group.type;
            if (m_chart.type == ChartType::stock) series.grouping = group.grouping;
            // The chart has one pair of spaces for all series, taken from a group by readGroup.
            // They are stored in the series only if its own group has others.
            if (group[Bar] && SpacesOf(group[Bar]) != m_chart.spacesOf({}))
                series.spaces = SpacesOf(group[Bar]);
            m_data.setAxisGroup(series, group.axisGroup);
            // The format of the group is the basis, so it has to be read before the records of the
            // series that override it.
            readSeriesFormat(group[DataFormat], series);
        }
        for (const ChartBlock& format : block.all(DataFormat)) {
            if (format.u16(0) != kWholeSeries) continue;
            series.formatIndex = std::min<int32_t>(format.u16(4), kMaxPoints);
            readSeriesFormat(format, series);
        }
        for (const ChartBlock& format : block.all(DataFormat)) readPointFormat(format, series);
        for (const ChartBlock& entry : block.all(LegendException)) {
            series.legendEntries.push_back({entry.u16(0), entry.bit(2, 0)});
            if (entry[Text])
                m_formats.readFontAndColor(entry[Text], series.legendEntries.back().format.emplace());
        }
        // A trendline gets no cells of its own, because it is computed from its parent.
        const xlsChartRef cells = series.trendline ? xlsChartRef() : readSources(block);
        return m_object.appendSeries(std::move(series), cells) ? index : -1;
    }

    // The series of a stock chart have no lines, only high-low lines.
    void unjoin(xlsChartSeries& series) const {
        // Runs once all series are known, and takes only automatic lines away; a line that the
        // file sets explicitly is kept.
        const bool isPrice = !series.trendline && m_chart.typeOf(series) == ChartType::line;
        if (isPrice && series.frame.line.automatic) series.frame.line = NoLine();
    }

    // The index of a series by its number in the file; -1 for none.
    int32_t indexOf(uint16_t number) const { return number < m_indexes.size() ? m_indexes[number] : -1; }

    // [MS-XLS] 2.4.262: a row for each point, and a column for each series.
    void readCache(const ChartBlock& kind) {
        // Only these three numbers are turned into a ValueKind below, so others must not get
        // further.
        if (kind.u16(0) < 1 || kind.u16(0) > 3) return;
        for (const ChartBlock& cell : m_substream.behind(kind)) {
            // Error bars are looked up first, since their records have no series index in
            // m_indexes and their cells would otherwise be dropped.
            const auto amounts = m_errorAmounts.find(cell.u16(2));
            const bool isError = amounts != m_errorAmounts.end();
            const int32_t series = isError ? amounts->second.series : indexOf(cell.u16(2)),
                          point = cell.u16(0);
            if ((cell.id != Number && cell.id != Label && cell.id != Blank) || series < 0 ||
                point >= kMaxPoints)
                continue;
            const ValueKind place = isError ? amounts->second.kind : static_cast<ValueKind>(kind.u16(0));
            std::vector<sheet::xlsOperand>& items = m_object.refs[series][place].cache.items;
            // Only growth counts against the limit: with 3 items, point 9 adds 7 to make 10, while
            // a point within the present size adds none. Once m_roomForItems is below 0 it stays
            // there, so later calls stop at their first usable cell too.
            const int32_t more = std::max(point + 1 - static_cast<int32_t>(items.size()), 0);
            if ((m_roomForItems -= more) < 0) return;
            items.resize(items.size() + more);
            if (cell.id == Number) items[point] = cell.f64(6);
            if (cell.id == Label) items[point] = cell.text(8, cell.u16(6), m_file.records);
        }
    }

    // ---- Axes and texts

    // Null for an axis that the chart does not have.
    xlsChartAxis* axisOf(AxisKind kind, bool isSecondary) {
        if (isSecondary)
            return kind == AxisKind::series
                       ? nullptr
                       : m_data.getAxis(kind == AxisKind::value ? AxisId::secondaryValue
                                                                : AxisId::secondaryCategory);
        return m_data.getAxis(kind == AxisKind::category ? AxisId::category
                              : kind == AxisKind::value  ? AxisId::value
                                                         : AxisId::series);
    }

    bool hasPercentages(int32_t axisGroup) const {
        // The first group on these axes decides, even if another group shares them.
        const auto found = std::ranges::find(m_groups, axisGroup, &Group::axisGroup);
        return found != m_groups.end() && found->grouping == Grouping::percentStacked;
    }

    void readAxes(const ChartBlock& axes) {
        const bool isSecondary = axes.u16(0) != 0;
        for (const ChartBlock& block : axes.all(Axis)) {
            const AxisKind kind = EnumOr(block.u16(0), AxisKind::series, AxisKind::category);
            // The optional axes have to be created before axisOf is asked for them.
            if (kind == AxisKind::series && !isSecondary) m_data.seriesAxis.emplace();
            if (kind == AxisKind::category && isSecondary) m_data.secondaryCategoryAxis.emplace();
            if (xlsChartAxis* axis = axisOf(kind, isSecondary)) {
                m_formats.readAxis(block, *axis);
                // The units of such an axis are scaled from fractions to percentages, so that 0.5
                // becomes 50.
                if (kind == AxisKind::value && hasPercentages(isSecondary))
                    MultiplyUnits(axis->valueScale, 100);
            }
            // A deleted secondary category axis is removed altogether; the pointer from axisOf is
            // not used after this.
            if (isSecondary && m_data.secondaryCategoryAxis && m_data.secondaryCategoryAxis->deleted)
                m_data.secondaryCategoryAxis.reset();
            // The formats of each part follow its AxisLine as siblings, up to the next AxisLine,
            // which is why behind() is used. The value axis carries the floor, and the others the
            // back wall.
            for (const ChartBlock& part : block.all(AxisLine)) {
                if (part.u16(0) == kWallsOrFloor)
                    m_formats.readLineAndFill(
                        block.behind(part),
                        (kind == AxisKind::value ? m_data.floor : m_data.backWall).emplace());
            }
        }
        for (const ChartBlock& text : axes.all(Text)) {
            const uint16_t owner = text[ObjectLink].u16(0);
            xlsChartAxis* axis = axisOf(owner == kValueAxisTitle      ? AxisKind::value
                                        : owner == kCategoryAxisTitle ? AxisKind::category
                                                                      : AxisKind::series,
                                        isSecondary);
            // The text is set first and the title checked again afterwards, as the format is read
            // only into a title that exists then.
            if (axis) axis->setTitleText(m_formats.textOf(text));
            if (axis && axis->title) m_formats.readText(text, *axis->title);
        }
        // The frame and the layout of the plot area are taken from the primary axes, so the
        // secondary ones must not replace them.
        if (isSecondary) return;
        m_formats.readFrame(axes[Frame], m_data.plotArea);
        readPlotLayout(axes);
    }

    void readPlotLayout(const ChartBlock& axes) {
        xlsChartManualLayout& layout = m_data.plotLayout;
        // The layout at the level of the chart wins over that of the axes.
        const ChartBlock& fractions = m_block[CrtLayout12A] ? m_block[CrtLayout12A] : axes[CrtLayout12A];
        ReadLayoutFractions(fractions, 26, layout);
        // Fractions from the newer record take precedence; the older rectangle counts only if they
        // leave everything automatic and the chart's flag, which differs between BIFF8 and older
        // versions, says that the area is manual.
        if (!layout.isFullyAutomatic()) {
            layout.innerPlotArea = fractions.bit(16, 0);
        } else if (m_block[ShtProps].u16(0) &
                   (m_file.records.isBiff8() ? kUsesManualPlotArea : kManualPlotArea)) {
            // The record itself has the area within the axes, which is independent of the fonts of the
            // device.
            layout.innerPlotArea = RectAt(axes, 2).hasArea() && !m_chart.is3D();
            const SheetRect rect = layout.innerPlotArea ? RectAt(axes, 2) : RectAt(axes[Pos], 4);
            // An empty rectangle leaves the position and size automatic.
            if (rect.hasArea()) {
                layout.rect = rect;
                layout.setAutomatic(false);
            }
        }
    }

    void readTexts() {
        const ChartBlock* before = nullptr;
        std::vector<const ChartBlock*> pointLabels;
        for (const ChartBlock& text : m_block.children) {
            if (text.id == DefaultText) before = &text;
            if (text.id != Text) continue;
            const ChartBlock& link = text[ObjectLink];
            xlsChartSeries* series =
                link.u16(0) == kDataLabel ? m_data.findItem(indexOf(link.u16(2))) : nullptr;
            // A DefaultText applies to the Text right after it. Clearing it here, whether or not
            // its font is used, makes the following Text count as a title or label again.
            if (const ChartBlock* kind = std::exchange(before, nullptr)) {
                if (!m_chart.chartArea.fontIndex && kind->u16(0) >= 2)
                    m_formats.readFontAndColor(text, m_chart.chartArea);
            } else if (link.u16(0) == kChartTitle) {
                readTitle(text);
            } else if (series && series->trendline) {
                m_formats.readLabel(text, series->label);
                // It is the equation as it was.
                if (text.u16(24) & kAutoText) series->label.text = {};
            } else if (series && link.u16(4) == kWholeSeries) {
                m_formats.readLabel(text, series->label);
            } else if (series) {
                // Put off until the loop ends, since the label of the series may come later in the
                // file than those of its points.
                pointLabels.push_back(&text);
            }
        }
        // Labels of points are based on that of their series.
        for (const auto& [index, point, content] : m_pointContents) {
            xlsChartSeries& series = *m_data.findItem(index);
            if (content != series.label.show) series.getPointLabel(point)->show = content;
        }
        for (const ChartBlock* text : pointLabels) {
            const ChartBlock& link = (*text)[ObjectLink];
            // Only texts whose series was found are in this list, so the result of findItem is not
            // checked again.
            if (xlsChartDataLabel* label = m_data.findItem(indexOf(link.u16(2)))->getPointLabel(link.u16(4)))
                m_formats.readLabel(*text, *label);
        }
    }

    void readTitle(const ChartBlock& text) {
        // A deleted title ends the reading here and keeps the flag, so that no automatic title
        // appears in its place.
        m_chart.autoTitleDeleted = text.u16(24) & kTextDeleted;
        if (m_chart.autoTitleDeleted) return;
        m_formats.readText(text, m_chart.title);
        m_chart.title.overlay = text.tokenValue(kOverlayToken) == 1;
        m_chart.title.text = m_formats.textOf(text);
        // A text of its own is shown even if it is the default one.
        m_chart.autoTitleDeleted = m_chart.title.hasText();
        // An automatic title shows the name of the series, so the default text is used only if the
        // chart is named by a series and the first one has a name.
        const bool showsSeriesName = m_chart.isNamedBySeries(m_object.refs.size()) &&
                                     !m_object.refs.front()[ValueKind::name].isEmpty();
        if (!m_chart.title.hasText() && showsSeriesName) m_chart.title.text = xlsChartTitle::getDefaultText();
    }

    // Where all colours are the file's, those of its style are for what gets new ones later.
    bool hasAutomaticColors() const {
        const auto isAutomatic = [](const xlsChartFrameFormat& frame) {
            return frame.fill.automatic || frame.line.automatic;
        };
        // The slices of a pie have colours of their own, and their series may have none.
        const auto hasOwnAtEachPoint = [&](int32_t index, const xlsChartSeries& series) {
            // The cached values give the number of points. If there are 4 and only 3 have a
            // format, one slice would still get an automatic colour, so the series counts as
            // automatic; with no cached values that cannot be told, and it counts too.
            const size_t count = m_object.refs[index][ValueKind::values].cache.items.size();
            return m_chart.variesColorsByPoint() && count > 0 && series.points.size() >= count &&
                   std::ranges::none_of(series.points, isAutomatic,
                                        [](const auto& point) { return point.second.frame; });
        };
        bool hasAny = false;
        for (int32_t index : m_indexes) {
            // Error bars and other ignored records have no series to look at.
            if (index < 0) continue;
            const xlsChartSeries& series = *m_data.findItem(index);
            hasAny |= isAutomatic(series.frame) && !hasOwnAtEachPoint(index, series);
        }
        m_data.forEachAxis([&](const xlsChartAxis& axis) { hasAny |= axis.line.automatic; });
        return hasAny;
    }

    // Where the amounts of an error bar go: the index of its parent in the chart, and the kind
    // that stands for the side.
    struct ErrorAmountsPlace {
        int32_t series;
        ValueKind kind;
    };

    // The label content of one point, by index of its series in the chart, until readTexts has
    // read the label of that series.
    struct PointContent {
        int32_t series;
        int32_t point;
        uint16_t content;
    };

    BiffReader& m_file;
    const ChartFormatReader m_formats;
    const ChartBlock& m_substream;
    const ChartBlock& m_block;
    xlsChartObject& m_object;
    xlsChart& m_chart;
    xlsChartData& m_data;
    bool m_hasStyle = false;
    std::vector<Group> m_groups;
    std::vector<int32_t> m_indexes;  // the chart's index for each series of the file
    std::vector<PointContent> m_pointContents;
    std::map<uint16_t, ErrorAmountsPlace> m_errorAmounts;  // by the numbers of their series in the file
    // Limits empty points, of which a few bytes can define any number.
    int32_t m_roomForItems = 2'000'000;
};

}  // namespace

std::unique_ptr<xlsChartObject> ReadChartSubstream(BiffReader& file, sheet::xlsSheet& sheet) {
    constexpr int32_t kFractionBits = 16;
    const ChartBlock substream = ChartBlock::readSubstream(file.records);
    auto object = std::make_unique<xlsChartObject>(sheet);
    const bool isRead = BiffChartReader(file, substream, *object).read();
    // An Obj record within the chart means that it has drawn objects which are not read, so the
    // chart is not whole.
    const bool isWhole = isRead && !substream.containsAnywhere(static_cast<ChartRecordId>(Record::Obj));
    // Set before the return below, so that a chart which could not be read at all counts as
    // skipped content too.
    file.hasSkippedContent |= !isWhole && !file.records.isBiff8();
    if (!isRead) return nullptr;
    // Shifts the fraction off and keeps at least one point, so that an empty or negative size
    // still gives an anchor with an area: 0x01200000 is 288 points, or 5760 twips at 20 a point.
    const auto twips = [](int32_t points) { return std::max(points >> kFractionBits, 1) * kTwipsPerPoint; };
    object->anchor.size = VxPoint{twips(object->chart.bounds.width), twips(object->chart.bounds.height)};
    return object;
}

}  // namespace kx::xls
