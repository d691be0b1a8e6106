/*
 * Counts and walks over text cells so that a table split into parts counts once.
 * isBetweenTableParts recognises a seam by the frames anchored on both sides, and the other two
 * functions build on it.
 */
#include "engine/xwp/frame/table_seams.h"

#include <algorithm>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/lookups.h"

namespace kx {

static const CFrame* FrameBeside(const CLocation& place, Side side) {
    const CTextChar* cell = place.getCharAround(side);
    return cell ? cell->getAnchoredFrame(place.getDocument()) : nullptr;
}

bool isBetweenTableParts(const CLocation& place) {
    const CFrame* after = FrameBeside(place, Side::after);
    const CFrame* before = after && after->getTable() ? FrameBeside(place, Side::before) : nullptr;
    return before && IsSameTable(*before, *after);
}

int32_t countLastingCells(CLine& line, int32_t from, int32_t to) {
    int32_t count = to - from;
    if (!mayHoldAnchors(line)) return count;
    // The place before cell i is tested, so an anchor that follows a part of its own table is
    // taken off. A letter and three parts are 4 cells but 2 lasting ones.
    for (int32_t i = from; i < to; ++i)
        if (line.getChar(i)->getKind() == CharKind::anchor) count -= isBetweenTableParts({&line, i});
    return count;
}

bool advanceByLastingCells(CLocation& place, int32_t count) {
    if (!place.isValid() || count < 0) return false;
    while (count > 0 || isBetweenTableParts(place)) {
        const int32_t left = place.line->getCharCount() - place.index;
        if (left == 0) {
            if (!place.set(place.line->getNextLine(), 0)) return false;
            continue;
        }
        // With count at 0 but a seam ahead, the step is still 1 and crosses the next part. Cells
        // are never fewer than lasting cells, so a step cannot go too far.
        const int32_t step = std::clamp(count, 1, left);
        count -= countLastingCells(*place.line, place.index, place.index + step);
        place.index += step;
    }
    return true;
}

}  // namespace kx
