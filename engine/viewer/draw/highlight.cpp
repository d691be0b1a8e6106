#include "engine/viewer/draw/highlight.h"

#include <utility>

#include "engine/api/state/globals.h"
#include "engine/paint/raster_painter.h"
#include "engine/viewer/memo/memo_text.h"

namespace kx {

namespace {

constexpr uint32_t kWhite = 0xFFFFFF;

// Plain text that the user reads in white on black.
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
        look = {.box = properties.searchMarkColor, .opacity = 127};
    } else {
        look = {.box = properties.searchMarkColor, .text = ~properties.searchMarkColor & kWhite};
    }
    if (!isCurrent && !properties.searchMarkingMode) look.box.reset();
    return look;
}

void DrawHighlightBox(RasterPainter& painter, std::span<const VxPoint> corners, const MarkLook& look) {
    if (!look.box) return;
    RasterBrush brush(*look.box);
    RasterBrush* brushBefore = painter.selectBrush(&brush);
    const uint8_t opacityBefore = std::exchange(painter.state.opacity, look.opacity);
    painter.fillPolygon(corners);
    painter.state.opacity = opacityBefore;
    painter.selectBrush(brushBefore);
}

}  // namespace kx
