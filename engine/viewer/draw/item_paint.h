// Draws the items of a page that are no text: lines and boxes, polygons, shapes and pictures. Text blocks see
// text_paint.h.
#pragma once

#include "engine/viewer/draw/page_canvas.h"

namespace kx {

class MemoPage;
class MemoPolyline;
class MemoShape;
class MemoShapeGroup;
class MemoStyledBox;

// Boxes and shapes stay within the area that polygons have cut out (PageCanvas::clips).
void DrawBasicItem(PageCanvas& canvas, const MemoStyledBox& item);
// Also opens and closes such areas, and adds to them.
void DrawPolygonItem(PageCanvas& canvas, const MemoPolyline& item);
// The page has the pictures.
void DrawShapeItem(PageCanvas& canvas, MemoShape& shape, const MemoPage& page);
void DrawShapeItems(PageCanvas& canvas, const MemoShapeGroup& group, const MemoPage& page);

}  // namespace kx
