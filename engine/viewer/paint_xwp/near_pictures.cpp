/*
 * Has pictures decoded into display bitmaps ahead of painting, one at each step.
 * PrepareNextPicture and PrepareVisiblePictures share PrepareNext, which walks the frames of the
 * document and tells by its BackgroundStep whether another call is worthwhile.
 * IsVisiblePictureUnprepared makes the same tests of memory and position without decoding.
 * PreparePictureOn stands apart: it serves one page and its masters, at a given scale instead of
 * that of the current view.
 */
#include "engine/viewer/paint_xwp/near_pictures.h"

#include <algorithm>
#include <initializer_list>

#include "engine/common/memory/heap.h"
#include "engine/common/task/task.h"
#include "engine/common/task/work_budget.h"
#include "engine/viewer/paint_xwp/repaint.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/view/packed_options.h"

namespace kx {

namespace {

// The side on which the view is extended by one screen height; `none` keeps to the screen itself.
enum class Direction : uint8_t { none, down, up };

// The size of a picture in pixels, if it is in view or a screen's height in this direction reaches it; else
// an empty one.
PixelSize SizeWithin(const TextView& view, const CFrame& frame, Direction direction) {
    const int32_t page = frame.m_pPage ? frame.m_pPage->m_nPageNumber : 0;
    if (page < view.engine.m_nFirstVisiblePage - 1 || page > view.engine.m_nLastVisiblePage + 1) return {};
    const VxRect place = view.engine.docToScreenRect(frame.m_pPage, frame.m_rcFrame);
    const int32_t height = view.engine.m_szView.y;
    // With a height of 800, `down` accepts what lies between 0 and 1600, `up` between -800 and
    // 800. Both thus include what is on the screen. Only the vertical position counts.
    const bool isNear = place.bottom > (direction == Direction::up ? -height : 0) &&
                        place.top < (direction == Direction::down ? 2 * height : height);
    const VxPoint size = SizeOf(place);
    return isNear ? PixelSize{size.x, size.y} : PixelSize();
}

// For decoding one more picture.
bool HasRoomToDecode(const TextView& view) {
    // Asks for one byte per pixel: a view of 1080 x 1920 needs more than 2073600 free bytes. The
    // factor of type size_t comes first, so that the product is not computed in 32-bit integers
    // where size_t is wider.
    return EngineHeapFreeBytes() > size_t{1} * view.engine.m_szView.x * view.engine.m_szView.y;
}

BackgroundStep PrepareNext(EngineContext& context, std::initializer_list<Direction> directions) {
    const WorkBudget work;
    const TextView view(context);
    if (!HasRoomToDecode(view) || !GetPackedOption(view.engine.m_ViewOptions, PackedOptions::kShowPictures))
        return BackgroundStep::nothing;
    // All frames are tried for one direction before the next, so the order of the list is the
    // priority.
    for (const Direction direction : directions) {
        for (CFrame& frame : view.document.m_Frames) {
            const CPictureFrame* picture = AsPictureFrame(&frame);
            if (!picture || picture->m_Tiles) continue;
            if (!WorkBudget::spend(1)) return BackgroundStep::done;
            const PixelSize size = SizeWithin(view, frame, direction);
            // The first success ends the call, and the next call begins again at the first frame.
            if (CPictureFrame::prepareDisplayBitmap(view.document, frame.getId(), size))
                return BackgroundStep::more;
        }
    }
    return BackgroundStep::done;
}

}  // namespace

BackgroundStep PrepareNextPicture(EngineContext& context) {
    if (EngineHeapIsShort()) return BackgroundStep::nothing;
    return PrepareNext(context, {Direction::down, Direction::up});
}

bool IsVisiblePictureUnprepared(EngineContext& context) {
    const TextView view(context);
    return HasRoomToDecode(view) && std::ranges::any_of(view.document.m_Frames, [&](CFrame& frame) {
               const CPictureFrame* picture = AsPictureFrame(&frame);
               // The size is empty for frames that are no pictures, so the test of the size also
               // guards the use of `picture` below.
               const PixelSize size =
                   picture && !picture->m_Tiles ? SizeWithin(view, frame, Direction::none) : PixelSize();
               return size.width > 0 && size.height > 0 && !picture->isPreparedFor(size);
           });
}

void PrepareVisiblePictures(EngineContext& context) {
    {
        // This block ends before the loop, which has to yield between pictures. The text is fitted
        // first, because the positions of the frames decide which pictures are in view.
        const NoYield noYield;
        TextView view(context);
        view.fitTextToView();
        PrepareXwpView(view);
    }
    while (PrepareNext(context, {Direction::none}) == BackgroundStep::more) YieldToNextTask();
}

bool PreparePictureOn(CWpDocument& document, CPage& page, const CDrawParams& view) {
    constexpr int kLevels = 3;  // a slide, its layout and their master
    CPage* at = &page;
    // Captures `at` by reference, so it always tests against the page that the loop below has
    // reached.
    const auto isPrepared = [&](CFrame& frame) {
        const CPictureFrame* picture = AsPictureFrame(&frame);
        if (frame.m_pPage != at || !picture) return false;
        const VxPoint place = SizeOf(view.toView(frame.m_rcFrame));
        const PixelSize size{place.x, place.y};
        // A slide may hide what its master has: only what was painted is made smaller.
        return (at == &page || picture->isPreparedFor(size)) &&
               CPictureFrame::prepareDisplayBitmap(document, frame.getId(), size);
    };
    for (int level = 0; at && level < kLevels; ++level, at = at->getMasterPage(&document)) {
        if (std::ranges::any_of(*at->m_pPageFrames, isPrepared) ||
            std::ranges::any_of(at->getDocFrameList(document), isPrepared))
            return true;
    }
    return false;
}

}  // namespace kx
