/*
 * Writes a chart as the records of a BIFF chart substream. A copy of the chart is first adapted to
 * what the format can express: labels get their final text, titles are placed and turned, percent
 * axes are rescaled and date axes decided. The writer then puts out nested records for the frame,
 * the series, the error bars, the axes with their type groups, and the texts, followed by the
 * values of the series as cells. Series are numbered by the saved order, with error bars behind
 * all others, and the parts refer to each other by these numbers.
 */
#include "engine/office/xls_writer/chart/chart_writer.h"

#include "engine/common/lengths.h"
#include "engine/common/numbers.h"
#include "engine/common/text/wide_text.h"
#include "engine/office/xls/chart/value_units.h"
#include "engine/office/xls_writer/chart/drawn_places.h"
#include "engine/office/xls_writer/chart/format_writer.h"
#include "engine/office/xls_writer/formula_encoder.h"
#include "engine/sheet/chart/model/auto_format.h"
#include "engine/sheet/chart/model/chart_values.h"
#include "engine/sheet/chart/view/label_text.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::xls {

using namespace chart;
using namespace chart_codes;
using enum ChartRecordId;

namespace {

constexpr int32_t kFixedOne = 0x10000;
constexpr uint16_t kNumbers = 1, kTexts = 3;  // the data types of a series
constexpr size_t kLongestLabel = 255;

// The limits keep the product with kFixedOne within 32 bits: 32767 * 0x10000 is just below 2^31.
// With 20 twips to a point, 4810 twips are 240 points.
int32_t WholePoints(int32_t twips) { return std::clamp(twips / kTwipsPerPoint, 1, int32_t{INT16_MAX}); }

// Writes one saved chart. It holds references to the chart object, the saved form and the record
// writer, which must all outlive it; the fields are set up once, and the methods are const.
class BiffChartWriter : ChartFormatWriter {
public:
    BiffChartWriter(BiffRecordWriter& records, SaveState& save, const xlsChartObject& object,
                    const SavedChart& chart, TitlePlaces titles)
        : ChartFormatWriter(records, save, chart, std::move(titles)),
          m_records(records),
          m_save(save),
          m_object(object),
          m_chart(chart),
          m_data(chart.data),
          m_errorSeries(errorSeries()),
          m_places(hasPlotRect() ? PlacesOf(object) : DrawnPlaces()) {}

    void write() const {
        const SheetRect frame = m_object.frameInTwips();
        beginRecord(Units).u16(0);
        beginRecord(Chart)
            .zeros(8)
            .u32(WholePoints(frame.width) * kFixedOne)
            .u32(WholePoints(frame.height) * kFixedOne);
        // All records in the block belong to the Chart record. The values come after it, outside
        // the nesting.
        block([&] {
            beginRecord(Scl).u16(m_chart.zoomNumerator).u16(m_chart.zoomDenominator);
            beginRecord(PlotGrowth).u32(kFixedOne).u32(kFixedOne);
            writeFrame(m_chart.chartArea.frame);
            for (int32_t index : m_chart.order) writeSeries(index);
            // The error bars have to follow all series, because their numbers continue from
            // m_chart.order.
            for (const ErrorSeries& side : m_errorSeries) writeErrorBar(side);
            beginRecord(ShtProps).u16(kManualSeries | kManualPlotArea |
                                      (m_data.plotVisibleOnly ? kPlotVisibleOnly : 0) |
                                      (hasPlotRect() ? kUsesManualPlotArea : 0));
            m_records.u16(AtBit(0, m_data.blanksAs));
            // The comma keeps both calls in the body of the loop, so each of the two default texts
            // is followed by its own look.
            for (uint16_t kind : {2, 3}) beginRecord(DefaultText).u16(kind), writeTextLook(m_chart.chartArea);
            beginRecord(AxesUsed).u16(m_chart.hasSecondaryAxis() ? 2 : 1);
            writeAxisGroup(0);
            if (m_chart.hasSecondaryAxis()) writeAxisGroup(1);
            if (!m_data.plotLayout.isFullyAutomatic()) {
                beginFuture(CrtLayout12A).u32(1).u16(m_data.plotLayout.innerPlotArea).zeros(8);
                addFractions(m_data.plotLayout);
            }
            if (m_data.dataTable && m_chart.isNotPie()) writeDataTable(*m_data.dataTable);
            writeTexts();
        });
        writeValues();
        if (AutoFormat(m_object.chart).usesStyleColors() || m_chart.style != xlsChartModel::kDefaultStyle)
            writeToken(kTokensOfChart, kStyleToken, m_chart.style);
    }

private:
    // True for a plot placed by hand. This decides the flag in ShtProps, the rectangles of the
    // axis group and whether PlacesOf is called at all, so the three agree.
    bool hasPlotRect() const { return m_data.plotLayout.rect.hasArea() && !m_data.plotLayout.autoPosition; }
    std::span<const int32_t> valueSeries() const {
        // Relies on m_chart.order having the series with values at its front.
        return std::span(m_chart.order).first(m_chart.valueSeriesCount);
    }
    std::span<const sheet::xlsOperand> itemsOf(int32_t index, ValueKind kind) const {
        const std::span<const sheet::xlsOperand> items = m_object.itemsOf(index, kind).items;
        // The counts in the Series records and the values written later both come from here, so
        // the limit applies to them alike.
        return items.first(std::min<size_t>(items.size(), kMaxPoints));
    }

