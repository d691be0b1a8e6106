/*
 * Fills in the colours, lines and markers that a chart leaves automatic. The constructor settles
 * whether accents or the old palette supply the colours and how many series share them. For a
 * series or point, a colour is then chosen by colorOf, and the resolve methods put it only where
 * the format is automatic or lacks one. Colours depend on formatIndex rather than on the place in
 * the list, so deleting a series does not by itself recolour the others, though the count can
 * shift their shades.
 */
#include "engine/sheet/chart/model/auto_format.h"

#include <algorithm>
#include <cmath>

#include "engine/image/bitmap/rgb.h"
#include "engine/sheet/chart/model/chart_style.h"

namespace kx::chart {

using sheet::ExplicitColor;

namespace {

constexpr ThemeAccents kBuiltInAccents = {0x4F81BD, 0xC0504D, 0x9BBB59, 0x8064A2, 0x4BACC6, 0xF79646};
constexpr ThemeAccents kGreys = {0x616161, 0xB3B3B3, 0x818181, 0x505050, 0x959595, 0xDADADA};
constexpr int32_t kAccentCount = 6;
constexpr int32_t kSeriesLineWidth = 40;  // twips

// The fourth of the six rows of styles has the thickest lines, and the first row the thinnest.
int32_t LineWidthOfStyle(int32_t style) {
    constexpr int32_t kOfRow = 8, kThickest = 105, kThick = 75;
    // Styles 1 to 8 give 40, 25 to 32 give 105, and those between and after give 75.
    if (style <= kOfRow) return kSeriesLineWidth;
    const int32_t row = (style - 1) / kOfRow;
    return row == 3 ? kThickest : kThick;
}

// IEC 61966-2-1
double ToLinear(double value) {
    return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
}
double FromLinear(double light) {
    return light <= 0.0031308 ? light * 12.92 : 1.055 * std::pow(light, 1 / 2.4) - 0.055;
}

// The palette has eight colours for fills from 24 on, then eight for lines; further series use its other
// colours.
ColorValue PaletteColor(int32_t index) {
    constexpr int32_t kFirstFill = 24, kToTheEnd = 40, kCycle = 54;
    // Index 0 gives colour 24 and 39 gives 63; 40 to 53 continue from kFirstStandardColor, and 54
    // starts again at 24.
    index %= kCycle;
    return index < kToTheEnd ? kFirstFill + index : sheet::kFirstStandardColor + index - kToTheEnd;
}

}  // namespace

// Gives shade number step out of steps, from dark to light, mixed in linear light for each
// channel. One step gives 0 percent and leaves the colour as it is. With two steps the percentages
// are -23.3 and 23.3: the first shade keeps 76 percent of the light, the second goes 23 percent of
// the way to white. As step must be below steps, it stays within 70 percent either way.
uint32_t VaryColor(uint32_t rgb, int32_t step, int32_t steps) {
    const double percent = ((step + 1.0) / (steps + 1.0) * 200 - 100) * 0.7;
    uint32_t varied = 0;
    for (int shift : {0, 8, 16}) {
        double light = ToLinear((rgb >> shift & 0xFF) / 255.0);
        if (percent < 0) {
            light *= (std::trunc(percent - 0.67) + 100) / 100;
        } else {
            light += (1 - light) * std::trunc(percent) / 100;
        }
        varied |= static_cast<uint32_t>(FromLinear(std::clamp(light, 0.0, 1.0)) * 255 + 0.5) << shift;
    }
    return varied;
}

AutoFormat::AutoFormat(const xlsChart& chart) : m_chart(chart), m_variesByPoint(chart.variesColorsByPoint()) {
    if (const xlsChartHost* host = chart.getDataSource()) m_accents = host->getThemeAccents();
    // Charts with style colours but no theme from the host fall back on the built-in accents. If
    // m_accents is still empty, the palette is used.
    if (!m_accents && (chart.useStyleColors || chart.styleApplied)) m_accents = kBuiltInAccents;
    for (int32_t index : chart.data.plotOrder()) {
        const xlsChartSeries& series = *chart.data.findItem(index);
        // The highest format index plus one, not the number of series: indexes 0 and 4 give 5, so
        // that every index lies below the count. Trendlines take no colour from the row.
        if (!series.trendline)
            m_seriesCount = std::max(m_seriesCount, std::min(series.formatIndex, kMaxPoints) + 1);
    }
}

ColorValue AutoFormat::getDefaultSeriesColor(int32_t index, int32_t count) const {
    constexpr int32_t kGreyColumn = 1, kColourfulColumn = 2;

    index = std::clamp(index, 0, kMaxPoints);
    if (!m_accents) return PaletteColor(index);
    // Keeps the step below the number of steps for VaryColor, even if a caller passes too small a
    // count.
    count = std::max(count, index + 1);
    const int32_t column = StyleColumn(std::max(m_chart.style, 0));
    if (column != kGreyColumn && column != kColourfulColumn) {
        // Styles of one accent: column 3 takes the first accent, 4 the second, and column 0 the
        // last. All series are shades of it.
        const int32_t accent = column == 0 ? kAccentCount - 1 : column - kColourfulColumn - 1;
        return ExplicitColor(VaryColor((*m_accents)[accent], index, count));
    }
    uint32_t base = (column == kGreyColumn ? kGreys : *m_accents)[index % kAccentCount];
    if (column == kGreyColumn && IsDarkStyle(m_chart.style) && index % 3 == 0) {
        base = RgbOf(sheet::lightenColor(base, index / 3 + 240));
    }
    // Every six series make a round of the accents, and each round has its shade. Up to six series
    // show the plain accents; with eight there are two rounds, so series 1 is a darker second
    // accent and series 7 a lighter one.
    return ExplicitColor(VaryColor(base, index / kAccentCount, (count - 1) / kAccentCount + 1));
}

bool AutoFormat::variesByPoint(const xlsChartSeries& series) const {
    // A pie within a stock chart has its points coloured apart even when the chart as a whole does
    // not ask for it.
    return !series.trendline && (m_variesByPoint || (m_chart.type == ChartType::stock &&
                                                     m_chart.typeOf(series) == ChartType::pie));
}

bool AutoFormat::hasLineColors(const xlsChartSeries& series) const {
    return m_chart.isLineSeries(series) || m_chart.typeOf(series) == ChartType::scatter;
}

ColorValue AutoFormat::colorOf(const xlsChartSeries& series, int32_t index, int32_t count) const {
    constexpr int32_t kToLineColors = 8;
    if (usesStyleColors() || !hasLineColors(series)) return getDefaultSeriesColor(index, count);
    // In the palette the colours for lines lie eight further on: the first line gets colour 32
    // where the first column gets 24.
    return PaletteColor(std::clamp(index, 0, kMaxPoints) + kToLineColors);
}

xlsChartFrameFormat AutoFormat::resolve(xlsChartFrameFormat frame, const xlsChartSeries& series,
                                        ColorValue color) const {
    // Has to be noted before the next line puts a colour into an automatic fill, or each line
    // below would seem to have a fill of its own.
    const bool hasOwnFill = !frame.fill.automatic && frame.fill.isVisible();
    if (frame.fill.automatic) frame.fill = SolidFill(color);
    if (!frame.line.automatic) return frame;

    const ChartType type = m_chart.typeOf(series);
    if (series.trendline) {
        frame.line = SolidLine(IsDarkStyle(m_chart.style) ? kWhite : kBlack, kSeriesLineWidth / 2);
    } else if (hasLineColors(series)) {
        // A line series that has only a fill set draws its line in that colour, so the choice is
        // not lost.
        frame.line = SolidLine(hasOwnFill ? frame.fill.foreColor : color,
                               usesStyleColors() ? LineWidthOfStyle(m_chart.style) : kSeriesLineWidth);
    } else if (!usesStyleColors() && !IsColumnOrBar(type)) {
        // Without style colours, areas and pies get an outline, while columns and bars go without,
        // as do all fills with style colours.
        frame.line = SolidLine(sheet::kAutomaticForeground);
    } else {
        frame.line = NoLine();
    }
    return frame;
}

xlsChartFrameFormat AutoFormat::frameOf(const xlsChartSeries& series) const {
    return resolve(series.frame, series, colorOf(series, series.formatIndex, m_seriesCount));
}

// What the point sets itself wins over the series, and the series over the automatic colour.
// Opacity comes along only with the point's own fill, because it belongs to that fill.
xlsChartFrameFormat AutoFormat::frameOf(const xlsChartSeries& series, int32_t point, int32_t count) const {
    xlsChartFrameFormat frame = series.frame;
    if (const xlsChartDataPoint* own = series.findPoint(point)) {
        if (!own->frame.fill.automatic) {
            frame.fill = own->frame.fill;
            frame.opacity = own->frame.opacity;
        }
        if (!own->frame.line.automatic) frame.line = own->frame.line;
        if (own->frame.shadow) frame.shadow = own->frame.shadow;
    }
    const ColorValue color = variesByPoint(series) ? colorOf(series, point, count)
                                                   : colorOf(series, series.formatIndex, m_seriesCount);
    return resolve(std::move(frame), series, color);
}

xlsChartMarker AutoFormat::resolve(xlsChartMarker marker, const xlsChartSeries& series,
                                   ColorValue color) const {
    if (marker.automatic) {
        // The new marker drops any stored colours but keeps noBorder, which is read before the old
        // value is replaced.
        marker = {.type = xlsChartMarker::defaultType(series.formatIndex), .noBorder = marker.noBorder};
        // An automatic marker has the colour of its line.
        if (!series.frame.line.automatic && series.frame.line.isVisible()) color = series.frame.line.color;
    }
    // A marker with only one colour set keeps it and gets the automatic one for the other.
    if (!marker.fillColor) marker.fillColor = color;
    if (!marker.borderColor) marker.borderColor = color;
    marker.automatic = false;
    return marker;
}

xlsChartMarker AutoFormat::markerOf(const xlsChartSeries& series) const {
    return resolve(series.marker, series, colorOf(series, series.formatIndex, m_seriesCount));
}

xlsChartMarker AutoFormat::markerOf(const xlsChartSeries& series, int32_t point, int32_t count) const {
    const ColorValue color = variesByPoint(series) ? colorOf(series, point, count)
                                                   : colorOf(series, series.formatIndex, m_seriesCount);
    return resolve(series.markerOf(point), series, color);
}

xlsLineAttr AutoFormat::lineOf(const xlsLineAttr& line) const {
    // Only lines that are automatic and visible are replaced; hidden ones and those with a format
    // of their own pass unchanged.
    return line.automatic && line.isVisible() ? SolidLine(usesStyleColors() ? kGrey : kBlack) : line;
}

}  // namespace kx::chart
