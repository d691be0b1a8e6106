// Where a reflowed page is cut into screens, so that paging through it cuts no line or picture in two.
//
// Places are those of the view's top left corner, in pixels from that of the page.
#pragma once

#include "engine/pdf4/text/reflow.h"

namespace kx::pdf {

class ReflowSegments {
public:
    explicit ReflowSegments(const ReflowedPage& page);

    // The screen that begins with the first thing that this one does not show whole. None at the end.
    std::optional<VxPoint> nextSegmentAfter(VxPoint place) const;
    // None at the start.
    std::optional<VxPoint> segmentBefore(VxPoint place) const;
    VxPoint lastSegment() const;

private:
    ReflowOptions m_options;
    std::vector<Box> m_segments;  // the lines, pictures and tables, in their order
};

}  // namespace kx::pdf