    // ---- Series

    // [MS-XLS] 2.4.29. Values with an unsupported formula are written as literals.
    void writeSource(int32_t index, ValueKind kind) const { writeSource(index, kind, kind); }
    // The two kinds differ for error bars: their amounts are kept under the kind of the side, but
    // written as the values of a series.
    void writeSource(int32_t index, ValueKind kind, ValueKind writtenAs) const {
        // The saved form can have series that the object lacks; those have no formula.
        const sheet::FormulaPtr formula =
            index < m_object.getSeriesCount() ? m_object.refs[index][kind].formula : nullptr;
        const std::optional<EncodedFormula> encoded =
            formula ? encodeFormula(*formula, {.isChart = true}, m_save.links) : std::nullopt;
        // A formula with array constants does not count as a reference, because there is no place
        // for the constants here. It becomes a literal source of length 0.
        const bool isReference = encoded && encoded->arrays.size() == 0;
        const bool isAutomatic = kind == ValueKind::categories && itemsOf(index, kind).empty();
        // AtBit with 0 writes the number of the enum unshifted, so the values of ValueKind are
        // codes of the file.
        beginRecord(Brai)
            .u8(AtBit(0, writtenAs))
            .u8(isReference   ? kCellSource
                : isAutomatic ? kAutomaticSource
                              : kLiteralSource)
            .u32(0);
        m_records.u16(isReference ? encoded->tokens.size() : 0);
        if (isReference) m_records.bytes(encoded->tokens.data());
    }

    void writeSeries(int32_t index) const {
        const xlsChartSeries& series = m_chart.seriesAt(index);
        const auto categories = itemsOf(index, ValueKind::categories),
                   values = itemsOf(index, ValueKind::values);
        beginRecord(Series)
            .u16(std::ranges::any_of(categories, &sheet::xlsOperand::isText) ? kTexts : kNumbers)
            .u16(kNumbers);
        // Without categories, the number of values is written twice: 5 values give 5 and 5.
        m_records.u16(categories.empty() ? values.size() : categories.size()).u16(values.size());
        m_records.u16(kNumbers).u16(itemsOf(index, ValueKind::bubbleSizes).size());
        block([&] {
            writeSource(index, ValueKind::name);
            const RefString own = m_object.getSeriesNameText(index), name = own.isEmpty() ? series.name : own;
            if (!name.isEmpty()) beginRecord(SeriesText).u16(0).writeShortString(name.view());
            for (ValueKind kind : {ValueKind::values, ValueKind::categories, ValueKind::bubbleSizes})
                writeSource(index, kind);
            // The format of the whole series comes first, then those of single points.
            writeDataFormat(index, kWholeSeries);
            for (const auto& [number, point] : series.points) writeDataFormat(index, number);
            // A trendline names its parent series; any other series names the type group that
            // draws it.
            if (series.trendline)
                writeTrendline(*series.trendline);
            else
                beginRecord(SerToCrt).u16(typeGroupIndexOf(index));
            for (const xlsChartLegendEntry& entry : series.legendEntries) {
                beginRecord(LegendException)
                    .u16(entry.index)
                    .u16(AtBit(0, entry.deleted) | AtBit(1, entry.format.has_value()));
                if (entry.format) block([&] { writeTextLook(*entry.format); });
            }
        });
    }

    // Gives the position in m_chart.groups, the same number that writeAxisGroup hands to
    // writeGroup. A series in no group would get the number of groups, so each series that reaches
    // this must be in one.
    size_t typeGroupIndexOf(int32_t index) const {
        const auto holds = [&](const xlsChartTypeGroup& group) {
            return std::ranges::count(group.series, index) > 0;
        };
        return std::ranges::find_if(m_chart.groups, holds) - m_chart.groups.begin();
    }

