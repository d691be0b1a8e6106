/*
 * Draws the small markers of the view as filled polygons with fixed sizes in pixels. Each marker
 * gives its corners relative to one point, and DrawFigure moves them to their place. Colours have
 * blue in the high byte and red in the low one.
 */
#include "engine/xwp/draw/icons.h"

#include <vector>

#include "engine/paint/tool_selection.h"

namespace kx {

static void DrawFigure(RasterPainter& painter, VxPoint place, std::vector<VxPoint> corners, uint32_t line,
                       uint32_t fill) {
    // The corners are a copy, so they can be moved in place.
    for (VxPoint& corner : corners) corner += place;
    RasterPen pen(kPenSolid, 1, line);
    RasterBrush brush(fill);
    // The selections are declared after the tools and so end before these are destroyed.
    const PenSelection penSelection(painter, pen);
    const BrushSelection brushSelection(painter, brush);
    painter.drawPolygon(corners);
}

void DrawLinkMarker(RasterPainter& painter, VxPoint topLeft) {
    constexpr uint32_t kBlue = 0xC06020, kLightBlue = 0xFFE8D0;
    // The last pixel is 11, which makes the sheet 12 pixels wide.
    constexpr int32_t kEnd = kLinkMarkerSize - 1, kFold = 4;
    DrawFigure(painter, topLeft, {{kFold, 0}, {kEnd, 0}, {kEnd, kEnd}, {0, kEnd}, {0, kFold}}, kBlue,
               kLightBlue);
}

void DrawMemoMarker(RasterPainter& painter, VxPoint corner) {
    constexpr uint32_t kBrown = 0x204060, kPaleYellow = 0xB0F8FF;
    // With the corner at (100, 50) the slip goes from (92, 42) to (104, 54).
    DrawFigure(painter, corner, {{-8, -8}, {4, -8}, {4, 4}, {-8, 4}}, kBrown, kPaleYellow);
}

void DrawMissingPicture(RasterPainter& painter, VxPoint centre) {
    constexpr uint32_t kGrey = 0x909090, kPaleGrey = 0xF0F0F0, kRed = 0x3030D0;
    constexpr int32_t kArm = 10;
    DrawFigure(painter, centre, {{-28, -25}, {27, -25}, {27, 24}, {-28, 24}}, kGrey, kPaleGrey);
    // The cross comes after the panel, whose fill would cover it.
    DrawLineWithPen(painter, centre.x - kArm, centre.y - kArm, centre.x + kArm, centre.y + kArm, 3, kRed);
    DrawLineWithPen(painter, centre.x + kArm, centre.y - kArm, centre.x - kArm, centre.y + kArm, 3, kRed);
}

}  // namespace kx
