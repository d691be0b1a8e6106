/*
 * Converts between the app's integer codes and the engine's strokes, borders and arrowheads, in
 * both directions, by switches and small tables without any state. Borders share the pen style
 * mapping of drawings except for dots, and add a width that is sorted into thin and wide. Several
 * styles, widths and arrowheads share one code, so a line that is read as a code and written back
 * may change.
 */
#include "engine/xwp/object/line_codes.h"

#include <cstddef>
#include <iterator>

#include "engine/paint/pen_attributes.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/table/borders.h"

namespace kx {

namespace {

// These two are drawn like other pen styles, and have the same codes.
constexpr uint8_t kShortDot = 3, kShortDashDotDot = 9;

}  // namespace

// ---- Drawings

uint8_t PenStyleOfLineCode(int32_t code) {
    // kLineNone ends in the default and gives a solid pen, so a caller has to handle it first, as
    // BorderFromLineCode does.
    switch (code) {
        case kLineDashed:
            return kPenDash;
        case kLineDotted:
            return kShortDot;
        case kLineDashDot:
            return kPenDashDot;
        case kLineDashDotDot:
            return kShortDashDotDot;
        default:
            return kPenSolid;
    }
}

int32_t LineCodeOfStroke(const CStrokeAttr& line) {
    // Indexed by pen style, so the order is fixed: 3 and 9, the short styles above, give
    // kLineDotted and kLineDashDotDot.
    constexpr int32_t kCodes[] = {kLineNone,    kLineSolid,  kLineDotted,  kLineDotted,     kLineDashed,
                                  kLineDashDot, kLineDashed, kLineDashDot, kLineDashDotDot, kLineDashDotDot};
    if (line.kind == 0) return kLineNone;
    return line.style < std::size(kCodes) ? kCodes[line.style] : kLineSolid;
}

// ---- Borders

namespace {

constexpr int32_t kThin = 10, kWide = 60;  // twips

}  // namespace

CBorderLine BorderFromLineCode(int32_t code) {
    if (code == kLineNone) return {.dashStyle = 0, .compoundKind = 0, .width = 0};
    // Borders get the plain dot, drawings the short one.
    const uint8_t dashStyle = code == kLineDotted ? uint8_t{kPenDot} : PenStyleOfLineCode(code);
    return {.dashStyle = dashStyle, .width = code == kLineWide ? kWide : kThin};
}

int32_t LineCodeFromBorder(const CBorderLine& line) {
    constexpr struct {
        uint8_t dashStyle;
        int32_t thin, wide;
    } kCodes[] = {{kPenSolid, kLineThin, kLineWide}, {kPenDot, 17, 18},
                  {kShortDot, kLineDotted, 16},      {kPenDash, kLineDashed, 8},
                  {kPenDashDot, kLineDashDot, 10},   {kShortDashDotDot, kLineDashDotDot, 12}};
    for (const auto& [dashStyle, thin, wide] : kCodes) {
        // A dashed border of width 10 gives kLineDashed, one of width 11 gives 8.
        if (line.dashStyle == dashStyle) return line.width <= kThin ? thin : wide;
    }
    // A style that is not in the table is no line here, while LineCodeOfStroke makes it solid.
    return kLineNone;
}

int32_t DashCodeOfBorder(const CBorderLine& line) {
    switch (line.dashStyle) {
        case kPenSolid:
            return kLineSolid;
        case kPenDot:
        case kShortDot:
            return kLineDotted;
        case kPenDash:
            return kLineDashed;
        case kPenDashDot:
            return kLineDashDot;
        case kShortDashDotDot:
            return kLineDashDotDot;
        default:
            return kLineNone;
    }
}

// ---- Arrowheads

Arrowhead ArrowheadOfBit(int32_t bit) {
    constexpr uint8_t kMedium = 5;
    // Compared as a whole, not as a mask: 3, two bits at once, gives the empty arrowhead.
    switch (bit) {
        case kArrowTriangle:
            return {ArrowheadType::triangle, kMedium};
        case kArrowStealth:
            return {ArrowheadType::stealth, kMedium};
        case kArrowDiamond:
            return {ArrowheadType::diamond, kMedium};
        case kArrowOval:
            return {ArrowheadType::oval, kMedium};
        default:
            return {};
    }
}

int32_t BitOfArrowhead(const Arrowhead& arrow) {
    switch (arrow.type) {
        case ArrowheadType::triangle:
            return kArrowTriangle;
        // Open heads have no bit of their own. Sizes are dropped too, so an open head comes back
        // as a medium stealth one.
        case ArrowheadType::open:
        case ArrowheadType::stealth:
            return kArrowStealth;
        case ArrowheadType::diamond:
            return kArrowDiamond;
        case ArrowheadType::oval:
            return kArrowOval;
        default:
            return 0;
    }
}

}  // namespace kx
