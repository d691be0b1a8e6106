/*
 * Moves a text box up when its text, or text about to be typed into it, would reach beyond the end
 * of the page. EndsWithPage picks the boxes for which this applies, LackOfRoom measures how much
 * is missing, and MakeRoom shifts the box by exactly that and records it for undo. For letters
 * that are not in the document yet, Coming estimates the added height by breaking lines in numbers
 * alone. If the page has not enough room, the box keeps its place.
 */
#include "engine/xwp/edit/room_on_page.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "engine/common/text/words.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/growing_box.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

namespace {

// A move changes the rectangle and the offsets alike, so undo keeps both and puts them back
// together.
struct BoxPlace {
    VxRect rect;
    VxPoint offset;
};

BoxPlace PlaceOf(const CFrame& box) { return {box.m_rcFrame, {box.m_nPosX, box.m_nPosY}}; }

void PutTo(CWpDocument& document, CFrame& box, const BoxPlace& place) {
    box.setRect(place.rect);
    box.m_nPosX = place.offset.x;
    box.m_nPosY = place.offset.y;
    layOutFrame(document, box);
}

// Whether it grows with its text as far as the page goes. One that reaches beyond it already does not, nor do
// those of a file's slides that stay where they are.
bool EndsWithPage(const CWpDocument& document, const CFrame& frame) {
    // Null without an anchor line; such a box is then treated like one anchored in the body.
    const CFrame* holder = frame.m_pAnchorLine ? frame.m_pAnchorLine->getFrame() : nullptr;
    const bool isGrowingBox =
        frame.m_nType == FrameType::textBox && frame.m_nAutofit == Autofit::growFrame &&
        !frame.m_bMayNotGrow && !frame.m_bVerticalText && frame.m_pPage && !frame.isInline() &&
        (!holder || holder->m_nType == FrameType::body) && getAngleInText(frame) == 0 &&
        !(frame.getOwnerList() && frame.getOwnerList()->getGroup()) && frame.getLastLine();
    return isGrowingBox && !document.m_bContinuousView &&
           (movesBackOntoPage(frame) ||
            (!document.m_bSlides && frame.m_rcFrame.bottom <= frame.m_pPage->m_Size.height));
}

// What is still to come into the text of a box.
struct Coming {
    const TrackedPlace* place = nullptr;  // in its paragraph, whose lines change with the width of the box
    std::u16string_view text;
    std::vector<int32_t> widths;  // of its letters
    int64_t replaced = 0;         // about the width of what gives way

