// Paints the view while frames are dragged, resized or rotated: the pages without these frames, and the
// frames over them, translucent. The pages are painted only once for the whole drag.
#pragma once

#include "engine/image/bitmap/pixel_block.h"
#include "engine/viewer/paint_xwp/view_memory.h"

namespace kx {

class TextView;

class DragPreview {
public:
    // Paints into the view's bitmap. Returns false if no frames are dragged: then the view must be painted as
    // usual.
    bool paint(TextView& view);

private:
    PixelBlockPtr m_pages;  // null while nothing is dragged
    XwpViewState m_state;   // the state of the view for which the pages were painted
};

}  // namespace kx
