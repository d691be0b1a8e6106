#include "engine/viewer/paint_xwp/near_pictures.h"

#include "engine/common/memory/heap.h"
#include "engine/common/task/work_budget.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/view/packed_options.h"

namespace kx {

namespace {

enum class Direction : uint8_t { down, up };

// The size of a picture in pixels, if a screen's height in this direction reaches it; else an empty one.
PixelSize SizeWithin(const TextView& view, const CFrame& frame, Direction direction) {
    const int32_t page = frame.m_pPage ? frame.m_pPage->m_nPageNumber : 0;
    if (page < view.engine.m_nFirstVisiblePage - 1 || page > view.engine.m_nLastVisiblePage + 1) return {};
    const VxRect place = view.engine.docToScreenRect(frame.m_pPage, frame.m_rcFrame);
    const int32_t height = view.engine.m_szView.y;
    const bool isNear = direction == Direction::down ? place.bottom > 0 && place.top < 2 * height
                                                     : place.bottom > -height && place.top < height;
    return isNear ? PixelSize{place.width(), place.height()} : PixelSize();
}

}  // namespace

BackgroundStep PrepareNextPicture(EngineContext& context) {
    const WorkBudget work;
    const TextView view(context);
    if (EngineHeapIsShort() || !GetPackedOption(view.engine.m_ViewOptions, PackedOptions::kShowPictures))
        return BackgroundStep::nothing;
    for (const Direction direction : {Direction::down, Direction::up}) {
        for (CFrame& frame : view.document.m_Frames) {
            const CPictureFrame* picture = AsPictureFrame(&frame);
            if (!picture || picture->m_Tiles) continue;
            if (!WorkBudget::spend(1)) return BackgroundStep::done;
            const PixelSize size = SizeWithin(view, frame, direction);
            if (CPictureFrame::prepareDisplayBitmap(view.document, frame.getId(), size))
                return BackgroundStep::more;
        }
    }
    return BackgroundStep::done;
}

}  // namespace kx
