// The names in chart parts for the codes of the model (ECMA-376 21.2.3), for reader and writer.
#pragma once

#include "engine/common/xml/xml_values.h"
#include "engine/sheet/chart/model/error_bars.h"

namespace kx::chart {

// The bounds within which convertMarker reads a size, which it then stores in twips: 2 to 72
// points are 40 to 1440 twips.
constexpr int32_t kLeastMarkerSize = 2, kGreatestMarkerSize = 72;  // points
// The prefix of a name that is defined for the whole workbook.
constexpr std::string_view kOwnWorkbook = "[0]!";

// In this and the tables below, a lookup of a name that is not listed gives no value. The caller
// then keeps what the model has or uses a default of its own, so a name is left out where that is
// the wanted result.
inline constexpr Named<TickType> kTicks[] = {{"none", TickType::none},
                                             {"in", TickType::inside},
                                             {"out", TickType::outside},
                                             {"cross", TickType::cross}};
// Places of the labels relative to the axis; "low" and "high" are the ends of the plot area, not
// of the value range of a label.
inline constexpr Named<TickLabelPosition> kLabelPlaces[] = {{"none", TickLabelPosition::none},
                                                            {"low", TickLabelPosition::low},
                                                            {"high", TickLabelPosition::high},
                                                            {"nextTo", TickLabelPosition::nextToAxis}};
inline constexpr Named<DateUnit> kDateUnits[] = {
    {"days", DateUnit::days}, {"months", DateUnit::months}, {"years", DateUnit::years}};
// Other alignments are not listed and thus give nothing.
inline constexpr Named<HorizontalAlignment> kAlignments[] = {{"l", HorizontalAlignment::left},
                                                             {"ctr", HorizontalAlignment::centre},
                                                             {"r", HorizontalAlignment::right}};
// The number that one displayed unit stands for: with "millions", 12,500,000 is 12.5 units.
inline constexpr Named<double> kDisplayUnits[] = {
    {"hundreds", 1e2},         {"thousands", 1e3}, {"tenThousands", 1e4},
    {"hundredThousands", 1e5}, {"millions", 1e6},  {"tenMillions", 1e7},
    {"hundredMillions", 1e8},  {"billions", 1e9},  {"trillions", 1e12}};
// The names and codes do not match word for word: "dot" is the short bar and "dash" the long one.
// For a name that is not listed, such as "auto", convertMarker takes the default type of the
// series if the marker was automatic.
inline constexpr Named<MarkerType> kMarkers[] = {
    {"none", MarkerType::none},         {"square", MarkerType::square}, {"diamond", MarkerType::diamond},
    {"triangle", MarkerType::triangle}, {"x", MarkerType::x},           {"star", MarkerType::star},
    {"dot", MarkerType::shortBar},      {"dash", MarkerType::longBar},  {"circle", MarkerType::circle},
    {"plus", MarkerType::plus}};
// readLabel changes the position only for a listed name, so a label without one keeps the position
// it had.
inline constexpr Named<LabelPosition> kLabelPositions[] = {{"outEnd", LabelPosition::outsideEnd},
                                                           {"inEnd", LabelPosition::insideEnd},
                                                           {"ctr", LabelPosition::centre},
                                                           {"inBase", LabelPosition::insideBase},
                                                           {"t", LabelPosition::above},
                                                           {"b", LabelPosition::below},
                                                           {"l", LabelPosition::left},
                                                           {"r", LabelPosition::right},
                                                           {"bestFit", LabelPosition::bestFit}};
// In the order of the schema.
inline constexpr Named<LabelBits> kLabelContents[] = {{"showVal", kShowValue},
                                                      {"showCatName", kShowCategory},
                                                      {"showSerName", kShowSeriesName},
                                                      {"showPercent", kShowPercent},
                                                      {"showBubbleSize", kShowBubbleSize}};
// Also decides which children of the plot area count as groups, so ReadChartPart passes over a
// name that is missing here. Several names share a code, which means that a code alone does not
// lead back to one name. What the code leaves out is read elsewhere: TypeOf finds horizontal bars
// by their direction, Is3D looks at the end of the name, and "ofPieChart" is compared by name.
inline constexpr Named<ChartType> kGroups[] = {
    {"barChart", ChartType::column},      {"bar3DChart", ChartType::column},
    {"lineChart", ChartType::line},       {"line3DChart", ChartType::line},
    {"areaChart", ChartType::area},       {"area3DChart", ChartType::area},
    {"pieChart", ChartType::pie},         {"pie3DChart", ChartType::pie},
    {"ofPieChart", ChartType::pie},       {"doughnutChart", ChartType::doughnut},
    {"scatterChart", ChartType::scatter}, {"bubbleChart", ChartType::bubble},
    {"radarChart", ChartType::radar},     {"stockChart", ChartType::line},
    {"surfaceChart", ChartType::surface}, {"surface3DChart", ChartType::surface}};
// "standard" and "clustered" are left out on purpose of the lookup: GroupingOf returns the
// standard grouping for both, and readType tells clustered bars apart by the text of the value.
inline constexpr Named<Grouping> kGroupings[] = {{"stacked", Grouping::stacked},
                                                 {"percentStacked", Grouping::percentStacked}};
// Used for the style of radar charts and of scatter charts alike, whose names overlap. One that is
// not listed leaves the model's style unchanged.
inline constexpr Named<RadarStyle> kRadarStyles[] = {{"lineMarker", RadarStyle::lineMarker},
                                                     {"smoothMarker", RadarStyle::smoothMarker},
                                                     {"marker", RadarStyle::marker},
                                                     {"filled", RadarStyle::filled}};
// The split type decides which field of the model the split position goes to, see ReadOfPie.
inline constexpr Named<SplitType> kSplitTypes[] = {{"pos", SplitType::position},
                                                   {"val", SplitType::value},
                                                   {"percent", SplitType::percent},
                                                   {"cust", SplitType::custom}};
// A legend without a listed position is placed on the right by convertLegend.
inline constexpr Named<LegendPosition> kLegendPositions[] = {{"r", LegendPosition::right},
                                                             {"b", LegendPosition::bottom},
                                                             {"tr", LegendPosition::corner},
                                                             {"t", LegendPosition::top},
                                                             {"l", LegendPosition::left}};
// How empty cells are drawn; without a listed name the model's setting stays.
inline constexpr Named<BlanksAs> kBlanks[] = {
    {"gap", BlanksAs::gaps}, {"zero", BlanksAs::zero}, {"span", BlanksAs::interpolated}};
inline constexpr Named<TrendType> kTrendTypes[] = {
    {"linear", TrendType::linear},   {"poly", TrendType::polynomial},
    {"exp", TrendType::exponential}, {"log", TrendType::logarithmic},
    {"power", TrendType::power},     {"movingAvg", TrendType::movingAverage}};
inline constexpr Named<ErrorAmount> kErrorAmounts[] = {{"fixedVal", ErrorAmount::fixed},
                                                       {"percentage", ErrorAmount::percentage},
                                                       {"stdDev", ErrorAmount::standardDeviation},
                                                       {"stdErr", ErrorAmount::standardError},
                                                       {"cust", ErrorAmount::custom}};
// Read from the group by convertChartGroup. Where several groups have a shape, that of the first
// one stays.
inline constexpr Named<BarShape> kBarShapes[] = {{"box", BarShape::box},
                                                 {"cone", BarShape::cone},
                                                 {"coneToMax", BarShape::coneToMax},
                                                 {"cylinder", BarShape::cylinder},
                                                 {"pyramid", BarShape::pyramid},
                                                 {"pyramidToMax", BarShape::pyramidToMax}};

}  // namespace kx::chart
