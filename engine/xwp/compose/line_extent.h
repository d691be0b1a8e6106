// The available extent of lines in their frame. Lengths are along the line or across it, so they also apply
// to vertical text.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CLine;
class CWpDocument;

// The coordinate system of a frame's lines: they start at x = 0, and the first one is at y = 0.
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
// The room for an object in a paragraph, beside the label of its list, whichever line it comes to stand in.
int32_t getRoomForObjects(const CWpDocument& document, const CLine& line, int32_t columnWidth);

// The top of a line's box without obstacles: below the line before it, or at the top of the frame.
int32_t computeLineTop(const CWpDocument& document, const CFrame& frame, const CLine& line);
// The lower limit for lines: a column ends above the page's footer and its footnotes.
int32_t computeBottomLimit(const CFrame& frame);

// The overlap of a column with the page's header, and with its footnotes or else the footer.
int32_t getTopOverlap(const CFrame& column);
int32_t getBottomOverlap(const CFrame& column);

// From the top of the first line to the bottom of the last one that is placed; 0 without one.
int32_t getTextHeight(const CWpDocument& document, const CFrame& frame);
// The bottom of the last placed line with the inset below it; the frame's height without such a line.
int32_t getContentBottom(const CFrame& frame);

}  // namespace kx