    // [MS-XLS] 2.4.74. A point is written with all formats, even those equal to the series'.
    void writeDataFormat(int32_t index, int32_t number) const {
        using enum BarShape;
        const xlsChartSeries& series = m_chart.seriesAt(index);
        const xlsChartDataPoint* point = series.findPoint(number);
        // Fill and line are chosen separately: a point with its own fill but an automatic line
        // takes the line of the series. With kWholeSeries, the series' own look is meant.
        const xlsChartFrameFormat& filled =
            point && !point->frame.fill.automatic ? point->frame : series.frame;
        const BarShape shape = m_data.is3D ? series.barShape.value_or(m_data.barShape) : box;
        beginRecord(DataFormat)
            .u16(number)
            .u16(m_chart.numberOf(index))
            .u16(std::min(series.formatIndex, kMaxSeries - 1))
            .u16(0);
        block([&] {
            // The first byte is 1 for a round base, the second tells how the bar tapers. A
            // cylinder gives 1, 0, a pyramid 0, 1 and coneToMax 1, 2.
            beginRecord(Chart3DBarShape).u8(shape == cone || shape == coneToMax || shape == cylinder);
            m_records.u8(shape == cone || shape == pyramid             ? 1
                         : shape == coneToMax || shape == pyramidToMax ? 2
                                                                       : 0);
            writeLine(point && !point->frame.line.automatic ? point->frame.line : series.frame.line);
            writeArea(filled.fill, series.invertsNegative(number));
            beginRecord(PieFormat).u16(series.explosionOf(number));
            beginRecord(SerFmt).u16(AtBit(0, series.lineMode == LineMode::smooth) |
                                    AtBit(1, series.lineMode == LineMode::bubble3D) |
                                    AtBit(2, series.frame.shadow.has_value()));
            writeFillEffects(filled.fill, filled.opacity);
            writeMarker(series.markerOf(number));
            // A point with an empty label still gets a record if the series has a label, so that
            // the difference is in the file.
            if (series.labelOf(number).hasContent() || series.label.hasContent())
                writeAttachedLabel(series.labelOf(number));
        });
    }

    // [MS-XLS] 2.4.250
    void writeTrendline(const xlsChartTrendline& trend) const {
        // The format has no linear type: such a trendline is a polynomial of order 1.
        const bool isLinear = trend.type == TrendType::linear;
        // Parents are counted from 1, so the first series is written as 1.
        beginRecord(SerParent).u16(m_chart.numberOf(trend.parent) + 1);
        beginRecord(SerAuxTrend)
            .u8(AtBit(0, isLinear ? TrendType::polynomial : trend.type))
            .u8(isLinear ? 1 : trend.order);
        if (trend.intercept)
            m_records.f64(*trend.intercept);
        else
            m_records.u32(kNoIntercept).u32(kNoInterceptHigh);
        m_records.u8(trend.displayEquation).u8(trend.displayRSquared).f64(trend.forward).f64(trend.backward);
    }

    // Each side of the error bars of a series is written as a separate series, after all others.
    struct ErrorSeries {
        // Refers to the bars inside the saved chart, without a copy.
        const xlsChartErrorBars& bars;
        ErrorSide side;
        int32_t parent;  // its index
        int32_t number;  // in the file
    };

    // Empty for those that are not custom.
    std::span<const sheet::xlsOperand> amountsOf(const ErrorSeries& series) const {
        return itemsOf(series.parent, KindOf(series.side));
    }

    std::vector<ErrorSeries> errorSeries() const {
        std::vector<ErrorSeries> all;
        const auto add = [&](const std::optional<xlsChartErrorBars>& bars, ErrorSide above, ErrorSide below,
                             int32_t parent) {
            for (const ErrorSide side : {above, below}) {
                // The number is that of the next free series. With 3 series in the order, of which
                // the first has bars up and down, these get 3 and 4.
                if (bars && (side == above ? bars->above : bars->below))
                    all.push_back(
                        {*bars, side, parent, static_cast<int32_t>(m_chart.order.size() + all.size())});
            }
        };
        for (int32_t index : valueSeries()) {
            add(m_chart.seriesAt(index).xErrorBars, kErrorRight, kErrorLeft, index);
            add(m_chart.seriesAt(index).yErrorBars, kErrorUp, kErrorDown, index);
        }
        return all;
    }

