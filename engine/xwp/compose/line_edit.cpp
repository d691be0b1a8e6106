/*
 * Moves characters between lines by passing them from one line's buffer to another's, and lines
 * between frames by relinking them or exchanging whole lists. A character move also rewrites the
 * tracked places that point into the two lines, marks both lines dirty and has the anchors bound
 * again, so callers have no positions to correct. Moves between frames touch neither characters
 * nor places, since the line objects stay the same and only their list changes.
 */
#include "engine/xwp/compose/line_edit.h"

#include <algorithm>
#include <utility>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/tracked_place.h"

namespace kx {

namespace {

void CharsChanged(CWpDocument& document, CLine& line) {
    line.m_bNeedsLayout = true;
    line.m_bPositionsValid = false;
    if (!document.m_Frames.isEmpty()) rebindAnchors(document, line);
}

void MovePlace(CLocation& place, CLine& line, int32_t by) { place.set(&line, place.index + by); }

// Creates a missing list, so that both frames have one to link into and to swap.
CLineList& TextOf(CFrame& frame) {
    if (!frame.getLineList()) frame.setLineList(std::make_unique<CLineList>());
    return *frame.getLineList();
}

void SwapTexts(CFrame& a, CFrame& b) {
    std::unique_ptr<CLineList> text = a.takeLineList();
    a.setLineList(b.takeLineList());
    b.setLineList(std::move(text));
}

}  // namespace

// ---- Characters

CLine* splitLine(CWpDocument& document, CLine& line, int32_t index, CLine* next) {
    const int32_t count = line.getCharCount() - index;
    if (index < 0 || count <= 0 || (!next && !line.getOwnerList())) return nullptr;
    if (!next) {
        next = line.getOwnerList()->insertAfter(&line, std::make_unique<CLine>());
        next->copyHeaderFrom(line);
        next->m_bParaStart = index > 0 && IsLineBreakChar(*line.getChar(index - 1));
        line.m_bParaEnd = next->m_bParaStart;
    }
    // The longer part keeps the memory, so that neither has much more than it needs.
    if (next->m_Chars.isEmpty() && count > index) {
        // With 10 characters split at 3, `next` takes over the whole buffer, 3 characters are
        // copied back, and those 3 are removed from its front.
        std::swap(line.m_Chars, next->m_Chars);
        line.m_Chars.copyRange(next->m_Chars, 0, index);
        next->m_Chars.removeRange(0, index);
    } else {
        next->m_Chars.insertAllAt(0, line.m_Chars.splitOff(index));
    }

    // With the same split, place 5 of this line becomes 2 in `next`, and a place that was at 2 in
    // `next` becomes 9.
    for (CLocation* place : TrackedPlace::all()) {
        if (place->line == next) {
            MovePlace(*place, *next, count);
        } else if (place->line == &line && place->index >= index) {
            MovePlace(*place, *next, -index);
        }
    }
    // The characters that stay keep their line and index, so only `next` has its anchors bound
    // again.
    line.m_bNeedsLayout = true;
    line.m_bPositionsValid = false;
    CharsChanged(document, *next);
    return next;
}

bool moveLeadingChars(CWpDocument& document, CLine& line, int32_t count, CLine& target) {
    if (count <= 0 || count > line.getCharCount()) return false;
    // Must run before the characters move, because the target's old length is the offset. With 5
    // characters there and 3 taken, place 1 becomes 6 in the target, and place 4 becomes 1 here.
    // If the whole line is taken, a place behind its last character goes along.
    for (CLocation* place : TrackedPlace::all()) {
        if (place->line != &line) continue;
        if (place->index < count || count == line.getCharCount()) {
            MovePlace(*place, target, target.getCharCount());
        } else {
            MovePlace(*place, line, -count);
        }
    }
    target.m_Chars.appendRange(line.m_Chars, 0, count);
    line.m_Chars.removeRange(0, count);
    CharsChanged(document, target);
    CharsChanged(document, line);
    return true;
}

void removeEmptyLine(CLine& line) {
    if (!line.m_Chars.isEmpty() || !line.getOwnerList()) return;
    CLine* next = line.getNextLine();
    for (CLocation* place : TrackedPlace::all()) {
        if (place->line != &line) continue;
        // The previous line is used only if no next one exists. Without either, the places are
        // left without a line.
        CLine* previous = next ? nullptr : line.getPrevLine();
        *place =
            previous ? CLocation(previous, std::max(previous->getCharCount() - 1, 0)) : CLocation(next, 0);
    }
    if (next) {
        next->m_bNeedsLayout = true;
        // A section that the next line already has is kept.
        if (line.m_pSection && !next->m_pSection) {
            next->m_pSection = std::move(line.m_pSection);
            next->m_bSectionApplied = line.m_bSectionApplied;
        }
    }
    line.getOwnerList()->remove(line);
}

void resetLinesFrom(CLine& line) {
    for (CLine* at = &line; at; at = at->getNextInList()) at->setUnplaced();
}

// ---- Lines

void moveTailToFrame(CLine& first, CFrame& target) {
    CFrame& source = *first.getFrame();
    CLineList &from = TextOf(source), &to = TextOf(target);
    int32_t head = 0;
    // Walks in both directions at once and stops at the nearer end. If the tail ends first, `head`
    // becomes the full count, so the test below fails and the tail is moved. If `first` is the
    // third of 10 lines and the target is empty, 2 < 8 holds.
    for (const CLine *before = &first, *after = &first; (before = before->getPrevInList()); ++head) {
        if (!(after = after->getNextInList())) {
            head = from.getCount();
            break;
        }
    }

    if (head + to.getCount() < from.getCount() - head) {
        // The long tail stays in its list, which is moved to the other frame instead.
        from.appendAll(to);
        while (from.getFirst() != &first) to.append(from.unlink(*from.getFirst()));
        return SwapTexts(source, target);
    }
    while (first.getOwnerList() == &from) to.prepend(from.unlink(*from.getLast()));
}

void moveTextToFrame(CFrame& source, CFrame& target) {
    CLineList &from = TextOf(source), &to = TextOf(target);
    if (from.getCount() <= to.getCount()) return to.appendAll(from);
    // Puts the target's lines in front, the same order as appending gives, then hands the joined
    // list to the target.
    from.prependAll(to);
    SwapTexts(source, target);
}

CLine* getNextNonEmpty(const CLine& line) {
    CLine* next = line.getNextLine();
    while (next && next->m_Chars.isEmpty()) next = next->getNextLine();
    return next;
}

CLine* getPrevNonEmpty(const CLine& line) {
    CLine* previous = line.getPrevLine();
    while (previous && previous->m_Chars.isEmpty()) previous = previous->getPrevLine();
    return previous;
}

}  // namespace kx
