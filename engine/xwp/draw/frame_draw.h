// A frame draws itself (CFrame::draw) in layers: its guides, its shape, a prompt or its content, and the
// marker of a hyperlink. Here are the layers that are also used for picture frames, and functions to draw a
// single frame.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CPictureFrame;
class EngineBitmap;
struct CDrawParams;
struct FrameDrawing;

// Whether the frame is visible and intersects the painted area.
bool isFrameInView(const FrameDrawing& drawing, const CFrame& frame);
void drawFrameGuides(const FrameDrawing& drawing, const CFrame& frame);
// Draws everything above its shape. For a drawing with a picture below it, only the outline.
void drawFrameContent(const FrameDrawing& drawing, CFrame& frame);

// Whether a picture is seen only within the outline of a shape.
bool isCutToShape(const CPictureFrame& frame);

// A grey line around it.
void drawSelectionOutline(const FrameDrawing& drawing, const CFrame& frame);

// What a frame covers when it is drawn alone and unrotated, with the text that is beyond its sides.
VxRect getExtentAlone(const CFrame& frame);
// Draws it so into a new bitmap of that size at this resolution and zoom. The rest is transparent. False for
// a frame without a size, and when memory is short.
bool renderToImage(CFrame& frame, const CDrawParams& view, EngineBitmap& bitmap);

}  // namespace kx
