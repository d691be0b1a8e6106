#include "engine/api/state/properties.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/screen.h"

namespace kx {

namespace {

// Replaces an invalid colour with the default.
uint32_t Color(uint32_t wanted, uint32_t fallback) { return wanted > 0x0FFFFFFF ? fallback : wanted; }

}  // namespace

void VxGetViewerProperties(ViewerProperties* properties) {
    if (properties && Globals().initialised) *properties = Globals().properties;
}

void VxSetViewerProperties(const ViewerProperties* properties) {
    if (!properties || !Globals().initialised) return;
    const ViewerProperties defaults;
    const ViewerProperties before = Globals().properties;
    ViewerProperties next = *properties;

    if (next.pageEdgeWidth != 0) next.pageEdgeWidth = next.pageEdgeWidth < 3 ? 2 : 4;
    next.pageEdgePosition = std::min<uint8_t>(next.pageEdgePosition, 3);
    next.backgroundColor = Color(next.backgroundColor, defaults.backgroundColor);
    next.edgeColor = Color(next.edgeColor, defaults.edgeColor);
    next.outlineColor = Color(next.outlineColor, defaults.outlineColor);
    next.pageMapColor = Color(next.pageMapColor, defaults.pageMapColor);
    next.pageMapViewColor = Color(next.pageMapViewColor, defaults.pageMapViewColor);
    next.searchMarkColor = Color(next.searchMarkColor, defaults.searchMarkColor);
    next.makeThumbnails = true;
    next.thumbnailPages = std::clamp(next.thumbnailPages, 0, 100);
    if (next.thumbnailPercent < 1 || next.thumbnailPercent > 99) {
        next.thumbnailPercent = defaults.thumbnailPercent;
    }
    const int32_t smallerSide = std::min(GetScreenWidth(), GetScreenHeight());
    if (next.pageMargin < 0 || next.pageMargin >= smallerSide / 2) next.pageMargin = before.pageMargin;
    next.dualDisplay = false;
    next.statusValue = before.statusValue;

    Globals().properties = next;
}

}  // namespace kx
