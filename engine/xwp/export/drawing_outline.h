// Where a drawing is, what form it has and how it looks, in the terms that the drawing formats share.
// Lengths are twips.
#pragma once

#include "engine/shape/geometry/shape_outline.h"
#include "engine/xwp/drawing/draw_object.h"

namespace kx {

// On the page, before it is turned.
VxRect GetUprightBox(const CFrame& frame);

// Of that box, for a frame that is not inline. One that hangs in no text is placed on its page.
struct FloatingPlace {
    HorzRelative horizontal = HorzRelative::page;
    VertRelative vertical = VertRelative::page;
    VxPoint offset;
};
FloatingPlace GetFloatingPlace(const CFrame& frame);
// "left" or "right" for a frame that is kept at a side of its column, whatever its offset; else null.
const char* SideOfColumn(const CFrame& frame);

// Stroke and fill as they are drawn: none for a frame without a form, a picture fill for one that has a
// picture, and a solid line for the strokes of a finger, which come without a dash style.
CDrawAttr GetVisibleLook(const CFrame& frame);

// Of a polygon, curve or arc (drawing/plain_objects.h) in a box of this size. Without paths for any other.
ShapeOutline GetFigureOutline(const CDrawObject& object, VxPoint size);

}  // namespace kx
