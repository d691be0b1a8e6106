// The codes of the app for lines: the dashes of drawings, the borders of cells, and arrowheads.
#pragma once

#include <cstdint>

namespace kx {

struct Arrowhead;
struct CBorderLine;
struct CStrokeAttr;

// Further codes up to 18 are wide borders of these kinds. Every unknown line is solid.
enum LineCode : int32_t {
    kLineNone = 0,
    kLineThin = 1,
    kLineWide = 2,
    kLineDashed = 3,
    kLineDotted = 4,
    kLineDashDot = 9,
    kLineDashDotDot = 11,
    kLineMixed = 14,  // several lines that differ
    kLineSolid = 15,
};

uint8_t PenStyleOfLineCode(int32_t code);
int32_t LineCodeOfStroke(const CStrokeAttr& line);

CBorderLine BorderFromLineCode(int32_t code);
int32_t LineCodeFromBorder(const CBorderLine& line);
// The same without the width: dashed, dotted, with dashes and dots, or solid.
int32_t DashCodeOfBorder(const CBorderLine& line);

// 0 is no arrowhead.
enum ArrowBit : int32_t { kArrowTriangle = 1, kArrowStealth = 2, kArrowDiamond = 4, kArrowOval = 8 };
Arrowhead ArrowheadOfBit(int32_t bit);
int32_t BitOfArrowhead(const Arrowhead& arrow);

}  // namespace kx
