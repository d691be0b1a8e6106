// Obstacles in the text (frames with text wrap), and the free segments of a line between them.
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

// The height of the free band that a line needs: for its letters and descenders.
constexpr int32_t BandHeight(int32_t ascent) { return ascent + (ascent < 240 ? ascent / 4 : 60); }

bool IsWrapObstacle(const CFrame& frame);
// The area that a floating frame keeps free of text: its rotated bounds with its distances.
CWrapRect GetWrapObstacle(const CFrame& frame);
// Adds the obstacles that are anchored in the text of a frame, up to a line.
void collectWrapObstacles(const CWpDocument& document, const CFrame& frame, const CLine* end,
                          std::vector<CWrapRect>& obstacles);

bool Obstructs(const CWrapRect& obstacle, const VxRect& band);
// The free segments of a horizontal band, from the left. None when an obstacle takes the whole width.
void SubtractObstacles(const VxRect& band, std::span<const CWrapRect> obstacles,
                       std::vector<WrapSegment>& segments);

// The segments of a composed line, in page coordinates. `lineRect` is its box between its indents, and the
// only segment of a line without free room.
std::vector<WrapSegment> getLineSegments(const CWpDocument& document, const CLine& line,
                                         const VxRect& lineRect);

}  // namespace kx
