// Draws the view of an edited document: the background, the visible pages with editing aids, and the
// selection over them.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class CPage;
class CWpDocument;
class EngineBitmap;
class TextView;

// Draws the part of the view that begins at this pixel and is as large as the bitmap, without the frames that
// are being dragged.
void XwpDrawPages(const TextView& view, EngineBitmap& bitmap, VxPoint corner);

bool HasDraggedFrames(const CWpDocument& document);
// Draws the dragged frames at their current position, over the whole view.
void XwpDrawDraggedFrames(const TextView& view, EngineBitmap& bitmap);

// Slides near the view are rendered in advance, so that scrolling only copies pixels. Returns whether this
// loaded slide still needs such an image.
bool NeedsSlideImage(const TextView& view, const CPage& slide);
// False when memory is short.
bool MakeSlideImage(const TextView& view, CPage& slide);

// The bounding rectangle of the selection and all highlights, in pixels; empty if there are none.
VxRect GetSelectionBounds(const TextView& view);

}  // namespace kx
