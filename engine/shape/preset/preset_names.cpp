/*
 * Maps preset names to type numbers and back through one constant table, which both directions
 * share. The table is sorted by name, so the lookup by name is a binary search, while the lookup
 * by number has to scan. The two lookups fail differently: an unknown name becomes a rectangle, an
 * unknown number an empty name. They are not exact inverses, because two names can share a number.
 * Nothing here changes at run time, so calls need no order and no locking.
 */
#include "engine/shape/preset/preset_names.h"

#include <algorithm>
#include <iterator>

namespace kx {

namespace {

// Both the number of the "rect" entry in the table and the result for names that are not found. If
// that entry ever got another number, this constant would have to change with it.
constexpr int32_t kRectangle = 1;

// One row of the table. It sits in the unnamed namespace and shares its name with kx::NamedPreset
// from preset_dispatch.h; including that header here would make the name ambiguous in the
// functions below.
struct NamedPreset {
    // The sort key, compared by character code, so digits come before capitals and capitals before
    // small letters: "noSmoking" stands before "nonIsoscelesTrapezoid" because 'S' is less than
    // 'n'. A new row in the wrong place fails the static_assert. The view refers to a string
    // literal, so it stays valid for the whole program, also when it is handed to a caller.
    std::string_view name;
    // Need not be unique: "line" and "lineInv" both have 20. The rows are not ordered by this
    // number, so it cannot be used for a binary search.
    int32_t type;
};

// clang-format off
constexpr NamedPreset kPresets[] = {
    {"accentBorderCallout1", 50}, {"accentBorderCallout2", 51}, {"accentBorderCallout3", 52},
    {"accentCallout1", 44}, {"accentCallout2", 45}, {"accentCallout3", 46},
    {"actionButtonBackPrevious", 194}, {"actionButtonBeginning", 196}, {"actionButtonBlank", 189},
    {"actionButtonDocument", 198}, {"actionButtonEnd", 195}, {"actionButtonForwardNext", 193},
    {"actionButtonHelp", 191}, {"actionButtonHome", 190}, {"actionButtonInformation", 192},
    {"actionButtonMovie", 200}, {"actionButtonReturn", 197}, {"actionButtonSound", 199}, {"arc", 19},
    {"bentArrow", 91}, {"bentConnector2", 33}, {"bentConnector3", 34}, {"bentConnector4", 35},
    {"bentConnector5", 36}, {"bentUpArrow", 90}, {"bevel", 84}, {"blockArc", 95}, {"borderCallout1", 47},
    {"borderCallout2", 48}, {"borderCallout3", 49}, {"bracePair", 186}, {"bracketPair", 185},
    {"callout1", 41}, {"callout2", 42}, {"callout3", 43}, {"can", 22}, {"chartPlus", 342}, {"chartStar", 343},
    {"chartX", 344}, {"chevron", 55}, {"chord", 317}, {"circularArrow", 99}, {"cloud", 323},
    {"cloudCallout", 106}, {"conn", 212}, {"corner", 321}, {"cornerTabs", 339}, {"cube", 16},
    {"curvedConnector2", 37}, {"curvedConnector3", 38}, {"curvedConnector4", 39},
    {"curvedConnector5", 40}, {"curvedDownArrow", 105}, {"curvedLeftArrow", 103},
    {"curvedRightArrow", 102}, {"curvedUpArrow", 104}, {"decagon", 314}, {"diagStripe", 322},
    {"diamond", 4}, {"dodecagon", 315}, {"donut", 23}, {"doubleWave", 188}, {"downArrow", 67},
    {"downArrowCallout", 80}, {"ellipse", 3}, {"ellipseRibbon", 107}, {"ellipseRibbon2", 108},
    {"flowChartAlternateProcess", 176}, {"flowChartCollate", 125}, {"flowChartConnector", 120},
    {"flowChartDecision", 110}, {"flowChartDelay", 135}, {"flowChartDisplay", 134},
    {"flowChartDocument", 114}, {"flowChartExtract", 127}, {"flowChartInputOutput", 111},
    {"flowChartInternalStorage", 113}, {"flowChartMagneticDisk", 132}, {"flowChartMagneticDrum", 133},
    {"flowChartMagneticTape", 131}, {"flowChartManualInput", 118}, {"flowChartManualOperation", 119},
    {"flowChartMerge", 128}, {"flowChartMultidocument", 115}, {"flowChartOfflineStorage", 129},
    {"flowChartOffpageConnector", 177}, {"flowChartOnlineStorage", 130}, {"flowChartOr", 124},
    {"flowChartPredefinedProcess", 112}, {"flowChartPreparation", 117}, {"flowChartProcess", 109},
    {"flowChartPunchedCard", 121}, {"flowChartPunchedTape", 122}, {"flowChartSort", 126},
    {"flowChartSummingJunction", 123}, {"flowChartTerminator", 116}, {"foldedCorner", 65}, {"frame", 319},
    {"funnel", 331}, {"gear6", 333}, {"gear9", 332}, {"halfFrame", 320}, {"heart", 74}, {"heptagon", 313},
    {"hexagon", 9}, {"homePlate", 15}, {"horizontalScroll", 98}, {"irregularSeal1", 71},
    {"irregularSeal2", 72}, {"leftArrow", 66}, {"leftArrowCallout", 77}, {"leftBrace", 87},
    {"leftBracket", 85}, {"leftCircularArrow", 335}, {"leftRightArrow", 69},
    {"leftRightArrowCallout", 81}, {"leftRightCircularArrow", 328}, {"leftRightRibbon", 338},
    {"leftRightUpArrow", 182}, {"leftUpArrow", 89}, {"lightningBolt", 73}, {"line", 20}, {"lineInv", 20},
    {"mathDivide", 310}, {"mathEqual", 311}, {"mathMinus", 308}, {"mathMultiply", 309},
    {"mathNotEqual", 312}, {"mathPlus", 307}, {"moon", 184}, {"noSmoking", 57},
    {"nonIsoscelesTrapezoid", 337}, {"notchedRightArrow", 94}, {"octagon", 10}, {"parallelogram", 7},
    {"pentagon", 56}, {"pie", 316}, {"pieWedge", 336}, {"plaque", 21}, {"plaqueTabs", 340}, {"plus", 11},
    {"quadArrow", 76}, {"quadArrowCallout", 83}, {"rect", 1}, {"ribbon", 53}, {"ribbon2", 54},
    {"rightArrow", 13}, {"rightArrowCallout", 78}, {"rightBrace", 88}, {"rightBracket", 86},
    {"round1Rect", 304}, {"round2DiagRect", 306}, {"round2SameRect", 305}, {"roundRect", 2},
    {"rtTriangle", 6}, {"smileyFace", 96}, {"snip1Rect", 300}, {"snip2DiagRect", 302},
    {"snip2SameRect", 301}, {"snipRoundRect", 303}, {"squareTabs", 341}, {"star10", 326}, {"star12", 327},
    {"star16", 59}, {"star24", 92}, {"star32", 60}, {"star4", 187}, {"star5", 12}, {"star6", 324},
    {"star7", 325}, {"star8", 58}, {"straightConnector1", 32}, {"stripedRightArrow", 93}, {"sun", 183},
    {"swooshArrow", 334}, {"teardrop", 318}, {"textArchDownCurve", 145}, {"textArchDownPour", 149},
    {"textArchUpCurve", 144}, {"textArchUpPour", 148}, {"textButtonCurve", 147}, {"textButtonPour", 151},
    {"textCanDown", 175}, {"textCanUp", 174}, {"textCascadeDown", 155}, {"textCascadeUp", 154},
    {"textChevron", 140}, {"textChevronInverted", 141}, {"textCircleCurve", 146}, {"textCirclePour", 150},
    {"textCurveDown", 153}, {"textCurveUp", 152}, {"textDeflate", 161}, {"textDeflateBottom", 163},
    {"textDeflateInflate", 166}, {"textDeflateInflateDeflate", 167}, {"textDeflateTop", 165},
    {"textFadeDown", 171}, {"textFadeLeft", 169}, {"textFadeRight", 168}, {"textFadeUp", 170},
    {"textInflate", 160}, {"textInflateBottom", 162}, {"textInflateTop", 164}, {"textPlain", 136},
    {"textRingInside", 142}, {"textRingOutside", 143}, {"textSlantDown", 173}, {"textSlantUp", 172},
    {"textStop", 137}, {"textTriangle", 138}, {"textTriangleInverted", 139}, {"textWave1", 156},
    {"textWave2", 157}, {"textWave3", 158}, {"textWave4", 159}, {"trapezoid", 8}, {"triangle", 5},
    {"upArrow", 68}, {"upArrowCallout", 79}, {"upDownArrow", 70}, {"upDownArrowCallout", 82},
    {"uturnArrow", 101}, {"verticalScroll", 97}, {"wave", 64}, {"wedgeEllipseCallout", 63},
    {"wedgeRectCallout", 61}, {"wedgeRoundRectCallout", 62},
};
// clang-format on

static_assert(std::ranges::is_sorted(kPresets, {}, &NamedPreset::name));

}  // namespace

// The match is exact and depends on case. A caller cannot tell an unknown name from a real "rect",
// as both give 1; kNoPreset is not returned here. What sets "lineInv" apart from "line" is lost
// too, since both become 20, so a caller that needs the difference must look at the name itself.
int32_t presetTypeFromName(std::string_view name) {
    // Finds the first row whose name is not less than the given one, which is correct only while
    // the table is sorted. The iterator of a plain array is a pointer, hence the type of the
    // variable.
    const NamedPreset* found = std::ranges::lower_bound(kPresets, name, {}, &NamedPreset::name);
    // Not reaching the end does not mean a match: "star9" stops at "straightConnector1", the next
    // larger name, so the names must still be compared. The test for the end has to come first,
    // because a name after "wedgeRoundRectCallout" yields the end pointer, which must not be
    // dereferenced.
    return found != std::end(kPresets) && found->name == name ? found->type : kRectangle;
}

// Scans the table from the start, so the cost grows with the position of the row. The returned
// view refers to static text that the caller may keep. Converting a name to a number and back can
// change it: "lineInv" gives 20, and 20 gives "line".
std::string_view presetNameFromType(int32_t type) {
    // A shortcut for rectangles, which would otherwise be found only after passing all names
    // before "rect". The literal must stay equal to the name in the table, or the two directions
    // would disagree.
    if (type == kRectangle) return "rect";
    // The first match wins, so where numbers repeat, the order of the names decides: 20 gives
    // "line", as it is sorted before "lineInv".
    const NamedPreset* found = std::ranges::find(kPresets, type, &NamedPreset::type);
    // For a number without a row, such as kNoPreset, the view is default-constructed: its size is
    // 0 and its data() is null, so test it with empty() before passing the pointer on as a C
    // string.
    return found != std::end(kPresets) ? found->name : std::string_view();
}

}  // namespace kx
