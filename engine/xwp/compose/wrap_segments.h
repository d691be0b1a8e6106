// Frames that are in the way of text, and the stretches of a line that they leave free.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/model/wrap_rects.h"

namespace kx {

class CFrame;
class CLine;
class CPage;
class CWpDocument;

// Along the line: x in horizontal text, y in vertical text.
struct WrapSegment {
    int32_t start = 0;
    int32_t end = 0;

    int32_t width() const { return end - start; }
    friend bool operator==(const WrapSegment&, const WrapSegment&) = default;
};

// A gap must be wider than this to take text.
constexpr int32_t kMinSegmentWidth = 380;

// How far below its top a line must be free: its letters, and the descenders below them.
constexpr int32_t BandHeight(int32_t ascent) { return ascent + (ascent < 240 ? ascent / 4 : 60); }

bool IsWrapObstacle(const CFrame& frame);
// What a floating frame keeps free of text: its rectangle as it is turned, with its distances.
CWrapRect GetWrapObstacle(const CFrame& frame);
// Adds those that hang in the text of a frame, up to a line.
void collectWrapObstacles(const CWpDocument& document, const CFrame& frame, const CLine* end,
                          std::vector<CWrapRect>& obstacles);

bool Obstructs(const CWrapRect& obstacle, const VxRect& band);
// What the obstacles that overlap a horizontal band leave of it, from the left. None beside one that takes
// the whole width.
void SubtractObstacles(const VxRect& band, std::span<const CWrapRect> obstacles,
                       std::vector<WrapSegment>& segments);

// Those of a composed line, on the page. `lineRect` is its box between its indents. Never empty: a line that
// found no room has the whole of that.
std::vector<WrapSegment> getLineSegments(const CWpDocument& document, const CLine& line,
                                         const VxRect& lineRect);

}  // namespace kx
