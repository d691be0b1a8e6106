// A frame draws itself (CFrame::draw) in layers: its guides, its shape, a prompt or its content, and the
// marker of a hyperlink. These are the layers that picture frames share with it, and other ways to show a
// frame.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class EngineBitmap;
struct CDrawParams;
struct FrameDrawing;

// Whether it is shown at all, and reaches where the painter does.
bool isFrameInView(const FrameDrawing& drawing, const CFrame& frame);
void drawFrameGuides(const FrameDrawing& drawing, const CFrame& frame);
// All that lies over its shape. Of a drawing that has a picture under it, only the outline.
void drawFrameContent(const FrameDrawing& drawing, CFrame& frame);

// A grey line around it.
void drawSelectionOutline(const FrameDrawing& drawing, const CFrame& frame);

// The frame alone and upright, in a new bitmap as large as it is at this resolution and zoom. What it leaves
// uncovered is transparent. False for a frame without a size, and when memory is short.
bool renderToImage(CFrame& frame, const CDrawParams& view, EngineBitmap& bitmap, bool withText = true);

}  // namespace kx
