// Draws the items of a page other than text: lines and boxes, polygons, shapes and pictures. For text blocks
// see text_paint.h.
#pragma once

#include "engine/viewer/draw/page_canvas.h"

namespace kx {

class MemoPage;
class MemoPolyline;
class MemoShape;
class MemoShapeGroup;
class MemoStyledBox;

// Boxes and shapes are clipped to the region that polygons have set (PageCanvas::clips).
void DrawBasicItem(PageCanvas& canvas, const MemoStyledBox& item);
// Also pushes and pops clip regions, and adds polygons to them.
void DrawPolygonItem(PageCanvas& canvas, const MemoPolyline& item);
// `page` owns the pictures of the shape.
void DrawShapeItem(PageCanvas& canvas, MemoShape& shape, const MemoPage& page);
void DrawShapeItems(PageCanvas& canvas, const MemoShapeGroup& group, const MemoPage& page);

}  // namespace kx
