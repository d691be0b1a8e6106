// Painting the text of a frame.
#pragma once

namespace kx {

class CFrame;
class CWpDocument;
struct FrameDrawing;

// Its composed lines, as far as the painter reaches, with the frames that are in them. Nothing is composed
// here: see composeBeforePaint (page_draw.h).
void paintFrameText(const CWpDocument& document, const FrameDrawing& drawing, const CFrame& frame);

}  // namespace kx
