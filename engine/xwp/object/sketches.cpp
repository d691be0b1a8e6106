#include "engine/xwp/object/sketches.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "engine/api/protocol/document_kinds.h"
#include "engine/common/geometry.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

using Strokes = std::vector<CFrame*>;

Strokes NewStrokes(CWpDocument& document) {
    Strokes strokes;
    for (CFrame& frame : document.m_Frames)
        if (document.m_Editor->m_Pen.strokes.contains(frame.getId())) strokes.push_back(&frame);
    return strokes;
}

// Takes a stroke, and all that are connected with it by others that lie near.
Strokes TakeSketch(Strokes& strokes) {
    constexpr int32_t kNear = 300;
    Strokes sketch{strokes.back()};
    strokes.pop_back();
    for (size_t i = 0; i < sketch.size(); ++i) {
        VxRect around = sketch[i]->m_rcFrame;
        around.inflate(kNear, kNear);
        const auto isApart = [&](const CFrame* other) {
            VxRect shared, box = other->m_rcFrame;
            box.inflate(1, 1);  // a straight line has no area
            return !shared.intersect(around, box);
        };
        const auto near = std::ranges::partition(strokes, isApart);
        std::ranges::copy(near, std::back_inserter(sketch));
        strokes.erase(near.begin(), near.end());
    }
    return sketch;
}

struct Shift {
    CFrame* stroke;
    int32_t left;
};

std::vector<Shift> ShiftsOntoPaper(CWpDocument& document) {
    if (!document.m_bContinuousView || IsWebType(document.m_nTypeCode) || !document.m_Editor) return {};
    const CPage &paper = *document.m_Pages.getPage(1), &seen = *document.m_AltPages.getPage(1);
    const int32_t start = seen.getBodyRect().left,
                  end = start + paper.m_Size.width - paper.getBodyRect().left;
    std::vector<Shift> shifts;
    for (Strokes strokes = NewStrokes(document); !strokes.empty();) {
        const Strokes sketch = TakeSketch(strokes);
        int32_t left = sketch.front()->m_rcFrame.left, right = sketch.front()->m_rcFrame.right;
        for (const CFrame* stroke : sketch) {
            left = std::min(left, stroke->m_rcFrame.left);
            right = std::max(right, stroke->m_rcFrame.right);
        }
        const int32_t beyond = std::min(right - end, left - start);
        if (beyond <= 0) continue;
        for (CFrame* stroke : sketch) shifts.push_back({stroke, beyond});
    }
    return shifts;
}

void MoveSideways(CWpDocument& document, CFrame& stroke, int32_t distance) {
    moveFrameBy(document, stroke.m_pPage, stroke, distance, 0);
    updateAnchorOffsets(stroke);
}

}  // namespace

bool bringSketchesOntoPaper(CWpDocument& document) {
    const std::vector<Shift> shifts = ShiftsOntoPaper(document);
    if (shifts.empty()) return false;
    const UndoGroup step(document);
    for (const auto& [stroke, left] : shifts) {
        recordFrame(document, UndoType::objectsMoved, *stroke);
        MoveSideways(document, *stroke, -left);
    }
    invalidateView(document);
    return true;
}

SketchesOnPaper::SketchesOnPaper(CWpDocument& document) : m_document(document) {
    for (const auto& [stroke, left] : ShiftsOntoPaper(document)) {
        MoveSideways(document, *stroke, -left);
        m_shifts.emplace_back(stroke->getId(), left);
    }
}

SketchesOnPaper::~SketchesOnPaper() {
    for (const auto& [id, left] : m_shifts)
        if (CFrame* stroke = m_document.findFrameById(id)) MoveSideways(m_document, *stroke, left);
}

}  // namespace kx
