// The records of a chart substream ([MS-XLS] 2.1.7.20.1) and their flags, for its reader and its writer.
#pragma once

#include <cstdint>

#include "engine/sheet/chart/model/chart_types.h"
#include "engine/sheet/paint/attributes.h"

namespace kx::xls {

// clang-format off
enum class ChartRecordId : uint16_t {
    // Ids below 0x0800 also occur in worksheets, those at 0x08xx are later extensions, and those
    // from 0x1001 on belong to charts.
    None = 0, Scl = 0x00A0, Dimensions = 0x0200, Blank = 0x0201, Number = 0x0203, Label = 0x0204,
    FrtWrapper = 0x0851, StartObject = 0x0854, EndObject = 0x0855, CatLab = 0x0856, YMult = 0x0857,
    DataLabExtContents = 0x086B, CrtLayout12 = 0x089D, CrtMlFrt = 0x089E, ShapePropsStream = 0x08A4,
    CrtLayout12A = 0x08A7,
    Units = 0x1001, Chart = 0x1002, Series = 0x1003, OldBrai = 0x1004, DataFormat = 0x1006,
    LineFormat = 0x1007,
    MarkerFormat = 0x1009, AreaFormat = 0x100A, PieFormat = 0x100B, AttachedLabel = 0x100C,
    SeriesText = 0x100D, ChartFormat = 0x1014, Legend = 0x1015, Bar = 0x1017, Line = 0x1018, Pie = 0x1019,
    Area = 0x101A, Scatter = 0x101B, CrtLine = 0x101C, Axis = 0x101D, Tick = 0x101E, ValueRange = 0x101F,
    CatSerRange = 0x1020, AxisLine = 0x1021, CrtLink = 0x1022, DefaultText = 0x1024, Text = 0x1025,
    FontX = 0x1026, ObjectLink = 0x1027, Frame = 0x1032, Begin = 0x1033, End = 0x1034, PlotArea = 0x1035,
    Chart3d = 0x103A, DropBar = 0x103D, Radar = 0x103E, Surf = 0x103F, RadarArea = 0x1040,
    AxisParent = 0x1041, LegendException = 0x1043, ShtProps = 0x1044, SerToCrt = 0x1045, AxesUsed = 0x1046,
    SerParent = 0x104A, SerAuxTrend = 0x104B, IFmtRecord = 0x104E, Pos = 0x104F, AlRuns = 0x1050,
    Brai = 0x1051, SerAuxErrBar = 0x105B, SerFmt = 0x105D, Chart3DBarShape = 0x105F, BopPop = 0x1061,
    AxcExt = 0x1062, Dat = 0x1063, PlotGrowth = 0x1064, SIIndex = 0x1065, GelFrame = 0x1066,
    BopPopCustom = 0x1067,
};
// clang-format on

namespace chart_codes {

// The greatest 16-bit value, so the index of a point can be 65534 at most.
constexpr uint16_t kWholeSeries = 0xFFFF;  // instead of the index of a point
// Bytes before the payload of an extension record. Offsets into the payload start here: in
// DataLabExtContents the shown contents are at 12, the length of the separator at 14 and its
// characters at 16.
constexpr size_t kFrtHeaderSize = 12;

// 2.4.156 LineFormat: the model's line styles by `lns`, and its flags.
constexpr int32_t kLineStyles[] = {kPenSolid,
                                   kPenDash,
                                   kPenDot,
                                   kPenDashDot,
                                   kPenLongDashDotDot,
                                   kPenNone,
                                   sheet::xlsLineAttr::kDarkGrey,
                                   sheet::xlsLineAttr::kMediumGrey,
                                   sheet::xlsLineAttr::kLightGrey};
// Weights in LineFormat run from -1 to 2. readLine clamps to that range, adds one and multiplies
// by this, so -1 gives 0 twips, 0 gives 20 and 2 gives 60.
constexpr int32_t kTwipsPerWeight = 20;
// kAutomatic is the lowest flag in LineFormat, AreaFormat and MarkerFormat alike, and leaves
// styles and colours at their defaults. kAxisOn counts in the LineFormat of the axis itself, where
// the axis is deleted if neither bit is set.
constexpr uint16_t kAutomatic = 0x01, kAxisOn = 0x04;
// 2.4.3 AreaFormat, 2.4.160 MarkerFormat
constexpr uint16_t kInvertNegative = 0x02, kMarkerNoFill = 0x10, kMarkerNoBorder = 0x20;
// That is 2 to 72 points. A stored size above zero is clamped to this range, so 10 becomes 40,
// while zero or less keeps the size that the marker already has.
constexpr int32_t kLeastMarker = 40, kGreatestMarker = 1440;  // twips
// 2.4.29 BRAI
enum SourceKind : uint8_t { kAutomaticSource, kLiteralSource, kCellSource };
// 2.4.250 SerAuxTrend: the halves of the NaN for a missing intercept
constexpr uint32_t kNoIntercept = 0xFFFFFFFF, kNoInterceptHigh = 0xFFFF0100;
// 2.4.128 Frame
constexpr uint16_t kShadowedFrame = 4;

// 2.4.182 ObjectLink
enum TextOwner : uint16_t {
    // The names count on from 1, so kDataLabel is 4, and a name put in between would shift the
    // codes after it. 5 and 6 are skipped, so the next one needs an explicit number.
    kChartTitle = 1,
    kValueAxisTitle,
    kCategoryAxisTitle,
    kDataLabel,
    kSeriesAxisTitle = 7,
    kDisplayUnitsLabel = 12
};
// 2.4.324 Text
enum TextFlags : uint16_t {
    // Flags at offset 24 of Text. kTextDeleted goes before the others: readLabel then shows
    // nothing and skips the rest of the block.
    kAutoColor = 0x0001,
    kTextValue = 0x0004,
    kAutoText = 0x0010,
    kGenerated = 0x0020,
    kTextDeleted = 0x0040,
    kTextCategoryAndPercent = 0x0800,
    kTextPercent = 0x1000,
    kTextBubbleSize = 0x2000,
    kTextCategory = 0x4000,
};
// 2.4.5 AttachedLabel
enum AttachedFlags : uint16_t {
    // The same contents have other bits here than in TextFlags, such as 0x01 instead of 0x04 for
    // the value, so each set has its own mapping to the model's flags.
    kAttachedValue = 0x01,
    kAttachedPercent = 0x02,
    kAttachedCategoryAndPercent = 0x04,
    kAttachedCategory = 0x10,
    kAttachedBubbleSize = 0x20,
    kAttachedSeriesName = 0x40,
};
// 2.4.12 AxisLine
enum AxisPart : uint16_t { kAxisItself, kMajorGrid, kMinorGrid, kWallsOrFloor };
// 2.4.68 CrtLine
enum GroupLine : uint16_t { kDropLines, kHighLowLines, kSeriesLines, kLeaderLines };
// 2.4.201 Pos
enum PositionMode : uint16_t { kInPoints = 1, kOfParent = 2, kOfChart = 5 };
// 2.4.261 ShtProps
constexpr uint16_t kManualSeries = 0x01, kPlotVisibleOnly = 0x02, kManualPlotArea = 0x08,
                   kUsesManualPlotArea = 0x10;
// 2.4.249 SerAuxErrBar, sertm
enum ErrorSide : uint8_t { kErrorRight = 1, kErrorLeft, kErrorUp, kErrorDown };
// Of the amounts on this side.
inline chart::ValueKind KindOf(ErrorSide side) { return chart::kErrorKinds[side - kErrorRight]; }
// 2.4.327 Tick
constexpr uint16_t kAutoRotation = 0x20;
// 2.4.356 YMult, by axmid
constexpr double kDisplayUnits[] = {1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e12};
// Without kUnitsLabelShown in the word at offset 14 of YMult no label is made, but the unit still
// scales the axis.
constexpr uint16_t kUnitsEnabled = 0x01, kUnitsLabelShown = 0x02;
// 2.4.267 StartObject
constexpr uint16_t kUnitsObject = 0x10;
// 2.4.70 CrtMlFrt: the elements to which its tokens belong, the types of their values, and their xmltkTags
enum TokenParent : uint16_t {
    kTokensOfChart = 2,
    kTokensOfAxis = 4,
    kTokensOfLegend = 15,
    kTokensOfText = 25
};
// Numbered by position, from 0 for start to 7 for blob, so the order must stay.
enum class TokenType : uint8_t { start, end, flag, real, number, text, code, blob };
// readAxis accepts a kLogBaseToken of 2 or more on a logarithmic scale, and joins the category
// levels if kNoLevelsToken is 1.
enum TokenTag : uint16_t { kLogBaseToken = 0, kStyleToken = 3, kNoLevelsToken = 46, kOverlayToken = 47 };

}  // namespace chart_codes
}  // namespace kx::xls
