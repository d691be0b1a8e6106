// Painting the text of a frame.
#pragma once

namespace kx {

class CFrame;
class CWpDocument;
struct FrameDrawing;

// Paints the lines in the clip rectangle, with the inline frames in them. They must be laid out before: see
// composeBeforePaint (page_draw.h).
void paintFrameText(const CWpDocument& document, const FrameDrawing& drawing, const CFrame& frame);

}  // namespace kx