    int64_t heightIn(const CWpDocument& document, const CFrame& box) const {
        if (!place || !place->isValid()) return 0;
        // Wherever the text goes in, what it adds pushes the rest along, so the estimate starts
        // from the end of the paragraph's last line.
        const CLine* line = place->line->getParaLastLine();
        const FrameInsets& inset = box.m_rcTextInset;
        const int64_t room =
            (box.m_bAutoWidth ? getRoomForWords(document, box) : box.getWidth()) - inset.left - inset.right;
        int64_t lines = 0, word = 0;
        int64_t used = (line->m_Positions.empty() ? 0 : std::ranges::max(line->m_Positions)) - replaced;
        for (size_t i = 0; i < text.size(); ++i) {
            const bool isMark = text[i] == kParagraphMark;
            // A line may break here, so the letters counted for the current word start again. In
            // unspaced scripts each letter is a word of its own.
            if (isMark || text[i] == u' ' || IsOfUnspacedScript(text[i])) word = 0;
            used += widths[i];
            if (text[i] != u' ') word += widths[i];
            // A space never starts a new line, even beyond the room, while a paragraph mark does
            // so at any width.
            if (!isMark && (text[i] == u' ' || used <= room)) continue;
            ++lines;
            // The word that no longer fits moves down as a whole, or just its last letter if it is
            // wider than the room. With a room of 100, 90 used and letters of 10, the first letter
            // of "abc" still fits; the second makes 110, so one line is added, which starts with
            // 20 used.
            used = word = word <= room ? word : widths[i];
        }
        const CLine* above = line->getPrevInList();
        // The distance to the line above includes the line spacing, which ascent and descent do
        // not. Those serve as the least height, and as the only measure if no line above is
        // placed.
        const int32_t step = above && above->isPlaced() ? line->m_nBaseline - above->m_nBaseline : 0;
        return lines * std::max(step, line->m_nAscent + line->m_nDescent);
    }
};

// How far the text would reach beyond the end of the page. New boxes move up by themselves.
int64_t LackOfRoom(const CWpDocument& document, const CFrame& box, const Coming& coming) {
    const CLine &first = *box.getFirstLine(), &last = *box.getLastLine();
    // Without a place the line has no baseline to measure. The height of the page is more than a
    // box that starts on it can move up, so MakeRoom gives up.
    if (!last.isPlaced()) return box.m_pPage->m_Size.height;
    const FrameInsets& inset = box.m_rcTextInset;
    const int64_t height = last.m_nBaseline + last.m_nDescent - first.getTop() + inset.top + inset.bottom;
    // On a page 1000 high, a box at 600 with 350 of text and 120 to come lacks 70. A box that
    // moves up by itself is measured from the top of the page, so for it a lack means that the
    // whole page is too small.
    return (movesBackOntoPage(box) ? 0 : box.m_rcFrame.top) + height + coming.heightIn(document, box) -
           box.m_pPage->m_Size.height;
}

// Leaves the box as it is when no place on the page is enough.
bool MakeRoom(CWpDocument& document, CFrame& box, const Coming& coming) {
    const int64_t lack = LackOfRoom(document, box, coming);
    if (lack <= 0) return true;
    // A box can go no higher than the top of the page: a lack of 70 is refused for one at 50.
    if (movesBackOntoPage(box) || lack > box.m_rcFrame.top) return false;
    const BoxPlace before = PlaceOf(box);
    // The record may outlive this frame object, so it finds the box again by its id and page.
    const int32_t id = getLastingId(box), page = box.m_pPage->m_nPageNumber;
    box.setRect(VxRect(box.m_rcFrame).offsetBy(0, -static_cast<int32_t>(lack)));
    // Comes after the new rectangle, from which the offsets follow, and before the layout.
    updateAnchorOffsets(box);
    layOutFrame(document, box);
    if (CUndoManager* history = GetHistory(document))
        history->addRecord(UndoType::framesChanged,
                           MakeSwapRecord([id, page, kept = before](CWpDocument& edited) mutable {
                               CFrame* found = findLastingFrame(edited, id, page);
                               if (!found) return false;
                               // Each run swaps the kept place with the present one, so the same
                               // function serves undo and redo in turn.
                               const BoxPlace now = PlaceOf(*found);
                               PutTo(edited, *found, std::exchange(kept, now));
                               return true;
                           }));
    return true;
}

}  // namespace

bool makeRoomOnPage(CWpDocument& document, CLine* line, std::u16string_view text, int32_t replaced) {
    const CFrame* frame = line ? line->getFrame() : nullptr;
    // Text with no more letters than it replaces is taken to need no further room. True here also
    // means that the box is none that has to be moved.
    if (!frame || std::ssize(text) <= replaced || !EndsWithPage(document, *frame)) return true;
    const TrackedPlace place({line, 0});
    Coming coming{.place = &place, .text = text};
    CharMetrics metrics(document);
    for (const char16_t letter : text)
        coming.widths.push_back(metrics.measureChar(document.m_Caret->m_TypingAttr, letter));
    // Estimated from the first letters of the new text, not from those that go: five letters typed
    // over two count the widths of the first two. The test above keeps this count within the text.
    coming.replaced = std::accumulate(coming.widths.begin(), coming.widths.begin() + replaced, int64_t{});
    return MakeRoom(document, *document.findFrameById(frame->getId()), coming);
}

void keepWordsOnPage(CWpDocument& document, const CFrame& frame) {
    // An empty Coming has no place and adds no height, so the text is measured as it stands. The
    // box is looked up by its id to get one that may be changed.
    if (EndsWithPage(document, frame)) MakeRoom(document, *document.findFrameById(frame.getId()), {});
}

}  // namespace kx
