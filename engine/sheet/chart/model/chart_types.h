// The codes and limits of charts. Their numbers are those of [MS-XLS] where it has one, and the same for the
// model, the readers and writers of every format, and the app.
#pragma once

#include <cstdint>

#include "engine/sheet/paint/attributes.h"
#include "engine/sheet/paint/sheet_rect.h"
#include "engine/sheet/style/color.h"

namespace kx::sheet {
class Painter;
class xlsNumberFormat;
class xlsWorkbook;
}  // namespace kx::sheet

namespace kx::chart {

using sheet::ColorValue;
using sheet::Painter;
using sheet::SheetRect;
using sheet::xlsFillAttr;
using sheet::xlsLineAttr;
using sheet::xlsNumberFormat;

constexpr int32_t kMaxSeries = 255;
constexpr int32_t kMaxPoints = 32000;  // of one series
constexpr int32_t kMaxCategoryLevels = 5;
constexpr int32_t kMaxValueAxes = 2;
constexpr int32_t kMaxExplosion = 400;  // percent of the radius

// Not entries of the palette, since a workbook may have others there.
constexpr ColorValue kBlack = sheet::ExplicitColor(0x000000);
constexpr ColorValue kWhite = sheet::ExplicitColor(0xFFFFFF);
constexpr ColorValue kSilver = sheet::ExplicitColor(0xC0C0C0);
constexpr ColorValue kGrey = sheet::ExplicitColor(0x808080);

enum class ChartType : int16_t {
    column,
    line,
    area,
    steppedArea,
    bar,    // horizontal columns
    stock,  // also every other combination: each series has a type of its own
    pie,    // also pie of pie and bar of pie
    doughnut,
    scatter,
    bubble,
    radar,
    surface,
};
constexpr int32_t kChartTypeCount = 12;

constexpr bool IsPieOrDoughnut(ChartType type) {
    return type == ChartType::pie || type == ChartType::doughnut;
}
constexpr bool IsColumnOrBar(ChartType type) { return type == ChartType::column || type == ChartType::bar; }
constexpr bool IsScatterOrBubble(ChartType type) {
    return type == ChartType::scatter || type == ChartType::bubble;
}
// These can be stacked.
constexpr bool isCategoryChart(ChartType type) { return type <= ChartType::bar; }

// What a tap can select.
enum class ItemKind : int16_t {
    none,
    chartArea,
    plot,
    legend,
    title,
    axis,
    majorGridlines,
    minorGridlines,
    series,
    labelGroup,
    point,
    dataLabel,
    leaderLines,
    highLowLines,
    dropLines,
    upBars,
    downBars,
};

enum class Grouping : uint8_t { standard, stacked, percentStacked };

// The formulas of a series. The first four are those of [MS-XLS] 2.4.29 BRAI. The others have the amounts of
// its custom error bars, and texts for its labels.
enum class ValueKind : uint8_t {
    name,
    values,
    categories,
    bubbleSizes,
    errorsRight,
    errorsLeft,
    errorsUp,
    errorsDown,
    labelTexts
};
inline constexpr ValueKind kErrorKinds[] = {ValueKind::errorsRight, ValueKind::errorsLeft,
                                            ValueKind::errorsUp, ValueKind::errorsDown};
inline constexpr size_t kValueKinds = 9;

// What a data label shows; the higher bits are only stored in files.
enum LabelBits : uint16_t {
    kShowSeriesName = 0x01,
    kShowCategory = 0x02,
    kShowValue = 0x04,
    kShowPercent = 0x08,
    kShowBubbleSize = 0x10,
    kShowCategoryAndPercent = 0x20,
    kLabelContent = 0x3F,
    kLabelAutomaticText = 0x40,
    kLabelDeleted = 0x80,
    kShowCell = 0x100,  // only as a field within a text
};

// [MS-XLS] 2.4.324 Text, dlp
enum class LabelPosition : int16_t {
    automatic,
    outsideEnd,
    insideEnd,
    centre,
    insideBase,
    above,
    below,
    left,
    right,
    bestFit,
};

enum class LegendPosition : int16_t { bottom, corner, top, right, left };

// [MS-XLS] 2.4.11 Axis
enum class AxisKind : int16_t { category, value, series };
// The axes of a chart, by their roles.
enum class AxisId : uint8_t { category, value, secondaryCategory, secondaryValue, series };
constexpr bool IsCategoryAxis(AxisId id) { return id == AxisId::category || id == AxisId::secondaryCategory; }

// [MS-XLS] 2.4.327 Tick
enum class TickType : int16_t { none, inside, outside, cross };
enum class TickLabelPosition : int16_t { none, low, high, nextToAxis };

// [MS-XLS] 2.5.46 DateUnit
enum class DateUnit : uint16_t { days, months, years };

// [MS-XLS] 2.4.160 MarkerFormat, and one more.
enum class MarkerType : int16_t {
    none,
    square,
    diamond,
    triangle,
    x,
    star,
    shortBar,
    longBar,
    circle,
    plus,
    triangleDown,
};

// How the points of a series are joined, or drawn.
enum class LineMode : int16_t { none, straight, smooth, bubble3D };

enum class BarShape : int16_t { box, cone, coneToMax, cylinder, pyramid, pyramidToMax };
enum class OfPieKind : int16_t { none, pie, bar };
// [MS-XLS] 2.4.23 BopPop
enum class SplitType : int16_t { position, value, percent, custom };
// The style of radar and scatter charts.
enum class RadarStyle : int16_t { standard, lineMarker, smoothMarker, marker, filled };
// [MS-XLS] 2.4.243 Scatter
enum class BubbleSizeMode : int16_t { area = 1, width };
// [MS-XLS] 2.4.261 ShtProps
enum class BlanksAs : int16_t { gaps, zero, interpolated };
// [MS-XLS] 2.4.250 SerAuxTrend, where a linear one is a polynomial of order 1.
enum class TrendType : uint8_t { polynomial, exponential, logarithmic, power, movingAverage, linear };

enum class HorizontalAlignment : uint16_t { left = 1, centre, right, justify, distributed };
enum class VerticalAlignment : int16_t { top = 1, centre, bottom };

// The rotation of a text: 0 to 90 degrees counter-clockwise, 91 to 180 for 1 to 90 clockwise, or this.
constexpr int16_t kStackedText = 255;
// Between that code and degrees counter-clockwise, -90 to 90.
constexpr int32_t DegreesOfRotation(int16_t code) {
    return code >= -90 && code <= 90 ? code : code > 90 && code <= 180 ? 90 - code : 0;
}
constexpr int16_t RotationOfDegrees(int32_t degrees) {
    return static_cast<int16_t>(degrees < -90 || degrees > 90 ? 0 : degrees < 0 ? 90 - degrees : degrees);
}

}  // namespace kx::chart
