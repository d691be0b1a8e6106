#include "engine/paint/pen_attributes.h"

#include "engine/common/screen.h"

namespace kx {

void PenAttributes::setLineKind(LineKind lineKind) {
    switch (lineKind) {
        case LineKind::single:
            effectiveWidth = width;
            break;
        case LineKind::twice:
            effectiveWidth = std::max(width, 3);
            break;
        case LineKind::thickThin:
        case LineKind::thinThick:
            effectiveWidth = std::max(width, 4);
            break;
        case LineKind::triple:
            effectiveWidth = std::max(width, 6);
            break;
    }
    kind = lineKind;
}

void PenAttributes::setZoomPercent(int32_t zoom) {
    zoomPercent = static_cast<int32_t>(int64_t{zoom} * GetScreenDpi() / 96);
}

}  // namespace kx
