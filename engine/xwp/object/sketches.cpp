/*
 * Finds new pen strokes that reach beyond the paper's width on the endless page and moves them
 * left, sketch by sketch. One function computes the shifts without moving anything; they are then
 * applied either for good, with undo, or for the lifetime of an object whose destructor moves the
 * strokes back.
 */
#include "engine/xwp/object/sketches.h"

#include <algorithm>
#include <vector>

#include "engine/api/protocol/document_kinds.h"
#include "engine/common/geometry.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/endless_page.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/object/touching_objects.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

using Strokes = std::vector<CFrame*>;

// Reads the pen's set of ids without a check, so the document must have an editor.
Strokes NewStrokes(CWpDocument& document) {
    Strokes strokes;
    for (CFrame& frame : document.m_Frames)
        if (document.m_Editor->m_Pen.strokes.contains(frame.getId())) strokes.push_back(&frame);
    return strokes;
}

struct Shift {
    CFrame* stroke;
    int32_t left;
};

std::vector<Shift> ShiftsOntoPaper(CWpDocument& document) {
    const CPage* paper = getPaperOfEndlessPage(document);
    if (!paper || !document.m_Editor) return {};
    // The paper's right edge in the endless page's coordinates: with a body that starts at 500
    // there and at 1400 on a paper 12000 wide, it is 500 + 12000 - 1400 = 11100.
    const int32_t start = document.m_AltPages.getPage(1)->getBodyRect().left,
                  end = start + paper->m_Size.width - paper->getBodyRect().left;
    std::vector<Shift> shifts;
    for (const Strokes& sketch : splitByNearness(NewStrokes(document), kWithinSketch)) {
        const VxRect box = getBoxAround(sketch);
        // No sketch is pushed past the left edge of the text. With edges at 500 and 11100, one
        // from 700 to 11500 is 400 too far right but moves by 200.
        const int32_t beyond = std::min(box.right - end, box.left - start);
        if (beyond <= 0) continue;
        // All strokes of a sketch get the same distance, which keeps its drawing intact.
        for (CFrame* stroke : sketch) shifts.push_back({stroke, beyond});
    }
    return shifts;
}

void MoveSideways(CWpDocument& document, CFrame& stroke, int32_t distance) {
    moveFrameBy(document, stroke.m_pPage, stroke, distance, 0);
    updateAnchorOffsets(stroke);
}

}  // namespace

const CFrame* findSketchAround(const CWpDocument& document, const CPage& page, const CFrame& stroke) {
    const auto& drawn = document.m_Editor->m_Pen.strokes;
    const auto near = std::ranges::find_if(document.m_Frames, [&](const CFrame& other) {
        return other.m_pPage == &page && drawn.contains(other.getId()) &&
               areNear(stroke, other, kWithinSketch);
    });
    return near == document.m_Frames.end() ? nullptr : &*near;
}

bool bringSketchesOntoPaper(CWpDocument& document) {
    const std::vector<Shift> shifts = ShiftsOntoPaper(document);
    if (shifts.empty()) return false;
    const UndoGroup step(document);
    for (const auto& [stroke, left] : shifts) {
        // The record must hold the old position, so it comes before the move.
        recordFrame(document, UndoType::objectsMoved, *stroke);
        MoveSideways(document, *stroke, -left);
    }
    invalidateView(document);
    return true;
}

SketchesOnPaper::SketchesOnPaper(CWpDocument& document) : m_document(document) {
    for (const auto& [stroke, left] : ShiftsOntoPaper(document)) {
        MoveSideways(document, *stroke, -left);
        // Ids are kept instead of pointers, so that the destructor can skip a stroke that no
        // longer exists.
        m_shifts.emplace_back(stroke->getId(), left);
    }
}

SketchesOnPaper::~SketchesOnPaper() {
    for (const auto& [id, left] : m_shifts)
        if (CFrame* stroke = m_document.findFrameById(id)) MoveSideways(m_document, *stroke, left);
}

}  // namespace kx
