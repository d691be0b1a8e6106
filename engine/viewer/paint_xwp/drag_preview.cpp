/*
 * Keeps a copy of the pages without the dragged frames; each paint restores or renews it, draws
 * the frames and blends both pictures.
 */
#include "engine/viewer/paint_xwp/drag_preview.h"

#include "engine/image/bitmap/pixel_blend.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/viewer/paint_xwp/draw_pages.h"
#include "engine/viewer/paint_xwp/text_view.h"

namespace kx {

bool DragPreview::paint(TextView& view) {
    if (!HasDraggedFrames(view.document)) {
        if (m_pages) view.memory.painted.reset();
        m_pages.reset();
        return false;
    }
    EngineBitmap& bitmap = view.context.buffers.page;
    const XwpViewState state = view.getState();
    if (m_pages && m_state == state) {
        DibCopyRect(*bitmap.pixels(), 0, 0, *m_pages, 0, 0, m_pages->width, m_pages->height);
    } else {
        XwpDrawPages(view, bitmap, {});
        m_pages = DibDuplicate(*bitmap.pixels());
        m_state = state;
    }
    XwpDrawDraggedFrames(view, bitmap);
    // The frames were drawn at full strength. Elsewhere both pictures are equal, so the blend
    // changes only the frames.
    if (m_pages) DibHalfBlendOverlay(*bitmap.pixels(), *m_pages, 0, 0, *bitmap.pixels());
    return true;
}

}  // namespace kx