    // [MS-XLS] 2.4.249
    void writeErrorBar(const ErrorSeries& series) const {
        const xlsChartErrorBars& bars = series.bars;
        const size_t count = amountsOf(series).size();
        // A series without categories. The number of values is that of the custom amounts, and 0
        // for other kinds of error bars.
        beginRecord(Series).u16(kNumbers).u16(kNumbers).u16(0).u16(count);
        m_records.u16(kNumbers).u16(0);
        block([&] {
            for (const ValueKind kind :
                 {ValueKind::name, ValueKind::values, ValueKind::categories, ValueKind::bubbleSizes}) {
                // The amounts are the one real source. The other three are empty literals, as a
                // series needs all four.
                if (kind == ValueKind::values)
                    writeSource(series.parent, KindOf(series.side), kind);
                else
                    beginRecord(Brai).u8(AtBit(0, kind)).u8(kLiteralSource).u32(0).u16(0);
            }
            beginRecord(DataFormat).u16(kWholeSeries).u16(series.number).u16(0).u16(0);
            block([&] { writeLine(bars.line); });
            beginRecord(SerParent).u16(m_chart.numberOf(series.parent) + 1);
            beginRecord(SerAuxErrBar).u8(series.side).u8(AtBit(0, bars.amount)).u8(bars.hasCaps).u8(1);
            m_records.f64(bars.value).u16(count);
        });
    }

    void writeErrorAmounts() const {
        // The column is the number of the error series, which links the amounts to its records. An
        // amount that is no number becomes 0.
        for (const ErrorSeries& series : m_errorSeries) {
            for (int32_t row = 0; const sheet::xlsOperand& amount : amountsOf(series))
                beginRecord(Number)
                    .u16(row++)
                    .u16(series.number)
                    .u16(0)
                    .f64(amount.isNumber() ? amount.getValue() : 0);
        }
    }

    // [MS-XLS] 2.4.262
    void writeValues() const {
        size_t pointCount = 0;
        for (int32_t index : valueSeries())
            pointCount = std::max(pointCount, itemsOf(index, ValueKind::values).size());
        // Error amounts use columns behind the whole order, trendlines included. Two series with
        // values, one trendline and two error sides need 3 + 2 = 5 columns; without error bars, 2
        // are enough.
        const size_t columnCount =
            m_errorSeries.empty() ? m_chart.valueSeriesCount : m_chart.order.size() + m_errorSeries.size();
        beginRecord(Dimensions).u32(0).u32(pointCount).u16(0).u16(columnCount).u16(0);
        for (ValueKind kind : {ValueKind::categories, ValueKind::values, ValueKind::bubbleSizes}) {
            beginRecord(SIIndex).u16(AtBit(0, kind));
            // Counts the series from the front of the order, so the column equals the number of
            // the series in the file.
            for (int32_t column = 0; int32_t index : valueSeries()) {
                for (int32_t row = 0; const sheet::xlsOperand& item : itemsOf(index, kind)) {
                    // Items that are neither number nor text, such as errors, become Blank, and
                    // still take up their row.
                    beginRecord(item.isNumber() ? Number
                                : item.isText() ? Label
                                                : Blank)
                        .u16(row++)
                        .u16(column)
                        .u16(0);
                    if (item.isNumber()) m_records.f64(item.getValue());
                    if (item.isText()) m_records.writeLongString(WStrCut(toText(item).view(), kLongestLabel));
                }
                ++column;
            }
            // The amounts are values of their series, so they belong under the SIIndex of the
            // values.
            if (kind == ValueKind::values) writeErrorAmounts();
        }
    }

    // ---- Axes and groups

    void writeAxisGroup(int32_t axisGroup) const {
        constexpr SheetRect kUsualPlot(400, 400, 2800, 3000);
        const bool isInner = m_data.plotLayout.innerPlotArea;
        const SheetRect rect = hasPlotRect() ? m_data.plotLayout.rect : kUsualPlot;
        beginRecord(AxisParent).u16(axisGroup);
        // A rectangle set by hand covers either the plot alone or the plot with its axes.
        // AxisParent needs the first and Pos the second; whichever was not given comes from
        // m_places.
        addRect(hasPlotRect() && !isInner ? m_places.plot : rect);
        block([&] {
            writePos(kOfParent, kOfParent, hasPlotRect() && isInner ? m_places.withAxes : rect);
            if (m_chart.isNotPie()) {
                if (axisGroup == 0)
                    writePrimaryAxes();
                else
                    writeSecondaryAxes();
            }
            // The plot area is written once, with the first axis group. A pie gets it if it can be
            // seen.
            if (axisGroup == 0 && (m_chart.isNotPie() || !m_data.plotArea.isInvisible())) {
                beginRecord(PlotArea);
                writeFrame(m_data.plotArea);
            }
            // The number runs over the groups of both axis groups, since the series refer to it.
            for (size_t number = 0; number < m_chart.groups.size(); ++number) {
                if (m_chart.groups[number].axisGroup == axisGroup) writeGroup(m_chart.groups[number], number);
            }
        });
    }

