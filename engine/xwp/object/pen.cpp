/*
 * Collects the points of a pen stroke and turns them into a frame on the page. Each
 * drawPenStrokeStep adds a point to the PenState of the editor and renews the preview;
 * finishPenStroke builds the real frame through InsertStroke, and cancelPenStroke drops the
 * points. Inserted strokes are remembered by id, so later queries and deletions look them up among
 * the frames of the document. UnfinishedStrokeOnPage borrows the same insertion for a while and
 * then restores the running stroke.
 */
#include "engine/xwp/object/pen.h"

#include <algorithm>
#include <utility>

#include "engine/common/scoped_value.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/object/frame_drag.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/line_touch.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/object/sketches.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/view/cmd_engine.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

// Needs an editor: functions that may be called without one must test m_Editor first.
static PenState& PenOf(const CWpDocument& document) { return document.m_Editor->m_Pen; }

static std::unique_ptr<CFrame> FrameOfStroke(const PenState& pen) {
    CDrawAttr look;
    look.m_Stroke.color = pen.color;
    look.m_Stroke.width = pen.width;
    // A copy, since padding the real list would add false points to a stroke that is still being
    // drawn.
    std::vector<VxPoint> points = pen.points;
    // A dot is a very short line.
    if (points.size() == 1) points.emplace_back(points[0].x + 1, points[0].y + 1);
    // The curve thus gets at least three points: a dot at (100, 100) becomes (100, 100), (101,
    // 101), (101, 101).
    if (points.size() == 2) points.push_back(points[1]);
    return createCurveFrame(points, CurveForm::polyline, look);
}

void setPenMode(CWpDocument& document, PenMode mode) {
    // The new mode is stored even before the old stroke is finished. Setting the same mode again
    // leaves a running stroke alone.
    if (std::exchange(PenOf(document).mode, mode) == mode) return;
    finishPenStroke(document);
    cancelPenStroke(document);  // if its page is gone
    resetEditState(document);
    // Set after the reset above, so that the reset cannot undo it.
    if (mode == PenMode::draw) document.m_Editor->m_nEditSubState = EditSubState::penStroke;
    if (mode == PenMode::selectStrokes) finishEdit(document);
}

static void ShowUnfinished(CWpDocument& document) {
    const PenState& pen = PenOf(document);
    auto& preview = document.m_Editor->m_pPreview = std::make_unique<EditPreview>(pen.page);
    // The preview is built anew from all points at each step, not extended.
    preview->frames.push_back(FrameOfStroke(pen));
}

void drawPenStrokeStep(CWpDocument& document, VxPoint point) {
    const CCmdEngine& view = *document.m_CmdEngine;
    PenState& pen = PenOf(document);
    // A slide show accepts strokes even in a document that cannot be edited.
    if (!IsEditable(document) && !view.m_bSlideShow) return;
    // Only the first point chooses the page. Later ones look it up by number, so the stroke goes
    // on when the finger leaves the page, and no pointer to a page is kept between touches.
    const CPage* page =
        pen.page != 0 ? document.getActivePages().getPage(pen.page) : view.pageAtScreenPoint(point);
    if (!page) return;
    pen.page = page->m_nPageNumber;
    point = view.screenToPagePoint(page, point);
    // On a page 12000 twips wide, a point at 12500 is drawn at 12000.
    point = {std::clamp(point.x, 0, page->m_Size.width), std::clamp(point.y, 0, page->m_Size.height)};
    if (!pen.points.empty() && pen.points.back() == point) return;

    // Must be taken before the new point is appended, as back() would then be the new point
    // itself.
    VxRect piece(pen.points.empty() ? point : pen.points.back(), point);
    pen.points.push_back(point);
    ShowUnfinished(document);
    piece.normalize();
    // The pen's width and two pixels more cover the thickness of the line around the segment, so
    // only this piece is repainted.
    const int32_t reach = pen.width + view.screenToLengthY(2);
    piece.inflate(reach, reach);
    invalidatePageRect(document, page, piece);
}

void cancelPenStroke(CWpDocument& document) {
    PenOf(document).page = 0;
    PenOf(document).points.clear();
    clearHandlePreview(document);
}

