/*
 * Widens a pen to the minimum for the parallel lines of its kind: a triple line of width 2 gets an
 * effective width of 6, while `width` stays 2.
 */
#include "engine/paint/pen_attributes.h"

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

}  // namespace kx
