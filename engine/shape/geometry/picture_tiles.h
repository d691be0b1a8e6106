// The parameters for tiling a picture over a shape.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

struct PictureTiles {
    // Relative to the size of the picture.
    double scaleX = 1;
    double scaleY = 1;
    // The alignment of the first tile, from 0 for the left or top edge to 1 for the opposite one, and its
    // offset in twips.
    double alignX = 0;
    double alignY = 0;
    VxPoint offset;
    // Every other column is mirrored from left to right, every other row upside down.
    bool mirrorsColumns = false;
    bool mirrorsRows = false;

    friend bool operator==(const PictureTiles&, const PictureTiles&) = default;
};

}  // namespace kx