// Null without a running stroke.
static CFrame* InsertStroke(CWpDocument& document) {
    PenState& pen = PenOf(document);
    CPage* page = document.getActivePages().getPage(pen.page);
    if (!page || pen.points.empty()) return nullptr;
    const bool isShown = document.m_CmdEngine->m_bSlideShow;
    // The second part keeps a suppression that the caller has already set, as
    // UnfinishedStrokeOnPage does. The old value returns when the function ends.
    const ScopedValue unrecorded(GetWpSettings().undoSuppressed, GetWpSettings().undoSuppressed || isShown);
    CFrame* stroke = nullptr;
    {
        // Nothing changes but the stroke, so a page full of others needs no repainting.
        const ScopedValue seen(GetWpSettings().invalidationSuppressed, true);
        // The frame must be built before the cancelling, which clears the points.
        std::unique_ptr<CFrame> frame = FrameOfStroke(pen);
        cancelPenStroke(document);
        const CFrame* sketch = findSketchAround(document, *page, *frame);
        stroke = &insertFrame(document, *page, std::move(frame), sketch);
        document.m_ObjectSelection.clear();
    }
    // Stands outside the block above, where invalidation is still suppressed, so that the new
    // stroke does get painted.
    invalidateFrame(document, stroke);
    pen.strokes.insert(stroke->getId());
    if (isShown) pen.slideShowStrokes.insert(stroke->getId());
    return stroke;
}

bool finishPenStroke(CWpDocument& document) { return InsertStroke(document) != nullptr; }

UnfinishedStrokeOnPage::UnfinishedStrokeOnPage(CWpDocument& document) : m_document(document) {
    if (!document.m_Editor) return;
    // Page and points are copied first because InsertStroke clears them. Without an editor or a
    // running stroke, m_stroke stays 0 and the destructor does nothing.
    m_page = PenOf(document).page;
    m_points = PenOf(document).points;
    const ScopedValue unrecorded(GetWpSettings().undoSuppressed, true);
    if (const CFrame* stroke = InsertStroke(document)) m_stroke = stroke->getId();
}

UnfinishedStrokeOnPage::~UnfinishedStrokeOnPage() {
    if (m_stroke == 0) return;
    const ScopedValue unrecorded(GetWpSettings().undoSuppressed, true);
    PenState& pen = PenOf(m_document);
    // The borrowed frame must not count as drawn; the stroke gets its entry when it is really
    // finished.
    pen.strokes.erase(m_stroke);
    pen.slideShowStrokes.erase(m_stroke);
    if (CFrame* stroke = m_document.findFrameById(m_stroke)) removeFrame(m_document, *stroke);
    pen.page = m_page;
    pen.points = std::move(m_points);
    // The insertion removed the preview, so it is rebuilt from the restored points.
    ShowUnfinished(m_document);
}

// Or a group of nothing else.
static bool IsStroke(const CFrame& frame) {
    // An empty group passes as well, since all_of is true for an empty list.
    if (const CFrameList* members = frame.getChildren())
        return std::all_of(members->begin(), members->end(), IsStroke);
    return frame.m_nType == FrameType::polygon || isLineOrStroke(frame);
}

bool selectPenStrokeAt(CWpDocument& document, VxPoint point) {
    // Only the topmost object is looked at: a stroke below a picture is not selected, and editing
    // just ends.
    CFrame* frame = objectFrameAtScreenPoint(document, point);
    const bool isStroke = frame && IsStroke(*frame);
    if (isStroke) {
        selectFrame(document, *frame);
    } else {
        finishEdit(document);
    }
    return isStroke;
}

// Strokes that were grouped or deleted meanwhile are skipped.
static std::vector<CFrame*> FindStrokes(CWpDocument& document, const std::unordered_set<int32_t>& ids) {
    // Collected before use, so callers can remove frames without disturbing the walk through the
    // list.
    std::vector<CFrame*> strokes;
    for (CFrame& frame : document.m_Frames) {
        if (ids.contains(frame.getId())) strokes.push_back(&frame);
    }
    return strokes;
}

bool deletePenStrokes(CWpDocument& document) {
    if (!IsEditable(document)) return false;
    resetEditState(document);
    // The ids stay in the set. They match nothing once the frames are gone, and count again if a
    // frame returns with its id.
    for (CFrame* stroke : FindStrokes(document, PenOf(document).strokes))
        document.m_ObjectSelection.append(stroke);
    return deleteSelectedFrames(document);
}

bool IsPenData(CWpDocument& document) {
    // Looks only at the frames directly in the document, so grouped lines do not count.
    return std::ranges::any_of(document.m_Frames,
                               [](const CFrame& frame) { return frame.m_nType == FrameType::polygon; });
}

bool IsNewPenData(CWpDocument& document) {
    return document.m_Editor && !FindStrokes(document, PenOf(document).strokes).empty();
}

bool IsPenDataForSlideShow(CWpDocument& document) {
    return document.m_Editor && !FindStrokes(document, PenOf(document).slideShowStrokes).empty();
}

void DeleteSlideShowPenData(CWpDocument& document) {
    if (!document.m_Editor) return;
    const ScopedValue unrecorded(GetWpSettings().undoSuppressed, true);
    // The set is emptied before the frames are removed. No undo step is recorded, just as none was
    // when they were drawn.
    for (CFrame* stroke : FindStrokes(document, std::exchange(PenOf(document).slideShowStrokes, {})))
        removeFrame(document, *stroke);
}

}  // namespace kx
