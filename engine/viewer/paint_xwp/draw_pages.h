// What the view of an edited document shows: the desk, the visible pages with the aids of editing, and the
// selection over them.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class CPage;
class CWpDocument;
class EngineBitmap;
class TextView;

// The part of the view that begins at this pixel and is as large as the bitmap. Frames that are being dragged
// are left out.
void XwpDrawPages(const TextView& view, EngineBitmap& bitmap, VxPoint corner);

bool HasDraggedFrames(const CWpDocument& document);
// Where the finger has them, over the whole view.
void XwpDrawDraggedFrames(const TextView& view, EngineBitmap& bitmap);

// Slides near the view are drawn ahead, so that scrolling only copies pixels. Whether this one, which is
// read, lacks such an image and could use one.
bool NeedsSlideImage(const TextView& view, const CPage& slide);
// False when memory is short.
bool MakeSlideImage(const TextView& view, CPage& slide);

// Around the selection and all that is highlighted, in pixels; empty for nothing.
VxRect GetSelectionBounds(const TextView& view);

}  // namespace kx
