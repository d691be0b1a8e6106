// How a picture is repeated over a shape.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

struct PictureTiles {
    // Of the picture's own size.
    double scaleX = 1;
    double scaleY = 1;
    // Where the first one lies, from 0 for the left or top edge to 1 for the other, and how many twips beside
    // that place.
    double alignX = 0;
    double alignY = 0;
    VxPoint offset;

    friend bool operator==(const PictureTiles&, const PictureTiles&) = default;
};

}  // namespace kx
