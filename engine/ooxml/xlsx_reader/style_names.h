// What SpreadsheetML calls the values of cell formats (ECMA-376 18.18), for reading and writing.
#pragma once

#include "engine/common/xml/xml_values.h"
#include "engine/sheet/model/auto_filter.h"
#include "engine/sheet/style/border.h"
#include "engine/sheet/style/fill.h"
#include "engine/sheet/style/font.h"
#include "engine/sheet/style/xf.h"

namespace kx::xlsx {

inline constexpr Named<sheet::BorderStyle> kBorderStyles[] = {
    {"none", sheet::BorderStyle::none},
    {"thin", sheet::BorderStyle::thin},
    {"medium", sheet::BorderStyle::medium},
    {"dashed", sheet::BorderStyle::dashed},
    {"dotted", sheet::BorderStyle::dotted},
    {"thick", sheet::BorderStyle::thick},
    {"double", sheet::BorderStyle::doubleLine},
    {"hair", sheet::BorderStyle::hair},
    {"mediumDashed", sheet::BorderStyle::mediumDashed},
    {"dashDot", sheet::BorderStyle::dashDot},
    {"mediumDashDot", sheet::BorderStyle::mediumDashDot},
    {"dashDotDot", sheet::BorderStyle::dashDotDot},
    {"mediumDashDotDot", sheet::BorderStyle::mediumDashDotDot},
    {"slantDashDot", sheet::BorderStyle::slantDashDot},
};

inline constexpr Named<uint8_t> kFillPatterns[] = {
    {"none", 0},           {"solid", 1},          {"mediumGray", 2},   {"darkGray", 3},
    {"lightGray", 4},      {"darkHorizontal", 5}, {"darkVertical", 6}, {"darkDown", 7},
    {"darkUp", 8},         {"darkGrid", 9},       {"darkTrellis", 10}, {"lightHorizontal", 11},
    {"lightVertical", 12}, {"lightDown", 13},     {"lightUp", 14},     {"lightGrid", 15},
    {"lightTrellis", 16},  {"gray125", 17},       {"gray0625", 18},
};

// Sheets do not justify their text.
inline constexpr Named<sheet::HorizontalAlign> kHorizontalAlignments[] = {
    {"general", sheet::HorizontalAlign::general}, {"left", sheet::HorizontalAlign::left},
    {"center", sheet::HorizontalAlign::center},   {"right", sheet::HorizontalAlign::right},
    {"fill", sheet::HorizontalAlign::fill},       {"centerContinuous", sheet::HorizontalAlign::centerAcross},
    {"justify", sheet::HorizontalAlign::justify}, {"distributed", sheet::HorizontalAlign::distributed},
};

inline constexpr Named<sheet::VerticalAlign> kVerticalAlignments[] = {
    {"top", sheet::VerticalAlign::top},
    {"center", sheet::VerticalAlign::center},
    {"bottom", sheet::VerticalAlign::bottom},
    {"justify", sheet::VerticalAlign::justify},
    {"distributed", sheet::VerticalAlign::distributed},
};

inline constexpr Named<sheet::FontScript> kFontScripts[] = {
    {"baseline", sheet::FontScript::normal},
    {"superscript", sheet::FontScript::superscript},
    {"subscript", sheet::FontScript::subscript},
};

inline constexpr Named<sheet::FilterOperatorCode> kFilterOperators[] = {
    {"equal", sheet::FilterOperatorCode::equal},
    {"notEqual", sheet::FilterOperatorCode::notEqual},
    {"greaterThan", sheet::FilterOperatorCode::greaterThan},
    {"greaterThanOrEqual", sheet::FilterOperatorCode::greaterThanOrEqual},
    {"lessThan", sheet::FilterOperatorCode::lessThan},
    {"lessThanOrEqual", sheet::FilterOperatorCode::lessThanOrEqual},
};

// Of the headers and footers that only some pages have, in the order of XLS.
inline constexpr const char* kOtherHeaders[] = {"evenHeader", "evenFooter", "firstHeader", "firstFooter"};

// Of the days and times that a filter shows.
inline constexpr std::string_view kDateParts[] = {"year", "month", "day", "hour", "minute", "second"};

// In the order of XLS.
inline constexpr std::string_view kRuleComparisons[] = {
    "between",  "notBetween",         "equal",          "notEqual", "greaterThan",
    "lessThan", "greaterThanOrEqual", "lessThanOrEqual"};
inline constexpr std::string_view kValidationTypes[] = {"none", "whole", "decimal",    "list",
                                                        "date", "time",  "textLength", "custom"};
inline constexpr std::string_view kValidationErrors[] = {"stop", "warning", "information"};
inline constexpr std::string_view kThresholdKinds[] = {"",        "num",        "min", "max",
                                                       "percent", "percentile", "",    "formula"};
inline constexpr std::string_view kIconSets[] = {
    "3Arrows",        "3ArrowsGray", "3Flags",      "3TrafficLights1", "3TrafficLights2", "3Signs",
    "3Symbols",       "3Symbols2",   "4Arrows",     "4ArrowsGray",     "4RedToBlack",     "4Rating",
    "4TrafficLights", "5Arrows",     "5ArrowsGray", "5Rating",         "5Quarters"};

// Clockwise from the one that runs to the right.
constexpr int32_t kDegreesBetweenGradients = 45;
inline constexpr sheet::xlsFill::Kind kLinearGradients[] = {
    sheet::xlsFill::kHorizontalGradient, sheet::xlsFill::kDiagonalGradient, sheet::xlsFill::kVerticalGradient,
    sheet::xlsFill::kAntidiagonalGradient};

// Our extension of the workbook part. Column widths count digits, whose pixels the two formats reckon
// differently: with it a workbook that came from an XLS file keeps its look.
inline constexpr std::string_view kDigitWidthExtension = "urn:kxengine:digitWidth";

// Our extension of a table's filter. A sheet shows one filter, and of several tables it would be that of the
// first: this one has been passed over since the user turned off or moved the filter.
inline constexpr std::string_view kFilterNotShownExtension = "urn:kxengine:filterNotShown";

// Our extension of a cell. The headings of a table must be texts, all of them different, and this one is not:
// its element `content` has the value and the formula as a cell would.
inline constexpr std::string_view kHeadingContentExtension = "urn:kxengine:headingContent";

}  // namespace kx::xlsx