    void writeAxisTitle(const xlsChartAxis& axis, TextOwner owner) const {
        if (axis.hasTitleText()) writeTitle(*axis.title, axis.title->text, {owner});
    }

    void writePrimaryAxes() const {
        // Those that are left out would get the looks of older charts: grey walls on a dark floor.
        const xlsChartFrameFormat backWall = m_data.backWall.value_or(xlsChartFrameFormat::invisible()),
                                  floor = m_data.floor.value_or(xlsChartFrameFormat{NoFill()});
        // Null in a flat chart, so that no wall is written. The back wall goes with the category
        // axis, the floor with the value axis.
        const auto wall = [&](const xlsChartFrameFormat& frame) { return m_data.is3D ? &frame : nullptr; };
        const bool hasDepth = m_data.is3D && m_data.seriesAxis;
        writeAxis(m_data.categoryAxis, AxisKind::category, m_chart.hasXValues(0), wall(backWall));
        writeAxis(m_data.valueAxis, AxisKind::value, true, wall(floor));
        if (hasDepth) writeAxis(*m_data.seriesAxis, AxisKind::series, false, nullptr);
        writeAxisTitle(m_data.categoryAxis, kCategoryAxisTitle);
        writeAxisTitle(m_data.valueAxis, kValueAxisTitle);
        if (hasDepth) writeAxisTitle(*m_data.seriesAxis, kSeriesAxisTitle);
    }

    // Requires a secondary value axis; write() calls this when hasSecondaryAxis() holds.
    void writeSecondaryAxes() const {
        const xlsChartAxis categories = m_chart.secondaryCategoryAxis();
        writeAxis(categories, AxisKind::category, m_chart.hasXValues(1), nullptr);
        writeAxis(*m_data.secondaryValueAxis, AxisKind::value, true, nullptr);
        writeAxisTitle(categories, kCategoryAxisTitle);
        writeAxisTitle(*m_data.secondaryValueAxis, kValueAxisTitle);
    }

    void writeOfPie() const {
        const xlsChartOfPie& ofPie = m_data.ofPie;
        beginRecord(BopPop)
            .u8(AtBit(0, ofPie.kind))
            .u8(ofPie.splitType == SplitType::position && !ofPie.splitPosition)
            .u16(AtBit(0, ofPie.splitType));
        m_records.u16(ofPie.splitPosition.value_or(0))
            .u16(ofPie.splitPercent)
            .u16(ofPie.secondPlotSize)
            .u16(ofPie.gapWidth)
            .f64(ofPie.splitValue)
            .u16(0);
        if (ofPie.splitType != SplitType::custom) return;
        // One bit for each value, and one more for the point that stands for the second plot.
        const int32_t bitCount =
            static_cast<int32_t>(
                itemsOf(m_chart.order.empty() ? 0 : m_chart.order.front(), ValueKind::values).size()) +
            1;
        std::vector<uint8_t> bits((bitCount + 7) / 8);
        for (int32_t point : ofPie.customSplit) {
            // The padding is in front. With 5 values there are 6 bits in one byte and 2 bits of
            // padding: point 0 becomes bit 2, or 0x20, and point 4 becomes 0x02. The last bit
            // stays 0.
            const int32_t bit = point + (8 - bitCount % 8) % 8;
            if (point >= 0 && point + 1 < bitCount) bits[bit / 8] |= 0x80 >> bit % 8;
        }
        beginRecord(BopPopCustom).u16(bitCount).bytes(bits);
    }

    void writeType(const xlsChartTypeGroup& group) const {
        const bool isStacked = group.grouping != Grouping::standard;
        // Percent stacking sets both bits, which gives 3. Bar records have the direction in bit 0,
        // so there it becomes 6 for columns and 7 for bars.
        const uint32_t stacking = AtBit(0, isStacked) | AtBit(1, group.grouping == Grouping::percentStacked);
        if (IsColumnOrBar(group.type)) {
            beginRecord(Bar)
                .u16(isStacked ? -100 : group.spaces.seriesSpacing)
                .u16(group.spaces.gapWidth)
                .u16(AtBit(0, group.type == ChartType::bar) | stacking << 1);
        } else if (isCategoryChart(group.type)) {
            beginRecord(group.type == ChartType::line ? Line : Area).u16(stacking);
        } else if (m_chart.type == ChartType::pie && m_data.ofPie.kind != OfPieKind::none) {
            // Tests the type of the chart, not of the group, and has to come before the plain pie,
            // which would match too.
            writeOfPie();
        } else if (IsPieOrDoughnut(group.type)) {
            beginRecord(Pie)
                .u16(m_data.firstSliceAngle)
                .u16(group.type == ChartType::doughnut ? m_data.holeSize : 0)
                .u16(AtBit(1, m_data.leaderLines.isVisible()));
        } else if (IsScatterOrBubble(group.type)) {
            // Bubble charts share this record with scatter charts; bit 0 of the last field tells
            // them apart.
            beginRecord(Scatter).u16(m_data.bubbleScale).u16(AtBit(0, m_data.bubbleSizeMode));
            m_records.u16(AtBit(0, group.type == ChartType::bubble) | AtBit(1, m_data.showNegativeBubbles));
        } else if (group.type == ChartType::radar) {
            beginRecord(m_data.isFilledRadar() ? RadarArea : Radar).u16(m_data.radarAxisLabels).u16(0);
        } else {
            beginRecord(Surf).u16(AtBit(0, !m_data.wireframe) | AtBit(1, m_data.phongShading));
        }
    }

