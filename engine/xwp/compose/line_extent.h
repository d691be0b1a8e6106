// Where in its frame a line may be. Lengths run along the line or across it: in vertical text, down the
// frame and from its side.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CLine;
class CWpDocument;

// A frame as its lines see it: they run from x = 0 and follow each other from y = 0.
class FrameAxes {
public:
    explicit FrameAxes(const CFrame& frame);

    int32_t length = 0;  // along the lines
    int32_t depth = 0;   // across them
    // The insets at the start and end of the lines, before the first and after the last.
    int32_t insetStart = 0;
    int32_t insetEnd = 0;
    int32_t insetBefore = 0;
    int32_t insetAfter = 0;

    VxRect toLines(const VxRect& onPage) const;
    VxRect toPage(const VxRect& inLines) const;

private:
    VxRect m_frame;
    bool m_vertical;
    bool m_fromLeft;
    bool m_upwards;
};

struct LineExtent {
    int32_t start = 0;  // from the frame's edge
    int32_t width = 1;  // at least 1
};
// Between the insets and the paragraph's indents.
LineExtent getLineIndentAndWidth(const CWpDocument& document, const CFrame& frame, const CLine& line);

// Where the box of a line begins when nothing is in its way: below the line before it, or at the top.
int32_t computeLineTop(const CWpDocument& document, const CFrame& frame, const CLine& line);
// How far lines may reach: a column ends above the page's footer and its footnotes.
int32_t computeBottomLimit(const CFrame& frame);

// How far the page's header reaches into a column, and its footnotes or else the footer; 0 for not at all.
int32_t getTopOverlap(const CFrame& column);
int32_t getBottomOverlap(const CFrame& column);

// From the top of the first line to the bottom of the last one that is placed; 0 without one.
int32_t getTextHeight(const CWpDocument& document, const CFrame& frame);
// The bottom of that line with the inset below it; without one the frame's height.
int32_t getContentBottom(const CFrame& frame);

}  // namespace kx
