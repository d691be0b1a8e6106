#include "engine/xwp/edit/room_on_page.h"

#include <algorithm>

#include "engine/xwp/edit/edit_refused.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/growing_box.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

namespace {

struct BoxPlace {
    VxRect rect;
    VxPoint offset;
    bool hasAutoWidth;
};

BoxPlace PlaceOf(const CFrame& box) {
    return {box.m_rcFrame, {box.m_nPosX, box.m_nPosY}, box.m_bAutoWidth};
}

void PutTo(CWpDocument& document, CFrame& box, const BoxPlace& place) {
    box.setRect(place.rect);
    box.m_nPosX = place.offset.x;
    box.m_nPosY = place.offset.y;
    box.m_bAutoWidth = place.hasAutoWidth;
    layOutFrame(document, box);
}

bool EndsWithPage(const CWpDocument& document, const CFrame& frame) {
    const CFrame* holder = frame.m_pAnchorLine ? frame.m_pAnchorLine->getFrame() : nullptr;
    return frame.m_nType == FrameType::textBox && frame.m_nAutofit == Autofit::growFrame &&
           !frame.m_bMayNotGrow && !frame.m_bMayOverflow && !frame.m_bVerticalText && frame.m_pPage &&
           !frame.isInline() && (!holder || holder->m_nType == FrameType::body) &&
           getAngleInText(frame) == 0 && !document.m_bContinuousView && frame.getLastLine();
}

// What is still to come behind the text of a box.
struct Coming {
    int32_t letters = 0;
    int32_t paragraphs = 0;

    // Most letters are half as wide as their line is high.
    int64_t heightIn(const CWpDocument& document, const CFrame& box) const {
        const CLine& last = *box.getLastLine();
        const int64_t line = last.m_nAscent + last.m_nDescent;
        const int32_t width = box.m_bAutoWidth ? getRoomForWords(document, box) : box.getWidth();
        return letters == 0 ? 0 : line * (1 + paragraphs + letters * line / 2 / std::max(width, 1));
    }
};

bool HasRoom(const CWpDocument& document, const CFrame& box, const Coming& coming) {
    const CLine &first = *box.getFirstLine(), &last = *box.getLastLine();
    const FrameInsets& inset = box.m_rcTextInset;
    const int64_t height = last.m_nBaseline + last.m_nDescent - first.getTop() + inset.top + inset.bottom;
    return last.isPlaced() && height + coming.heightIn(document, box) <= box.m_pPage->m_Size.height;
}

// Tries widths up to that of the page. Leaves the box as it is when none is enough.
bool Widen(CWpDocument& document, CFrame& box, const Coming& coming) {
    const BoxPlace before = PlaceOf(box);
    const int32_t id = box.getId(), widest = box.m_pPage->m_Size.width;
    while (!HasRoom(document, box, coming)) {
        VxRect rect = box.m_rcFrame;
        if (rect.width() >= widest || (box.getOwnerList() && box.getOwnerList()->getGroup())) {
            if (rect != before.rect) PutTo(document, box, before);
            return false;
        }
        rect.right = rect.left + std::min(rect.width() + rect.width() / 4 + 1, widest);
        rect.offset(std::min(widest - rect.right, 0), 0);
        box.m_bAutoWidth = false;
        box.setRect(rect);
        updateAnchorOffsets(box);
        layOutFrame(document, box);
    }
    if (CUndoManager* history = GetHistory(document))
        history->addRecord(UndoType::framesChanged,
                           MakeSwapRecord([id, kept = before](CWpDocument& edited) mutable {
                               CFrame* found = findLastingFrame(edited, id);
                               if (!found) return false;
                               const BoxPlace now = PlaceOf(*found);
                               PutTo(edited, *found, std::exchange(kept, now));
                               return true;
                           }));
    return true;
}

void RequireRoom(CWpDocument& document, const CFrame* frame, const Coming& coming) {
    if (!frame || !EndsWithPage(document, *frame) || HasRoom(document, *frame, coming)) return;
    if (!Widen(document, *document.findFrameById(frame->getId()), coming))
        throw EditRefused("the text box is as large as its page");
}

}  // namespace

void requireRoomOnPage(CWpDocument& document, const CFrame* frame, int32_t letters, int32_t paragraphs) {
    RequireRoom(document, frame, {letters, paragraphs});
}

void keepWordsOnPage(CWpDocument& document, const CFrame* frame) { RequireRoom(document, frame, {}); }

}  // namespace kx