    void writeView3D(const xlsChartTypeGroup& group) const {
        const xlsChartView3D& view = m_data.view3D;
        // A contour chart is a surface seen from straight above: rotation 0 and elevation 90. A
        // pie uses the angle of its first slice as the rotation, unless rotatesPie is set.
        const bool isContour = group.type == ChartType::surface && m_data.contour,
                   notAPie = m_chart.isNotPie();
        beginRecord(Chart3d)
            .u16(isContour                    ? 0
                 : notAPie || view.rotatesPie ? view.rotation
                                              : m_data.firstSliceAngle)
            .u16(isContour ? 90 : view.elevation);
        m_records.u16(std::min(view.perspective, 100))
            .u16(view.heightPercent)
            .u16(view.depthPercent)
            .u16(view.gapDepth);
        // For a pie all these bits are 0. Clustering counts for columns and bars that are not
        // stacked.
        m_records.u16(
            AtBit(0, view.perspectiveMode && notAPie) |
            AtBit(1, m_data.clustered && IsColumnOrBar(group.type) && group.grouping == Grouping::standard) |
            AtBit(2, view.autoHeight && notAPie) | AtBit(4, notAPie));
    }

    void writeGroup(const xlsChartTypeGroup& group, size_t number) const {
        beginRecord(ChartFormat)
            .zeros(16)
            .u16(m_chart.variesColorsByPoint() && group.type != ChartType::surface)
            .u16(number);
        block([&] {
            writeType(group);
            beginRecord(CrtLink).zeros(10);
            if (m_data.is3D) writeView3D(group);
            // The legend is that of the whole chart, but is nested in a type group, so the first
            // one takes it.
            if (number == 0 && m_chart.legend.shown) writeLegend();
            const bool isLine = group.type == ChartType::line && !m_data.is3D;
            // The two DropBar records have no field for their direction: the first is for up bars,
            // the second for down bars.
            for (const xlsChartFrameFormat* bars : {&m_data.upBars, &m_data.downBars}) {
                if (isLine && m_data.upDownBars)
                    beginRecord(DropBar).u16(m_data.upDownGapWidth), block([&] { writeLineAndFill(*bars); });
            }
            const auto writeLines = [&](GroupLine kind, const xlsChartLines& lines) {
                if (lines.isVisible()) {
                    beginRecord(CrtLine).u16(kind);
                    writeLine(lines.line);
                }
            };
            if (group.type == ChartType::line || group.type == ChartType::area)
                writeLines(kDropLines, m_data.dropLines);
            if (isLine) writeLines(kHighLowLines, m_data.highLowLines);
            if (IsColumnOrBar(group.type) || group.type == ChartType::pie)
                writeLines(kSeriesLines, m_data.seriesLines);
            if (group.type == ChartType::pie) writeLines(kLeaderLines, m_data.leaderLines);
        });
    }

    // ---- Texts

    // That of the legend, from its place in chart units. [MS-XLS] 2.4.66
    uint32_t layoutChecksum(const SheetRect& rect) const {
        // Lets a reader check that the layout still matches the legend, so it must be computed
        // from the same rectangle that writeLegend puts into the records.
        const SheetRect frame = m_object.frameInTwips();
        const auto pixels = [](int32_t units, int32_t twips) {
            constexpr int32_t kBorder = 8;  // points
            // Pixels at 96 per inch. A frame 7200 twips wide is 360 points: (360 - 8) * 96 / 72 +
            // 1 gives 470 in whole numbers, and half of the chart units then 235.
            const int32_t whole = (WholePoints(twips) - kBorder) * 96 / 72 + 1;
            return static_cast<int32_t>(1.0 * units * whole / xlsChartManualLayout::kChartUnits + 0.5);
        };
        return (m_chart.legend.frame.frameFlags & 1) ^ rect.x ^ rect.y ^ pixels(rect.width, frame.width) ^
               pixels(rect.height, frame.height);
    }

