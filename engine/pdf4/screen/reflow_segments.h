// Divides a reflowed page into screens for paging, without splitting a line or picture.
//
// Positions are those of the view's top left corner, in pixels from the top left corner of the page.
#pragma once

#include "engine/pdf4/text/reflow.h"

namespace kx::pdf {

class ReflowSegments {
public:
    explicit ReflowSegments(const ReflowedPage& page);

    // The screen that begins with the first line, picture or table that is not completely visible in this
    // one. Empty at the end.
    std::optional<VxPoint> nextSegmentAfter(VxPoint place) const;
    // Empty at the start.
    std::optional<VxPoint> segmentBefore(VxPoint place) const;
    // The last of the screens, counted from the start of the page, that begin at or before this place.
    VxPoint screenAt(VxPoint place) const;
    VxPoint lastSegment() const;

private:
    ReflowOptions m_options;
    std::vector<Box> m_segments;  // the lines, pictures and tables, in their order
};

}  // namespace kx::pdf
