// A frame draws itself (CFrame::draw) in layers: its guides, its shape, a prompt or its content, and the
// marker of a hyperlink. Here are the layers that are also used for picture frames, and functions to draw a
// single frame.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class EngineBitmap;
struct CDrawParams;
struct FrameDrawing;

// Whether the frame is visible and intersects the painted area.
bool isFrameInView(const FrameDrawing& drawing, const CFrame& frame);
void drawFrameGuides(const FrameDrawing& drawing, const CFrame& frame);
// Draws everything above its shape. For a drawing with a picture below it, only the outline.
void drawFrameContent(const FrameDrawing& drawing, CFrame& frame);

// A grey line around it.
void drawSelectionOutline(const FrameDrawing& drawing, const CFrame& frame);

// Draws only this frame, unrotated, into a new bitmap of its size at this resolution and zoom. The rest is
// transparent. False for a frame without a size, and when memory is short.
bool renderToImage(CFrame& frame, const CDrawParams& view, EngineBitmap& bitmap);

}  // namespace kx