    // [MS-XLS] 2.4.152
    void writeLegend() const {
        constexpr uint16_t kDocked = 0x0F, kPlaced = 0x02, kNotDocked = 7,
                           kUnits = xlsChartManualLayout::kChartUnits;
        const xlsChartLegend& legend = m_chart.legend;
        // There are three cases: docked at a side, placed with an automatic size, and placed with
        // its own size. The last implies the second.
        const bool isPlaced = legend.layout.hasRect() && !legend.layout.autoPosition,
                   isSized = isPlaced && !legend.layout.autoSize;
        const SheetRect rect = isPlaced ? legend.layout.rect : m_places.legend,
                        frame = m_object.frameInTwips();
        // Half the chart units in a frame of 7200 twips are 180 points. Without a size of its own,
        // the legend gets 0, together with kOfParent below.
        const auto points = [&](int32_t units, int32_t twips) {
            return isSized ? ToInt(1.0 * units / kUnits * twips / kTwipsPerPoint) : 0;
        };
        // Entries are stacked in a column in all positions except top and bottom.
        const bool isUpright =
            legend.position != LegendPosition::top && legend.position != LegendPosition::bottom;
        beginRecord(Legend);
        addRect(rect);
        m_records.u8(isPlaced ? kNotDocked : AtBit(0, legend.position))
            .u8(1)
            .u16((isPlaced ? kPlaced : kDocked) | AtBit(4, isUpright));
        block([&] {
            writePos(kOfChart, isSized ? kInPoints : kOfParent,
                     {rect.x, rect.y, points(rect.width, frame.width), points(rect.height, frame.height)});
            writeTextLook(legend);
            writeFrame(legend.frame);
            writeLayout(legend.layout, layoutChecksum(rect),
                        static_cast<uint16_t>(AtBit(1, legend.position)));
            if (legend.overlay) writeToken(kTokensOfLegend, kOverlayToken, true);
        });
    }

    // [MS-XLS] Dat. The names of the series are written as a legend.
    void writeDataTable(const xlsChartDataTable& table) const {
        constexpr uint16_t kUprightInTable = 0x3F;
        beginRecord(Dat).u16(AtBit(0, table.hasRowLines) | AtBit(1, table.hasColumnLines) |
                             AtBit(2, table.hasOutline) | AtBit(3, table.showsKeys));
        block([&] {
            // Dat itself has flags alone; the look of the text and the frame of the table hang
            // from this Legend.
            beginRecord(Legend).zeros(16).u8(AtBit(0, LegendPosition::right)).u8(1).u16(kUprightInTable);
            block([&] {
                writePos(kOfChart, kOfParent, {0, 0, 0, 0});
                writeTextLook(table);
                writeFrame(table.frame);
            });
        });
    }

    void writeTexts() const {
        // Without a title record, the name of the series would be shown as the title.
        const bool isDeleted = !m_chart.title.hasText();
        // An automatic title that comes from a series name with a source is written without text,
        // so the name is not frozen in the title. The refs are looked at last, as front() needs a
        // series.
        const bool showsName = m_chart.hasAutomaticTitle() &&
                               m_chart.isNamedBySeries(m_object.getSeriesCount()) &&
                               !m_object.refs.front()[ValueKind::name].isEmpty();
        // A deleted title needs a record just where the name of a single series would otherwise
        // take its place.
        if (!isDeleted || m_chart.isNamedBySeries(m_chart.valueSeriesCount))
            writeTitle(m_chart.title, showsName ? RefString() : ChartValues(m_object.chart).titleText(),
                       {kChartTitle}, isDeleted);
        // Counts along the whole order, also past series without labels, because the labels refer
        // to this number.
        for (int32_t number = 0; int32_t index : m_chart.order) {
            const xlsChartSeries& series = m_chart.seriesAt(index);
            const auto write = [&](const xlsChartDataLabel& label, int32_t point) {
                // Positions set by hand are dropped in 3D charts other than pies.
                const bool isAutomatic =
                    label.position == LabelPosition::automatic || (m_data.is3D && m_chart.isNotPie());
                writeLabel(label, isAutomatic ? LabelPosition::automatic : m_chart.getPosition(label, series),
                           {kDataLabel, number, point});
            };
            if (series.trendline ? series.trendline->hasLabel() : series.label.hasContent())
                write(series.label, kWholeSeries);
            for (const auto& [point, format] : series.points) {
                if (format.label) write(*format.label, point);
            }
            ++number;
        }
    }

