// The position, outline and formats of drawings in the form that the writers of all drawing formats need.
// Lengths are twips.
#pragma once

#include "engine/shape/geometry/shape_outline.h"
#include "engine/xwp/drawing/draw_object.h"

namespace kx {

// On the page, without rotation.
VxRect GetUprightBox(const CFrame& frame);

// The position of this box, for a frame that is not inline. A frame without an anchor is placed relative to
// its page.
struct FloatingPlace {
    HorzRelative horizontal = HorzRelative::page;
    VertRelative vertical = VertRelative::page;
    VxPoint offset;
};
FloatingPlace GetFloatingPlace(const CFrame& frame);
// Whether an anchored frame has its place beside the text around its anchor, and not on the page: of one in a
// table, formats ask for that.
bool FollowsText(const CFrame& frame);
// "left" or "right" for a frame that is kept at a side of its column, whatever its offset; else null.
const char* SideOfColumn(const CFrame& frame);

// Whether other programs may make the frame as high as its text. One that is only as high as it must be at
// least would become lower there.
bool MayFitText(const CFrame& frame);
// Whether its lines end with their words, however narrow others find it.
bool BreaksNoLine(const CFrame& frame);

// Stroke and fill as they are drawn: none for a frame without a shape, a picture fill for a frame with a
// picture, and a solid line for hand-drawn strokes, which have no dash style.
CDrawAttr GetVisibleLook(const CFrame& frame);

// The outline of a polygon, curve or arc (drawing/plain_objects.h) in a box of this size. Empty for others.
ShapeOutline GetFigureOutline(const CDrawObject& object, VxPoint size);

}  // namespace kx
