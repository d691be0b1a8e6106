/*
 * Chooses the colours of a highlighted piece of text from the app's settings and paints the box
 * behind it. The look is worked out first and passed to the drawing, where a missing box means
 * that nothing is painted.
 */
#include "engine/viewer/draw/highlight.h"

#include <utility>

#include "engine/api/state/globals.h"
#include "engine/common/scoped_value.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/paint/raster_painter.h"
#include "engine/paint/tool_selection.h"
#include "engine/viewer/memo/memo_text.h"

namespace kx {

namespace {

// Whether the user reads a plain text file in white on black.
bool IsDarkText() {
    return GetFileFormat() == FileFormat::plainText && Globals().textBackgroundColor == 0 &&
           Globals().textColor == kWhite;
}

}  // namespace

MarkLook LookOfMark(uint8_t mark) {
    const ViewerProperties& properties = Globals().properties;
    const bool isCurrent = mark == kMemoCurrent;
    MarkLook look;
    if (IsDarkText()) {
        look = {.box = isCurrent ? 0x1A6DE0 : 0x949494, .text = kWhite};
    } else if (!isCurrent) {
        look = {.box = 0xBEBEBE, .opacity = 127};
    } else if (properties.searchMarkColor == ViewerProperties().searchMarkColor) {
        // The default colour is laid on half transparent, and the letters keep their own.
        look = {.box = properties.searchMarkColor, .opacity = 127};
    } else {
        // Any other colour gives an opaque box, so the letters take its inverse to stand out:
        // black on a white box.
        look = {.box = properties.searchMarkColor, .text = RgbOf(~properties.searchMarkColor)};
    }
    // This comes last because it applies to every look above: with marking off, only the current
    // mark keeps its box. A text colour that was set remains.
    if (!isCurrent && !properties.searchMarkingMode) look.box.reset();
    return look;
}

void DrawHighlightBox(RasterPainter& painter, std::span<const VxPoint> corners, const MarkLook& look) {
    if (!look.box) return;
    RasterBrush brush(*look.box);
    const BrushSelection selection(painter, brush);
    const ScopedValue opacity(painter.state.opacity, look.opacity);
    painter.fillPolygon(corners);
}

}  // namespace kx
