// What the view shows while frames are dragged, resized or turned with a finger: the pages as they are
// without them, and the frames over these, see-through. However long that takes, the pages are painted once.
#pragma once

#include "engine/image/bitmap/pixel_block.h"
#include "engine/viewer/paint_xwp/view_memory.h"

namespace kx {

class TextView;

class DragPreview {
public:
    // Into the view's bitmap. False when no frames are dragged: then the view is to be painted as usual.
    bool paint(TextView& view);

private:
    PixelBlockPtr m_pages;  // null while nothing is dragged
    XwpViewState m_state;   // of the view that they are painted for
};

}  // namespace kx