    BiffRecordWriter& m_records;
    SaveState& m_save;
    const xlsChartObject& m_object;
    const SavedChart& m_chart;
    const xlsChartData& m_data;
    // Computed in the constructor by errorSeries(), which reads m_chart. Fields are initialized in
    // the order of their declaration, so m_chart must stay above; likewise m_data, which
    // hasPlotRect() needs for m_places.
    const std::vector<ErrorSeries> m_errorSeries;
    const DrawnPlaces m_places;  // only where the plot was placed by hand
};

// The format has no fields in labels, which therefore get the text that they show now.
void FillInLabels(const xlsChart& chart, SavedChart& saved) {
    // The values come from the original chart, while the texts go into the saved copy;
    // series->index connects the two.
    const ChartValues values(chart);
    for (const SeriesValues* series : values.plotted()) {
        const bool isPie = IsPieOrDoughnut(series->type);
        // Stays empty for other types, and is read under the same condition below.
        const std::vector<int32_t> percentages = isPie ? WholePercentages(*series) : std::vector<int32_t>();
        const double total = series->sumValues();
        for (auto& [point, format] : saved.data.getItem(series->index)->points) {
            // Labels without a pattern are left as they are, and points without a value have
            // nothing to show.
            if (!format.label || format.label->pattern.isEmpty() || !series->has(point)) continue;
            LabelFacts facts = FactsOf(values, *series, point);
            if (isPie) {
                // A value of -2 with a total of 8 gives a share of 0.25. A total of 0 gives 0 and
                // no division.
                facts.share = DivOrZero(std::abs(facts.value), total);
                facts.percent = percentages[point];
            }
            format.label->text = RefString(buildLabelText(values, *series, *format.label, facts).text);
        }
    }
}

// The format does not turn them automatically.
void TurnTitles(SavedChart& chart) {
    const auto turn = [](auto& title) {
        // Turns just those that are automatic and still level; an angle that was set stays.
        if (title && title->autoRotate && title->rotation == 0) title->rotation = 90;
    };
    for (const AxisId id :
         {AxisId::category, AxisId::value, AxisId::secondaryCategory, AxisId::secondaryValue}) {
        xlsChartAxis* axis = chart.data.getAxis(id);
        if (!axis || !chart.isVertical(id)) continue;
        turn(axis->title);
        turn(axis->valueScale.displayUnitsLabel);
    }
}

void CountInShares(SavedChart& chart) {
    for (const AxisId id : {AxisId::value, AxisId::secondaryValue}) {
        // The condition becomes 0 or 1, the number of the axis group. The first type group found
        // on that axis decides.
        const auto group = std::ranges::find(chart.groups, int32_t{id == AxisId::secondaryValue},
                                             &xlsChartTypeGroup::axisGroup);
        if (group != chart.groups.end() && group->grouping == Grouping::percentStacked)
            MultiplyUnits(chart.data.getAxis(id)->valueScale, 0.01);
    }
}

}  // namespace

// Returns a separate form of the chart, which WriteChart can change without touching the object.
SavedChart SavedFormInXls(const xlsChartObject& object) {
    return object.savedForm(AutoFormat(object.chart).usesStyleColors());
}

// The titles are placed before TurnTitles, so PlaceTitles still sees their original rotation. All
// changes must be done before the writer is made, as it computes its error series and places in
// the constructor.
void WriteChart(BiffRecordWriter& records, SaveState& save, const xlsChartObject& object) {
    SavedChart chart = SavedFormInXls(object);
    FillInLabels(object.chart, chart);
    TitlePlaces titles = PlaceTitles(object, chart);
    TurnTitles(chart);
    CountInShares(chart);
    // The file also has what an automatic axis chooses.
    for (const AxisId id : {AxisId::category, AxisId::secondaryCategory}) {
        xlsChartAxis* axis = chart.data.getAxis(id);
        const sheet::xlsNumberFormat* format = object.getSourceFormat(
            chart.firstSeriesOn(id == AxisId::secondaryCategory), ValueKind::categories);
        // Decides what the automatic choice would be: categories whose source format has a date
        // make it a date axis. The axis or the format can be missing, and then nothing changes.
        if (axis && axis->categoryScale.autoDateAxis && format && format->hasDate())
            axis->categoryScale.isDateAxis = true;
    }
    BiffChartWriter(records, save, object, chart, std::move(titles)).write();
}

// WriteChart writes the content alone, so the BOF and Eof that make it a substream are added here.
void WriteEmbeddedChart(BiffRecordWriter& records, SaveState& save, const xlsChartObject& object) {
    WriteBof(records, Substream::Chart);
    WriteChart(records, save, object);
    records.beginRecord(Record::Eof);
}

}  // namespace kx::xls
